#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

class Command;

/// The texts that the rows of CommandKinds name.
namespace describe {
/// The wording alone, behind the actor's name, and before a scene's name.
WString Plain(const Command&);
WString OfActor(const Command&);
WString ToScene(const Command&);

WString Wait(const Command&);
WString Effect(const Command&);
WString ChangeText(const Command&);
WString ChangeImage(const Command&);
WString EditText(const Command&);
WString ChangePath(const Command&);
WString Set(const Command&);
WString Add(const Command&);
WString Subtract(const Command&);
WString Scale(const Command&);
WString Save(const Command&);
WString Load(const Command&);
WString PlaySound(const Command&);
WString StopSound(const Command&);
WString SoundVolume(const Command&);
WString Execute(const Command&);
WString PrintScreen(const Command&);
WString RunScript(const Command&);
WString ChangeMouse(const Command&);
WString PlayPresentation(const Command&);
WString Trigger(const Command&);
} // namespace describe

/// The names of the pointer numbers.
std::span<const char* const> CursorNames();
/// What the execute command asks the desktop to do with its document.
std::span<const char* const> ExecuteActions();

/// Whether a variable command takes its operand from a variable instead of its own text.
bool HasSourceVariable(const Command& command);

} // namespace ambrel
