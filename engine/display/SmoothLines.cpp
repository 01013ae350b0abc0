#include "engine/display/SmoothLines.h"

#include "engine/display/Bitmap.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace ambrel {

void SmoothLines::Add(const Vector3& from, const Vector3& to, double width) {
    if (!std::isfinite(from.x + from.y + to.x + to.y)) return;
    // Limit for coordinates. Larger numbers are not precise enough to tell pixels apart.
    static constexpr double farthest = 1e9;
    const auto cut = [](double value) { return std::clamp(value, -farthest, farthest); };
    lines_.push_back({cut(from.x), cut(from.y), cut(to.x), cut(to.y), width / 2});
}

void SmoothLines::AddCircle(const Vector3& centre, double radius, double width) {
    constexpr double chord = 4;
    const int count = std::clamp(static_cast<int>(2 * std::numbers::pi * radius / chord), 12, 720);
    const auto at = [&](int i) {
        const double angle = 2 * std::numbers::pi * i / count;
        return Vector3{centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle), 0};
    };
    for (int i = 0; i < count; ++i) Add(at(i), at(i + 1), width);
}

/// Calculates how much of each pixel a line covers. To be fast, only checks the pixels near the line.
void SmoothLines::AddLineCoverage(const Line& line) {
    const double dx = line.x2 - line.x1, dy = line.y2 - line.y1;
    const bool steep = std::fabs(dy) > std::fabs(dx);
    const double alongStart = steep ? line.y1 : line.x1, alongLength = steep ? dy : dx;
    const double acrossStart = steep ? line.x1 : line.y1,
                 slope = alongLength ? (steep ? dx : dy) / alongLength : 0;
    const double reach = line.radius + 0.5;
    const double acrossReach = reach * std::sqrt(1 + slope * slope);
    const double scale = alongLength ? 1 / (dx * dx + dy * dy) : 0;

    // Returns the first whole pixel at or after a position, but at least `least`. The position is a double,
    // because the ends of a line may be outside the range of integers.
    const auto firstInside = [](double value, int least) {
        return static_cast<int>(std::clamp(std::ceil(value), double(least), double(INT32_MAX / 2)));
    };
    const auto lastInside = [](double value, int most) {
        return static_cast<int>(std::clamp(std::floor(value), double(INT32_MIN / 2), double(most)));
    };
    const int nearAlong = steep ? top_ : left_, farAlong = nearAlong + (steep ? height_ : width_) - 1;
    const int nearAcross = steep ? left_ : top_, farAcross = nearAcross + (steep ? width_ : height_) - 1;
    const int last = lastInside(std::max(alongStart, alongStart + alongLength) + reach, farAlong);
    for (int i = firstInside(std::min(alongStart, alongStart + alongLength) - reach, nearAlong); i <= last;
         ++i) {
        const double onLine = alongLength < 0 ? std::clamp(i - alongStart, alongLength, 0.0)
                                              : std::clamp(i - alongStart, 0.0, alongLength);
        const double middle = acrossStart + onLine * slope;
        const int lastAcross = lastInside(middle + acrossReach, farAcross);
        for (int j = firstInside(middle - acrossReach, nearAcross); j <= lastAcross; ++j) {
            const int x = steep ? j : i, y = steep ? i : j;
            const double fromX = x - line.x1, fromY = y - line.y1;
            const double t = std::clamp((fromX * dx + fromY * dy) * scale, 0.0, 1.0);
            const double missX = fromX - t * dx, missY = fromY - t * dy;
            const double cover = reach - std::sqrt(missX * missX + missY * missY);
            if (cover <= 0) continue;
            const size_t index = size_t(y - top_) * width_ + (x - left_);
            const auto value = static_cast<uint8_t>(std::min(cover, 1.0) * 255);
            if (!coverage_[index]) covered_.push_back(static_cast<uint32_t>(index));
            coverage_[index] = std::max(coverage_[index], value);
        }
    }
}

void SmoothLines::Paint(Bitmap& target, const Colour& colour) {
    const BitmapLock lock(target);
    const PixelRect clip = target.GetClipPixels();
    left_ = clip.left;
    top_ = clip.top;
    width_ = clip.right - clip.left;
    height_ = clip.bottom - clip.top;
    if (lock && width_ > 0 && height_ > 0) {
        coverage_.resize(std::max(coverage_.size(), size_t(width_) * height_));
        for (const Line& line : lines_) AddLineCoverage(line);
        for (const uint32_t index : covered_) {
            const int x = left_ + static_cast<int>(index % width_),
                      y = top_ + static_cast<int>(index / width_);
            const int cover = coverage_[index];
            coverage_[index] = 0;
            const Colour under = target.GetPixelColour(x, y);
            const auto mix = [cover](int from, int to) { return from + (to - from) * cover / 255; };
            target.SetPixelColour(x, y,
                                  {mix(under.Red(), colour.Red()), mix(under.Green(), colour.Green()),
                                   mix(under.Blue(), colour.Blue())});
        }
        covered_.clear();
    }
    lines_.clear();
}

} // namespace ambrel
