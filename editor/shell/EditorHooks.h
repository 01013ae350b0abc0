#pragma once

#include "engine/gui/base/Messages.h"

namespace ambrel {

class Editor;

// Message handlers of the editor. `editor` is a pointer to the Editor object.

/// Handles messages of the screen, the scene and its actors, e.g. keys, right clicks and dropped files.
void EditorMainHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* editor);
/// Handles mouse messages of actors, the frames around them and the mini bar, by which actors are moved and
/// resized.
void ActorMouseHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* editor);
void EditorPathviewHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2,
                        void* editor);

} // namespace ambrel
