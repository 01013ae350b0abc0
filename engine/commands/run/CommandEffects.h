#pragma once

#include "engine/commands/data/Command.h"

namespace ambrel {

class Actor;
class Variable;

/// Gives programs their effects, and the built-in variables their values. Every program of the suite calls it
/// once at its start.
void InstallCommands();

/// The actor of that name in the scene that plays, or null.
Actor* FindPlayingActor(const WString& name);

/// The variable that a field names, or null.
const Variable* NamedVariable(const Command& command, CommandField field);
/// The value of the variable that a field names, or what another field holds when there is no such variable.
WString ValueOr(const Command& command, CommandField variable, CommandField otherwise);

/// One function for each kind of command. A result of true runs the command again on the next pass.
namespace effect {
// ActorEffects.cpp
void StartWait(const Command& command);
bool Wait(const Command& command);
bool Hide(const Command& command);
bool Show(const Command& command);
bool RestartPath(const Command& command);
bool MediaPlay(const Command& command);
bool MediaStop(const Command& command);
bool MediaPause(const Command& command);
bool PathPlay(const Command& command);
bool PathPause(const Command& command);
bool ChangeText(const Command& command);
bool ChangeImage(const Command& command);
bool EditText(const Command& command);

// CrossFade.cpp
bool CrossFade(const Command& command);

// PathEffects.cpp
bool Move(const Command& command);
bool Resize(const Command& command);
bool Rotate(const Command& command);

// SceneEffects.cpp
bool NextScene(const Command& command);
bool PreviousScene(const Command& command);
bool JumpToScene(const Command& command);
bool RestartScene(const Command& command);
bool DivertToScene(const Command& command);
bool ReturnFromScene(const Command& command);
bool EndPresentation(const Command& command);
bool RestartPresentation(const Command& command);
bool PlayPresentation(const Command& command);
bool ChangeVariable(const Command& command);
bool RunScript(const Command& command);
bool Trigger(const Command& command);

// MachineEffects.cpp
bool PlaySound(const Command& command);
bool StopSound(const Command& command);
bool SoundVolume(const Command& command);
bool Execute(const Command& command);
bool PrintScreen(const Command& command);
bool ChangeMouse(const Command& command);
bool ShowKeyboard(const Command& command);
bool HideKeyboard(const Command& command);
} // namespace effect

} // namespace ambrel
