#pragma once

#include <array>

namespace ambrel {

class Spline;

/// Calculates the length of the curve between two consecutive control points, in pixels, and the length of
/// parts of it.
class SegmentLength {
public:
    SegmentLength(const Spline& curve, int segment);

    double TotalLength() const { return whole_; }
    /// Returns the curve parameter at which this fraction of the length is reached. Parameter and fraction
    /// are between 0 and 1.
    double CurveParameterAtFraction(double part) const;

private:
    double CurveSpeedAt(double t) const;
    /// Returns the length of the curve between two curve parameters.
    double LengthBetween(double from, double to) const;

    std::array<double, 5> squaredSpeed_{}; ///< coefficients of a polynomial in the curve parameter
    struct Piece {
        double from, to, length;
    };
    std::array<Piece, 12> pieces_{}; ///< parts of the segment that are short enough for precise integration
    int pieceCount_ = 0;
    double whole_ = 0;
};

} // namespace ambrel
