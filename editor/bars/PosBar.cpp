#include "editor/bars/PosBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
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
/// Of the triples, in the order of a path's dimensions.
constexpr TitleRow Titles[] = {
    {"Position", 7, UpperRow}, {"Size", 328, UpperRow}, {"Rotation", 7, LowerRow}, {"Offset", 328, LowerRow}};
constexpr double FieldWidth = 66; // for "-100000"

constexpr double Degrees = 57.29577957855229; // the same the other way round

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

constexpr int FirstField = 6000;
enum { ToBack = 6012, Backward, Forward, ToFront };
constexpr double OrderX = 646;
constexpr ButtonSpec OrderButtons[] = {
    {ToBack, OrderX, UpperRow, picture::ArrowBank::ToBack, "Move entire Path to back"},
    {Backward, OrderX + 21, UpperRow, picture::ArrowBank::Backward, "Move entire Path backward"},
    {Forward, OrderX + 42, UpperRow, picture::ArrowBank::Forward, "Move entire Path forward"},
    {ToFront, OrderX + 63, UpperRow, picture::ArrowBank::ToFront, "Move entire Path to front"},
};

double Component(const Vector3& vector, size_t axis) {
    return axis == 0 ? vector.x : axis == 1 ? vector.y : vector.z;
}

} // namespace

bool PosBar::Init() {
    for (size_t i = 0; i < fields_.size(); ++i) {
        const FieldRow& row = Fields[i];
        const TitleRow& title = Titles[i / 3];
        if (i % 3 == 0) titles_[i / 3] = MakeLabel(this, title.x, title.y, title.text);
        const double x = title.x + 56 + static_cast<double>(i % 3) * (FieldWidth + 20);
        fields_[i].label = MakeLabel(this, x, title.y, row.label);
        fields_[i].spin = MakeSpin(this, {.id = FirstField + static_cast<int>(i),
                                          .x = x + 15,
                                          .y = title.y,
                                          .width = FieldWidth,
                                          .minimum = row.minimum,
                                          .maximum = row.maximum,
                                          .hasMenu = false});
    }
    for (const ButtonSpec& button : OrderButtons)
        orderButtons_.push_back(MakePictureButton(this, button, ArrowPictures()));
    AddLabel(OrderX + 12, LowerRow, "Path Depth");
    return true;
}

void PosBar::Fill() {
    if (!IsVisible()) return;
    const EditActorInfo& record = Current();
    const StepPath* path = record.GetStepPath();
    const int point = record.GetEditPointIndex();
    for (size_t i = 0; i < fields_.size(); ++i) {
        const auto triple = static_cast<PathTriple>(i / 3 * 3);
        const bool ofPath = path && path->Has(triple);
        // Only points that the actor can stand on have the rest.
        const bool shown =
            triple == PathTriple::Rotation || (ofPath && (point > 0 || triple == PathTriple::Position));
        for (GObject* gadget :
             {static_cast<GObject*>(titles_[i / 3].get()), static_cast<GObject*>(fields_[i].label.get()),
              static_cast<GObject*>(fields_[i].spin.get())}) {
            gadget->SetVisible(shown);
        }
        if (!ofPath || point < 0) continue;
        const double value = Component(path->Get(triple, point), i % 3);
        if (!IsUnset(value)) fields_[i].spin->ShowAsItIs(value * Fields[i].toGadget);
    }
    const auto lock = [this](size_t first, bool locked) {
        for (size_t i = first; i < first + 3; ++i) fields_[i].spin->SetEnabled(!locked);
    };
    lock(0, record.actor && record.actor->positionLocked);
    lock(3, record.actor && record.actor->sizeLocked);
    const bool turns = record.actor && record.actor->TypeCode() == ActorTypeCode::Threed;
    for (const size_t first : {6, 9}) lock(first, !turns);
}

void PosBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    PropertyBar::OnMess(sender, message, p1, p2, p3);
    if (!sender) return;
    ActorValues& values = *editor_.values;
    const size_t field = static_cast<size_t>(sender->GetId() - FirstField);
    if (message == MSG_VALUECHANGED && p2 && field < fields_.size()) {
        (values.*Fields[field].set)(*FromParam<double>(p1) * Fields[field].toPath);
    } else if (message == MSG_RELEASED) {
        switch (sender->GetId()) {
        case ToBack: values.EditActorMoveZToBack(); break;
        case Backward: values.EditActorMoveZ(-1, true); break;
        case Forward: values.EditActorMoveZ(1, true); break;
        case ToFront: values.EditActorMoveZToFront(); break;
        default: break;
        }
    }
}

} // namespace ambrel
