#pragma once

#include "engine/host/WString.h"

namespace ambrel {

/// Converts a slide show to a presentation with one scene per slide. The pictures are saved in the folder of
/// the presentation. Throws veltroFileException if the slide show cannot be read or the presentation cannot
/// be written.
void ImportPowerPointFile(const WString& source, const WString& target);

} // namespace ambrel
