#pragma once

namespace ambrel {

class Bitmap;
class Editor;
class VisionChapter;

/// Draws a scene without editing controls into a bitmap with the size of the canvas. Each actor is shown at
/// the point of its path that the author has chosen for thumbnails. The screen does not change. If the scene
/// is not loaded, it is loaded temporarily.
void PaintScene(Editor& editor, VisionChapter& scene, Bitmap& canvas);

/// Draws the edited scene without editing controls into a bitmap. The actors are shown at their current
/// positions.
void PaintCanvas(Editor& editor, Bitmap& canvas);

} // namespace ambrel
