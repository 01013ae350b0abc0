#pragma once

#include "editor/import/SlideRecords.h"
#include "editor/import/SlideShow.h"

namespace ambrel {

/// Reads a picture of a slide show. Returns nothing if its format is not supported, or if it is empty or
/// cannot be unpacked.
std::optional<SlidePicture> ReadPicture(const SlideRecord& record);

} // namespace ambrel
