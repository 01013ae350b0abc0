#pragma once

#include "engine/gui/base/WindowBaseObject.h"

namespace ambrel {

/// The caret: a thin bar in front of the text that is being edited, fading in and out. All texts share one.
class CursorObject : public WindowBaseObject {
public:
    static constexpr double LeastSize = 2;

    /// The shared one, made on first use; null when that fails.
    static CursorObject* Shared();

    CursorObject();
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override { ParseWindowBaseTag(item); }
    void OnMess(GObject*, int, MessParam, MessParam, MessParam) override {}

    /// The text it belongs to; null takes it away and hides it.
    void Attach(GObject* text);
    bool IsAttachedTo(const GObject* text) const { return text && text_ == text; }
    /// Puts it there at full strength; the place is in pixels of the screen.
    void MoveTo(double x, double y, double height);

    void Show() override;
    void Draw() override;
    void TimerProc() override;

private:
    GuiRef<> text_;
    int blinkLevel_ = 0;
    int blinkStep_ = 0;
};

} // namespace ambrel
