#pragma once

#include "engine/gui/controls/menus/MenuObject.h"
#include "players/full/PlayCommands.h"

namespace ambrel {

/// The menu that opens with a right click on the player.
class PlayMenu {
public:
    explicit PlayMenu(PlayCommands& player);

    /// Opens the menu at the position of the mouse.
    void Show();
    void Tick(PlayCommand item, bool ticked);

private:
    static void Hook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* user);

    PlayCommands& player_;
    GuiPtr<MenuObject> menu_;
    /// Number of the last mouse press while the menu was open, as counted by `mouse.presses`.
    int lastPress_ = -1;
};

} // namespace ambrel
