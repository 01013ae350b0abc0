#pragma once

#include "engine/gui/controls/ColourObject.h"

#include <functional>
#include <optional>

namespace ambrel {

/// A button that shows a colour and opens the colour picker.
///
/// Its parent receives MSG_SELECTED when the button is pressed, MSG_PRESSED when it is released,
/// MSG_COLOURCHANGING while the user tries colours, and MSG_COLOURCHANGED after the picker was closed. In
/// MSG_SELECTED, p2 is a pointer to the colour picker that this button has opened last, or null. In
/// MSG_COLOURCHANGING and MSG_COLOURCHANGED, p1 is true if the user has cancelled.
class ColourButtonObject : public ButtonObject {
public:
    /// If true, a press of the left mouse button also sends MSG_COLOURCHANGED, although the colour has not
    /// changed.
    static constexpr TagKey<bool> Direct{0x400000};
    static constexpr TagKey<WString> PickerTitle{0x400001};

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Hide() override;

    /// Changes the colour. Sends no messages.
    void SetColour(const Colour& colour);
    const Colour& GetColour() const { return colour_; }
    /// Opens the colour picker and waits until it is closed.
    void OpenColourPicker();

protected:
    void MousePressEnded(bool released) override;

private:
    void ApplyPickedColour(int message, bool cancelled);

    Colour colour_;
    bool direct_ = false;
    WString title_;
    GuiPtr<ColourObject> picker_;
};

/// Functions that the colour picker calls when it opens, when it closes, and to read the colour at the mouse
/// position. All are optional.
struct ColourPickerHooks {
    std::function<void()> opened;
    /// Called when the colour picker was closed, before the button's parent receives the message.
    std::function<void(bool cancelled)> closed;
    /// Returns the colour at the mouse position. If it returns nothing, the colour on the screen is used.
    std::function<std::optional<Colour>(const GObject& button)> colourAtMouse;
};
inline ColourPickerHooks colourPickerHooks;

} // namespace ambrel
