#pragma once

#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/controls/KeyboardKeys.h"

namespace ambrel {

/// An on-screen keyboard. A click on a key sends this key to the object with the keyboard focus. The keyboard
/// is hidden until a presentation shows it.
class OnScreenKBObject : public WindowBaseObject {
public:
    OnScreenKBObject();
    ~OnScreenKBObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override { ParseWindowBaseTag(item); }
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Hide() override;
    /// Moves the keyboard to the bottom of the canvas, above the control bar and within the screen. On a
    /// large canvas, the keyboard is enlarged.
    void MoveToCanvasBottom();
    bool IsCapsLocked() const { return capsLock_; }

    /// Returns the program's on-screen keyboard, or null if it has none.
    static OnScreenKBObject* Find();

protected:
    void UpdateLook() override;

private:
    /// Converts an area of the keyboard in its original size into pixels of the enlarged keyboard.
    Rect AreaOnKeyboard(int x, int y, int width, int height) const;
    Rect AreaOfKey(const KeyboardKey& key) const;
    const KeyboardKey* KeyAtMouse() const;
    void SetKeyUnderMouse(const KeyboardKey* key);
    void SendKeyboardMessage(int message);
    void MousePressEnded(bool released);

    const KeyboardKey* hovered_ = nullptr;
    bool capsLock_ = false;
    /// Picture of the keyboard in its displayed size, without highlighted keys. Null while the keyboard is
    /// hidden.
    std::unique_ptr<Bitmap> plain_;
    PressCapture press_{[this](bool released) { MousePressEnded(released); }};
};

} // namespace ambrel
