#include "editor/scene/undo/SettingsUndoItem.h"

#include "editor/Editor.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/Selection.h"
#include "editor/scene/undo/SerialLookup.h"

namespace ambrel {

SettingsUndoItem::SettingsUndoItem(Editor& editor, const Actor& actor)
    : SwapUndoItem("Undo Change Settings"), editor_(editor), actor_(actor.serial),
      exchange_(KeepSettings(actor)) {}

bool SettingsUndoItem::SwapWithCurrentState() {
    Actor* actor = FindActorBySerial(*editor_.presentation, actor_);
    if (!actor) return false;
    exchange_(*actor);
    editor_.selection->UpdateActorDisplay(*actor);
    return true;
}

} // namespace ambrel
