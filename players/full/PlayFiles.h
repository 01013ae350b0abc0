#pragma once

#include "engine/gui/base/FileRequester.h"

namespace ambrel {

/// Determines how the player handles a file. It depends on the extension of the file's name.
enum class PlayFileKind { Unplayable = -1, None = 0, Presentation = 1, Media = 2, Playlist = 3 };
PlayFileKind GetPlayFileKind(const WString& file);

/// True if the file is included when a folder is played.
bool IsFolderPlayable(const WString& file);

/// Returns the file types offered by the file dialog.
std::vector<FileRequest::Filter> PlayFileFilters();

} // namespace ambrel
