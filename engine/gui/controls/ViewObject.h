#pragma once

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/PressCapture.h"
#include "engine/gui/controls/Controls.h"

#include <functional>
#include <vector>

namespace ambrel {

class ScrollBarObject;

/// What the editor hangs into its view.
struct ViewHooks {
    /// The user has drawn a rectangle around something; in canvas coordinates. Without it there is no
    /// marquee.
    std::function<void(const Rect& area)> selected;
};
extern ViewHooks viewHooks;

/// The size at which a view shows the canvas.
enum class CanvasSize {
    Own,
    Reduced,            ///< smaller if the view has too little room, otherwise its own size
    ScaleToDisplaySize, ///< as large as the view has room for
};

/// Shows the canvas of a presentation. Its children lie in canvas coordinates; a canvas point p appears at
/// p x zoom - offset.
///
/// In its zoom mode, a click zooms in, a right click out, a rectangle fills the view, and the right button
/// drags the canvas. The parent hears MSG_ZOOMED whenever zoom or offset have changed by it, and MSG_ZOOMOFF
/// when a rectangle has ended the mode.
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

    /// The canvas point that is seen at (x, y) comes to the middle.
    void ZoomAt(double zoomX, double zoomY, double x, double y);
    /// A zoom close to 1 becomes 1.
    void RoundZoomToOne();
    /// Puts the canvas in the middle of the view.
    void CenterView();
    /// Gives the canvas this size and puts it in the middle of the view.
    void ShowUnzoomedCanvas(CanvasSize size);
    /// The canvas at its own size in the corner, until PopView.
    void PushView();
    void PopView();

    // --- Scrolling: ViewScrolling.cpp ---

    void SetShowScrollers(bool show);
    /// What lies beyond the canvas can be scrolled to: edges in zoomed pixels.
    void SetScrollRange(double left, double top, double right, double bottom);
    /// Leaves room for bars that lie over the view.
    void SetTopMargin(int pixels);
    int GetTopMargin() const { return topMargin_; }
    /// What neither those nor the scroll bars cover, in pixels of the view.
    Rect GetUncoveredArea() const;
    ScrollBarObject* GetHorizontalScroller() const { return horizontal_.get(); }

    // --- Drawing: ViewDrawing.cpp ---

    void Draw() override;
    /// Draws the canvas, at its own size, on another bitmap; the screen shows nothing of it.
    void DrawCanvasOnto(Bitmap& canvas);
    void TimerProc() override;
    void SetDrawCanvasBackground(bool fill) { fillStage_ = fill; }
    void SetShowGrid(bool show) { showGrid_ = show; }
    bool GetShowGrid() const { return showGrid_; }
    /// How far its lines stand apart on the canvas.
    void SetGrid(int across, int down) { gridAcross_ = across, gridDown_ = down; }
    void SetShowBounds(bool show, bool overChildren = false) {
        showBounds_ = show;
        boundsOverChildren_ = overChildren;
    }
    bool GetShowBounds() const { return showBounds_; }
    bool GetBoundsOverChildren() const { return boundsOverChildren_; }
    /// Children are clipped at the edges of the canvas, except for the text that the author edits.
    static bool clipToStage;

    // --- The mouse: ViewTools.cpp ---

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void SetZoomMode(bool on);
    /// The rectangle that the user draws begins where he has pressed on something that lets him pass.
    void BeginMarquee(const Vector3& pressed);
    /// The press that it began with means nothing any more.
    void CancelMarquee();
    /// Otherwise all messages go to the main screen.
    void SetInteractive(bool interactive);

private:
    struct Transform {
        Vector3 zoom;
        Vector3 offset;
    };
    /// Tells everybody who draws on the canvas.
    void ApplyScrollAndZoom();
    void NotifyZoomed();

    void MakeScrollers();
    void PlaceScrollers();
    void SyncScrollers();
    void ApplyScrollBar(const ScrollBarObject& bar, double& offset);

    Rect CanvasAreaOnScreen() const; ///< the canvas, in pixels of the screen
    Rect VisibleArea() const;        ///< the view, in pixels of the screen
    void DrawCanvasAndObjects(Bitmap& target);
    void DrawGrid(Bitmap& target) const;
    void DrawBounds(Bitmap& target) const;
    void DrawMarquee(Bitmap& target) const;

    void Press();
    void Move();
    void Release(bool released);
    void ZoomToMarquee(const Rect& marquee);
    void ZoomOutOnRelease(bool released);
    void EndPresses();
    void HideMarquee();
    Rect Marquee() const;

    Vector3 zoom_{1, 1, 1};
    Vector3 offset_;
    std::vector<Transform> pushed_;
    std::unique_ptr<Bitmap> canvas_; ///< the canvas in its own size, if it is shown in another one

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
