#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// Position, size, rotation and offset as numbers, and the drawing order.
class PosBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
};

} // namespace ambrel
