#pragma once

#include <cmath>
#include <cstdint>

namespace ambrel {

/// "Leave this component as it is."
constexpr double COORD_UNSET = -65000.0;

/// Single-precision 1e-8 widened: stored files and the rounding of coordinates rely on this very value.
constexpr double Tolerance = static_cast<double>(1e-8f);

/// False only when the values differ by more than the tolerance; so true for a NaN.
inline bool NearlyEqual(double a, double b) { return !(std::fabs(a - b) > Tolerance); }

/// The nearest whole number after adding the tolerance, so that a half that arithmetic left just below
/// goes up. Out of range gives the smallest int32, as a processor's conversion does.
inline int32_t RoundCoordinate(double value) {
    const double whole = std::nearbyint(value + Tolerance);
    return whole >= -2147483648.0 && whole <= 2147483647.0 ? static_cast<int32_t>(whole) : INT32_MIN;
}

inline bool IsUnset(double value) { return RoundCoordinate(value) == -65000; }

/// A placement. Pixels are inclusive: the right edge is x + width - 1.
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

    /// Adds the components that are set in both, and takes over those set only in the other.
    Rect& operator+=(const Rect& other);
    friend bool operator==(const Rect&, const Rect&) = default;
};

/// Where one side of an operation between two vectors is unset, the left component stays as it is.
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
    /// Set components become floor(value + 0.5).
    void Round();
    /// Set components become RoundCoordinate(value).
    void RoundToInt();
};

/// 0xAARRGGBB; opaque black at first.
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

    /// Darker below 1.0, lighter above, white at 2.0.
    Colour Scaled(double factor) const;
    /// A colour that stands out against this one.
    Colour Contrasting() const;
};

} // namespace ambrel
