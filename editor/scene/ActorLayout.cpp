#include "editor/scene/ActorLayout.h"

#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/gui/base/GObject.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

constexpr size_t Several = 2;

Rect With(double Rect::*part, double value) {
    Rect place;
    place.*part = value;
    return place;
}

} // namespace

std::vector<int> ActorLayout::SelectedActorIndices(size_t least) const {
    const auto& records = editor_.selection->editActors;
    std::vector<int> members;
    for (int record = 0; record < static_cast<int>(records.size()); ++record) {
        if (records[record].Object() && records[record].EditedPointEvent()) members.push_back(record);
    }
    if (members.size() < least || !editor_.selection->Current().Object()) members.clear();
    return members;
}

Rect ActorLayout::ActorRect(int record) const {
    return editor_.values->ActorRect(record);
}

Rect ActorLayout::CanvasRect() const {
    return {0, 0, editor_.presentation->CanvasWidth(), editor_.presentation->CanvasHeight()};
}

void ActorLayout::MoveAndResize(const std::vector<int>& members,
                                const std::function<Rect(const Rect&)>& place, bool wholePaths) {
    editor_.undo->EndCombinedUndoStep();
    for (const int record : members)
        editor_.values->MoveAndResize(record, place(ActorRect(record)), wholePaths);
    editor_.undo->EndCombinedUndoStep();
}

void ActorLayout::AlignToCurrentActor(Axes axes, bool farEdge) {
    const std::vector<int> members = SelectedActorIndices(Several);
    if (members.empty()) return;
    const Rect model = ActorRect(editor_.selection->currentIndex);
    MoveAndResize(members, [&](const Rect& present) {
        Rect place;
        for (const Axis& axis : axes) {
            const double room = farEdge ? model.*axis.extent - present.*axis.extent : 0;
            place.*axis.place = model.*axis.place + room;
        }
        return place;
    });
}

void ActorLayout::AlignToOutermostActor(Axis axis, bool farEdge) {
    const std::vector<int> members = SelectedActorIndices(Several);
    if (members.empty()) return;
    const auto edge = [&](const Rect& place) {
        return place.*axis.place + (farEdge ? place.*axis.extent : 0);
    };
    double line = edge(ActorRect(members.front()));
    for (const int record : members) {
        const double other = edge(ActorRect(record));
        line = farEdge ? std::max(line, other) : std::min(line, other);
    }
    MoveAndResize(members, [&](const Rect& present) {
        return With(axis.place, line - (farEdge ? present.*axis.extent : 0));
    });
}

void ActorLayout::SpaceEvenly(Axis axis) {
    std::vector<int> members = SelectedActorIndices(Several);
    if (members.empty()) return;
    std::stable_sort(members.begin(), members.end(),
                     [&](int a, int b) { return ActorRect(a).*axis.place < ActorRect(b).*axis.place; });
    const double start = ActorRect(members.front()).*axis.place;
    double end = start, filled = 0;
    for (const int record : members) {
        const Rect place = ActorRect(record);
        end = std::max(end, place.*axis.place + place.*axis.extent);
        filled += place.*axis.extent;
    }
    const double gap = (end - start - filled) / static_cast<double>(members.size() - 1);
    double next = start;
    MoveAndResize(members, [&](const Rect& present) {
        return With(axis.place, std::exchange(next, next + present.*axis.extent + gap));
    });
}

void ActorLayout::MatchCurrentActorSize(Axes axes) {
    const std::vector<int> members = SelectedActorIndices(Several);
    if (members.empty()) return;
    const Rect model = ActorRect(editor_.selection->currentIndex);
    Rect size;
    for (const Axis& axis : axes) size.*axis.extent = model.*axis.extent;
    MoveAndResize(members, [&](const Rect&) { return size; });
}

void ActorLayout::Centre(Axes axes) {
    MoveAndResize(SelectedActorIndices(1), [&, canvas = CanvasRect()](const Rect& present) {
        Rect place;
        for (const Axis& axis : axes) place.*axis.place = (canvas.*axis.extent - present.*axis.extent) / 2;
        return place;
    });
}

void ActorLayout::Flip(Axes axes) {
    const auto mirrored = [&, canvas = CanvasRect()](const Rect& present) {
        Rect place;
        for (const Axis& axis : axes)
            place.*axis.place = canvas.*axis.extent - present.*axis.place - present.*axis.extent;
        return place;
    };
    MoveAndResize(SelectedActorIndices(1), mirrored, true);
}

} // namespace ambrel
