#include "engine/path/StepPath.h"

#include "engine/host/files/VeltroFile.h"
#include "engine/path/KeptEdges.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

constexpr uint32_t SpatChunk = ChunkId("SPAT");

struct TripleProperty {
    uint32_t bit;
    PathTriple triple;
};
constexpr TripleProperty Triples[] = {
    {property::Position, PathTriple::Position},
    {property::Size, PathTriple::Size},
    {property::Rotation, PathTriple::Rotation},
    {property::LocalPosition, PathTriple::LocalPosition},
};

} // namespace

uint32_t PropertyFlagOf(PathTriple triple) {
    return std::ranges::find(Triples, triple, &TripleProperty::triple)->bit;
}

StepPath::StepPath(int dimensions) : Path(dimensions), events_(PointCount()) {}

void StepPath::AppendPoint() {
    Path::AppendPoint();
    ResizeEventsToPointCount();
}

void StepPath::InsertPoint(int index, const Vector3& position, bool split) {
    const int before = PointCount();
    Path::InsertPoint(index, position, split);
    if (PointCount() > before) {
        events_.insert(events_.begin() + index, PointEvent())->states.resize(stateCount_);
        for (int32_t* mark : {&snapshotPoint_, &editedPoint_}) {
            if (*mark >= index) ++*mark;
        }
    }
}

bool StepPath::RemovePoint(int index) {
    const bool removed = Path::RemovePoint(index);
    if (removed) {
        events_.erase(events_.begin() + index);
        for (int32_t* mark : {&snapshotPoint_, &editedPoint_}) {
            if (*mark > index) --*mark;
            *mark = std::min(*mark, GetLastPointIndex() - 1);
        }
    }
    return removed;
}

void StepPath::ReversePoints(int first, int last) {
    if (HasPoint(first) && HasPoint(last) && first < last) {
        Path::ReversePoints(first, last);
        std::reverse(events_.begin() + first, events_.begin() + last + 1);
        for (int32_t* mark : {&snapshotPoint_, &editedPoint_}) {
            if (*mark >= first && *mark <= last) *mark = first + last - *mark;
        }
    }
}

const PointEvent* StepPath::GetPointEvent(int index) const {
    return HasPoint(index) ? &events_[index] : nullptr;
}

PointEvent* StepPath::GetPointEvent(int index) {
    return HasPoint(index) ? &events_[index] : nullptr;
}

void StepPath::SetNumStates(int count) {
    stateCount_ = std::max(count, 1);
    for (PointEvent& event : events_) {
        event.states.resize(stateCount_);
    }
}

int StepPath::FindKeyedPoint(int start, uint32_t property) const {
    for (int point = start; HasPoint(point); ++point) {
        if (events_[point].keyed & property) {
            return point;
        }
    }
    return -1;
}

void StepPath::Key(int point, PathTriple triple) {
    if (!HasPoint(point) || !Has(triple)) {
        return;
    }
    const uint32_t property = PropertyFlagOf(triple);
    if (!IsConstant(triple) && FindKeyedPoint(0, property) < 0) {
        for (int other = 1; other < GetLastPointIndex(); ++other) {
            events_[other].keyed |= property;
        }
    }
    events_[point].keyed |= property;
}

// Calculates a value at all control points at which the author has not set it. Calls `copy` for the first two
// and the last two points, which get the value of the nearest set point. Calls `fill` for all points between
// them.
template <class Copy, class Fill>
void StepPath::Evaluate(uint32_t property, Copy copy, Fill fill) {
    const int firstKey = FindKeyedPoint(0, property);
    if (firstKey < 0) {
        return;
    }
    const auto take = [&](int to, int from) {
        if (!(events_[to].keyed & property)) {
            copy(to, from);
        }
    };
    const int last = GetLastPointIndex();
    take(0, firstKey);
    take(1, firstKey);
    int lastKey = last;
    while (!(events_[lastKey].keyed & property)) {
        --lastKey;
    }
    take(last - 1, lastKey);
    take(last, lastKey);

    const int end = last - 1;
    const auto keyFrom = [&](int start) {
        const int key = FindKeyedPoint(start, property);
        return key < 0 ? last : key;
    };
    KeySpan span{0, 1, std::min(keyFrom(2), end), 0};
    span.after = keyFrom(span.to + 1);
    while (span.from < end) {
        for (int point = span.from + 1; point < span.to; ++point) {
            fill(span, point);
        }
        span = {span.from, span.to, std::min(span.after, end), keyFrom(span.after + 1)};
    }
}

void StepPath::EvaluateStepPath(uint32_t property) {
    const auto row =
        std::find_if(std::begin(Triples), std::end(Triples),
                     [property](const TripleProperty& candidate) { return candidate.bit == property; });
    if (row != std::end(Triples)) {
        InterpolateUnsetTriple(property, row->triple);
        return;
    }
    const auto look = [this](int point) -> ActorState& { return events_[point].states[0]; };
    Evaluate(
        property, [&](int to, int from) { look(to).CopySelectedProperties(look(from), property); },
        [&](const KeySpan& span, int point) {
            const double whole = GetRangeTime(span.from, span.to);
            const double part = whole == 0.0 ? 0.0 : GetRangeTime(span.from, point) / whole;
            look(point).InterpolateProperty(property, look(span.from), look(span.to), part);
        });
}

void StepPath::InterpolateUnsetTriple(uint32_t property, PathTriple triple) {
    if (!Has(triple)) {
        return;
    }
    const int first = static_cast<int>(triple);
    Evaluate(
        property,
        [&](int to, int from) {
            // Positions are not copied. Both ends of the path stay where the author put them, and so do the
            // two points outside it, which only influence the shape of the curve.
            if (triple != PathTriple::Position) {
                Set(triple, to, Get(triple, from));
            }
        },
        [&](const KeySpan& span, int point) {
            // The position of the control point, followed by the three calculated values, e.g. its size.
            double values[6];
            Curve().GetPointValues(point, values, {0, 2});
            Curve().EvaluateAcross(span.before, span.from, point, span.to, span.after, values + 3,
                                   {first, first + 2});
            const int placed = FindKeyedPoint(span.from + 1, property::Position);
            if (triple == PathTriple::Size && (placed < 0 || placed >= span.to))
                KeepCommonEdgesFixed(Curve(), span.from, span.to, values);
            Set(triple, point, {values[3], values[4], values[5]});
        });
}

void StepPath::EvaluateAll() {
    for (const TripleProperty& row : Triples) {
        InterpolateUnsetTriple(row.bit, row.triple);
    }
    uint32_t keyed = 0;
    for (const PointEvent& event : events_) {
        keyed |= event.keyed;
    }
    for (uint32_t rest = keyed & ActorState::Properties; rest; rest &= rest - 1) {
        EvaluateStepPath(rest & -rest);
    }
}

void StepPath::CopyGeometryFrom(const StepPath& other) {
    if (other.PointCount() != PointCount()) return;
    Path::operator=(other);
    for (size_t i = 0; i < events_.size(); ++i) events_[i].keyed = other.events_[i].keyed;
}

void StepPath::ScaleSizes(const Vector3& factor, const Vector3& fixed) {
    // Distance from the fixed part of the actor to its centre, as a fraction of the actor's size. The centre
    // must be moved, because otherwise the fixed part would not stay in place.
    const Vector3 way = Vector3{0.5, 0.5, 0.5} - fixed;
    for (int point = 0; point < PointCount(); ++point) {
        const Vector3 before = GetSize(point);
        ScaleSizeRange(point, point, factor);
        Vector3 growth = GetSize(point) - before;
        growth *= events_[point].states[0].scale;
        MovePointRange(point, point, growth *= way);
    }
}

void StepPath::ResetScales() {
    for (PointEvent& event : events_) {
        for (ActorState& state : event.states) {
            state.scale = {1, 1, 1};
        }
    }
}

void StepPath::SetPathZ(double z) {
    SetPositionRange(0, GetLastPointIndex(), {COORD_UNSET, COORD_UNSET, z});
}

void StepPath::VisitReferencedNames(const NameVisitor& visit) {
    for (PointEvent& event : events_) event.program.VisitReferencedNames(visit);
}

void StepPath::CollectVariableNames(std::set<WString>& names) const {
    for (const PointEvent& event : events_) event.program.CollectVariableNames(names);
}

size_t StepPath::CalcMemUsage() const {
    constexpr size_t OwnFields = 48;
    constexpr size_t PerPoint = 28;
    size_t size = Path::CalcMemUsage() + OwnFields;
    for (const PointEvent& event : events_) size += PerPoint + event.program.MemoryUse();
    return size;
}

void StepPath::ResizeEventsToPointCount() {
    PointEvent blank;
    blank.states.resize(stateCount_);
    events_.resize(PointCount(), blank);
}

void StepPath::WriteChunk(VeltroFile& file) const {
    file.StartNewChunk(SpatChunk);
    WritePathRecord(file);
    file.Write(snapshotPoint_);
    file.Write(stateCount_);
    file.Write(secondValue_);
    file.Write(static_cast<uint32_t>(events_.size()));
    for (const PointEvent& event : events_) {
        event.WriteChunk(file);
    }
    file.EndChunk();
}

void StepPath::ReadChunk(VeltroFile& file) {
    file.ExpectChunk(SpatChunk, "the path of a step is missing");
    ReadPathRecord(file);
    file.Read<int32_t>(); // unused; in older files, the point that was edited last
    snapshotPoint_ = editedPoint_ = file.context.snapshotPoint;
    secondValue_ = 0;
    if (file.context.IsVersionAtLeast(1.095f)) {
        file.Read<int32_t>(); // unused, because each control point also stores its number of actor states
        file.Read(secondValue_);
    }
    constexpr size_t ShortestEvent = 20;
    events_.resize(file.ReadCount(ShortestEvent));
    for (PointEvent& event : events_) {
        event.ReadChunk(file);
    }
    stateCount_ = events_.empty() ? 1 : static_cast<int32_t>(events_.front().states.size());
    // Files up to version 1.0 always contain 16 PointEvents. Use as many as there are control points.
    ResizeEventsToPointCount();
}

} // namespace ambrel
