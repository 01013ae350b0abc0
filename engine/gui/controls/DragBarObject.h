#pragma once

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/input/PressCapture.h"

namespace ambrel {

/// An invisible area with which the user can move a window. It is behind the other controls of the window.
class DragBarObject : public GObject {
public:
    static constexpr TagKey<bool> FixedX{187}, FixedY{188}, KeepOnScreenX{189}, KeepOnScreenY{190};

    ~DragBarObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    /// True when the left mouse button is pressed on this area, and for all mouse events while the user drags
    /// the window. Other mouse events go to the objects behind this one.
    bool HitTest(int message, double x, double y) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

private:
    void BeginDrag();
    void Drag();
    void EndDrag();

    PressCapture press_{[this](bool) { EndDrag(); }};
    bool fixedX_ = false;
    bool fixedY_ = false;
    bool keepOnScreenX_ = false;
    bool keepOnScreenY_ = false;
    Vector3 grab_;
    int savedAlpha_ = 0;
};

} // namespace ambrel
