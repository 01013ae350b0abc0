#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/host/Geometry.h"

#include <vector>

namespace ambrel {

class Actor;
class ComboObject;
class Editor;
class VisionChapter;

/// Arranges the tool bars around the edited scene and hides them when necessary.
class Desk {
public:
    explicit Desk(Editor& editor) : editor_(editor) {}

    /// All tool bars and their windows, in the order in which they were created.
    std::vector<GuiRef<>> barList;
    bool guiShown = true;

    // --- Tool bars: Desk.cpp ---

    enum HideParts { All = 0, KeepPathView = 1, KeepSizeBoxes = 2 };
    /// Hides everything except the scene. ReshowGUI() shows what was visible before.
    void HideGUI(int keep = All);
    void ReshowGUI();
    /// Hides the tool bars, or shows them again. The path and the frames of selected actors stay visible.
    void ToggleToolBars();
    /// Tells the view of the scene how many pixels at its top are covered by tool bars.
    void SetViewToolBarHeight();

    /// Fills a list with the actors of the edited scene. If `list` is null, updates the list in the tool bar.
    void MakeActorListview(ComboObject* list = nullptr);
    void AddToActorListview(Actor& actor, ComboObject* list = nullptr);

    /// Moves the mini bar so that it is not covered by the open page of properties.
    void PositionMiniBar();
    /// Finds a place for an object that must not be covered by tool bars. Returns its y position. All values
    /// are in pixels of the screen.
    double SnapToVisibleObjects(double x, double width, double y, double height) const;

    // --- View of the scene: SceneView.cpp ---

    /// Redraws the view of the scene and updates its scrollable area.
    void UpdateView();
    /// Returns the mouse position on the canvas.
    Vector3 MouseOnCanvas() const;
    /// ZoomIn() and ZoomOut() change the size of the scene on the screen. The centre of the canvas stays in
    /// place. If `atMouse` is true, the point under the mouse stays in place instead.
    void ZoomIn(bool atMouse = false);
    void ZoomOut(bool atMouse = false);
    /// Centres the canvas in the area that is not covered by tool bars.
    void CentreScene();
    /// Returns the scroll position of the scene, measured from the upper left corner of the area that is not
    /// covered by tool bars.
    Vector3 SceneScrollPosition() const;
    void ScrollScene(double x, double y);
    /// Restores the zoom and scroll position that the scene had when the author last edited it.
    void RestoreSceneView(const VisionChapter& scene);
    /// Moves the canvas down if tool bars cover it, and back up when they close. Called in each pass of the
    /// main loop. After a mouse press, waits until a double click is no longer possible, because its second
    /// click must hit the same object.
    void MoveCanvasBelowBars();
    /// Saves the scroll position and zoom in the scene. Called after the author has changed them.
    void SaveSceneView();
    /// Arranges the tool bars and the view again. Called after the window was resized.
    void ScreenResized();

private:
    void HideTemporarily(GObject* object);
    void SetZoom(double factor, bool atMouse);

    Editor& editor_;
    /// The objects hidden by HideGUI(). ReshowGUI() shows them again.
    std::vector<GuiRef<>> hidden_;
    bool sizeBoxesHidden_ = false;
    /// The scroll position chosen by the author. `barsHeight_` is the height of the tool bars at that time.
    double sceneOffset_ = 0;
    int barsHeight_ = 0;
    /// True if the time line was open when the canvas was last moved.
    bool followsTimeLine_ = false;
    /// Number of mouse presses at the last pass of the main loop. If it has changed, the mouse was pressed
    /// since.
    int seenPresses_ = 0;
    /// Time of the last mouse press.
    int64_t pressed_ = 0;
};

} // namespace ambrel
