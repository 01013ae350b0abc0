#pragma once

#include "platform/media/SoundOut.h"
#include "tests/support/PresentationWriter.h"

#include <algorithm>
#include <map>

namespace fixture {

/// Returns a wave file with an 8-bit tone.
inline std::vector<uint8_t> Wave(double seconds, uint32_t formatSize = 16, uint16_t channels = 1,
                                 uint32_t rate = 8000) {
    Out out(1);
    const auto id = [&out](const char* text) {
        for (int i = 0; i < 4; ++i) out.U8(text[i]);
    };
    const auto size = static_cast<int64_t>(seconds * rate) * channels;
    id("RIFF");
    out.U32(20 + formatSize + size);
    id("WAVE");
    id("fmt ");
    out.U32(formatSize);
    out.U16(1).U16(channels).U32(rate).U32(rate * channels).U16(channels).U16(8);
    out.bytes.resize(20 + formatSize);
    id("data");
    out.U32(size);
    for (int64_t i = 0; i < size; ++i) out.U8(i * 1000 / rate % 2 ? 90 : 166);
    return out.bytes;
}

/// Replaces the sound output while this object exists, and knows which sounds are playing.
class SoundList {
public:
    SoundList() { ambrel::platform::SoundOut::Use(std::make_unique<Output>(*this)); }
    ~SoundList() { ambrel::platform::SoundOut::Use(ambrel::platform::SoundOut::OpenSilentOutput()); }
    SoundList(const SoundList&) = delete;
    SoundList& operator=(const SoundList&) = delete;

    /// Returns one letter for each sound that has not ended, in alphabetical order: "L" for loops and "S" for
    /// other sounds. Letters of paused sounds are lower case.
    std::string Playing() const {
        std::string list;
        for (const auto& [voice, sound] : sounds_) {
            if (!output_->IsPlaying(voice)) continue;
            list += static_cast<char>((sound.loops ? 'L' : 'S') + (sound.paused ? 'a' - 'A' : 0));
        }
        std::ranges::sort(list);
        return list;
    }

private:
    using SoundOut = ambrel::platform::SoundOut;

    struct Sound {
        bool loops = false;
        bool paused = false;
    };

    class Output : public SoundOut {
    public:
        explicit Output(SoundList& list) : list_(list) { list.output_ = this; }

        std::unique_ptr<ambrel::platform::SoundStream> CreateStream(int sampleRate) override {
            return silent_->CreateStream(sampleRate);
        }
        Voice CreateVoice(std::shared_ptr<const ambrel::platform::PcmSound> sound) override {
            return silent_->CreateVoice(std::move(sound));
        }
        void DestroyVoice(Voice voice) override {
            silent_->DestroyVoice(voice);
            list_.sounds_.erase(voice);
        }
        void Play(Voice voice, bool loop) override {
            silent_->Play(voice, loop);
            list_.sounds_[voice] = {loop};
        }
        void Stop(Voice voice) override { silent_->Stop(voice); }
        void Pause(Voice voice) override {
            silent_->Pause(voice);
            list_.sounds_[voice].paused = true;
        }
        void Resume(Voice voice) override {
            silent_->Resume(voice);
            list_.sounds_[voice].paused = false;
        }
        bool IsPlaying(Voice voice) override { return silent_->IsPlaying(voice); }
        void SetGain(Voice, const ambrel::platform::SoundGain&) override {}

    private:
        SoundList& list_;
        const std::unique_ptr<SoundOut> silent_ = OpenSilentOutput();
    };

    std::map<SoundOut::Voice, Sound> sounds_;
    SoundOut* output_ = nullptr;
};

} // namespace fixture
