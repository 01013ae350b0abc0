#pragma once

#include "engine/display/PictureCell.h"
#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"

#include <span>

namespace ambrel {

class MenuButtonObject;
class MenuObject;

/// A button with the picture of what is chosen. A click takes the next choice, the arrow beside it offers
/// all. Some can be chosen there only: a click neither takes nor leaves them.
class PictureChoice {
public:
    struct Choice {
        const char* text;
        PictureCell picture;     ///< of picture::ToolbarIconsBank
        PictureCell menuPicture; ///< of picture::MenuItemBank
    };

    PictureChoice();
    ~PictureChoice();
    /// The choices must live as long as this object. `chosen` hears when the author has chosen.
    bool Create(GObject* bar, Controls& controls, double x, double y, std::span<const Choice> choices,
                const std::function<void()>& chosen, int menuOnly = 0);
    int Get() const { return chosen_; }
    void Set(int chosen);
    void SetVisible(bool visible);

private:
    std::span<const Choice> choices_;
    int clickable_ = 0; ///< how many a click goes through
    int chosen_ = -1;
    GuiPtr<ButtonObject> button_;
    GuiPtr<MenuButtonObject> arrow_;
    GuiPtr<MenuObject> menu_;
};

} // namespace ambrel
