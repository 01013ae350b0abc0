#include "engine/actors/MediaActor.h"

#include "engine/actors/Placeholder.h"
#include "engine/commands/data/CommandKinds.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

/// The picture that the editor shows for a sound. Players do not set it.
ImageSource soundIcon;

/// Converts a time in milliseconds, as older files contain it. Returns 0 if the time is invalid.
int64_t FromMilliseconds(int64_t time) {
    constexpr int64_t millisecond = MediaObject::UnitsPerSecond / 1000;
    return time < 0 || time > INT64_MAX / millisecond ? 0 : time * millisecond;
}

} // namespace

void MediaActor::SetSoundIcon(const ImageSource& icon) {
    soundIcon = icon;
}
const ImageSource& MediaActor::SoundIcon() {
    return soundIcon;
}

std::unique_ptr<Actor> MediaActor::Clone() const {
    std::unique_ptr<MediaActor> copy(new MediaActor(*this));
    copy->CopyObjectsFrom(*this);
    return copy;
}

void MediaActor::Create(const WString& fileName) {
    fileName_ = fileName;
    length_.Clear();
    // Play the new file from its start to its end.
    settings.rangeStart = settings.rangeEnd = 0;
}

bool MediaActor::IsMediaFile(const WString& fileName) {
    return IsInFileGroup(fileName, filegroup::Media);
}

MediaObject* MediaActor::GetMediaObject() const {
    return static_cast<MediaObject*>(FirstObject());
}

bool MediaActor::HasPicture() const {
    return FirstObject() && GetMediaObject()->HasPicture();
}

// True if the film is played to the end of its file, and not only to an earlier time that the author has
// chosen.
bool MediaActor::PlaysToItsEnd() const {
    return FirstObject() && settings.rangeEnd == GetMediaObject()->GetDuration();
}

double MediaActor::GetPlayedDuration() const {
    return FirstObject()
               ? ChosenPartDuration(MediaObject::MediaTimeToSeconds(GetMediaObject()->GetDuration()))
               : 0;
}

double MediaActor::ChosenPartDuration(double fileLength) const {
    const double end =
        settings.rangeEnd > 0 ? MediaObject::MediaTimeToSeconds(settings.rangeEnd) : fileLength;
    const double start = MediaObject::MediaTimeToSeconds(settings.rangeStart);
    return std::max(0.0, std::min(end, fileLength) - (start < fileLength ? start : 0));
}

void MediaActor::AdaptPathToFileLength(StepPath* path) {
    length_.Update(MediaObject::MediaTimeToSeconds(GetMediaObject()->GetDuration()), path,
                   [this](double seconds) { return ChosenPartDuration(seconds); });
}

GObject* MediaActor::MakeActorStepGObject(VisionStep& step) {
    AnimStop();
    auto object = NewObject<MediaObject>(
        Host().View(), {tag::X(300), tag::Y(200), tag::Z(depth::Actors), MediaObject::FileName(fileName_),
                        MediaObject::Background(soundIcon), tag::Text(fileName_), tag::Dead(noMessaging)});
    if (!object) return nullptr;
    AddObjectAtCanvasCentre(step, std::move(object), Host());
    AdaptPathToFile();
    AdaptPathToFileLength(step.GetPath());
    ApplySettings();
    // The new object shows the start of the file. Replace it by the start of the part that is played.
    GetMediaObject()->ShowFirstPicture();
    return step.GetObject();
}

void MediaActor::ApplyCuts() {
    MediaObject& object = *GetMediaObject();
    // If the file is missing, its length is 0. The cuts must stay until it is back.
    if (const int64_t length = object.GetDuration(); length > 0) {
        if (settings.rangeStart >= length) settings.rangeStart = 0;
        if (settings.rangeEnd == 0 || settings.rangeEnd > length) settings.rangeEnd = length;
    }
    object.SetPlayRange(settings.rangeStart, settings.rangeEnd);
}

void MediaActor::ApplySettings() {
    MediaObject* object = GetMediaObject();
    if (!object) return;
    ApplyCuts();
    object->SetLoop(settings.loop);
    object->SetCrop(settings.crop.on, settings.crop.edges);
}

bool MediaActor::HasFadeOutCommand() const {
    const auto isFadeOut = [this](const Command& command) {
        using enum CommandField;
        return command.Is(command::Effect) && command.Text(ActorName) == Name() &&
               command.Number(Operation) == 0 &&
               IsInvisibleAfterFades(static_cast<int>(command.Number(Loops)),
                                     command.Number(FadeFlags) & FADE_REVERSED);
    };
    const StepPath* path = FirstPath();
    for (int i = 1; path && path->HasPoint(i); ++i) {
        const PointEvent* event = path->GetPointEvent(i);
        if (event && std::ranges::any_of(event->program, isFadeOut)) return true;
    }
    const Program* birth = Programs().FindProgram(event::Birth);
    return birth && std::ranges::any_of(*birth, isFadeOut);
}

void MediaActor::Begin() {
    ApplySettings();
    // Tolerance in seconds. If the durations of the path and the film differ by less, they count as equal,
    // because authors often round the duration of the path.
    constexpr double rounding = 0.1;
    endsWithPath_ = settings.loop && FirstPath() &&
                    (endsScene || persistence == Persistence::UntilPathEnds || HasFadeOutCommand()) &&
                    std::abs(TimeCutByPath()) < rounding;
    GetMediaObject()->StopAtLastFrame(endsWithPath_);
    // If the scene does not play in real time, e.g. while a movie is recorded, the film must not play by
    // itself. Set this before Play(). Otherwise, its sound would be audible for a moment.
    GetMediaObject()->SetManualStepping(Host().Mode().SetsFramesBySceneTime());
    GetMediaObject()->Play(true);
}

void MediaActor::PauseOrContinue(bool held) {
    if (HasEnded()) return;
    held ? GetMediaObject()->Pause() : GetMediaObject()->Resume();
}

void MediaActor::Stop() {
    if (!FirstObject()) return;
    GetMediaObject()->Stop();
    GetMediaObject()->StopAtLastFrame(false);
}

bool MediaActor::HasEnded() const {
    return !FirstObject() || GetMediaObject()->GetPlayState() == MediaObject::PlayState::Stopped;
}

double MediaActor::TimeCutByPath() const {
    return MediaObject::MediaTimeToSeconds(settings.rangeEnd - settings.rangeStart) -
           FirstPath()->Curve().GetTotalLength() * pathRate_ * rateFactor_;
}

double MediaActor::TimeToMediaEnd() const {
    if (settings.loop || !IsPlayingUnpaused()) return Actor::TimeToMediaEnd();
    const double left = MediaObject::MediaTimeToSeconds(settings.rangeEnd - GetMediaObject()->GetPosition());
    return std::min(left, TimeCutByPath()) / (pathRate_ * rateFactor_);
}

void MediaActor::Show() {
    if (HasPicture()) Actor::Show();
}

void MediaActor::Hide() {
    if (HasPicture()) Actor::Hide();
}

void MediaActor::UpdateVisibility(bool playing) {
    // If there is no picture, the object shows an icon (for music) or a message (for a missing film) to the
    // author. Hide it while the presentation plays.
    HasPicture() ? Actor::UpdateVisibility(playing) : ShowStepObjects(!playing);
}

void MediaActor::PrepareObjectsForDisplay() {
    if (FirstObject()) GetMediaObject()->SetManualStepping(Host().Mode().SetsFramesBySceneTime());
}

// Called before the film is loaded. If the film is played to its end, stores 0 as the end time. This means
// the end of the file, even if the file has become longer.
void MediaActor::PrepareFileLoading() {
    if (PlaysToItsEnd() && GetMediaObject()->TestFlags(FLAG_PURGED)) settings.rangeEnd = 0;
}

bool MediaActor::AdaptPathToFile() {
    const Bitmap* frame = HasPicture() ? GetMediaObject()->GetFrame() : nullptr;
    return frame &&
           fileShape.AdaptPathToSize(FirstPath(), {frame->GetWidth(), frame->GetHeight()}, settings.crop.on);
}

bool MediaActor::SetNonGFXPurgeState(bool purge) {
    if (purge || !FirstObject()) return true;
    AdaptPathToFile();
    AdaptPathToFileLength(FirstPath());
    ApplyCuts();
    return true;
}

std::function<void()> MediaActor::SaveForRestore() {
    return [this] {
        volumeFactor_ = rateFactor_ = 1;
        if (FirstObject()) GetMediaObject()->SetManualStepping(false);
    };
}

void MediaActor::ApplyState(const ActorState& state) {
    MediaObject* object = GetMediaObject();
    if (!object) return;
    if (settings.crop.on) object->SetCrop(true, state.crop);
    pathVolume_ = state.volume;
    pathRate_ = state.rate;
    ApplyVolumeAndRate();
}

void MediaActor::ApplyVolumeAndRate() {
    MediaObject* object = GetMediaObject();
    if (!object) return;
    object->SetRate(pathRate_ * rateFactor_);
    if (!Host().Mode().SetsFramesBySceneTime()) object->SetVolume(pathVolume_ * volumeFactor_);
}

// If the film is as long as the path, starts it again together with the path.
void MediaActor::OnPathRestarted() {
    if (endsWithPath_ && IsPlayingUnpaused()) GetMediaObject()->Play(true);
}

void MediaActor::AdvanceMedia(double seconds, bool show) {
    if (!FirstObject()) return;
    if (endsWithPath_ && pathEnded && !IsFadingOut() && !IsHidden()) {
        endsWithPath_ = false;
        GetMediaObject()->StopAtLastFrame(false);
    }
    GetMediaObject()->Step(seconds);
    if (show) GetMediaObject()->ShowSteppedFrame();
}

bool MediaActor::Talk(ABFunction& call, WString& value) {
    MediaObject* object = GetMediaObject();
    const WString& method = call.Method();
    // Older scripts may call these functions. They have no result.
    if (method == u"getRate" || method == u"getVol" || method == u"getPos") return true;
    if (method != u"setRate" && method != u"setVol" && method != u"setPos") return Actor::Talk(call, value);

    WString argument;
    if (!call.ParseArgument(argument) || !object) return true;
    constexpr int64_t hundredth = MediaObject::UnitsPerSecond / 100;
    constexpr int fullVolume = 255, fullRate = 100;
    const int number = argument.ToInt();
    if (method == u"setRate") rateFactor_ = 1 + std::clamp(number, -fullRate, fullRate) / double{fullRate};
    if (method == u"setVol") volumeFactor_ = std::clamp(number, 0, fullVolume) / double{fullVolume};
    if (method == u"setPos") object->Seek(number * hundredth);
    ApplyVolumeAndRate();
    return true;
}

void MediaActor::SaveBitmap(const WString& fileName) {
    if (HasPicture()) GetMediaObject()->UpdateFrame();
    WritePicture(HasPicture() ? GetMediaObject()->GetFrame() : nullptr, fileName);
}

uint32_t MediaActor::GetStateMask() const {
    return FirstObject() && !HasPicture() ? uint32_t{property::Position} : Actor::GetStateMask();
}

WString MediaActor::GetKindName() const {
    return fileName_.IsEmpty() ? "Media" : TitleOfFile(fileName_);
}

WString MediaActor::GetReportText() const {
    const WString type = MediaFileTypeName(fileName_);
    WString report = "Filename : " + fileName_ + "\n";
    const MediaObject* object = GetMediaObject();
    if (!object) return report << "Media Type : " << type << "\n";
    report << "Media Type : " << (HasPicture() ? "Audio/Visual :" : "Audio : ") << type << "\n";
    report << "Codec : " << object->GetCodecText() << "\n";
    report << "FrameRate : " << object->GetFrameRate() << "\n";
    report << "Asynchronous : False\n";
    return report << "Can Seek : " << (object->CanSeek() ? "True" : "False") << "\n";
}

size_t MediaActor::CalcMemUsage(bool withObjects) const {
    return Actor::CalcMemUsage(withObjects) + fileName_.Length() * 2 + 112;
}

void MediaActor::WriteToFile(VeltroFile& file) {
    Actor::WriteToFile(file);
    const auto& published = file.context.storedNames;
    const auto found = published.find(ActorFile{.name = fileName_, .folder = {}, .isFilm = true}.Key());
    file.WriteString(found == published.end() ? file.context.RelativeToFolder(fileName_) : found->second);
    file.Write<uint8_t>(settings.crop.on);
    file.Write(settings.rangeStart);
    file.Write(PlaysToItsEnd() ? int64_t{0} : settings.rangeEnd);
    file.Write<uint8_t>(settings.loop);
    file.Write(spareValue_);
    file.Write(spareByte_);
}

void MediaActor::WriteAdditionalData(VeltroFile& file) const {
    length_.Write(file);
}

void MediaActor::ReadAdditionalChunk(uint32_t chunkId, VeltroFile& contents) {
    length_.Read(chunkId, contents);
}

void MediaActor::ReadFromFile(VeltroFile& file) {
    Actor::ReadFromFile(file);
    fileName_ = file.ReadString();
    if (!file.context.IsVersionAtLeast(1.9f)) return;
    file.Read(settings.crop.on);
    file.Read(settings.rangeStart);
    file.Read(settings.rangeEnd);
    if (!file.context.IsVersionAtLeast(2.07f)) {
        settings.rangeStart = FromMilliseconds(settings.rangeStart);
        settings.rangeEnd = FromMilliseconds(settings.rangeEnd);
    }
    file.Read(settings.loop);
    file.Read(spareValue_);
    if (file.context.IsVersionAtLeast(2.14f)) file.Read(spareByte_);
}

bool IsOnlyHeard(const Actor& actor) {
    const auto* media = dynamic_cast<const MediaActor*>(&actor);
    return actor.TypeCode() == ActorTypeCode::Sound || (media && !media->HasPicture());
}

} // namespace ambrel
