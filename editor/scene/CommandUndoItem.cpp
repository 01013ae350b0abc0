/*
 * Undo steps for command lists and for the seeThroughMessaging flag of an actor. They keep serial
 * numbers instead of pointers to scenes, actors or programs, and search again at each use, so an
 * owner that has been removed is found as null.
 */
#include "editor/scene/CommandUndoItem.h"

#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/SerialLookup.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

#include <utility>

namespace ambrel {

Program* ProgramPlace::Find(Editor& editor) const {
    Vision& presentation = *editor.presentation;
    if (owner == Owner::Presentation) return presentation.programs.FindProgram(event);
    if (owner == Owner::Scene) {
        VisionChapter* scene = FindSceneBySerial(presentation, serial);
        return scene ? scene->programs.FindProgram(event) : nullptr;
    }
    // Owner::Actor and Owner::Point both get here, as `serial` belongs to an actor in both cases.
    // With Owner::Point, event 2 leads to point 2 of its first path.
    Actor* actor = FindActorBySerial(presentation, serial);
    if (!actor) return nullptr;
    if (owner == Owner::Actor) return actor->Programs().FindProgram(event);
    StepPath* path = actor->FirstPath();
    PointEvent* point = path ? path->GetPointEvent(static_cast<int>(event)) : nullptr;
    return point ? &point->program : nullptr;
}

CommandUndoItem::CommandUndoItem(Editor& editor, const ProgramPlace& place, WString description, int row)
    : UndoItem(std::move(description)), editor_(editor), place_(place), row_(row) {
    if (const Program* program = place.Find(editor)) program_ = *program;
}

bool CommandUndoItem::Swap() {
    Program* program = place_.Find(editor_);
    // Without a program to exchange, nothing changes and the commands bar is not updated.
    if (!program) return false;
    std::swap(*program, program_);
    editor_.bars->commands->ShowChange(place_, row_);
    return true;
}

HearMouseUndoItem::HearMouseUndoItem(Editor& editor, const Actor& actor)
    : UndoItem("Undo Add Command"), editor_(editor), actor_(actor.serial) {}

bool HearMouseUndoItem::SetSeeThrough(bool on) {
    Actor* actor = FindActorBySerial(*editor_.presentation, actor_);
    // True is only returned for a real change: if the flag is already on, SetSeeThrough(true)
    // returns false.
    if (!actor || actor->seeThroughMessaging == on) return false;
    actor->seeThroughMessaging = on;
    return true;
}

} // namespace ambrel
