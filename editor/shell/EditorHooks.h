#pragma once

#include "engine/gui/base/Messages.h"

namespace ambrel {

class Editor;

// Hooks through which the editor hears the mouse and the keys; the user value is the Editor.

/// On the main screen, on the scene view, and on every actor of the edited scene.
void EditorMainHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* editor);
/// On the actors, on their frames and on the mini bar: moves and sizes.
void ActorMouseHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* editor);
void EditorPathviewHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                        void* editor);

} // namespace ambrel
