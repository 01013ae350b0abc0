#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

class VeltroFile;

/// The look of an actor at one control point of its path, for one of the actor's states. Colours are
/// 0x00RRGGBB.
struct ActorState {
    static constexpr uint32_t DropShadow = 0x4;
    static constexpr uint32_t Transparent = 0x10;

    uint32_t flags = 0;
    uint32_t keyColour = 0;
    uint32_t reserved1 = 0; ///< the reserved words go back into files as they came
    uint32_t reserved2 = 0;
    uint32_t shadowColour = 0;
    uint32_t reserved3 = 0;
    uint32_t reserved4 = 0;
    int32_t speed = 15; ///< pictures of an animation in a second
    int32_t alpha = 0;  ///< 0 draws opaque
    int32_t shadowAlpha = 0;
    Vector3 shadowOffset{10, 10, 0};
    Vector3 scale{1, 1, 1};
    double volume = 1.0;
    double rate = 1.0;
    /// Fractions of the picture: x and y are the left and top edge, width and height the right and bottom
    /// one.
    Rect crop{0, 0, 1, 1};

    /// Both throw veltroFileException.
    void Write(VeltroFile& file) const;
    void Read(VeltroFile& file);

    friend bool operator==(const ActorState&, const ActorState&) = default;
};

} // namespace ambrel
