#pragma once

#include "editor/bars/LatchButton.h"
#include "editor/bars/Pages.h"
#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// Buttons for the pages that are available for the current actor.
class PropertiesBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    /// Shows the buttons for the pages in `editMask`.
    void ShowPageButtons(uint32_t editMask);
    /// Marks the button of the open page as pressed.
    void HighlightOpenPageButton();

private:
    bool CanEditValues() const override { return true; }

    struct PageButton {
        GuiPtr<LatchButton> button;
        /// Caption of the button. It moves with the button.
        GuiPtr<TextObject> caption;
    };
    /// One button for each property page, in the order of `Pages`.
    std::vector<PageButton> buttons_{Pages.size()};
};

} // namespace ambrel
