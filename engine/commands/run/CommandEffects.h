#pragma once

#include "engine/commands/data/Command.h"

namespace ambrel {

class Actor;
class Variable;

/// Makes the functions in this folder execute commands and read built-in variables. Must be called once when
/// the program starts.
void RegisterCommandHandlers();

/// Returns the actor with this name in the playing scene, or null if there is none.
Actor* FindPlayingActor(const WString& name);

/// Returns the variable whose name is in the given field of the command. Returns null if there is none.
const Variable* FindVariableNamedInField(const Command& command, CommandField field);
/// Returns the value of the variable whose name is in the field `variable`. If there is no such variable,
/// returns the text in the field `otherwise`.
WString VariableValueOrText(const Command& command, CommandField variable, CommandField otherwise);
/// Returns a file name from a command. It is either in the field `field`, or in the variable whose name is in
/// the field `variable`.
WString FileNameOfCommand(const Command& command, CommandField field = CommandField::FileName,
                          CommandField variable = CommandField::FileVariable);

} // namespace ambrel
