#include "platform/media/WaveFile.h"

#include <cstdlib>
#include <fstream>
#include <string>
#include <unistd.h>

using namespace ambrel::platform;

namespace {

/// A temporary file, because sounds are read from files.
struct SoundFile {
    std::string name = "/tmp/fuzz-wave" + std::to_string(getpid()) + ".wav";
    ~SoundFile() { unlink(name.c_str()); }
};

} // namespace

/// Reads a sound file from the start, then again from the middle.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const SoundFile file;
    std::ofstream(file.name, std::ios::binary).write(reinterpret_cast<const char*>(data), size);
    std::string error;
    IsPlainWave(file.name);
    const auto decoder = OpenWave(file.name, error);
    if (!decoder) return error.empty() ? std::abort(), 0 : 0;
    constexpr int MostPieces = 50;
    for (int round = 0; round < 2; ++round) {
        MediaSound piece;
        for (int i = 0; i < MostPieces && decoder->DecodeNextSound(piece); ++i) {
        }
        decoder->Seek(decoder->Info().duration / 2);
    }
    return 0;
}
