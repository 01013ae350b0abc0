#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/presentation/VisionChapter.h"

namespace ambrel {

class Editor;
class ImageObject;
class TextObject;

/// A scene's thumbnail on the storyboard. The scene owns it.
class SmallChapterView : public SceneThumbnail {
public:
    SmallChapterView(Editor& editor, VisionChapter& scene);
    ~SmallChapterView() override;

    std::unique_ptr<SceneThumbnail> CopyFor(VisionChapter& scene) const override;
    void SetTitle(const WString& markup) override;
    std::vector<uint8_t> GetPixels() override;

    VisionChapter& Scene() const { return scene_; }
    ImageObject* Picture() const { return picture_.get(); }
    /// Frame and name as of one scene among others.
    void MakeLowImage();
    /// As of the selected one.
    void MakeHighImage();

private:
    Editor& editor_;
    VisionChapter& scene_;
    GuiPtr<ImageObject> picture_;
    GuiPtr<TextObject> nameLabel_;
};

} // namespace ambrel
