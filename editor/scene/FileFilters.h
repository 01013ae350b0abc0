#pragma once

#include "engine/gui/base/FileRequester.h"

namespace ambrel {

// What file requesters offer, for each kind of file that an actor shows or plays.

std::vector<FileRequest::Filter> ImageFileFilters();
std::vector<FileRequest::Filter> SoundFileFilters();
std::vector<FileRequest::Filter> MediaFileFilters();
std::vector<FileRequest::Filter> ModelFileFilters();

} // namespace ambrel
