#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A push button. Its parent hears MSG_PRESSED and MSG_RELEASED with the button as sender; p1 is 1 for the
/// right mouse button. A release counts wherever the mouse is by then.
class ButtonObject : public WindowBaseObject {
public:
    enum Kind { Plain = 0, ArrowUp = 1, ArrowDown = 2, ArrowLeft = 4, ArrowRight = 8, Toggle = 0x100 };
    /// The one creation option of this class.
    static constexpr TagKey<Kind> KindOf{48};

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    /// The parent of a plain button hears of double clicks; each press counts as well.
    QuickPress SecondPress() override {
        return kind_ == Plain ? QuickPress::DoubleClickAndPress : QuickPress::Press;
    }

    /// Changes the label of one state, or with -1 of the first three.
    void SetButtonText(const WString& text, int state = -1);
    bool IsToggled() const { return toggled_; }
    /// Sets what a click on a toggle button changes, without telling the parent.
    void SetToggled(bool on);

protected:
    bool Complete() override;
    void UpdateLook() override;
    virtual void PressOver(bool released);
    PressCapture press_{[this](bool released) { PressOver(released); }};

private:
    void SetFrames();
    void ShowKind();
    void Tell(int message, int which);

    Kind kind_ = Plain;
    bool toggled_ = false;
};

} // namespace ambrel
