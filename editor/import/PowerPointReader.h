#pragma once

#include "editor/import/SlideShow.h"

namespace ambrel {

/// Reads a binary slide show (.ppt, .pps). Throws veltroFileException for anything else.
SlideShow ReadPowerPoint(std::vector<uint8_t> file);

} // namespace ambrel
