#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

class VeltroFile;

/// Flags for the values that can change while an actor moves along its path. PointEvent::keyed contains the
/// flags of the values that the author has set at a control point.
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

/// Appearance of an actor at a control point of its path, e.g. its colours and transparency. A control point
/// has one ActorState for each state of the actor, e.g. normal and pressed. Colours are 0x00RRGGBB.
struct ActorState {
    static constexpr uint32_t DropShadow = 0x4;
    static constexpr uint32_t Transparent = 0x10;

    uint32_t flags = 0;
    uint32_t keyColour = 0;
    uint32_t reserved1 = 0; ///< unused values are saved as they were read
    uint32_t reserved2 = 0;
    uint32_t shadowColour = 0;
    uint32_t reserved3 = 0;
    uint32_t reserved4 = 0;
    int32_t speed = 15; ///< frames per second of an animation
    int32_t alpha = 0;  ///< 0 means opaque
    int32_t shadowAlpha = 0;
    Vector3 shadowOffset{10, 10, 0};
    Vector3 scale{1, 1, 1};
    double volume = 1.0;
    double rate = 1.0;
    /// The edges of the visible part of the picture, as fractions of its size: x is the left edge, y the top
    /// edge, width the right edge, and height the bottom edge.
    Rect crop{0, 0, 1, 1};

    /// Flags of all values that an ActorState contains.
    static const uint32_t Properties;

    /// Copies the values selected by the flags in `properties`. Position and size are not part of an
    /// ActorState.
    void CopySelectedProperties(const ActorState& source, uint32_t properties);
    /// Interpolates one value between two states. `part` is 0 for `from` and 1 for `to`.
    void InterpolateProperty(uint32_t property, const ActorState& from, const ActorState& to, double part);
    /// Returns the appearance of a playing actor between two control points. `part` is 0 at `from` and 1 at
    /// `to`. The rate is that of `from`, because films change their speed only at control points.
    static ActorState Interpolate(const ActorState& from, const ActorState& to, double part);

    /// Write and Read throw veltroFileException if an error occurs.
    void Write(VeltroFile& file) const;
    void Read(VeltroFile& file);

    friend bool operator==(const ActorState&, const ActorState&) = default;
};

} // namespace ambrel
