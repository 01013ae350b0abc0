#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

class Bitmap;

/// The name of a file as markup that shows it in the way people write it. Names with a drive stay as they are.
WString FileNameAsMarkup(const WString& name);

/// Fills a bitmap with the chequer board that stands for a missing film or model, and says what is missing.
void DrawPlaceholderText(Bitmap& bitmap, const std::vector<WString>& lines);

/// Lets the ground show through where a gadget's picture has the colour that stands for nothing.
void CutOutGadget(Bitmap& bitmap);

} // namespace ambrel
