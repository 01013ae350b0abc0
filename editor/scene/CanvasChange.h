#pragma once

namespace ambrel {

class Editor;
struct PresentationProperties;

/// What the canvas may measure, in pixels.
constexpr int SmallestCanvas = 16, LargestCanvas = 8192;

/// Gives the presentation these properties, as one step. On another canvas, the grounds of the scenes go on
/// filling it.
void ChangeProperties(Editor& editor, const PresentationProperties& properties);

} // namespace ambrel
