#pragma once

#include "engine/presentation/PresentationProperties.h"
#include "platform/Window.h"

namespace ambrel {

/// Gives the program's window the form that a presentation asks for: full screen, or a window of the given
/// size with or without a frame. Players call it as soon as they know the properties, so that the first thing
/// seen is the first scene in its place.
void ApplyScreenOptions(const PresentationProperties& properties, platform::Size window);

/// Sets the size of the window's picture, unless it covers the screen or is maximised; in the middle of the
/// first monitor, or where it stands, moved no more than it takes to be seen with its frame.
void FitWindow(platform::Size size, bool centred);

/// The monitor on which the middle of the window lies.
platform::Area MonitorOf(const platform::Window& window);

} // namespace ambrel
