#include "engine/display/files/CutOffPicture.h"

#include "engine/host/files/WholeFile.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace ambrel {

namespace {

using Bytes = std::vector<uint8_t>;

/// True if the end of the JPEG picture is missing. Data that other programs have appended after the picture
/// are ignored.
bool IsJpegCutOff(const Bytes& bytes) {
    constexpr uint8_t Mark = 0xFF, Stuffing = 0, FirstWithoutLength = 0xD0, EndOfPicture = 0xD9;
    size_t at = 2;
    while ((at = std::find(bytes.begin() + at, bytes.end(), Mark) - bytes.begin()) + 1 < bytes.size()) {
        const uint8_t kind = bytes[at + 1];
        if (kind == EndOfPicture) return false;
        if (kind == Mark) {
            ++at;
        } else if (kind == Stuffing || (kind >= FirstWithoutLength && kind < EndOfPicture)) {
            at += 2;
        } else {
            if (at + 3 >= bytes.size()) return true;
            at = std::min<size_t>(at + 2 + (bytes[at + 2] << 8 | bytes[at + 3]), bytes.size());
        }
    }
    return true;
}

bool IsPngCutOff(const Bytes& bytes) {
    constexpr size_t Signature = 8, AroundData = 12;
    for (size_t at = Signature; at + AroundData <= bytes.size();) {
        if (std::memcmp(&bytes[at + 4], "IEND", 4) == 0) return false;
        size_t size = 0;
        for (int i = 0; i < 4; ++i) size = size << 8 | bytes[at + i];
        at += size + AroundData;
    }
    return true;
}

} // namespace

bool IsPictureFileIncomplete(const WString& name) {
    const std::optional<Bytes> file = ReadWholeFile(name);
    if (!file) return false;
    const Bytes& bytes = *file;
    const auto startsWith = [&bytes](std::initializer_list<uint8_t> start) {
        return bytes.size() > start.size() && std::equal(start.begin(), start.end(), bytes.begin());
    };
    return (startsWith({0xFF, 0xD8, 0xFF}) && IsJpegCutOff(bytes)) ||
           (startsWith({0x89, 'P', 'N', 'G'}) && IsPngCutOff(bytes));
}

} // namespace ambrel
