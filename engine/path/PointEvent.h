#pragma once

#include "engine/commands/data/Program.h"
#include "engine/path/ActorState.h"

#include <vector>

namespace ambrel {

class GObject;

/// What belongs to one control point of a step path: the look of each of the actor's states, and a program
/// that runs when the actor gets there.
class PointEvent {
public:
    uint32_t keyed = 0; ///< bits of `property`
    std::vector<ActorState> states = std::vector<ActorState>(1);
    Program program;
    uint32_t editorFlags = 0; ///< not stored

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

} // namespace ambrel
