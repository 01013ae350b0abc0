#pragma once

#include "editor/scene/storyboard/SmallChapterView.h"
#include "engine/gui/base/GuiRef.h"
#include "engine/gui/base/Messages.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/PressCapture.h"
#include "platform/Clock.h"

namespace ambrel {

class Editor;
class ScrollBarObject;

/// Shows all scenes as thumbnails, in the order in which they play.
///
/// The frames of the thumbnails appear at once. The pictures in them are drawn one after another, so that the
/// program still reacts to the mouse.
class Storyboard {
public:
    explicit Storyboard(Editor& editor);
    ~Storyboard();
    /// Creates the scroll bar of the storyboard. Returns false if this fails.
    bool Init();

    /// Moves all thumbnails to their places.
    void PositionSmallChapterViews();
    void HideSmallChapterViews();
    /// Creates the thumbnail of a scene. If `render` is true, draws its picture at once. Otherwise, the
    /// picture is drawn later.
    void MakeSmallChapterViewsFor(VisionChapter& scene, bool render);
    void MakeThumbFromView(SmallChapterView& thumbnail);
    /// Draws the pictures of all thumbnails again, because the scenes may have changed.
    void RepaintThumbnails();
    /// Draws the thumbnail of a scene again. Must be called when a scene has changed that is not open.
    void RepaintThumbnail(VisionChapter& scene);
    /// Returns the thumbnail of a scene and creates it if necessary. Returns null if `scene` is null.
    SmallChapterView* FindOrCreateThumbnail(VisionChapter* scene);
    /// Must be called before a thumbnail is deleted, because the storyboard may have pointers to it.
    void ClearPointersTo(const SmallChapterView& thumbnail);

    SmallChapterView* selectedThumb = nullptr;
    /// Selects a thumbnail, and makes its scene the current one. If `thumbnail` is null, none is selected
    /// afterwards.
    void SelectThumb(SmallChapterView* thumbnail);
    /// Returns the scene whose thumbnail is at this position, or null if there is none.
    VisionChapter* SceneAt(double x, double y);
    /// Selects a scene, and scrolls the storyboard so that its thumbnail is visible. If `scene` is null, none
    /// is selected afterwards.
    void ShowScene(VisionChapter* scene);
    /// Deletes the selected scene. Actors that were to stay on until this scene now stay on until the scene
    /// before it.
    void DeleteSelectedChapter();
    /// Returns true if the selected scene may be deleted. If some of its actors stay visible in later scenes,
    /// asks the author.
    bool ConfirmSceneDeletion() const;
    /// Moves the selection with a cursor key.
    void MoveThumb(int key);
    /// Scrolls by one row, in the direction in which the mouse wheel was turned.
    void ScrollByMouseWheel();
    /// Opens the selected scene for editing in the next pass of the main loop.
    void OpenSelectedScene();
    /// Ends dragging a thumbnail. It returns to its place.
    void Cancel();

    /// Message handler for the pictures and names of all thumbnails. `thumbnail` is a pointer to the
    /// SmallChapterView.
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
    /// Returns the number of complete rows that fit on the screen.
    int VisibleRowCount() const;
    void ScrollTo(int row);
    void UpdateStoryboardScrollBar();

    void Press(SmallChapterView& thumbnail);
    void Drag();
    void ScrollWhileDragging();
    void Release();
    SmallChapterView* ThumbAt(double x, double y);
    /// Returns the index of the scene before which a dragged scene is inserted if it is dropped at this
    /// position. Returns the number of scenes if it is inserted at the end, and -1 if the position is not
    /// beside a thumbnail.
    int InsertionIndexAt(double x, double y) const;
    void Rename(SmallChapterView& thumbnail);
    void EditNextSceneName(const SmallChapterView& thumbnail, bool backward);

    void RequestThumbnailPainting();
    void PaintOutdatedThumbnails();
    SmallChapterView* NextOutdatedThumbnail();
    bool ArePicturesPreloaded(const SmallChapterView& thumbnail);
    void FreeUnusedPictures();

    Editor& editor_;
    GuiPtr<ScrollBarObject> scroller_;
    int firstVisibleRow_ = 0;
    SmallChapterView* pressed_ = nullptr;
    PressCapture press_{[this](bool released) { released ? Release() : Cancel(); }};
    double grabX_ = 0; ///< distance of the mouse from the left edge of the dragged thumbnail
    double grabY_ = 0;
    /// Direction in which the storyboard scrolls while a thumbnail is dragged: -1 up, 1 down, 0 none.
    int scrollWay_ = 0;
    platform::Clock::Duration nextRow_{}; ///< time at which the storyboard scrolls by one more row
    bool scrollAwaited_ = false;
    /// Bitmap on which scenes are drawn before they are scaled down for their thumbnails.
    std::unique_ptr<Bitmap> canvas_;
    bool picturesWanted_ = false;
    const SmallChapterView* expected_ = nullptr; ///< thumbnail whose photographs are being read
    int passesSincePicture_ = 0;
    platform::Clock::Duration longest_{}; ///< longest time that was needed to draw a thumbnail
    MousePosition seenMouse_;
    platform::Clock::Duration mouseMoved_{};
    /// Deferred calls keep a weak pointer to this value. If the value no longer exists, the storyboard was
    /// deleted, and they do nothing.
    const std::shared_ptr<int> alive_ = std::make_shared<int>();
};

} // namespace ambrel
