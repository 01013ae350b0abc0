#include "editor/bars/CropGadgets.h"

#include "editor/Editor.h"
#include "editor/bars/PropertyBar.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/undo/SettingsUndoItem.h"
#include "engine/actors/Actor.h"
#include "engine/actors/ActorSettings.h"
#include "engine/path/ActorState.h"

#include <utility>

namespace ambrel {

namespace {

/// Smallest step and largest value of a cropped margin, as fractions of the picture's size. At least 1 % of
/// the picture stays visible.
constexpr double Step = 0.01, Most = 1 - Step;

} // namespace

void CropGadgets::Create(PropertyBar& bar, double y, const char* text, const std::function<void()>& changed) {
    on_ = bar.AddCheckBox({.x = 7, .y = y, .text = text}, [changed](bool) { changed(); });
    constexpr const char* captions[] = {"Left Crop", "Top Crop", "Right Crop", "Bottom Crop"};
    double x = 110;
    for (size_t i = 0; i < margins_.size(); ++i, x += 76) {
        margins_[i] = bar.AddSpin({.x = x, .y = y, .width = 60, .maximum = Most, .step = Step, .decimals = 2},
                                  [this, i, changed](const SpinObject&) {
                                      LimitOppositeMargin(i);
                                      changed();
                                  });
        margins_[i]->AllowTypingPercentages();
        bar.AddCaption(x, y, captions[i], margins_[i]);
    }
}

void CropGadgets::SetEnabled(bool enabled) {
    on_->SetEnabled(enabled);
    for (SpinObject* margin : margins_) margin->SetEnabled(enabled);
}

void CropGadgets::ShowValues(const PictureCrop& crop, const ActorState& look) {
    on_->SetCheckState(crop.on);
    const Rect& edges = crop.on ? look.crop : crop.edges;
    const double values[] = {edges.x, edges.y, 1 - edges.width, 1 - edges.height};
    for (size_t i = 0; i < margins_.size(); ++i) margins_[i]->ShowUnlimitedValue(values[i]);
}

Rect CropGadgets::GetCrop() const {
    const auto value = [this](Side side) { return margins_[side]->GetValue(); };
    return {value(Left), value(Top), 1 - value(Right), 1 - value(Bottom)};
}

void CropGadgets::LimitOppositeMargin(size_t changedSide) {
    SpinObject& other = *margins_[(changedSide + 2) % 4];
    const double most = 1 - margins_[changedSide]->GetValue() - Step;
    if (other.GetValue() > most) other.SetValue(most, 0, false);
}

void CropGadgets::Change(Editor& editor, Actor& actor, PictureCrop& crop) const {
    auto before = std::make_unique<SettingsUndoItem>(editor, actor);
    const bool on = on_->GetCheckState();
    const bool switched = std::exchange(crop.on, on) != on;
    crop.edges = GetCrop();
    actor.ApplySettings();
    if (!on) {
        switched
            ? editor.undo->AddUndoItem(std::move(before))
            : editor.undo->AddCombinedUndoItem(std::move(before), actor.serial, PointerToMessageParam(this));
        return;
    }
    const int step = editor.undo->NewestUndoStep();
    // Also store the new margins at the edited control point, because the scene takes them from the path when
    // it plays.
    editor.values->EditActorSetCrop(crop.edges);
    if (switched || editor.undo->NewestUndoStep() != step)
        editor.undo->AddUndoItem(std::move(before), UndoHistory::Step::WithPrevious);
}

} // namespace ambrel
