#pragma once

#include "engine/commands/data/Command.h"

namespace ambrel {

/// Reads a command from a file before version 1.06, where all kinds had the same fields. Returns nothing if
/// the kind no longer exists.
std::optional<Command> ReadOldCommand(VeltroFile& file);

/// Before version 1.115, a cross fade consisted of several commands, each for one setting. Joins these
/// commands into a single command.
std::vector<Command> MergeOldCrossFades(std::vector<Command> commands);

} // namespace ambrel
