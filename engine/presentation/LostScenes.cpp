#include "engine/path/VisionStep.h"
#include "engine/presentation/PlaySession.h"
#include "engine/presentation/ScriptCalls.h"
#include "engine/presentation/Vision.h"

#include <algorithm>

namespace ambrel {

namespace {

bool IsJump(const Command& command) {
    return command.Is(command::JumpToScene) || command.Is(command::DivertToScene);
}

bool LeadsTo(const Program& program, const WString& target) {
    return std::ranges::any_of(program, [&target](const Command& command) {
        return IsJump(command) && command.Text(CommandField::SceneName) == target;
    });
}

bool LeadsTo(const ProgramMap& programs, const WString& target) {
    return std::ranges::any_of(programs,
                               [&target](const auto& entry) { return LeadsTo(entry.second, target); });
}

bool LeadsTo(const Actor& actor, const WString& target) {
    bool leads = LeadsTo(actor.Programs(), target);
    const StepPath* path = actor.FirstPath();
    for (int point = 0; path && point < path->PointCount(); ++point)
        leads |= LeadsTo(path->GetPointEvent(point)->program, target);
    return leads;
}

} // namespace

const char* Vision::LostName(const Command& command, const VisionChapter* scene) const {
    if (IsJump(command)) {
        const WString& target = command.Text(CommandField::SceneName);
        return FindChapterByName(target) ? nullptr : "no such scene";
    }
    if (command.Is(command::RunScript)) {
        const WString& script = command.Text(CommandField::ScriptName);
        const bool isChosenLater = variables.FindVariableByName(command.Text(CommandField::ScriptVariable));
        return script.IsEmpty() || isChosenLater || scripts.Find(script) ? nullptr : "no such script";
    }
    const WString& actor = command.Text(CommandField::ActorName);
    return actor.IsEmpty() || MayMeet(scene, actor) ? nullptr : "no such actor";
}

// Actors that stay on come to other scenes, and their programs with them.
bool Vision::MayMeet(const VisionChapter* scene, const WString& actor) const {
    const auto staysOn = [](const Actor* each) { return each->persistence != Actor::Persistence::None; };
    if (!scene || std::ranges::any_of(scene->Actors(), staysOn)) return HasActor(actor);
    return scene->FindActorByName(actor) || std::ranges::any_of(Scenes(), [&](const auto& other) {
               const Actor* guest = other->FindActorByName(actor);
               return guest && staysOn(guest);
           });
}

WString Vision::Describe(const Command& command, const VisionChapter* scene) const {
    const char* lost = LostName(command, scene);
    return lost ? command.Description() + u" |Cffc040|B(" + lost + u")|b|Cffffff" : command.Description();
}

int Vision::CountRuns(const WString& script) const {
    int count = 0;
    ForEachProgram([&](const Program& program) {
        count += static_cast<int>(std::ranges::count_if(program, [&](const Command& command) {
            const Variable* chooser = ScriptChooser(command);
            return command.Is(command::RunScript) &&
                   (chooser ? chooser->InitialValue() : command.Text(CommandField::ScriptName)) == script;
        }));
    });
    return count;
}

WString Vision::WhoLeadsTo(const WString& target, const VisionChapter& from) const {
    for (const Actor* actor : from.Actors())
        if (LeadsTo(*actor, target))
            return "The actor " + ScriptName({actor->Name()}) + " in the scene " +
                   ScriptName({from.GetName()}) + " leads there.";
    if (LeadsTo(from.programs, target)) return "The scene " + ScriptName({from.GetName()}) + " leads there.";
    // Of several scripts, one of the scene's own is likelier.
    WString script;
    for (const auto& [name, text] : scripts) {
        bool leads = false;
        VisitScript(*this, name, text, [&](const NameInScript& named) {
            leads |= named.what == NameInScript::Of::Scene && named.name == target;
        });
        const bool isOwn = name.StartsWith((ScriptName({from.GetName()}) + u".").View());
        if (leads && (script.IsEmpty() || isOwn)) script = name;
    }
    return script.IsEmpty() ? "It was to follow the scene " + ScriptName({from.GetName()}) + "."
                            : "The script " + script + " leads there.";
}

} // namespace ambrel
