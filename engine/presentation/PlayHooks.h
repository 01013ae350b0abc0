#pragma once

#include "engine/gui/base/Messages.h"

namespace ambrel {

/// Turns mouse and keys into events of the playing presentation. Programs hook it into their screen.
void PlayMessageHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                     void* userValue);

} // namespace ambrel
