#include "engine/actors/SoundChannels.h"
#include "engine/host/files/BackgroundUnpacking.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "platform/media/WaveFile.h"

#include <map>

namespace ambrel {

namespace {

/// Sounds with at most this number of samples stay in memory (about 1 MB), so that they can be played again
/// without delay. Longer sounds are read from the file while they play.
constexpr size_t LongestInMemory = 1 << 18;

WString CopyToFile(const WString& name) {
    const auto source = OpenFileByName(name, VeltroFile::Reading);
    if (!source) throw veltroFileException("Failed to open file.");
    const std::vector<uint8_t> bytes = source->ReadBlock(source->GetSize());
    const WString copy = MakeTempFileName();
    DiskFile file(copy, VeltroFile::Writing);
    file.WriteExact(bytes.data(), bytes.size());
    file.Close();
    return copy;
}

} // namespace

std::shared_ptr<Sample> Sample::CacheSample(const WString& fileName) {
    static std::map<WString, std::weak_ptr<Sample>> cache;
    std::weak_ptr<Sample>& entry = cache[fileName];
    if (std::shared_ptr<Sample> sample = entry.lock()) return sample;
    try {
        const std::shared_ptr<Sample> sample(new Sample(fileName));
        entry = sample;
        return sample;
    } catch (const veltroFileException& error) {
        LogPrintfLn("The sound %s cannot be played: %s", PathOrNameForDisplay(fileName), error.what());
        cache.erase(fileName);
        return nullptr;
    }
}

Sample::Sample(const WString& fileName) {
    // A name that begins with "::" means a sound that is stored inside the program. Copy it to a temporary
    // file, from which it can be played.
    if (fileName.StartsWith(u"::")) copy_ = CopyToFile(fileName);
    file_ = NativePath(copy_.IsEmpty() ? fileName : copy_);
    std::string error;
    const bool isArriving = BackgroundUnpacking::IsBeingUnpacked(file_);
    const auto decoder = platform::OpenWave(file_, error, isArriving);
    if (!decoder) throw veltroFileException(error);
    const platform::MediaInfo& info = decoder->Info();
    length_ = info.duration;
    isLong_ = isArriving || info.duration * info.sampleRate > LongestInMemory;
}

Sample::~Sample() {
    if (!copy_.IsEmpty()) DeleteFileForced(copy_);
}

std::shared_ptr<const platform::PcmSound> Sample::GetFullyLoadedSound() {
    if (whole_ || isLong_) return whole_;
    std::string error;
    const auto decoder = platform::OpenWave(file_, error);
    if (!decoder) return nullptr;
    auto sound = std::make_shared<platform::PcmSound>();
    sound->sampleRate = decoder->Info().sampleRate;
    std::vector<platform::SoundSample>& samples = sound->samples;
    for (platform::MediaSound piece; decoder->DecodeNextSound(piece);) {
        samples.insert(samples.end(), piece.samples.begin(), piece.samples.end());
        // Check the length again now, because a compressed file may contain more samples than its header
        // says.
        isLong_ = samples.size() > LongestInMemory;
        if (isLong_) return nullptr;
    }
    return whole_ = std::move(sound);
}

std::unique_ptr<platform::MediaClip> Sample::Stream() const {
    BackgroundUnpacking::UnpackFileNext(file_);
    std::string error;
    return platform::MediaClip::Open(
        platform::OpenWave(file_, error, BackgroundUnpacking::IsBeingUnpacked(file_)), error);
}

} // namespace ambrel
