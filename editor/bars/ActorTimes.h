#pragma once

#include "editor/scene/UndoHistory.h"
#include "engine/commands/data/ProgramMap.h"
#include "engine/gui/controls/TimeLineObject.h"
#include "engine/path/StepPath.h"

namespace ambrel {

class Actor;

/// When an actor waits, moves and is seen, as its path and its programs tell: the one that runs when the
/// scene starts, and those of the path's points.
///
/// Only commands that concern the actor itself, and under no condition, are timing. All others are what the
/// author has programmed, and stay as they are.
class ActorTimes {
public:
    /// The actor must have a path.
    explicit ActorTimes(Actor& actor);

    /// Of the moments of a time line. The first one ends the wait before the path; for each point of the path
    /// follow its waits and the segment that begins there.
    enum Kind { HiddenSegment = 0, Segment = 1, Wait = 2, HiddenWait = 4 };
    static bool IsWait(const TimeLinePoint& moment) {
        return moment.kind == Wait || moment.kind == HiddenWait;
    }
    using Line = std::vector<TimeLinePoint>;
    Line Read() const;
    /// The path's point where the moment's wait or segment begins.
    static int PointOf(const Line& line, int moment);

    /// Takes over the lengths of a line that was read before.
    void SetLengths(const Line& line);
    void SetStart(double seconds);
    void AddWait(int point, double seconds);
    void RemoveWait(int point, int index);
    /// The segment that begins at the point, with what happens there. False for the last one left.
    bool RemoveSegment(int point);

    /// After the last point: at the end of the path.
    bool IsShownFrom(int point) const { return Visibility()[point]; }
    /// The other segments stay as they are.
    void ShowFrom(int point, bool shown);
    int LastPoint() const { return path_.GetLastPointIndex() - 1; }
    bool IsHiddenBeforePath() const;
    void HideBeforePath(bool hide);

private:
    /// From each point on; the first entry is for the start.
    std::vector<bool> Visibility() const;
    void SetVisibility(const std::vector<bool>& wanted);
    Program& ProgramAt(int point) const { return path_.GetPointEvent(point)->program; }
    void SetSegmentTimes(const std::vector<double>& times);

    bool IsOwn(const Command& command, CommandCode code) const;
    bool Has(const Program& program, CommandCode code) const;
    void Remove(Program& program, CommandCode code) const;
    void Insert(Program& program, int position, CommandCode code, double seconds = 0) const;
    void Append(Program& program, CommandCode code, double seconds = 0) const;
    double Waits(const Program& program) const;
    void ScaleWaits(Program& program, double seconds) const;
    /// Whether the actor is seen, and whether it fades out: then it is gone from the next point on.
    struct Sight {
        bool shown = true;
        bool fadesOut = false;
        Sight AtNextPoint() const { return {shown && !fadesOut}; }
    };
    void Follow(const Command& command, Sight& sight) const;
    Sight After(const Program& program, Sight before) const;
    Sight AtStart() const;
    void Show(Program& program, Sight before, bool shown) const;

    Actor& actor_;
    StepPath& path_;
};

/// Made before the times of an actor change.
class TimesUndoItem : public SwapUndoItem {
public:
    TimesUndoItem(Editor& editor, const Actor& actor);
    size_t MemoryUsage() const override { return path_.CalcMemUsage() + programs_.MemoryUse(); }

private:
    bool Swap() override;

    Editor& editor_;
    uint64_t actor_;
    StepPath path_;
    ProgramMap programs_;
    int snapshotPoint_;
};

} // namespace ambrel
