#include "engine/display/metafile/Metafile.h"

using namespace ambrel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const auto metafile = Metafile::Read({data, data + size});
    if (!metafile) return 0;
    Bitmap bitmap;
    bitmap.Create({.width = 64, .height = 48, .depth = 32});
    metafile->Play(bitmap, {0, 0, 64, 48});
    return 0;
}
