#pragma once

#include "editor/import/SlideShow.h"

namespace ambrel {

/// Writes a slide show as a presentation, with its pictures as separate files. Throws veltroFileException.
void WriteSlideShow(const SlideShow& show, const WString& target);

} // namespace ambrel
