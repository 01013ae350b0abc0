#pragma once

#include "editor/bars/PropertyBar.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/MenuObject.h"
#include "engine/gui/controls/PressCapture.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// The small bar that accompanies the current actor on the scene: place and locks at a glance.
///
/// It is also a handle for moving the selected actors. Its hook hears MSG_PRECHANGE when a drag begins,
/// MSG_POSTCHANGE when it ends, and in between MSG_DRAG, whose p1 points to a Rect in canvas coordinates: how
/// far to move when its flag is set, otherwise the new place of the current actor's frame.
class MiniBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    ~MiniBar() override;
    bool Init() override;
    /// Stands at the current actor's frame, and shows his place and locks.
    void Fill() override;
    /// Shows a text in place of the actor's position.
    void SetText(const WString& text) override;
    /// Stays inside the view and clear of the other bars.
    void Resize(const Rect& placement) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void TimerProc() override;

    /// What the author wants while editing only.
    bool ClearsEmbellishments() const { return clearEmbellishments_ && clearEmbellishments_->IsToggled(); }
    bool LocksAtFront() const { return lockAtFront_ && lockAtFront_->IsToggled(); }

private:
    GuiPtr<ButtonObject> align_;
    GuiPtr<ButtonObject> size_;
    GuiPtr<ButtonObject> lockAtFront_;
    GuiPtr<ButtonObject> clearEmbellishments_;
    GuiPtr<CheckBoxObject> moveLock_;
    GuiPtr<CheckBoxObject> sizeLock_;
    GuiPtr<MenuObject> alignMenu_;
    GuiPtr<MenuObject> sizeMenu_;
    GuiPtr<TextObject> position_;
    PressCapture drag_{*this};
};

} // namespace ambrel
