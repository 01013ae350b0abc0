#pragma once

#include "engine/gui/base/WindowBaseObject.h"
#include "engine/gui/base/input/PressCapture.h"
#include "engine/gui/controls/TimeRuler.h"
#include "engine/gui/controls/view/MouseReadout.h"

namespace ambrel {

/// A ruler on which the user sets start and end of a film or sound. It has handles for the start, the end and
/// the current position. Times are in units of 100 ns.
///
/// The parent receives MSG_SLIDERMOVING while a handle is dragged, MSG_SLIDERMOVED afterwards, and
/// MSG_MBUTTON2UP after a right click on a handle. In these messages, p1 is the handle.
class CropObject : public WindowBaseObject {
public:
    enum Handle { None, Start, End, Position };
    static constexpr TagKey<double> Minimum{127}, Maximum{128};

    CropObject() { SetFlags(FLAG_OWNTEXTONLY); }
    ~CropObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Hide() override;
    /// Draws the ruler again. Must be called after changing the public members.
    void DrawCrop() { Invalidate(); }
    /// Returns the handle that is under the mouse or being dragged.
    Handle GetHoveredHandle() const { return handle_; }

    double minimum = 0;
    double maximum = 0;
    int64_t start = 0;
    int64_t end = 1;
    int64_t position = 0;

protected:
    void UpdateLook() override;

private:
    TimeRuler Ruler() const;
    double PixelsPerUnit() const;
    int64_t& TimeOfHandle(Handle handle);
    Handle HandleAtMouse() const;
    void SetActiveHandle(Handle handle);
    void Drag();
    /// Called when dragging a handle ends. `released` is false if dragging was interrupted before the user
    /// released the mouse button, e.g. because a message box opened.
    void EndDrag(bool released);
    void DrawHandle(Bitmap& bitmap, Handle handle, double x);
    void DrawPlaybackPosition(Bitmap& bitmap);
    void DrawTimeText();

    Handle handle_ = None;
    /// Distance from the mouse to the handle that is being dragged.
    double grab_ = 0;
    PressCapture press_{[this](bool released) { EndDrag(released); }};
    MouseReadout readout_;
};

} // namespace ambrel
