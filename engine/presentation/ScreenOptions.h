#pragma once

#include "engine/presentation/PresentationProperties.h"
#include "platform/Geometry.h"

namespace ambrel {

/// Gives the program's window the form that a presentation asks for: full screen, or a window of the given
/// size with or without a frame. Players call it as soon as they know the properties, so that the first thing
/// seen is the first scene in its place.
void ApplyScreenOptions(const PresentationProperties& properties, platform::Size window);

/// Sets the size of the window's picture, unless it covers the screen or is maximised; in the middle of the
/// monitor or where it stands.
void FitWindow(platform::Size size, bool centred);

} // namespace ambrel
