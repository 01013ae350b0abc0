#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// A box that a click ticks or clears. Its parent hears MSG_PRESSED and MSG_RELEASED; the state has changed
/// before the latter.
class CheckBoxObject : public WindowBaseObject {
public:
    /// The tick for each of the normal, highlighted and selected states.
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
    /// The text beside the control belongs to it.
    bool ContainsPoint(double x, double y) const override;

    /// 0 clear, 1 ticked.
    int GetCheckState() const { return checked_; }
    void SetCheckState(int state);

protected:
    bool Complete() override;
    void UpdateLook() override;

private:
    void ShowTick();
    void PressOver(bool released);
    void Toggle(int which);

    int checked_ = 0;
    Ticks ticks_;
    PressCapture press_{[this](bool released) { PressOver(released); }};
};

} // namespace ambrel
