#pragma once

#include "engine/commands/data/Command.h"

namespace ambrel {

class Actor;
class Variable;

/// Installs the functions that execute commands and read built-in variables. Called once at program start.
void RegisterCommandHandlers();

/// Returns an actor of the playing scene, or null.
Actor* FindPlayingActor(const WString& name);

/// Returns the variable whose name is stored in `field`, or null.
const Variable* FindVariableNamedInField(const Command& command, CommandField field);
/// Returns the value of the variable named in `variable`. If it does not exist, returns the text of
/// `otherwise`.
WString VariableValueOrText(const Command& command, CommandField variable, CommandField otherwise);
/// Returns the file name of a command, which is stored directly or in a variable. Removes surrounding quotes.
WString FileNameOfCommand(const Command& command, CommandField field = CommandField::FileName,
                          CommandField variable = CommandField::FileVariable);

} // namespace ambrel
