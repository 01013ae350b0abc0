#pragma once

#include "engine/display/Bitmap.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "platform/MovieFile.h"

#include <functional>
#include <optional>

namespace ambrel {

struct MovieSettings {
    WString fileName{};
    platform::MovieKind format = platform::MovieKind::Avi;
    int width = 800;
    int height = 600;

    uint32_t aviCompressor = 0; ///< a code of platform::MovieCodecs; 0: none
    int aviKeyFrameInterval = 0;
    int aviDataRate = 0;   ///< bytes a second; 0: as the quality asks
    int aviQuality = 0;    ///< up to 10000; 0 leaves it to the writer
    double aviRate = 30.0; ///< pictures a second; a part of one is left out

    WString quickTimeCompressor{}; ///< a name of platform::MovieCodecs; any other means Animation
    int quickTimeQuality = 0;      ///< up to 1024; 0 leaves it to the writer
    double quickTimeRate = 30.0;
    int quickTimeDepth = 24;
};

/// Records what the canvas shows, from its construction to Finish. The movie is the clock of the whole
/// program meanwhile: each frame moves everything on by the same time, however long it took to make.
class WriteMovie : public FrameRecorder {
public:
    static constexpr int Interrupted = 42; ///< by the user, who wants nothing of it

    /// `length` in seconds, for the progress window; it need not be exact. Where there are several scenes,
    /// the user can go on to the next one.
    WriteMovie(const MovieSettings& settings, double length, std::function<void()> toNextScene = {});
    /// Without Finish there is no movie.
    ~WriteMovie() override;
    WriteMovie(const WriteMovie&) = delete;
    WriteMovie& operator=(const WriteMovie&) = delete;

    bool AddFrame(Bitmap& frame) override;
    GObject* ProgressBar() override { return progress_.get(); }
    /// Makes the file appear. False when the movie failed or was interrupted.
    bool Finish();
    /// The user had enough before its end.
    bool IsCutShort() const { return isCutShort_; }

    bool IsOK() const { return errorCode_ == 0; }
    int FrameCount() const { return frameCount_; }

    uint32_t ErrorCode() const { return errorCode_; }
    const WString& ErrorText() const { return errorText_; }

private:
    class MovieClock : public platform::Clock {
    public:
        explicit MovieClock(const WriteMovie& movie);
        Duration Now() const override;
        /// Nobody watches, so nobody needs to wait, unless the user thinks about a question.
        void Sleep(Duration duration) override {
            if (movie_.isHeld_) outer_.Sleep(duration);
        }

    private:
        const WriteMovie& movie_;
        Clock& outer_ = Current();
        const Duration start_;
    };

    bool Fail(uint32_t code, const WString& text);
    bool FailLikeFile();
    void AskHowToGoOn();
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
