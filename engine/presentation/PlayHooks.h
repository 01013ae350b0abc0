#pragma once

#include "engine/gui/base/Messages.h"

namespace ambrel {

/// Converts mouse and key messages to events of the playing presentation. Programs must add this function to
/// their screen as a message handler.
void PlayMessageHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                     void* userValue);

} // namespace ambrel
