#pragma once

namespace ambrel {

class Bitmap;
class Editor;
class VisionChapter;

/// Paints a scene without anything of the editor, each actor as at the end of its path; the bitmap has the
/// size of the canvas. The screen shows nothing of it. A scene that was not loaded is loaded for it and
/// unloaded again.
void PaintScene(Editor& editor, VisionChapter& scene, Bitmap& canvas);

/// Paints the edited scene in the same way, with its actors where they stand now.
void PaintCanvas(Editor& editor, Bitmap& canvas);

} // namespace ambrel
