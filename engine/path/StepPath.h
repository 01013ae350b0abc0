#pragma once

#include "engine/path/Path.h"
#include "engine/path/PointEvent.h"

namespace ambrel {

/// Returns the flag from `property` for a group of three values, e.g. for the position.
uint32_t PropertyFlagOf(PathTriple triple);

/// The path of an actor. Each control point has a PointEvent, which contains the appearance of the actor and
/// a list of commands.
///
/// The author sets (keys) a value at some control points. EvaluateAll calculates this value at all other
/// control points.
class StepPath : public Path {
public:
    explicit StepPath(int dimensions);

    void AppendPoint() override;
    void InsertPoint(int index, const Vector3& position, bool split) override;
    bool RemovePoint(int index) override;
    /// Reverses the order of the control points together with their PointEvents.
    void ReversePoints(int first, int last) override;

    /// Returns the appearance and the commands at a control point, or null if there is no such point.
    PointEvent* GetPointEvent(int index);
    const PointEvent* GetPointEvent(int index) const;
    int GetActorStateCount() const { return stateCount_; }
    void SetNumStates(int count);
    // The path remembers two control points: the snapshot point and the edited point. Their numbers are
    // adapted when other points are added, removed or reversed. -1 and invalid numbers, which some files
    // contain, mean the last point.

    /// Returns the control point at which the actor is shown on the storyboard.
    int GetSnapshotPathPoint() const { return snapshotPoint_; }
    void SetSnapshotPathPoint(int index) { snapshotPoint_ = index; }
    /// Returns the control point that the author has selected last.
    int GetEditedPathPoint() const { return editedPoint_; }
    void SetEditedPathPoint(int index) { editedPoint_ = index; }

    /// Returns the first control point from `start` on at which the author has set this value, or -1.
    int FindKeyedPoint(int start, uint32_t property) const;
    /// Marks a value as set by the author at this control point, so that EvaluateAll does not change it. If
    /// no point is marked yet, but the values at the points differ, marks all points.
    void Key(int point, PathTriple triple);
    void EvaluateStepPath(uint32_t property);
    void EvaluateAll();

    /// Copies positions, sizes, rotations and times from another path with the same number of control points.
    /// Does not copy the appearance and the commands.
    void CopyGeometryFrom(const StepPath& other);

    /// Scales the sizes at all control points. `fixed` is the part of the actor that stays in place: (0, 0)
    /// for its upper left corner, (1, 1) for the lower right one.
    void ScaleSizes(const Vector3& factor, const Vector3& fixed);

    void ResetScales();
    void SetPathZ(double z);

    void VisitReferencedNames(const NameVisitor& visit);
    void CollectVariableNames(std::set<WString>& names) const;

    size_t CalcMemUsage() const override;

    /// WriteChunk and ReadChunk throw veltroFileException if an error occurs. ReadChunk does not read the
    /// snapshot point from the file, but takes it from `file.context`, where the caller has stored it.
    void WriteChunk(VeltroFile& file) const;
    void ReadChunk(VeltroFile& file);

private:
    /// Four successive control points at which the author has set the same property. At the points between
    /// `from` and `to`, the property is interpolated.
    struct KeySpan {
        int before;
        int from;
        int to;
        int after;
    };
    template <class Copy, class Fill>
    void Evaluate(uint32_t property, Copy copy, Fill fill);
    void InterpolateUnsetTriple(uint32_t property, PathTriple triple);
    void ResizeEventsToPointCount();

    int32_t snapshotPoint_ = -1;
    int32_t editedPoint_ = -1;
    int32_t secondValue_ = 0; ///< unused value, saved as it was read
    int32_t stateCount_ = 1;
    std::vector<PointEvent> events_;
};

} // namespace ambrel
