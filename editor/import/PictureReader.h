#pragma once

#include "editor/import/SlideRecords.h"
#include "editor/import/SlideShow.h"

namespace ambrel {

/// Nothing for a format that nobody here shows, or a damaged picture.
std::optional<SlidePicture> ReadPicture(const SlideRecord& record);

} // namespace ambrel
