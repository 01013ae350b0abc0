#pragma once

#include "engine/host/WString.h"

#include <span>

namespace ambrel {

class Command;

/// Functions that return the description of a command. The table of all kinds of commands contains one for
/// each kind.
namespace describe {
/// Plain() returns only the text for the kind of command. The other two functions add the name of the actor
/// before it, or the name of the scene after it.
WString Plain(const Command&);
WString DescribeWithActorName(const Command&);
WString DescribeWithSceneName(const Command&);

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

/// Returns the names of the mouse pointers. A command stores the index of a name.
std::span<const char* const> CursorNames();
/// Returns the names of the actions for the command "Execute", e.g. to open a document or to print it.
std::span<const char* const> ExecuteActions();

/// True if the command reads a value, e.g. the number to add, from a variable.
bool HasSourceVariable(const Command& command);

} // namespace ambrel
