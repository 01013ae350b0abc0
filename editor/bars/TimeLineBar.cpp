#include "editor/bars/TimeLineBar.h"

#include "assets/Pictures.h"
#include "editor/Editor.h"
#include "editor/bars/SceneScrub.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/ShortName.h"
#include "editor/shell/Desk.h"
#include "engine/actors/Actor.h"
#include "engine/display/Bitmap.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/gui/controls/view/CanvasObject.h"
#include "engine/host/Format.h"
#include "engine/presentation/VisionChapter.h"

#include <algorithm>
#include <cmath>

namespace ambrel {

namespace {

// Vertical positions and heights in pixels. `RowsToEnd` is the space below the last row. `Footer` is the
// height of the area with the horizontal scroll bar.
constexpr double SliderTop = 14, SecondsTop = 48, RowsTop = 75, RowHeight = 22, RowsToEnd = 30, Footer = 23;
constexpr double LeastHeight = RowsTop + RowHeight + RowsToEnd, GreatestHeight = 500;
constexpr double NameLeft = 12, NameWidth = 92;
/// Slider and rows have the same margins, so that each time has the same position in all of them.
constexpr double LineLeft = 108, LineRight = 39;

constexpr double MarkerWidth = 9;
const Colour MarkerColour(255, 133, 119);

const Colour Ground(31, 59, 106), RulerDark(26, 50, 91), RulerLight(41, 73, 126);
const Colour SegmentDark(22, 48, 92), SegmentLight(134, 178, 230);
const TimeLineColourSet Segments{{Colour(74, 120, 184), SegmentDark, SegmentLight},
                                 {Colour(74, 120, 184), SegmentDark, SegmentLight},
                                 {Colour(50, 70, 230), SegmentDark, SegmentLight}};
const Colour WaitDark(92, 28, 28), WaitLight(255, 133, 119);
const TimeLineColourSet Waits{{Colour(169, 58, 58), WaitDark, WaitLight},
                              {Colour(169, 58, 58), WaitDark, WaitLight},
                              {Colour(210, 70, 70), WaitDark, WaitLight}};

/// Returns options for an object with the width of the bar minus the margins.
TagList Across(GObject* bar, double y, double height, double left, double right) {
    return {tag::X(left), tag::Y(y), tag::Width(-left - right), tag::Height(height),
            tag::Align(align::Width, bar)};
}

void DrawMarker(CanvasObject& marker) {
    Bitmap& bitmap = *marker.GetBitmap();
    const double height = marker.GetHeight();
    const BitmapLock lock(bitmap);
    bitmap.FillRect({0, 0, MarkerWidth, height}, marker.FindFX(STATE_NORMAL)->GetSrcKey());
    for (const double y : {0.0, height - 2}) {
        bitmap.FillRect({0, y, 3, 2}, MarkerColour);
        bitmap.FillRect({MarkerWidth - 3, y, 3, 2}, MarkerColour);
    }
    bitmap.FillRect({4, 0, 1, height}, MarkerColour);
    marker.Invalidate();
}

} // namespace

TimeLineBar::TimeLineBar(Editor& editor) : PropertyBar(editor) {}

TimeLineBar::~TimeLineBar() {
    scrub_.reset();
    Uninitialise();
}

// --- Creating the controls ---

bool TimeLineBar::Init() {
    Rect least, greatest;
    least.height = LeastHeight;
    greatest.height = GreatestHeight;
    SetPlacementLimits(least, greatest);
    // Set the smallest size of the bar before the controls are created. Otherwise, there would be no room for
    // the scroll bar.
    PropertyBar::Resize(least);

    constexpr double margin = 5;
    const auto ground = [&](double y, double height, uint64_t edges) {
        TagList tags = Across(this, y, height, margin, margin);
        if (edges) tags.Add(tag::Align(edges, this));
        return NewObject<FrameObject>(this, tags.Add({FrameObject::FrameType(FRM_3DSUNK | FRM_FILLED),
                                                      tag::BackColour(Ground), tag::Dead(true)}));
    };
    grounds_[0] = ground(5, 40, 0);
    grounds_[1] = ground(45, 20, 0);
    grounds_[2] = ground(65, -65 - margin, align::Height);

    timeText_ = MakeLabel(this, NameLeft, 15, "0.00");
    AddLabel(NameLeft, 45, "Seconds:");
    slider_ = NewObject<SliderObject>(this, Across(this, SliderTop, RowHeight, LineLeft, LineRight)
                                                .Add({tag::Horizontal(true), SliderObject::Ruler(true)}));
    const auto move = [this] { SliderMoved(); };
    controls_.On(slider_, {.pressed = [this] { BeginScrubbing(); },
                           .released = [this] { EndScrubbing(); },
                           .changing = move,
                           .changed = move});
    rowScroller_ = NewObject<ScrollBarObject>(
        this, {tag::X(-21), tag::Y(68), tag::Width(15), tag::Height(-68 - Footer), tag::Vertical(true),
               tag::Align(align::X(Edge::Far, Edge::Near) | align::Height, this)});
    controls_.On(rowScroller_, {.changing = [this] { ArrangeRows(); }});
    timeScroller_ = NewObject<ScrollBarObject>(
        this, {tag::X(LineLeft), tag::Y(-Footer), tag::Width(-LineLeft - LineRight), tag::Height(15),
               tag::Horizontal(true), ScrollBarObject::Step(0.25),
               tag::Align(align::Width | align::Y(Edge::Far, Edge::Near), this)});
    controls_.On(timeScroller_, {.changing = [this] { SetUpTimeLines(); }});
    if (!slider_ || !rowScroller_ || !timeScroller_ || !MakeMenus()) return false;

    marker_ = NewObject<CanvasObject>(
        this, {tag::X(0), tag::Y(RowsTop - 6), tag::Z(depth::TimeMarker), tag::Width(MarkerWidth),
               tag::Height(-RowsTop + 6 - Footer), tag::UseSourceKey(true), tag::SourceKey(0, 0, 0),
               tag::Dead(true), tag::Hidden(true), tag::Align(align::Height, this)});
    grip_ = MakeResizeHandle(
        *this, Across(this, 0, 0, 0, 0).Add({tag::Z(depth::TimeMarker), tag::Align(align::Height, this)}));
    static_cast<ResizeObject&>(*grip_).SetDraggableEdges(ResizeObject::Bottom);
    return marker_ != nullptr;
}

bool TimeLineBar::CanEditValues() const {
    return IsVisible() && editor_.currentChapter;
}

std::unique_ptr<TimeLineBar::Row> TimeLineBar::MakeRow() {
    auto made = std::make_unique<Row>();
    const Row& row = *made;
    made->name = NewObject<TextObject>(
        this, {tag::X(NameLeft), tag::Y(0), tag::Width(NameWidth), tag::Height(18),
               tag::Font(guiSettings.fontName, guiSettings.smallFontSize), tag::Boxed(true)});
    made->line = NewObject<TimeLineObject>(
        this, Across(this, RowsTop, RowHeight, LineLeft, LineRight)
                  .Add({tag::FrameColour2(RulerDark), tag::FrameColour4(RulerLight)}));
    made->line->colourSets = {Segments, Waits, Waits, Waits};
    controls_.On(made->line, {.pressed = [this, &row] { SelectPoint(row, row.line->ClickedPointNumber()); },
                              .rightReleased =
                                  [this, &row] { ShowTimeLineMenu(row, row.line->HoveredSegmentEndPoint()); },
                              .changed = [this, &row] { ApplyDraggedTimes(row); }});
    return made;
}

void TimeLineBar::Hide() {
    scrub_.reset();
    PropertyBar::Hide();
    for (const auto& row : rows_) row->line->Hide(); // also hides the text beside the mouse
}

void TimeLineBar::Resize(const Rect& placement) {
    PropertyBar::Resize(placement);
    if (!marker_) return;
    DrawMarker(*marker_);
    ArrangeRows();
    UpdateTimeSliders();
    editor_.desk->SetViewToolBarHeight();
}

// --- Rows, one for each selected actor ---

int TimeLineBar::SelectionIndexOf(const Row& row) const {
    const auto& selected = editor_.selection->editActors;
    const auto found = std::ranges::find_if(selected, [&row](const EditActorInfo& record) {
        return record.actor && record.actor->serial == row.actor;
    });
    return found == selected.end() ? -1 : static_cast<int>(found - selected.begin());
}

Actor* TimeLineBar::ActorOf(const Row& row) const {
    const int record = SelectionIndexOf(row);
    return record < 0 ? nullptr : editor_.selection->editActors[record].actor;
}

void TimeLineBar::SetUpTimeLines() {
    const VisionChapter* scene = editor_.currentChapter;
    if (!IsVisible() || !scene || scrub_) return;
    if (scene_ != scene->serial) {
        scene_ = scene->serial;
        return SetZoom(1); // also returns to the start, and calls this function again
    }
    // Smallest length of the time line, in seconds. It leaves space to the right of short actors, so that the
    // author can make them longer with the mouse.
    constexpr double leastScale = 4;
    length_ = leastScale;
    for (const Actor* actor : scene->Actors()) length_ = std::max(length_, actor->PathTime());

    std::vector<const Actor*> actors;
    for (const EditActorInfo& record : editor_.selection->editActors)
        if (record.GetStepPath()) actors.push_back(record.actor);
    const bool otherCount = rows_.size() != actors.size();
    while (rows_.size() < actors.size()) rows_.push_back(MakeRow());
    rows_.resize(actors.size());
    for (size_t i = 0; i < actors.size(); ++i) {
        Row& row = *rows_[i];
        row.actor = actors[i]->serial;
        ShowShortenedName(actors[i]->Name(), [&row](const WString& text) {
            SetLabelText(*row.name, PlainTextToMarkup(text));
            return row.name->ContentWidth() <= NameWidth;
        });
        row.name->SetToolTip(actors[i]->Name());
        UpdateRow(row);
    }
    if (otherCount) {
        Rect size;
        size.height = RowsTop + RowHeight * static_cast<double>(rows_.size()) + RowsToEnd;
        size.height = std::min(size.height, std::max(LeastHeight, vscreen.GetScreenHeight() / 3.0));
        Resize(size);
    } else {
        ArrangeRows();
    }
    UpdateTimeSliders();
}

void TimeLineBar::UpdateRow(Row& row) {
    const int record = SelectionIndexOf(row);
    if (record < 0) return;
    const EditActorInfo& info = editor_.selection->editActors[record];
    TimeLineObject& line = *row.line;
    line.markerPosition = info.GetEditPointIndex() - 1;
    line.snap = snap_;
    line.totalKept = info.GetStepPath()->KeepsTotalTime() ? "The total time of the path is locked" : "";
    if (!line.IsDragging()) {
        line.points = ActorTimes(*info.actor).Read();
        line.maximum = length_;
        line.zoom = zoom_;
        line.scrollOffset = -timeScroller_->GetSlider()->GetValue();
    }
    line.DrawTimeLine();
}

void TimeLineBar::ArrangeRows() {
    const int count = static_cast<int>(rows_.size());
    const double room = GetHeight() - Footer - RowsTop;
    const int fitting = std::clamp(static_cast<int>(room / RowHeight), 1, std::max(count, 1));
    SliderObject& scroller = *rowScroller_->GetSlider();
    if (!scroller.IsDragging()) {
        fitting < count ? scroller.SetRange(0, count, fitting) : scroller.SetRange(0, 1, 1);
    }
    rowScroller_->SetVisible(fitting < count);
    const int first = fitting < count ? static_cast<int>(scroller.GetValue()) : 0;
    for (int i = 0; i < count; ++i) {
        Row& row = *rows_[i];
        const bool shown = i >= first && i < first + fitting;
        const double y = RowsTop + (i - first) * RowHeight;
        row.name->SetPosition(NameLeft, y + 3);
        row.line->SetPosition(LineLeft, y);
        for (GObject* part : {static_cast<GObject*>(row.name.get()), static_cast<GObject*>(row.line.get())})
            part->SetVisible(shown);
    }
    Invalidate();
}

void TimeLineBar::UpdateRowsOf(const Actor& actor) {
    for (const auto& row : rows_)
        if (row->actor == actor.serial) UpdateRow(*row);
}

void TimeLineBar::SelectPoint(const Row& row, int moment) {
    const int record = SelectionIndexOf(row);
    if (record >= 0 && moment > 0)
        editor_.selection->EditActorPathClicked(ActorTimes::StartPointOfSegment(row.line->points, moment),
                                                record);
}

// --- Scale of the time line ---

double TimeLineBar::FirstVisibleTime() const {
    return timeScroller_->GetSlider()->GetValue() * VisibleDuration();
}

void TimeLineBar::UpdateTimeSliders() {
    SliderObject& scroller = *timeScroller_->GetSlider();
    if (!scroller.IsDragging()) scroller.SetRange(0, std::max(zoom_, 1.0), 1);
    timeScroller_->SetVisible(zoom_ > 1);
    // If the time line is scrolled, the slider must not leave the visible part.
    time_ = std::clamp(time_, FirstVisibleTime(), std::min(FirstVisibleTime() + VisibleDuration(), length_));
    if (!slider_->IsDragging()) {
        // If a second on the time line is at least this number of pixels wide, the slider moves in steps of
        // 0.1 seconds. Otherwise, it moves in steps of one second.
        constexpr double roomForTenths = 100;
        sliderUnit_ = slider_->GetWidth() / VisibleDuration() < roomForTenths ? 1 : 0.1;
        slider_->SetRange(0, VisibleDuration() / sliderUnit_, 0);
        slider_->SetValue((time_ - FirstVisibleTime()) / sliderUnit_);
    }
    UpdateTimeScaleLabels();
    ShowTime();
}

/// Shows the numbers of the seconds. Leaves out some of them if they would overlap.
void TimeLineBar::UpdateTimeScaleLabels() {
    constexpr double closest = 40;
    const TimeRuler ruler{slider_->GetWidth(), slider_->GetHeight(), length_, zoom_,
                          -timeScroller_->GetSlider()->GetValue()};
    const double perSecond = ruler.PixelsPerSecond();
    size_t used = 0;
    if (perSecond > 0) {
        const int step = std::max(1, static_cast<int>(std::ceil(closest / perSecond)));
        const double end = FirstVisibleTime() + VisibleDuration() + Tolerance;
        for (int second = static_cast<int>(std::ceil(FirstVisibleTime() / step)) * step; second <= end;
             second += step) {
            if (used == seconds_.size()) seconds_.push_back(MakeCaption(this, 0, SecondsTop + 15, "0"));
            TextObject& text = *seconds_[used++];
            SetLabelText(text, WString(second));
            text.SetPosition(LineLeft + ruler.TimeZeroX() + second * perSecond - text.GetWidth() / 2,
                             SecondsTop);
        }
    }
    seconds_.resize(used);
}

void TimeLineBar::ShowTime() {
    SetLabelText(*timeText_, Format("%0.2f", time_));
    const double share = (time_ - FirstVisibleTime()) / VisibleDuration();
    const bool shown = !rows_.empty() && share >= -Tolerance && share <= 1 + Tolerance;
    const double x = LineLeft + TimeRuler::Margin + share * (slider_->GetWidth() - 2 * TimeRuler::Margin);
    marker_->SetPosition(std::round(x - MarkerWidth / 2), COORD_UNSET);
    marker_->SetVisible(shown);
    Invalidate();
}

void TimeLineBar::SetZoom(double zoom) {
    zoom_ = zoom;
    time_ = 0;
    timeScroller_->GetSlider()->SetValue(0);
    SetLabelText(*zoomText_, WString(static_cast<int>(zoom * 100)) + "%");
    SetUpTimeLines();
}

// --- Displaying the scene at the time of the slider ---

void TimeLineBar::BeginScrubbing() {
    scrub_ = std::make_unique<SceneScrub>(editor_);
    SliderMoved();
}

void TimeLineBar::SliderMoved() {
    time_ = FirstVisibleTime() + slider_->GetValue() * sliderUnit_;
    ShowTime();
    // The mouse may move several times before the next frame is drawn. Only display the scene once.
    if (!scrub_ || std::exchange(sceneWanted_, true)) return;
    QueueDeferredCall([this, self = GuiRef<>(this)] {
        if (self) ShowSceneAtSliderTime();
    });
}

void TimeLineBar::EndScrubbing() {
    scrub_.reset();
}

void TimeLineBar::ShowSceneAtSliderTime() {
    sceneWanted_ = false;
    if (scrub_) scrub_->ShowTime(time_);
}

// --- Messages of the controls ---

void TimeLineBar::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    PropertyBar::OnMess(sender, message, p1, p2, p3);
    if (!CanEditValues()) return;
    if (message == MSG_SELECTION || message == MSG_UNDO) SetUpTimeLines();
    if (message == MSG_TIMELINEPOINTSEL && p2) UpdateRowsOf(*PointerFromMessageParam<const Actor>(p2));
    if (message == MSG_INTELLIWHEEL) {
        SliderObject& scroller = *rowScroller_->GetSlider();
        scroller.SetValue(scroller.GetValue() + (WheelDelta > 0 ? -1 : 1));
        ArrangeRows();
    }
}

} // namespace ambrel
