#pragma once

#include "engine/gui/controls/ColourObject.h"

#include <functional>
#include <optional>

namespace ambrel {

/// A button in the colour that it stands for. The parent hears MSG_SELECTED when it is pressed, with the last
/// picker in p2, and MSG_PRESSED when it is released and opens the colour picker; then
/// MSG_COLOURCHANGING while the user tries colours, and MSG_COLOURCHANGED when he has decided, with p1 as the
/// picker has it.
class ColourButtonObject : public ButtonObject {
public:
    /// A press also reports the present colour with MSG_COLOURCHANGED, as if it had been chosen anew.
    static constexpr TagKey<bool> Direct{0x400000};
    static constexpr TagKey<WString> PickerTitle{0x400001};

    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Hide() override;

    /// Tells nobody.
    void SetColour(const Colour& colour);
    const Colour& GetColour() const { return colour_; }
    /// Returns when the picker has closed.
    void OpenPicker();

protected:
    void PressOver(bool released) override;

private:
    void TakeColour(int message, bool cancelled);

    Colour colour_;
    bool direct_ = false;
    WString title_;
    GuiPtr<ColourObject> picker_;
};

/// For a program that takes back what trying colours has changed, and knows what the user means to point at.
struct ColourPickerHooks {
    std::function<void()> opened;
    /// Before the button's parent hears of it.
    std::function<void(bool cancelled)> closed;
    /// What such a button takes from the place of the mouse; nothing for the colour that is seen there.
    std::function<std::optional<Colour>(const GObject& button)> colourAtMouse;
};
inline ColourPickerHooks colourPickerHooks;

} // namespace ambrel
