#pragma once

#include "editor/bars/BarGadgets.h"
#include "engine/host/Geometry.h"

#include <array>

namespace ambrel {

/// The spins that say how much of a picture is cut off at each of its edges, as fractions of its size.
class CropMargins {
public:
    void Create(GObject* bar, double x, double y);
    /// Shows a crop as actors have it: the edges as fractions of the picture.
    void Show(const Rect& crop);
    Rect GetCrop() const;
    void SetEnabled(bool enabled);

    /// True for a change of one of the spins. The margin on the other side gives way so that a part of the
    /// picture remains.
    bool Take(const GObject* sender);

private:
    enum Side { Left, Top, Right, Bottom };
    struct Margin {
        GuiPtr<SpinObject> spin;
        GuiPtr<TextObject> caption;
    };
    std::array<Margin, 4> margins_;
};

} // namespace ambrel
