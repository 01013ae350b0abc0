#pragma once

#include "engine/presentation/PresentationProperties.h"

namespace ambrel {

/// Gives the program's window the form that a presentation asks for: full screen, or a window of the canvas's
/// size with or without a frame. Players call it as soon as they know the properties, so that the first thing
/// seen is the first scene in its place.
void ApplyScreenOptions(const PresentationProperties& properties);

/// Gives the window, unless it covers the screen, the size of the canvas; in the middle of the monitor or
/// where it stands.
void FitWindowToCanvas(const PresentationProperties& properties, bool centred);

} // namespace ambrel
