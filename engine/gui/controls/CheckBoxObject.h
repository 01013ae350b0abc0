#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A check box. A click sends MSG_PRESSED and then MSG_RELEASED to the parent. When the parent receives
/// MSG_RELEASED, the tick has already changed.
class CheckBoxObject : public WindowBaseObject {
public:
    /// Pictures of the tick for the normal, highlighted and selected states.
    struct Ticks {
        ImageSource images[3];

        Ticks() = default;
        Ticks(Bank* bank, const PictureCell& tick)
            : images{
                  {bank, tick}, {bank, tick.State(STATE_HIGHLIGHTED)}, {bank, tick.State(STATE_SELECTED)}} {}
    };
    static constexpr TagKey<Ticks> TickImages{10001};
    static constexpr TagKey<int> CheckState{10003};

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    /// True if the point is on the check box or on the text beside it.
    bool ContainsPoint(double x, double y) const override;

    /// Returns 1 if the box is ticked, otherwise 0.
    int GetCheckState() const { return checked_; }
    void SetCheckState(int state);

protected:
    bool FinishCreation() override;
    void UpdateLook() override;

private:
    void UpdateTickPictures();
    void MousePressEnded(bool released);
    void Toggle(int which);

    int checked_ = 0;
    Ticks ticks_;
    PressCapture press_{[this](bool released) { MousePressEnded(released); }};
};

} // namespace ambrel
