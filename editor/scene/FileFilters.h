#pragma once

#include "engine/gui/base/FileRequester.h"

namespace ambrel {

// Functions that return the file types offered by a file dialog.

std::vector<FileRequest::Filter> ImageFileFilters();
std::vector<FileRequest::Filter> SoundFileFilters();
std::vector<FileRequest::Filter> MusicFileFilters();
std::vector<FileRequest::Filter> MediaFileFilters();
std::vector<FileRequest::Filter> ModelFileFilters();

/// Returns a text with one line for each file format, including its extensions. `groups` are bits of
/// `filegroup`.
WString FileFormatsText(uint8_t groups);

/// Asks the author for one or more pictures and returns their names in alphabetical order. The file dialog
/// opens in the folder that was last used with the same value of `requester`.
std::vector<WString> AskForImageFiles(const WString& title, const WString& requester);

} // namespace ambrel
