#include "engine/gui/graphic/CursorObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"

#include <algorithm>

namespace ambrel {

namespace {

// Time in milliseconds between two changes of the text cursor's opacity.
constexpr int BlinkPeriod = 20;
constexpr int Faintest = 50, Strongest = 250, BlinkStep = 5;
constexpr int JustMoved = 245;

} // namespace

bool CursorObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, 0, ObjectType::Cursor);
    SetFlags(FLAG_DEAD | FLAG_CREATEHIDDEN);
    auto bitmap = std::make_shared<Bitmap>();
    if (!bitmap->Create({.width = int(LeastSize), .height = int(LeastSize)})) return false;
    SetBitmap(std::move(bitmap));
    if (!FinishCreation()) return false;
    // Each call draws the text cursor. If drawing takes longer than the period, do not make up for missed
    // calls, because keys and clicks would have to wait for them.
    GetOrCreateTimer().Start(BlinkPeriod, TimerHook::OncePerPass);
    return true;
}

void CursorObject::MoveTo(GObject& text, double x, double y, double height) {
    const bool isShown = text_ == &text && IsVisible();
    const Rect before = GetPlacement();
    text_ = &text;
    textPosition_ = text.LocalToGlobal(0, 0);
    Resize({x, y, text.TopLevelDepth() + 1, LeastSize, std::max(height, LeastSize), COORD_UNSET});
    // While the text's path runs, this function is called for each frame, even if the text does not move.
    if (isShown && GetPlacement() == before) return;
    Show();
    blinkLevel_ = JustMoved;
    blinkStep_ = BlinkStep;
}

void CursorObject::TimerProc() {
    if (!IsVisible() || !text_ || !text_->IsVisible()) return;
    // Keep the text cursor at its text and in front of it, because the window of the text may have moved.
    const Vector3 position = text_->LocalToGlobal(0, 0);
    const double right = position.x - textPosition_.x, down = position.y - textPosition_.y;
    if (const double depth = text_->TopLevelDepth() + 1; right != 0 || down != 0 || depth != GetZ())
        SetPosition(GetX() + right, GetY() + down, depth);
    textPosition_ = position;
    blinkLevel_ += blinkStep_;
    if (blinkLevel_ >= Strongest || blinkLevel_ <= Faintest) blinkStep_ = -blinkStep_;
    Screen* screen = vscreen.GetScreen();
    const bool isOnlyChange = screen && screen->IsFrameUnchanged();
    Invalidate();
    // Draw only the area of the text cursor, because its opacity changes many times per second.
    if (isOnlyChange) screen->DrawArea(AreaInTargetBitmap());
}

/// Draws the text cursor as a light bar with a dark edge, which is visible on every background.
void CursorObject::Draw() {
    if (TestFlags(FLAGS_INVISIBLE) || !text_ || !text_->IsVisible()) return;
    Bitmap& bitmap = *GetBitmap();
    const double right = GetWidth() - 1, bottom = GetHeight() - 1;
    const Colour shade(32, 32, 32);
    bitmap.FillRect({0, 0, GetWidth(), GetHeight()}, Colour(240, 238, 255));
    bitmap.FillSpanX({0, bottom, GetWidth(), 1}, shade);
    bitmap.FillSpanY({right, 0, 1, GetHeight()}, shade);
    if (FX* look = FindFX(STATE_NORMAL)) look->SetAlpha(std::clamp(blinkLevel_, Faintest, Strongest));
    GObject::Draw();
}

} // namespace ambrel
