#pragma once

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/controls/Controls.h"

#include <functional>
#include <vector>

namespace ambrel {

class ScrollBarObject;

/// Functions of the editor that a view calls.
struct ViewHooks {
    /// Called when the user has drawn a selection rectangle. `area` is in canvas coordinates. If this is not
    /// set, the user cannot draw one.
    std::function<void(const Rect& area)> selected;
};
extern ViewHooks viewHooks;

/// The size in which a view shows the canvas.
enum class CanvasSize {
    Own,
    Reduced,            ///< reduced if the view is too small; otherwise in its own size
    ScaleToDisplaySize, ///< as large as possible
};

/// Shows the canvas of a presentation. The children of the view have canvas coordinates: a canvas point p is
/// shown at p * zoom - offset.
///
/// In zoom mode, a left click zooms in and a right click zooms out. Drawing a rectangle enlarges that area.
/// Dragging with the right button scrolls. The parent receives MSG_ZOOMED when the user has zoomed or
/// scrolled, and after SetScale() and ZoomAndCentreAt(). It receives MSG_ZOOMOFF when zoom mode ends after a
/// rectangle was drawn.
class ViewObject : public GObject {
public:
    ViewObject();
    ~ViewObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void Resize(const Rect& placement) override;
    bool HitTest(int message, double x, double y) override;
    bool HasView() const override { return zoomMode_; }

    // --- Zoom and offset: ViewObject.cpp ---

    void MapPoint(double& x, double& y, Mapping mapping) const override;
    void UnmapPoint(double& x, double& y, Mapping mapping) const override;
    void MapRect(Rect& rect, Mapping mapping) const override;
    void UnmapRect(Rect& rect, Mapping mapping) const override;
    void SetScale(const Vector3& scale) override;
    Vector3 GetScale() const override { return zoom_; }
    void SetOffset(const Vector3& offset) override;
    Vector3 GetOffset() const override { return offset_; }

    /// Zooms and scrolls, so that the canvas point now shown at (x, y) moves to the middle.
    void ZoomAndCentreAt(double zoomX, double zoomY, double x, double y);
    /// Sets the zoom to exactly 1 if it is close to 1.
    void RoundZoomToOne();
    /// Scrolls, so that the canvas is in the middle of the view.
    void CenterView();
    /// Resets the zoom and shows the canvas in this size in the middle of the view.
    void ShowUnzoomedCanvas(CanvasSize size);
    /// Shows the canvas without zoom in the upper left corner, until PopView() is called.
    void PushView();
    void PopView();

    // --- Scrolling: ViewScrolling.cpp ---

    void SetShowScrollers(bool show);
    /// Sets the area to which the user can scroll, in pixels after zooming. It may be larger than the canvas.
    void SetScrollRange(double left, double top, double right, double bottom);
    /// Reserves space at the top for bars that are in front of the view.
    void SetTopMargin(int pixels);
    int GetTopMargin() const { return topMargin_; }
    /// Returns the area that is not covered by bars or scroll bars, in pixels of the view.
    Rect GetUncoveredArea() const;
    ScrollBarObject* GetHorizontalScroller() const { return horizontal_.get(); }

    // --- Drawing: ViewDrawing.cpp ---

    void Draw() override;
    /// Draws the canvas into another bitmap, without zoom. Does not change the screen.
    void DrawCanvasOnto(Bitmap& canvas);
    void TimerProc() override;
    void SetDrawCanvasBackground(bool fill) { fillStage_ = fill; }
    void SetShowGrid(bool show) { showGrid_ = show; }
    bool GetShowGrid() const { return showGrid_; }
    /// Sets the distances between the lines of the grid, in pixels of the canvas.
    void SetGridSpacing(int across, int down) { gridAcross_ = across, gridDown_ = down; }
    void SetShowBounds(bool show, bool overChildren = false) {
        showBounds_ = show;
        boundsOverChildren_ = overChildren;
    }
    bool GetShowBounds() const { return showBounds_; }
    bool AreBoundsOverChildren() const { return boundsOverChildren_; }
    /// If true, objects are clipped at the edges of the canvas, except the text that the author is editing.
    static bool clipToStage;

    // --- The mouse: ViewTools.cpp ---

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void SetZoomMode(bool on);
    /// Starts drawing a selection rectangle. Called if the user has pressed the mouse button on an object
    /// that does not react to it. `pressed` is the mouse position.
    void BeginMarquee(const Vector3& pressed);
    /// Cancels the selection rectangle, e.g. because the user moves a scroll bar.
    void CancelMarquee();
    /// If false, the view sends all mouse messages to the main screen.
    void SetInteractive(bool interactive);

private:
    struct Transform {
        Vector3 zoom;
        Vector3 offset;
    };
    /// Stores zoom and offset in `vscreen`, and requests a new frame.
    void ApplyScrollAndZoom();
    void NotifyZoomed();

    void MakeScrollers();
    void PlaceScrollers();
    void SyncScrollers();
    void ApplyScrollBar(const ScrollBarObject& bar, double& offset);

    Rect CanvasAreaOnScreen() const; ///< area of the canvas in pixels of the screen
    Rect VisibleArea() const;        ///< area of the view in pixels of the screen
    void DrawCanvasAndObjects(Bitmap& target);
    void DrawGrid(Bitmap& target) const;
    void DrawBounds(Bitmap& target) const;
    void DrawMarquee(Bitmap& target) const;

    void Press();
    void Move();
    void Release(bool released);
    void ZoomToMarquee(const Rect& marquee);
    void ZoomOutOnRelease(bool released);
    void EndMousePresses();
    void HideMarquee();
    Rect MarqueeRectangle() const;

    Vector3 zoom_{1, 1, 1};
    Vector3 offset_;
    std::vector<Transform> pushed_;
    /// The canvas in its original size. Only used while the canvas is scaled to fit the view, not if the
    /// author zooms.
    std::unique_ptr<Bitmap> canvas_;

    GuiPtr<ScrollBarObject> horizontal_;
    GuiPtr<ScrollBarObject> vertical_;
    bool showScrollers_ = false;
    int topMargin_ = 0;
    double left_ = 0, top_ = 0, right_ = 0, bottom_ = 0;

    bool fillStage_ = true;
    bool showGrid_ = false;
    int gridAcross_ = 30, gridDown_ = 30;
    bool showBounds_ = false;
    bool boundsOverChildren_ = false;

    bool interactive_ = true;
    bool zoomMode_ = false;
    PressCapture press_{[this](bool released) { Release(released); }};
    bool marquee_ = false;
    bool cancelled_ = false;
    int marqueePhase_ = 0;
    PressCapture rightPress_{[this](bool released) { ZoomOutOnRelease(released); }};
    bool panning_ = false;
    Vector3 pan_;
    Controls controls_{*this, [this] { return interactive_; }};
};

} // namespace ambrel
