#pragma once

#include "engine/display/PictureCell.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"

#include <span>

namespace ambrel {

class MenuButtonObject;
class MenuObject;

/// A button with the picture of the current choice. An arrow next to it opens a menu with all choices.
class PictureChoice {
public:
    struct Choice {
        const char* text;
        PictureCell picture;     ///< picture on the button, from picture::ToolbarIconsBank
        PictureCell menuPicture; ///< picture in the menu, from picture::MenuItemBank
    };

    PictureChoice();
    ~PictureChoice();
    /// A click on the picture selects the next choice, or opens the menu with all choices.
    enum class Click { TakesNext, OpensMenu };
    /// `choices` must exist as long as this object. `chosen` is called when the author has made a choice.
    bool Create(GObject* bar, Controls& controls, double x, double y, std::span<const Choice> choices,
                const std::function<void()>& chosen, Click click = Click::TakesNext);
    int Get() const { return chosen_; }
    void Set(int chosen);
    void SetVisible(bool visible);

private:
    std::span<const Choice> choices_;
    int chosen_ = -1;
    GuiPtr<ButtonObject> button_;
    GuiPtr<MenuButtonObject> arrow_;
    GuiPtr<MenuObject> menu_;
};

} // namespace ambrel
