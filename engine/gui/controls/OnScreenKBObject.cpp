#include "engine/gui/controls/OnScreenKBObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/KeyFocus.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/StyleTable.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/controls/ControlLooks.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {
constexpr int AboveCanvasEnd = 200;
constexpr int ShadeAlpha = 100;
} // namespace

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
                        tag::SourceKey(TransparentControlColour),
                        tag::UseSourceKey(true),
                        tag::Hidden(true)};
    Prepare(parent, TagList(usual).Add(tags), style::Button, ObjectType::OnScreenKb);
    if (!MakeControlSurface(*this)) return false;
    picture_ = VeltroGUI::loadBitmap(u"::RESOURCE:214");
    shade_ = VeltroGUI::loadBitmap(u"::RESOURCE:215");
    return FinishCreation();
}

void OnScreenKBObject::MoveToCanvasBottom() {
    const double x = (vscreen.GetScreenWidth() - GetWidth()) / 2;
    const double bottom = vscreen.GetScreenHeight() - WindowPlace::roomBelow;
    const double canvasHeight = vscreen.canvasHeight * vscreen.scaleY;
    double y = std::min((bottom + canvasHeight) / 2 - AboveCanvasEnd, bottom - GetHeight());
    for (const GObject* other : GetParent()->GetChildren()) {
        const bool isBar = other->GetType() == ObjectType::Window && other->IsVisible();
        const bool isInTheWay = other->GetPlacement().Overlaps({x, y, GetWidth(), GetHeight()});
        if (isBar && isInTheWay) y = other->GetY() - GetHeight();
    }
    SetPosition(std::max(x, 0.0), std::max(y, 0.0));
}

void OnScreenKBObject::UpdateLook() {
    if (!picture_) return;
    Bitmap& bitmap = *GetBitmap();
    bitmap.Blit(*picture_);
    if (hovered_ && shade_) {
        const Rect key(hovered_->x, hovered_->y, hovered_->width, hovered_->height);
        bitmap.Blit(*shade_, {}, key, BLIT_ALPHA, {.alpha = ShadeAlpha});
        RestoreTransparentPixels(bitmap, *hovered_);
    }
    if (capsLock_) {
        bitmap.FillRect({keyboard::LightX, keyboard::LightY, keyboard::LightWidth, keyboard::LightHeight},
                        Colour(180, 0, 0));
    }
}

/// Makes the pixels around the rounded corners of a key transparent again, after the whole key was shaded.
void OnScreenKBObject::RestoreTransparentPixels(Bitmap& bitmap, const KeyboardKey& key) const {
    const BitmapLock lock(bitmap), pictureLock(*picture_);
    const Colour& clear = FindFX(STATE_NORMAL)->GetSrcKey();
    for (int y = key.y; y < key.y + key.height; ++y) {
        for (int x = key.x; x < key.x + key.width; ++x) {
            if (picture_->GetPixelColour(x, y) == clear) bitmap.SetPixelColour(x, y, clear);
        }
    }
}

OnScreenKBObject* OnScreenKBObject::Find() {
    const auto found = std::ranges::find(GObject::All(), ObjectType::OnScreenKb, &GObject::GetType);
    return found == GObject::All().end() ? nullptr : static_cast<OnScreenKBObject*>(*found);
}

const KeyboardKey* OnScreenKBObject::KeyAtMouse() const {
    const Vector3 at = GlobalToLocal(mouse.x, mouse.y);
    const auto found = std::ranges::find_if(keyboard::Keys, [&](const KeyboardKey& key) {
        return at.x >= key.x && at.x < key.x + key.width && at.y >= key.y && at.y < key.y + key.height;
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
    WindowBaseObject::Hide();
}

} // namespace ambrel
