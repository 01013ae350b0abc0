#pragma once

#include "editor/import/ShapeReader.h"

namespace ambrel {

/// The text of a shape's text box: its own, or one of the slide's outline. Nothing for an empty one.
std::optional<SlideText> ReadShapeText(const SlideRecord& textBox, const ShapeContext& context);

} // namespace ambrel
