#pragma once

#include "engine/gui/controls/MenuObject.h"
#include "players/full/PlayCommands.h"

namespace ambrel {

/// The player's pop-up menu.
class PlayMenu {
public:
    explicit PlayMenu(PlayCommands& player);

    /// Opens it at the mouse, unless it is open.
    void Show();
    void Tick(PlayCommand item, bool ticked);

private:
    static void Hook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* user);

    PlayCommands& player_;
    GuiPtr<MenuObject> menu_;
    int lastPress_ = -1; ///< the last press of the right button that the open menu has heard
};

} // namespace ambrel
