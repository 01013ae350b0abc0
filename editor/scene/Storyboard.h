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

/// Shows all scenes as thumbnails, in the order in which they play.
///
/// The thumbnails appear at once. Their pictures are painted during the next passes of the main loop, visible
/// ones first.
class Storyboard {
public:
    explicit Storyboard(Editor& editor);
    ~Storyboard();
    /// Creates the scroll bar.
    bool Init();

    /// Arranges the thumbnails.
    void PositionSmallChapterViews();
    void HideSmallChapterViews();
    /// Creates the thumbnail of a scene. Its picture is painted at once if `render` is set, otherwise when
    /// the thumbnail becomes visible or the program is idle.
    void MakeSmallChapterViewsFor(VisionChapter& scene, bool render);
    void MakeThumbFromView(SmallChapterView& thumbnail);
    /// Paints the pictures of all scenes again, because the scenes may have changed.
    void RepaintThumbnails();
    /// Must be called when a scene was changed without being open. Paints its picture again.
    void RepaintThumbnail(VisionChapter& scene);
    /// Returns the thumbnail of a scene and creates it if necessary. Returns null if `scene` is null.
    SmallChapterView* FindOrCreateThumbnail(VisionChapter* scene);
    /// Must be called before a thumbnail is destroyed.
    void ClearPointersTo(const SmallChapterView& thumbnail);

    SmallChapterView* selectedThumb = nullptr;
    /// Selects a thumbnail and makes its scene the current one. Null selects none.
    void SelectThumb(SmallChapterView* thumbnail);
    /// Returns the scene whose thumbnail is visible at this point, or null.
    VisionChapter* SceneAt(double x, double y);
    /// Selects a scene and scrolls to its thumbnail. Null selects none.
    void ShowScene(VisionChapter* scene);
    /// Deletes the selected scene. Set `isCut` if the scene was cut and may be pasted elsewhere. Then, actors
    /// that stay visible until this scene keep that setting.
    void DeleteSelectedChapter(bool isCut = false);
    /// Asks the author before deleting a scene whose actors stay visible in later scenes. Returns true if the
    /// scene may be deleted.
    bool ConfirmSceneDeletion() const;
    /// Moves the selection with a cursor key.
    void MoveThumb(int key);
    /// Opens the selected scene for editing in the next pass of the main loop.
    void OpenSelectedScene();
    /// Stops dragging. The dragged thumbnail returns to its place.
    void Cancel();

    /// Receives messages about the mouse on a thumbnail and about its name field. The user value is the
    /// thumbnail.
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
    /// Returns the index of the scene before which a point lies. The point must be between two thumbnails or
    /// after the last one, otherwise returns -1.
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
    double grabX_ = 0; ///< distance of the mouse from the corner of the dragged thumbnail
    double grabY_ = 0;
    int scrollWay_ = 0;                   ///< scrolling while a thumbnail is dragged: -1 up, 1 down, 0 none
    platform::Clock::Duration nextRow_{}; ///< time at which dragging scrolls to the next row
    bool scrollAwaited_ = false;
    std::unique_ptr<Bitmap> canvas_; ///< scenes are painted on this bitmap for their thumbnails
    bool picturesWanted_ = false;
    const SmallChapterView* expected_ = nullptr; ///< thumbnail for which picture files are being read
    int passesSincePicture_ = 0;
    platform::Clock::Duration longest_{}; ///< longest time that painting a picture took
    MousePosition seenMouse_;
    platform::Clock::Duration mouseMoved_{};
    /// Lets deferred calls check whether this object still exists.
    const std::shared_ptr<int> alive_ = std::make_shared<int>();
};

} // namespace ambrel
