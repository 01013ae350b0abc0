#include "engine/display/files/GraphicsException.h"
#include "engine/display/files/PngDecoder.h"

#include <algorithm>
#include <vector>
#include <zlib.h>

using namespace ambrel;

namespace {

uint32_t Load32(const uint8_t* at) {
    return uint32_t(at[0]) << 24 | at[1] << 16 | at[2] << 8 | at[3];
}

/// Corrects the checksum of each chunk, so that files changed by the test are accepted.
void MendSums(std::vector<uint8_t>& file) {
    for (size_t at = 8; at + 12 <= file.size();) {
        const size_t size = Load32(&file[at]);
        if (size > file.size() - at - 12) return;
        const uint32_t sum = static_cast<uint32_t>(crc32(0, &file[at + 4], static_cast<uInt>(size + 4)));
        for (int i = 0; i < 4; ++i) file[at + 8 + size + i] = static_cast<uint8_t>(sum >> (24 - 8 * i));
        at += size + 12;
    }
}

} // namespace

/// Tests reading a PNG file. The first byte of the input selects the depth of the bitmap and whether the
/// bitmap gets the size of the picture.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    std::vector<uint8_t> bytes(data + 1, data + size);
    MendSums(bytes);
    MemoryFile file(bytes);
    int width = 33;
    int height = 21;
    try {
        if (data[0] & 4) PngDecoder().ReadSize(file, width, height);
        file.Seek(0, VeltroFile::FromStart);
        Bitmap bitmap;
        bitmap.Create(
            {.width = std::min(width, 500), .height = std::min(height, 500), .depth = 8 + data[0] % 4 * 8});
        BitmapLock lock(bitmap);
        PngDecoder().Decode(file, bitmap);
    } catch (const EPngError&) {
    } catch (const veltroFileException&) {
    }
    return 0;
}
