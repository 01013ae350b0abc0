#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A push button. Its parent receives MSG_PRESSED and MSG_RELEASED with the button as sender. p1 is 1 for the
/// right mouse button. MSG_RELEASED of the left mouse button is sent even if the mouse has left the push
/// button.
class ButtonObject : public WindowBaseObject {
public:
    enum Kind { Plain = 0, ArrowUp = 1, ArrowDown = 2, ArrowLeft = 4, ArrowRight = 8, Toggle = 0x100 };
    /// Option for Create() that sets the kind of the button.
    static constexpr TagKey<Kind> KindOf{48};

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    /// If a plain button is double-clicked, its parent receives MSG_DBLCLICK in addition to the second press.
    QuickPress MessagesOnDoubleClick() override {
        return kind_ == Plain ? QuickPress::DoubleClickAndPress : QuickPress::Press;
    }

    /// Returns true for the whole area of the button, so that transparent parts of its picture can be
    /// clicked, too. Exception: if a colour was declared transparent, pixels of this colour cannot be
    /// clicked.
    bool HitTest(int message, double x, double y) override;
    /// Sets the label for one state of the button (normal, highlighted, pressed), or for all three if `state`
    /// is -1.
    void SetButtonText(const WString& text, int state = -1);
    bool IsToggled() const { return toggled_; }
    /// Switches a toggle button on or off without notifying its parent.
    void SetToggled(bool on);

protected:
    bool FinishCreation() override;
    void UpdateLook() override;
    virtual void MousePressEnded(bool released);
    PressCapture press_{[this](bool released) { MousePressEnded(released); }};

private:
    void SetFrameStyles();
    void ShowButtonSymbol();
    void Tell(int message, int which);

    Kind kind_ = Plain;
    bool toggled_ = false;
};

} // namespace ambrel
