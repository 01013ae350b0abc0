#pragma once

#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// The small bar that accompanies the current actor on the scene: place and locks at a glance.
class MiniBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    /// Follows the current actor's frame.
    void Fill() override;
    void Resize(const Rect& placement) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// What the author wants while editing only.
    bool ClearsEmbellishments() const;
    bool LocksAtFront() const;
};

} // namespace ambrel
