#include "platform/media/WaveFile.h"

#include "platform/media/LazyLibav.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <thread>

namespace ambrel::platform {

namespace {

struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using FilePtr = std::unique_ptr<std::FILE, CloseFile>;

enum class Coding : uint16_t { Whole = 1, Floating = 3, SeeExtension = 0xFFFE };

/// Format and position of the samples in the file.
struct Layout {
    Coding coding{};
    uint32_t channels = 0;
    uint32_t sampleRate = 0;
    uint32_t sampleSize = 0; ///< bytes per sample
    int64_t start = 0;
    int64_t size = 0;

    bool IsPlain() const {
        return coding == Coding::Whole ? sampleSize >= 1 && sampleSize <= 4
                                       : coding == Coding::Floating && sampleSize == 4;
    }
    int64_t FrameSize() const { return int64_t{channels} * sampleSize; }
    int64_t Frames() const { return size / FrameSize(); }
};

template <class T>
T Number(const uint8_t* bytes) {
    T value;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

bool ReadFormat(const uint8_t* bytes, size_t size, Layout& layout) {
    constexpr size_t Plain = 16, Extended = 40, RealCoding = 24;
    constexpr uint32_t HighestRate = 1'000'000;
    if (size < Plain) return false;
    layout.coding = Number<Coding>(bytes);
    if (layout.coding == Coding::SeeExtension && size >= Extended)
        layout.coding = Number<Coding>(bytes + RealCoding);
    layout.channels = Number<uint16_t>(bytes + 2);
    layout.sampleRate = Number<uint32_t>(bytes + 4);
    layout.sampleSize = Number<uint16_t>(bytes + 14) / 8;
    return layout.channels > 0 && layout.sampleRate > 0 && layout.sampleRate <= HighestRate;
}

FilePtr OpenFile(const std::string& name, int64_t& size) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(name, error)) return nullptr; // opening a pipe would block forever
    size = static_cast<int64_t>(std::filesystem::file_size(name, error));
    return FilePtr(std::fopen(name.c_str(), "rbe"));
}

/// Reads the format and position of the samples. Returns null or an error message.
const char* ReadLayout(std::FILE* file, int64_t fileSize, Layout& layout) {
    constexpr int MostChunks = 1000; // a damaged file may seem to contain millions of chunks
    uint8_t header[12];
    if (std::fread(header, 1, sizeof header, file) != sizeof header || std::memcmp(header, "RIFF", 4) != 0 ||
        std::memcmp(header + 8, "WAVE", 4) != 0)
        return "This is not a waveform-audio file.";
    uint8_t format[40];
    size_t formatSize = 0;
    bool hasFormat = false, hasData = false;
    int64_t at = sizeof header;
    for (int chunk = 0; chunk < MostChunks && !(hasFormat && hasData); ++chunk) {
        constexpr int64_t HeaderSize = 8;
        if (fseeko(file, at, SEEK_SET) != 0 || std::fread(header, 1, HeaderSize, file) != HeaderSize) break;
        const int64_t length = Number<uint32_t>(header + 4);
        at += HeaderSize;
        if (!hasFormat && std::memcmp(header, "fmt ", 4) == 0) {
            hasFormat = true;
            formatSize = std::fread(format, 1, std::min<size_t>(length, sizeof format), file);
        } else if (!hasData && std::memcmp(header, "data", 4) == 0) {
            hasData = true;
            layout.start = at;
            layout.size = std::min(length, fileSize - at); // if the file is cut off, play what there is
        }
        at += length + length % 2;
    }
    if (!hasFormat) return "Waveform-audio file has no 'FMT' chunk.";
    if (!ReadFormat(format, formatSize, layout)) return "Failed to read format chunk.";
    if (!hasData) return "Waveform-audio file has no data chunk.";
    const bool isEmpty = layout.size <= 0 || (layout.IsPlain() && layout.Frames() == 0);
    return isEmpty ? "The data chunk contains no data." : nullptr;
}

class WaveDecoder : public MediaDecoder {
public:
    WaveDecoder(std::string name, FilePtr file, const Layout& layout, int64_t arrivingSize)
        : name_(std::move(name)), file_(std::move(file)), layout_(layout), arrivingSize_(arrivingSize) {
        info_.hasSound = info_.canSeek = true;
        info_.sampleRate = static_cast<int>(layout.sampleRate);
        info_.duration = static_cast<double>(layout.Frames()) / layout.sampleRate;
        info_.codec = "PCM";
        GoTo(0);
    }

    bool DecodeNextSound(MediaSound& sound, bool* later) override {
        constexpr int64_t PieceSize = 1 << 15;
        const int64_t frameSize = layout_.FrameSize();
        const int64_t wanted =
            std::min(std::max<int64_t>(PieceSize / frameSize, 1), layout_.Frames() - next_);
        bytes_.resize(static_cast<size_t>(wanted * frameSize));
        const size_t frames = std::fread(bytes_.data(), static_cast<size_t>(frameSize), wanted, file_.get());
        if (frames == 0)
            return arrivingSize_ > 0 && wanted > 0 && GoOnInWhole(later) && DecodeNextSound(sound, later);
        sound.time = static_cast<double>(next_) / layout_.sampleRate;
        sound.samples.resize(frames);
        Convert(sound.samples);
        next_ += static_cast<int64_t>(frames);
        return true;
    }

    bool Seek(double time) override {
        return GoTo(std::llround(std::clamp(time, 0.0, info_.duration) * layout_.sampleRate));
    }

private:
    bool GoTo(int64_t frame) {
        next_ = frame;
        return fseeko(file_.get(), layout_.start + frame * layout_.FrameSize(), SEEK_SET) == 0;
    }

    /// Called if the file was opened while it was still being unpacked, and all available samples have been
    /// read. Opens the complete file, or sets `later` if it is not there yet.
    bool GoOnInWhole(bool* later) {
        std::error_code error;
        const auto size = static_cast<int64_t>(std::filesystem::file_size(name_, error));
        if (!error && size == arrivingSize_) {
            if (later) *later = true;
            return false;
        }
        arrivingSize_ = 0;
        FilePtr whole(error ? nullptr : std::fopen(name_.c_str(), "rbe"));
        if (!whole) return false;
        file_ = std::move(whole);
        return GoTo(next_);
    }

    void Convert(std::vector<SoundSample>& samples) const {
        if (layout_.coding == Coding::Floating) {
            return Convert(samples, [](const uint8_t* at) {
                const auto value = Number<float>(at);
                return static_cast<int>(32767 * (value > -1 ? std::min(value, 1.0f) : -1));
            });
        }
        if (layout_.sampleSize == 1)
            return Convert(samples, [](const uint8_t* at) { return (*at - 128) * 256; });
        // Samples of more than 16 bits are reduced to their two most significant bytes.
        const uint32_t lower = layout_.sampleSize - 2;
        Convert(samples, [lower](const uint8_t* at) { return int{Number<int16_t>(at + lower)}; });
    }

    /// Converts samples to stereo. Mono is played on both sides. More than two channels are mixed to mono.
    template <class Read>
    void Convert(std::vector<SoundSample>& samples, Read read) const {
        const uint8_t* at = bytes_.data();
        const auto next = [&] {
            const int value = read(at);
            at += layout_.sampleSize;
            return value;
        };
        for (SoundSample& sample : samples) {
            if (layout_.channels == 2) {
                for (int16_t& side : sample) side = static_cast<int16_t>(next());
                continue;
            }
            int64_t sum = 0;
            for (uint32_t channel = 0; channel < layout_.channels; ++channel) sum += next();
            sample.fill(static_cast<int16_t>(sum / layout_.channels));
        }
    }

    const std::string name_;
    FilePtr file_;
    const Layout layout_;
    int64_t arrivingSize_; ///< size of the part that was unpacked first; 0 once the complete file is open
    int64_t next_ = 0;     ///< next frame to read; a frame has one sample for each channel
    std::vector<uint8_t> bytes_;
};

bool ReadLayout(const std::string& name, Layout& layout) {
    int64_t size = 0;
    const FilePtr file = OpenFile(name, size);
    return file && !ReadLayout(file.get(), size, layout);
}

} // namespace

std::unique_ptr<MediaDecoder> OpenWave(const std::string& name, std::string& error, bool isArriving) {
    int64_t size = 0;
    FilePtr file = OpenFile(name, size);
    Layout layout;
    const char* problem =
        file ? ReadLayout(file.get(), isArriving ? INT64_MAX : size, layout) : "Failed to open file.";
    if (problem) {
        error = problem;
        return nullptr;
    }
    if (layout.IsPlain())
        return std::make_unique<WaveDecoder>(name, std::move(file), layout, isArriving ? size : 0);
    std::unique_ptr<MediaDecoder> decoder = MediaDecoder::Open(name, error);
    if (decoder && decoder->Info().hasSound) return decoder;
    error = "Unsupported format.";
    return nullptr;
}

bool IsPlainWave(const std::string& name) {
    Layout layout;
    return ReadLayout(name, layout) && layout.IsPlain();
}

void PreloadWaveDecoder(const std::string& name) {
    Layout layout;
    if (!ReadLayout(name, layout) || layout.IsPlain()) return;
    try {
        static const std::jthread loading(HasLibav);
    } catch (const std::system_error&) {
        // If no thread can be started, the libraries are loaded with the first sound.
    }
}

} // namespace ambrel::platform
