#pragma once

#include "engine/gui/graphic/ImageObject.h"
#include "engine/presentation/VisionChapter.h"

namespace ambrel {

class Editor;
class Storyboard;
class TextObject;

/// A scene's thumbnail on the storyboard: a frame with a picture of the scene and its name. The scene owns
/// it.
///
/// Its objects are made when it is first shown: a long storyboard opens at once.
class SmallChapterView : public SceneThumbnail {
public:
    SmallChapterView(Editor& editor, VisionChapter& scene);
    ~SmallChapterView() override;

    std::unique_ptr<SceneThumbnail> CopyFor(VisionChapter& scene) const override;
    void SetTitle(const WString& markup) override;
    std::vector<uint8_t> GetPixels() override;

    VisionChapter& Scene() const { return scene_; }
    Storyboard& TheStoryboard() const;
    /// Null until it is first shown.
    ImageObject* Picture() const { return picture_.get(); }
    TextObject* NameLabel() const { return nameLabel_.get(); }

    void ShowAt(double x, double y);
    void Hide();
    bool IsVisible() const;

    /// The picture shows the scene as it is.
    bool IsMade() const;
    void Outdate() { made_ = false; }
    /// The picture of the scene at any size; it is scaled.
    void TakePicture(const Bitmap& scene);

    /// Also after the display has changed its format.
    void DrawFrame();
    /// Frame and name as of one scene among others.
    void MakeLowImage() { SetHigh(false); }
    /// As of the selected one.
    void MakeHighImage() { SetHigh(true); }
    /// The scene's name, whatever the author has typed.
    void ShowName();

private:
    void SetHigh(bool high);
    void MakeObjects();

    Editor& editor_;
    VisionChapter& scene_;
    GuiPtr<ImageObject> picture_;
    GuiPtr<TextObject> nameLabel_;
    std::shared_ptr<Bitmap> card_;  ///< what the picture object shows
    std::shared_ptr<Bitmap> small_; ///< the scene
    bool made_ = false;
    Colour ground_; ///< of the scene when its picture was taken
    int canvasWidth_ = 0;
    int canvasHeight_ = 0;
    bool high_ = false;
};

} // namespace ambrel
