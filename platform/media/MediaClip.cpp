#include "platform/media/MediaClip.h"

#include <cmath>
#include <limits>
#include <new>
#include <system_error>
#include <utility>

namespace ambrel::platform {

namespace {

constexpr double endless = std::numeric_limits<double>::infinity();
constexpr double silentPiece = 0.02;
// Tolerance in seconds when times are compared, because files store times in whole milliseconds.
constexpr double timeRounding = 0.001;
constexpr double soundTolerance = 0.01;
// Seconds. A larger gap between two times in the file is considered an error.
constexpr double longestGap = 10;
constexpr double fading = 0.005;

} // namespace

std::unique_ptr<MediaClip> MediaClip::Open(const std::string& file, std::string& error) {
    try {
        return Open(MediaDecoder::Open(file, error), error);
    } catch (const std::exception& failure) {
        error = failure.what();
        return nullptr;
    }
}

std::unique_ptr<MediaClip> MediaClip::Open(std::unique_ptr<MediaDecoder> decoder, std::string& error) {
    try {
        return decoder ? std::make_unique<MediaClip>(std::move(decoder)) : nullptr;
    } catch (const std::system_error&) {
        error = "No further thread can be started for it.";
        return nullptr;
    }
}

MediaClip::MediaClip(std::unique_ptr<MediaDecoder> decoder)
    : decoder_(std::move(decoder)), sound_(SoundOut::Current().CreateStream(decoder_->Info().sampleRate)) {
    rangeEnd_ = fileEnd_ = Info().duration > 0 ? Info().duration : endless;
    picturesDone_ = !Info().hasPicture;
    thread_ = std::thread([this] { Run(); });
}

MediaClip::~MediaClip() {
    {
        const std::lock_guard lock(mutex_);
        quit_ = true;
        decoder_->Interrupt(true);
    }
    wake_.notify_all();
    thread_.join();
}

void MediaClip::SetRange(double start, double end, bool loop) {
    const std::lock_guard lock(mutex_);
    rangeStart_ = start;
    rangeEnd_ = end > start ? end : endless;
    loop_ = loop;
    // The clip may already be decoded to its end. In a loop, the next round follows.
    if (loop) finished_ = false;
}

void MediaClip::Play() {
    if (stepped_) Seek(shown_.time);
    playing_ = true;
    sound_->Play();
    wake_.notify_all();
}

void MediaClip::Pause() {
    playing_ = false;
    sound_->Pause();
}

void MediaClip::Seek(double time, bool quickly) {
    time = std::max(time, 0.0);
    {
        const std::lock_guard lock(mutex_);
        wanted_ = Moment{time, quickly};
        decoder_->Interrupt(true);
        firstFrom_ = time;
        stepped_ = failed_ = finished_ = lacksMemory_ = hasMadeRoom_ = hasShown_ = false;
        DiscardDecodedPictures();
        sound_->Clear();
    }
    if (playing_) sound_->Play();
    wake_.notify_all();
}

/// Starts decoding at another position. Runs on the decoding thread.
void MediaClip::StartDecodingAt(const Moment& moment) {
    decoder_->Seek(moment.time);
    roundStart_ = soundDue_ = 0;
    roundFrom_ = moment.time;
    picturesDone_ = !Info().hasPicture;
    soundDone_ = pieceWaits_ = false;
    overhang_.clear();
    MediaFrame frame;
    if (!moment.quickly || !decoder_->DecodePictureNearSeek(frame)) return;
    const std::lock_guard lock(mutex_);
    frame.isNearby = true;
    // Add this picture even if another position has been requested meanwhile. A dragged slider requests
    // positions so quickly that no picture would appear otherwise.
    if (!stepped_) pictures_.push_back({0, std::move(frame)});
}

void MediaClip::DiscardDecodedPictures() {
    for (Picture& picture : pictures_) spare_.push_back(std::move(picture.frame));
    pictures_.clear();
}

double MediaClip::ToFilmTime(double played) const {
    const double first = End() - firstFrom_;
    if (played < first) return firstFrom_ + played;
    if (!loop_) return std::max(End(), firstFrom_);
    const double round = End() - rangeStart_;
    return round > 0 ? rangeStart_ + std::fmod(played - first, round) : rangeStart_;
}

size_t MediaClip::SecondsToSampleCount(double seconds) const {
    return static_cast<size_t>(std::llround(std::max(seconds, 0.0) * Info().sampleRate));
}

double MediaClip::Length(const std::vector<SoundSample>& samples) const {
    return static_cast<double>(samples.size()) / Info().sampleRate;
}

double MediaClip::Time() {
    const double played = sound_->Heard();
    const std::lock_guard lock(mutex_);
    return stepped_ ? shown_.time : ToFilmTime(played);
}

bool MediaClip::IsAtEnd() {
    const double played = sound_->Heard();
    std::unique_lock lock(mutex_);
    if (lacksMemory_) {
        lock.unlock();
        FreeMemoryForPictures();
        lock.lock();
    }
    return failed_ || (finished_ && ToFilmTime(played) >= End() - soundTolerance);
}

const MediaFrame* MediaClip::CurrentFrame(bool& changed) {
    changed = false;
    const double played = sound_->Heard();
    const std::lock_guard lock(mutex_);
    while (!pictures_.empty() &&
           (!hasShown_ || shown_.isNearby || pictures_.front().due <= played + timeRounding)) {
        spare_.push_back(std::exchange(shown_, std::move(pictures_.front().frame)));
        pictures_.pop_front();
        changed = hasShown_ = true;
    }
    if (changed) wake_.notify_all();
    return hasShown_ || stepped_ ? &shown_ : nullptr;
}

const MediaFrame* MediaClip::FrameAt(double time) {
    // In seconds. If the wanted picture is further ahead, seeking is faster than decoding.
    constexpr double worthDecoding = 1.5;
    const double next = shown_.time + shown_.duration;
    bool goesOn = false;
    {
        const std::lock_guard lock(mutex_);
        goesOn = std::exchange(stepped_, true);
        if (goesOn && time >= shown_.time - timeRounding && time < next - timeRounding) return &shown_;
        if (!goesOn) DiscardDecodedPictures();
        wanted_.reset();
        decoder_->Interrupt(true);
    }
    const std::lock_guard decoding(decoding_);
    decoder_->Interrupt(false);
    if (!goesOn || time < shown_.time || time > next + worthDecoding) decoder_->Seek(std::max(time, 0.0));
    sound_->Pause();
    playing_ = false;
    // Decode up to the requested time. Beyond the end of the film, the last picture stays visible.
    Guard([&] {
        while (decoder_->DecodeNextPicture(shown_) && shown_.time + shown_.duration <= time + timeRounding) {
        }
    });
    return shown_.pixels.empty() ? nullptr : &shown_;
}

std::string MediaClip::FailureSinceLastCall() {
    const std::lock_guard lock(mutex_);
    return std::exchange(failure_, {});
}

void MediaClip::StoreFailureReason(const std::string& reason) {
    if (wanted_) return; // ignore the error, because another position has been requested meanwhile
    failed_ = true;
    failure_ = reason;
}

/// Calls `decode` and turns exceptions into a failure of the clip, e.g. if a film needs more memory than
/// there is.
template <class Decode>
void MediaClip::Guard(Decode decode) {
    try {
        decode();
    } catch (const std::bad_alloc&) {
        const std::lock_guard lock(mutex_);
        if (stepped_ || hasMadeRoom_)
            StoreFailureReason("There is not enough memory for it.");
        else
            lacksMemory_ = !wanted_;
    } catch (const std::exception& failure) {
        const std::lock_guard lock(mutex_);
        StoreFailureReason(failure.what());
    }
}

/// Frees memory after the decoding thread ran out of it. The program frees its caches only if an allocation
/// fails on the caller's thread. So this function runs on that thread, allocates the missing amount and
/// releases it at once.
void MediaClip::FreeMemoryForPictures() {
    const size_t pixels = static_cast<size_t>(Info().width) * Info().height;
    constexpr size_t Besides = 4 << 20, BytesPerPixel = 4;
    std::string failure;
    try {
        ::operator delete(::operator new(Besides + (PicturesAhead + 1) * BytesPerPixel * pixels));
    } catch (const std::bad_alloc&) {
        failure = "There is not enough memory for it.";
    }
    const std::lock_guard lock(mutex_);
    lacksMemory_ = false;
    hasMadeRoom_ = true;
    if (!failure.empty()) StoreFailureReason(failure);
}

void MediaClip::Run() {
    for (;;) {
        const bool busy = DecodeNextPart();
        std::unique_lock lock(mutex_);
        if (quit_) return;
        // If there was nothing to do, check again after 10 ms, because the sound stream does not report when
        // it has room for more sound.
        if (!busy && !wanted_) wake_.wait_for(lock, std::chrono::milliseconds(10));
    }
}

/// Decodes a piece of sound and a picture. Returns false if there is nothing to do at the moment.
bool MediaClip::DecodeNextPart() {
    const std::lock_guard decoding(decoding_);
    std::optional<Moment> moment;
    {
        const std::lock_guard lock(mutex_);
        if (quit_ || stepped_ || failed_ || lacksMemory_) return false;
        moment = std::exchange(wanted_, std::nullopt);
        if (moment) decoder_->Interrupt(false);
    }
    bool busy = false;
    Guard([&] {
        if (moment) StartDecodingAt(*moment);
        busy = DecodeSound();
        busy = DecodePicture() || busy;
        if (picturesDone_ && soundDone_) EndOrRepeatClip();
    });
    return busy;
}

bool MediaClip::DecodePicture() {
    MediaFrame frame;
    double end = 0;
    {
        const std::lock_guard lock(mutex_);
        constexpr size_t heavy = 64 << 20;
        const bool isHeavy = !pictures_.empty() && pictures_.back().frame.pixels.size() > heavy;
        if (picturesDone_ || isHeavy || pictures_.size() >= PicturesAhead) return false;
        if (!spare_.empty()) {
            frame = std::move(spare_.back());
            spare_.pop_back();
            frame.isNearby = false;
        }
        end = End();
    }
    bool later = false;
    if (!decoder_->DecodeNextPicture(frame, &later)) {
        const std::lock_guard lock(mutex_);
        spare_.push_back(std::move(frame));
        if (IsDecodedDataOutdated()) return true;
        if (later && !soundDone_) return false;
        picturesDone_ = true;
        if (!later && fileEnd_ == endless) fileEnd_ = pictureEnd_;
        return true;
    }
    if (frame.time >= end) {
        picturesDone_ = true;
        return true;
    }
    pictureEnd_ = frame.time + frame.duration;
    // The first picture may begin before the start of the range that is played. It is then shown from the
    // start of the range.
    const double due = ToPlayingTime(std::max(frame.time, roundFrom_));
    const std::lock_guard lock(mutex_);
    if (!IsDecodedDataOutdated()) pictures_.push_back({due, std::move(frame)});
    return true;
}

bool MediaClip::DecodeSound() {
    if (soundDone_) return false;
    double end = 0;
    bool isCut = false, loops = false;
    {
        const std::lock_guard lock(mutex_);
        end = End();
        isCut = end < fileEnd_ - soundTolerance;
        loops = loop_;
    }
    if (!pieceWaits_) {
        const double filmTime = roundFrom_ + soundDue_ - roundStart_;
        bool later = false;
        if (decoder_->DecodeNextSound(piece_, &later)) {
            std::vector<SoundSample>& samples = piece_.samples;
            const double gap = piece_.time - filmTime;
            if (gap > soundTolerance) {
                samples.insert(samples.begin(), SecondsToSampleCount(std::min(gap, longestGap)),
                               SoundSample{});
            } else if (gap < -soundTolerance) {
                // This sound begins before the end of the sound or silence that was already written. Skip the
                // part that overlaps.
                if (Length(samples) <= -gap) return true;
                samples.erase(samples.begin(),
                              samples.begin() + static_cast<std::ptrdiff_t>(SecondsToSampleCount(-gap)));
            }
        } else {
            // There is no sound at this time. In a film, write silence up to the end of the range, because
            // more sound may follow. Other clips end with their sound.
            if (picturesDone_ && (filmTime >= end || (!later && !Info().hasPicture))) {
                const std::lock_guard lock(mutex_);
                if (IsDecodedDataOutdated()) return true;
                if (!Info().hasPicture) fileEnd_ = std::min(fileEnd_, filmTime);
                soundDone_ = true;
                return true;
            }
            piece_.samples.assign(SecondsToSampleCount(silentPiece), {});
        }
        FadeSoundEdges(filmTime, end, isCut, loops);
        if (piece_.samples.empty()) {
            soundDone_ = true;
            return true;
        }
    }
    const std::lock_guard lock(mutex_);
    if (IsDecodedDataOutdated()) return true;
    pieceWaits_ = !sound_->Write(piece_.samples);
    if (!pieceWaits_) soundDue_ += Length(piece_.samples);
    return !pieceWaits_;
}

/// Fades the sound in at the start of the range and out at its end, to avoid clicks. If the range is
/// repeated, the sound that follows its end is mixed into its start instead.
void MediaClip::FadeSoundEdges(double filmTime, double end, bool isCut, bool loops) {
    std::vector<SoundSample>& samples = piece_.samples;
    const size_t most = SecondsToSampleCount(fading);
    const auto share = [most](size_t i) { return static_cast<float>(i) / static_cast<float>(most); };
    for (size_t i = 0, place = SecondsToSampleCount(filmTime - roundFrom_);
         i < samples.size() && place < most; ++i, ++place) {
        const SoundSample before = place < overhang_.size() ? overhang_[place] : SoundSample{};
        for (const int side : {0, 1}) {
            const float own = samples[i][side] * (roundFrom_ > 0 ? share(place) : 1);
            const float both = own + before[side] * (1 - share(place));
            samples[i][side] = static_cast<int16_t>(std::clamp(std::round(both), -32768.0f, 32767.0f));
        }
    }
    if (filmTime + Length(samples) > roundFrom_ + fading && filmTime < end) overhang_.clear();
    if (filmTime + Length(samples) <= end) return;
    const size_t left = SecondsToSampleCount(end - filmTime);
    size_t kept = left;
    for (size_t i = left, place = loops ? overhang_.size() : SecondsToSampleCount(filmTime - end);
         isCut && i < samples.size() && place < most; ++i, ++place) {
        if (loops) {
            overhang_.push_back(samples[i]);
        } else {
            for (int16_t& side : samples[i]) side = static_cast<int16_t>(side * (1 - share(place)));
            kept = i + 1;
        }
    }
    samples.resize(std::min(kept, samples.size()));
}

/// Called when both tracks have been decoded to the end of the range. Ends the clip or starts the next round
/// of a loop.
void MediaClip::EndOrRepeatClip() {
    double from = 0;
    {
        const std::lock_guard lock(mutex_);
        if (IsDecodedDataOutdated()) return;
        if (!loop_ || End() <= rangeStart_) {
            finished_ = true;
            return;
        }
        from = rangeStart_;
    }
    roundStart_ = soundDue_;
    roundFrom_ = from;
    decoder_->Seek(from);
    picturesDone_ = !Info().hasPicture;
    soundDone_ = false;
}

} // namespace ambrel::platform
