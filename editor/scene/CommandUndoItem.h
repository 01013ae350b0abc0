#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/commands/data/EventCode.h"
#include "engine/commands/data/ProgramMap.h"

namespace ambrel {

/// Whose program runs, and when.
struct ProgramPlace {
    enum class Owner { Presentation = 1, Scene = 2, Actor = 3, Point = 4 };
    Owner owner = Owner::Presentation;
    uint64_t serial = 0; ///< of the scene or the actor
    EventCode event = 0; ///< of a point: its index

    /// Null where there is no program.
    Program* Find(Editor& editor) const;
    /// Null for a point, whose program is always there.
    ProgramMap* FindMap(Editor& editor) const;
    friend bool operator==(const ProgramPlace&, const ProgramPlace&) = default;
};

/// Made before the commands of a program change.
class CommandUndoItem : public SwapUndoItem {
public:
    /// `row` is shown after an undo.
    CommandUndoItem(Editor& editor, const ProgramPlace& place, WString description, int row);
    size_t MemoryUsage() const override { return program_ ? program_->MemoryUse() : 0; }

private:
    bool Swap() override;

    Editor& editor_;
    ProgramPlace place_;
    std::optional<Program> program_; ///< none where there was none
    int row_;
};

} // namespace ambrel
