#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A panel with gadgets that can be dragged, up and down unless it is told otherwise. The base of all bars.
class ToolBarObject : public WindowBaseObject {
public:
    static constexpr TagKey<bool> LockX{6000}, LockY{6001};

    ToolBarObject();
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

protected:
    bool Complete() override;

private:
    GuiPtr<> dragBar_;
    bool lockX_ = true;
    bool lockY_ = false;
};

} // namespace ambrel
