#pragma once

#include "engine/commands/data/Command.h"

namespace ambrel {

/// Reads a command as files before 1.06 hold it: one flat record of the same shape for every kind. Nothing
/// for a kind that no longer exists.
std::optional<Command> ReadOldCommand(VeltroFile& file);

/// Files before 1.115 spread a cross fade over several effect commands, one for each setting. Makes one of
/// them, in the place that a marker among them gives.
std::vector<Command> JoinOldEffects(std::vector<Command> commands);

} // namespace ambrel
