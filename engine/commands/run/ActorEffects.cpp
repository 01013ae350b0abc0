#include "engine/actors/ButtonActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/TextActor.h"
#include "engine/commands/data/PlayState.h"
#include "engine/commands/run/CommandEffects.h"
#include "engine/commands/run/EffectRows.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/presentation/VisionChapter.h"
#include "engine/presentation/playing/PlaySession.h"

#include <algorithm>

namespace ambrel {

namespace {

using enum CommandField;

/// Returns the actor of the command if it is of the type `Kind`. Otherwise, returns null.
template <typename Kind>
Kind* Target(const Command& command) {
    return dynamic_cast<Kind*>(FindPlayingActor(command.Text(ActorName)));
}

template <typename Action>
bool Once(const Command& command, Action action) {
    if (Actor* actor = FindPlayingActor(command.Text(ActorName))) action(*actor);
    return false;
}

bool IsOfScene(const Program* program) {
    const VisionChapter* scene = PlaySession::Current() ? PlaySession::Current()->CurrentScene() : nullptr;
    return scene &&
           std::ranges::any_of(scene->programs, [=](const auto& each) { return &each.second == program; });
}

void StartWait(const Command& command) {
    Actor* actor = FindPlayingActor(command.Text(ActorName));
    if (!actor) return;
    const Program* program = PlayState::Current().program;
    const Variable* variable = FindVariableNamedInField(command, VariableName);
    double seconds =
        variable ? variables::WithDecimalPoint(variable->GetValue()).ToDouble() : command.Real(Amount);
    // Authors of games use the shortest possible waiting time to get one step for each picture. Without this
    // limit, the commands of a scene would run up to a thousand times per second.
    if (seconds > 0 && IsOfScene(program)) seconds = std::max(seconds, PictureTime);
    actor->Wait(seconds, program);
}

// Returns true while the command must wait. The actor counts the time.
bool Wait(const Command& command) {
    const Actor* actor = FindPlayingActor(command.Text(ActorName));
    return actor && actor->IsWaiting(PlayState::Current().program);
}

bool Hide(const Command& command) {
    return Once(command, [](Actor& actor) { actor.Hide(); });
}
bool Show(const Command& command) {
    return Once(command, [](Actor& actor) { actor.Show(); });
}

/// Returns true if the list of commands runs again and again: it belongs to a control point of a path and
/// restarts this path without a condition. Lists with commands that may lead to another scene do not count.
bool RunsForEver(const Program& program) {
    const auto mayLeaveScene = [](const Command& each) {
        return each.IsOfClass(command::SceneClass) || each.IsOfClass(command::PresentationClass) ||
               each.IsOfClass(command::TriggerClass);
    };
    const auto restartsOwnPath = [&program](const Command& each) {
        if (!each.Is(command::RestartPath) || each.conditionMode != ConditionMode::None) return false;
        const Actor* actor = FindPlayingActor(each.Text(ActorName));
        return actor && actor->IsPathProgram(&program);
    };
    return std::ranges::none_of(program, mayLeaveScene) && std::ranges::any_of(program, restartsOwnPath);
}

bool RestartPath(const Command& command) {
    return Once(command, [&command](Actor& actor) {
        actor.Restart();
        actor.repeatsForEver =
            command.conditionMode == ConditionMode::None && RunsForEver(*PlayState::Current().program);
    });
}

bool MediaPlay(const Command& command) {
    return Once(command, [](Actor& actor) { actor.AnimPlay(); });
}
bool MediaStop(const Command& command) {
    return Once(command, [](Actor& actor) { actor.AnimStop(); });
}
bool MediaPause(const Command& command) {
    return Once(command, [](Actor& actor) { actor.AnimPause(); });
}
bool PathPlay(const Command& command) {
    return Once(command, [](Actor& actor) { actor.SetPaused(Actor::CommandPause, Actor::PauseMode::Clear); });
}
bool PathPause(const Command& command) {
    return Once(command, [](Actor& actor) { actor.SetPaused(Actor::CommandPause, Actor::PauseMode::Set); });
}

bool ChangeText(const Command& command) {
    WString text = command.Text(NewText);
    if (!command.Text(VariableName).IsEmpty()) {
        const Variable* variable = FindVariableNamedInField(command, VariableName);
        text = variable ? variable->ShownValue() : WString(u"variable not found");
        // Remove the line break at the end, which the built-in variable for the time contains. Otherwise, the
        // text would have an additional empty line.
        while (text.EndsWith(u"\n") || text.EndsWith(u"\r")) text.Erase(text.Length() - 1);
    }
    if (auto* actor = Target<TextActor>(command)) actor->ChangeText(text);
    if (auto* actor = Target<ButtonActor>(command)) actor->SetText(text);
    return false;
}

bool ChangeImage(const Command& command) {
    if (auto* actor = Target<ImageActor>(command))
        actor->LoadImageFile(FileNameOfCommand(command, ImageFile));
    return false;
}

bool EditText(const Command& command) {
    if (auto* actor = Target<TextActor>(command))
        actor->Edit({.variableName = command.Text(VariableName),
                     .alignment = static_cast<uint32_t>(command.Number(Alignment)),
                     .multiline = command.Flag(MultiLine),
                     .numeric = command.Flag(Numeric),
                     .maxCharacters = static_cast<int>(command.Number(MaxChars))});
    return false;
}

constexpr EffectRow Rows[] = {
    {command::Wait, Wait, StartWait},
    {command::Hide, Hide},
    {command::Show, Show},
    {command::RestartPath, RestartPath},
    {command::MediaPlay, MediaPlay},
    {command::MediaStop, MediaStop},
    {command::ChangeText, ChangeText},
    {command::ChangeImage, ChangeImage},
    MakeOutsideEffectRow(command::EditText, EditText),
    {command::MediaPause, MediaPause},
    {command::PathPlay, PathPlay},
    {command::PathPause, PathPause},
    {command::Time, MediaStop},
};

} // namespace

const std::span<const EffectRow> ActorEffects = Rows;

} // namespace ambrel
