#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// How the frames of an animated picture play.
class AnimationBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    GuiPtr<SpinObject> start_, repeat_, end_, speed_;
    GuiPtr<CheckBoxObject> loop_, pingPong_;
};

} // namespace ambrel
