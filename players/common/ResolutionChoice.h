#pragma once

namespace ambrel {

/// Whether the settings say "Prompt" in place of a resolution.
bool IsResolutionToBeAsked();
/// The user chooses one of the monitor's sizes then. The screen must be open, and so must the controls.
void AskForResolution();

} // namespace ambrel
