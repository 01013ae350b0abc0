#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// Joins picture files into one bank, whose items play as an animation in the order of the files. Asks for
/// the pictures when none are given, and where to save the bank. False when there is no bank then.
bool ConvertToAnimImages(std::vector<WString> pictures = {});

/// Whether the lines by which readers find the items survive in such a file: it must keep each colour.
bool KeepsMarkers(const WString& name);

} // namespace ambrel
