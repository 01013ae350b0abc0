#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// Joins pictures into one file that is played as an animation. Asks for the pictures if none are given, and
/// for the name of the file. Returns false if no file was created.
bool ConvertToAnimImages(std::vector<WString> pictures = {});

/// True if the file format stores exact colours, unlike e.g. JPEG. Animations need exact colours, because
/// lines in certain colours separate their pictures.
bool StoresExactColours(const WString& name);

} // namespace ambrel
