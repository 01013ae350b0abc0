#include "engine/display/Bitmap.h"
#include "engine/display/files/JpegReader.h"
#include "engine/host/files/VeltroFile.h"

using namespace ambrel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    MemoryFile file({data, size});
    int width = 0, height = 0;
    // Skip large pictures, which only take time.
    if (!ReadJPEGSize(file, width, height) || int64_t{width} * height > 1 << 22) return 0;
    file.Seek(0, VeltroFile::FromStart);
    Bitmap bitmap;
    bitmap.Create({.width = 1, .height = 1, .depth = 32});
    LoadJPEG(bitmap, file, true);
    return 0;
}
