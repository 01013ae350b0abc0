#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// The appearance of a button in each of its states.
class ButtonBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// 0 normal, 1 highlighted, 2 selected, 3 disabled.
    void SetEditState(int state);
};

} // namespace ambrel
