#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace ambrel {

/// The dimensions of a spline that a call works on, both ends included.
struct DimensionRange {
    int first = 0;
    int last = INT32_MAX;
};

/// A cubic curve through control points in any number of independent dimensions.
///
/// The first and the last point only shape the tangents: the curve runs from point 1 to point
/// PointCount() - 2. Segment i is the span from point i to point i + 1; its length is whatever the owner
/// gives it (a path stores seconds), and "distance" is measured along these lengths.
///
/// The first three dimensions are a place, and the next three a size. Between two equal places the curve
/// stands still, and a size stays between its neighbours.
class Spline {
public:
    static constexpr int MinPoints = 4;

    explicit Spline(int dimensions);

    int PointCount() const { return static_cast<int>(segments_.size()); }
    int DimensionCount() const { return dimensions_; }
    /// The segment that ends the curve; segments 1 to this one are real.
    int LastSegment() const { return PointCount() - 3; }

    /// New dimensions hold 0 in every point.
    void SetDimensions(int count);
    void AddDimensions(int count) { SetDimensions(dimensions_ + count); }
    /// New points hold 0 in every dimension. There are always at least four.
    void SetPoints(int count);
    /// `values` holds one number for each dimension of the range; the others start at 1.
    void InsertPoint(int index, const double* values, DimensionRange range = {});
    void RemovePoint(int index);
    /// Reverses the values of the points, and the segments between them.
    void ReversePoints(int first, int last, DimensionRange range = {});

    double Value(int point, int dimension) const { return values_[Offset(point) + dimension]; }
    void SetValue(int point, int dimension, double value) { values_[Offset(point) + dimension] = value; }
    /// Point after point, all dimensions of each.
    std::span<double> Values() { return values_; }
    std::span<const double> Values() const { return values_; }
    void GetPointValues(int point, double* out, DimensionRange range = {}) const;
    void SetPointValues(int point, const double* in, DimensionRange range = {});

    double GetTotalLength() const { return segments_.back().end; }
    double GetSegmentLength(int segment) const { return segments_[segment].length; }
    double GetSegmentStart(int segment) const { return segments_[segment].end - segments_[segment].length; }
    void SetSegmentLength(int segment, double length);
    /// One length for each point; those of segments that are not real count as 0.
    void SetSegmentLengths(std::span<const double> lengths);
    double GetSegmentFraction(int segment) const;
    /// The part of the total length between the starts of two segments.
    double GetRangeFraction(int from, int to) const;

    double GetElasticity() const { return elasticity_; }
    void SetElasticity(double value) { elasticity_ = value; }
    double GetSegmentElasticity(int segment) const;
    void SetSegmentElasticity(int segment, double value);
    void ClearSegmentElasticity(int segment) { segments_[segment].ownElasticity = false; }
    bool HasSegmentElasticity(int segment) const { return segments_[segment].ownElasticity; }

    /// A distance on a boundary belongs to the segment after it; past the end the answer is
    /// LastSegment() + 1.
    int FindSegment(double distance) const;
    double GetSegmentT(double distance, int segment) const;

    // All evaluations write one number for each dimension of the range.
    void EvaluateAtDistance(double distance, double* out, DimensionRange range = {}) const;
    void EvaluateSegment(int segment, double t, double* out, DimensionRange range = {}) const;
    void EvaluateSegmentMiddle(int segment, double* out, DimensionRange range = {}) const {
        EvaluateSegment(segment, 0.5, out, range);
    }
    /// A real segment stays within the convex hull of these four points and is no longer than the way along
    /// them; one after the other.
    void GetSegmentHull(int segment, double* out, DimensionRange range = {}) const;
    /// The value at point `at` as if `from` and `to` were neighbours and `before` and `after` theirs.
    void EvaluateAcross(int before, int from, int at, int to, int after, double* out,
                        DimensionRange range = {}) const;

private:
    struct Segment {
        double length = 1.0;
        double end = 0.0;
        double elasticity = 0.5;
        bool ownElasticity = false;
    };

    void UpdateDistances();
    size_t Offset(int point) const { return static_cast<size_t>(point) * dimensions_; }
    DimensionRange Clamped(DimensionRange range) const;
    void Evaluate(int p0, int p1, int p2, int p3, double t, double elasticity, double* out,
                  DimensionRange range) const;

    int dimensions_;
    double elasticity_ = 0.5;
    std::vector<double> values_; ///< point after point
    std::vector<Segment> segments_;
};

} // namespace ambrel
