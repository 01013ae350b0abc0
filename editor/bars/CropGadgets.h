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

/// Whether a picture or film is cropped, and the spins that say how much is cut off at each edge, as
/// fractions of its size.
class CropGadgets {
public:
    /// `changed` hears when the author has changed one of them. The margin on the other side gives way so
    /// that a part of the picture remains.
    void Create(PropertyBar& bar, double y, const char* text, const std::function<void()>& changed);
    void SetEnabled(bool enabled);
    /// Cropped pictures show what their edited point has. The others keep their margins for the next time.
    void Fill(const PictureCrop& crop, const ActorState& look);
    /// Crops the actor, whose settings `crop` belongs to, as they say.
    void Change(Editor& editor, Actor& actor, PictureCrop& crop) const;

private:
    Rect GetCrop() const;
    void MakeRoom(size_t changedSide);

    enum Side { Left, Top, Right, Bottom };
    CheckBoxObject* on_ = nullptr;
    std::array<SpinObject*, 4> margins_{};
};

} // namespace ambrel
