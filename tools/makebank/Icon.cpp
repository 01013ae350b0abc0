#include "tools/makebank/Icon.h"

#include "tools/makebank/Drawing.h"

#include <fstream>

namespace {

constexpr int Sizes[] = {16, 32, 48, 64};

/// Returns the contents of a PNG file with transparency.
std::string PngOf(const Picture& picture) {
    std::string png;
    const auto append = [](void* to, const unsigned char* bytes, unsigned count) {
        static_cast<std::string*>(to)->append(reinterpret_cast<const char*>(bytes), count);
        return CAIRO_STATUS_SUCCESS;
    };
    if (cairo_surface_write_to_png_stream(picture.Surface(), append, &png) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error("cannot make a picture of the icon");
    return png;
}

Picture Scaled(const Picture& large, int size) {
    Picture small(size, size);
    const std::unique_ptr<cairo_t, Picture::Destroy> context(cairo_create(small.Surface()));
    cairo_scale(context.get(), double(size) / large.Width(), double(size) / large.Height());
    cairo_set_source_surface(context.get(), large.Surface(), 0, 0);
    cairo_pattern_set_filter(cairo_get_source(context.get()), CAIRO_FILTER_BEST);
    cairo_paint(context.get());
    return small;
}

/// Returns a number with the lowest byte first.
std::string Number(uint32_t value, int bytes) {
    std::string text;
    for (int i = 0; i < bytes; ++i) text += static_cast<char>(value >> 8 * i);
    return text;
}

} // namespace

void DrawIcon(const std::string& drawing, const std::string& iconFile) {
    Cell cell;
    cell.width = cell.height = 0; // 0 stands for the size of the drawing
    const Picture large = Draw(std::vector{drawing}, cell);
    constexpr int count = std::size(Sizes);
    std::string directory = Number(0, 2) + Number(1, 2) + Number(count, 2);
    std::string pictures;
    for (const int size : Sizes) {
        const std::string png = PngOf(Scaled(large, size));
        const auto offset = static_cast<uint32_t>(6 + 16 * count + pictures.size());
        directory += Number(size, 1) + Number(size, 1) + Number(0, 2) + Number(1, 2) + Number(32, 2) +
                     Number(static_cast<uint32_t>(png.size()), 4) + Number(offset, 4);
        pictures += png;
    }
    if (!(std::ofstream(iconFile, std::ios::binary) << directory << pictures).flush())
        throw std::runtime_error("cannot write " + iconFile);
}
