#pragma once

#include "engine/commands/data/Program.h"
#include "engine/path/ActorState.h"

#include <vector>

namespace ambrel {

class GObject;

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
};
}

/// What belongs to one control point of a step path: the look of each of the actor's states, and a program
/// that runs when the actor gets there.
class PointEvent {
public:
    uint32_t keyed = 0; ///< bits of `property`
    std::vector<ActorState> states = std::vector<ActorState>(1);
    Program program;
    uint32_t runValue = 0; ///< not stored

    /// Null outside the states.
    ActorState* GetState(int index);
    const ActorState* GetState(int index) const;

    /// Gives the object the look of the first state.
    void UpdateObjectLook(GObject* object) const;
    /// Sets the drawing flags of the object's normal look as the state wants them.
    void ApplyObjectFlags(int state, GObject* object) const;

    /// Both throw veltroFileException.
    void WriteChunk(VeltroFile& file) const;
    void ReadChunk(VeltroFile& file);
};

/// Copies what the mask selects; geometry, crop, volume and rate are not part of it.
void CopyActorStateFields(ActorState& target, const ActorState& source, uint32_t mask);

} // namespace ambrel
