#include "engine/gui/controls/TimeLineObject.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/PointerNumbers.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/host/Format.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

constexpr double ShortestLength = 0.01;
/// If the user drags a point with Shift, the next point only moves if the segment between them would become
/// shorter than this number of seconds.
constexpr double TooShort = 0.5;
/// Empty space in pixels above and below the segments.
constexpr int Border = 4;
constexpr int Hollow = 4, Uncounted = 2;

bool IsSegment(const TimeLinePoint& point) {
    return point.kind != Uncounted && point.kind != Hollow;
}

bool Exceeds(double value, double limit) {
    return value > limit && !NearlyEqual(value, limit);
}

} // namespace

TimeLineObject::~TimeLineObject() {
    Uninitialise();
}

bool TimeLineObject::Create(GObject* parent, const TagList& tags) {
    PreparePressableControl(parent, tags, style::Button, ObjectType::TimeLine);
    ChangeFXFlags(true, LOOK_SRCKEY);
    return MakeControlSurface(*this) && FinishCreation();
}

void TimeLineObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id == Minimum.id) minimum = Minimum.Of(item);
    if (item.id == Maximum.id) maximum = Maximum.Of(item);
}

void TimeLineObject::Hide() {
    WindowBaseObject::Hide();
    readout_.Hide();
}

TimeRuler TimeLineObject::Ruler() const {
    return {GetWidth(), GetHeight(), maximum - minimum, zoom, scrollOffset};
}

double TimeLineObject::TimeOf(int point) const {
    double time = 0;
    for (int i = 0; i <= point; ++i) time += points[i].length;
    return time;
}

double TimeLineObject::RoundToSnapInterval(double time) const {
    switch (snap) {
    case Snap::Tenths: return RoundCoordinate(10 * time) * 0.1;
    case Snap::Halves: return RoundCoordinate(2 * time) * 0.5;
    case Snap::Seconds: return RoundCoordinate(time);
    default: return time;
    }
}

void TimeLineObject::Tell(int message, MessParam p1, MessParam p2) {
    SendGUIMessage(GetParent(), this, message, p1, p2);
}

// --- Mouse input ---

void TimeLineObject::UpdateHover() {
    constexpr double reach = 4;
    hoveredSegment_ = hoveredPoint_ = -1;
    const Vector3 at = GlobalToLocal(mouse.x, mouse.y);
    if (RoundCoordinate(at.y) < Border || Exceeds(at.y, GetHeight() - Border)) return;
    const TimeRuler ruler = Ruler();
    double x = ruler.TimeZeroX(), nearest = reach;
    for (int i = 0; i < static_cast<int>(points.size()); ++i) {
        const double before = x;
        x += ruler.PixelsPerSecond() * points[i].length;
        if (i > 0 && at.x >= before && at.x <= x) {
            hoveredSegment_ = i - 1;
            inSecondHalf_ = at.x > (before + x) / 2;
        }
        if (std::fabs(at.x - x) > nearest) continue;
        nearest = std::fabs(at.x - x);
        hoveredPoint_ = i;
    }
}

void TimeLineObject::OnMess(GObject*, int message, MessParam, MessParam, MessParam) {
    switch (message) {
    case MSG_MOUSEENTER: readout_.Show(); break;
    case MSG_MOUSEEXIT:
        if (dragging_ != Dragging::Nothing) break;
        hoveredSegment_ = hoveredPoint_ = -1;
        Invalidate();
        VeltroGUI::SetCursor(pointer::Arrow);
        readout_.Hide();
        break;
    case MSG_MOUSEMOVE:
        if (dragging_ == Dragging::Point)
            DragHoveredPoint();
        else if (dragging_ == Dragging::Chain)
            DragAllSegments();
        else
            UpdateHoveredPoint();
        break;
    case MSG_MBUTTON1DOWN: Press(); break;
    case MSG_MBUTTON2UP:
        readout_.Hide(); // Hide the text next to the mouse, because it would cover the menu that opens now.
        UpdateHover();   // Find the segment again, because the owner may have changed the points.
        if (hoveredSegment_ >= 0) Tell(MSG_MBUTTON2UP, HoveredSegmentEndPoint());
        break;
    case MSG_INTELLIWHEEL: Tell(message); break;
    default: break;
    }
}

void TimeLineObject::UpdateHoveredPoint() {
    const int before = hoveredSegment_;
    UpdateHover();
    if (hoveredSegment_ != before) Invalidate();
    VeltroGUI::SetCursor(hoveredPoint_ >= 0 ? pointer::LeftRight : pointer::Arrow);
    if (hoveredPoint_ >= 0) {
        DrawTimeText(TimeOf(hoveredPoint_), points[hoveredPoint_].length);
        return;
    }
    const TimeRuler ruler = Ruler();
    const double x = GlobalToLocal(mouse.x, mouse.y).x;
    const double length = hoveredSegment_ >= 0 ? points[hoveredSegment_ + 1].length : 0;
    if (ruler.PixelsPerSecond() > 0) DrawTimeText((x - ruler.TimeZeroX()) / ruler.PixelsPerSecond(), length);
}

void TimeLineObject::Press() {
    UpdateHover();
    if (hoveredPoint_ >= 0 || hoveredSegment_ >= 0) {
        dragging_ = hoveredPoint_ >= 0 ? Dragging::Point : Dragging::Chain;
        const double length = points[std::max(0, hoveredPoint_)].length;
        const size_t next = static_cast<size_t>(hoveredPoint_ + 1);
        nextWasShort_ = next < points.size() && points[next].length < TooShort;
        grabX_ = GlobalToLocal(mouse.x, mouse.y).x - Ruler().PixelsPerSecond() * length;
        press_.Begin(*this);
    }
    Tell(MSG_PRESSED, NearerSegmentEnd(), hoveredPoint_);
}

double TimeLineObject::LimitSegmentLength(double length, double others) {
    if (!rangeMayGrow) return std::min(length, maximum - others);
    mayBeLonger_ = true;
    return length;
}

size_t TimeLineObject::NextSegment(size_t segment) const {
    return std::find_if(points.begin() + segment + 1, points.end(), IsSegment) - points.begin();
}

void TimeLineObject::DragHoveredPoint() {
    VeltroGUI::SetCursor(pointer::LeftRight);
    const double perSecond = Ruler().PixelsPerSecond();
    const int i = hoveredPoint_, last = static_cast<int>(points.size()) - 1;
    const double shortest = i == 0 ? 0 : ShortestLength; // only the first segment can have the length 0
    // Stop if the owner has removed the dragged point.
    if (i < 0 || i > last || perSecond <= 0) return;
    const double wanted = RoundToSnapInterval((GlobalToLocal(mouse.x, mouse.y).x - grabX_) / perSecond);
    double& length = points[i].length;
    const double others = TimeOf(last) - length;
    const bool shift = platform::IsHeld(platform::key::Shift);

    if (!totalKept.IsEmpty() && i > 0 && IsSegment(points[i])) {
        const size_t next = NextSegment(i);
        if (next == points.size()) return readout_.SetText("|C000000" + totalKept, GetHeight());
        const double both = length + points[next].length;
        length = std::clamp(wanted, ShortestLength, std::max(ShortestLength, both - ShortestLength));
        points[next].length = both - length;
    } else if (totalKept.IsEmpty() && i < last && (i == 0 || shift)) { // keep the next point where it is
        double& next = points[i + 1].length;
        const double both = length + next;
        length = std::clamp(wanted, shortest, std::max(shortest, both - ShortestLength));
        next = both - length;
        if (i > 0 && next < TooShort && !nextWasShort_) {
            length = LimitSegmentLength(std::max(wanted, ShortestLength), others);
            next = 1;
        }
    } else {
        length = std::max(LimitSegmentLength(wanted, others), shortest);
    }
    Invalidate();
    Tell(POINT_MOVING, i);
    if (i < static_cast<int>(points.size()))
        DrawTimeText(RoundToSnapInterval(TimeOf(i)), RoundToSnapInterval(points[i].length));
}

void TimeLineObject::DragAllSegments() {
    const TimeRuler ruler = Ruler();
    if (points.empty() || ruler.PixelsPerSecond() <= 0) return;
    const double x = GlobalToLocal(mouse.x, mouse.y).x;
    const double others = TimeOf(static_cast<int>(points.size()) - 1) - points[0].length;
    const double start = std::max(RoundToSnapInterval((x - grabX_) / ruler.PixelsPerSecond()), minimum);
    points[0].length = std::max(0.0, LimitSegmentLength(start, others));
    Invalidate();
    DrawTimeText(points[0].length, 0);
    Tell(CHAIN_MOVING);
}

void TimeLineObject::EndDrag(bool released) {
    const Dragging dragged = std::exchange(dragging_, Dragging::Nothing);
    if (!released || !IsMouseOver()) readout_.Hide();
    // Time at the end of the last segment. If it is beyond the end of the time line, extend the time line.
    // This must not happen while the user is dragging, because it changes the scale, and the segment would
    // move away from the mouse.
    const double end = TimeOf(static_cast<int>(points.size()) - 1);
    if (std::exchange(mayBeLonger_, false)) maximum = std::max(maximum, end);
    dragged == Dragging::Point ? Tell(POINT_MOVED, hoveredPoint_) : Tell(CHAIN_MOVED);
}

void TimeLineObject::DrawTimeText(double time, double length) {
    const double end = std::max(maximum, TimeOf(static_cast<int>(points.size()) - 1));
    time = std::max(minimum, std::min(time, end));
    WString text = Format("|C000000%0.2f", time);
    if (!NearlyEqual(length, 0)) text += Format(" (%0.2f)", length);
    readout_.SetText(text, GetHeight());
}

// --- Drawing the time line ---

void TimeLineObject::UpdateLook() {
    Bitmap& bitmap = *GetBitmap();
    const BitmapLock lock(bitmap);
    Ruler().Draw(bitmap, *FindFX(STATE_NORMAL));
    if (!points.empty() && !colourSets.empty()) DrawSegments(bitmap);
}

void TimeLineObject::DrawSegments(Bitmap& bitmap) {
    const TimeRuler ruler = Ruler();
    const ClipGuard clip(bitmap, {TimeRuler::Margin, 0, GetWidth() - 12, GetHeight()});
    const int visible = static_cast<int>(std::count_if(points.begin() + 1, points.end(), IsSegment));
    const auto drawMarker = [&](double x) { ruler.DrawMark(bitmap, x, Colour(0, 230, 0), Colour(0, 80, 0)); };

    FrameStyle style = FindFX(STATE_NORMAL)->GetFrameStyle();
    int number = 0;
    double start = ruler.TimeZeroX() + ruler.PixelsPerSecond() * points[0].length;
    for (size_t i = 1; i < points.size(); ++i) {
        const int kind = points[i].kind;
        const size_t colours = std::min<size_t>(std::max(0, kind - 1), colourSets.size() - 1);
        const TimeLineColourSet& set = colourSets[colours];
        const int segment = static_cast<int>(i) - 1;
        const TimeLineColourSet::Segment& shades = segment == hoveredSegment_ ? set.hovered
                                                   : hoveredSegment_ < 0      ? set.plain
                                                                              : set.otherHovered;
        style.type = kind >= 1 && kind != Hollow ? FRM_EMBOSSED | FRM_FILLED : FRM_EMBOSSED;
        style.backColour = shades.fill;
        style.colour2 = shades.dark;
        style.colour4 = shades.light;

        const double end = start + ruler.PixelsPerSecond() * points[i].length;
        const double x = std::round(start), width = std::max(1.0, std::round(end) - x);
        start = end;
        if (markerPosition == visible && number == visible - 1)
            drawMarker(x + width - 2);
        else if (number == markerPosition && IsSegment(points[i]))
            drawMarker(x);
        bitmap.DrawFrame({x, Border, width, GetHeight() - 2 * Border}, style);
        number += IsSegment(points[i]);
    }
}

} // namespace ambrel
