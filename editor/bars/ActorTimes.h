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
    static bool IsShown(const TimeLinePoint& moment) { return moment.kind == Segment || moment.kind == Wait; }
    using Line = std::vector<TimeLinePoint>;
    Line Read() const;
    /// The path's point where the moment's wait or segment begins.
    static int PointOf(const Line& line, int moment);

    /// Takes over the lengths of a line that was read before. A path that keeps its total time does so.
    void SetLengths(const Line& line);
    void SetStart(double seconds);
    /// Lets the actor wait at a point. Sounds and films play on while they wait, so they start later instead
    /// if the point is the first one.
    void AddWait(int point, double seconds);
    void RemoveWait(int point, int index);
    /// The segment that begins at the point, with what happens there. False for the last one left.
    bool RemoveSegment(int point);

    /// During one moment of the line. The others stay as they are.
    void ShowDuring(int moment, bool shown);
    bool IsShownAtEnd() const { return IsShown(Moments(LastPoint()).back()); }
    void ShowAtEnd(bool shown);
    /// Until the path moves, also while the actor waits at its first point.
    bool IsHiddenBeforePath() const;
    void HideBeforePath(bool hide);

private:
    int LastPoint() const { return path_.GetLastPointIndex() - 1; }
    /// Those that begin at points up to this one. At the last point a moment without a length follows its
    /// waits: the end.
    Line Moments(int lastPoint) const;
    /// The actor is seen when it is in these moments; the first one is not looked at.
    void SetVisibility(const Line& wanted);
    Program& ProgramAt(int point) const { return path_.GetPointEvent(point)->program; }
    void SetSegmentTimes(std::vector<double> times, double total);
    /// Whether the actor is a sound or a film.
    bool IsRecording() const;

    bool IsOwn(const Command& command, CommandCode code) const;
    /// Of the first such command; -1 for none.
    int Find(const Program& program, CommandCode code) const;
    bool Has(const Program& program, CommandCode code) const { return Find(program, code) >= 0; }
    void Remove(Program& program, CommandCode code) const;
    void Insert(Program& program, int position, CommandCode code, double seconds = 0) const;
    void Append(Program& program, CommandCode code, double seconds = 0) const;
    double Waits(const Program& program) const;
    void ScaleWaits(Program& program, double seconds) const;
    /// Where the author shows, hides or stops the actor as it enters: it waits before that, which would come
    /// to nothing otherwise.
    int Entrance(const Program& start) const;
    /// Effects show what is hidden: the actor waits before the first of them.
    void WaitFirst(Program& program) const;
    /// Whether the commands bring the actor in before they let it wait.
    bool FadesInAtOnce(const Program& program) const;

    /// Whether the actor is seen, and the seconds until it has faded out.
    struct Sight {
        static constexpr double Forever = 1e9;
        bool shown = true;
        double left = Forever;
        void Pass(double seconds);
    };
    void Follow(const Command& command, Sight& sight) const;
    /// After the commands from `begin` on, up to `end`.
    Sight After(const Program& program, int begin, int end, Sight before) const;
    Sight AtStart() const;
    /// Makes these commands end with the actor shown or hidden. Returns where they end then.
    int Show(Program& program, int begin, int end, Sight before, bool shown) const;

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
};

} // namespace ambrel
