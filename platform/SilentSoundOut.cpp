#include "platform/Clock.h"
#include "platform/SoundOut.h"

#include <map>

namespace ambrel::platform {

namespace {

class SilentSoundOut : public SoundOut {
public:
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

} // namespace ambrel::platform
