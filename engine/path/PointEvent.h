#pragma once

#include "engine/commands/data/Program.h"
#include "engine/path/ActorState.h"

#include <vector>

namespace ambrel {

class GObject;

/// Data of a control point of an actor's path: the appearance for each state of the actor, e.g. normal and
/// pressed, and a list of commands that is executed when the actor reaches the point.
class PointEvent {
public:
    uint32_t keyed = 0; ///< flags of the values set by the author, see `property`
    std::vector<ActorState> states = std::vector<ActorState>(1);
    Program program;
    uint32_t editorFlags = 0; ///< not saved in files

    /// Returns the appearance for one state of the actor, or null if there is no such state.
    ActorState* GetState(int index);
    const ActorState* GetState(int index) const;

    /// Gives the object the appearance of the actor's first state.
    void UpdateObjectLook(GObject* object) const;
    /// Copies the drawing flags of one state of the actor, e.g. for the shadow, to the appearance that the
    /// object has in its normal state.
    void ApplyObjectFlags(int state, GObject* object) const;

    /// WriteChunk and ReadChunk throw veltroFileException if an error occurs.
    void WriteChunk(VeltroFile& file) const;
    void ReadChunk(VeltroFile& file);
};

} // namespace ambrel
