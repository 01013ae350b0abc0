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
/// The file that a command names, itself or through a variable, without the quotes in which it may stand.
WString NamedFile(const Command& command, CommandField field = CommandField::FileName,
                  CommandField variable = CommandField::FileVariable);

} // namespace ambrel
