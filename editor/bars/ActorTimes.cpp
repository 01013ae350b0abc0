#include "editor/bars/ActorTimes.h"

#include "editor/Editor.h"
#include "editor/scene/PathValues.h"
#include "editor/scene/PathViewObject.h"
#include "editor/scene/Selection.h"
#include "editor/scene/SerialLookup.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/FX.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace ambrel {

namespace {

constexpr int FirstPoint = 1;

} // namespace

ActorTimes::ActorTimes(Actor& actor) : actor_(actor), path_(*actor.FirstPath()) {}

// --- Commands ---

bool ActorTimes::IsOwn(const Command& command, CommandCode code) const {
    return command.Is(code) && command.conditionMode == ConditionMode::None &&
           command.Text(CommandField::ActorName) == actor_.Name();
}

bool ActorTimes::Has(const Program& program, CommandCode code) const {
    return std::ranges::any_of(program, [&](const Command& command) { return IsOwn(command, code); });
}

void ActorTimes::Remove(Program& program, CommandCode code) const {
    for (int i = program.Count() - 1; i >= 0; --i)
        if (IsOwn(*program.GetCommandPtr(i), code)) program.RemoveCommand(i);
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
        if (IsOwn(command, command::Wait)) seconds += command.Real(CommandField::Amount);
    return seconds;
}

/// Each wait keeps its share of the sum.
void ActorTimes::ScaleWaits(Program& program, double seconds) const {
    const double before = Waits(program);
    const auto count =
        std::ranges::count_if(program, [&](const Command& each) { return IsOwn(each, command::Wait); });
    if (NearlyEqual(before, seconds)) return;
    for (Command& command : program) {
        if (!IsOwn(command, command::Wait)) continue;
        const double share = NearlyEqual(before, 0) ? 1.0 / static_cast<double>(count)
                                                    : command.Real(CommandField::Amount) / before;
        command.Set(CommandField::Amount, seconds * share);
    }
}

// --- Times ---

ActorTimes::Line ActorTimes::Read() const {
    const Program* start = actor_.Programs().FindProgram(event::Birth);
    Line line{{.length = start ? Waits(*start) : 0, .kind = Segment}};
    Sight sight = AtStart();
    for (int point = FirstPoint; point < LastPoint(); ++point) {
        for (const Command& command : ProgramAt(point)) {
            Follow(command, sight);
            if (IsOwn(command, command::Wait))
                line.push_back(
                    {.length = command.Real(CommandField::Amount), .kind = sight.shown ? Wait : HiddenWait});
        }
        line.push_back(
            {.length = path_.GetSegmentTime(point), .kind = sight.shown ? Segment : HiddenSegment});
        sight = sight.AtNextPoint();
    }
    return line;
}

int ActorTimes::PointOf(const Line& line, int moment) {
    const auto end = line.begin() + std::min(moment, static_cast<int>(line.size()));
    return moment - static_cast<int>(std::count_if(line.begin(), end, IsWait));
}

void ActorTimes::SetLengths(const Line& line) {
    if (line.empty()) return;
    SetStart(line.front().length);
    std::vector<double> waits(LastPoint(), 0), segments;
    for (size_t i = 1; i < line.size(); ++i) {
        if (!IsWait(line[i]))
            segments.push_back(line[i].length);
        else if (segments.size() + FirstPoint < waits.size())
            waits[segments.size() + FirstPoint] += line[i].length;
    }
    for (int point = FirstPoint; point < LastPoint(); ++point) ScaleWaits(ProgramAt(point), waits[point]);
    SetSegmentTimes(segments);
}

void ActorTimes::SetSegmentTimes(const std::vector<double>& times) {
    const int count = std::min(LastPoint() - FirstPoint, static_cast<int>(times.size()));
    bool changed = false;
    for (int i = 0; i < count; ++i) changed |= !NearlyEqual(times[i], path_.GetSegmentTime(FirstPoint + i));
    if (!changed) return;
    // A free segment would take its share of the time that another one gains.
    for (int i = 0; i < count; ++i) path_.LockSegment(FirstPoint + i);
    for (int i = 0; i < count; ++i) path_.SetSegmentTime(FirstPoint + i, times[i]);
}

void ActorTimes::SetStart(double seconds) {
    const Program* present = actor_.Programs().FindProgram(event::Birth);
    const double before = present ? Waits(*present) : 0;
    if (NearlyEqual(seconds, before)) return;
    Program& start = actor_.Programs().GetProgram(event::Birth);
    const bool waits = !NearlyEqual(seconds, 0);
    if (waits && Has(start, command::Wait)) {
        ScaleWaits(start, seconds);
        return;
    }

    // The wait comes or goes, and with it what the actor does meanwhile: it is hidden, and silent.
    const auto kept = Visibility();
    const bool plays = actor_.TypeCode() == ActorTypeCode::Sound || actor_.TypeCode() == ActorTypeCode::Media;
    const bool paused = Has(start, command::MediaPause), played = Has(start, command::MediaPlay);
    for (const CommandCode code : {command::Wait, command::Hide, command::Show}) Remove(start, code);
    if (plays && (waits || (paused && played))) {
        Remove(start, command::MediaPause);
        Remove(start, command::MediaPlay);
    }
    if (waits) {
        const bool fadesIn = std::ranges::any_of(ProgramAt(FirstPoint), [&](const Command& command) {
            return IsOwn(command, command::Effect) && command.Number(CommandField::FadeFlags) & FADE_REVERSED;
        });
        Insert(start, 0, command::Hide);
        if (plays) Append(start, command::MediaPause);
        Append(start, command::Wait, seconds);
        if (kept.front() && !fadesIn) Append(start, command::Show);
        if (plays && (played || !paused)) Append(start, command::MediaPlay);
    }
    SetVisibility(kept);
}

void ActorTimes::AddWait(int point, double seconds) {
    Append(ProgramAt(point), command::Wait, seconds);
}

void ActorTimes::RemoveWait(int point, int index) {
    Program& program = ProgramAt(point);
    for (int i = 0; i < program.Count(); ++i) {
        if (!IsOwn(*program.GetCommandPtr(i), command::Wait) || index-- > 0) continue;
        program.RemoveCommand(i);
        return;
    }
}

bool ActorTimes::RemoveSegment(int point) {
    std::vector<double> times;
    for (int other = FirstPoint; other < LastPoint(); ++other)
        if (other != point) times.push_back(path_.GetSegmentTime(other));
    auto shown = Visibility();
    {
        const SnapshotPointKept snapshot(actor_);
        if (!path_.RemovePoint(point)) return false;
    }
    shown.erase(shown.begin() + point);
    path_.EvaluateAll();
    SetSegmentTimes(times);
    SetVisibility(shown);
    return true;
}

// --- Visibility ---

void ActorTimes::Follow(const Command& command, Sight& sight) const {
    if (IsOwn(command, command::Hide)) sight = {false};
    if (IsOwn(command, command::Show)) sight = {true};
    if (!IsOwn(command, command::Effect)) return;
    // An effect shows its actor, too, whatever it does then. Operation 0 begins a fade.
    const bool fadesIn = command.Number(CommandField::FadeFlags) & FADE_REVERSED;
    const auto passes = static_cast<int>(command.Number(CommandField::Loops));
    sight = {true, command.Number(CommandField::Operation) == 0 && Actor::EndsFadedOut(passes, fadesIn)};
}

ActorTimes::Sight ActorTimes::After(const Program& program, Sight before) const {
    for (const Command& command : program) Follow(command, before);
    return before;
}

ActorTimes::Sight ActorTimes::AtStart() const {
    const Program* start = actor_.Programs().FindProgram(event::Birth);
    return start ? After(*start, {}) : Sight{};
}

std::vector<bool> ActorTimes::Visibility() const {
    Sight sight = AtStart();
    std::vector<bool> shown{sight.shown};
    for (int point = FirstPoint; point <= LastPoint(); ++point) {
        sight = After(ProgramAt(point), sight);
        shown.push_back(sight.shown);
        sight = sight.AtNextPoint();
    }
    return shown;
}

void ActorTimes::SetVisibility(const std::vector<bool>& wanted) {
    Sight sight = AtStart();
    for (int point = FirstPoint; point <= LastPoint(); ++point) {
        Show(ProgramAt(point), sight, wanted[point]);
        sight = After(ProgramAt(point), sight).AtNextPoint();
    }
}

void ActorTimes::Show(Program& program, Sight before, bool shown) const {
    const CommandCode wanted = shown ? command::Show : command::Hide;
    const CommandCode opposite = shown ? command::Hide : command::Show;
    while (After(program, before).shown != shown) {
        const int last = program.Count() - 1;
        if (last >= 0 && IsOwn(*program.GetCommandPtr(last), opposite)) {
            program.RemoveCommand(last);
        } else if (shown && !Has(program, command::Hide)) {
            Insert(program, 0, wanted); // also while it waits at the point
        } else {
            Append(program, wanted);
        }
    }
}

void ActorTimes::ShowFrom(int point, bool shown) {
    auto wanted = Visibility();
    wanted[point] = shown;
    SetVisibility(wanted);
}

bool ActorTimes::IsHiddenBeforePath() const {
    const Program* start = actor_.Programs().FindProgram(event::Birth);
    return start && Has(*start, command::Hide);
}

void ActorTimes::HideBeforePath(bool hide) {
    Program& start = actor_.Programs().GetProgram(event::Birth);
    Remove(start, command::Hide);
    if (!hide) return;
    // It may get a wait only later.
    if (!Has(start, command::Show)) Append(start, command::Show);
    Insert(start, 0, command::Hide);
}

// --- Undo ---

TimesUndoItem::TimesUndoItem(Editor& editor, const Actor& actor)
    : SwapUndoItem("Undo Change Times"), editor_(editor), actor_(actor.serial), path_(*actor.FirstPath()),
      programs_(actor.Programs()), snapshotPoint_(actor.pathEndPoint) {}

bool TimesUndoItem::Swap() {
    Actor* actor = FindActorBySerial(*editor_.presentation, actor_);
    if (!actor || !actor->FirstPath()) return false;
    std::swap(*actor->FirstPath(), path_);
    std::swap(actor->Programs(), programs_);
    std::swap(actor->pathEndPoint, snapshotPoint_);
    Selection& selection = *editor_.selection;
    const int record = selection.IndexOf(actor);
    if (record >= 0) selection.SetEditPathEvent(selection.editActors[record].controlPoint, record);
    selection.ShowChanged(*actor);
    editor_.pathView->Invalidate();
    return true;
}

} // namespace ambrel
