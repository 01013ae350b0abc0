#pragma once

#include "editor/bars/PropertyBar.h"

#include <array>

namespace ambrel {

/// Fields for position, size, rotation and offset of an actor, and buttons for the drawing order.
class PosBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void ShowValues() override;

private:
    bool CanEditValues() const override { return true; }

    struct Field {
        GuiPtr<TextObject> label;
        GuiPtr<SpinObject> spin;
    };
    /// One field for each dimension of a path (e.g. x position or width), in the order in which paths store
    /// them.
    std::array<Field, 12> fields_;
    /// One title for each group of three fields.
    std::array<GuiPtr<TextObject>, 4> titles_;
    std::vector<GuiPtr<ButtonObject>> orderButtons_;
};

} // namespace ambrel
