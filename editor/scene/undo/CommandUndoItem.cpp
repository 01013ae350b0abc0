#include "editor/scene/undo/CommandUndoItem.h"

#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/scene/Selection.h"
#include "editor/scene/undo/SerialLookup.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/Vision.h"

#include <utility>

namespace ambrel {

ProgramMap* ProgramPlace::FindProgramMap(Editor& editor) const {
    Vision& presentation = *editor.presentation;
    if (owner == Owner::Presentation) return &presentation.programs;
    if (owner == Owner::Scene) {
        VisionChapter* scene = FindSceneBySerial(presentation, serial);
        return scene ? &scene->programs : nullptr;
    }
    Actor* actor = owner == Owner::Actor ? FindActorBySerial(presentation, serial) : nullptr;
    return actor ? &actor->Programs() : nullptr;
}

Program* ProgramPlace::Find(Editor& editor) const {
    if (ProgramMap* programs = FindProgramMap(editor)) return programs->FindProgram(event);
    const Actor* actor = owner == Owner::Point ? FindActorBySerial(*editor.presentation, serial) : nullptr;
    StepPath* path = actor ? actor->FirstPath() : nullptr;
    PointEvent* point = path ? path->GetPointEvent(static_cast<int>(event)) : nullptr;
    return point ? &point->program : nullptr;
}

CommandUndoItem::CommandUndoItem(Editor& editor, const ProgramPlace& place, WString description, int row)
    : SwapUndoItem(std::move(description)), editor_(editor), place_(place), row_(row) {
    if (const Program* program = place.Find(editor)) program_ = *program;
}

bool CommandUndoItem::SwapWithCurrentState() {
    Program* program = place_.Find(editor_);
    ProgramMap* programs = place_.FindProgramMap(editor_);
    if (!program && !programs) return false;
    std::optional<Program> present = program ? std::optional(*program) : std::nullopt;
    if (!program_)
        programs->Remove(place_.event);
    else
        (program ? *program : programs->GetProgram(place_.event)) = *program_;
    program_ = std::move(present);
    if (Actor* actor = FindActorBySerial(*editor_.presentation, place_.serial))
        editor_.selection->EditActor(actor);
    editor_.bars->commands->ShowChangedCommands(place_, row_);
    return true;
}

} // namespace ambrel
