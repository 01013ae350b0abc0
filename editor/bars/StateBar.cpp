#include "editor/bars/StateBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "engine/actors/Actor.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/graphic/ImageObject.h"

namespace ambrel {

namespace {

constexpr double UpperRow = 4, LowerRow = 26;

/// Value of a slider at its right end, which means fully opaque. Actors store 0 instead of this value.
constexpr double Opaque = 256;

double AlphaOnSlider(int alpha) {
    return alpha == 0 ? Opaque : alpha;
}
int AlphaOfSlider(double value) {
    return value < Opaque ? static_cast<int>(value) : 0;
}

uint32_t ToRgb(const Colour& colour) {
    return colour.Red() << 16 | colour.Green() << 8 | colour.Blue();
}
Colour FromRgb(uint32_t rgb) {
    return Colour(rgb >> 16 & 0xFF, rgb >> 8 & 0xFF, rgb & 0xFF);
}

void SetFlag(ActorState& look, uint32_t flag, bool set) {
    look.flags = set ? look.flags | flag : look.flags & ~flag;
}

/// Flag for a control point: the author has set the transparency of the shadow there. Otherwise, the shadow
/// has the same transparency as the actor.
constexpr uint32_t OwnShadowAlpha = 0x1;

} // namespace

bool StateBar::Init() {
    namespace icons = picture::ToolbarIconsBank;
    const auto slider = [this](double x, const char* toolTip, void (StateBar::*move)()) {
        auto made = MakeSlider(this, {.x = x,
                                      .y = LowerRow,
                                      .width = 64,
                                      .minimum = 1,
                                      .maximum = Opaque,
                                      .value = Opaque,
                                      .toolTip = toolTip});
        const auto moved = [this, move] { (this->*move)(); };
        controls_.On(made, {.changing = moved, .changed = moved});
        return made;
    };
    const auto colour = [this](double x, const char* toolTip, uint32_t property,
                               uint32_t ActorState::*member) {
        auto made = MakeColourButton(this, x, UpperRow, 64, toolTip);
        controls_.On(made, {.changing = [this, property, member, button = made.get()] {
                         editor_.values->ChangeAppearance(
                             property, [&](ActorState& look) { look.*member = ToRgb(button->GetColour()); });
                     }});
        return made;
    };
    transparent_ = AddCheckBox({.x = 88, .y = UpperRow}, [this](bool on) { SetTransparent(on); });
    AddLabel(7, UpperRow, "Transparent", transparent_);
    keyColour_ = colour(116, "Transparent Color", property::KeyColour, &ActorState::keyColour);
    AddButton({.x = 184,
               .y = UpperRow,
               .picture = icons::DefaultColour,
               .toolTip = "Set this color as the default"},
              [this] { defaultKeyColour_ = ToRgb(keyColour_->GetColour()); });
    AddLabel(7, LowerRow, "Transparency");
    alpha_ = slider(116, "Transparency: invisible at the left, solid at the right", &StateBar::ApplyAlpha);

    shadow_ = AddCheckBox({.x = 299, .y = UpperRow}, [this](bool on) { SetShadow(on); });
    AddLabel(218, UpperRow, "Shadow", shadow_);
    shadowColour_ = colour(327, "Shadow Color", property::ShadowColour, &ActorState::shadowColour);
    AddLabel(218, LowerRow, "Transparency");
    shadowAlpha_ = slider(327, "Shadow Transparency: invisible at the left, solid at the right",
                          &StateBar::ApplyShadowAlpha);

    const auto offset = [this](double y, const char* label, const char* toolTip, double Vector3::*axis) {
        SpinObject* made =
            AddSpin({.x = 418, .y = y, .width = 60, .minimum = -2048, .maximum = 2048, .toolTip = toolTip},
                    [this, axis](const SpinObject& spin) {
                        editor_.values->ChangeAppearance(property::ShadowOffset, [&](ActorState& look) {
                            look.shadowOffset.*axis = spin.GetValue();
                        });
                    });
        AddLabel(402, y, label, made);
        return made;
    };
    shadowX_ = offset(UpperRow, "X:", "Shadow X Offset", &Vector3::x);
    shadowY_ = offset(LowerRow, "Y:", "Shadow Y Offset", &Vector3::y);

    const auto button = [this](int column, double y, const PictureCell& picture, const char* toolTip,
                               void (StateBar::*press)()) {
        return AddButton({.x = 600 + 21.0 * column, .y = y, .picture = picture, .toolTip = toolTip},
                         [this, press] { (this->*press)(); });
    };
    AddLabel(496, UpperRow, "Embellishments");
    button(0, UpperRow, icons::CopyEmbellishments, "Copy Embellishments", &StateBar::CopyEmbellishments);
    pasteLook_ = button(1, UpperRow, icons::PasteEmbellishments, "Paste Embellishments",
                        &StateBar::PasteEmbellishments);
    AddLabel(496, LowerRow, "Tweens");
    button(0, LowerRow, icons::CopyTweenLocks, "Copy Tween Locks", &StateBar::CopyTweenLocks);
    button(1, LowerRow, icons::EditTweenLocks, "Edit Tween Locks", &StateBar::EditTweenLocks);
    pasteLocks_ =
        button(2, LowerRow, icons::PasteTweenLocks, "Paste Tween Locks", &StateBar::PasteTweenLocks);
    keyColour_->SetColour(FromRgb(defaultKeyColour_));
    return true;
}

void StateBar::ShowValues() {
    const PointEvent* point = Current().EditedPointEvent();
    if (!IsVisible() || !point) return;
    const ActorState& look = point->states.front();
    const bool hasShadow = look.flags & ActorState::DropShadow;
    transparent_->SetCheckState((look.flags & ActorState::Transparent) != 0);
    keyColour_->SetColour(FromRgb(look.keyColour));
    shownAlpha_ = AlphaOnSlider(look.alpha);
    alpha_->SetValue(shownAlpha_);
    shadow_->SetCheckState(hasShadow);
    shadowColour_->SetColour(FromRgb(look.shadowColour));
    shadowAlpha_->SetValue(AlphaOnSlider(look.shadowAlpha));
    shadowX_->ShowUnlimitedValue(look.shadowOffset.x);
    shadowY_->ShowUnlimitedValue(look.shadowOffset.y);
    shadowX_->SetEnabled(hasShadow);
    shadowY_->SetEnabled(hasShadow);
    pasteLook_->SetEnabled(copiedProperties_ != 0);
    pasteLocks_->SetEnabled(copiedLocks_.has_value());
}

void StateBar::SetTransparent(bool on) {
    editor_.values->ChangeAppearance(property::Transparency, [&](ActorState& look) {
        SetFlag(look, ActorState::Transparent, on);
        if (on) look.keyColour = ToRgb(keyColour_->GetColour());
    });
}

std::optional<Colour> StateBar::PictureColourAtMouse(const GObject& button) const {
    const GObject* object = Current().Object();
    if (&button != keyColour_.get() || !object) return {};
    const Vector3 point = object->GlobalToLocal(mouse.x, mouse.y);
    const double x = point.x / object->GetWidth(), y = point.y / object->GetHeight();
    if (!(x >= 0 && x < 1 && y >= 0 && y < 1)) return {};
    if (const auto* image = dynamic_cast<const ImageObject*>(object)) return image->GetColourInFile(x, y);
    Rect area;
    const Bitmap* picture = object->GetShownPicture(area);
    if (!picture) return {};
    std::vector<uint32_t> row(picture->GetWidth());
    picture->ReadRow(static_cast<int>(area.y + y * area.height), row.data());
    return Colour::FromArgb(0xFF000000 | row[static_cast<size_t>(area.x + x * area.width)]);
}

void StateBar::SetShadow(bool on) {
    editor_.values->ChangeAppearance(property::Shadow, [&](ActorState& look) {
        SetFlag(look, ActorState::DropShadow, on);
        if (on) look.shadowColour = ToRgb(shadowColour_->GetColour());
    });
    shadowX_->SetEnabled(on);
    shadowY_->SetEnabled(on);
}

void StateBar::ApplyAlpha() {
    const bool mayFollow =
        std::ranges::any_of(editor_.selection->editActors, [](const EditActorInfo& record) {
            const PointEvent* point = record.EditedPointEvent();
            return point && !(point->editorFlags & OwnShadowAlpha);
        });
    const bool follows = mayFollow && NearlyEqual(shadowAlpha_->GetValue(), shownAlpha_);
    shownAlpha_ = alpha_->GetValue();
    if (follows) shadowAlpha_->SetValue(shownAlpha_);
    const int alpha = AlphaOfSlider(shownAlpha_);
    editor_.values->ChangeAppearance(property::Alpha | (follows ? uint32_t{property::ShadowAlpha} : 0),
                                     [&](ActorState& look) {
                                         look.alpha = alpha;
                                         if (follows) look.shadowAlpha = alpha;
                                     });
}

void StateBar::ApplyShadowAlpha() {
    for (const EditActorInfo& record : editor_.selection->editActors) {
        if (PointEvent* point = record.EditedPointEvent()) point->editorFlags |= OwnShadowAlpha;
    }
    editor_.values->EditActorSetAlpha(AlphaOfSlider(shadowAlpha_->GetValue()), true);
}

} // namespace ambrel
