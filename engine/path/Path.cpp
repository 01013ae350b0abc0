/*
 * Edits the control points of a timed curve and answers questions about its values, times and
 * shape. The spline stores the values and the duration of each segment, and a parallel list of
 * locks, with one entry per control point, tells which durations are fixed. Edits that add, remove
 * or retime segments end in RecalculateTimes, which shares the time among the unlocked segments
 * and then reads the total back from the spline. The object moves from point 1 to the second last
 * point, so the segments between these are the ones that can be locked or timed.
 */
#include "engine/path/Path.h"

#include "engine/path/KeptEdges.h"
#include "engine/path/SegmentLength.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

constexpr Vector3 Unset{COORD_UNSET, COORD_UNSET, COORD_UNSET};
constexpr DimensionRange InSpace{0, 2};

bool IsPositive(double value) {
    return value > 0.0 && !NearlyEqual(value, 0.0);
}

/// Returns the smallest and largest value of a cubic curve with these control values.
std::pair<double, double> RangeOfCurve(double from, double leaving, double arriving, double to) {
    // The curve never leaves the range of its four control values. If both inner values lie
    // between the end values, the ends are therefore the extremes.
    auto [least, most] = std::minmax({from, to});
    if (std::min(leaving, arriving) >= least && std::max(leaving, arriving) <= most) return {least, most};
    const auto pass = [&, &least = least, &most = most](double t) {
        // Written as a negation so that it also rejects NaN and infinity, which the divisions
        // below produce if `a` or `q` is 0.
        if (!(t > 0 && t < 1)) return;
        const double rest = 1 - t;
        const double value = rest * rest * rest * from + 3 * rest * rest * t * leaving +
                             3 * rest * t * t * arriving + t * t * t * to;
        least = std::min(least, value);
        most = std::max(most, value);
    };
    // The extremes are where the derivative, a t² + 2 b t + c, is 0.
    const double a = to - from + 3 * (leaving - arriving), b = from - 2 * leaving + arriving,
                 c = leaving - from;
    // A negative radicand means that the curve has no turning point. With 0 instead, `pass` gets
    // an ordinary point of the curve, which cannot widen the range wrongly.
    const double root = std::sqrt(std::max(b * b - a * c, 0.0));
    // The solutions are q / a and c / q. The second one is also valid if a is 0.
    const double q = -(b + std::copysign(root, b));
    // `root` got the sign of `b`, so the two add up in `q` and do not cancel each other out.
    // Example: the values 0, 4, 4, 0 give a = 0, b = -4, c = 4 and q = 8. Then q / a is rejected,
    // c / q is 0.5, and the curve reaches 3 there.
    pass(q / a);
    pass(c / q);
    return {least, most};
}

} // namespace

bool IsSameValue(const Vector3& a, const Vector3& b) {
    constexpr double roundingError = 0.01;
    return std::abs(a.x - b.x) < roundingError && std::abs(a.y - b.y) < roundingError &&
           std::abs(a.z - b.z) < roundingError;
}

// `spline_` must stay declared before `locks_` and `totalTime_`, because both are initialised from
// it.
Path::Path(int dimensions)
    : spline_(dimensions), locks_(spline_.PointCount()), totalTime_(spline_.GetTotalLength()) {}

Vector3 Path::Get(PathTriple triple, int point) const {
    if (!Has(triple) || !HasPoint(point)) {
        return Unset;
    }
    const int first = static_cast<int>(triple);
    return {spline_.Value(point, first), spline_.Value(point, first + 1), spline_.Value(point, first + 2)};
}

void Path::Set(PathTriple triple, int point, const Vector3& value) {
    if (!Has(triple) || !HasPoint(point)) {
        return;
    }
    int dimension = static_cast<int>(triple);
    for (double component : {value.x, value.y, value.z}) {
        if (!IsUnset(component)) {
            spline_.SetValue(point, dimension, component);
        }
        // Also advances past a coordinate that is not set. For Size, {5, unset, 7} writes the
        // values 3 and 5 and leaves value 4 alone.
        ++dimension;
    }
}

// The two points can be given in either order. If one of them does not exist, no point changes,
// not even the existing ones in between.
void Path::SetRange(PathTriple triple, int first, int last, const Vector3& value) {
    if (!HasPointRange(first, last)) {
        return;
    }
    for (int point = std::min(first, last); point <= std::max(first, last); ++point) {
        Set(triple, point, value);
    }
}

void Path::GetPointValues(int point, double* out) const {
    if (HasPoint(point)) {
        spline_.GetPointValues(point, out);
    }
}

void Path::SetPointValues(int point, const double* in) {
    if (HasPoint(point)) {
        spline_.SetPointValues(point, in);
    }
}

// Evaluates all values at the plain fraction of the segment's time first. With even speed, the
// position is then evaluated again at the parameter that lies at the same fraction of the
// segment's length, while size and rotation keep the plain fraction.
void Path::GetValuesAt(double time, std::span<double> out) const {
    const int segment = spline_.FindSegment(time), last = static_cast<int>(out.size()) - 1;
    const double t = spline_.GetSegmentT(time, segment);
    spline_.EvaluateSegment(segment, t, out.data(), {0, last});
    // There is no segment here whose length or edges could be used, so the plain values stay.
    if (segment > spline_.LastSegment()) return;
    if (evenSpeed_)
        spline_.EvaluateSegment(segment, SegmentLength(spline_, segment).CurveParameterAtFraction(t),
                                out.data(), {0, std::min(last, InSpace.last)});
    // Must come last, because the size is corrected to match the final position in `out`.
    if (Has(PathTriple::Size)) KeepCommonEdgesFixed(spline_, segment, segment + 1, out);
}

bool Path::IsConstant(PathTriple triple) const {
    // Compares with point 1 and not with the previous point. Otherwise, a slow drift such as 0,
    // 0.008, 0.016 would count as constant.
    for (int point = 2; point < GetLastPointIndex(); ++point)
        if (!IsSameValue(Get(triple, point), Get(triple, 1))) return false;
    return true;
}

void Path::MovePointRange(int first, int last, const Vector3& offset) {
    if (!HasPointRange(first, last)) {
        return;
    }
    for (int point = std::min(first, last); point <= std::max(first, last); ++point) {
        SetPosition(point, GetPosition(point) + offset);
    }
}

void Path::MovePathToPoint(int point, const Vector3& position) {
    if (HasPoint(point)) {
        Vector3 offset = position;
        offset -= GetPosition(point);
        MovePointRange(0, GetLastPointIndex(), offset);
    }
}

void Path::ScaleSizeRange(int first, int last, const Vector3& factor) {
    if (!Has(PathTriple::Size) || !HasPointRange(first, last)) {
        return;
    }
    for (int point = std::min(first, last); point <= std::max(first, last); ++point) {
        Vector3 size = GetSize(point);
        SetSize(point, size *= factor);
    }
}

void Path::ScalePathToSize(int point, const Vector3& size) {
    if (!Has(PathTriple::Size) || !HasPoint(point)) {
        return;
    }
    // Stays available through GetScaleFactor afterwards. If the size at this point goes from 100
    // to 150, the factor is 1.5, and a size of 40 elsewhere becomes 60.
    scaleFactor_ = size / GetSize(point);
    // The sizes at all control points are multiplied by this factor. If the old size is 0, there is no such
    // factor. Then change only this control point.
    for (double* factor : {&scaleFactor_.x, &scaleFactor_.y, &scaleFactor_.z}) {
        // Catches both results of a division by 0: infinity, and NaN for 0 / 0.
        if (!std::isfinite(*factor)) {
            *factor = 1.0;
        }
    }
    ScaleSizeRange(0, GetLastPointIndex(), scaleFactor_);
    // Needed where the factor was replaced by 1. It also removes the rounding error of the
    // multiplication.
    SetSize(point, size);
}

void Path::AppendPoint() {
    if (PointCount() < MaxPoints) {
        spline_.SetPoints(PointCount() + 1);
        // `locks_` must have as many entries as there are control points, so it changes together
        // with the spline.
        locks_.push_back(0);
        RecalculateTimes(false);
    }
}

void Path::InsertPoint(int index, const Vector3& position, bool split) {
    if (index < 0 || index > PointCount() || PointCount() >= MaxPoints) {
        return;
    }
    const int before = index - 1;
    const bool splits = split && IsInnerSegment(before);
    // Read before the insertion, which changes the time and the numbers of the segments.
    const double half = splits ? GetSegmentTime(before) / 2 : 0;
    const double values[] = {position.x, position.y, position.z};
    spline_.InsertPoint(index, values, InSpace);
    // Both halves inherit the lock. A locked segment of 4 seconds becomes two locked segments of 2
    // seconds.
    locks_.insert(locks_.begin() + index, splits ? locks_[before] : 0);
    if (splits) {
        spline_.SetSegmentLength(before, half);
        spline_.SetSegmentLength(index, half);
    } else if (UnlockedSegmentCount() == 1) {
        // All other segments have a locked time, so the new segment cannot take time from them. The total
        // time increases instead. Lock the new segment, too, so that a new total time changes all segments.
        totalTime_ = spline_.GetTotalLength();
        if (!keepTotalTime_) std::fill(locks_.begin() + 1, locks_.end() - 2, 1);
    }
    // In the case above, the new segment keeps its time here: either it is locked now, or the
    // increased total leaves exactly this time for it.
    RecalculateTimes(false);
}

bool Path::RemovePoint(int index) {
    const bool removable = index > 0 && index < GetLastPointIndex() && PointCount() > Spline::MinPoints;
    if (removable) {
        // Must be read before the point disappears. Segments of 2 and 3 seconds become one of 5
        // seconds, which keeps the lock of the first.
        const double time = GetSegmentTime(index - 1) + GetSegmentTime(index);
        spline_.RemovePoint(index);
        locks_.erase(locks_.begin() + index);
        // If the second or the second last point is removed, the joined segment is an outer one
        // and gets no time.
        if (IsInnerSegment(index - 1)) spline_.SetSegmentLength(index - 1, time);
    }
    RecalculateTimes(false);
    return removable;
}

void Path::ReversePoints(int first, int last) {
    if (HasPointRange(first, last) && first < last) {
        spline_.ReversePoints(first, last);
        // Segments lie between the points, so there is one lock less to reverse. For the points 1
        // to 4, the locks of the segments 1 and 3 change places, and that of segment 4 stays.
        std::reverse(locks_.begin() + first, locks_.begin() + last);
    }
}

int Path::UnlockedSegmentCount() const {
    return static_cast<int>(std::count(locks_.begin() + 1, locks_.end() - 2, 0));
}

double Path::SetPathTime(double seconds) {
    // RecalculateTimes cannot change locked segments. If all are locked, they are scaled here in
    // proportion: 2 and 6 seconds become 1 and 3 if the total goes from 8 to 4.
    if (UnlockedSegmentCount() == 0 && IsPositive(totalTime_)) {
        std::vector<double> times;
        for (int segment = 0; segment < PointCount(); ++segment) {
            times.push_back(GetSegmentTime(segment) * seconds / totalTime_);
        }
        spline_.SetSegmentLengths(times);
    }
    // Must be set before the call, which takes it as the total to reach. If the locked segments
    // alone need more, the result is larger than `seconds`.
    totalTime_ = seconds;
    RecalculateTimes(true);
    return totalTime_;
}

void Path::ReplaceTotalTime(double before, double seconds) {
    if (HasTotalTime(before) && seconds > 0) SetPathTime(seconds);
}

// An unlocked segment need not keep this time, because RecalculateTimes can redistribute it at
// once. Lock the segment first if it must stay exact.
void Path::SetSegmentTime(int segment, double seconds) {
    if (IsInnerSegment(segment)) {
        spline_.SetSegmentLength(segment, seconds);
        RecalculateTimes(false);
    }
}

double Path::GetMaximumSegmentTime(int segment) const {
    constexpr double Least = 0.01;
    double others = 0, shortest = Least, free = 0;
    for (int other = 1; other <= spline_.LastSegment(); ++other) {
        if (other == segment) continue;
        const double time = GetSegmentTime(other);
        // `free` is still 0 at the first unlocked segment, whose time then replaces the start
        // value of `shortest`.
        if (!locks_[other]) shortest = free == 0 ? time : std::min(shortest, time);
        (locks_[other] ? others : free) += time;
    }
    // `free` is the total time of the other segments that are not locked. They can all be shortened by the
    // same factor, until the shortest one takes only the time `Least`.
    return totalTime_ - others - free * std::min(1.0, Least / shortest);
}

void Path::LockSegment(int segment) {
    if (IsInnerSegment(segment)) {
        locks_[segment] = 1;
    }
}

void Path::UnlockSegment(int segment) {
    if (IsInnerSegment(segment)) {
        locks_[segment] = 0;
        // The segment takes part in the distribution again. Locking needs no such step, because it
        // only fixes the current time.
        RecalculateTimes(false);
    }
}

void Path::SetElasticity(float value) {
    spline_.SetElasticity(std::clamp(value, -1.0f, 2.0f));
}

void Path::SetSegmentElasticity(int segment, double value) {
    if (HasPoint(segment)) {
        spline_.SetSegmentElasticity(segment, value);
    }
}

void Path::ClearSegmentElasticity(int segment) {
    if (HasPoint(segment)) {
        spline_.ClearSegmentElasticity(segment);
    }
}

void Path::RecalculateTimes(bool keepTotal) {
    double lockedTime = 0.0;
    double freeSum = 0.0;
    for (int segment = 1; segment <= spline_.LastSegment(); ++segment) {
        (locks_[segment] ? lockedTime : freeSum) += spline_.GetSegmentLength(segment);
    }
    const double freeTime = totalTime_ - lockedTime;
    // The total may change here. The unlocked segments share the sum of their own times, and the
    // total follows from the result.
    if (!keepTotal && !keepTotalTime_) {
        constexpr double Shortest = 0.0001;
        // A path with hardly any movement has no useful lengths to divide by, so its times stay as
        // they are.
        if (evenSpeed_ && freeSum > 0 && RoundCoordinate(GetDistance(1, PointCount() - 2)) > 0) {
            DistributeTimeByLength(freeSum, Shortest);
        }
    } else if (!IsPositive(freeTime)) {
        // Do not change this value, because it is stored in existing files.
        constexpr double Shortest = 1e-4f;
        // The locked segments already use up the total, so the others get almost no time.
        SetUnlockedSegmentTimes([](int) { return Shortest; });
    } else if (evenSpeed_) {
        // DistributeTimeByLength divides by the sum of the old times, so this sum must not be 0.
        if (!IsPositive(freeSum)) SetUnlockedSegmentTimes([](int) { return 1.0; });
        DistributeTimeByLength(freeTime, 0);
    } else if (freeSum != 0.0) {
        // With a total of 10, a locked time of 4 and free times of 1 and 2, the factor is 2.
        const double factor = freeTime / freeSum;
        SetUnlockedSegmentTimes([&](int segment) { return GetSegmentTime(segment) * factor; });
    }
    totalTime_ = spline_.GetTotalLength();
}

template <class Rule>
void Path::SetUnlockedSegmentTimes(Rule timeOf) {
    // The new times are collected first, so `timeOf` still reads the old ones. The outer segments
    // keep 0.
    std::vector<double> times(PointCount());
    for (int segment = 1; segment <= spline_.LastSegment(); ++segment) {
        times[segment] = locks_[segment] ? GetSegmentTime(segment) : timeOf(segment);
    }
    spline_.SetSegmentLengths(times);
}

// Example: 10 seconds for three segments with lengths 100, 300 and 0 and old times 2, 2 and 1. The
// factor is 2, so the standing segment gets 2 seconds. The other 8 are split by length into 2 and
// 6, which is 50 pixels per second in both. The old times of the unlocked segments must not all be
// 0.
void Path::DistributeTimeByLength(double time, double least) {
    double length = 0, moving = 0, standing = 0;
    for (int segment = 1; segment <= spline_.LastSegment(); ++segment) {
        if (locks_[segment]) continue;
        const double distance = GetDistance(segment, segment + 1);
        length += distance;
        (IsPositive(distance) ? moving : standing) += GetSegmentTime(segment);
    }
    const double factor = time / (moving + standing);
    SetUnlockedSegmentTimes([&](int segment) {
        const double distance = GetDistance(segment, segment + 1);
        const double share = IsPositive(distance) ? (time - standing * factor) * distance / length
                                                  : GetSegmentTime(segment) * factor;
        return std::max(share, least);
    });
}

// Leaves out the outer segments, even if `from` or `to` is an end point. Returns 0 if `from` is
// not before `to`.
double Path::GetDistance(int from, int to) const {
    double length = 0.0;
    if (HasPointRange(from, to)) {
        for (int segment = std::max(from, 1); segment < std::min(to, PointCount() - 2); ++segment)
            length += SegmentLength(spline_, segment).TotalLength();
    }
    return length;
}

Vector3 Path::GetDirection(int point) const {
    const int last = PointCount() - 2;
    point = std::clamp(point, 1, last);
    // If the actor stays at this position for a while, use the direction in which it continues.
    while (point < last && IsSameValue(GetPosition(point), GetPosition(point + 1))) ++point;
    // No movement follows the last position, so the end of the segment before it is used. The
    // result is the tiny step between two nearby parameters, not a vector of length 1.
    const bool atEnd = point == last;
    double from[3] = {};
    double to[3] = {};
    spline_.EvaluateSegment(atEnd ? point - 1 : point, atEnd ? 0.998f : 0.0f, from, InSpace);
    spline_.EvaluateSegment(atEnd ? point - 1 : point, atEnd ? 0.999f : 0.001f, to, InSpace);
    return {to[0] - from[0], to[1] - from[1], 0.0};
}

Rect Path::GetBounds(bool sampleCurve, bool includeEndPoints, bool includeSize) const {
    double left = 1000000.0;
    double top = 1000000.0;
    double right = -1000000.0;
    double bottom = -1000000.0;
    const auto include = [&](double x, double y) {
        left = std::min(left, x);
        top = std::min(top, y);
        right = std::max(right, x);
        bottom = std::max(bottom, y);
    };
    const int last = GetLastPointIndex();
    for (int point = 0; point <= last; ++point) {
        const bool isEnd = point == 0 || point == last;
        if (isEnd && !includeEndPoints) {
            continue;
        }
        const Vector3 centre = GetPosition(point);
        include(centre.x, centre.y);
        if (!isEnd && includeSize && Has(PathTriple::Size)) {
            const Vector3 size = GetSize(point);
            include(centre.x - size.x / 2, centre.y - size.y / 2);
            include(centre.x + size.x / 2, centre.y + size.y / 2);
        }
    }
    // The curve can swing out beyond its control points. Its extremes count without the size of
    // the object.
    for (int segment = 1; sampleCurve && segment <= spline_.LastSegment(); ++segment) {
        // Four control values for x and y in turn: x has the even indexes, y the odd ones.
        double hull[8];
        spline_.GetSegmentHull(segment, hull, {0, 1});
        const auto [leastX, mostX] = RangeOfCurve(hull[0], hull[2], hull[4], hull[6]);
        const auto [leastY, mostY] = RangeOfCurve(hull[1], hull[3], hull[5], hull[7]);
        include(leastX, leastY);
        include(mostX, mostY);
    }
    Rect bounds;
    bounds.SetCorners(left, top, right, bottom);
    return bounds;
}

// A negative size is a code. Example: with a measured width of 60, an x of 100 becomes 130 for the
// left edge and 70 for the right edge. Other negative codes leave x unchanged. In each case, y
// moves by half of the height.
void Path::ReplaceOldSizeCodes(const Vector3& measured) {
    constexpr int LeftEdge = -1;
    constexpr int RightEdge = -3;
    for (int point = 0; Has(PathTriple::Size) && point < PointCount(); ++point) {
        const Vector3 size = GetSize(point);
        const int code = RoundCoordinate(size.x);
        if (code >= 0 && RoundCoordinate(size.y) >= 0) {
            continue;
        }
        Vector3 centre = GetPosition(point);
        if (code == LeftEdge || code == RightEdge) {
            centre.x += (code == LeftEdge ? 0.5 : -0.5) * measured.x;
        }
        centre.y += measured.y * 0.5;
        SetPosition(point, centre);
        SetSize(point, {measured.x, measured.y, size.z});
    }
}

} // namespace ambrel
