#include "editor/bars/PropertyBar.h"

#include "editor/Editor.h"
#include "editor/scene/Selection.h"
#include "editor/scene/SerialLookup.h"
#include "editor/scene/SettingsUndoItem.h"
#include "engine/actors/Actor.h"

#include <utility>

namespace ambrel {

void PropertyBar::Hide() {
    EndPreview();
    ToolBarObject::Hide();
}

void PropertyBar::BeginPreview(Actor& actor) {
    previewed_ = actor.serial;
    actor.AnimPlay();
}

void PropertyBar::EndPreview(const Actor* except) {
    if (!previewed_ || (except && except->serial == previewed_)) return;
    if (Actor* actor = FindActorBySerial(*editor_.presentation, std::exchange(previewed_, 0)))
        actor->AnimStop();
}

void PropertyBar::Disable() {
    ToolBarObject::Disable();
    for (GObject* gadget : GetChildren()) gadget->Disable();
}

void PropertyBar::Enable() {
    ToolBarObject::Enable();
    for (GObject* gadget : GetChildren()) gadget->Enable();
}

EditActorInfo& PropertyBar::Current() const {
    return editor_.selection->Current();
}

Actor* PropertyBar::EditedActor() const {
    return Current().EditPointEvent() ? Current().actor : nullptr;
}

void PropertyBar::StoreSettings(const Actor& actor, const GObject* running) {
    auto before = std::make_unique<SettingsUndoItem>(editor_, actor);
    if (running)
        editor_.undo->AddRunningItem(std::move(before), actor.serial, ToParam(running));
    else
        editor_.undo->AddUndoItem(std::move(before));
}

void PropertyBar::ActorChanged() {
    editor_.selection->EditActorUpdateLook(editor_.selection->currentIndex);
    editor_.SetSceneModified(true);
}

} // namespace ambrel
