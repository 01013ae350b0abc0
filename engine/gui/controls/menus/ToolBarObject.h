#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A panel that the user can drag, by default only vertically. Base class of all tool bars.
class ToolBarObject : public WindowBaseObject {
public:
    static constexpr TagKey<bool> LockX{6000}, LockY{6001};

    ToolBarObject();
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

protected:
    bool FinishCreation() override;

private:
    GuiPtr<> dragBar_;
    bool lockX_ = true;
    bool lockY_ = false;
};

} // namespace ambrel
