#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "engine/path/Spline.h"

#include <cmath>
#include <span>
#include <vector>

namespace ambrel {

class VeltroFile;

/// Factor from degrees to radians. Paths store angles in radians.
constexpr double RadiansPerDegree = 0.017453293005625408;

/// Groups of three values at each control point, e.g. x, y and z of the position. The number of a group is
/// the index of its first value among all values of the control point.
enum class PathTriple { Position = 0, Size = 3, Rotation = 6, LocalPosition = 9 };

/// True if two values of a control point are the same. Differences below 0.01 are ignored, because they are
/// rounding errors.
bool IsSameValue(const Vector3& a, const Vector3& b);

/// The path along which an object moves: a curve with times. Each control point contains the position of the
/// object's centre, its size, its rotation and its local position, i.e. the position of a 3D model inside the
/// object. The length of a segment is its duration in seconds, so a distance along the spline is a time.
///
/// If a control point or value does not exist, setting it does nothing, and reading it returns a vector whose
/// coordinates are not set.
class Path {
public:
    explicit Path(int dimensions);
    Path(const Path&) = default;
    Path(Path&&) = default;
    Path& operator=(const Path&) = default;
    Path& operator=(Path&&) = default;
    virtual ~Path() = default;

    const Spline& Curve() const { return spline_; }
    int PointCount() const { return spline_.PointCount(); }
    int DimensionCount() const { return spline_.DimensionCount(); }
    int GetLastPointIndex() const { return PointCount() - 1; }
    /// Changes the number of values at each control point. New values are 0.
    void SetDimensions(int count) { spline_.SetDimensions(count); }
    bool HasPoint(int point) const { return point >= 0 && point < PointCount(); }
    bool Has(PathTriple triple) const { return DimensionCount() >= static_cast<int>(triple) + 3; }

    const WString& GetName() const { return name_; }
    void SetName(const WString& name) { name_ = name; }

    Vector3 Get(PathTriple triple, int point) const;
    /// Changes three values of a control point. If a coordinate of `value` is not set, the stored one does
    /// not change.
    void Set(PathTriple triple, int point, const Vector3& value);
    void SetRange(PathTriple triple, int first, int last, const Vector3& value);

    Vector3 GetPosition(int point) const { return Get(PathTriple::Position, point); }
    Vector3 GetSize(int point) const { return Get(PathTriple::Size, point); }
    Vector3 GetRotation(int point) const { return Get(PathTriple::Rotation, point); }
    Vector3 GetLocalPosition(int point) const { return Get(PathTriple::LocalPosition, point); }
    void SetPosition(int point, const Vector3& value) { Set(PathTriple::Position, point, value); }
    void SetSize(int point, const Vector3& value) { Set(PathTriple::Size, point, value); }
    void SetRotation(int point, const Vector3& value) { Set(PathTriple::Rotation, point, value); }
    void SetLocalPosition(int point, const Vector3& value) { Set(PathTriple::LocalPosition, point, value); }
    void SetPositionRange(int first, int last, const Vector3& value) {
        SetRange(PathTriple::Position, first, last, value);
    }
    void SetSizeRange(int first, int last, const Vector3& value) {
        SetRange(PathTriple::Size, first, last, value);
    }
    void SetRotationRange(int first, int last, const Vector3& value) {
        SetRange(PathTriple::Rotation, first, last, value);
    }
    void SetLocalPositionRange(int first, int last, const Vector3& value) {
        SetRange(PathTriple::LocalPosition, first, last, value);
    }
    /// True if the object has the same position, size and so on at all control points. The first and the last
    /// one do not count, because the object does not reach them.
    bool IsConstant(PathTriple triple) const;
    /// Copies all values of a control point to `out`, which needs room for DimensionCount() values.
    void GetPointValues(int point, double* out) const;
    void SetPointValues(int point, const double* in);
    /// Calculates the position, size and so on at a time in seconds. Writes as many values as `out` has room
    /// for.
    void GetValuesAt(double time, std::span<double> out) const;

    void MovePointRange(int first, int last, const Vector3& offset);
    /// Moves the whole path so that this control point is at `position`.
    void MovePathToPoint(int point, const Vector3& position);
    void ScaleSizeRange(int first, int last, const Vector3& factor);
    /// Scales the sizes at all control points so that this point gets the given size.
    void ScalePathToSize(int point, const Vector3& size);
    const Vector3& GetScaleFactor() const { return scaleFactor_; }

    virtual void AppendPoint();
    /// Inserts a control point. With `split`, it divides an existing segment, and both parts share the time
    /// of this segment. Otherwise, the new segment has a time of its own.
    virtual void InsertPoint(int index, const Vector3& position, bool split);
    /// Removes a control point and joins the segments before and after it. Returns false if this is not
    /// possible, because it is the first or last point, or because the path has only four points.
    virtual bool RemovePoint(int index);
    virtual void ReversePoints(int first, int last);

    double GetTotalTime() const { return totalTime_; }
    /// Sets the total time in seconds. Segments whose time is locked keep it, unless all segments are locked.
    /// Returns the new total time, which may therefore differ from `seconds`.
    double SetPathTime(double seconds);
    /// True if the total time is `seconds`, rounded to the two decimals that the editor shows.
    bool HasTotalTime(double seconds) const { return std::abs(totalTime_ - seconds) < 0.005; }
    /// Changes the total time from `before` to `seconds`. Does nothing if the total time is not `before`.
    /// Used if an actor must move for as long as a film or sound plays.
    void ReplaceTotalTime(double before, double seconds);
    /// Returns the time from one control point to another.
    double GetRangeTime(int from, int to) const { return spline_.GetRangeFraction(from, to) * totalTime_; }
    double GetSegmentTime(int segment) const { return spline_.GetSegmentLength(segment); }
    void SetSegmentTime(int segment, double seconds);
    /// Returns the longest possible time of the segment if the total time stays and the other segments keep
    /// at least 0.01 seconds.
    double GetMaximumSegmentTime(int segment) const;
    bool IsSegmentLocked(int segment) const { return locks_[segment] != 0; }
    void LockSegment(int segment);
    void UnlockSegment(int segment);
    /// With even speed, the object moves at the same speed along the whole path, except in segments whose
    /// time is locked.
    void SetEvenSpeed(bool on) { evenSpeed_ = on; }
    bool KeepsTotalTime() const { return keepTotalTime_; }
    void SetKeepTotalTime(bool on) { keepTotalTime_ = on; }
    /// Recalculates the times of all segments that are not locked. If `keepTotal` is true, the total time
    /// stays the same if possible.
    void RecalculateTimes(bool keepTotal);

    double GetElasticity() const { return spline_.GetElasticity(); }
    /// Sets how strongly the curve bends. The value is limited to -1 to 2.
    void SetElasticity(float value);
    void SetSegmentElasticity(int segment, double value);
    void ClearSegmentElasticity(int segment);

    /// Returns the length of the curve in pixels between two control points.
    double GetDistance(int from, int to) const;
    /// Returns the direction of movement at a control point, in x and y.
    Vector3 GetDirection(int point) const;
    Rect GetBounds(bool sampleCurve, bool includeEndPoints, bool includeSize) const;

    /// In older files, texts that were never resized have a code instead of a size. Replaces the code by the
    /// size `measured`, and moves the position from the edge of the text to its centre.
    void ReplaceOldSizeCodes(const Vector3& measured);

    /// WritePathRecord and ReadPathRecord throw veltroFileException if an error occurs.
    void WritePathRecord(VeltroFile& file) const;
    void ReadPathRecord(VeltroFile& file);

    virtual size_t CalcMemUsage() const { return 192; }

private:
    static constexpr int MaxPoints = 1000002;

    bool IsInnerSegment(int segment) const { return segment > 0 && segment < PointCount() - 2; }
    bool HasPointRange(int first, int last) const { return HasPoint(first) && HasPoint(last); }
    int UnlockedSegmentCount() const;
    /// Sets the times of all segments that are not locked. `timeOf` returns the time for a segment.
    template <class Rule>
    void SetUnlockedSegmentTimes(Rule timeOf);
    /// Distributes the time among the segments that are not locked, according to their length in pixels.
    /// Segments without movement keep their share of the time.
    void DistributeTimeByLength(double time, double least);

    Spline spline_;
    std::vector<uint8_t> locks_; ///< for each control point: 1 if the author has set the time of its segment
    WString name_ = u"Path 01";
    int32_t carriedValue_ = 1; ///< unused value, saved as it was read
    Vector3 scaleFactor_{1, 1, 1};
    bool evenSpeed_ = true;
    bool keepTotalTime_ = false;
    double totalTime_;
};

} // namespace ambrel
