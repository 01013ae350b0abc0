#include "engine/path/Spline.h"

#include "engine/host/Geometry.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// The values 0 to 2 of a control point are its position, the values 3 to 5 its size.
constexpr int PlaceEnd = 3, SizeEnd = 6;

bool IsSamePlace(const Spline& curve, int a, int b) {
    if (curve.DimensionCount() < PlaceEnd) return false;
    for (int dimension = 0; dimension < PlaceEnd; ++dimension)
        if (!NearlyEqual(curve.Value(a, dimension), curve.Value(b, dimension))) return false;
    return true;
}

} // namespace

Spline::Spline(int dimensions) : dimensions_(std::max(dimensions, 0)) {
    SetPoints(MinPoints);
}

void Spline::SetDimensions(int count) {
    count = std::max(count, 0);
    std::vector<double> values(static_cast<size_t>(PointCount()) * count);
    const int kept = std::min(count, dimensions_);
    for (int point = 0; point < PointCount(); ++point) {
        std::copy_n(&values_[0] + Offset(point), kept, values.data() + static_cast<size_t>(point) * count);
    }
    values_ = std::move(values);
    dimensions_ = count;
}

void Spline::SetPoints(int count) {
    count = std::max(count, MinPoints);
    values_.resize(static_cast<size_t>(count) * dimensions_);
    segments_.resize(count);
    UpdateDistances();
}

void Spline::InsertPoint(int index, const double* values, DimensionRange range) {
    const int count = PointCount();
    // The first and the last segment are not part of the curve and have the length 0. If a point is added
    // there, such a segment becomes part of the curve and needs a length.
    if (index == 0) {
        segments_[0].length = 1.0;
    }
    if (index >= count - 2) {
        segments_[count - 1].length = segments_[count - 2].length = 1.0;
    }
    values_.insert(values_.begin() + Offset(index), dimensions_, 1.0);
    segments_.insert(segments_.begin() + index, Segment());
    SetPointValues(index, values, range);
    UpdateDistances();
}

void Spline::RemovePoint(int index) {
    const auto first = values_.begin() + Offset(index);
    values_.erase(first, first + dimensions_);
    segments_.erase(segments_.begin() + index);
    UpdateDistances();
}

void Spline::ReversePoints(int first, int last, DimensionRange range) {
    range = Clamped(range);
    for (int a = first, b = last; a < b; ++a, --b) {
        for (int dimension = range.first; dimension <= range.last; ++dimension) {
            std::swap(values_[Offset(a) + dimension], values_[Offset(b) + dimension]);
        }
    }
    for (int a = first, b = last - 1; a < b; ++a, --b) {
        std::swap(segments_[a], segments_[b]);
    }
    UpdateDistances();
}

void Spline::GetPointValues(int point, double* out, DimensionRange range) const {
    range = Clamped(range);
    std::copy(values_.begin() + Offset(point) + range.first, values_.begin() + Offset(point) + range.last + 1,
              out);
}

void Spline::SetPointValues(int point, const double* in, DimensionRange range) {
    range = Clamped(range);
    std::copy_n(in, range.last - range.first + 1, values_.begin() + Offset(point) + range.first);
}

void Spline::SetSegmentLength(int segment, double length) {
    segments_[segment].length = length;
    UpdateDistances();
}

void Spline::SetSegmentLengths(std::span<const double> lengths) {
    for (size_t segment = 0; segment < segments_.size(); ++segment) {
        segments_[segment].length = lengths[segment];
    }
    UpdateDistances();
}

void Spline::UpdateDistances() {
    const int count = PointCount();
    segments_[0].length = segments_[count - 2].length = segments_[count - 1].length = 0.0;
    double distance = 0.0;
    for (Segment& segment : segments_) {
        distance += segment.length;
        segment.end = distance;
    }
}

double Spline::GetSegmentFraction(int segment) const {
    return GetTotalLength() == 0.0 ? 0.0 : segments_[segment].length / GetTotalLength();
}

double Spline::GetRangeFraction(int from, int to) const {
    return GetTotalLength() == 0.0 ? 0.0 : (GetSegmentStart(to) - GetSegmentStart(from)) / GetTotalLength();
}

double Spline::GetSegmentElasticity(int segment) const {
    const Segment& record = segments_[segment];
    return record.ownElasticity ? record.elasticity : elasticity_;
}

void Spline::SetSegmentElasticity(int segment, double value) {
    segments_[segment].elasticity = value;
    segments_[segment].ownElasticity = true;
}

int Spline::FindSegment(double distance) const {
    if (distance < 0.0 || NearlyEqual(distance, 0.0)) {
        return 1;
    }
    int segment = 1;
    while (segment <= LastSegment() && segments_[segment].end - distance <= Tolerance) {
        ++segment;
    }
    return segment;
}

double Spline::GetSegmentT(double distance, int segment) const {
    const double length = segments_[segment].length;
    return NearlyEqual(length, 0.0) ? 0.0 : (distance - GetSegmentStart(segment)) / length;
}

void Spline::EvaluateAtDistance(double distance, double* out, DimensionRange range) const {
    const int segment = FindSegment(distance);
    EvaluateSegment(segment, GetSegmentT(distance, segment), out, range);
}

void Spline::EvaluateSegment(int segment, double t, double* out, DimensionRange range) const {
    if (segment < 1) {
        GetPointValues(1, out, range);
    } else if (segment > LastSegment()) {
        GetPointValues(PointCount() - 2, out, range);
    } else {
        Evaluate(segment - 1, segment, segment + 1, segment + 2, t, GetSegmentElasticity(segment), out,
                 range);
    }
}

void Spline::GetSegmentHull(int segment, double* out, DimensionRange range) const {
    range = Clamped(range);
    const int count = range.last - range.first + 1;
    const bool still = IsSamePlace(*this, segment, segment + 1);
    for (int i = 0; i < count; ++i) {
        const int dimension = range.first + i;
        const double third = still && dimension < PlaceEnd ? 0 : GetSegmentElasticity(segment) / 3;
        const double from = Value(segment, dimension), to = Value(segment + 1, dimension);
        out[i] = from;
        out[count + i] = from + (to - Value(segment - 1, dimension)) * third;
        out[2 * count + i] = to - (Value(segment + 2, dimension) - from) * third;
        out[3 * count + i] = to;
    }
}

void Spline::EvaluateAcross(int before, int from, int at, int to, int after, double* out,
                            DimensionRange range) const {
    const double t = static_cast<double>(at - from) / (to - from);
    Evaluate(before, from, to, after, t, GetSegmentElasticity(before), out, range);
}

DimensionRange Spline::Clamped(DimensionRange range) const {
    if (range.first > range.last) {
        std::swap(range.first, range.last);
    }
    return {std::max(range.first, 0), std::min(range.last, dimensions_ - 1)};
}

// A cubic Hermite segment with cardinal tangents. With an elasticity of 0.5, it is a Catmull-Rom spline.
// Exceptions: Between two points at the same place, the position does not change. A size stays between the
// sizes at both points.
void Spline::Evaluate(int p0, int p1, int p2, int p3, double t, double elasticity, double* out,
                      DimensionRange range) const {
    const double t2 = t * t;
    const double t3 = t2 * t;
    const double from = 2 * t3 - 3 * t2 + 1;
    const double to = (3 - 2 * t) * t2;
    const double leaving = (t3 - 2 * t2 + t) * elasticity;
    const double arriving = (t3 - t2) * elasticity;
    range = Clamped(range);
    const bool still = IsSamePlace(*this, p1, p2);
    for (int dimension = range.first; dimension <= range.last; ++dimension) {
        const double* values = values_.data() + dimension;
        const double a = values[Offset(p0)];
        const double b = values[Offset(p1)];
        const double c = values[Offset(p2)];
        const double d = values[Offset(p3)];
        double value = from * b + leaving * (c - a) + to * c + arriving * (d - b);
        if (dimension < PlaceEnd && still) value = b;
        if (dimension >= PlaceEnd && dimension < SizeEnd)
            value = std::clamp(value, std::min(b, c), std::max(b, c));
        *out++ = value;
    }
}

} // namespace ambrel
