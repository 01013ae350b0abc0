#include "editor/bars/PropertyBar.h"

#include "editor/Editor.h"
#include "editor/scene/Selection.h"
#include "editor/scene/SettingsUndoItem.h"
#include "engine/actors/Actor.h"

namespace ambrel {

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

Actor* PropertyBar::CurrentActor(ActorTypeCode kind) const {
    const EditActorInfo& record = Current();
    return record.EditPointEvent() && record.actor->TypeCode() == kind ? record.actor : nullptr;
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
