#pragma once

#include "engine/gui/controls/AutoRepeat.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/SliderObject.h"

namespace ambrel {

/// A scroll bar: a slider between two arrow buttons. The parent receives MSG_SLIDERMOVING after each change
/// and reads the new value from GetSlider().
class ScrollBarObject : public WindowBaseObject {
public:
    // Options that are passed to the slider
    static constexpr TagKey<double> Minimum{127}, Maximum{128}, Page{129}, Value{130};
    /// Change of the value for one click on an arrow.
    static constexpr TagKey<double> Step{10001};

    ScrollBarObject();
    ~ScrollBarObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject*, int, MessParam, MessParam, MessParam) override {}
    void TimerProc() override;
    void Resize(const Rect& placement) override;

    /// Returns the slider, or null if the scroll bar is too short for one.
    SliderObject* GetSlider() const { return slider_.get(); }
    void SetScrollStep(double step) { step_ = step; }

private:
    std::vector<GObject*> GetControlParts() const override;
    void ScrollOneStep(int direction);
    void Tell();
    /// Areas of the first arrow, the slider and the second arrow.
    struct Parts {
        Rect first, track, second;
    };
    Parts Layout() const;

    TagList range_;
    double step_ = 1;
    GuiPtr<SliderObject> slider_;
    GuiPtr<ButtonObject> first_;
    GuiPtr<ButtonObject> second_;
    AutoRepeat repeat_;
    Controls controls_{*this};
};

} // namespace ambrel
