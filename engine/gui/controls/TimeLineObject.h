#pragma once

#include "engine/gui/base/PressCapture.h"
#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/controls/MouseReadout.h"
#include "engine/gui/controls/TimeRuler.h"

#include <vector>

namespace ambrel {

/// A moment of a time line.
struct TimeLinePoint {
    double length = 0; ///< seconds since the point before
    /// Chooses the colours of the segment that ends here: kind - 1 is their number. Segments of kind 4 are
    /// hollow; those of kinds 2 and 4 do not count for the marker.
    int kind = 1;
};

struct TimeLineColourSet {
    struct Segment {
        Colour fill, dark, light;
    };
    Segment plain;        ///< while the mouse is over none
    Segment otherHovered; ///< while it is over another one
    Segment hovered;
};

/// A chain of moments on a ruler, and the segments between them. The user drags single points, or a segment
/// and with it the whole chain. The owner fills the public members and calls DrawTimeLine.
///
/// The parent hears MSG_PRESSED (p1 segment, rounded to the nearer end, p2 point or -1), and:
class TimeLineObject : public WindowBaseObject {
public:
    static constexpr int CHAIN_MOVING = MSG_CUSTOM1, CHAIN_MOVED = MSG_CUSTOM2;
    static constexpr int POINT_MOVING = MSG_CUSTOM3, POINT_MOVED = MSG_CUSTOM4; ///< p1 point
    static constexpr int MAXIMUM_CHANGED = MSG_CUSTOM5;                         ///< p1 seconds

    static constexpr TagKey<double> Minimum{127}, Maximum{128};
    /// What dragged points hold to.
    enum class Snap { None = 0, Tenths = 1, Halves = 5, Seconds = 10 };

    TimeLineObject() { SetFlags(FLAG_OWNTEXTONLY); }
    ~TimeLineObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Hide() override;
    void DrawTimeLine() { Invalidate(); }
    bool IsDragging() const { return dragging_ != Dragging::Nothing; }
    /// Where the segment under the mouse ends; 0 without one.
    int HoveredMoment() const { return hoveredSegment_ + 1; }
    /// The same for the segment that a press means: behind the edge that is near. 0 beside all of them.
    int PressedMoment() const { return (hoveredPoint_ >= 0 ? hoveredPoint_ : NearerEnd()) + 1; }

    double minimum = 0;
    double maximum = 0;
    std::vector<TimeLinePoint> points;
    std::vector<TimeLineColourSet> colourSets;
    /// The segment, counted without those of kind 2 and 4, before which the green marker stands.
    int markerPosition = -1;
    Snap snap = Snap::Tenths;
    /// Dragging past the maximum moves it.
    bool rangeMayGrow = true;
    /// Why the segments, which are those that count for the marker, keep their length together. A point moves
    /// time from one to the next then, and the last one stays. Empty when they need not.
    WString totalKept;
    double zoom = 1;
    double scrollOffset = 0;

protected:
    void UpdateLook() override;

private:
    TimeRuler Ruler() const;
    double TimeOf(int point) const;
    double Snapped(double time) const;
    /// The length, so that a chain whose other parts are that long ends within the range.
    double WithinRange(double length, double others);
    int NearerEnd() const { return hoveredSegment_ + (hoveredSegment_ >= 0 && inSecondHalf_); }
    void UpdateHover();
    void Hover();
    void Press();
    /// `released` is false if the page was closed, or a question opened, before the button was released.
    void EndDrag(bool released);
    void DragPoint();
    /// The next segment behind this one; past the end when there is none.
    size_t NextSegment(size_t segment) const;
    void DragChain();
    void DrawSegments(Bitmap& bitmap);
    void DrawTimeText(double time, double length);
    void Tell(int message, MessParam p1 = 0, MessParam p2 = 0);

    int hoveredSegment_ = -1;
    int hoveredPoint_ = -1;
    bool inSecondHalf_ = false; ///< of the hovered segment
    enum class Dragging { Nothing, Point, Chain } dragging_ = Dragging::Nothing;
    double grabX_ = 0;          ///< where the dragged length begins
    bool nextWasShort_ = false; ///< the segment behind the dragged point, when it was taken
    bool rangeGrown_ = false;
    PressCapture press_{[this](bool released) { EndDrag(released); }};
    MouseReadout readout_;
};

} // namespace ambrel
