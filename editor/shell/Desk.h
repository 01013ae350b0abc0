#pragma once

#include "engine/gui/base/GuiRef.h"
#include "engine/host/Geometry.h"

#include <vector>

namespace ambrel {

class Actor;
class ComboObject;
class Editor;
class VisionChapter;

/// How the bars lie around the scene, and when they step aside.
class Desk {
public:
    explicit Desk(Editor& editor) : editor_(editor) {}

    /// Every bar, and the windows that belong to one, in the order in which they were made.
    std::vector<GuiRef<>> barList;
    bool guiShown = true;

    // --- Desk.cpp: the bars ---

    enum HideParts { All = 0, KeepPathView = 1, KeepSizeBoxes = 2 };
    /// Leaves only the scene on the screen; ReshowGUI brings back what was visible.
    void HideGUI(int keep = All);
    void ReshowGUI();
    /// Hides the bars, but not the path and the frames of what is selected, or shows all again.
    void ToggleGUI();
    /// Tells the scene view how much the bars cover at its top.
    void SetViewToolBarHeight();

    /// The actors of the edited scene; null stands for the list of the tool buttons.
    void MakeActorListview(ComboObject* list = nullptr);
    void AddToActorListview(Actor& actor, ComboObject* list = nullptr);

    /// The page that is open has changed: the mini bar must not lie under it.
    void PositionMiniBar();
    /// The height at which an object lies clear of the visible bars, all in pixels of the screen.
    double SnapToVisibleObjects(double x, double width, double y, double height) const;

    // --- SceneView.cpp: the view between them ---

    /// Redraws the scene view after an edit; the room to scroll follows the paths.
    void UpdateView();
    /// Where the mouse is, in the scene's own coordinates.
    Vector3 MouseOnCanvas() const;
    /// Around the middle of the canvas, or so that what lies under the mouse stays there.
    void ZoomIn(bool atMouse = false);
    void ZoomOut(bool atMouse = false);
    /// Puts the canvas in the middle of the room that the bars leave.
    void CentreScene();
    /// The offset of the scene in the room that the bars leave.
    Vector3 SceneOffset() const;
    void ScrollScene(double x, double y);
    /// Where the author has left the scene.
    void ShowSceneAsLeft(const VisionChapter& scene);
    /// Bars that would cover the canvas move it down, and give its place back when they close. To be called
    /// in each pass: it waits until a double click can have ended, so that none misses.
    void FollowBars();
    /// The author has zoomed or scrolled: the scene remembers it.
    void ViewZoomed();
    /// The window has another size.
    void ScreenResized();

private:
    void HidePart(GObject* object);
    void SetZoom(double factor, bool atMouse);

    Editor& editor_;
    std::vector<GuiRef<>> hidden_; ///< what ReshowGUI shows again
    bool sizeBoxesHidden_ = false;
    /// Where the author has left the scene: the view's offset, and the height of the bars at that time.
    double sceneOffset_ = 0;
    int barsHeight_ = 0;
    bool followsTimeLine_ = false; ///< it was open when the scene followed the bars
    int seenPresses_ = 0;          ///< of the mouse
    int64_t pressed_ = 0;          ///< when the last of them was seen
};

} // namespace ambrel
