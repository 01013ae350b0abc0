#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Vision;

/// Returns the fonts used in texts and buttons that may be missing on other computers, sorted by name.
std::vector<WString> FindUncommonFonts(const Vision& presentation);

} // namespace ambrel
