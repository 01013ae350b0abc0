/*
 * Undoes and redoes a change of an actor's settings with one closure. The constructor copies the
 * present settings, and the closure hides the actor's concrete type. Each run exchanges the copy
 * with what the actor has by then, so one call serves both directions.
 */
#include "editor/scene/SettingsUndoItem.h"

#include "editor/Editor.h"
#include "editor/scene/Selection.h"
#include "editor/scene/SerialLookup.h"
#include "engine/actors/ButtonActor.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/SFXActor.h"
#include "engine/gui/base/GObject.h"

#include <utility>

namespace ambrel {

namespace {

template <class Kind>
std::function<void(Actor&)> Keep(const Actor& actor) {
    // The closure is `mutable` so that each call can leave the replaced settings in it. With A
    // kept and B in use, the first call sets A and keeps B, and the second sets B again.
    return [kept = static_cast<const Kind&>(actor).settings](Actor& changed) mutable {
        std::swap(static_cast<Kind&>(changed).settings, kept);
        changed.ApplySettings();
    };
}

std::function<void(Actor&)> KeepAppearances(const Actor& actor) {
    return [kept = static_cast<const ButtonActor&>(actor).GetAppearances()](Actor& changed) mutable {
        auto& button = static_cast<ButtonActor&>(changed);
        // Copied before the loop overwrites the appearances that the next call needs.
        const ButtonAppearances present = button.GetAppearances();
        for (int state = STATE_NORMAL; state <= STATE_DISABLED; ++state)
            button.SetStateAppearance(state, kept[state]);
        kept = present;
    };
}

std::function<void(Actor&)> KeepSettings(const Actor& actor) {
    switch (actor.TypeCode()) {
    case ActorTypeCode::Image: return Keep<ImageActor>(actor);
    case ActorTypeCode::Media: return Keep<MediaActor>(actor);
    case ActorTypeCode::Sound: return Keep<SFXActor>(actor);
    case ActorTypeCode::Button: return KeepAppearances(actor);
    // Other types get a closure that does nothing, so `exchange_` can be called without a check.
    default: return [](Actor&) {};
    }
}

} // namespace

SettingsUndoItem::SettingsUndoItem(Editor& editor, const Actor& actor)
    : SwapUndoItem("Undo Change Settings"), editor_(editor), actor_(actor.serial),
      exchange_(KeepSettings(actor)) {}

bool SettingsUndoItem::Swap() {
    Actor* actor = FindActorBySerial(*editor_.presentation, actor_);
    if (!actor) return false;
    Selection& selection = *editor_.selection;
    selection.RemoveEditHooks(*actor); // buttons may make their objects anew
    exchange_(*actor);
    selection.SetupEditHooks(*actor);
    selection.ShowChanged(*actor);
    return true;
}

} // namespace ambrel
