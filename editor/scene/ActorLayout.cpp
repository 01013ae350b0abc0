#include "editor/scene/ActorLayout.h"

#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "engine/gui/base/GObject.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <cmath>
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

const ActorLayout::Axis ActorLayout::Across{&Rect::x, &Rect::width};
const ActorLayout::Axis ActorLayout::Down{&Rect::y, &Rect::height};

std::vector<int> ActorLayout::Members(size_t least) const {
    const auto& records = editor_.selection->editActors;
    std::vector<int> members;
    for (int record = 0; record < static_cast<int>(records.size()); ++record) {
        if (records[record].Object()) members.push_back(record);
    }
    if (members.size() < least || !editor_.selection->Current().Object()) members.clear();
    return members;
}

const Rect& ActorLayout::PlaceOf(int record) const {
    return editor_.selection->editActors[record].Object()->GetPlacement();
}

void ActorLayout::Arrange(const std::vector<int>& members, const std::function<Rect(const Rect&)>& place) {
    Selection& selection = *editor_.selection;
    selection.pathUndoTaken = false;
    for (const int record : members) {
        editor_.values->SetActorObjectRect(*selection.editActors[record].Object(), place(PlaceOf(record)),
                                           record);
    }
    selection.pathUndoTaken = false;
}

// --- Aligning ---

void ActorLayout::AlignToCurrentLeft() {
    AlignToCurrent(Across, false);
}
void ActorLayout::AlignToCurrentRight() {
    AlignToCurrent(Across, true);
}
void ActorLayout::AlignToCurrentTop() {
    AlignToCurrent(Down, false);
}
void ActorLayout::AlignToCurrentBottom() {
    AlignToCurrent(Down, true);
}

void ActorLayout::AlignToCurrent(Axis axis, bool farEdge) {
    const GObject* current = editor_.selection->Current().Object();
    if (!current) return;
    const Rect model = current->GetPlacement();
    Arrange(Members(Several), [=](const Rect& present) {
        const double room = farEdge ? model.*axis.extent - present.*axis.extent : 0;
        return With(axis.place, model.*axis.place + room);
    });
}

void ActorLayout::AlignLeft() {
    AlignToOutermost(Across, false);
}
void ActorLayout::AlignRight() {
    AlignToOutermost(Across, true);
}
void ActorLayout::AlignTop() {
    AlignToOutermost(Down, false);
}
void ActorLayout::AlignBottom() {
    AlignToOutermost(Down, true);
}

void ActorLayout::AlignToOutermost(Axis axis, bool largest) {
    const std::vector<int> members = Members(Several);
    if (members.empty()) return;
    double line = PlaceOf(members.front()).*axis.place;
    for (const int record : members) {
        const double place = PlaceOf(record).*axis.place;
        line = largest ? std::max(line, place) : std::min(line, place);
    }
    Arrange(members, [=](const Rect&) { return With(axis.place, line); });
}

// --- Spacing and sizes ---

void ActorLayout::SpaceEvenlyAcross() {
    SpaceEvenly(Across);
}
void ActorLayout::SpaceEvenlyDown() {
    SpaceEvenly(Down);
}

void ActorLayout::SpaceEvenly(Axis axis) {
    std::vector<int> members = Members(Several);
    if (members.empty()) return;
    std::stable_sort(members.begin(), members.end(),
                     [&](int a, int b) { return PlaceOf(a).*axis.place < PlaceOf(b).*axis.place; });
    const double start = PlaceOf(members.front()).*axis.place;
    double end = start, filled = 0;
    for (const int record : members) {
        const Rect& place = PlaceOf(record);
        end = std::max(end, place.*axis.place + place.*axis.extent);
        filled += place.*axis.extent;
    }
    const double gap = (end - start - filled) / static_cast<double>(members.size() - 1);
    Arrange(members, [=, next = start](const Rect& present) mutable {
        const double place = std::exchange(next, next + present.*axis.extent + gap);
        return With(axis.place, place);
    });
}

void ActorLayout::MakeSame(bool width, bool height) {
    const GObject* current = editor_.selection->Current().Object();
    if (!current) return;
    const Rect size(COORD_UNSET, COORD_UNSET, width ? current->GetWidth() : COORD_UNSET,
                    height ? current->GetHeight() : COORD_UNSET);
    Arrange(Members(Several), [=](const Rect&) { return size; });
}

void ActorLayout::MakeSameWidth() {
    MakeSame(true, false);
}
void ActorLayout::MakeSameHeight() {
    MakeSame(false, true);
}
void ActorLayout::MakeSameSize() {
    MakeSame(true, true);
}

// --- On the canvas ---

void ActorLayout::Centre(bool across, bool down) {
    const auto middle = [](double canvas, double extent) {
        return std::floor(canvas / 2) - std::floor(extent / 2);
    };
    const double width = editor_.presentation->CanvasWidth(), height = editor_.presentation->CanvasHeight();
    Arrange(Members(1), [=](const Rect& present) {
        return Rect(across ? middle(width, present.width) : COORD_UNSET,
                    down ? middle(height, present.height) : COORD_UNSET, COORD_UNSET, COORD_UNSET);
    });
}

void ActorLayout::CentreHorizontally() {
    Centre(true, false);
}
void ActorLayout::CentreVertically() {
    Centre(false, true);
}
void ActorLayout::CentreBoth() {
    Centre(true, true);
}

void ActorLayout::Flip(bool across, bool down) {
    const double width = editor_.presentation->CanvasWidth(), height = editor_.presentation->CanvasHeight();
    Arrange(Members(1), [=](const Rect& present) {
        return Rect(across ? width - present.x - present.width : COORD_UNSET,
                    down ? height - present.y - present.height : COORD_UNSET, COORD_UNSET, COORD_UNSET);
    });
}

void ActorLayout::FlipHorizontally() {
    Flip(true, false);
}
void ActorLayout::FlipVertically() {
    Flip(false, true);
}
void ActorLayout::FlipBoth() {
    Flip(true, true);
}

} // namespace ambrel
