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

WString Vision::Describe(const Command& command) const {
    if (!IsJump(command) || FindChapterByName(command.Text(CommandField::SceneName)))
        return command.Description();
    return command.Description() + u" |Cffc040|B(no such scene)|b|Cffffff";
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
