#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/commands/data/EventCode.h"
#include "engine/commands/data/Program.h"

namespace ambrel {

class Actor;

/// Whose program runs, and when.
struct ProgramPlace {
    enum class Owner { Presentation = 1, Scene = 2, Actor = 3, Point = 4 };
    Owner owner = Owner::Presentation;
    uint64_t serial = 0; ///< of the scene or the actor
    EventCode event = 0; ///< of a point: its index

    Program* Find(Editor& editor) const;
    friend bool operator==(const ProgramPlace&, const ProgramPlace&) = default;
};

/// Made before the commands of a program change.
class CommandUndoItem : public UndoItem {
public:
    /// `row` is shown after an undo.
    CommandUndoItem(Editor& editor, const ProgramPlace& place, WString description, int row);
    bool PerformUndo() override { return Swap(); }
    bool PerformRedo() override { return Swap(); }
    void RenameReferences(const Renaming& renaming) override { program_.Rename(renaming); }
    size_t MemoryUsage() const override { return program_.MemoryUse(); }

private:
    bool Swap();

    Editor& editor_;
    ProgramPlace place_;
    Program program_;
    int row_;
};

/// An actor hears the mouse where it is transparent, too: `undo->Perform(...)`.
class HearMouseUndoItem : public UndoItem {
public:
    HearMouseUndoItem(Editor& editor, const Actor& actor);
    bool PerformUndo() override { return SetSeeThrough(true); }
    bool PerformRedo() override { return SetSeeThrough(false); }

private:
    bool SetSeeThrough(bool on);

    Editor& editor_;
    uint64_t actor_;
};

} // namespace ambrel
