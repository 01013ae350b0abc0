#pragma once

#include "editor/bars/LatchButton.h"
#include "editor/bars/Pages.h"
#include "editor/bars/PropertyBar.h"

namespace ambrel {

/// The page selector: a button for each page that the current actor has.
class PropertiesBar : public PropertyBar {
public:
    using PropertyBar::PropertyBar;
    bool Init() override;
    /// Places the buttons of the pages that the actor's edit mask names.
    void ShowButtons(uint32_t editMask);
    /// The buttons of open pages stay pressed.
    void ShowOpenPage();

private:
    bool CanChange() const override { return true; }

    struct PageButton {
        GuiPtr<LatchButton> button;
        GuiPtr<TextObject> caption; ///< follows the button
    };
    std::array<PageButton, Pages.size()> buttons_; ///< as in Pages
};

} // namespace ambrel
