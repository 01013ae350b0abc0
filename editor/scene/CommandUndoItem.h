#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/commands/data/EventCode.h"
#include "engine/commands/data/ProgramMap.h"

namespace ambrel {

/// Identifies a program (a list of commands) by its owner and event.
struct ProgramPlace {
    enum class Owner { Presentation = 1, Scene = 2, Actor = 3, Point = 4 };
    Owner owner = Owner::Presentation;
    /// Serial number of the scene or actor.
    uint64_t serial = 0;
    /// The event that starts the program. For the program of a control point, this is the index of the
    /// control point.
    EventCode event = 0;

    /// Returns the program, or null if there is none.
    Program* Find(Editor& editor) const;
    /// Returns the collection that contains the program. Returns null for a control point of a path, which
    /// has a single program instead of a collection.
    ProgramMap* FindProgramMap(Editor& editor) const;
    friend bool operator==(const ProgramPlace&, const ProgramPlace&) = default;
};

/// Undo step for a list of commands. Must be created before the list is changed.
class CommandUndoItem : public SwapUndoItem {
public:
    /// `row` is the row of the list that is selected after an undo.
    CommandUndoItem(Editor& editor, const ProgramPlace& place, WString description, int row);
    size_t MemoryUsage() const override { return program_ ? program_->MemoryUse() : 0; }

private:
    bool SwapWithCurrentState() override;

    Editor& editor_;
    ProgramPlace place_;
    /// The program that the next undo or redo restores. Empty if the program did not exist at that time.
    std::optional<Program> program_;
    int row_;
};

} // namespace ambrel
