#pragma once

namespace ambrel {

class Bitmap;
class Editor;
class VisionChapter;

enum class SceneMoment {
    Start,
    Arrived ///< every actor stands where its path ends
};

/// Paints a scene without anything of the editor; the bitmap has the size of the canvas. The screen shows
/// nothing of it. A scene that was not loaded is loaded for it and unloaded again.
void PaintScene(Editor& editor, VisionChapter& scene, Bitmap& canvas,
                SceneMoment moment = SceneMoment::Arrived);

} // namespace ambrel
