#pragma once

namespace ambrel::platform {

struct Point {
    int x = 0;
    int y = 0;
    friend constexpr bool operator==(const Point&, const Point&) = default;
};

struct Size {
    int width = 0;
    int height = 0;
    friend constexpr bool operator==(const Size&, const Size&) = default;
};

/// A rectangle of whole pixels. Right() and Bottom() are exclusive.
struct Area {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    constexpr int Right() const { return x + width; }
    constexpr int Bottom() const { return y + height; }
    constexpr bool IsEmpty() const { return width <= 0 || height <= 0; }
    constexpr bool Contains(Point point) const {
        return point.x >= x && point.y >= y && point.x < Right() && point.y < Bottom();
    }
    /// Returns the smallest rectangle that contains both rectangles. An empty rectangle is ignored.
    Area United(const Area& other) const;
    Area Intersected(const Area& other) const;
    friend constexpr bool operator==(const Area&, const Area&) = default;
};

} // namespace ambrel::platform
