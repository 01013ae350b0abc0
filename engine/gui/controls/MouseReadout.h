#pragma once

#include "engine/gui/graphic/TextObject.h"

namespace ambrel {

/// A small text that follows the mouse while it is over a control, and tells the value there.
class MouseReadout {
public:
    void Show() { shown_ = true; }
    void Hide();
    /// Beside the mouse, `below` it and always on the screen. Nothing happens while the read-out is hidden.
    void SetText(const WString& text, double below);

private:
    GuiPtr<TextObject> text_;
    bool shown_ = false;
};

} // namespace ambrel
