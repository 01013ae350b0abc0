#pragma once

#include "editor/import/SlideRecords.h"
#include "editor/import/SlideShow.h"

namespace ambrel {

/// Reads a picture of a slide show. Returns nothing if the picture is damaged or its format is not supported.
std::optional<SlidePicture> ReadPicture(const SlideRecord& record);

} // namespace ambrel
