#include "editor/bars/CropGadgets.h"

#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/SettingsUndoItem.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/path/ActorState.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {
constexpr double Step = 0.01;
}

void CropGadgets::Create(GObject* bar, double y, const char* text) {
    on_ = MakeCheckBox(bar, {.x = 7, .y = y, .text = text});
    constexpr const char* captions[] = {"Left Crop", "Top Crop", "Right Crop", "Bottom Crop"};
    double x = 110;
    for (size_t i = 0; i < margins_.size(); ++i, x += 76) {
        margins_[i].spin =
            MakeSpin(bar, {.x = x, .y = y, .width = 60, .maximum = 0.99, .step = Step, .decimals = 2});
        margins_[i].caption = MakeCaption(bar, x, y, captions[i]);
    }
}

void CropGadgets::SetEnabled(bool enabled) {
    ambrel::SetEnabled(*on_, enabled);
    for (Margin& margin : margins_) ambrel::SetEnabled(*margin.spin, enabled);
}

void CropGadgets::Fill(const ImageActor& actor, const ActorState& look) {
    Show(actor.cropOn, actor.cropOn ? look.crop : actor.crop);
}

void CropGadgets::Fill(const MediaActor& actor, const ActorState& look) {
    Show(actor.cropOn, actor.cropOn ? look.crop : actor.crop);
}

void CropGadgets::Show(bool on, const Rect& crop) {
    on_->SetCheckState(on);
    const double values[] = {crop.x, crop.y, 1 - crop.width, 1 - crop.height};
    for (size_t i = 0; i < margins_.size(); ++i) margins_[i].spin->SetValue(values[i], 0, false);
}

Rect CropGadgets::GetCrop() const {
    const auto value = [this](Side side) { return margins_[side].spin->GetValue(); };
    return {value(Left), value(Top), 1 - value(Right), 1 - value(Bottom)};
}

bool CropGadgets::Take(const GObject* sender, int message) {
    if (message == MSG_RELEASED) return sender == on_.get();
    if (message != MSG_VALUECHANGED) return false;
    const auto changed =
        std::ranges::find_if(margins_, [sender](const Margin& one) { return one.spin.get() == sender; });
    if (changed == margins_.end()) return false;
    SpinObject& other = *margins_[(changed - margins_.begin() + 2) % 4].spin;
    const double most = 1 - changed->spin->GetValue() - Step;
    if (other.GetValue() > most) other.SetValue(most, 0, false);
    return true;
}

void CropGadgets::Change(Editor& editor, ImageActor& actor) const {
    Change(editor, actor, &ImageActor::ApplyFilters);
}

void CropGadgets::Change(Editor& editor, MediaActor& actor) const {
    Change(editor, actor, &MediaActor::ApplyPlaySettings);
}

template <class Kind>
void CropGadgets::Change(Editor& editor, Kind& actor, void (Kind::*apply)()) const {
    auto before = std::make_unique<SettingsUndoItem>(editor, actor);
    const bool on = on_->GetCheckState();
    const bool switched = std::exchange(actor.cropOn, on) != on;
    actor.crop = GetCrop();
    (actor.*apply)();
    // Playing takes the crop from the points of the path.
    if (on) editor.values->EditActorSetCrop(actor.crop);
    if (switched)
        editor.undo->AddUndoItem(std::move(before),
                                 on ? UndoHistory::Step::WithPrevious : UndoHistory::Step::OfItsOwn);
    else if (!on)
        editor.undo->AddRunningItem(std::move(before), actor.serial, ToParam(this));
}

} // namespace ambrel
