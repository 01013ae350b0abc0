#pragma once

#include "editor/bars/PropertyBar.h"

#include <array>

namespace ambrel {

/// Position, size, rotation and offset as numbers, and the drawing order.
class PosBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    void Fill() override;

private:
    bool CanChange() const override { return true; }

    struct Field {
        GuiPtr<TextObject> label;
        GuiPtr<SpinObject> spin;
    };
    /// One for each dimension of a path, in the same order.
    std::array<Field, 12> fields_;
    /// One for each triple of them.
    std::array<GuiPtr<TextObject>, 4> titles_;
    std::vector<GuiPtr<ButtonObject>> orderButtons_;
};

} // namespace ambrel
