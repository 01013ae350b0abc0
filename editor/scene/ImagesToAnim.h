#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// Joins pictures into one file that is played as an animation. Asks the author for the name of the file, and
/// for the pictures if `pictures` is empty. Returns false if no file was created.
bool ConvertToAnimImages(std::vector<WString> pictures = {});

/// True if the file format stores exact colours. In an animation, lines with certain colours separate the
/// pictures, so e.g. JPEG cannot be used.
bool StoresExactColours(const WString& name);

} // namespace ambrel
