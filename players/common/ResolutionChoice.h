#pragma once

namespace ambrel {

/// Where the settings say "Prompt" in place of a resolution, the user chooses one of the monitor's sizes. The
/// screen must be open, and so must the controls.
void AskForResolution();

} // namespace ambrel
