#pragma once

#include <cmath>
#include <cstdint>

namespace ambrel {

/// Marks a coordinate as not set. If a function gets such a coordinate, it leaves the existing value
/// unchanged.
constexpr double COORD_UNSET = -65000.0;

/// Largest difference between two coordinates that count as equal. Do not change it, because stored files
/// rely on exactly this value (1e-8 in single precision).
constexpr double Tolerance = static_cast<double>(1e-8f);

/// True if the values differ by no more than the tolerance, or if one of them is NaN.
inline bool NearlyEqual(double a, double b) {
    return !(std::fabs(a - b) > Tolerance);
}

/// Rounds to the nearest integer. A value that is too small by a tiny error, e.g. 1.4999999999 instead of
/// 1.5, is rounded like the correct value. Returns INT32_MIN if the value is out of range.
inline int32_t RoundCoordinate(double value) {
    const double whole = std::nearbyint(value + Tolerance);
    return whole >= -2147483648.0 && whole <= 2147483647.0 ? static_cast<int32_t>(whole) : INT32_MIN;
}

inline bool IsUnset(double value) {
    return RoundCoordinate(value) == -65000;
}

/// A position and size. Pixels are inclusive: the right edge is x + width - 1.
struct Rect {
    double x = COORD_UNSET;
    double y = COORD_UNSET;
    double z = COORD_UNSET;
    double width = COORD_UNSET;
    double height = COORD_UNSET;
    double depth = COORD_UNSET;
    uint8_t flag = 0;

    Rect() = default;
    Rect(double x, double y, double width, double height) : x(x), y(y), width(width), height(height) {}
    Rect(double x, double y, double z, double width, double height, double depth)
        : x(x), y(y), z(z), width(width), height(height), depth(depth) {}

    void Set(double x, double y, double width, double height);
    void SetCorners(double x1, double y1, double x2, double y2);
    void SetRight(double right) { width = right - x + 1; }
    void SetBottom(double bottom) { height = bottom - y + 1; }
    double Right() const { return x + width - 1; }
    double Bottom() const { return y + height - 1; }
    /// True if the rectangles have a common area. It is not enough if their edges touch.
    bool Overlaps(const Rect& other) const {
        return x < other.x + other.width && other.x < x + width && y < other.y + other.height &&
               other.y < y + height;
    }

    /// Adds position and size of `other`. Values that are not set in `other` change nothing. Values that are
    /// only set in `other` are copied.
    Rect& operator+=(const Rect& other);
    friend bool operator==(const Rect&, const Rect&) = default;
};

/// Three coordinates. Operators with two vectors only change coordinates that are set in both. Multiplying or
/// dividing by a number changes all.
struct Vector3 {
    double x = 0;
    double y = 0;
    double z = 0;

    Vector3& operator+=(const Vector3& other);
    Vector3& operator-=(const Vector3& other);
    Vector3& operator*=(const Vector3& other);
    Vector3& operator/=(const Vector3& other);
    Vector3& operator*=(double factor);
    Vector3& operator/=(double divisor) { return *this *= 1 / divisor; }
    friend Vector3 operator+(Vector3 a, const Vector3& b) { return a += b; }
    friend Vector3 operator-(Vector3 a, const Vector3& b) { return a -= b; }
    friend Vector3 operator/(Vector3 a, const Vector3& b) { return a /= b; }
    friend Vector3 operator/(Vector3 a, double divisor) { return a /= divisor; }
    friend bool operator==(const Vector3&, const Vector3&) = default;

    double Dot(const Vector3& other) const { return x * other.x + y * other.y + z * other.z; }
    double Length() const { return std::sqrt(Dot(*this)); }
    Vector3 Cross(const Vector3& other) const;
    Vector3 Normalised() const;
    /// Rounds each coordinate to floor(value + 0.5), except those that are not set.
    void Round();
    /// Rounds each coordinate with RoundCoordinate, except those that are not set.
    void RoundToInt();
};

/// A colour as 0xAARRGGBB. The default is opaque black.
struct Colour {
    uint32_t argb = 0xFF000000;

    constexpr Colour() = default;
    constexpr Colour(int red, int green, int blue)
        : argb(0xFF000000 | (red & 0xFF) << 16 | (green & 0xFF) << 8 | (blue & 0xFF)) {}
    static constexpr Colour FromArgb(uint32_t argb) {
        Colour colour;
        colour.argb = argb;
        return colour;
    }

    void Set(int red, int green, int blue) { *this = Colour(red, green, blue); }
    constexpr uint8_t Red() const { return argb >> 16 & 0xFF; }
    constexpr uint8_t Green() const { return argb >> 8 & 0xFF; }
    constexpr uint8_t Blue() const { return argb & 0xFF; }
    constexpr uint8_t Alpha() const { return argb >> 24; }
    friend constexpr bool operator==(const Colour&, const Colour&) = default;

    /// Returns a darker colour for factors below 1.0, and a lighter colour for factors above 1.0. A factor of
    /// 2.0 gives white.
    Colour Scaled(double factor) const;
    /// Returns a colour that is easy to see on a background of this colour.
    Colour Contrasting() const;
};

} // namespace ambrel
