#include "engine/path/SegmentLength.h"

#include "engine/path/Spline.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

SegmentLength::SegmentLength(const Spline& curve, int segment) {
    double hull[12];
    curve.GetSegmentHull(segment, hull, {0, 2});
    // `a`, `b` and `c` describe the speed on the axis with the largest movement. At the curve parameter t, it
    // is a + b t + c t².
    double widest = 0, a = 0, b = 0, c = 0;
    for (int axis = 0; axis < 3; ++axis) {
        const double leaving = 3 * (hull[3 + axis] - hull[axis]),
                     middle = 3 * (hull[6 + axis] - hull[3 + axis]),
                     arriving = 3 * (hull[9 + axis] - hull[6 + axis]);
        const double slope = 2 * (middle - leaving), bend = leaving - 2 * middle + arriving;
        squaredSpeed_[0] += leaving * leaving;
        squaredSpeed_[1] += 2 * leaving * slope;
        squaredSpeed_[2] += slope * slope + 2 * leaving * bend;
        squaredSpeed_[3] += 2 * slope * bend;
        squaredSpeed_[4] += bend * bend;
        const double width = std::fabs(leaving) + std::fabs(middle) + std::fabs(arriving);
        if (width > widest) {
            widest = width;
            a = leaving;
            b = slope;
            c = bend;
        }
    }
    if (widest == 0) return;

    // The length is calculated in several parts. `corners` contains the curve parameters at which a part
    // begins or ends. A part must end where the curve reverses its direction. Otherwise, its length would be
    // imprecise.
    std::array<double, 4> corners{0, 1, 1, 1};
    int last = 1;
    const double root = b * b - 4 * a * c;
    if (root > 0) {
        const double q = -(b + std::copysign(std::sqrt(root), b)) / 2;
        for (const double t : {q / c, a / q})
            if (t > 0 && t < 1) corners[last++] = t;
        std::sort(corners.begin(), corners.begin() + last);
        corners[last] = 1;
    }
    constexpr int PiecesBetweenCorners = 4;
    for (int corner = 0; corner < last; ++corner) {
        const double length = (corners[corner + 1] - corners[corner]) / PiecesBetweenCorners;
        for (int i = 0; i < PiecesBetweenCorners; ++i) {
            const double from = corners[corner] + i * length, to = from + length;
            pieces_[pieceCount_++] = {from, to, LengthBetween(from, to)};
            whole_ += pieces_[pieceCount_ - 1].length;
        }
    }
}

double SegmentLength::CurveSpeedAt(double t) const {
    double squared = 0;
    for (int power = 4; power >= 0; --power) squared = squared * t + squaredSpeed_[power];
    return std::sqrt(std::max(squared, 0.0));
}

/// Integrates the speed by Gauss-Legendre quadrature.
double SegmentLength::LengthBetween(double from, double to) const {
    constexpr double Inner = 0.5384693101056831, Outer = 0.9061798459386640;
    constexpr double MiddleWeight = 128.0 / 225, InnerWeight = 0.4786286704993665,
                     OuterWeight = 0.2369268850561891;
    const double middle = (from + to) / 2, half = (to - from) / 2;
    const auto pair = [&](double way) {
        return CurveSpeedAt(middle - way * half) + CurveSpeedAt(middle + way * half);
    };
    return half *
           (MiddleWeight * CurveSpeedAt(middle) + InnerWeight * pair(Inner) + OuterWeight * pair(Outer));
}

double SegmentLength::CurveParameterAtFraction(double part) const {
    if (!(whole_ > 0) || part <= 0 || part >= 1) return std::clamp(part, 0.0, 1.0);
    double left = part * whole_;
    int i = 0;
    while (i + 1 < pieceCount_ && left > pieces_[i].length) left -= pieces_[i++].length;
    // The wanted curve parameter is in this part of the segment. Search for it with Newton's method.
    const Piece& piece = pieces_[i];
    double low = piece.from, high = piece.to;
    double t = piece.length > 0 ? low + (high - low) * std::min(left / piece.length, 1.0) : low;
    constexpr int MostSteps = 30;
    constexpr double CloseEnough = 1e-8;
    for (int step = 0; step < MostSteps; ++step) {
        const double missing = left - LengthBetween(piece.from, t);
        if (std::fabs(missing) <= CloseEnough * whole_) break;
        (missing > 0 ? low : high) = t;
        t += missing / CurveSpeedAt(t);
        if (!(t > low && t < high)) t = (low + high) / 2;
    }
    return t;
}

} // namespace ambrel
