#pragma once

#include "engine/commands/data/Command.h"

namespace ambrel {

/// Reads a command from a file before version 1.06. Returns nothing if this kind of command no longer exists.
std::optional<Command> ReadOldCommand(VeltroFile& file);

/// In files before version 1.115, a cross fade consists of several commands, e.g. one for its duration.
/// Replaces these commands by a single one.
std::vector<Command> MergeOldCrossFades(std::vector<Command> commands);

} // namespace ambrel
