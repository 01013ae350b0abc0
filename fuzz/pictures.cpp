#include "platform/media/LazyLibav.h"
#include "plugins/pictureport/PictureReader.h"

#include <cstdlib>

namespace ambrel {

/// Largest number of pixels that is accepted. Larger pictures would only take time.
int64_t MaximumPixelCount() {
    return 1 << 18;
}

} // namespace ambrel

using namespace ambrel;

/// Tests the picture formats that only the plug-in for pictures can read. The first byte of the input selects
/// the file name extension.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr const char* extensions[] = {"", "tga", "pcx", "pict", "ras", "pcd", "wbmp", "tif"};
    if (size == 0 || !platform::HasLibav()) return 0;
    const Picture picture = ReadPicture({data + 1, size - 1}, extensions[data[0] % std::size(extensions)]);
    if (picture && (picture->width < 1 || picture->height < 1)) std::abort();
    return 0;
}
