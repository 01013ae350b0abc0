#pragma once

#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// A small text that follows the mouse over a control and shows the value at the mouse position.
class MouseReadout {
public:
    void Show() { shown_ = true; }
    void Hide();
    /// Shows the text next to the mouse, `below` pixels lower, but always inside the screen. Does nothing
    /// while the text is hidden.
    void SetText(const WString& text, double below);

private:
    GuiPtr<TextObject> text_;
    bool shown_ = false;
};

} // namespace ambrel
