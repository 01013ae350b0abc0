#include "editor/bars/ActorTimes.h"

#include "editor/Editor.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/paths/PathValues.h"
#include "editor/scene/undo/SerialLookup.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/host/ScopedValue.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace ambrel {

namespace {

constexpr int FirstPoint = 1;

} // namespace

ActorTimes::ActorTimes(Actor& actor) : actor_(actor), path_(*actor.FirstPath()) {}

// --- Searching and changing commands ---

bool ActorTimes::IsForThisActor(const Command& command, CommandCode code) const {
    return command.Is(code) && command.conditionMode == ConditionMode::None &&
           command.Text(CommandField::ActorName) == actor_.Name();
}

int ActorTimes::Find(const Program& program, CommandCode code) const {
    const auto found =
        std::ranges::find_if(program, [&](const Command& command) { return IsForThisActor(command, code); });
    return found == program.end() ? -1 : static_cast<int>(found - program.begin());
}

void ActorTimes::Remove(Program& program, CommandCode code) const {
    for (int i = program.Count() - 1; i >= 0; --i)
        if (IsForThisActor(*program.GetCommandPtr(i), code)) program.RemoveCommand(i);
}

void ActorTimes::Insert(Program& program, int position, CommandCode code, double seconds) const {
    Command command = *Command::Make(code);
    command.Set(CommandField::ActorName, actor_.Name());
    if (code == command::Wait) command.Set(CommandField::Amount, seconds);
    program.InsertCommand(position, std::move(command));
}

void ActorTimes::Append(Program& program, CommandCode code, double seconds) const {
    Insert(program, program.Count(), code, seconds);
}

double ActorTimes::Waits(const Program& program) const {
    double seconds = 0;
    for (const Command& command : program)
        if (IsForThisActor(command, command::Wait)) seconds += command.Real(CommandField::Amount);
    return seconds;
}

/// Changes the wait commands so that their total time is `seconds`. If there are several, each is changed by
/// the same factor.
void ActorTimes::SetTotalWaitTime(Program& program, double seconds) const {
    const double before = Waits(program);
    const auto count = std::ranges::count_if(
        program, [&](const Command& each) { return IsForThisActor(each, command::Wait); });
    if (NearlyEqual(before, seconds)) return;
    for (Command& command : program) {
        if (!IsForThisActor(command, command::Wait)) continue;
        const double share = NearlyEqual(before, 0) ? 1.0 / static_cast<double>(count)
                                                    : command.Real(CommandField::Amount) / before;
        command.Set(CommandField::Amount, seconds * share);
    }
}

int ActorTimes::FirstVisibilityCommandIndex(const Program& start) const {
    static constexpr CommandCode changes[] = {command::Effect, command::Hide, command::Show,
                                              command::MediaStop};
    const auto changesEntrance = [this](const Command& each) {
        if (each.IsOfClass(command::SoundClass)) return true;
        return std::ranges::any_of(changes, [&](CommandCode code) { return each.Is(code); }) &&
               !IsForThisActor(each, command::Hide) && each.Text(CommandField::ActorName) == actor_.Name();
    };
    return static_cast<int>(std::ranges::find_if(start, changesEntrance) - start.begin());
}

void ActorTimes::MoveWaitsBeforeEntrance(Program& program) const {
    int entrance = FirstVisibilityCommandIndex(program);
    for (int i = entrance + 1; i < program.Count(); ++i) {
        if (!IsForThisActor(*program.GetCommandPtr(i), command::Wait)) continue;
        Command wait = *program.GetCommandPtr(i);
        program.RemoveCommand(i);
        program.InsertCommand(entrance++, std::move(wait));
    }
}

bool ActorTimes::FadesInBeforeWait(const Program& program) const {
    for (const Command& command : program) {
        if (IsForThisActor(command, command::Wait) || IsForThisActor(command, command::MediaPause))
            return false;
        if (IsForThisActor(command, command::Effect) &&
            command.Number(CommandField::FadeFlags) & FADE_REVERSED)
            return true;
    }
    return false;
}

bool ActorTimes::IsRecording() const {
    return ToolsFor(&actor_).loop;
}

// --- Times of movements and waits ---

ActorTimes::Line ActorTimes::SegmentsUpTo(int lastPoint) const {
    const Program* start = actor_.Programs().FindProgram(event::Birth);
    Line line{{.length = start ? Waits(*start) : 0, .kind = Segment}};
    VisibilityState sight = VisibilityAtStart();
    const auto add = [&](double length, Kind shown, Kind hidden) {
        line.push_back({.length = length, .kind = sight.shown ? shown : hidden});
        sight.AdvanceTime(length);
    };
    for (int point = FirstPoint; point <= lastPoint; ++point) {
        for (const Command& command : CommandsAtPoint(point)) {
            if (IsForThisActor(command, command::Wait))
                add(command.Real(CommandField::Amount), Wait, HiddenWait);
            else
                UpdateVisibilityState(command, sight);
        }
        add(point < LastPointIndex() ? path_.GetSegmentTime(point) : 0, Segment, HiddenSegment);
    }
    return line;
}

ActorTimes::Line ActorTimes::Read() const {
    Line line = SegmentsUpTo(LastPointIndex());
    line.pop_back();
    return line;
}

int ActorTimes::StartPointOfSegment(const Line& line, int moment) {
    const auto end = line.begin() + std::min(moment, static_cast<int>(line.size()));
    return moment - static_cast<int>(std::count_if(line.begin(), end, IsWait));
}

void ActorTimes::SetSegmentDurations(const Line& line) {
    if (line.empty()) return;
    SetStartTime(line.front().length);
    std::vector<double> waits(LastPointIndex() + 1, 0), segments;
    for (size_t i = 1; i < line.size(); ++i) {
        if (!IsWait(line[i]))
            segments.push_back(line[i].length);
        else if (segments.size() + FirstPoint < waits.size())
            waits[segments.size() + FirstPoint] += line[i].length;
    }
    for (int point = FirstPoint; point <= LastPointIndex(); ++point)
        SetTotalWaitTime(CommandsAtPoint(point), waits[point]);
    const StepPath before = path_;
    SetSegmentTimes(std::move(segments), path_.GetTotalTime());
    // `SetSegmentTimes` has locked the times of all segments, so a new total time changes them all by the
    // same factor. If the total time is locked, unlock the segments that the author has not changed, unless
    // they were already locked before.
    if (!path_.KeepsTotalTime()) return;
    for (int segment = FirstPoint; segment < LastPointIndex(); ++segment) {
        const bool changed = !NearlyEqual(before.GetSegmentTime(segment), path_.GetSegmentTime(segment));
        if (!changed && !before.IsSegmentLocked(segment)) path_.UnlockSegment(segment);
    }
}

void ActorTimes::SetSegmentTimes(std::vector<double> times, double total) {
    times.resize(std::min(times.size(), static_cast<size_t>(LastPointIndex() - FirstPoint)));
    const double sum = std::accumulate(times.begin(), times.end(), 0.0);
    if (path_.KeepsTotalTime() && sum > 0 && !NearlyEqual(sum, total))
        for (double& time : times) time *= total / sum;
    const auto segment = [](size_t index) { return FirstPoint + static_cast<int>(index); };
    bool changed = false;
    for (size_t i = 0; i < times.size(); ++i)
        changed |= !NearlyEqual(times[i], path_.GetSegmentTime(segment(i)));
    if (!changed) return;
    // Lock the times of all segments. Otherwise, changing the time of one segment would change the others.
    for (size_t i = 0; i < times.size(); ++i) path_.LockSegment(segment(i));
    for (size_t i = 0; i < times.size(); ++i) path_.SetSegmentTime(segment(i), times[i]);
}

void ActorTimes::SetStartTime(double seconds) {
    const Program* present = actor_.Programs().FindProgram(event::Birth);
    const double before = present ? Waits(*present) : 0;
    if (NearlyEqual(seconds, before)) return;
    Program& start = actor_.Programs().GetProgram(event::Birth);
    const bool waits = !NearlyEqual(seconds, 0);
    // Usually, only the time of the existing wait command changes. But if an effect, e.g. a fade-in, comes
    // before the wait command, it shows a hidden actor too early. In this case, the commands are created
    // again below.
    const int effect = Find(start, command::Effect), wait = Find(start, command::Wait);
    const bool waitsTooLate = ContainsCommand(start, command::Hide) && effect >= 0 && effect < wait;
    if (waits && wait >= 0 && !waitsTooLate) {
        SetTotalWaitTime(start, seconds);
        return;
    }

    // The commands that hide, show and silence the actor at the start are replaced below. Remember when the
    // actor is visible while it follows its path, because this must not change.
    const Line kept = SegmentsUpTo(LastPointIndex());
    const bool shown = VisibilityAtStart().shown;
    const bool plays = IsRecording();
    const bool paused = ContainsCommand(start, command::MediaPause),
               played = ContainsCommand(start, command::MediaPlay);
    for (const CommandCode code : {command::Wait, command::Hide, command::Show}) Remove(start, code);
    if (plays && (waits || (paused && played))) {
        Remove(start, command::MediaPause);
        Remove(start, command::MediaPlay);
    }
    if (waits) {
        Insert(start, 0, command::Hide);
        int position = FirstVisibilityCommandIndex(start);
        if (plays) Insert(start, position++, command::MediaPause);
        Insert(start, position++, command::Wait, seconds);
        if (shown && !VisibilityAtStart().shown && !FadesInBeforeWait(CommandsAtPoint(FirstPoint)))
            Insert(start, position++, command::Show);
        const bool playedByAuthor = played && !paused;
        if (plays && (played || !paused))
            Insert(start, playedByAuthor ? start.Count() : position, command::MediaPlay);
    } else if (IsShown(SegmentsUpTo(FirstPoint)[1]) && !IsShown(kept[1])) {
        // Without the commands that were removed above, the actor would be visible when its path starts. It
        // was hidden before, so hide it again.
        Append(start, command::Hide);
    }
    SetSegmentVisibility(kept);
}

void ActorTimes::AddWait(int point, double seconds) {
    if (point == FirstPoint && IsRecording()) return SetStartTime(Read().front().length + seconds);
    const bool hidden = point == FirstPoint && IsHiddenUntilPathStarts();
    Append(CommandsAtPoint(point), command::Wait, seconds);
    if (hidden) HideActorBeforePathStarts(true);
}

void ActorTimes::RemoveWait(int point, int index) {
    Program& program = CommandsAtPoint(point);
    for (int i = 0; i < program.Count(); ++i) {
        if (!IsForThisActor(*program.GetCommandPtr(i), command::Wait) || index-- > 0) continue;
        program.RemoveCommand(i);
        return;
    }
}

void ActorTimes::RemoveSegment(int point) {
    if (path_.PointCount() <= Spline::MinPoints) return;
    std::vector<double> times;
    for (int other = FirstPoint; other < LastPointIndex(); ++other)
        if (other != point) times.push_back(path_.GetSegmentTime(other));
    const double total = path_.GetTotalTime();
    const auto remove = [&] {
        path_.RemovePoint(point);
        RecalculatePath(path_);
        SetSegmentTimes(std::move(times), total);
    };
    ChangePoints(remove, OldIndexIfRemoved(point));
}

void ActorTimes::ChangePoints(const std::function<void()>& change,
                              const std::function<int(int point)>& oldIndex) {
    // Fade-outs stay at their control points. The segments after them must neither get "Hide" nor "Show".
    const ScopedValue withoutFades(fadesCount_, false);
    const int oldEnd = LastPointIndex();
    // For each control point, its waits and the segment that begins there.
    std::vector<Line> before(oldEnd + 1);
    int start = FirstPoint;
    const Line line = SegmentsUpTo(oldEnd);
    for (size_t i = 1; i < line.size(); ++i) {
        before[start].push_back(line[i]);
        if (!IsWait(line[i])) ++start;
    }
    change();
    Line wanted(1);
    for (int point = FirstPoint; point <= LastPointIndex(); ++point) {
        const auto waits = std::ranges::count_if(CommandsAtPoint(point), [this](const Command& each) {
            return IsForThisActor(each, command::Wait);
        });
        Line moments = before[std::clamp(oldIndex(point), FirstPoint, oldEnd)];
        moments.resize(waits + 1);
        // The path may have been reversed. A segment then begins where it ended before.
        const int segment = std::min(oldIndex(point), oldIndex(point + 1));
        moments.back() =
            before[point < LastPointIndex() ? std::clamp(segment, FirstPoint, oldEnd - 1) : oldEnd].back();
        wanted.insert(wanted.end(), moments.begin(), moments.end());
    }
    SetSegmentVisibility(wanted);
}

// --- Visibility of the actor ---

void ActorTimes::VisibilityState::AdvanceTime(double seconds) {
    left -= seconds;
    if (left > Tolerance) return;
    *this = {false};
}

void ActorTimes::UpdateVisibilityState(const Command& command, VisibilityState& sight) const {
    if (IsForThisActor(command, command::Wait)) sight.AdvanceTime(command.Real(CommandField::Amount));
    if (IsForThisActor(command, command::Hide)) sight.shown = false;
    if (IsForThisActor(command, command::Show)) sight = {true}; // a fade-out ends
    if (!IsForThisActor(command, command::Effect)) return;
    // An effect makes its actor visible. But after a fade-out, the actor is invisible again. Operation 0
    // means that the effect is a fade.
    sight.shown = true;
    if (command.Number(CommandField::Operation) != 0 || !fadesCount_) return;
    const bool fadesIn = command.Number(CommandField::FadeFlags) & FADE_REVERSED;
    const auto passes = static_cast<int>(command.Number(CommandField::Loops));
    sight.left = Actor::IsInvisibleAfterFades(passes, fadesIn) ? passes * command.Real(CommandField::Time)
                                                               : VisibilityState::Forever;
}

ActorTimes::VisibilityState ActorTimes::After(const Program& program, int begin, int end,
                                              VisibilityState before) const {
    for (int i = begin; i < end; ++i) UpdateVisibilityState(*program.GetCommandPtr(i), before);
    return before;
}

ActorTimes::VisibilityState ActorTimes::VisibilityAtStart() const {
    const Program* start = actor_.Programs().FindProgram(event::Birth);
    return start ? After(*start, 0, start->Count(), {}) : VisibilityState{};
}

void ActorTimes::SetSegmentVisibility(const Line& wanted) {
    VisibilityState sight = VisibilityAtStart();
    size_t moment = 1;
    for (int point = FirstPoint; point <= LastPointIndex(); ++point) {
        Program& program = CommandsAtPoint(point);
        // The wait commands divide the list of commands into parts. Show or hide the actor in each part.
        for (int begin = 0, at = 0; at <= program.Count(); ++at) {
            const bool ends = at == program.Count();
            if (!ends && !IsForThisActor(*program.GetCommandPtr(at), command::Wait)) continue;
            if (moment >= wanted.size()) return;
            at = Show(program, begin, at, sight, IsShown(wanted[moment++]));
            sight = After(program, begin, at, sight);
            if (!ends)
                UpdateVisibilityState(*program.GetCommandPtr(at), sight);
            else if (point < LastPointIndex())
                sight.AdvanceTime(path_.GetSegmentTime(point));
            begin = at + 1;
        }
    }
}

int ActorTimes::Show(Program& program, int begin, int end, VisibilityState before, bool shown) const {
    const CommandCode opposite = shown ? command::Hide : command::Show;
    while (After(program, begin, end, before).shown != shown) {
        int wrong = end - 1;
        while (wrong >= begin && !IsForThisActor(*program.GetCommandPtr(wrong), opposite)) --wrong;
        if (wrong >= begin) {
            program.RemoveCommand(wrong);
            --end;
            continue;
        }
        // Insert "Hide" after the commands from `begin` to `end`, but "Show" before them, so that the actor
        // is visible immediately.
        Insert(program, shown ? begin : end, shown ? command::Show : command::Hide);
        ++end;
    }
    return end;
}

void ActorTimes::SetShownInSegment(int moment, bool shown) {
    Line wanted = SegmentsUpTo(LastPointIndex());
    wanted[moment].kind = shown ? Segment : HiddenSegment;
    SetSegmentVisibility(wanted);
}

void ActorTimes::SetShownAtEnd(bool shown) {
    SetShownInSegment(static_cast<int>(SegmentsUpTo(LastPointIndex()).size()) - 1, shown);
}

bool ActorTimes::IsHiddenUntilPathStarts() const {
    const Program* start = actor_.Programs().FindProgram(event::Birth);
    const Line line = SegmentsUpTo(FirstPoint);
    const bool hidesAtOnce = start && ContainsCommand(*start, command::Hide), waits = IsWait(line[1]);
    const auto moves = std::find_if_not(line.begin() + 1, line.end(), IsWait);
    return (hidesAtOnce || (waits && NearlyEqual(line[0].length, 0))) &&
           std::none_of(line.begin() + 1, moves, IsShown);
}

void ActorTimes::HideActorBeforePathStarts(bool hide) {
    Line wanted = SegmentsUpTo(LastPointIndex());
    const bool waits = IsWait(wanted[1]);
    for (size_t i = 1; IsWait(wanted[i]); ++i) wanted[i].kind = hide ? HiddenWait : Wait;
    Program& start = actor_.Programs().GetProgram(event::Birth);
    Remove(start, command::Hide);
    if (hide) {
        MoveWaitsBeforeEntrance(start);
        if (waits) Remove(start, command::Show);
        Insert(start, 0, command::Hide);
        // Show the actor at once, because it does not wait. If the author adds a wait later, it is inserted
        // between "Hide" and "Show".
        if (!waits && !VisibilityAtStart().shown && !FadesInBeforeWait(CommandsAtPoint(FirstPoint)))
            Append(start, command::Show);
    }
    SetSegmentVisibility(wanted);
}

// --- Undo step for the times ---

TimesUndoItem::TimesUndoItem(Editor& editor, Actor& actor)
    : ChangePathUndoItem(editor, {&actor}), actor_(actor.serial), programs_(actor.Programs()) {}

bool TimesUndoItem::SwapWithCurrentState() {
    if (Actor* actor = FindActorBySerial(*editor_.presentation, actor_))
        std::swap(actor->Programs(), programs_);
    return ChangePathUndoItem::SwapWithCurrentState();
}

} // namespace ambrel
