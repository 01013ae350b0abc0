#include "editor/bars/MovementBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/ControlPoints.h"
#include "editor/scene/PathViewObject.h"
#include "editor/scene/Selection.h"
#include "editor/scene/UndoHistory.h"
#include "engine/display/text/TextMarkup.h"

#include <cmath>

namespace ambrel {

namespace {

constexpr double Row = 22;
constexpr int NameId = 5006, TimeId = 5013, SegmentLockId = 5016, TimeLockId = 5017, SegmentTimeId = 5018,
              ElasticityId = 5022, OwnElasticityId = 5023;

/// Gadgets show two decimals: what looks the same to the author is no change.
bool LooksEqual(double a, double b) {
    return std::fabs(a - b) <= 0.009;
}

} // namespace

bool MovementBar::Init() {
    namespace icons = picture::ToolbarIconsBank;
    AddCaption(8, Row, "Path");
    name_ = MakeTextField(this, NameId, 8, Row, 110);
    const struct {
        GuiPtr<ButtonObject>& button;
        ButtonSpec spec;
    } buttons[] = {
        {load_, {.x = 124, .picture = icons::LoadPath, .toolTip = "Load a path"}},
        {save_, {.x = 145, .picture = icons::SavePath, .toolTip = "Save current path"}},
        {saveAs_, {.x = 166, .picture = icons::SavePathAs, .toolTip = "Save and rename current path"}},
        {delete_, {.x = 187, .picture = icons::DeleteSavedPath, .toolTip = "Delete a saved path"}},
        {split_, {.x = 226, .picture = icons::SplitSegment, .toolTip = "Split the current segment"}},
        {deleteSegment_,
         {.x = 247, .picture = icons::DeleteSegment, .toolTip = "Delete the current segment"}},
        {reverse_, {.x = 268, .picture = icons::ReversePath, .toolTip = "Reverse the path"}},
    };
    for (const auto& [button, spec] : buttons) {
        ButtonSpec placed = spec;
        placed.y = Row;
        button = MakePictureButton(this, placed);
    }
    AddCaption(226, Row, "Event");

    AddCaption(307, Row, "Time");
    time_ = MakeSpin(this, {.id = TimeId,
                            .x = 307,
                            .y = Row,
                            .width = 60,
                            .minimum = 0.01,
                            .maximum = 9999,
                            .step = 0.1,
                            .decimals = 2,
                            .toolTip = "Total path time"});
    timeLock_ = MakeCheckBox(this, {.id = TimeLockId, .x = 371, .y = Row, .text = "Lock"});
    segmentCaption_ = MakeCaption(this, 436, Row, "Segment");
    segmentTime_ = MakeSpin(this, {.id = SegmentTimeId,
                                   .x = 436,
                                   .y = Row,
                                   .width = 60,
                                   .minimum = 0.01,
                                   .maximum = 9999,
                                   .step = 0.1,
                                   .decimals = 2});
    segmentLock_ = MakeCheckBox(this, {.id = SegmentLockId, .x = 500, .y = Row, .text = "Lock"});
    AddCaption(565, Row, "Elasticity");
    elasticity_ = MakeSpin(this, {.id = ElasticityId,
                                  .x = 565,
                                  .y = Row,
                                  .width = 60,
                                  .minimum = -1,
                                  .maximum = 2,
                                  .step = 0.1,
                                  .decimals = 2});
    ownElasticity_ = MakeCheckBox(this, {.id = OwnElasticityId, .x = 629, .y = Row, .text = "Local"});
    return ownElasticity_ != nullptr;
}

void MovementBar::Fill() {
    const EditActorInfo& record = editor_.selection->Current();
    const StepPath* path = record.GetStepPath();
    if (!IsVisible() || !path) return;
    const int point = record.GetEditPointIndex();
    const bool hasSegment = point >= 1 && point <= path->Curve().LastSegment();

    if (!name_->IsEditing()) name_->SetText(MarkupOfPlainText(path->GetName()));
    time_->SetValue(path->GetTotalTime(), 0, false);
    timeLock_->SetCheckState(path->KeepsTotalTime());
    for (GObject* gadget :
         {static_cast<GObject*>(segmentCaption_.get()), static_cast<GObject*>(segmentTime_.get()),
          static_cast<GObject*>(segmentLock_.get()), static_cast<GObject*>(ownElasticity_.get())})
        if (gadget->IsVisible() != hasSegment) hasSegment ? gadget->Show() : gadget->Hide();
    if (hasSegment) {
        segmentTime_->SetValue(path->GetSegmentTime(point), 0, false);
        segmentLock_->SetCheckState(path->IsSegmentLocked(point));
    }
    const Spline& curve = path->Curve();
    ownElasticity_->SetCheckState(hasSegment && curve.HasSegmentElasticity(point));
    elasticity_->SetValue(hasSegment ? curve.GetSegmentElasticity(point) : curve.GetElasticity(), 0, false);
}

void MovementBar::Refresh(StepPath& path) {
    path.RecalculateTimes(false);
    editor_.SetSceneModified(true);
    editor_.pathView->Invalidate();
    Fill();
}

void MovementBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    PropertyBar::OnMess(sender, message, p1, p2, p3);
    StepPath* path = editor_.selection->Current().GetStepPath();
    if (!sender || !path) return;
    switch (message) {
    case MSG_RELEASED: Released(*sender, *path); break;
    case MSG_VALUECHANGED: Changed(*sender, *path, *FromParam<double>(p1)); break;
    case MSG_TEXTCHANGED:
        if (sender != name_.get() || path->GetName() == name_->GetText()) break;
        editor_.undo->StorePathFor(pathproperty::Name);
        path->SetName(name_->GetText());
        editor_.SetSceneModified(true);
        break;
    default: break;
    }
}

void MovementBar::Released(const GObject& sender, StepPath& path) {
    const int point = editor_.selection->Current().GetEditPointIndex();
    const auto is = [&](const auto& gadget) { return gadget.get() == &sender; };
    if (is(load_)) {
        library_.Load();
    } else if (is(save_)) {
        library_.Save();
    } else if (is(saveAs_)) {
        library_.SaveAs();
    } else if (is(delete_)) {
        library_.Delete();
    } else if (is(split_)) {
        editor_.points->AddControlPoint(false, true);
    } else if (is(deleteSegment_)) {
        editor_.points->DeleteControlPoint();
    } else if (is(reverse_)) {
        editor_.points->ReversePath();
    } else if (is(timeLock_)) {
        editor_.undo->StorePathBeforeChange();
        path.SetKeepTotalTime(timeLock_->GetCheckState() != 0);
        editor_.SetSceneModified(true);
    } else if (is(segmentLock_)) {
        editor_.undo->StorePathBeforeChange();
        segmentLock_->GetCheckState() ? path.LockSegment(point) : path.UnlockSegment(point);
        Refresh(path);
    } else if (is(ownElasticity_)) {
        editor_.undo->StorePathBeforeChange();
        if (ownElasticity_->GetCheckState())
            path.SetSegmentElasticity(point, elasticity_->GetValue());
        else
            path.ClearSegmentElasticity(point);
        Refresh(path);
    }
}

void MovementBar::Changed(const GObject& sender, StepPath& path, double value) {
    const int point = editor_.selection->Current().GetEditPointIndex();
    if (&sender == time_.get()) {
        if (LooksEqual(value, path.GetTotalTime())) return;
        editor_.undo->StorePathFor(pathproperty::TotalTime);
        path.SetPathTime(value);
    } else if (&sender == segmentTime_.get()) {
        if (LooksEqual(value, path.GetSegmentTime(point))) return;
        editor_.undo->StorePathFor(pathproperty::SegmentTime);
        path.LockSegment(point); // what the author gives stays
        path.SetSegmentTime(point, value);
    } else if (&sender == elasticity_.get()) {
        if (ownElasticity_->IsVisible() && ownElasticity_->GetCheckState()) {
            editor_.undo->StorePathFor(pathproperty::Elasticity);
            path.SetSegmentElasticity(point, value);
        } else {
            editor_.values->EditActorChangeControlPointElasticity(value);
        }
    } else {
        return;
    }
    Refresh(path);
}

} // namespace ambrel
