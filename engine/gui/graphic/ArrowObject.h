#pragma once

#include "engine/gui/base/GObject.h"

namespace ambrel {

/// A small filled triangle, e.g. in a menu item that has a submenu. Sends MSG_PRESSED to its parent when it
/// is clicked.
class ArrowObject : public GObject {
public:
    enum Direction { Up = 1, Down = 2, Left = 4, Right = 8 };
    static constexpr TagKey<int> PointsTo{160};

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Draw() override;

private:
    int direction_ = 0;
};

} // namespace ambrel
