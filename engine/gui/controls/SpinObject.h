#pragma once

#include "engine/gui/controls/AutoRepeat.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

class MenuObject;

/// A number that the user types, or steps with two arrows or the wheel. The right mouse button on the arrows
/// offers its limits.
///
/// The parent hears MSG_VALUECHANGED, or MSG_VALUENOTCHANGED when somebody set the value that it had. p1
/// points to the value, a double; p2 is 1 when the user did it.
class SpinObject : public WindowBaseObject {
public:
    static constexpr TagKey<double> Minimum{127}, Maximum{128}, Value{129}, Step{130};
    static constexpr TagKey<bool> HasMenu{10001};
    /// A step multiplies by 1 + Step, or divides by it.
    static constexpr TagKey<bool> Multiplies{10003};
    /// Where it multiplies, values within half a step of this one become it.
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
    /// A value outside the range is brought back into it, which counts as a change.
    void SetValue(double value, int byUser = 0, bool notify = true);
    /// Also beyond the range, which holds for what is typed; steps go on from there. Nobody is told.
    void ShowAsItIs(double value);
    /// The limits may come in either order.
    void SetRange(double limit, double otherLimit, double step);
    double GetMinimum() const { return minimum_; }
    double GetMaximum() const { return maximum_; }
    /// How many decimals are shown.
    void SetPrecision(int digits);
    /// For parts of a whole: who types 1 or more means per cent.
    void TakePercent() { takesPercent_ = true; }

private:
    std::vector<GObject*> OwnParts() const override;
    double TypedValue() const;
    void StepValue(bool up);
    void StepByArrow(const GObject* arrow);
    void ShowValue();
    void OpenMenu();
    void Tell(int message, int byUser);

    double value_ = 0;
    double shown_ = 0; ///< the value as far as the text tells it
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
