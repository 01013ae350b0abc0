#include "editor/bars/PropertyBar.h"

#include "editor/Editor.h"
#include "editor/scene/Selection.h"
#include "editor/scene/undo/SerialLookup.h"
#include "editor/scene/undo/SettingsUndoItem.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/MouseTracking.h"

#include <algorithm>
#include <utility>

namespace ambrel {

void PropertyBar::Hide() {
    StopActorPreview();
    ToolBarObject::Hide();
    // If the mouse is over the hidden bar, tell the object under the mouse that the mouse has left it.
    // Otherwise, its tool tip would stay open.
    if (const GuiRef<> over = GOver; over && over->IsDescendantOf(this)) {
        GOver = nullptr;
        SendGUIMessage(over.Get(), nullptr, MSG_MOUSEEXIT);
    }
}

void PropertyBar::PlayActorPreview(Actor& actor) {
    previewed_ = actor.serial;
    actor.AnimPlay();
}

void PropertyBar::StopActorPreview(const Actor* except) {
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

CheckBoxObject* PropertyBar::AddCheckBox(const CheckBoxSpec& spec, std::function<void(bool)> changed) {
    auto made = MakeCheckBox(this, spec);
    CheckBoxObject* box = made.get();
    controls_.On(box,
                 {.released = [box, changed = std::move(changed)] { changed(box->GetCheckState() != 0); }});
    gadgets_.push_back(std::move(made));
    return box;
}

SpinObject* PropertyBar::AddSpin(const SpinSpec& spec, std::function<void(const SpinObject&)> changed) {
    auto made = MakeSpin(this, spec);
    SpinObject* spin = made.get();
    controls_.On(spin, {.changed = [spin, changed = std::move(changed)] { changed(*spin); }});
    gadgets_.push_back(std::move(made));
    return spin;
}

ButtonObject* PropertyBar::AddButton(const ButtonSpec& spec, std::function<void()> pressed) {
    auto made = MakePictureButton(this, spec);
    ButtonObject* button = made.get();
    controls_.On(button, {.released = std::move(pressed)});
    gadgets_.push_back(std::move(made));
    return button;
}

EditActorInfo& PropertyBar::Current() const {
    return editor_.selection->Current();
}

Actor* PropertyBar::EditedActor() const {
    return Current().EditedPointEvent() ? Current().actor : nullptr;
}

void PropertyBar::StoreSettingsForUndo(const Actor& actor, const GObject* running) {
    auto before = std::make_unique<SettingsUndoItem>(editor_, actor);
    if (running)
        editor_.undo->AddCombinedUndoItem(std::move(before), actor.serial, PointerToMessageParam(running));
    else
        editor_.undo->AddUndoItem(std::move(before));
}

void PropertyBar::UpdateAfterActorChange() {
    editor_.selection->EditActorUpdateLook(editor_.selection->currentIndex);
    editor_.SetSceneModified();
}

} // namespace ambrel
