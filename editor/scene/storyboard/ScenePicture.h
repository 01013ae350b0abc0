#pragma once

namespace ambrel {

class Bitmap;
class Editor;
class VisionChapter;

/// Draws a picture of a scene, e.g. for its thumbnail. `canvas` must have the size of the presentation's
/// canvas. Each actor is shown at the control point that the author has chosen for thumbnails.
void PaintScene(Editor& editor, VisionChapter& scene, Bitmap& canvas);

/// Like PaintScene(), but the picture also shows actors of other scenes that stay on in this scene.
void PaintSceneWithContinuingActors(Editor& editor, const VisionChapter& scene, Bitmap& canvas);

/// Draws a picture of the edited scene, with the actors at their present positions. Selection frames and
/// paths are left out.
void PaintCanvas(Editor& editor, Bitmap& canvas);

} // namespace ambrel
