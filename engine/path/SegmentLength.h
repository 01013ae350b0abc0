#pragma once

#include <array>

namespace ambrel {

class Spline;

/// The way along one real segment of a path, in space.
class SegmentLength {
public:
    SegmentLength(const Spline& curve, int segment);

    double Whole() const { return whole_; }
    /// The curve's parameter at the end of this part of the way, both from 0 to 1.
    double ParameterAt(double part) const;

private:
    double SpeedAt(double t) const;
    /// The way from one parameter to another.
    double Between(double from, double to) const;

    std::array<double, 5> squaredSpeed_{}; ///< as a polynomial of the parameter
    struct Piece {
        double from, to, length;
    };
    std::array<Piece, 12> pieces_{}; ///< each can be measured with few steps
    int pieceCount_ = 0;
    double whole_ = 0;
};

} // namespace ambrel
