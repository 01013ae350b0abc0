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

/// Asks the author for one or more pictures and returns their file names in alphabetical order. `requester`
/// names the purpose of the dialog. For each purpose, the last folder is remembered.
std::vector<WString> AskForImageFiles(const WString& title, const WString& requester);

} // namespace ambrel
