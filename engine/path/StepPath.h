#pragma once

#include "engine/path/Path.h"
#include "engine/path/PointEvent.h"

namespace ambrel {

/// The bit of `property` that the triple's keys have.
uint32_t PropertyOf(PathTriple triple);

/// The path of one actor step: every control point has a point event.
///
/// The author keys a property at some points. Evaluating it gives all other points values in between, so
/// that playing only ever looks at two neighbours.
class StepPath : public Path {
public:
    explicit StepPath(int dimensions);

    void AppendPoint() override;
    void InsertPoint(int index, const Vector3& position, bool split) override;
    bool RemovePoint(int index) override;
    /// The point events travel with their points.
    void ReversePoints(int first, int last) override;

    /// Null outside the path.
    PointEvent* GetPointEvent(int index);
    const PointEvent* GetPointEvent(int index) const;
    int GetNumStates() const { return stateCount_; }
    void SetNumStates(int count);
    // Two of the points that the actor passes stay marked while points come, go or turn round. -1, or any
    // other number than theirs, stands for the last one, whichever that is; files may hold some.

    /// Where the actor stands for those who see its scene from outside.
    int GetSnapshotPoint() const { return snapshotPoint_; }
    void SetSnapshotPoint(int index) { snapshotPoint_ = index; }
    /// Where its author has edited it last.
    int GetEditedPoint() const { return editedPoint_; }
    void SetEditedPoint(int index) { editedPoint_ = index; }

    /// The first point from `start` on at which the property is keyed; -1 for none.
    int FindKeyedPoint(int start, uint32_t property) const;
    /// The author sets one of the four places at this point. Values of a path that has no key yet, but
    /// leads somewhere, are his as well: evaluating must not flatten it.
    void Key(int point, PathTriple triple);
    void EvaluateStepPath(uint32_t property);
    void EvaluateAll();

    /// Its points lie, grow and turn as those of the other path do, which has as many. What belongs to them
    /// stays.
    void TakeCourse(const StepPath& other);

    /// Scales the sizes of all points. A place in the box stays where it is: (0, 0) is the left upper corner,
    /// (1, 1) the right lower one.
    void ScaleSizes(const Vector3& factor, const Vector3& fixed);

    void ResetScales();
    void SetPathZ(double z);

    void VisitNames(const NameVisitor& visit);
    void CollectVariableNames(std::set<WString>& names) const;

    size_t CalcMemUsage() const override;

    /// Both throw veltroFileException. The snapshot point is the one that the file's context names.
    void WriteChunk(VeltroFile& file) const;
    void ReadChunk(VeltroFile& file);

private:
    /// A stretch between two neighbouring keys, and the keys around them.
    struct KeySpan {
        int before;
        int from;
        int to;
        int after;
    };
    template <class Copy, class Fill>
    void Evaluate(uint32_t property, Copy copy, Fill fill);
    void EvaluateTriple(uint32_t property, PathTriple triple);
    void FitEvents();

    int32_t snapshotPoint_ = -1;
    int32_t editedPoint_ = -1;
    int32_t secondValue_ = 0; ///< goes back into files as it came
    int32_t stateCount_ = 1;
    std::vector<PointEvent> events_;
};

} // namespace ambrel
