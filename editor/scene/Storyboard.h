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
    /// Creates the scroll bar of the storyboard. Returns false if this fails.
    bool Init();

    /// Arranges the thumbnails.
    void PositionSmallChapterViews();
    void HideSmallChapterViews();
    /// Creates the thumbnail of a scene. If `render` is set, paints its picture immediately. Otherwise, the
    /// picture is painted later, when the thumbnail is visible or the program has nothing else to do.
    void MakeSmallChapterViewsFor(VisionChapter& scene, bool render);
    void MakeThumbFromView(SmallChapterView& thumbnail);
    /// Paints the pictures of all scenes again, because the scenes may have changed.
    void RepaintThumbnails();
    /// Must be called when a scene has changed although it was not open for editing. Paints its thumbnail
    /// again.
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
    /// Deletes the selected scene. Actors that should stay visible until this scene now stay until the scene
    /// before it. Exception: if `isCut` is set, they do not change, because the scene may be pasted again.
    void DeleteSelectedChapter(bool isCut = false);
    /// Returns true if the selected scene may be deleted. Asks the author first if the scene contains actors
    /// that stay visible in later scenes.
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
    /// Returns the position at which a dragged scene would be inserted: the index of the scene that would
    /// follow it. The point must lie between two thumbnails or after the last one. Otherwise, returns -1.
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
    const SmallChapterView* expected_ = nullptr; ///< thumbnail to paint when its pictures have been read
    int passesSincePicture_ = 0;
    platform::Clock::Duration longest_{}; ///< longest time that painting a thumbnail took
    MousePosition seenMouse_;
    platform::Clock::Duration mouseMoved_{};
    /// Deferred calls hold a weak pointer to this value. It expires when this object is destroyed, and the
    /// calls then do nothing.
    const std::shared_ptr<int> alive_ = std::make_shared<int>();
};

} // namespace ambrel
