#include "engine/gui/graphic/MediaObject.h"

#include "engine/display/Bank.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace ambrel {

namespace {

// Time in milliseconds between two checks whether the film has a new frame or has ended.
constexpr int checkPeriod = 16;
constexpr double placeholderSize = 100;
// Tolerance in seconds when times are compared. Half of the smallest time step in a scene.
constexpr double stepRounding = 0.0005;

constexpr const char* quickTimeExtensions[] = {"mov",  "qt",  "fli",  "qvr", "swf", "swt",  "tif",
                                               "tiff", "fpx", "qtif", "qif", "qti", "pict", "mpeg"};

bool IsQuickTimeFile(const WString& name) {
    return std::any_of(std::begin(quickTimeExtensions), std::end(quickTimeExtensions),
                       [&name](const char* extension) { return name.HasExtension(extension); });
}

int64_t ToUnits(double seconds) {
    return std::llround(seconds * MediaObject::UnitsPerSecond);
}

} // namespace

MediaObject::~MediaObject() {
    Uninitialise();
}

void MediaObject::ParseTag(const TagItem& item) {
    switch (item.id) {
    case FileName.id: fileName_ = FileName.Of(item); break;
    case Background.id: background_ = Background.Of(item); break;
    case Progress.id: progress_ = Progress.Of(item); break;
    case CropArea.id: crop_ = CropArea.Of(item); break;
    case Cropped.id: cropped_ = Cropped.Of(item); break;
    default: break;
    }
}

bool MediaObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, tags, style::Plain, ObjectType::Media);
    OpenFilmOrPlaceholder();
    const auto size = [](double own, double natural) { return IsUnset(own) ? natural : COORD_UNSET; };
    const double width = frame_ ? frame_->GetWidth() : placeholderSize;
    const double height = frame_ ? frame_->GetHeight() : placeholderSize;
    GObject::Resize(Rect(COORD_UNSET, COORD_UNSET, size(GetWidth(), width), size(GetHeight(), height)));
    if (!FinishCreation()) return false;
    if (IsShowingPlaceholder()) DrawPlaceholder();
    GetOrCreateTimer().Start(checkPeriod, TimerHook::OncePerPass);
    return true;
}

void MediaObject::OpenFilmOrPlaceholder() {
    const CallTrace trace("MediaObject::SetupMedia()", this);
    if (fileName_ == TemplateName) {
        kind_ = Kind::Template;
        return;
    }
    if (!OpenMediaFile()) {
        kind_ = Kind::Missing;
        return;
    }
    const platform::MediaInfo& info = clip_->Info();
    duration_ = rangeEnd_ = ToUnits(info.duration);
    canSeek_ = info.canSeek;
    info.hasPicture ? ShowFirstPicture() : ShowBackgroundPicture();
}

void MediaObject::ShowFirstPicture() {
    if (!clip_ || !HasPicture()) return;
    steppedTime_ = MediaTimeToSeconds(rangeStart_);
    if (const platform::MediaFrame* first = clip_->FrameAt(MediaTimeToSeconds(rangeStart_)))
        CopyFilmFrame(*first);
}

bool MediaObject::OpenMediaFile() {
    const CallTrace trace("MediaObject::OpenClip()", this);
    std::string reason = IsAccessDenied(fileName_) ? "You may not read the file." : "The file is missing.";
    clip_ = FileExists(fileName_) ? platform::MediaClip::Open(NativePath(fileName_), reason) : nullptr;
    if (!clip_) {
        missing_ = WString::FromUtf8(reason);
        LogPrintfLn("The film %s cannot be played: %s", PathOrNameForDisplay(fileName_), missing_);
        errorMessage.Set(u"Error Creating Media Object", missing_.Text(), u"", fileName_.Text());
        return false;
    }
    const bool hasPicture = clip_->Info().hasPicture;
    kind_ = !hasPicture ? Kind::Sound : IsQuickTimeFile(fileName_) ? Kind::QuickTimeFilm : Kind::Film;
    ApplyPlaybackRange();
    ApplyVolume();
    clip_->SetRate(rate_);
    return true;
}

void MediaObject::ShowBackgroundPicture() {
    if (!background_.bank && background_.fileName.IsEmpty()) return;
    frame_ = std::make_unique<Bitmap>();
    const bool made =
        background_.bank
            ? frame_->Create(
                  {.bank = background_.bank, .bankRow = background_.row, .bankColumn = background_.column})
            : frame_->Create({.fileName = background_.fileName});
    if (made) {
        if (background_.bank) MakeControlBackgroundTransparent(*frame_);
        return;
    }
    LogPrintfLn("The background %s of a sound cannot be read.", PathOrNameForDisplay(background_.fileName));
    frame_.reset();
}

bool MediaObject::AreFilmsSwitchedOff() const {
    return mediaSwitches.noFilms && HasPicture();
}

void MediaObject::DrawPlaceholder() {
    if (!frame_) frame_ = std::make_unique<Bitmap>();
    frame_->Create({.width = std::max(1, RoundCoordinate(GetWidth())),
                    .height = std::max(1, RoundCoordinate(GetHeight()))});
    if (kind_ == Kind::Template) {
        DrawNoFilmPicture(*frame_);
    } else {
        const char* title = FileExists(fileName_) ? "No Film or Sound" : "Missing Media Actor";
        DrawPlaceholderText(*frame_, {title, FileNameAsMarkup(GetText()), missing_});
    }
}

WString MediaObject::GetCodecText() const {
    if (kind_ != Kind::Film || !clip_) return {};
    const std::string& codec = clip_->Info().codec;
    return "DirectShow::" + (codec.empty() ? WString("(Unknown)") : WString::FromUtf8(codec));
}

bool MediaObject::Play(bool fromStart) {
    const CallTrace trace("MediaObject::Play()", this);
    if (!clip_) return false;
    if (fromStart) Seek(rangeStart_);
    playState_ = PlayState::Playing;
    ApplyVolume();
    if (!stepped_) clip_->Play();
    Invalidate();
    return true;
}

void MediaObject::Stop() {
    playState_ = PlayState::Stopped;
    if (clip_) clip_->Pause();
}

void MediaObject::Pause() {
    playState_ = PlayState::Paused;
    if (clip_) clip_->Pause();
}

void MediaObject::Resume() {
    Play(false);
}

bool MediaObject::Seek(int64_t position, bool quickly) {
    const CallTrace trace("MediaObject::Seek()", this);
    if (!clip_) return false;
    steppedTime_ = MediaTimeToSeconds(position);
    if (!stepped_) clip_->Seek(steppedTime_, quickly);
    refresh_ = true;
    Invalidate();
    return true;
}

int64_t MediaObject::GetPosition() const {
    if (!clip_) return 0;
    return ToUnits(stepped_ ? steppedTime_ : clip_->Time());
}

void MediaObject::SetPlayRange(int64_t start, int64_t end) {
    if (rangeStart_ == start && rangeEnd_ == end) return;
    const bool hasNewStart = std::exchange(rangeStart_, start) != start;
    rangeEnd_ = end;
    ApplyPlaybackRange();
    if (hasNewStart && playState_ != PlayState::Playing) Seek(start);
}

void MediaObject::SetLoop(bool loop) {
    if (loop_ == loop) return;
    loop_ = loop;
    ApplyPlaybackRange();
}

void MediaObject::StopAtLastFrame(bool held) {
    if (holdsEnd_ == held) return;
    const bool waits = holdsEnd_ && loop_ && playState_ == PlayState::Playing && IsAtEnd();
    holdsEnd_ = held;
    ApplyPlaybackRange();
    if (waits) Seek(rangeStart_);
}

bool MediaObject::IsAtEnd() const {
    return stepped_ ? steppedTime_ >= MediaTimeToSeconds(rangeEnd_) - stepRounding
                    : clip_ && clip_->IsAtEnd();
}

void MediaObject::ApplyPlaybackRange() {
    if (clip_)
        clip_->SetRange(MediaTimeToSeconds(rangeStart_), MediaTimeToSeconds(rangeEnd_), loop_ && !holdsEnd_);
}

void MediaObject::SetRate(double rate) {
    if (rate_ == rate || !(rate >= 0)) return;
    rate_ = rate;
    if (clip_) clip_->SetRate(rate);
}

bool MediaObject::SetVolume(double volume) {
    if (clip_ && !clip_->Info().hasSound && kind_ != Kind::QuickTimeFilm) return false;
    if (volume_ == volume) return true;
    volume_ = volume;
    ApplyVolume();
    return true;
}

void MediaObject::SetBalance(int balance) {
    balance_ = balance;
    ApplyVolume();
}

void MediaObject::ApplyVolume() {
    if (!clip_) return;
    const auto set = [this](double gain) {
        const double balance = std::clamp(balance_, -10000, 10000) / 10000.0;
        clip_->SetGain({.left = static_cast<float>(gain * std::min(1 - balance, 1.0)),
                        .right = static_cast<float>(gain * std::min(1 + balance, 1.0))});
    };
    if (AreFilmsSwitchedOff()) return set(0);
    if (kind_ == Kind::QuickTimeFilm) return set(std::clamp(std::trunc(volume_ * 256) / 256, 0.0, 1.0));
    set(platform::GainFromVolume(volume_));
}

void MediaObject::SetCrop(bool on, const Rect& crop) {
    if (cropped_ == on && crop_ == crop) return;
    cropped_ = on;
    crop_ = crop;
    Invalidate();
}

void MediaObject::SetManualStepping(bool stepped) {
    if (stepped_ == stepped) return;
    if (stepped) steppedTime_ = MediaTimeToSeconds(GetPosition());
    stepped_ = stepped;
    if (!clip_) return;
    if (stepped) {
        clip_->Pause();
    } else {
        clip_->Seek(steppedTime_);
        if (playState_ == PlayState::Playing) clip_->Play();
    }
}

void MediaObject::Step(double seconds) {
    if (!stepped_ || playState_ != PlayState::Playing) return;
    const double start = MediaTimeToSeconds(rangeStart_);
    const double end = MediaTimeToSeconds(rangeEnd_);
    steppedTime_ += seconds * rate_;
    if (end <= start || !IsAtEnd()) return;
    if (holdsEnd_) {
        steppedTime_ = end;
    } else if (loop_) {
        steppedTime_ = start + std::max(std::fmod(steppedTime_ - start, end - start), 0.0);
    } else {
        steppedTime_ = end;
        Stop();
    }
}

void MediaObject::ShowSteppedFrame() {
    if (!stepped_ || !clip_ || !HasPicture()) return;
    double time = steppedTime_ + stepRounding;
    if (rangeEnd_ > rangeStart_) time = std::min(time, MediaTimeToSeconds(rangeEnd_) - stepRounding);
    if (const platform::MediaFrame* picture = clip_->FrameAt(time)) CopyFilmFrame(*picture);
    Invalidate();
}

void MediaObject::ShowPositionCounter(bool show) {
    showCounter_ = show;
    Invalidate();
}

void MediaObject::SetPurgeState(bool purge) {
    if (purge == TestFlags(FLAG_PURGED)) return;
    if (purge) {
        playState_ = PlayState::Stopped;
        clip_.reset();
        converted_.reset();
        fitted_.reset();
        if (HasPicture()) frame_.reset();
    } else if (!IsShowingPlaceholder() && OpenMediaFile()) {
        duration_ = ToUnits(clip_->Info().duration);
        ShowFirstPicture();
    }
    GObject::SetPurgeState(purge);
}

void MediaObject::OnMess(GObject*, int message, MessParam, MessParam, MessParam) {
    if (message != MSG_TIMERDRAW) return;
    Stop();
    // Copy the function before calling it, because it may delete this film object.
    if (const std::function<void()> ended = ended_) ended();
}

void MediaObject::TimerProc() {
    if (stepped_ || !clip_) return;
    // After a jump to another position, the new frame can arrive later, even if the film is paused.
    if (playState_ == PlayState::Playing || refresh_) FindCurrentFrame();
    if (playState_ != PlayState::Playing) return;
    if (showCounter_) Invalidate(); // the position changes more often than the frame
    const int64_t position = GetPosition();
    if (progress_) progress_(1, static_cast<double>(position));
    if (!clip_->IsAtEnd()) return;
    const std::string failure = clip_->FailureSinceLastCall();
    if (!failure.empty())
        LogPrintfLn("The film %s stops here: %s", PathOrNameForDisplay(fileName_), failure);
    else if (holdsEnd_)
        return;
    if (progress_) progress_(2, 0.0);
    // Queue the message instead of sending it now, because its handler may delete this film object.
    PostGUIMessage(this, this, MSG_TIMERDRAW);
}

} // namespace ambrel
