#pragma once

#include "engine/gui/base/PressCapture.h"
#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/controls/KeyboardKeys.h"

namespace ambrel {

/// A picture of a keyboard. A click on a key types it where the keyboard focus is.
///
/// Programs create one on their screen, without options: it is hidden until a presentation asks for it.
class OnScreenKBObject : public WindowBaseObject {
public:
    ~OnScreenKBObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override { ParseWindowBaseTag(item); }
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Hide() override;
    /// Stands at the bottom of the canvas, above the program's control bar, and on the screen in any case.
    void FindPlace();
    bool IsCapsLocked() const { return capsLock_; }

    /// The program's keyboard; null where it has none.
    static OnScreenKBObject* Find();

protected:
    void UpdateLook() override;

private:
    const KeyboardKey* KeyAtMouse() const;
    void KeepTransparent(Bitmap& bitmap, const KeyboardKey& key) const;
    void SetHovered(const KeyboardKey* key);
    void SendKey(int message);
    void PressOver(bool released);

    std::shared_ptr<Bitmap> picture_;
    std::shared_ptr<Bitmap> shade_; ///< laid over the key under the mouse
    const KeyboardKey* hovered_ = nullptr;
    bool capsLock_ = false;
    PressCapture press_{[this](bool released) { PressOver(released); }};
};

} // namespace ambrel
