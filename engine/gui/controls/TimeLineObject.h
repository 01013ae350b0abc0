#pragma once

#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/controls/TimeRuler.h"
#include "engine/gui/controls/view/MouseReadout.h"

#include <vector>

namespace ambrel {

/// A point on the time line, and the segment that ends there.
struct TimeLinePoint {
    /// Length of the segment in seconds.
    double length = 0;
    /// Kind of the segment. It determines the colours: kind n uses entry n - 1 of `colourSets`. Kinds 2 and 4
    /// are pauses. Kind 4 is drawn without filling.
    int kind = 1;
};

struct TimeLineColourSet {
    struct Segment {
        Colour fill, dark, light;
    };
    /// Colours while the mouse is over no segment.
    Segment plain;
    /// Colours while the mouse is over another segment.
    Segment otherHovered;
    Segment hovered;
};

/// A ruler with points in time and the segments between them. The user can drag single points. Dragging a
/// segment moves all points together. The owner sets the public members and calls DrawTimeLine().
///
/// The parent receives MSG_PRESSED, MSG_INTELLIWHEEL, MSG_MBUTTON2UP after a right click on a segment, and
/// the messages defined below. In MSG_PRESSED, p1 is the index of the nearer end point of the segment under
/// the mouse, and p2 is the index of the point under the mouse. Both are -1 if there is none.
class TimeLineObject : public WindowBaseObject {
public:
    static constexpr int CHAIN_MOVING = MSG_CUSTOM1, CHAIN_MOVED = MSG_CUSTOM2;
    /// Messages sent while a point is dragged and afterwards. p1 is the index of the point.
    static constexpr int POINT_MOVING = MSG_CUSTOM3, POINT_MOVED = MSG_CUSTOM4;

    static constexpr TagKey<double> Minimum{127}, Maximum{128};
    /// Steps to which the time of a dragged point is rounded.
    enum class Snap { None = 0, Tenths = 1, Halves = 5, Seconds = 10 };

    TimeLineObject() { SetFlags(FLAG_OWNTEXTONLY); }
    ~TimeLineObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Hide() override;
    void DrawTimeLine() { Invalidate(); }
    bool IsDragging() const { return dragging_ != Dragging::Nothing; }
    /// Returns the index of the point at the end of the segment under the mouse, or 0 if there is no segment.
    int HoveredSegmentEndPoint() const { return hoveredSegment_ + 1; }
    /// Returns the index of the clicked point, plus 1. A click on a segment counts for the nearer one of its
    /// two end points. Returns 0 if the mouse is not on a segment.
    int ClickedPointNumber() const { return (hoveredPoint_ >= 0 ? hoveredPoint_ : NearerSegmentEnd()) + 1; }

    double minimum = 0;
    double maximum = 0;
    std::vector<TimeLinePoint> points;
    std::vector<TimeLineColourSet> colourSets;
    /// Number of the segment before which the green marker is drawn. Pauses (kinds 2 and 4) are not counted.
    int markerPosition = -1;
    Snap snap = Snap::Tenths;
    /// If true, the time line is extended when the user drags a point beyond its end.
    bool rangeMayGrow = true;
    /// If not empty, the total length of all segments is fixed, and this text explains why. When the user
    /// drags a point, the segment on one side becomes longer and the segment on the other side shorter. The
    /// last point cannot be moved.
    WString totalKept;
    double zoom = 1;
    double scrollOffset = 0;

protected:
    void UpdateLook() override;

private:
    TimeRuler Ruler() const;
    double TimeOf(int point) const;
    double RoundToSnapInterval(double time) const;
    /// Returns the new length of a segment. If the time line cannot be extended, limits the length so that
    /// all segments fit. `others` is the total length of all other segments.
    double LimitSegmentLength(double length, double others);
    int NearerSegmentEnd() const { return hoveredSegment_ + (hoveredSegment_ >= 0 && inSecondHalf_); }
    void UpdateHover();
    void UpdateHoveredPoint();
    void Press();
    /// Called when dragging a point or segment ends. `released` is false if dragging was interrupted before
    /// the user released the mouse button, e.g. because a message box opened.
    void EndDrag(bool released);
    void DragHoveredPoint();
    /// Returns the index of the next segment that is not a pause, or the number of points if there is none.
    size_t NextSegment(size_t segment) const;
    void DragAllSegments();
    void DrawSegments(Bitmap& bitmap);
    void DrawTimeText(double time, double length);
    void Tell(int message, MessParam p1 = 0, MessParam p2 = 0);

    int hoveredSegment_ = -1;
    int hoveredPoint_ = -1;
    /// True if the mouse is in the second half of the segment below it.
    bool inSecondHalf_ = false;
    enum class Dragging { Nothing, Point, Chain } dragging_ = Dragging::Nothing;
    /// Horizontal mouse position at which the length that the user is changing would be 0.
    double grabX_ = 0;
    /// True if the segment after the dragged point was already very short when dragging began.
    bool nextWasShort_ = false;
    /// True if dragging may have moved the last segment beyond the end of the time line.
    bool mayBeLonger_ = false;
    PressCapture press_{[this](bool released) { EndDrag(released); }};
    MouseReadout readout_;
};

} // namespace ambrel
