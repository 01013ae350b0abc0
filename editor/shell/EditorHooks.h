#pragma once

#include "engine/gui/base/Messages.h"

namespace ambrel {

class Editor;

// Message handlers of the editor. The parameter `editor` is a pointer to the Editor object.

/// Handles messages of the main screen, the view of the scene and all actors of the edited scene.
void EditorMainHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* editor);
/// Handles mouse messages of actors, their frames and the mini bar, to move and resize the actors.
void ActorMouseHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* editor);
void EditorPathviewHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                        void* editor);

} // namespace ambrel
