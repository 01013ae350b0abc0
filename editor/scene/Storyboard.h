#pragma once

#include "editor/scene/SmallChapterView.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/gui/base/PressCapture.h"
#include "engine/gui/base/VeltroGUI.h"
#include "platform/Clock.h"

namespace ambrel {

class Editor;
class ScrollBarObject;

/// All scenes as thumbnails, in the order in which they play.
///
/// The layout places them at once; their pictures come in the passes that follow, those in view first.
class Storyboard {
public:
    explicit Storyboard(Editor& editor);
    ~Storyboard();
    /// Makes the scroll bar.
    bool Init();

    /// Lays the thumbnails out anew.
    void PositionSmallChapterViews();
    void HideSmallChapterViews();
    /// Without `render` the picture comes when the thumbnail is in view, or when there is time.
    void MakeSmallChapterViewsFor(VisionChapter& scene, bool render);
    void MakeThumbFromView(SmallChapterView& thumbnail);
    /// The scenes may look otherwise by now.
    void RenewPictures();
    /// The scene was changed without being open.
    void RenewPicture(VisionChapter& scene);
    /// Made where it is missing; null only for no scene.
    SmallChapterView* ThumbOf(VisionChapter* scene);
    /// The thumbnail leaves with its scene.
    void Forget(const SmallChapterView& thumbnail);

    SmallChapterView* selectedThumb = nullptr;
    /// Its scene becomes the current one. Null for none.
    void SelectThumb(SmallChapterView* thumbnail);
    /// The one whose thumbnail is seen there; null between them.
    VisionChapter* SceneAt(double x, double y);
    /// Selects the scene, and scrolls to it. Null for none.
    void ShowScene(VisionChapter* scene);
    /// If the scene is cut, it may be pasted elsewhere, so that actors still stay on until this scene.
    void DeleteSelectedChapter(bool isCut = false);
    /// Asks the author if actors of the selected scene stay on in later scenes.
    bool MayDeleteSelectedChapter() const;
    /// A cursor key moves the selection.
    void MoveThumb(int key);
    /// Opens the selected scene for editing, in the next pass.
    void OpenSelectedScene();
    /// What is dragged is back where it was taken.
    void Cancel();

    /// Hears the mouse on a thumbnail, and its name; the user value is the thumbnail.
    static void ThumbHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                          void* thumbnail);

private:
    static void ScrollHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                           void* storyboard);
    void OnThumbMessage(SmallChapterView& thumbnail, int message, bool backward, bool aborted);

    int SceneCount() const;
    SmallChapterView& ThumbAt(int index);
    int ColumnCount() const;
    int RowCount() const;
    /// Whole rows that fit on the screen.
    int VisibleRowCount() const;
    void ScrollTo(int row);
    void ShowScroller();

    void Press(SmallChapterView& thumbnail);
    void Drag();
    void ScrollUnderDragged();
    void Release();
    SmallChapterView* ThumbAt(double x, double y);
    /// Index of the scene before which the point lies, between two thumbnails or behind the last one. -1
    /// elsewhere.
    int GapAt(double x, double y) const;
    void Rename(SmallChapterView& thumbnail);
    void NameNext(const SmallChapterView& thumbnail, bool backward);

    void WantPictures();
    void MakePictures();
    SmallChapterView* NextWithoutPicture();
    bool IsRead(const SmallChapterView& thumbnail);
    void GiveMemoryBack();

    Editor& editor_;
    GuiPtr<ScrollBarObject> scroller_;
    int firstVisibleRow_ = 0;
    SmallChapterView* pressed_ = nullptr;
    PressCapture press_{[this](bool released) { released ? Release() : Cancel(); }};
    double grabX_ = 0; ///< where the pressed thumbnail was taken
    double grabY_ = 0;
    int scrollWay_ = 0;                   ///< while a thumbnail is dragged: -1 up, 1 down
    platform::Clock::Duration nextRow_{}; ///< when it comes into view
    bool scrollAwaited_ = false;
    std::unique_ptr<Bitmap> canvas_; ///< scenes are painted on it while pictures are missing
    bool picturesWanted_ = false;
    const SmallChapterView* expected_ = nullptr; ///< its scene's photographs are being read
    int passesSincePicture_ = 0;
    platform::Clock::Duration longest_{}; ///< that a picture took
    MousePosition seenMouse_;
    platform::Clock::Duration mouseMoved_{};
    const std::shared_ptr<int> alive_ = std::make_shared<int>(); ///< for calls that are made later
};

} // namespace ambrel
