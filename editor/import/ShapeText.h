#pragma once

#include "editor/import/ShapeReader.h"

namespace ambrel {

/// Reads the text of a text box, which may be stored in the slide's outline. Returns nothing if it is empty.
std::optional<SlideText> ReadShapeText(const SlideRecord& textBox, const ShapeContext& context);

} // namespace ambrel
