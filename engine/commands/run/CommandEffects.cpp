#include "engine/commands/run/CommandEffects.h"

#include "engine/actors/Actor.h"
#include "engine/commands/data/PlayState.h"
#include "engine/commands/run/SystemVariables.h"
#include "engine/commands/script/modules/ScriptModule.h"
#include "engine/gui/base/FX.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/host/CallTrace.h"
#include "engine/presentation/PlaySession.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_map>

namespace ambrel {

namespace {

bool Nothing(const Command&) {
    return false;
}

struct Row {
    CommandCode code;
    bool (*run)(const Command&);
    void (*start)(const Command&) = nullptr;
    bool reachesOut = false;
};

/// Commands whose effect is not confined to the scene. Who only looks at its moments, again and again, must
/// not write files, start programs or be disturbed.
constexpr Row ReachingOut(CommandCode code, bool (*run)(const Command&)) {
    return {code, run, nullptr, true};
}

bool IsScrubbing() {
    const PlaySession* session = PlaySession::Current();
    return session && session->presentation.Mode().scrubbing;
}

constexpr Row Rows[] = {
    {command::Wait, effect::Wait, effect::StartWait},
    {command::Hide, effect::Hide},
    {command::Show, effect::Show},
    {command::RestartPath, effect::RestartPath},
    {command::MediaPlay, effect::MediaPlay},
    {command::MediaStop, effect::MediaStop},
    {command::Effect, effect::CrossFade},
    {command::ChangeText, effect::ChangeText},
    {command::ChangeImage, effect::ChangeImage},
    ReachingOut(command::EditText, effect::EditText),
    {command::Move, effect::Move},
    {command::Resize, effect::Resize},
    {command::Rotate, effect::Rotate},
    {command::MediaPause, effect::MediaPause},
    {command::PathPlay, effect::PathPlay},
    {command::PathPause, effect::PathPause},
    {command::Time, effect::MediaStop},
    {command::NextScene, effect::NextScene},
    {command::PreviousScene, effect::PreviousScene},
    {command::JumpToScene, effect::JumpToScene},
    {command::RestartScene, effect::RestartScene},
    {command::DivertToScene, effect::DivertToScene},
    {command::ReturnFromScene, effect::ReturnFromScene},
    {command::EndPresentation, effect::EndPresentation},
    {command::RestartPresentation, effect::RestartPresentation},
    {command::Set, effect::ChangeVariable},
    {command::Add, effect::ChangeVariable},
    {command::Subtract, effect::ChangeVariable},
    {command::Multiply, effect::ChangeVariable},
    {command::Divide, effect::ChangeVariable},
    ReachingOut(command::Save, effect::ChangeVariable),
    {command::Load, effect::ChangeVariable},
    ReachingOut(command::PlaySound, effect::PlaySound),
    {command::StopSound, effect::StopSound},
    {command::SoundVolume, effect::SoundVolume},
    {command::DoNothing, Nothing},
    ReachingOut(command::Execute, effect::Execute),
    ReachingOut(command::PrintScreen, effect::PrintScreen),
    {command::RunScript, effect::RunScript},
    ReachingOut(command::ChangeMouse, effect::ChangeMouse),
    ReachingOut(command::ShowKeyboard, effect::ShowKeyboard),
    {command::HideKeyboard, effect::HideKeyboard},
    ReachingOut(command::PlayPresentation, effect::PlayPresentation),
    {command::Trigger, effect::Trigger},
};

/// Calls the function of a command's kind.
class Effects : public CommandRunner {
public:
    Effects() {
        for (const CommandKind& kind : CommandKinds()) {
            const Row* row = std::ranges::find(Rows, kind.code, &Row::code);
            if (row == std::end(Rows))
                throw std::logic_error(std::string("No effect stands behind the command ") +
                                       kind.menuName.text);
            rows_.push_back(row);
        }
    }

    bool ActorIs(ConditionKind state, const WString& actorName) override {
        const Actor* actor = FindPlayingActor(actorName);
        if (!actor) return false;
        const GObject* object = actor->FirstObject();
        switch (state) {
        case ConditionKind::Pressed: return (actor->pendingEvents & PendingEvent::LeftDown) != 0;
        case ConditionKind::Released: return (actor->pendingEvents & PendingEvent::LeftUp) != 0;
        case ConditionKind::Highlighted: return object && GOver.Get() == object;
        case ConditionKind::MediaPlaying: return actor->IsPlaying();
        case ConditionKind::PathPlaying: return !actor->pathEnded;
        case ConditionKind::EffectPlaying: {
            const FX* look = object ? object->FindFX(STATE_NORMAL) : nullptr;
            return look && look->GetFadeEnabled();
        }
        default: return false;
        }
    }

    void Start(const Command& command) override {
        if (const auto start = RowOf(command).start) start(command);
    }
    bool Execute(const Command& command) override {
        const CallTrace trace(command.Kind().menuName.text, &command);
        const Row& row = RowOf(command);
        return !(row.reachesOut && IsScrubbing()) && row.run(command);
    }

private:
    const Row& RowOf(const Command& command) const {
        return *rows_[static_cast<size_t>(&command.Kind() - CommandKinds().data())];
    }

    std::vector<const Row*> rows_; // in the order of the table of kinds
};

} // namespace

void InstallCommands() {
    static Effects effects;
    CommandRunner::Install(&effects);
    SetBuiltInVariableReader(ReadSystemVariable);
    SetScriptCanvas([]() -> Bitmap* {
        const PlaySession* session = PlaySession::Current();
        VisionChapter* scene = session ? session->CurrentScene() : nullptr;
        return scene ? scene->DrawingCanvas() : nullptr;
    });
}

Actor* FindPlayingActor(const WString& name) {
    const PlaySession* session = PlaySession::Current();
    const VisionChapter* scene = session ? session->CurrentScene() : nullptr;
    if (!scene) return nullptr;
    // Waiting commands ask in every pass, so the place where the name was found last is tried first.
    static std::unordered_map<WString, size_t> places;
    const std::vector<Actor*>& actors = scene->Actors();
    size_t& place = places[name];
    if (place < actors.size() && actors[place]->Name() == name) return actors[place];
    Actor* actor = scene->FindActorByName(name);
    if (actor) place = static_cast<size_t>(scene->IndexOfActor(actor));
    return actor;
}

// A Set without a name has made a variable that has none.
const Variable* NamedVariable(const Command& command, CommandField field) {
    const WString& name = command.Text(field);
    return name.IsEmpty() ? nullptr : PlayState::Current().variables.FindVariableByName(name);
}

WString ValueOr(const Command& command, CommandField variable, CommandField otherwise) {
    const Variable* found = NamedVariable(command, variable);
    return found ? found->GetValue() : command.Text(otherwise);
}

} // namespace ambrel
