#pragma once

namespace ambrel {

class Bitmap;
class Editor;
class VisionChapter;

/// Draws a scene into a bitmap with the size of the canvas. Selection frames and paths are not drawn. Each
/// actor is shown at the control point of its path that the author has chosen for thumbnails. If the scene is
/// not loaded, it is loaded for this purpose only.
void PaintScene(Editor& editor, VisionChapter& scene, Bitmap& canvas);

/// Draws the edited scene into a bitmap, with the actors at their current positions. Selection frames and
/// paths are not drawn.
void PaintCanvas(Editor& editor, Bitmap& canvas);

} // namespace ambrel
