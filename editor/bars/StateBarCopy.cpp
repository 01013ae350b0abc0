#include "editor/Editor.h"
#include "editor/bars/StateBar.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/paths/PathValues.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/actors/Actor.h"
#include "engine/path/StepPath.h"

namespace ambrel {

namespace {

/// The properties that can have their own value at a control point of the path.
constexpr uint32_t Lockable = property::Places | property::Embellishments;

} // namespace

void StateBar::CopyEmbellishments() {
    copiedLook_ = Current().EditedPointEvent()->states.front();
    copiedProperties_ = Current().actor->GetStateMask() & property::Embellishments;
    pasteLook_->SetEnabled(true);
}

void StateBar::PasteEmbellishments() {
    const uint32_t offered = Current().actor->GetStateMask() & copiedProperties_;
    chooser_.Open({"Paste Embellishments", "Select Embellishments to paste at this point",
                   "Select Embellishments To Paste", offered, offered},
                  [this](uint32_t chosen) {
                      PointEvent* point = Current().EditedPointEvent();
                      if (!chosen || !point) return;
                      editor_.undo->StorePathBeforeChange();
                      const PathChange change(editor_, *Current().actor);
                      point->keyed |= chosen;
                      point->states.front().CopySelectedProperties(copiedLook_, chosen);
                  });
}

void StateBar::CopyTweenLocks() {
    copiedLocks_ = Current().EditedPointEvent()->keyed & Lockable;
    pasteLocks_->SetEnabled(true);
}

void StateBar::EditTweenLocks() {
    if (Current().EditedPointEvent()) ChooseTweenLocks("Edit Tween Locks", 0);
}

void StateBar::PasteTweenLocks() {
    ChooseTweenLocks("Paste Tween Locks", *copiedLocks_);
}

void StateBar::ChooseTweenLocks(const char* title, uint32_t more) {
    const uint32_t offered = Current().actor->GetStateMask() & Lockable;
    chooser_.Open(
        {title, "Select tweens to lock or unlock at this point", "Select Tweens", offered,
         Current().EditedPointEvent()->keyed | more,
         "Ticked: this value is set at this point\nNot ticked: it changes gradually between other points"},
        [this, offered](uint32_t chosen) {
            PointEvent* point = Current().EditedPointEvent();
            if (!point || (point->keyed & offered) == chosen) return;
            editor_.undo->StorePathBeforeChange();
            const PathChange change(editor_, *Current().actor);
            point->keyed = (point->keyed & ~offered) | chosen;
            RecalculatePath(*Current().GetStepPath());
        });
}

} // namespace ambrel
