#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/host/Geometry.h"

#include <vector>

namespace ambrel {

class Actor;
class ComboObject;
class Editor;
class VisionChapter;

/// Arranges the tool bars around the edited scene and hides them when necessary. Also zooms and scrolls the
/// scene.
class Desk {
public:
    explicit Desk(Editor& editor) : editor_(editor) {}

    /// All tool bars and their windows, in the order in which they were created.
    std::vector<GuiRef<>> barList;
    bool guiShown = true;

    // --- Tool bars: Desk.cpp ---

    enum HideParts { All = 0, KeepPathView = 1, KeepSizeBoxes = 2 };
    /// Hides all parts of the editor except the scene. ReshowGUI() shows them again. `keep` says which of
    /// them stay visible, as bits of HideParts.
    void HideGUI(int keep = All);
    void ReshowGUI();
    /// Hides the tool bars, or shows them again. The path and the frames of selected actors stay visible.
    void ToggleToolBars();
    /// Calculates how many pixels at the top of the scene are covered by tool bars, and tells this to the
    /// view of the scene.
    void SetViewToolBarHeight();

    /// Fills a list with the actors of the edited scene. If `list` is null, fills the list in the tool bar.
    void MakeActorListview(ComboObject* list = nullptr);
    void AddToActorListview(Actor& actor, ComboObject* list = nullptr);

    /// Moves the mini bar so that it is not covered by the open page of properties.
    void PositionMiniBar();
    /// Finds a place for an object where no tool bar covers it. Returns the y position of this place. All
    /// values are in pixels of the screen.
    double SnapToVisibleObjects(double x, double width, double y, double height) const;

    // --- View of the scene: SceneView.cpp ---

    /// Redraws the scene, and calculates how far it can be scrolled.
    void UpdateView();
    /// Returns the mouse position on the canvas.
    Vector3 MouseOnCanvas() const;
    /// ZoomIn() and ZoomOut() show the scene larger or smaller. If `atMouse` is true, the point under the
    /// mouse stays in place. Otherwise, the canvas is centred.
    void ZoomIn(bool atMouse = false);
    void ZoomOut(bool atMouse = false);
    /// Zooms to this factor. If the canvas then fits into the window, centres it. Otherwise, what is in the
    /// middle of the window stays there.
    void ZoomTo(double zoom);
    /// Shows the whole canvas in the middle of the window: in its own size if there is enough room, otherwise
    /// reduced.
    void ShowWholeScene();
    /// Centres the canvas below the tool bars. If a page is open, moves the canvas down as far as the page
    /// would cover it.
    void CentreScene();
    /// Returns how far the scene is scrolled. 0 means that the upper left corner of the canvas is directly
    /// below the tool bars.
    Vector3 SceneScrollPosition() const;
    void ScrollScene(double x, double y);
    /// Restores the zoom and the scroll position that the scene had when it was last open. If the author has
    /// not zoomed, the whole canvas is shown.
    void RestoreSceneView(const VisionChapter& scene);
    /// Forgets the scroll positions of all scenes, so that they are centred. Keeps a zoom chosen by the
    /// author. Must be called when the size of the window or the canvas has changed.
    void CentreAllScenes();
    /// Scrolls tool bars that are wider than the window. Must be called in each pass of the main loop.
    void ScrollWideToolBars();
    /// Moves the canvas down if tool bars cover it, and up again when they close. Must be called in each pass
    /// of the main loop. After a click, waits a moment, because the second click of a double click must hit
    /// the same object.
    void MoveCanvasBelowBars();
    /// Stores the scroll position and zoom in the scene. Must be called when the author has changed them.
    void SaveSceneView();
    /// Must be called when the size of the window has changed. Arranges the tool bars and the scene again.
    void ScreenResized();

private:
    void HideTemporarily(GObject* object);
    void SetZoom(double factor, bool atMouse);
    double BarsWithoutPage() const;
    double ZoomToFit(double marginX, double marginY) const;
    double ZoomOfWholeScene() const;
    void UncoverCanvas();

    Editor& editor_;
    /// The objects hidden by HideGUI(). ReshowGUI() shows them again.
    std::vector<GuiRef<>> hidden_;
    bool sizeBoxesHidden_ = false;
    /// The scroll position that the author has chosen. `barsHeight_` is the height of the tool bars at that
    /// time.
    double sceneOffset_ = 0;
    int barsHeight_ = 0;
    /// True if the time line was open when UncoverCanvas() was last called.
    bool followsTimeLine_ = false;
    /// Number of mouse presses until the last pass of the main loop. If it has changed, a mouse button was
    /// pressed since.
    int seenPresses_ = 0;
    /// Time of the last mouse press.
    int64_t pressed_ = 0;
};

} // namespace ambrel
