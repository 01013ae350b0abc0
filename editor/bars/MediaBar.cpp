#include "editor/bars/MediaBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/scene/undo/UndoItems.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/host/Format.h"
#include "engine/path/StepPath.h"

#include <utility>

namespace ambrel {

namespace {

constexpr double UpperRow = 16, LowerRow = 58;
constexpr double LevelX = 498, LevelTextX = 646, ButtonX = 684;

} // namespace

bool MediaBar::Init() {
    namespace icons = picture::ToolbarIconsBank;
    crop_.Create(*this, UpperRow, "Crop Media", [this] { ChangeCrop(crop_); });
    AddCheckBox({.x = 422, .y = UpperRow, .text = "Loop"}, &MediaSettings::loop);

    const auto onFilm = [this](void (MediaBar::*change)(MediaActor&)) {
        return [this, change] {
            auto* actor = CurrentActor<MediaActor>();
            if (actor && actor->GetMediaObject()) (this->*change)(*actor);
        };
    };
    const auto setVolume = [this] {
        editor_.values->EditActorSetVolume(volume_->GetValue() / FullVolume);
        ShowVolumeAndRate();
    };
    const auto setRate = [this] {
        editor_.values->EditActorSetRate(rate_->GetValue() / 100);
        ShowVolumeAndRate();
    };
    AddCaption(LevelX, UpperRow, "Volume");
    volume_ = MakeSlider(this, {.x = LevelX, .y = UpperRow});
    controls_.On(volume_, {.changing = setVolume, .changed = setVolume});
    volumeText_ = MakeLabel(this, LevelTextX, UpperRow, "255");
    preview_ = MakePictureButton(
        this, {.x = ButtonX, .y = UpperRow, .picture = icons::PreviewMedia, .toolTip = "Preview the Media"});
    controls_.On(preview_, {.pressed = onFilm(&MediaBar::Preview)});
    AddCaption(LevelX, LowerRow, "Rate");
    rate_ = MakeSlider(this, {.x = LevelX, .y = LowerRow, .maximum = 200, .value = 100});
    controls_.On(rate_, {.changing = setRate, .changed = setRate});
    rateText_ = MakeLabel(this, LevelTextX, LowerRow, "1.00");
    pathTime_ = MakePictureButton(this, {.x = ButtonX,
                                         .y = LowerRow,
                                         .picture = icons::TimeToPath,
                                         .toolTip = "Change the Path Time to the Cut Time"});
    controls_.On(pathTime_, {.pressed = onFilm(&MediaBar::SetPathTimeFromMedia)});

    AddCaption(7, LowerRow, "Position");
    cutIn_ = MakeCaption(this, 80, LowerRow, "Cut In: 0.00");
    cutOut_ = MakeCaption(this, 180, LowerRow, "Cut Out: 1.00");
    duration_ = MakeCaption(this, 290, LowerRow, "Duration: 1.00");
    strip_ = NewObject<CropObject>(this, {tag::X(7), tag::Y(LowerRow), tag::Width(463), tag::Height(22),
                                          CropObject::Minimum(0), CropObject::Maximum(1)});
    controls_.On(strip_, {.changing = onFilm(&MediaBar::ChangePlayedRange),
                          .changed = onFilm(&MediaBar::ApplyTrimmedRange)});
    return strip_ != nullptr;
}

void MediaBar::ShowVolumeAndRate() {
    SetLabelText(*volumeText_, WString(static_cast<int>(volume_->GetValue())));
    SetLabelText(*rateText_, Format("%0.2f", rate_->GetValue() / 100));
}

void MediaBar::ShowPlayedRange(const MediaActor& actor) {
    const auto seconds = MediaObject::MediaTimeToSeconds;
    SetLabelText(*cutIn_, Format("Cut In: %0.2f", seconds(actor.settings.rangeStart)));
    SetLabelText(*cutOut_, Format("Cut Out: %0.2f", seconds(actor.settings.rangeEnd)));
    SetLabelText(*duration_,
                 Format("Duration: %0.2f", seconds(actor.settings.rangeEnd - actor.settings.rangeStart)));
}

void MediaBar::ShowValues() {
    const auto* actor = CurrentActor<MediaActor>();
    const MediaObject* object = actor ? actor->GetMediaObject() : nullptr;
    StopActorPreview(actor);
    if (!object) return;
    const ActorState& look = Current().EditedPointEvent()->states.front();
    SettingsBar::ShowValues();
    crop_.ShowValues(actor->settings.crop, look);
    volume_->SetValue(look.volume * FullVolume);
    rate_->SetValue(look.rate * 100);
    ShowVolumeAndRate();
    ShowPlayedRange(*actor);
    strip_->maximum = static_cast<double>(object->GetDuration());
    strip_->start = actor->settings.rangeStart;
    strip_->end = actor->settings.rangeEnd;
    strip_->position = object->GetPosition();
    strip_->DrawCrop();

    const bool hasPicture = object->GetMediaKind() != MediaObject::Kind::Sound &&
                            object->GetMediaKind() != MediaObject::Kind::Missing;
    crop_.SetEnabled(hasPicture);
}

void MediaBar::ChangePlayedRange(MediaActor& actor) {
    const CropObject::Handle handle = strip_->GetHoveredHandle();
    if (handle != CropObject::Position) {
        if (!lengthBeforeCut_) {
            StoreSettingsForUndo(actor);
            lengthBeforeCut_ = actor.GetPlayedDuration();
        }
        actor.settings.rangeStart = strip_->start;
        actor.settings.rangeEnd = strip_->end;
        actor.ApplySettings();
        UpdateAfterActorChange();
        ShowPlayedRange(actor);
        // The picture at the end is not played any more, so show the one before it.
        constexpr int64_t justBefore = MediaObject::UnitsPerSecond / 100;
        strip_->position = handle == CropObject::End ? strip_->end - justBefore : strip_->start;
    }
    actor.GetMediaObject()->Seek(strip_->position, true);
}

void MediaBar::ApplyTrimmedRange(MediaActor& actor) {
    ChangePlayedRange(actor);
    const std::optional<double> before = std::exchange(lengthBeforeCut_, std::nullopt);
    if (!before) return;
    strip_->position = strip_->start;
    actor.GetMediaObject()->Seek(strip_->position);
    if (!actor.FirstPath()->HasTotalTime(*before)) return;
    editor_.undo->AddUndoItem(std::make_unique<ChangePathUndoItem>(editor_), UndoHistory::Step::WithPrevious);
    const PathChange change(editor_, actor);
    actor.FirstPath()->SetPathTime(actor.GetPlayedDuration());
}

void MediaBar::Preview(MediaActor& actor) {
    if (actor.GetMediaObject()->GetPlayState() == MediaObject::PlayState::Playing)
        actor.AnimStop();
    else
        PlayActorPreview(actor);
}

void MediaBar::SetPathTimeFromMedia(MediaActor& actor) {
    if (actor.GetMediaObject()->GetDuration() == 0) return;
    editor_.undo->StorePathBeforeChange();
    const PathChange change(editor_, actor);
    actor.FirstPath()->SetPathTime(
        MediaObject::MediaTimeToSeconds(actor.settings.rangeEnd - actor.settings.rangeStart));
}

} // namespace ambrel
