#include "plugins/ambrel3d/Resample.h"

#include "plugins/ambrel3d/Float4.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

/// A source pixel and its weight in a pixel of the texture.
struct Share {
    int from;
    float weight;
};
using Shares = std::vector<Share>;

/// Calculates from which source pixels each pixel of a texture row or column is mixed, and with which
/// weights.
std::vector<Shares> ShareOut(int from, int to) {
    const double scale = static_cast<double>(from) / to;
    std::vector<Shares> all(to);
    for (int i = 0; i < to; ++i) {
        const double end = i * scale + scale;
        for (double at = i * scale; at < end;) {
            const double next = std::min(std::floor(at + 1), end);
            const double middle = (at + next) / 2 - 0.5;
            const double whole = std::floor(middle);
            const double part = middle - whole;
            const double weight = (next - at) / scale;
            const int first = static_cast<int>(whole) + from;
            all[i].push_back({first % from, static_cast<float>(weight * (1 - part))});
            if (part > 0) all[i].push_back({(first + 1) % from, static_cast<float>(weight * part)});
            at = next;
        }
    }
    return all;
}

} // namespace

void Resample(const PixelLines& picture, TextureLevel& texture) {
    const int width = picture.width;
    const std::vector<Shares> columns = ShareOut(width, texture.Size());
    const std::vector<Shares> rows = ShareOut(picture.height, texture.Size());
    std::vector<Float4> line(width);
    for (int y = 0; y < texture.Size(); ++y) {
        std::ranges::fill(line, Float4{});
        for (const auto& [from, weight] : rows[y]) {
            const uint8_t* pixel = picture.line(from);
            for (int x = 0; x < width; ++x, pixel += picture.bytesPerPixel)
                line[x] += Float4{float(pixel[0]), float(pixel[1]), float(pixel[2]), 0} * weight;
        }
        uint32_t* out = texture.Row(y);
        for (const Shares& column : columns) {
            Float4 sum = InAllComponents(0.5f);
            for (const auto& [from, weight] : column) sum += line[from] * weight;
            *out++ = uint32_t(sum[2]) << 16 | uint32_t(sum[1]) << 8 | uint32_t(sum[0]);
        }
    }
    texture.CopyEdgesToBorder();
}

} // namespace ambrel
