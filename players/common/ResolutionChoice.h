#pragma once

namespace ambrel {

/// True if the user must be asked for a screen resolution. The settings then contain the word "Prompt"
/// instead of a resolution.
bool IsResolutionToBeAsked();
/// If IsResolutionToBeAsked() is true, asks the user for a screen resolution. The display must be open.
void AskForResolution();

} // namespace ambrel
