#pragma once

#include "editor/scene/undo/UndoItems.h"
#include "engine/commands/data/ProgramMap.h"
#include "engine/gui/controls/TimeLineObject.h"
#include "engine/path/StepPath.h"

#include <functional>

namespace ambrel {

class Actor;

/// Reads and changes the times when an actor waits, moves and is visible. These times are determined by the
/// actor's path of movement and by commands such as "Wait" and "Hide".
///
/// Ignores commands that have a condition or affect another actor. The author added them for other purposes,
/// so they must not change.
class ActorTimes {
public:
    /// `actor` must have a path.
    explicit ActorTimes(Actor& actor);

    /// Kinds of segments on the actor's time line. In a `Segment`, the actor moves. In a `Wait`, it waits at
    /// a control point. In the hidden kinds, it is also invisible. Exception: the first segment is the time
    /// before the path starts, and always has the kind `Segment`.
    enum Kind { HiddenSegment = 0, Segment = 1, Wait = 2, HiddenWait = 4 };
    static bool IsWait(const TimeLinePoint& moment) {
        return moment.kind == Wait || moment.kind == HiddenWait;
    }
    static bool IsShown(const TimeLinePoint& moment) { return moment.kind == Segment || moment.kind == Wait; }
    using Line = std::vector<TimeLinePoint>;
    Line Read() const;
    /// Returns the control point of the path at which a segment of the time line begins. `moment` is the
    /// index of the segment in `line`.
    static int StartPointOfSegment(const Line& line, int moment);

    /// Changes the lengths of the time line's segments. To use this function, call Read(), change the lengths
    /// in the result, and pass it as `line`. If the total time of the path is locked, it stays the same.
    void SetSegmentDurations(const Line& line);
    void SetStartTime(double seconds);
    /// Adds a wait at a control point of the path. At the first control point, a sound or film would already
    /// play during the wait. So for these actors, the whole path starts later instead.
    void AddWait(int point, double seconds);
    void RemoveWait(int point, int index);
    /// Removes the movement that begins at the control point `point`, and the commands of this control point.
    /// Does nothing if this is the only movement of the path.
    void RemoveSegment(int point);
    /// Calls `change` to add, remove or reorder control points. Afterwards, corrects "Hide" and "Show", so
    /// that each segment, each wait and the end of the path are as visible as before. A new segment is like
    /// the one before it. When two segments are joined, the result is like the first one.
    ///
    /// `oldIndex` returns the index that a control point had before the change. For a new control point, it
    /// returns the index of the one before it.
    void ChangePoints(const std::function<void()>& change, const std::function<int(int point)>& oldIndex);
    /// Returns `oldIndex` for ChangePoints() if `change` removes one control point.
    static auto OldIndexIfRemoved(int removed) {
        return [removed](int point) { return point < removed ? point : point + 1; };
    }

    /// Shows or hides the actor during one segment of the time line. `moment` is the index of the segment. In
    /// other segments, the actor's visibility does not change.
    void SetShownInSegment(int moment, bool shown);
    bool IsShownAtEnd() const { return IsShown(SegmentsUpTo(LastPointIndex()).back()); }
    void SetShownAtEnd(bool shown);
    /// True if the actor is hidden until it begins to move. Waits at the first control point are part of this
    /// time.
    bool IsHiddenUntilPathStarts() const;
    void HideActorBeforePathStarts(bool hide);

private:
    int LastPointIndex() const { return path_.GetLastPointIndex() - 1; }
    /// Returns the segments of the time line up to the given control point. At the last control point, the
    /// movement has ended, so the last segment has the length 0. Its kind tells whether the actor stays
    /// visible.
    Line SegmentsUpTo(int lastPoint) const;
    /// Changes the commands so that the actor is visible in the same segments of the time line as in
    /// `wanted`. The visibility in the first segment does not change.
    void SetSegmentVisibility(const Line& wanted);
    Program& CommandsAtPoint(int point) const { return path_.GetPointEvent(point)->program; }
    void SetSegmentTimes(std::vector<double> times, double total);
    /// True if the actor is a sound or a film.
    bool IsRecording() const;

    bool IsForThisActor(const Command& command, CommandCode code) const;
    /// Returns the index of the first command with this code that affects the actor, or -1.
    int Find(const Program& program, CommandCode code) const;
    bool ContainsCommand(const Program& program, CommandCode code) const { return Find(program, code) >= 0; }
    void Remove(Program& program, CommandCode code) const;
    void Insert(Program& program, int position, CommandCode code, double seconds = 0) const;
    void Append(Program& program, CommandCode code, double seconds = 0) const;
    double Waits(const Program& program) const;
    void SetTotalWaitTime(Program& program, double seconds) const;
    /// Returns the index of the first command that shows or stops the actor at the start of the scene, or
    /// that starts, stops or changes a sound. Waits of the actor must be inserted before this command.
    int FirstVisibilityCommandIndex(const Program& start) const;
    /// Moves the wait commands before the first command that shows the actor, e.g. a fade-in, or that starts
    /// a sound, because the actor must stay hidden and silent while it waits.
    void MoveWaitsBeforeEntrance(Program& program) const;
    /// True if an effect shows the actor before the first wait.
    bool FadesInBeforeWait(const Program& program) const;

    /// Tells whether the actor is visible. If a fade is running, also contains the time until the actor
    /// disappears.
    struct VisibilityState {
        static constexpr double Forever = 1e9;
        bool shown = true;
        double left = Forever;
        void AdvanceTime(double seconds);
    };
    void UpdateVisibilityState(const Command& command, VisibilityState& sight) const;
    /// Returns whether the actor is visible after the commands from `begin` to `end` were executed. `before`
    /// is its visibility before these commands.
    VisibilityState After(const Program& program, int begin, int end, VisibilityState before) const;
    VisibilityState VisibilityAtStart() const;
    /// Changes the commands from `begin` to `end` so that the actor is visible after them if `shown` is true,
    /// otherwise hidden. Commands may be added or removed, so the function returns the new value of `end`.
    int Show(Program& program, int begin, int end, VisibilityState before, bool shown) const;

    Actor& actor_;
    StepPath& path_;
    /// If false, an actor that has faded out counts as visible until "Hide" is executed.
    bool fadesCount_ = true;
};

/// Undo step for the times of an actor. Must be created before they are changed.
class TimesUndoItem : public ChangePathUndoItem {
public:
    TimesUndoItem(Editor& editor, Actor& actor);
    size_t MemoryUsage() const override { return ChangePathUndoItem::MemoryUsage() + programs_.MemoryUse(); }

private:
    bool SwapWithCurrentState() override;

    uint64_t actor_;
    ProgramMap programs_;
};

} // namespace ambrel
