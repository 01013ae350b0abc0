#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// The text cursor (caret): a thin bar that fades in and out.
class CursorObject : public WindowBaseObject {
public:
    static constexpr double LeastSize = 2;

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override { ParseWindowBaseTag(item); }
    void OnMess(GObject*, int, MessParam, MessParam, MessParam) override {}

    /// Moves the text cursor and shows it at full opacity. The position is in pixels of the screen.
    void MoveTo(GObject& text, double x, double y, double height);

    void Draw() override;
    void TimerProc() override;

private:
    GuiRef<> text_;
    Vector3 textPosition_; ///< position of the text on the screen when the text cursor was last moved
    int blinkLevel_ = 0;
    int blinkStep_ = 0;
};

} // namespace ambrel
