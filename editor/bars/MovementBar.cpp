#include "editor/bars/MovementBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/paths/PathChange.h"
#include "editor/scene/paths/PathValues.h"
#include "editor/scene/undo/UndoHistory.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/input/LastInput.h"

#include <cmath>

namespace ambrel {

namespace {

constexpr double Row = 22;
constexpr double LeastTime = 0.01;
constexpr int NameId = 5006, TimeId = 5013, SegmentLockId = 5016, TimeLockId = 5017, SegmentTimeId = 5018,
              ElasticityId = 5022, OwnElasticityId = 5023;

/// True if two values look the same in a gadget that shows two decimals. In this case, the author has not
/// changed the value.
bool LooksEqual(double a, double b) {
    return std::fabs(a - b) <= 0.009;
}

/// If the times of all other segments are locked, returns the segment next to `segment`. When the time of
/// `segment` changes, the time of this neighbour must change, too, so that the total time stays the same.
/// Returns 0 if another segment is unlocked, because its time then changes automatically.
int PartnerInTime(const StepPath& path, int segment) {
    const int last = path.Curve().LastSegment();
    for (int other = 1; other <= last; ++other)
        if (other != segment && !path.IsSegmentLocked(other)) return 0;
    return segment < last ? segment + 1 : segment - 1;
}

} // namespace

bool MovementBar::Init() {
    namespace icons = picture::ToolbarIconsBank;
    name_ = MakeTextField(this, NameId, 8, Row, 110);
    AddCaption(8, Row, "Path", name_.get());
    controls_.On(name_, {.changed = [this] { Rename(); }});
    const struct {
        double x;
        PictureCell picture;
        const char* toolTip;
        std::function<void()> pressed;
    } buttons[] = {
        {124, icons::LoadPath, "Load a path", [this] { library_.Load(); }},
        {145, icons::SavePath, "Save current path", [this] { library_.Save(); }},
        {166, icons::SavePathAs, "Save and rename current path", [this] { library_.SaveAs(); }},
        {187, icons::DeleteSavedPath, "Delete a saved path", [this] { library_.Delete(); }},
        {226, icons::SplitSegment, "Split the current segment",
         [this] { editor_.points->AddControlPoint(false, true); }},
        {247, icons::DeleteSegment, "Delete the current segment",
         [this] {
             if (!IsHastyPress()) editor_.points->DeleteControlPoint();
         }},
        {268, icons::ReversePath, "Reverse the path", [this] { editor_.points->ReversePath(); }},
    };
    for (const auto& row : buttons)
        AddButton({.x = row.x, .y = Row, .picture = row.picture, .toolTip = row.toolTip}, row.pressed);
    AddCaption(226, Row, "Points");

    const auto spin = [this](int id, double x, double minimum, double maximum, const char* toolTip,
                             void (MovementBar::*take)(double)) {
        return AddSpin({.id = id,
                        .x = x,
                        .y = Row,
                        .width = 60,
                        .minimum = minimum,
                        .maximum = maximum,
                        .step = 0.1,
                        .decimals = 2,
                        .toolTip = toolTip},
                       [this, take](const SpinObject& changed) { (this->*take)(changed.GetValue()); });
    };
    const auto box = [this](int id, double x, const char* text, void (MovementBar::*take)(bool)) {
        return AddCheckBox({.id = id, .x = x, .y = Row, .text = text},
                           [this, take](bool on) { (this->*take)(on); });
    };
    time_ = spin(TimeId, 307, LeastTime, 9999, "Total path time", &MovementBar::ApplyPathTime);
    AddCaption(307, Row, "Time", time_);
    timeLock_ = box(TimeLockId, 371, "Lock", &MovementBar::LockTotalPathTime);
    segmentTime_ = spin(SegmentTimeId, 436, LeastTime, 9999, "", &MovementBar::ApplySegmentTime);
    segmentCaption_ = MakeCaption(this, 436, Row, "Segment", segmentTime_);
    segmentLock_ = box(SegmentLockId, 500, "Lock", &MovementBar::LockSegment);
    elasticity_ = spin(ElasticityId, 565, -1, 2, "", &MovementBar::ApplyElasticity);
    AddCaption(565, Row, "Elasticity", elasticity_);
    ownElasticity_ = box(OwnElasticityId, 629, "Local", &MovementBar::UseSegmentElasticity);
    return ownElasticity_ != nullptr;
}

void MovementBar::ShowValues() {
    const EditActorInfo& record = editor_.selection->Current();
    const StepPath* path = record.GetStepPath();
    if (!IsVisible() || !path) return;
    const int point = record.GetEditPointIndex();
    const bool hasSegment = point >= 1 && point <= path->Curve().LastSegment();

    if (!name_->IsEditing()) name_->SetText(PlainTextToMarkup(path->GetName()));
    time_->ShowUnlimitedValue(path->GetTotalTime());
    time_->SetEnabled(!path->KeepsTotalTime());
    timeLock_->SetCheckState(path->KeepsTotalTime());
    for (GObject* gadget : {static_cast<GObject*>(segmentCaption_.get()), static_cast<GObject*>(segmentTime_),
                            static_cast<GObject*>(segmentLock_), static_cast<GObject*>(ownElasticity_)})
        gadget->SetVisible(hasSegment);
    if (hasSegment) {
        segmentTime_->ShowUnlimitedValue(path->GetSegmentTime(point));
        segmentLock_->SetCheckState(path->IsSegmentLocked(point));
    }
    const Spline& curve = path->Curve();
    ownElasticity_->SetCheckState(hasSegment && curve.HasSegmentElasticity(point));
    elasticity_->ShowUnlimitedValue(hasSegment ? curve.GetSegmentElasticity(point) : curve.GetElasticity());
}

StepPath& MovementBar::Path() const {
    return *Current().GetStepPath();
}

void MovementBar::Rename() {
    if (Path().GetName() == name_->GetText()) return;
    editor_.undo->AddPathUndoForProperty(pathproperty::Name);
    Path().SetName(name_->GetText());
    editor_.SetSceneModified();
}

void MovementBar::LockTotalPathTime(bool on) {
    editor_.undo->StorePathBeforeChange();
    const PathChange change(editor_, *Current().actor);
    Path().SetKeepTotalTime(on);
}

void MovementBar::LockSegment(bool on) {
    editor_.undo->StorePathBeforeChange();
    const PathChange change(editor_, *Current().actor);
    const int point = Current().GetEditPointIndex();
    on ? Path().LockSegment(point) : Path().UnlockSegment(point);
}

void MovementBar::UseSegmentElasticity(bool on) {
    editor_.undo->StorePathBeforeChange();
    const PathChange change(editor_, *Current().actor);
    const int point = Current().GetEditPointIndex();
    on ? Path().SetSegmentElasticity(point, elasticity_->GetValue()) : Path().ClearSegmentElasticity(point);
    RecalculatePath(Path());
}

void MovementBar::ApplyPathTime(double time) {
    if (LooksEqual(time, Path().GetTotalTime())) return;
    editor_.undo->AddPathUndoForProperty(pathproperty::TotalTime);
    const PathChange change(editor_, *Current().actor);
    Path().SetPathTime(time);
}

void MovementBar::ApplySegmentTime(double time) {
    const int point = Current().GetEditPointIndex();
    const bool keepsTotal = Path().KeepsTotalTime();
    const int partner = keepsTotal ? PartnerInTime(Path(), point) : 0;
    const double both = Path().GetSegmentTime(point) + Path().GetSegmentTime(partner);
    if (keepsTotal)
        time = std::min(time, partner > 0 ? both - LeastTime : Path().GetMaximumSegmentTime(point));
    if (keepsTotal && Path().Curve().LastSegment() == 1) return ShowValues();
    if (LooksEqual(time, Path().GetSegmentTime(point))) return ShowValues();
    editor_.undo->AddPathUndoForProperty(pathproperty::SegmentTime);
    const PathChange change(editor_, *Current().actor);
    Path().LockSegment(point); // the author has set this time, so it must not change by itself
    Path().SetSegmentTime(point, time);
    if (partner > 0) Path().SetSegmentTime(partner, both - time);
}

void MovementBar::ApplyElasticity(double elasticity) {
    if (ownElasticity_->IsVisible() && ownElasticity_->GetCheckState()) {
        editor_.undo->AddPathUndoForProperty(pathproperty::Elasticity);
        const PathChange change(editor_, *Current().actor);
        Path().SetSegmentElasticity(Current().GetEditPointIndex(), elasticity);
        RecalculatePath(Path());
    } else {
        editor_.values->EditActorChangeControlPointElasticity(elasticity);
    }
}

} // namespace ambrel
