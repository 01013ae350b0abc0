#include "platform/Clock.h"
#include "platform/SoundOut.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace ambrel::platform {

namespace {

class SilentStream : public SoundStream {
public:
    explicit SilentStream(int sampleRate) : sampleRate_(sampleRate) {}

    bool Write(const std::vector<int16_t>& samples) override {
        const std::lock_guard lock(mutex_);
        if (written_ - HeardNow() > SoundStreamReserve) return false;
        written_ += static_cast<double>(samples.size() / 2) / sampleRate_;
        return true;
    }
    void Play() override {
        const std::lock_guard lock(mutex_);
        Anchor();
        playing_ = true;
    }
    void Pause() override {
        const std::lock_guard lock(mutex_);
        Anchor();
        playing_ = false;
    }
    void Clear() override {
        const std::lock_guard lock(mutex_);
        written_ = heard_ = 0;
        since_ = Clock::Current().Seconds();
    }
    double Heard() override {
        const std::lock_guard lock(mutex_);
        Anchor();
        return heard_;
    }
    void SetGain(float) override {}
    void SetRate(float rate) override {
        const std::lock_guard lock(mutex_);
        Anchor();
        rate_ = rate;
    }

private:
    double HeardNow() const {
        if (!playing_) return heard_;
        return std::min(written_, heard_ + (Clock::Current().Seconds() - since_) * rate_);
    }
    void Anchor() {
        heard_ = HeardNow();
        since_ = Clock::Current().Seconds();
    }

    std::mutex mutex_;
    const int sampleRate_;
    double written_ = 0;
    double heard_ = 0;
    double since_ = 0;
    double rate_ = 1;
    bool playing_ = false;
};

class SilentSoundOut : public SoundOut {
public:
    std::unique_ptr<SoundStream> CreateStream(int sampleRate) override {
        return std::make_unique<SilentStream>(sampleRate);
    }
    Voice CreateVoice(const PcmSound& sound, bool) override {
        voices_[++last_].length = sound.Length();
        return last_;
    }
    void DestroyVoice(Voice voice) override { voices_.erase(voice); }
    void Play(Voice voice, bool loop) override {
        Sound& sound = voices_[voice];
        sound.playing = true;
        sound.loop = loop;
        sound.start = Clock::Current().Seconds();
    }
    void Stop(Voice voice) override { voices_[voice].playing = false; }
    bool IsPlaying(Voice voice) const override {
        const auto found = voices_.find(voice);
        if (found == voices_.end() || !found->second.playing) return false;
        const Sound& sound = found->second;
        return sound.loop || Clock::Current().Seconds() < sound.start + sound.length;
    }
    void SetAttenuation(Voice, int) override {}
    void SetPosition(Voice, const SoundVector&) override {}
    void SetListener(const SoundVector&, const SoundVector&, const SoundVector&,
                     const SoundVector&) override {}

private:
    struct Sound {
        double length = 0;
        double start = 0;
        bool playing = false;
        bool loop = false;
    };
    std::map<Voice, Sound> voices_;
    Voice last_ = 0;
};

} // namespace

std::unique_ptr<SoundOut> SoundOut::OpenSilent() {
    return std::make_unique<SilentSoundOut>();
}

namespace {

std::unique_ptr<SoundOut>& InUse() {
    // Never destroyed: sounds may outlive everything else.
    static auto& output = *new std::unique_ptr<SoundOut>(SoundOut::OpenSilent());
    return output;
}

} // namespace

SoundOut& SoundOut::Current() {
    return *InUse();
}

void SoundOut::Use(std::unique_ptr<SoundOut> output) {
    InUse() = std::move(output);
}

} // namespace ambrel::platform
