#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace ambrel {

/// Selects some of the values at each control point: those from `first` to `last`, inclusive.
struct DimensionRange {
    int first = 0;
    int last = INT32_MAX;
};

/// A cubic curve through control points. Each point has any number of independent values (dimensions).
///
/// The curve runs from point 1 to point PointCount() - 2. The first and the last point only influence its
/// direction there. Segment i connects the points i and i + 1.
///
/// A position on the curve is given as the distance from its start. The caller chooses the length of each
/// segment in any unit. For the path of an actor, it is the time in seconds.
///
/// The first three dimensions are a position, the next three a size.
class Spline {
public:
    static constexpr int MinPoints = 4;

    explicit Spline(int dimensions);

    int PointCount() const { return static_cast<int>(segments_.size()); }
    int DimensionCount() const { return dimensions_; }
    /// Returns the last segment of the curve. The first one is segment 1.
    int LastSegment() const { return PointCount() - 3; }

    /// Changes the number of values at each control point. New values are 0.
    void SetDimensions(int count);
    void AddDimensions(int count) { SetDimensions(dimensions_ + count); }
    /// Changes the number of control points. There are always at least four. All values of new points are 0.
    void SetPoints(int count);
    /// Inserts a control point. `values` contains a value for each dimension of the range. The other
    /// dimensions are set to 1.
    void InsertPoint(int index, const double* values, DimensionRange range = {});
    void RemovePoint(int index);
    /// Reverses the order of these control points and their segments.
    void ReversePoints(int first, int last, DimensionRange range = {});

    double Value(int point, int dimension) const { return values_[Offset(point) + dimension]; }
    void SetValue(int point, int dimension, double value) { values_[Offset(point) + dimension] = value; }
    /// Returns the values of all control points, one point after the other.
    std::span<double> Values() { return values_; }
    std::span<const double> Values() const { return values_; }
    void GetPointValues(int point, double* out, DimensionRange range = {}) const;
    void SetPointValues(int point, const double* in, DimensionRange range = {});

    double GetTotalLength() const { return segments_.back().end; }
    double GetSegmentLength(int segment) const { return segments_[segment].length; }
    double GetSegmentStart(int segment) const { return segments_[segment].end - segments_[segment].length; }
    void SetSegmentLength(int segment, double length);
    /// Sets the lengths of all segments. Segment i gets the length lengths[i]. Segments outside the curve get
    /// the length 0.
    void SetSegmentLengths(std::span<const double> lengths);
    double GetSegmentFraction(int segment) const;
    /// Returns the length of the curve from the start of segment `from` to the start of segment `to`, as a
    /// fraction of the total length.
    double GetRangeFraction(int from, int to) const;

    double GetElasticity() const { return elasticity_; }
    void SetElasticity(double value) { elasticity_ = value; }
    double GetSegmentElasticity(int segment) const;
    void SetSegmentElasticity(int segment, double value);
    void ClearSegmentElasticity(int segment) { segments_[segment].ownElasticity = false; }
    bool HasSegmentElasticity(int segment) const { return segments_[segment].ownElasticity; }

    /// Returns the segment at this distance from the start. At a control point, this is the segment after it.
    /// Beyond the end, returns LastSegment() + 1.
    int FindSegment(double distance) const;
    double GetSegmentT(double distance, int segment) const;

    // The Evaluate functions write one value to `out` for each dimension in `range`, e.g. three for a
    // position.
    void EvaluateAtDistance(double distance, double* out, DimensionRange range = {}) const;
    void EvaluateSegment(int segment, double t, double* out, DimensionRange range = {}) const;
    void EvaluateSegmentMiddle(int segment, double* out, DimensionRange range = {}) const {
        EvaluateSegment(segment, 0.5, out, range);
    }
    /// Writes four points to `out`, one after the other. The segment is inside their convex hull and not
    /// longer than the lines between them.
    void GetSegmentHull(int segment, double* out, DimensionRange range = {}) const;
    /// Calculates the values at control point `at` as if the curve consisted only of the points `before`,
    /// `from`, `to` and `after`.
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
    /// All values of the first control point, then those of the second, and so on.
    std::vector<double> values_;
    std::vector<Segment> segments_;
};

} // namespace ambrel
