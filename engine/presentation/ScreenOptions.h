#pragma once

#include "engine/gui/base/Pointers.h"
#include "engine/presentation/PresentationProperties.h"
#include "platform/Window.h"

namespace ambrel {

struct EditorPrefs;

/// How the mouse pointer is shown. The players follow these preferences, too.
PointerSettings PointersOf(const EditorPrefs& prefs);

/// Gives the program's window the form that a presentation asks for: full screen, or a window of the given
/// size with or without a frame. Players call it as soon as they know the properties, so that the first thing
/// seen is the first scene in its place.
void ApplyScreenOptions(const PresentationProperties& properties, platform::Size window);

/// Whether a window can show all of it on its monitor. What is larger plays on the full screen, where it
/// fits.
bool HasRoomFor(platform::Size window);

} // namespace ambrel
