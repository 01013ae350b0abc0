#include "engine/actors/SFXActor.h"

#include "engine/actors/MediaActor.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/CallTrace.h"
#include "engine/path/VisionStep.h"
#include "platform/media/WaveFile.h"

#include <utility>

namespace ambrel {

SFXActor::SFXActor(SceneHost& host) : AnimatedActor(ActorTypeCode::Sound, host) {}

std::unique_ptr<Actor> SFXActor::Clone() const {
    std::unique_ptr<SFXActor> copy(new SFXActor(*this));
    copy->CopyObjectsFrom(*this);
    return copy;
}

bool SFXActor::IsSoundFile(const WString& fileName) {
    return IsWaveExtension(fileName);
}

void SFXActor::FindMovedFiles() {
    Actor::FindMovedFiles();
    platform::PreloadWaveDecoder(NativePath(fileName_));
}

GObject* SFXActor::MakeActorStepGObject(VisionStep& step) {
    AnimStop();
    const WString problem = LoadSound();
    GObject* object =
        problem.IsEmpty() ? MakeIcon(step) : MakePlaceholder(*this, step, "|O10101001|CFFFFFF" + problem);
    StepPath* path = step.GetPath();
    if (sample_) length_.Update(sample_->Length(), path, PathTimeForSound);
    if (!path || !object) return object;
    // The size that is stored in the presentation file. If the sound could not be played when the
    // presentation was saved, this is the size of the error message that was shown instead of the icon. The
    // size of the icon then replaces it.
    const Vector3 kept = path->GetSize(1);
    const bool isOfLabel =
        problem.IsEmpty() && kept.x * object->GetHeight() > 2 * kept.y * object->GetWidth();
    if (std::exchange(isNewFile_, false) || isOfLabel)
        path->SetSizeRange(0, path->GetLastPointIndex(),
                           {object->GetWidth(), object->GetHeight(), path->GetSize(0).z});
    return object;
}

GObject* SFXActor::MakeIcon(VisionStep& step) {
    const ImageSource& source = MediaActor::SoundIcon();
    auto icon = std::make_shared<Bitmap>();
    if (!source.bank ||
        !icon->Create({.bank = source.bank, .bankRow = source.row, .bankColumn = source.column}))
        return MakePlaceholder(*this, step, "Sound Actor");
    MakeControlBackgroundTransparent(*icon);
    auto object = NewObject<ImageObject>(
        Host().View(), {tag::Width(icon->GetWidth()), tag::Height(icon->GetHeight()), tag::Z(depth::Actors),
                        tag::Text("Sound Actor"), ImageObject::Picture(icon), tag::Dead(noMessaging)});
    return object ? AddObjectAtCanvasCentre(step, std::move(object), Host()) : nullptr;
}

/// Loads the actor's sound. If this fails, returns an error message for the author. Otherwise, returns an
/// empty text.
WString SFXActor::LoadSound() {
    const CallTrace trace("SFXActor::LoadSound()", this);
    if (fileName_ == TemplateName) {
        sample_ = nullptr;
        return "Template SFX Actor\nRight Click on a Control Point\nAnd Select 'Change Sound'";
    }
    sample_ = Sample::CacheSample(fileName_);
    if (!sample_) return "Missing SFX Actor\n" + FileNameAsMarkup(fileName_);
    return IsSoundDisabled() ? "SFX Actor\nSound is currently disabled" : "";
}

void SFXActor::AnimPlay() {
    AnimStop();
    AnimatedActor::AnimPlay();
}

void SFXActor::Begin() {
    stepped_ = 0;
    // Set the position of the listener, which determines from which side the sound is heard. This is normally
    // done while a scene plays, but the editor can also play a single sound.
    UpdateSoundListener({Host().CanvasWidth() / 2, Host().CanvasHeight() / 2, 100});
    MoveSoundToObject();
    if (sample_ && !Host().Mode().SetsFramesBySceneTime()) channel_.Play(*sample_, settings.loop, true);
}

bool SFXActor::HasEnded() const {
    if (!Host().Mode().SetsFramesBySceneTime()) return !channel_.IsPlaying();
    return !sample_ || (!settings.loop && stepped_ >= sample_->Length());
}

double SFXActor::TimeToMediaEnd() const {
    return settings.loop || !IsPlayingUnpaused() ? Actor::TimeToMediaEnd() : GetSoundLength() - stepped_;
}

double SFXActor::GetSoundLength() const {
    return sample_ ? sample_->Length() : 1.0;
}

void SFXActor::ApplyState(const ActorState& state) {
    SetVolume(state.volume);
}

void SFXActor::UpdateVisibility(bool playing) {
    ShowStepObjects(!playing);
}

void SFXActor::ResizeCurrent(const Rect& place) {
    Actor::ResizeCurrent(place);
    MoveSoundToObject();
}

void SFXActor::MoveSoundToObject() {
    const GObject* object = FirstObject();
    if (!object) return;
    channel_.SetPosition({object->GetX() + object->GetWidth() / 2, object->GetY() + object->GetHeight() / 2,
                          IsUnset(object->GetZ()) ? 0 : object->GetZ()});
}

bool SFXActor::SetNonGFXPurgeState(bool purge) {
    sample_ = purge || fileName_ == TemplateName ? nullptr : Sample::CacheSample(fileName_);
    if (sample_) length_.Update(sample_->Length(), FirstPath(), PathTimeForSound);
    return purge || sample_;
}

WString SFXActor::GetKindName() const {
    return fileName_.IsEmpty() ? "SFX" : TitleOfFile(fileName_);
}

size_t SFXActor::CalcMemUsage(bool withObjects) const {
    return Actor::CalcMemUsage(withObjects) + fileName_.Length() * 2 + 64;
}

void SFXActor::WriteToFile(VeltroFile& file) {
    Actor::WriteToFile(file);
    file.WriteString(file.context.FileNameToStore(fileName_));
    file.Write<uint8_t>(settings.loop);
}

void SFXActor::ReadFromFile(VeltroFile& file) {
    Actor::ReadFromFile(file);
    fileName_ = file.ReadString();
    if (file.context.IsVersionAtLeast(1.91f)) file.Read(settings.loop);
}

} // namespace ambrel
