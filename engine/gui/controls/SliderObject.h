#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A track with a thumb whose place stands for a value.
///
/// A press on the track moves the thumb there, and the same press drags it on. If the slider has a page size,
/// the press turns a page instead.
///
/// The parent hears MSG_PRESSED when a drag starts, MSG_SLIDERMOVING with every move, MSG_RELEASED and
/// MSG_SLIDERMOVED when it ends, and MSG_SLIDERMOVED alone when a page is turned, or the wheel. p1 is the
/// value without its fraction.
class SliderObject : public WindowBaseObject {
public:
    static constexpr TagKey<double> Minimum{127}, Maximum{128}, Page{129}, Value{130};
    /// The picture of the track, which the caller may paint anew.
    static constexpr TagKey<std::shared_ptr<Bitmap>> Track{10001};
    /// An object of the caller's in place of the slider's own thumb. It keeps its size across the track.
    static constexpr TagKey<GObject*> Thumb{10002};
    /// Distance of the thumb from the start of the track.
    static constexpr TagKey<int> Inset{10003};
    /// A ruler in place of the track; every mark is one unit.
    static constexpr TagKey<bool> Ruler{10004};

    SliderObject();
    ~SliderObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    void Resize(const Rect& placement) override;
    void RefreshContent() override;

    /// `page` is the part of the range that is seen at once, and the value is where it begins. It is 0 for
    /// sliders without pages.
    void SetRange(double minimum, double maximum, double page);
    void SetValue(double value);
    double GetValue() const { return value_; }
    double GetMinimum() const { return minimum_; }
    /// The greatest value, which the page lies below the end of the range.
    double GetMaximum() const { return maximum_; }
    bool IsDragging() const { return drag_.IsActive(); }

private:
    std::vector<GObject*> GetControlParts() const override;
    bool IsHorizontal() const { return TestFlags(FLAG_HORIZONTAL); }
    /// The coordinate along the track.
    double PositionAlongTrack(const Vector3& point) const { return IsHorizontal() ? point.x : point.y; }
    double TrackLength() const;
    double ThumbStart() const;
    double ThumbLength() const;
    double ThumbTravelDistance() const { return TrackLength() - ThumbLength(); }
    double Span() const;

    void StoreRange(double minimum, double maximum, double page);
    void MakeThumb();
    void MoveThumb(double start);
    double ValueAt(double start) const;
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
    double grab_ = 0; ///< where the thumb was taken, from its start

    double value_ = 0;
    double minimum_ = 0;
    double maximum_ = 100;
    double page_ = 0;
    int thumbSize_ = 0;
    int inset_ = 3;
    bool ruler_ = false;
};

} // namespace ambrel
