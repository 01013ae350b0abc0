#pragma once

#include "engine/gui/base/Messages.h"
#include "engine/host/WString.h"

namespace ambrel {

class Editor;

/// What the editor does while the author types into a text on the scene. True when the message came from the
/// text of the current actor.
bool HearTextEditing(Editor& editor, GObject* sender, int message, MessParam p1, MessParam p2);

/// The scene has moved or changed its size below the caret.
void FollowWithCaret(Editor& editor);

/// A name for an actor that shows this text.
WString NameFromText(const WString& text);

} // namespace ambrel
