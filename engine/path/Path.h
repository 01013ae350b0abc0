#pragma once

#include "engine/host/Geometry.h"
#include "engine/host/WString.h"
#include "engine/path/Spline.h"

#include <cmath>
#include <span>
#include <vector>

namespace ambrel {

class VeltroFile;

/// Paths hold angles in radians, by this factor.
constexpr double RadiansPerDegree = 0.017453293005625408;

/// Three neighbouring dimensions of a path; a path may end after any of them.
enum class PathTriple { Position = 0, Size = 3, Rotation = 6, LocalPosition = 9 };

/// A timed motion path. Its control points carry the place of an object's centre, its size, rotation and
/// local position; the length of a segment is the time in seconds that the object takes for it, so a
/// distance along the spline is a time along the path.
///
/// Calls with a point outside the path, or about a triple that the path does not have, do nothing; asking
/// gives an unset vector.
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
    /// New dimensions hold 0 in every point.
    void SetDimensions(int count) { spline_.SetDimensions(count); }
    bool HasPoint(int point) const { return point >= 0 && point < PointCount(); }
    bool Has(PathTriple triple) const { return DimensionCount() >= static_cast<int>(triple) + 3; }

    const WString& GetName() const { return name_; }
    void SetName(const WString& name) { name_ = name; }

    Vector3 Get(PathTriple triple, int point) const;
    /// Unset components leave the stored ones.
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
    /// All dimensions of a point; `out` holds DimensionCount() numbers.
    void GetPointValues(int point, double* out) const;
    void SetPointValues(int point, const double* in);
    /// As many dimensions as there is room for, at a time in seconds. With even speed, the place follows the
    /// length of the curve between two points. Sizes keep the edges that stand still; all else follows time.
    void GetValuesAt(double time, std::span<double> out) const;

    void MovePointRange(int first, int last, const Vector3& offset);
    /// Moves the whole path so that the point comes to lie at the position.
    void MovePathToPoint(int point, const Vector3& position);
    void ScaleSizeRange(int first, int last, const Vector3& factor);
    /// Scales the sizes of all points so that this point gets the given size.
    void ScalePathToSize(int point, const Vector3& size);
    const Vector3& GetScaleFactor() const { return scaleFactor_; }

    virtual void AppendPoint();
    /// With `split`, the parts of the segment that the new point cuts share its time and its lock. Any other
    /// new segment brings a time of its own.
    virtual void InsertPoint(int index, const Vector3& position, bool split);
    /// The two end points stay, and so do the last four. The segments before and behind the point become one
    /// that takes the time of both; where the path begins or ends at the point, its segment goes with it.
    virtual bool RemovePoint(int index);
    virtual void ReversePoints(int first, int last);

    double GetTotalTime() const { return totalTime_; }
    /// Returns the total that the locked segments allow. Where all are locked, all follow.
    double SetPathTime(double seconds);
    /// Whether the total time is this, rounded to the two decimals that the editor shows.
    bool HasTime(double seconds) const { return std::abs(totalTime_ - seconds) < 0.005; }
    /// Sets the total time to `seconds` if it was `before`. For paths that are as long as a recording.
    void ReplaceTime(double before, double seconds);
    /// The time between reaching one point and reaching the other.
    double GetRangeTime(int from, int to) const { return spline_.GetRangeFraction(from, to) * totalTime_; }
    double GetSegmentTime(int segment) const { return spline_.GetSegmentLength(segment); }
    void SetSegmentTime(int segment, double seconds);
    /// What the segment can have at most while the total stays and the others keep a hundredth of a second.
    double GetLongestTime(int segment) const;
    bool IsSegmentLocked(int segment) const { return locks_[segment] != 0; }
    void LockSegment(int segment);
    void UnlockSegment(int segment);
    void SetEvenSpeed(bool on) { evenSpeed_ = on; }
    bool KeepsTotalTime() const { return keepTotalTime_; }
    void SetKeepTotalTime(bool on) { keepTotalTime_ = on; }
    /// Shares the time out among the segments that are not locked.
    void RecalculateTimes(bool keepTotal);

    double GetElasticity() const { return spline_.GetElasticity(); }
    /// Clamped to -1 .. 2.
    void SetElasticity(float value);
    void SetSegmentElasticity(int segment, double value);
    void ClearSegmentElasticity(int segment);

    /// The length in space of the curve between two points that the actor passes.
    double GetDistance(int from, int to) const;
    /// The direction of travel in x and y.
    Vector3 GetDirection(int point) const;
    Rect GetBounds(bool sampleCurve, bool includeEndPoints, bool includeSize) const;

    /// Texts of older files store codes in place of the size of points that the author never sized. They
    /// take the measured size here, and the position moves from the stored edge to the centre.
    void ReplaceSizeCodes(const Vector3& measured);

    /// The path record; both throw veltroFileException.
    void WriteRecord(VeltroFile& file) const;
    void ReadRecord(VeltroFile& file);

    virtual size_t CalcMemUsage() const { return 192; }

private:
    static constexpr int MaxPoints = 1000002;

    bool IsInnerSegment(int segment) const { return segment > 0 && segment < PointCount() - 2; }
    bool HasRange(int first, int last) const { return HasPoint(first) && HasPoint(last); }
    int FreeSegmentCount() const;
    /// `timeOf` gets the number of each segment that is not locked.
    template <class Rule>
    void SetFreeTimes(Rule timeOf);
    /// Free segments share this time by their length in space. Where the actor stands, they keep their part
    /// of it.
    void ShareByLength(double time, double least);

    Spline spline_;
    std::vector<uint8_t> locks_; ///< one for each point: its segment's time is the author's
    WString name_ = u"Path 01";
    int32_t carriedValue_ = 1; ///< goes back into files as it came
    Vector3 scaleFactor_{1, 1, 1};
    bool evenSpeed_ = true;
    bool keepTotalTime_ = false;
    double totalTime_;
};

} // namespace ambrel
