#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

class VeltroFile;

/// What can be animated along a path. A point's `keyed` word says which of them the author set there.
namespace property {
enum : uint32_t {
    Position = 0x1,
    Rotation = 0x2,
    Size = 0x4,
    LocalPosition = 0x8,
    Alpha = 0x10,
    ShadowAlpha = 0x20,
    Transparency = 0x40,
    Shadow = 0x80,
    KeyColour = 0x100,
    ShadowColour = 0x200,
    ShadowOffset = 0x400,
    Scale = 0x800,
    Speed = 0x1000,
    Crop = 0x8000,
    Volume = 0x20000,
    Rate = 0x40000,

    Places = Position | Rotation | Size | LocalPosition,
    Embellishments = Alpha | ShadowAlpha | Transparency | Shadow | KeyColour | ShadowColour | ShadowOffset,
};
}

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

    /// The bits of all that a state holds.
    static const uint32_t Properties;

    /// Copies what the bits of `property` select; geometry is no part of a state.
    void CopyFields(const ActorState& source, uint32_t properties);
    /// Sets one property to its value a part of the way from one state to another.
    void SetBetween(uint32_t property, const ActorState& from, const ActorState& to, double part);

    /// Both throw veltroFileException.
    void Write(VeltroFile& file) const;
    void Read(VeltroFile& file);

    friend bool operator==(const ActorState&, const ActorState&) = default;
};

} // namespace ambrel
