#pragma once

#include "engine/gui/base/FileRequester.h"

namespace ambrel {

/// The kinds of files that the player distinguishes by their extensions. `None` means that the file name is
/// empty.
enum class PlayFileKind { Unplayable = -1, None = 0, Presentation = 1, Media = 2, Playlist = 3 };
PlayFileKind GetPlayFileKind(const WString& file);

/// True if the file is played when the user opens its folder.
bool IsFolderPlayable(const WString& file);

/// Returns the types of files that the user can choose in the file dialog.
std::vector<FileRequest::Filter> PlayFileFilters();

} // namespace ambrel
