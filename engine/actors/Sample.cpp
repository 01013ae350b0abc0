#include "engine/actors/SoundChannels.h"
#include "engine/host/Log.h"
#include "engine/host/VeltroFile.h"
#include "platform/SoundDecoder.h"

#include <cstring>
#include <map>

namespace ambrel {

namespace {

constexpr uint16_t pcmFormat = 1;

/// Walks through a RIFF file held in memory.
class WaveReader {
public:
    explicit WaveReader(const std::vector<uint8_t>& file) : file_(file) {}

    bool IsWave() const { return file_.size() >= 12 && HasId(0, "RIFF") && HasId(8, "WAVE"); }

    /// The position and size of the chunk's body; a size beyond the file's end is cut.
    bool Find(const char* id, size_t& position, size_t& size) const {
        size_t at = 12;
        while (file_.size() - at >= 8 && at < file_.size()) {
            const size_t length = Number<uint32_t>(at + 4);
            const size_t rest = file_.size() - at - 8;
            if (HasId(at, id)) {
                position = at + 8;
                size = std::min(length, rest);
                return true;
            }
            if (length >= rest) return false;
            at += 8 + length + length % 2;
        }
        return false;
    }

    template <typename T>
    T Number(size_t position) const {
        T value;
        std::memcpy(&value, &file_[position], sizeof(value));
        return value;
    }

private:
    bool HasId(size_t position, const char* id) const { return std::memcmp(&file_[position], id, 4) == 0; }

    const std::vector<uint8_t>& file_;
};

/// Null when the sound was read, else what is wrong with the file.
const char* ReadWave(const std::vector<uint8_t>& file, platform::PcmSound& sound) {
    const WaveReader reader(file);
    if (!reader.IsWave()) return "This is not a waveform-audio file.";
    size_t format = 0;
    size_t formatSize = 0;
    if (!reader.Find("fmt ", format, formatSize)) return "Waveform-audio file has no 'FMT' chunk.";
    if (formatSize < 16) return "Failed to read format chunk.";
    size_t data = 0;
    size_t dataSize = 0;
    if (!reader.Find("data", data, dataSize)) return "Waveform-audio file has no data chunk.";
    if (dataSize == 0) return "The data chunk contains no data.";

    sound.channels = reader.Number<uint16_t>(format + 2);
    sound.sampleRate = reader.Number<uint32_t>(format + 4);
    sound.bitsPerSample = reader.Number<uint16_t>(format + 14);
    if (sound.channels == 0 || sound.sampleRate == 0) return "Failed to read format chunk.";
    const bool plain = reader.Number<uint16_t>(format) == pcmFormat &&
                       (sound.bitsPerSample == 8 || sound.bitsPerSample == 16);
    if (!plain)
        return platform::DecodeSound(file.data(), file.size(), sound) ? nullptr : "Unsupported format.";
    const size_t frame = sound.channels * sound.bitsPerSample / 8;
    sound.data.assign(file.begin() + data, file.begin() + data + dataSize / frame * frame);
    return sound.data.empty() ? "The data chunk contains no data." : nullptr;
}

const char* LoadWave(const WString& fileName, platform::PcmSound& sound) {
    const std::unique_ptr<VeltroFile> file = OpenFileByName(fileName, VeltroFile::Reading);
    if (!file) return "Failed to open file.";
    try {
        return ReadWave(file->ReadBlock(file->GetSize()), sound);
    } catch (const veltroFileException&) {
        return "Failed to read data chunk.";
    }
}

} // namespace

std::shared_ptr<const Sample> Sample::CacheSample(const WString& fileName) {
    static std::map<WString, std::weak_ptr<const Sample>> cache;
    std::weak_ptr<const Sample>& entry = cache[fileName];
    if (std::shared_ptr<const Sample> sample = entry.lock()) return sample;
    const auto sample = std::make_shared<Sample>();
    if (const char* error = LoadWave(fileName, sample->sound_)) {
        LogPrintfLn("The sound %s cannot be played: %s", fileName, error);
        cache.erase(fileName);
        return nullptr;
    }
    entry = sample;
    return sample;
}

} // namespace ambrel
