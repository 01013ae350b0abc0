#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Bitmap;

/// Fills a bitmap with the chequer board that stands for a missing film or model, and says what is missing.
void DrawPlaceholderText(Bitmap& bitmap, const std::vector<WString>& lines);

} // namespace ambrel
