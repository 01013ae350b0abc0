#include "editor/Editor.h"
#include "editor/bars/PropertiesBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/shell/Desk.h"
#include "editor/shell/Playing.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/controls/view/ZoomRange.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

void Desk::UpdateView() {
    const CallTrace trace("Desk::UpdateView()", this);
    if (!editor_.currentChapter || editor_.viewMode != ViewMode::Actors) return;
    // Calculate the area that contains all paths, in pixels. The author can scroll within this area.
    ViewObject& view = *editor_.view;
    const Vector3 zoom = view.GetScale();
    const bool withEndPoints = editor_.pathView->Shows(PathViewObject::EndPoints);
    double left = 0, top = 0, right = view.GetWidth(), bottom = view.GetHeight();
    for (const Actor* actor : editor_.currentChapter->Actors()) {
        const StepPath* path = actor->FirstPath();
        if (!path) continue;
        const Rect bounds = path->GetBounds(true, withEndPoints, true);
        left = std::min(left, bounds.x * zoom.x);
        top = std::min(top, bounds.y * zoom.y);
        right = std::max(right, (bounds.x + bounds.width) * zoom.x);
        bottom = std::max(bottom, (bounds.y + bounds.height) * zoom.y);
    }
    const auto before = [](double edge) { return edge < 0 ? std::trunc(edge) - Selection::FrameMargin : 0; };
    const auto beyond = [](double edge) { return edge > 0 ? std::trunc(edge) + Selection::FrameMargin : 0; };
    view.SetScrollRange(before(left), before(top), beyond(right - view.GetWidth()),
                        beyond(bottom - view.GetHeight()));
    view.Invalidate();
}

Vector3 Desk::MouseOnCanvas() const {
    Vector3 point = editor_.view->GlobalToLocal(mouse.x, mouse.y);
    editor_.view->UnmapPoint(point.x, point.y, Mapping::Position);
    return point;
}

namespace {

constexpr double ZoomStep = 1.1f;
constexpr double LeastZoom = 0.1;
/// If this part of the canvas fits into the window, the canvas counts as visible. Reducing it would blur it,
/// but hardly show more.
constexpr double AlmostWhole = 0.98;

} // namespace

void Desk::SetZoom(double factor, bool atMouse) {
    ViewObject& view = *editor_.view;
    const Vector3 zoom = view.GetScale();
    const Vector3 seen = view.GlobalToLocal(mouse.x, mouse.y), place = MouseOnCanvas();
    view.SetScale({std::min(zoom.x * factor, GreatestZoom), std::min(zoom.y * factor, GreatestZoom), 0});
    view.RoundZoomToOne();
    if (!atMouse) return CentreScene();
    const Vector3 shown = view.GetScale();
    ScrollScene(place.x * shown.x - seen.x, place.y * shown.y - seen.y + view.GetTopMargin());
}

void Desk::ZoomIn(bool atMouse) {
    SetZoom(ZoomStep, atMouse);
}

void Desk::ZoomOut(bool atMouse) {
    const Vector3 zoom = editor_.view->GetScale();
    const double least = std::min(zoom.x, zoom.y);
    if (least > LeastZoom && !NearlyEqual(least, LeastZoom)) SetZoom(1 / ZoomStep, atMouse);
}

void Desk::ZoomTo(double zoom) {
    ViewObject& view = *editor_.view;
    zoom = std::clamp(zoom, LeastZoom, GreatestZoom);
    if (NearlyEqual(zoom, view.GetScale().x)) return;
    const Rect open = view.GetUncoveredArea();
    const double middleX = open.width / 2, middleY = open.y + open.height / 2;
    double x = middleX, y = middleY;
    view.UnmapPoint(x, y, Mapping::Position);
    const bool fits = zoom * AlmostWhole <= ZoomToFit(0, 0);
    // The author may be looking at an actor outside of the canvas.
    const bool showsCanvas = x >= 0 && y >= 0 && x < vscreen.canvasWidth && y < vscreen.canvasHeight;
    view.ZoomAndCentreAt(zoom, zoom, middleX, middleY);
    if (fits && showsCanvas) CentreScene();
}

/// Returns the height of the tool bars without the open page, in pixels.
double Desk::BarsWithoutPage() const {
    const GObject& lowestBar = *editor_.objectBar;
    return lowestBar.GetY() + lowestBar.GetHeight();
}

/// Returns the zoom at which the canvas fills the window below the tool bars, except for these margins in
/// pixels. Ignores the open page. Otherwise, the zoom would depend on it.
double Desk::ZoomToFit(double marginX, double marginY) const {
    const double width = editor_.view->GetWidth() - marginX;
    const double height = editor_.view->GetHeight() - BarsWithoutPage() - marginY;
    return std::min(width / vscreen.canvasWidth, height / vscreen.canvasHeight);
}

double Desk::ZoomOfWholeScene() const {
    constexpr double ScrollBar = 32, Page = 100, Handles = 2 * 6;
    const bool fitsBesideScrollBar = vscreen.canvasWidth <= editor_.view->GetWidth() - ScrollBar;
    if (fitsBesideScrollBar && ZoomToFit(0, 0) >= AlmostWhole) return 1;
    // The canvas must be reduced anyway, so leave room for the scroll bars, an open page, and the handles of
    // an actor that covers the whole canvas.
    return std::max(ZoomToFit(ScrollBar + Handles, Page + ScrollBar + Handles), LeastZoom);
}

void Desk::ShowWholeScene() {
    const double zoom = ZoomOfWholeScene();
    editor_.view->SetScale({zoom, zoom, COORD_UNSET});
    CentreScene();
}

Vector3 Desk::SceneScrollPosition() const {
    Vector3 offset = editor_.view->GetOffset();
    offset.y += editor_.view->GetTopMargin();
    return offset;
}

void Desk::ScrollScene(double x, double y) {
    // Only scroll by whole pixels. Otherwise, rounding errors would cause gaps between actors and the edge of
    // the canvas.
    editor_.view->SetOffset({std::round(x), std::round(y) - editor_.view->GetTopMargin(), COORD_UNSET});
    SaveSceneView();
}

void Desk::CentreScene() {
    ViewObject& view = *editor_.view;
    const Vector3 zoom = view.GetScale();
    // Centre the canvas as if no page were open. Otherwise, it would stay too low when the page closes.
    const int bars = view.GetTopMargin();
    view.SetTopMargin(std::min(bars, RoundCoordinate(BarsWithoutPage())));
    const Rect open = view.GetUncoveredArea();
    const double x = (vscreen.canvasWidth * zoom.x - open.width) / 2;
    const double y = (vscreen.canvasHeight * zoom.y - open.height) / 2;
    // If the canvas is too high for the window, show its upper part. If the author has zoomed in, show its
    // centre.
    ScrollScene(x, zoom.y > 1 ? y : std::min(y, 0.0));
    view.SetTopMargin(bars);
    UncoverCanvas();
    editor_.selection->SetSelectBox(); // moves the mini bar below the page
}

void Desk::RestoreSceneView(const VisionChapter& scene) {
    // Copy these values first, because the functions below change them in the scene.
    const double whole = ZoomOfWholeScene();
    const double zoomX = scene.viewScaleX > 0 ? scene.viewScaleX : whole;
    const double zoomY = scene.viewScaleY > 0 ? scene.viewScaleY : whole;
    const double x = scene.viewOffsetX, y = scene.viewOffsetY;
    editor_.view->SetScale({std::min(zoomX, GreatestZoom), std::min(zoomY, GreatestZoom), COORD_UNSET});
    const bool isUsable = (x != 0 || y != 0) && std::max(zoomX, zoomY) <= GreatestZoom;
    isUsable ? ScrollScene(x, y) : CentreScene();
}

void Desk::CentreAllScenes() {
    for (const auto& scene : editor_.presentation->Scenes()) scene->viewOffsetX = scene->viewOffsetY = 0;
    if (editor_.viewMode == ViewMode::Actors) RestoreSceneView(*editor_.currentChapter);
}

namespace {

/// Scrolls a tool bar that is wider than the window. The horizontal position of the mouse determines which
/// part of the bar is visible.
void ShowWholeBar(GObject& bar) {
    const double room = vscreen.GetScreenWidth();
    double width = room;
    for (const GObject* gadget : bar.GetChildren())
        if (gadget->IsVisible()) width = std::max(width, gadget->GetX() + gadget->GetWidth());
    const GObject* edited = GetEditedObject();
    const bool isUsed = !ExclusiveObjects.empty() || (edited && edited->IsDescendantOf(&bar));
    if (isUsed) return;
    // If the mouse is closer than this to an edge of the window (in pixels), the tool bar is scrolled to its
    // end.
    constexpr double Edge = 60;
    const double way = std::clamp((mouse.x - Edge) / std::max(1.0, room - 2 * Edge), 0.0, 1.0);
    const bool follows = bar.ContainsPoint(mouse.x, mouse.y);
    const double x = follows ? std::round((room - width) * way) : std::clamp(bar.GetX(), room - width, 0.0);
    if (x != bar.GetX() || width != bar.GetWidth()) bar.Resize({x, COORD_UNSET, width, COORD_UNSET});
}

} // namespace

void Desk::ScrollWideToolBars() {
    for (const GuiRef<>& bar : barList) {
        // True for the two tool bars that are beside each other. They are narrow, so they are never scrolled.
        const bool isPart = bar == editor_.objectBar.get() || bar == editor_.bars->selector.get();
        if (bar && bar->IsVisible() && bar->GetType() == ObjectType::ToolBar && !isPart)
            ShowWholeBar(*bar.Get());
    }
}

void Desk::MoveCanvasBelowBars() {
    constexpr int64_t doubleClick = 500;
    if (std::exchange(seenPresses_, mouse.presses) != mouse.presses) pressed_ = FrameStartTime;
    const bool mouseInUse = std::ranges::count(mouse.buttons, true) > 0 || !ExclusiveObjects.empty() ||
                            FrameStartTime - pressed_ < doubleClick;
    if (!mouseInUse) UncoverCanvas();
}

/// Moves the canvas down as far as an open page would cover it, and up again when the page has closed.
void Desk::UncoverCanvas() {
    if (editor_.viewMode != ViewMode::Actors || !guiShown || playback.playing > 0 ||
        editor_.playing->IsPlaying())
        return;
    const auto covered = [this](int bars) { return std::max(0.0, bars + sceneOffset_); };
    const double present = sceneOffset_ - editor_.view->GetOffset().y;
    double way = std::max(0.0, covered(editor_.view->GetTopMargin()) - covered(barsHeight_));
    // The height of the time line changes when more actors are selected. While it is open, the canvas only
    // moves down, and not up again.
    const bool timeLine = editor_.bars->IsPageOpen(Page::TimeLine);
    if (timeLine && followsTimeLine_) way = std::max(way, present);
    if (way != present) {
        editor_.view->SetOffset({COORD_UNSET, sceneOffset_ - way, COORD_UNSET});
        UpdateView();
        editor_.selection->SetSelectBox();
    }
    followsTimeLine_ = timeLine;
}

void Desk::SaveSceneView() {
    if (editor_.viewMode != ViewMode::Actors || playback.playing > 0) return;
    sceneOffset_ = editor_.view->GetOffset().y;
    barsHeight_ = editor_.view->GetTopMargin();
    const Vector3 zoom = editor_.view->GetScale();
    if (VisionChapter* scene = editor_.currentChapter) {
        const Vector3 offset = SceneScrollPosition();
        const bool isWhole = NearlyEqual(zoom.x, ZoomOfWholeScene());
        scene->viewScaleX = isWhole ? 0 : zoom.x;
        scene->viewScaleY = isWhole ? 0 : zoom.y;
        scene->viewOffsetX = offset.x;
        scene->viewOffsetY = offset.y;
    }
    UpdateView();
    editor_.selection->SetSelectBox();
    editor_.toolButtonsBar->ShowZoom(zoom.x * 100);
}

void Desk::ScreenResized() {
    Rect size;
    size.width = vscreen.GetScreenWidth();
    size.height = vscreen.GetScreenHeight();
    // When the editor returns from full screen after a preview, the size is the same as before.
    const ViewObject& view = *editor_.view;
    const bool isSame = view.GetWidth() == size.width && view.GetHeight() == size.height;
    editor_.pathView->Resize(size);
    editor_.view->Resize(size);
    if (isSame || playback.recording) {
        // After a movie or preview, the screen usually gets its old size back, so keep the scroll positions.
        UpdateView();
    } else {
        CentreAllScenes();
    }
    if (editor_.viewMode == ViewMode::Storyboard) editor_.storyboard->PositionSmallChapterViews();
}

} // namespace ambrel
