#include "engine/host/Geometry.h"

#include <initializer_list>

namespace ambrel {

namespace {

template <class Operation>
void Combine(double& own, double other, Operation operation) {
    if (!IsUnset(own) && !IsUnset(other)) own = operation(own, other);
}

template <class Operation>
Vector3& Combine(Vector3& own, const Vector3& other, Operation operation) {
    Combine(own.x, other.x, operation);
    Combine(own.y, other.y, operation);
    Combine(own.z, other.z, operation);
    return own;
}

} // namespace

void Rect::Set(double newX, double newY, double newWidth, double newHeight) {
    x = newX;
    y = newY;
    width = newWidth;
    height = newHeight;
}

void Rect::SetCorners(double x1, double y1, double x2, double y2) {
    Set(x1, y1, x2 - x1 + 1, y2 - y1 + 1);
}

Rect& Rect::operator+=(const Rect& other) {
    for (double Rect::*component :
         {&Rect::x, &Rect::y, &Rect::z, &Rect::width, &Rect::height, &Rect::depth}) {
        const double value = other.*component;
        if (IsUnset(value)) continue;
        this->*component = IsUnset(this->*component) ? value : this->*component + value;
    }
    return *this;
}

Vector3& Vector3::operator+=(const Vector3& other) {
    return Combine(*this, other, [](double a, double b) { return a + b; });
}

Vector3& Vector3::operator-=(const Vector3& other) {
    return Combine(*this, other, [](double a, double b) { return a - b; });
}

Vector3& Vector3::operator*=(const Vector3& other) {
    return Combine(*this, other, [](double a, double b) { return a * b; });
}

Vector3& Vector3::operator/=(const Vector3& other) {
    return Combine(*this, other, [](double a, double b) { return a / b; });
}

Vector3& Vector3::operator*=(double factor) {
    x *= factor;
    y *= factor;
    z *= factor;
    return *this;
}

Vector3 Vector3::Cross(const Vector3& other) const {
    return {y * other.z - z * other.y, z * other.x - x * other.z, x * other.y - y * other.x};
}

Vector3 Vector3::Normalised() const {
    Vector3 unit = *this;
    return unit /= Length();
}

void Vector3::Round() {
    for (double* value : {&x, &y, &z})
        if (!IsUnset(*value)) *value = std::floor(*value + 0.5);
}

void Vector3::RoundToInt() {
    for (double* value : {&x, &y, &z})
        if (!IsUnset(*value)) *value = RoundCoordinate(*value);
}

Colour Colour::Scaled(double factor) const {
    if (factor == 1.0) return Colour(Red(), Green(), Blue());
    const auto scale = [factor](int channel) {
        return factor < 1.0 ? static_cast<int>(channel * factor)
                            : channel + static_cast<int>((255 - channel) * (factor - 1));
    };
    return Colour(scale(Red()), scale(Green()), scale(Blue()));
}

Colour Colour::Contrasting() const {
    const auto opposite = [](int channel) {
        const int away = channel < 79 || channel > 177 ? 0 : channel < 128 ? 50 : -50;
        return 255 - channel + away;
    };
    return Colour(opposite(Red()), opposite(Green()), opposite(Blue()));
}

} // namespace ambrel
