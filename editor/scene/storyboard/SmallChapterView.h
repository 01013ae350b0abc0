#pragma once

#include "engine/gui/graphic/ImageObject.h"
#include "engine/presentation/VisionChapter.h"

namespace ambrel {

class Editor;
class Storyboard;
class TextObject;

/// The thumbnail of a scene on the storyboard: a frame with a picture and the name of the scene.
///
/// The objects on the screen are only created when the thumbnail becomes visible for the first time.
/// Therefore, a storyboard with many scenes opens quickly.
class SmallChapterView : public SceneThumbnail {
public:
    SmallChapterView(Editor& editor, VisionChapter& scene);
    ~SmallChapterView() override;

    std::unique_ptr<SceneThumbnail> CopyThumbnailFor(VisionChapter& scene) const override;
    void SetTitle(const WString& markup) override;
    std::vector<uint8_t> GetPixels() override;

    VisionChapter& Scene() const { return scene_; }
    Storyboard& TheStoryboard() const;
    /// Picture() and NameLabel() return null if the thumbnail has never been visible.
    ImageObject* Picture() const { return picture_.get(); }
    TextObject* NameLabel() const { return nameLabel_.get(); }

    void ShowThumbnailAt(double x, double y);
    void Hide();
    bool IsVisible() const;

    /// False if the scene has changed since the picture was drawn.
    bool IsPictureUpToDate() const;
    void InvalidatePicture() { made_ = false; }
    /// Shows the given picture of the scene in the thumbnail.
    void ShowScenePicture(const Bitmap& scene);

    /// Draws the frame of the thumbnail with the picture in it.
    void DrawFrame();
    /// Shows the frame and the name of the scene in normal colours.
    void MakeLowImage() { SetHighlighted(false); }
    /// Shows the frame and the name in the colours of the selected scene.
    void MakeHighImage() { SetHighlighted(true); }
    /// Shows the name of the scene. If the author has typed another name but not confirmed it, the typed name
    /// is lost.
    void ShowSceneName();

private:
    void SetHighlighted(bool high);
    void MakePictureAndLabel();

    Editor& editor_;
    VisionChapter& scene_;
    GuiPtr<ImageObject> picture_;
    GuiPtr<TextObject> nameLabel_;
    /// The complete picture of the thumbnail: the frame with the picture of the scene in it.
    std::shared_ptr<Bitmap> card_;
    /// The picture of the scene, scaled to the size of the thumbnail.
    std::shared_ptr<Bitmap> small_;
    bool made_ = false;
    /// Background colour of the scene when the picture was drawn. If it is different now, the picture must be
    /// drawn again.
    Colour ground_;
    int canvasWidth_ = 0;
    int canvasHeight_ = 0;
    bool high_ = false;
};

} // namespace ambrel
