#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A slider: a track with a thumb whose position represents a value.
///
/// A press on the track moves the thumb there, and the user can continue dragging. If the slider has a page
/// size, the press moves the value by one page instead.
///
/// The parent receives MSG_PRESSED when dragging starts, MSG_SLIDERMOVING for each move, and MSG_RELEASED and
/// MSG_SLIDERMOVED when it ends. A page or a step of the mouse wheel only sends MSG_SLIDERMOVED. p1 is the
/// value without its fraction.
class SliderObject : public WindowBaseObject {
public:
    static constexpr TagKey<double> Minimum{127}, Maximum{128}, Page{129}, Value{130};
    /// The picture of the track. The caller may change it later.
    static constexpr TagKey<std::shared_ptr<Bitmap>> Track{10001};
    /// An object that is used as the thumb. The slider only changes its size along the track.
    static constexpr TagKey<GObject*> Thumb{10002};
    /// Shows a ruler instead of the track. The distance between two marks is one unit.
    static constexpr TagKey<bool> Ruler{10004};

    SliderObject();
    ~SliderObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    void Resize(const Rect& placement) override;
    void RefreshContent() override;

    /// Sets the range of values. In a scroll bar, `page` is the size of the visible part, and the value is
    /// the start of this part. For sliders without pages, `page` is 0.
    void SetRange(double minimum, double maximum, double page);
    void SetValue(double value);
    double GetValue() const { return value_; }
    double GetMinimum() const { return minimum_; }
    /// Returns the highest value. If there is a page size, this is the end of the range minus the page.
    double GetMaximum() const { return maximum_; }
    bool IsDragging() const { return drag_.IsActive(); }

private:
    std::vector<GObject*> GetControlParts() const override;
    bool IsHorizontal() const { return TestFlags(FLAG_HORIZONTAL); }
    /// Returns the x coordinate of the point if the slider is horizontal, otherwise the y coordinate.
    double PositionAlongTrack(const Vector3& point) const { return IsHorizontal() ? point.x : point.y; }
    double TrackLength() const;
    double ThumbStart() const;
    double ThumbLength() const;
    double ThumbTravelDistance() const { return TrackLength() - ThumbLength(); }
    double Span() const;

    void StoreValueRange(double minimum, double maximum, double page);
    void MakeThumb();
    void MoveThumb(double start);
    double ValueAtThumbStart(double start) const;
    double Clamped(double value) const;
    void DrawRuler();

    void Press(MessParam p2);
    void Drag(MessParam p2);
    void EndDrag();
    void HandleMouseWheel(MessParam p2);
    void Tell(int message, MessParam p2);

    GuiPtr<> ownThumb_;
    GuiRef<> thumb_;
    GuiPtr<> canvas_;
    std::shared_ptr<Bitmap> track_;
    PressCapture drag_{[this](bool) { EndDrag(); }};
    double grab_ = 0; ///< distance from the start of the thumb to the point where it was grabbed

    double value_ = 0;
    double minimum_ = 0;
    double maximum_ = 100;
    double page_ = 0;
    int thumbSize_ = 0;
    bool ruler_ = false;
};

} // namespace ambrel
