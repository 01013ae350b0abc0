#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Writes a presentation with a scene for each slide of a slide show, and its pictures beside it. Throws
/// veltroFileException when the slide show cannot be read or the presentation not be written.
void ImportPowerPointFile(const WString& source, const WString& target);

} // namespace ambrel
