#include "engine/display/Bitmap.h"
#include "engine/display/SmoothStretch.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/ScreenEffects.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/view/ViewObject.h"

#include <cmath>
#include <optional>

namespace ambrel {

bool ViewObject::clipToStage = true;

Rect ViewObject::CanvasAreaOnScreen() const {
    const Vector3 offset = GetOffset();
    return {GetScreenPosition().x - offset.x, GetScreenPosition().y - offset.y,
            std::ceil(zoom_.x * vscreen.canvasWidth), std::ceil(zoom_.y * vscreen.canvasHeight)};
}

void ViewObject::Draw() {
    Bitmap* target = GetTargetBitmap();
    if (TestFlags(FLAGS_INVISIBLE) || !target || !vscreen.GetScreen()) return;
    if (canvas_) {
        // Do nothing if only an area outside of the canvas is drawn, e.g. the control bar of the player.
        Rect drawn = CanvasAreaOnScreen();
        if (!target->ClipRect(drawn)) return;
        // Draw the canvas in its original size first, and then scale the whole picture. Otherwise, small
        // texts would be illegible.
        const int width = vscreen.canvasWidth, height = vscreen.canvasHeight;
        const bool fits = canvas_->GetWidth() == width && canvas_->GetHeight() == height &&
                          canvas_->GetPixelFormat().HasSameLayout(target->GetPixelFormat());
        if (!fits) canvas_->Create({.width = width, .height = height});
        DrawCanvasOnto(*canvas_);
        StretchSmoothly(*target, CanvasAreaOnScreen(), *canvas_);
    } else {
        DrawCanvasAndObjects(*target);
    }
    SetNeedsRedraw(false);
}

void ViewObject::DrawCanvasOnto(Bitmap& canvas) {
    struct Elsewhere {
        Elsewhere(ViewObject& view, Bitmap& canvas) : view(view) {
            screen.SetBitmap(std::shared_ptr<Bitmap>(std::shared_ptr<void>(), &canvas));
            view.zoom_ = {1, 1, 1};
            view.offset_ = view.GetScreenPosition();
        }
        ~Elsewhere() {
            screen.SetBitmap(shown);
            view.zoom_ = seen.zoom;
            view.offset_ = seen.offset;
        }
        ViewObject& view;
        Screen& screen = *vscreen.GetScreen();
        const std::shared_ptr<Bitmap> shown = screen.GetSharedBitmap();
        const Transform seen{view.zoom_, view.offset_};
    } const elsewhere(*this, canvas);
    DrawCanvasAndObjects(canvas);
}

Rect ViewObject::VisibleArea() const {
    return {GetScreenPosition().x, GetScreenPosition().y, GetWidth(), GetHeight()};
}

void ViewObject::DrawCanvasAndObjects(Bitmap& target) {
    const Screen* screen = vscreen.GetScreen();
    const Rect stage = CanvasAreaOnScreen();
    ScreenEffect* const effect = fillStage_ ? screen->GetBackgroundEffect() : nullptr;
    if (fillStage_) target.FillRect(stage, screen->GetBackgroundColour());
    if (effect) effect->Apply(target, stage, screen->GetBackgroundColour());
    if (showGrid_) DrawGrid(target);
    if (showBounds_ && !boundsOverChildren_) DrawBounds(target);
    // While the author edits a text, also show the parts of it outside of the canvas. Do not do this for
    // texts that viewers edit while a presentation plays.
    const GObject* edited = playback.playing == 0 ? GetEditedObject() : nullptr;
    const GObject* unclipped = edited ? edited->GetDisplayingHost() : nullptr;
    for (size_t i = 0; i < GetChildren().size(); ++i) {
        GObject* child = GetChildren()[i];
        const bool isScroller = child == horizontal_.get() || child == vertical_.get();
        if (isScroller || child->TestFlags(FLAGS_INVISIBLE)) continue;
        std::optional<ClipGuard> clip;
        if (clipToStage && !frameRecorder) clip.emplace(target, child == unclipped ? VisibleArea() : stage);
        child->Draw();
    }
    if (effect && !playback.paused) effect->Capture(target, stage);
    if (showBounds_ && boundsOverChildren_) DrawBounds(target);
    if (marquee_) DrawMarquee(target);
    for (GObject* bar : {horizontal_.get(), vertical_.get()}) {
        if (bar) bar->Draw();
    }
}

void ViewObject::DrawGrid(Bitmap& target) const {
    const double stepX = zoom_.x * gridAcross_, stepY = zoom_.y * gridDown_;
    if (stepX < 1 || stepY < 1) return;
    // Calculates a colour channel of the grid from that of the background, so that the grid is visible on
    // most backgrounds.
    const auto channel = [](int value) { return value > 128 ? 118 : value - value % 128 + 118; };
    const Colour& ground = vscreen.GetScreen()->GetBackgroundColour();
    const Colour colour(channel(ground.Red()), channel(ground.Green()), channel(ground.Blue()));
    const double left = GetScreenPosition().x, top = GetScreenPosition().y;
    const ClipGuard clip(target, VisibleArea());
    // Calls `draw` with the position of each grid line. Each position is rounded separately, because dragged
    // objects snap to the rounded positions.
    const auto eachLine = [](double offset, double step, double end, const auto& draw) {
        for (int line = static_cast<int>(std::ceil(offset / step));; ++line) {
            const int place = RoundCoordinate(line * step - offset);
            if (place >= end) break;
            draw(place);
        }
    };
    eachLine(offset_.x, stepX, GetWidth(), [&](int x) {
        target.FillSpanY({left + x, top, 1, GetHeight()}, colour);
    });
    eachLine(offset_.y, stepY, GetHeight(), [&](int y) {
        target.FillSpanX({left, top + y, GetWidth(), 1}, colour);
    });
}

void ViewObject::DrawBounds(Bitmap& target) const {
    const Rect stage = CanvasAreaOnScreen();
    const Colour& ground = vscreen.GetScreen()->GetBackgroundColour();
    const bool reddish = ground.Red() > 200 && (ground.Green() < 128 || ground.Blue() < 128);
    const Colour edge = reddish ? Colour(0, 0, 255) : Colour(255, 0, 0);
    const Colour shadow(0, 0, 80);
    const double right = stage.x + stage.width, bottom = stage.y + stage.height;
    target.FillSpanX({stage.x, stage.y, stage.width, 1}, edge);
    target.FillSpanX({stage.x, bottom - 1, stage.width, 1}, edge);
    target.FillSpanY({stage.x, stage.y, 1, stage.height}, edge);
    target.FillSpanY({right - 1, stage.y, 1, stage.height}, edge);
    for (const int i : {0, 1}) {
        target.FillSpanX({stage.x, bottom + i, stage.width + 2, 1}, shadow);
        target.FillSpanY({right + i, stage.y, 1, stage.height}, shadow);
    }
}

void ViewObject::DrawMarquee(Bitmap& target) const {
    constexpr int dash = 5;
    target.DrawDashedRect(MarqueeRectangle(), dash, marqueePhase_, Colour(0, 0, 255), Colour());
}

/// Animates the dashes of the selection rectangle.
void ViewObject::TimerProc() {
    constexpr int period = 10;
    marqueePhase_ = (marqueePhase_ + 1) % period;
    Invalidate();
}

} // namespace ambrel
