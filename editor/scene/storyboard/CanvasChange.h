#pragma once

namespace ambrel {

class Editor;
struct PresentationProperties;

/// Limits for the size of the canvas in pixels.
constexpr int SmallestCanvas = 16, LargestCanvas = 8192;

/// Changes the properties of the presentation, and adds an undo step. If the size of the canvas changes,
/// backgrounds are resized with it. Asks the author whether all other actors should be scaled, too. If he
/// presses Escape, the canvas keeps its size, and only the other properties change.
void ChangeProperties(Editor& editor, PresentationProperties properties);

} // namespace ambrel
