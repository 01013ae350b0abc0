#include "engine/gui/controls/view/WriteMovie.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/log/Log.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

using platform::MovieFile;
using platform::MovieKind;

constexpr uint32_t GeneralFailure = 1;
constexpr uint32_t Animation = 'r' | 'l' << 8 | 'e' << 16 | ' ' << 24;

uint32_t FindCompressor(const WString& name) {
    const std::vector<platform::MovieCodec> codecs = platform::MovieCodecs(MovieKind::QuickTime);
    const auto isNamed = [&](const platform::MovieCodec& codec) {
        return name == WString::FromUtf8(codec.name);
    };
    const auto found = std::ranges::find_if(codecs, isNamed);
    return found != codecs.end() ? found->code : Animation;
}

/// Converts the chosen quality to a fraction of `best`, the highest quality. If `chosen` is 0, returns the
/// default quality.
double Quality(int chosen, int best) {
    return chosen > 0 ? static_cast<double>(chosen) / best : platform::MovieFormat().quality;
}

platform::MovieFormat FormatOf(const MovieSettings& settings) {
    const bool avi = settings.format == MovieKind::Avi;
    platform::MovieFormat format{.kind = settings.format, .width = settings.width, .height = settings.height};
    format.rate = std::clamp(static_cast<int>(avi ? settings.aviRate : settings.quickTimeRate), 1, 1000);
    if (avi) {
        format.codec = settings.aviCompressor;
        format.quality = Quality(settings.aviQuality, 10000);
        format.keyInterval = settings.aviKeyFrameInterval;
        format.bytesPerSecond = settings.aviDataRate;
    } else {
        format.codec = FindCompressor(settings.quickTimeCompressor);
        format.quality = Quality(settings.quickTimeQuality, 1024);
        format.highColour = settings.quickTimeDepth <= 16;
    }
    return format;
}

/// Copies the frame into the movie's picture, scaled to fit. The remaining area is filled with the background
/// colour of the screen.
bool FitScene(Bitmap& picture, const Bitmap& frame) {
    const Rect& scene = frame.GetClipRectangle();
    const double fit = std::min(picture.GetWidth() / scene.width, picture.GetHeight() / scene.height);
    const double width = std::round(scene.width * fit), height = std::round(scene.height * fit);
    if (width < picture.GetWidth() || height < picture.GetHeight())
        picture.FillRect({0, 0, double(picture.GetWidth()), double(picture.GetHeight())},
                         vscreen.GetScreen()->GetBackgroundColour());
    const Rect place{std::floor((picture.GetWidth() - width) / 2),
                     std::floor((picture.GetHeight() - height) / 2), width, height};
    return picture.CopyConverted(frame, scene, place, true);
}

} // namespace

WriteMovie::MovieClock::MovieClock(const WriteMovie& movie)
    : movie_(movie), start_(std::chrono::ceil<std::chrono::milliseconds>(Current().Now())) {}

// Returns the time in the movie, rounded up to whole milliseconds, because scenes use whole milliseconds. If
// the time were rounded down, a film in the scene could still show its previous frame.
platform::Clock::Duration WriteMovie::MovieClock::Now() const {
    const int64_t thousandths = int64_t{movie_.frameCount_} * 1000;
    return start_ + std::chrono::milliseconds((thousandths + movie_.rate_ - 1) / movie_.rate_);
}

WriteMovie::WriteMovie(const MovieSettings& settings, double length, std::function<void()> toNextScene)
    : format_(FormatOf(settings)), rate_(format_.rate), length_(length), toNextScene_(std::move(toNextScene)),
      clock_(*this) {
    file_.emplace(platform::NativePath(settings.fileName.View()), format_);
    if (file_->GetFailure() != MovieFile::Failure::None)
        ReportFileFailure();
    else if (!picture_.Create({.width = settings.width, .height = settings.height, .depth = 24}))
        Fail(GeneralFailure, "failed to create DIB");

    // These numbers are only used to calculate the position of the progress window. Its real size is
    // different.
    constexpr int Width = 200, Height = 30;
    progress_ = NewObject<ProgressBarObject>(
        nullptr, {tag::X((vscreen.GetScreenWidth() - Width) / 2),
                  tag::Y((vscreen.GetScreenHeight() - Height) / 2), tag::Width(230), tag::Height(60),
                  tag::Text("Writing Movie..."), tag::Z(depth::Questions), ProgressBarObject::Window(true)});
    progress_->minimum = 1;
    progress_->maximum = 1000;
    progress_->AddMessHandler([](GObject*, GObject*, int, MessParam, MessParam,
                                 void* movie) { static_cast<WriteMovie*>(movie)->AskHowToContinue(); },
                              this);
    // Let only the progress window receive mouse input, so that the presentation does not react to the mouse
    // during recording.
    RegisterGObject(progress_.get());

    frameRecorder = this;
    playback.recording = true;
    AppActive = true;
    clockInUse_.emplace(clock_);
    FrameStartTime = clock_.CurrentMilliseconds();
}

WriteMovie::~WriteMovie() {
    progress_->RemoveAllMessHandlers();
    UnregisterGObject(progress_.get());
    clockInUse_.reset();
    // During recording, the timers have followed the clock of the movie, which may be ahead of the real time.
    // Make them continue from the real time.
    ResetTimerTicks();
    FrameStartTime = platform::Clock::Current().CurrentMilliseconds();
    playback.recording = playback.recordingStopped = false;
    frameRecorder = nullptr;
}

bool WriteMovie::AddFrame(Bitmap& frame) {
    if (!HasNoRecordingError()) return false;
    // Ignore frames that do not belong to the movie: second frames with the same time, and frames before and
    // after the presentation.
    if (FrameStartTime < clock_.CurrentMilliseconds() || playback.playing == 0 || isCutShort_) return true;

    if (!FitScene(picture_, frame)) return Fail(GeneralFailure, "failed to StretchBlt()");
    const BitmapLock lock(picture_);
    if (!lock) return Fail(GeneralFailure, "could not get DIB bits");
    if (!file_->AddPicture(ToPlatformFrame(picture_))) return ReportFileFailure();
    ++frameCount_;
    ShowProgress();
    return true;
}

void WriteMovie::ShowProgress() {
    const double seconds = static_cast<double>(frameCount_) / rate_;
    const auto value = static_cast<float>(static_cast<int>(length_ > 0 ? seconds / length_ * 1000 : 0));
    if (value == progress_->value) return;
    progress_->value = value;
    progress_->Update();
}

/// Asks the user whether to continue recording. Meanwhile, no frames are recorded and the clock of the movie
/// stands still.
void WriteMovie::AskHowToContinue() {
    if (!progress_->WasCancelPressed() || isHeld_ || !HasNoRecordingError()) return;
    enum { GoOn, NextScene, Keep, Drop };
    isHeld_ = true;
    frameRecorder = nullptr;
    int answer = RequesterClass().Requester(
        "The movie is not complete yet. You can continue recording,\nor keep the part that was recorded.",
        GoOn, toNextScene_ ? "&Go On||&Next Scene||&Keep||&Drop" : "&Go On||&Keep||&Drop", "Movie",
        {.width = toNextScene_ ? 460 : 375});
    if (!toNextScene_ && answer > GoOn) ++answer;
    frameRecorder = this;
    isHeld_ = false;
    if (answer == NextScene) toNextScene_();
    if (answer == Keep) isCutShort_ = playback.recordingStopped = true;
    if (answer == Drop) Fail(Interrupted, {});
}

bool WriteMovie::FinishMovieFile() {
    if (!ProgramRunning) isCutShort_ = true;
    if (HasNoRecordingError() && frameCount_ == 0) Fail(GeneralFailure, "There was nothing to record.");
    if (HasNoRecordingError() && !file_->FinishMovieFile()) {
        const WString reason = WString::FromUtf8(file_->FailureReason());
        ReportFileFailure();
        if (format_.kind == MovieKind::QuickTime)
            errorText_ =
                "Error finalizing the QuickTime movie.\nThe file may be corrupt or not saved.\n" + reason;
    }
    file_.reset();
    return HasNoRecordingError();
}

bool WriteMovie::Fail(uint32_t code, const WString& text) {
    errorCode_ = code;
    errorText_ = text;
    LogPrintfLn("WRITEMOVIE::failed, error %d", code);
    if (!text.IsEmpty()) LogPrintfLn("  > %s", text);
    file_.reset();
    playback.recordingStopped = true;
    return false;
}

bool WriteMovie::ReportFileFailure() {
    const WString reason = WString::FromUtf8(file_->FailureReason());
    switch (file_->GetFailure()) {
    case MovieFile::Failure::NoFile:
        return Fail(0x8004406F, "AVIERR_FILEOPEN::\nA disk error occurred while opening the file.\n"
                                "Please choose another name or location.");
    case MovieFile::Failure::NotWritten: return Fail(0x8004406E, "AVIERR_FILEWRITE::\n" + reason);
    default: break;
    }
    if (format_.kind == MovieKind::QuickTime)
        return Fail(GeneralFailure, "Failed to Save QT Movie.\nPossibly an invalid QuickTime CODEC\n"
                                    "Please try another output format");
    if (file_->GetFailure() == MovieFile::Failure::NoCodec)
        return Fail(0x80044071, "AVIERR_NOCOMPRESSOR::\nA suitable compressor cannot be found.");
    return Fail(0x80044066, "The selected output Format returned an error.\n"
                            "Try either reducing the video size,\nor select another format.");
}

} // namespace ambrel
