#pragma once

#include "editor/bars/BarGadgets.h"
#include "engine/host/Geometry.h"

#include <array>
#include <functional>

namespace ambrel {

class Actor;
class Editor;
class PropertyBar;
struct ActorState;
struct PictureCrop;

/// A check box for cropping, and fields for the width of each margin as a fraction of the picture's size.
class CropGadgets {
public:
    /// `changed` is called after the author has changed a value. Opposite margins must not overlap. If a new
    /// margin is too wide, the opposite margin becomes narrower, so that part of the picture remains visible.
    void Create(PropertyBar& bar, double y, const char* text, const std::function<void()>& changed);
    void SetEnabled(bool enabled);
    /// Shows the margins at the edited control point of the path. If cropping is off, shows the margins that
    /// will be used when the author switches it on.
    void ShowValues(const PictureCrop& crop, const ActorState& look);
    /// Copies the values of the controls to an actor. `crop` must belong to the actor's settings.
    void Change(Editor& editor, Actor& actor, PictureCrop& crop) const;

private:
    Rect GetCrop() const;
    void LimitOppositeMargin(size_t changedSide);

    enum Side { Left, Top, Right, Bottom };
    CheckBoxObject* on_ = nullptr;
    std::array<SpinObject*, 4> margins_{};
};

} // namespace ambrel
