#pragma once

#include "engine/display/Bitmap.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "platform/media/MovieFile.h"

#include <functional>
#include <optional>

namespace ambrel {

struct MovieSettings {
    WString fileName{};
    platform::MovieKind format = platform::MovieKind::QuickTime;
    int width = 800;
    int height = 600;

    /// Code of the video compression, from platform::MovieCodecs. 0 means none.
    uint32_t aviCompressor = 0;
    int aviKeyFrameInterval = 0;
    /// Data rate in bytes per second. 0 means that it depends on the quality.
    int aviDataRate = 0;
    /// Quality of the video compression, up to 10000. 0 means the default.
    int aviQuality = 0;
    /// Number of frames per second. Digits after the decimal point are ignored.
    double aviRate = 30.0;

    /// Name of the video compression, from platform::MovieCodecs. Other names mean the codec "Animation".
    WString quickTimeCompressor{};
    /// Quality of the video compression, up to 1024. 0 means the default.
    int quickTimeQuality = 0;
    double quickTimeRate = 30.0;
    int quickTimeDepth = 24;
};

/// Records the canvas as a movie, from the construction of this object until FinishMovieFile(). Meanwhile,
/// the program's clock follows the movie: each frame advances the clock by the same time, no matter how long
/// drawing takes.
class WriteMovie : public FrameRecorder {
public:
    /// Error code that means that the user has discarded the movie.
    static constexpr int Interrupted = 42;

    /// Starts recording. `length` is the approximate duration in seconds, for the progress bar. If
    /// `toNextScene` is set, the user can skip to the next scene.
    WriteMovie(const MovieSettings& settings, double length, std::function<void()> toNextScene = {});
    /// Ends recording. If FinishMovieFile() was not called, no movie file is created.
    ~WriteMovie() override;
    WriteMovie(const WriteMovie&) = delete;
    WriteMovie& operator=(const WriteMovie&) = delete;

    bool AddFrame(Bitmap& frame) override;
    GObject* ProgressBar() override { return progress_.get(); }
    /// Completes the movie file. Returns false if recording has failed or the user has discarded the movie.
    bool FinishMovieFile();
    /// True if the user has stopped recording before the end of the presentation.
    bool WasStoppedEarly() const { return isCutShort_; }

    bool HasNoRecordingError() const { return errorCode_ == 0; }
    int FrameCount() const { return frameCount_; }

    uint32_t ErrorCode() const { return errorCode_; }
    const WString& ErrorText() const { return errorText_; }

private:
    class MovieClock : public platform::Clock {
    public:
        explicit MovieClock(const WriteMovie& movie);
        Duration Now() const override;
        /// Returns immediately instead of waiting, because nobody watches the presentation while it is
        /// recorded. Only waits while a question to the user is open.
        void Sleep(Duration duration) override {
            if (movie_.isHeld_) outer_.Sleep(duration);
        }

    private:
        const WriteMovie& movie_;
        Clock& outer_ = Current();
        const Duration start_;
    };

    bool Fail(uint32_t code, const WString& text);
    bool ReportFileFailure();
    void AskHowToContinue();
    void ShowProgress();

    const platform::MovieFormat format_;
    const int rate_;
    const double length_;
    const std::function<void()> toNextScene_;
    int frameCount_ = 0;
    bool isHeld_ = false;
    bool isCutShort_ = false;
    uint32_t errorCode_ = 0;
    WString errorText_;
    Bitmap picture_;
    GuiPtr<ProgressBarObject> progress_;
    std::optional<platform::MovieFile> file_;
    MovieClock clock_;
    std::optional<platform::ClockInUse> clockInUse_;
};

} // namespace ambrel
