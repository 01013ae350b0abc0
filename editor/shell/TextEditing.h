#pragma once

#include "engine/gui/base/Messages.h"
#include "engine/host/WString.h"

namespace ambrel {

class Editor;

/// Handles a message about the text that the author is editing.
void HandleTextMessage(Editor& editor, GObject* sender, int message, MessParam p1, MessParam p2);

/// Must be called after the scene was scrolled or zoomed. Moves the text cursor with it.
void UpdateCaretPosition(Editor& editor);

/// Returns a name for a text actor, made from the beginning of its text.
WString ActorNameFromText(const WString& text);

} // namespace ambrel
