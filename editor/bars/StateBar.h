#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// Transparency and shadow at the edited point.
class StateBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Which properties change smoothly towards the edited point.
    void EditTweenLocks();
};

} // namespace ambrel
