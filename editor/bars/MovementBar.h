#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// The path as a whole: its name, elasticity and times, and the library of saved paths.
class MovementBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
};

} // namespace ambrel
