#pragma once

#include "engine/gui/controls/AutoRepeat.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/SliderObject.h"

namespace ambrel {

/// A slider between two arrow buttons that step it, again and again while they are held. The parent hears
/// MSG_SLIDERMOVING after every change and reads the value from GetSlider().
class ScrollBarObject : public WindowBaseObject {
public:
    // The range is the slider's.
    static constexpr TagKey<double> Minimum{127}, Maximum{128}, Page{129}, Value{130};
    /// How far one press of an arrow goes.
    static constexpr TagKey<double> Step{10001};

    ScrollBarObject();
    ~ScrollBarObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject*, int, MessParam, MessParam, MessParam) override {}
    void TimerProc() override;
    void Resize(const Rect& placement) override;

    /// Null in a bar too short for more than its arrows.
    SliderObject* GetSlider() const { return slider_.get(); }
    void SetStep(double step) { step_ = step; }

private:
    std::vector<GObject*> OwnParts() const override;
    void StepTowards(int direction);
    void Tell();
    /// Of the first arrow, the slider and the second arrow.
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
