#pragma once

#include "editor/scene/undo/UndoHistory.h"
#include "engine/commands/data/EventCode.h"
#include "engine/commands/data/ProgramMap.h"

namespace ambrel {

/// Says where a list of commands (program) is: the actor or scene to which it belongs, and the event that
/// starts it.
struct ProgramPlace {
    enum class Owner { Presentation = 1, Scene = 2, Actor = 3, Point = 4 };
    Owner owner = Owner::Presentation;
    /// Serial number of the scene or actor.
    uint64_t serial = 0;
    /// The event that starts the commands. For the commands at a control point of a path, this is the index
    /// of the control point.
    EventCode event = 0;

    /// Returns the list of commands, or null if there is none.
    Program* Find(Editor& editor) const;
    /// Returns the map that contains the list of commands. Returns null for the commands at a control point,
    /// because they are not in a map.
    ProgramMap* FindProgramMap(Editor& editor) const;
    friend bool operator==(const ProgramPlace&, const ProgramPlace&) = default;
};

/// Undo step for a list of commands. Must be created before the list is changed.
class CommandUndoItem : public SwapUndoItem {
public:
    /// `row` is the line that will be selected in the editor's list after an undo.
    CommandUndoItem(Editor& editor, const ProgramPlace& place, WString description, int row);
    size_t MemoryUsage() const override { return program_ ? program_->MemoryUse() : 0; }

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    ProgramPlace place_;
    /// The commands that the next undo or redo restores. Has no value if there was no list of commands.
    std::optional<Program> program_;
    int row_;
};

} // namespace ambrel
