#pragma once

#include "editor/import/SlideShow.h"

namespace ambrel {

/// Reads a binary slide show (.ppt, .pps). Throws veltroFileException if the file has another format.
SlideShow ReadPowerPoint(std::vector<uint8_t> file);

} // namespace ambrel
