#include "editor/bars/PosBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "engine/actors/Actor.h"
#include "engine/path/StepPath.h"

namespace ambrel {

namespace {

constexpr double UpperRow = 4, LowerRow = 26;

struct TitleRow {
    const char* text;
    double x, y;
};
/// Titles of the groups of three fields, in the order of the path's dimensions.
constexpr TitleRow Titles[] = {
    {"Position", 7, UpperRow}, {"Size", 328, UpperRow}, {"Rotation", 7, LowerRow}, {"Offset", 328, LowerRow}};
constexpr double FieldWidth = 66; // wide enough for "-100000"

constexpr double Degrees = 57.29577957855229; // number of degrees in one radian

struct FieldRow {
    const char* label;
    void (ActorValues::*set)(double);
    double minimum, maximum;
    double toPath = 1, toGadget = 1;
};
constexpr FieldRow Fields[] = {
    {"X:", &ActorValues::EditActorSetX, -100000, 100000},
    {"Y:", &ActorValues::EditActorSetY, -100000, 100000},
    {"Z:", &ActorValues::EditActorSetZ, -100000, 100000},
    {"W:", &ActorValues::EditActorSetW, 0, 5000},
    {"H:", &ActorValues::EditActorSetH, 0, 5000},
    {"D:", &ActorValues::EditActorSetD, 0, 5000},
    {"X:", &ActorValues::EditActorSetXRot, -1000, 1000, RadiansPerDegree, Degrees},
    {"Y:", &ActorValues::EditActorSetYRot, -1000, 1000, RadiansPerDegree, Degrees},
    {"Z:", &ActorValues::EditActorSetZRot, -1000, 1000, RadiansPerDegree, Degrees},
    {"X:", &ActorValues::EditActorLocX, -1000, 1000},
    {"Y:", &ActorValues::EditActorLocY, -1000, 1000, -1, -1},
    {"Z:", &ActorValues::EditActorLocZ, -1000, 100000},
};

constexpr double OrderX = 646;
struct OrderRow {
    PictureCell picture;
    const char* toolTip;
    void (*move)(ActorValues& values);
};
constexpr OrderRow OrderButtons[] = {
    {picture::ArrowBank::ToBack, "Move entire Path to back",
     [](ActorValues& values) { values.EditActorMoveZToBack(); }},
    {picture::ArrowBank::Backward, "Move entire Path backward",
     [](ActorValues& values) { values.EditActorMoveZ(-1, true); }},
    {picture::ArrowBank::Forward, "Move entire Path forward",
     [](ActorValues& values) { values.EditActorMoveZ(1, true); }},
    {picture::ArrowBank::ToFront, "Move entire Path to front",
     [](ActorValues& values) { values.EditActorMoveZToFront(); }},
};

double Component(const Vector3& vector, size_t axis) {
    return axis == 0 ? vector.x : axis == 1 ? vector.y : vector.z;
}

} // namespace

bool PosBar::Init() {
    for (size_t i = 0; i < fields_.size(); ++i) {
        const FieldRow& row = Fields[i];
        const TitleRow& title = Titles[i / 3];
        const double x = title.x + 56 + static_cast<double>(i % 3) * (FieldWidth + 20);
        fields_[i].spin = MakeSpin(this, {.x = x + 15,
                                          .y = title.y,
                                          .width = FieldWidth,
                                          .minimum = row.minimum,
                                          .maximum = row.maximum,
                                          .hasMenu = false});
        if (i % 3 == 0) titles_[i / 3] = MakeLabel(this, title.x, title.y, title.text, fields_[i].spin.get());
        fields_[i].label = MakeLabel(this, x, title.y, row.label, fields_[i].spin.get());
        controls_.On(fields_[i].spin, {.changed = [this, &row, spin = fields_[i].spin.get()] {
                         (editor_.values.get()->*row.set)(spin->GetValue() * row.toPath);
                     }});
    }
    double orderX = OrderX;
    for (const OrderRow& row : OrderButtons) {
        orderButtons_.push_back(MakePictureButton(
            this, {.x = orderX, .y = UpperRow, .picture = row.picture, .toolTip = row.toolTip},
            ArrowPictures()));
        controls_.On(orderButtons_.back(), {.released = [this, &row] { row.move(*editor_.values); }});
        orderX += 21;
    }
    AddLabel(OrderX + 12, LowerRow, "Path Depth");
    return true;
}

void PosBar::ShowValues() {
    if (!IsVisible()) return;
    const EditActorInfo& record = Current();
    const StepPath* path = record.GetStepPath();
    const int point = record.GetEditPointIndex();
    for (size_t i = 0; i < fields_.size(); ++i) {
        const auto triple = static_cast<PathTriple>(i / 3 * 3);
        const bool ofPath = path && path->Has(triple);
        // The actor never reaches the first control point, which only shapes the curve. So hide its size and
        // offset.
        const bool shown =
            triple == PathTriple::Rotation || (ofPath && (point > 0 || triple == PathTriple::Position));
        for (GObject* gadget :
             {static_cast<GObject*>(titles_[i / 3].get()), static_cast<GObject*>(fields_[i].label.get()),
              static_cast<GObject*>(fields_[i].spin.get())}) {
            gadget->SetVisible(shown);
        }
        if (!ofPath || point < 0) continue;
        const double value = Component(path->Get(triple, point), i % 3);
        if (!IsUnset(value)) fields_[i].spin->ShowUnlimitedValue(value * Fields[i].toGadget);
    }
    const auto lock = [this](size_t first, bool locked) {
        for (size_t i = first; i < first + 3; ++i) fields_[i].spin->SetEnabled(!locked);
    };
    lock(0, record.actor && record.actor->positionLocked);
    lock(3, record.actor && record.actor->sizeLocked);
    for (const size_t first : {6, 9}) lock(first, !ToolsFor(record.actor).turns);
}

} // namespace ambrel
