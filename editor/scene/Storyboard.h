#pragma once

#include "editor/scene/SmallChapterView.h"
#include "engine/gui/base/GuiRef.h"

namespace ambrel {

class Editor;
class ScrollBarObject;

/// All scenes as thumbnails, in the order in which they play.
class Storyboard {
public:
    explicit Storyboard(Editor& editor);
    ~Storyboard();
    /// Makes the scroll bar.
    bool Init();

    /// Lays the thumbnails out anew.
    void PositionSmallChapterViews();
    void HideSmallChapterViews();
    void MakeSmallChapterViewsFor(VisionChapter& scene, bool render);
    void MakeThumbFromView(SmallChapterView& thumbnail);
    SmallChapterView* ThumbOf(VisionChapter* scene);

    SmallChapterView* selectedThumb = nullptr;
    void SelectThumb(SmallChapterView* thumbnail);
    void DeleteSelectedChapter(bool storeUndo);
    /// Takes a scene out of the presentation; a neighbour is the selected one then.
    std::unique_ptr<VisionChapter> TakeSceneOut(VisionChapter& scene);
    /// The scene becomes the edited and selected one.
    void PutSceneBack(std::unique_ptr<VisionChapter> scene, int index);
    /// A cursor key moves the selection.
    void MoveThumb(int key);

private:
    Editor& editor_;
    GuiPtr<ScrollBarObject> scroller_;
};

} // namespace ambrel
