#pragma once

#include "engine/gui/base/FileRequester.h"

namespace ambrel {

// These functions return the types of files from which the author can choose in a file dialog.

std::vector<FileRequest::Filter> ImageFileFilters();
std::vector<FileRequest::Filter> SoundFileFilters();
std::vector<FileRequest::Filter> MusicFileFilters();
std::vector<FileRequest::Filter> MediaFileFilters();
std::vector<FileRequest::Filter> ModelFileFilters();

/// Returns a text that lists file formats with their extensions, one in each line. `groups` says which
/// formats are included, as bits of `filegroup`.
WString FileFormatsText(uint8_t groups);

/// Asks the author for one or more pictures, and returns their file names in alphabetical order. `requester`
/// is the name under which the last folder of this dialog is remembered.
std::vector<WString> AskForImageFiles(const WString& title, const WString& requester);

} // namespace ambrel
