#pragma once

#include "engine/gui/controls/AutoRepeat.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

class MenuObject;

/// A number that the user can type, or change with two arrow buttons or the mouse wheel. A right click on the
/// arrows opens a menu with minimum and maximum.
///
/// The parent receives MSG_VALUECHANGED, or MSG_VALUENOTCHANGED if the new value equals the old one. p1 is a
/// pointer to the value (double). p2 is 1 if the user has changed the value.
class SpinObject : public WindowBaseObject {
public:
    static constexpr TagKey<double> Minimum{127}, Maximum{128}, Value{129}, Step{130};
    static constexpr TagKey<bool> HasMenu{10001};
    /// If true, an arrow button multiplies or divides the value by 1 + Step. Otherwise, it adds or subtracts
    /// Step.
    static constexpr TagKey<bool> Multiplies{10003};
    /// Only used if Multiplies is true: a value that differs from SnapCentre by less than half a step is
    /// rounded to SnapCentre.
    static constexpr TagKey<double> SnapCentre{10004};

    SpinObject();
    ~SpinObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void TimerProc() override;
    void Resize(const Rect& placement) override;
    void Disable() override;

    double GetValue() const { return value_; }
    /// Changes the value. A value outside of the permitted range is limited. The parent then receives
    /// MSG_VALUECHANGED, even if the limited value equals the old one.
    void SetValue(double value, int byUser = 0, bool notify = true);
    /// Shows a value that may be outside of the permitted range. Values typed by the user are still limited.
    /// Does not send messages.
    void ShowUnlimitedValue(double value);
    /// Sets the permitted range and the change per click. The order of the two limits does not matter.
    void SetRange(double limit, double otherLimit, double step);
    double GetMinimum() const { return minimum_; }
    double GetMaximum() const { return maximum_; }
    /// Sets the number of digits after the decimal point.
    void SetPrecision(int digits);
    /// Lets the user type a fraction as a percentage: typed numbers from 1 on are divided by 100. For
    /// example, 50 means 0.5.
    void AllowTypingPercentages() { takesPercent_ = true; }

private:
    std::vector<GObject*> GetControlParts() const override;
    double TypedValue() const;
    void ChangeValueByStep(bool up);
    void ChangeValueByArrow(const GObject* arrow);
    void ShowValue();
    void OpenMenu();
    void Tell(int message, int byUser);

    double value_ = 0;
    /// Value as displayed, i.e. rounded to the number of decimals.
    double shown_ = 0;
    double minimum_ = 0;
    double maximum_ = 100;
    double step_ = 0;
    std::optional<double> snapCentre_;
    bool hasMenu_ = true;
    bool multiplies_ = false;
    bool takesPercent_ = false;

    GuiPtr<TextObject> field_;
    GuiPtr<FrameObject> frame_;
    GuiPtr<ButtonObject> up_;
    GuiPtr<ButtonObject> down_;
    GuiPtr<MenuObject> menu_;
    AutoRepeat repeat_;
};

} // namespace ambrel
