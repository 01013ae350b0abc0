#pragma once

#include "engine/gui/base/FileRequester.h"

namespace ambrel {

// What file requesters offer, for each kind of file that an actor shows or plays.

std::vector<FileRequest::Filter> ImageFileFilters();
std::vector<FileRequest::Filter> SoundFileFilters();
std::vector<FileRequest::Filter> MusicFileFilters();
std::vector<FileRequest::Filter> MediaFileFilters();
std::vector<FileRequest::Filter> ModelFileFilters();

/// The same for him to read: a line for each format, with its extensions. Takes what filegroup names.
WString ListFileKinds(uint8_t groups);

/// Lets the author choose any number of pictures, and answers them in the order of their names. The requester
/// remembers its folder under a name.
std::vector<WString> AskForImageFiles(const WString& title, const WString& requester);

} // namespace ambrel
