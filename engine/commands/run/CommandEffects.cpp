#include "engine/commands/run/CommandEffects.h"

#include "engine/actors/Actor.h"
#include "engine/commands/data/PlayState.h"
#include "engine/commands/run/EffectRows.h"
#include "engine/commands/run/SystemVariables.h"
#include "engine/commands/script/modules/ScriptModule.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/CallTrace.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>
#include <stdexcept>

namespace ambrel {

namespace {

bool IsScrubbing() {
    const PlaySession* session = PlaySession::Current();
    return session && session->presentation.Mode().scrubbing;
}

/// Executes commands. There is a function for each kind of command.
class Effects : public CommandRunner {
public:
    Effects() : rows_(CommandKinds().size()) {
        for (const auto& rows : {ActorEffects, PathEffects, CrossFadeEffects, SceneEffects, MachineEffects})
            for (const EffectRow& row : rows) rows_.at(IndexOf(*FindCommandKind(row.code))) = &row;
        const auto missing = std::ranges::find(rows_, nullptr);
        if (missing != rows_.end())
            throw std::logic_error(std::string("No effect stands behind the command ") +
                                   CommandKinds()[missing - rows_.begin()].menuName.text);
    }

    bool IsActorInState(ConditionKind state, const WString& actorName) override {
        const Actor* actor = FindPlayingActor(actorName);
        if (!actor) return false;
        const GObject* object = actor->FirstObject();
        switch (state) {
        case ConditionKind::Pressed: return actor->press == Actor::Press::Held;
        case ConditionKind::Released: return actor->press == Actor::Press::Released;
        case ConditionKind::Highlighted: return object && GOver.Get() == object;
        case ConditionKind::MediaPlaying: return actor->IsPlaying();
        case ConditionKind::PathPlaying: return !actor->pathEnded;
        case ConditionKind::EffectPlaying: {
            const FX* look = object ? object->FindFX(STATE_NORMAL) : nullptr;
            return look && look->GetFadeEnabled();
        }
        case ConditionKind::Expression: break; // the caller evaluates expressions
        }
        // A newer file may contain a condition that this version does not know. Such a condition is false.
        return false;
    }

    void Start(const Command& command) override {
        if (const auto start = RowOf(command).start) start(command);
    }
    bool Execute(const Command& command) override {
        const CallTrace trace(command.Kind().menuName.text, &command);
        const EffectRow& row = RowOf(command);
        return !(row.hasOutsideEffects && IsScrubbing()) && row.run(command);
    }

private:
    static size_t IndexOf(const CommandKind& kind) {
        return static_cast<size_t>(&kind - CommandKinds().data());
    }
    const EffectRow& RowOf(const Command& command) const { return *rows_[IndexOf(command.Kind())]; }

    // The functions that execute commands, in the order of CommandKinds().
    std::vector<const EffectRow*> rows_;
};

} // namespace

void RegisterCommandHandlers() {
    static Effects effects;
    CommandRunner::Install(&effects);
    SetBuiltInVariableReader(ReadSystemVariable);
    SetScriptCanvas([]() -> Bitmap* {
        const PlaySession* session = PlaySession::Current();
        VisionChapter* scene = session ? session->CurrentScene() : nullptr;
        return scene ? scene->ScriptDrawingCanvas() : nullptr;
    });
}

Actor* FindPlayingActor(const WString& name) {
    const PlaySession* session = PlaySession::Current();
    const VisionChapter* scene = session ? session->CurrentScene() : nullptr;
    Actor* actor = scene ? scene->FindActorByName(name) : nullptr;
    // Commands must not change an actor whose scene is not playing.
    return actor && actor->IsInPlayingScene() ? actor : nullptr;
}

// Returns null if the field is empty. This must be checked, because there may be a variable with an empty
// name.
const Variable* FindVariableNamedInField(const Command& command, CommandField field) {
    const WString& name = command.Text(field);
    return name.IsEmpty() ? nullptr : PlayState::Current().variables.FindVariableByName(name);
}

WString VariableValueOrText(const Command& command, CommandField variable, CommandField otherwise) {
    const Variable* found = FindVariableNamedInField(command, variable);
    return found ? found->GetValue() : command.Text(otherwise);
}

WString FileNameOfCommand(const Command& command, CommandField field, CommandField variable) {
    return WithoutQuotes(VariableValueOrText(command, variable, field));
}

} // namespace ambrel
