#include "engine/gui/controls/OnScreenKBObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ControlLooks.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {
constexpr int AboveCanvasEnd = 200;
} // namespace

OnScreenKBObject::OnScreenKBObject() = default;

OnScreenKBObject::~OnScreenKBObject() {
    press_.End();
    Uninitialise();
}

bool OnScreenKBObject::Create(GObject* parent, const TagList& tags) {
    const TagList usual{tag::X(0),
                        tag::Y(0),
                        tag::Width(keyboard::Width),
                        tag::Height(keyboard::Height),
                        tag::Z(depth::Keyboard),
                        tag::Hidden(true)};
    Prepare(parent, TagList(usual).Add(tags), style::Button, ObjectType::OnScreenKb);
    return MakeControlSurface(*this) && FinishCreation();
}

void OnScreenKBObject::MoveToCanvasBottom() {
    const double canvasWidth = vscreen.canvasWidth * vscreen.scaleX;
    const double canvasHeight = vscreen.canvasHeight * vscreen.scaleY;
    // All keys must be visible, also in a narrow window.
    const double scale = std::min(ScaleForCanvas(canvasWidth, canvasHeight),
                                  vscreen.GetScreenWidth() / double(keyboard::Width));
    Resize({COORD_UNSET, COORD_UNSET, keyboard::Width * scale, keyboard::Height * scale});
    const double x = (vscreen.GetScreenWidth() - GetWidth()) / 2;
    const double bottom = vscreen.GetScreenHeight() - WindowPlace::roomBelow;
    double y = std::min((bottom + canvasHeight) / 2 - AboveCanvasEnd * scale, bottom - GetHeight());
    for (const GObject* other : GetParent()->GetChildren()) {
        const bool isBar = other->GetType() == ObjectType::Window && other->IsVisible();
        const bool isInTheWay = other->GetPlacement().Overlaps({x, y, GetWidth(), GetHeight()});
        if (isBar && isInTheWay) y = other->GetY() - GetHeight();
    }
    SetPosition(std::max(x, 0.0), std::max(y, 0.0));
}

Rect OnScreenKBObject::AreaOnKeyboard(int x, int y, int width, int height) const {
    const double scaleX = GetWidth() / keyboard::Width, scaleY = GetHeight() / keyboard::Height;
    const double left = std::round(x * scaleX), top = std::round(y * scaleY);
    return {left, top, std::round((x + width) * scaleX) - left, std::round((y + height) * scaleY) - top};
}

Rect OnScreenKBObject::AreaOfKey(const KeyboardKey& key) const {
    return AreaOnKeyboard(key.x, key.y, key.width, key.height);
}

void OnScreenKBObject::UpdateLook() {
    Bitmap& bitmap = *GetBitmap();
    const int width = bitmap.GetWidth(), height = bitmap.GetHeight();
    if (!plain_ || plain_->HasLostPixels() || plain_->GetWidth() != width || plain_->GetHeight() != height) {
        plain_ = std::make_unique<Bitmap>();
        plain_->Create({.width = width, .height = height});
        plain_->SetPixelOpacityEnabled(true);
        if (const std::shared_ptr<Bitmap> picture = VeltroGUI::loadBitmap(u"::RESOURCE:214"))
            plain_->CopyConverted(*picture, {}, {}, true);
    }
    bitmap.SetPixelOpacityEnabled(true);
    bitmap.CopyConverted(*plain_);
    if (hovered_) bitmap.FillRect(AreaOfKey(*hovered_), Colour(16, 16, 16), BLIT_ALPHA, {.alpha = 100});
    if (capsLock_) {
        bitmap.FillRect(
            AreaOnKeyboard(keyboard::LightX, keyboard::LightY, keyboard::LightWidth, keyboard::LightHeight),
            Colour(180, 0, 0));
    }
}

OnScreenKBObject* OnScreenKBObject::Find() {
    const auto found = std::ranges::find(GObject::All(), ObjectType::OnScreenKb, &GObject::GetType);
    return found == GObject::All().end() ? nullptr : static_cast<OnScreenKBObject*>(*found);
}

const KeyboardKey* OnScreenKBObject::KeyAtMouse() const {
    const Vector3 at = GlobalToLocal(mouse.x, mouse.y);
    const auto found = std::ranges::find_if(keyboard::Keys, [&](const KeyboardKey& key) {
        const Rect area = AreaOfKey(key);
        return at.x >= area.x && at.x < area.x + area.width && at.y >= area.y && at.y < area.y + area.height;
    });
    return found == std::end(keyboard::Keys) ? nullptr : found;
}

void OnScreenKBObject::SetKeyUnderMouse(const KeyboardKey* key) {
    if (key == hovered_) return;
    hovered_ = key;
    Invalidate();
}

void OnScreenKBObject::SendKeyboardMessage(int message) {
    if (!hovered_ || hovered_->plain == keyboard::CapsLock) return;
    SendKeyMessage(message, capsLock_ ? hovered_->shifted : hovered_->plain, {.isOnScreen = true});
}

void OnScreenKBObject::OnMess(GObject*, int message, MessParam, MessParam, MessParam) {
    switch (message) {
    case MSG_MOUSEMOVE: SetKeyUnderMouse(KeyAtMouse()); break;
    case MSG_MOUSEEXIT: SetKeyUnderMouse(nullptr); break;
    case MSG_MBUTTON1DOWN:
        SetKeyUnderMouse(KeyAtMouse());
        press_.Begin(*this);
        SendKeyboardMessage(MSG_CHARKEYDOWN);
        break;
    case MSG_MBUTTON2UP: SendGUIMessage(GetParent(), this, MSG_RELEASED, 1); break;
    default: break;
    }
}

void OnScreenKBObject::MousePressEnded(bool released) {
    if (!released) return;
    if (hovered_ && hovered_->plain == keyboard::CapsLock) {
        capsLock_ = !capsLock_;
        Invalidate();
    }
    SendKeyboardMessage(MSG_CHARKEYUP);
}

void OnScreenKBObject::Hide() {
    if (std::exchange(capsLock_, false)) Invalidate(); // start with small letters for the next viewer
    SetKeyUnderMouse(nullptr);
    plain_.reset();
    WindowBaseObject::Hide();
}

} // namespace ambrel
