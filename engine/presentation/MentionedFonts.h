#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Vision;

/// The fonts of texts and buttons that this machine has and others may lack, sorted.
std::vector<WString> FindUncommonFonts(const Vision& presentation);

} // namespace ambrel
