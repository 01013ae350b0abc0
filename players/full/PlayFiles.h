#pragma once

#include "engine/gui/base/FileRequester.h"

namespace ambrel {

/// What the full player can do with a file, by its extension.
enum class PlayFileKind { Unplayable = -1, None = 0, Presentation = 1, Media = 2, Playlist = 3 };
PlayFileKind GetPlayFileKind(const WString& file);

/// Whether a folder that is opened as a playlist gives this file to it.
bool IsFolderPlayable(const WString& file);

/// What the file requester offers.
std::vector<FileRequest::Filter> PlayFileFilters();

} // namespace ambrel
