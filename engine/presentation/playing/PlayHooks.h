#pragma once

#include "engine/gui/base/Messages.h"

namespace ambrel {

/// Converts mouse and key messages to events of the playing presentation. Every program that plays
/// presentations must register this function as a message handler of its screen.
void PlayMessageHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                     void* userValue);

} // namespace ambrel
