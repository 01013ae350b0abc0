#pragma once

namespace ambrel {

/// True if the settings contain "Prompt" instead of a resolution. Then, the program must ask the user for it.
bool IsResolutionToBeAsked();
/// Asks the user for a screen resolution. The display must already be open.
void AskForResolution();

} // namespace ambrel
