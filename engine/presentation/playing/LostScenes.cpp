#include "engine/path/VisionStep.h"
#include "engine/presentation/StoredScriptNames.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaySession.h"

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
    bool leads = false;
    ForEachProgramOf(actor, [&](const Program& program) { leads |= LeadsTo(program, target); });
    return leads;
}

} // namespace

Vision::MissingReference Vision::FindMissingReference(const Command& command,
                                                      const VisionChapter* home) const {
    const WString &scene = command.Text(CommandField::SceneName),
                  &script = command.Text(CommandField::ScriptName),
                  &actor = command.Text(CommandField::ActorName);
    if (IsJump(command))
        return FindChapterByName(scene) ? MissingReference{} : MissingReference{"scene", scene};
    if (command.Is(command::RunScript)) {
        const bool isChosenLater = variables.FindVariableByName(command.Text(CommandField::ScriptVariable));
        return script.IsEmpty() || isChosenLater || scripts.Find(script) ? MissingReference{}
                                                                         : MissingReference{"script", script};
    }
    return actor.IsEmpty() || CanFindActor(home, actor) ? MissingReference{}
                                                        : MissingReference{"actor", actor};
}

bool Vision::IsMissingReference(const WString& name, const VisionChapter* scene) const {
    const CommandField field = scene ? CommandField::ActorName : CommandField::SceneName;
    bool isLost = false;
    const auto look = [&](const Program& program) {
        isLost = isLost || std::ranges::any_of(program, [&](const Command& command) {
                     return command.Text(field) == name && FindMissingReference(command, scene).name == name;
                 });
    };
    scene ? scene->ForEachProgram(look) : ForEachProgram(look);
    return isLost;
}

// Returns true if actions of `scene` may find an actor with this name, either in the scene itself or among
// actors that stay visible from other scenes. If an actor of `scene` can stay visible in later scenes, its
// actions can also find the actors of those scenes.
bool Vision::CanFindActor(const VisionChapter* scene, const WString& actor) const {
    const auto staysOn = [](const Actor* each) { return each->persistence != Actor::Persistence::None; };
    if (!scene || std::ranges::any_of(scene->Actors(), staysOn)) return HasActor(actor);
    return scene->FindActorByName(actor) || std::ranges::any_of(Scenes(), [&](const auto& other) {
               const Actor* guest = other->FindActorByName(actor);
               return guest && staysOn(guest);
           });
}

WString Vision::Describe(const Command& command, const VisionChapter* home) const {
    const char* lost = FindMissingReference(command, home).kind;
    return lost ? command.Description() + u" |Cffc040|B(no such " + lost + u")|b|Cffffff"
                : command.Description();
}

std::vector<WString> Vision::DescribeMissingReferences() const {
    std::vector<WString> found;
    const auto look = [&](const Program& program, const VisionChapter* home, const WString& owner) {
        for (const Command& command : program) {
            const MissingReference lost = FindMissingReference(command, home);
            if (!lost.kind) continue;
            const WString line =
                WString("the ") + lost.kind + " " + ScriptName({lost.name}) + ", from " + owner;
            if (std::ranges::find(found, line) == found.end()) found.push_back(line);
        }
    };
    for (const auto& scene : Scenes()) {
        const WString name = ScriptName({scene->GetName()});
        for (const Actor* actor : scene->Actors())
            ForEachProgramOf(*actor, [&](const Program& program) {
                look(program, scene.get(), ScriptName({scene->GetName(), actor->Name()}));
            });
        for (const auto& [code, program] : scene->programs) look(program, scene.get(), name);
    }
    for (const auto& [code, program] : programs) look(program, nullptr, "the presentation");
    return found;
}

int Vision::CountCommandsRunning(const WString& script) const {
    int count = 0;
    ForEachProgram([&](const Program& program) {
        count += static_cast<int>(std::ranges::count_if(program, [&](const Command& command) {
            const Variable* chooser = FindScriptChoiceVariable(command);
            return command.Is(command::RunScript) &&
                   (chooser ? chooser->InitialValue() : command.Text(CommandField::ScriptName)) == script;
        }));
    });
    return count;
}

WString Vision::DescribeJumpSource(const WString& target, const VisionChapter& from) const {
    for (const Actor* actor : from.Actors())
        if (LeadsTo(*actor, target))
            return "The actor " + ScriptName({actor->Name()}) + " in the scene " +
                   ScriptName({from.GetName()}) + " leads there.";
    if (LeadsTo(from.programs, target)) return "The scene " + ScriptName({from.GetName()}) + " leads there.";
    // Name of a script that jumps to the target scene. Scripts of the scene `from` are preferred.
    WString script;
    for (const auto& [name, text] : scripts) {
        bool leads = false;
        VisitStoredScriptNames(*this, name, text, [&](const NameInScript& named) {
            leads |= named.what == NameInScript::Of::Scene && named.name == target;
        });
        const bool isOwn = name.StartsWith((ScriptName({from.GetName()}) + u".").View());
        if (leads && (script.IsEmpty() || isOwn)) script = name;
    }
    return script.IsEmpty() ? "It was supposed to follow the scene " + ScriptName({from.GetName()}) + "."
                            : "The script " + script + " leads there.";
}

} // namespace ambrel
