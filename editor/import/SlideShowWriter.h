#pragma once

#include "editor/import/SlideShow.h"

namespace ambrel {

/// Writes the presentation, and beside it the pictures that its slides show. Throws veltroFileException.
void WriteSlideShow(const SlideShow& show, const WString& target);

} // namespace ambrel
