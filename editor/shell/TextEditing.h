#pragma once

#include "engine/gui/base/Messages.h"
#include "engine/host/WString.h"

namespace ambrel {

class Editor;

/// Handles a message of a text actor that the author edits in the scene. Returns true if the message came
/// from the text of the current actor.
bool HandleTextMessage(Editor& editor, GObject* sender, int message, MessParam p1, MessParam p2);

/// Moves the text cursor to its new place on the screen. Must be called after the scene was scrolled or
/// zoomed.
void UpdateCaretPosition(Editor& editor);

/// Returns a name for an actor that displays this text.
WString ActorNameFromText(const WString& text);

} // namespace ambrel
