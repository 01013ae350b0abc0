#include "players/full/PlayMenu.h"

#include "assets/Pictures.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/controls/GuiSettings.h"

namespace ambrel {

namespace {

struct Item {
    PlayCommand command{};
    const char* text = nullptr; ///< text of the menu entry; null for a line between entries
};
constexpr Item Items[] = {
    {PlayCommand::OpenFile, "Open Media File"},
    {PlayCommand::OpenFolder, "Open Folder"},
    {},
    {PlayCommand::Play, "Play Media File"},
    {PlayCommand::Stop, "Stop playing"},
    {PlayCommand::Pause, "Pause playing"},
    {},
    {PlayCommand::NextTrack, "Next Track"},
    {PlayCommand::PreviousTrack, "Previous Track"},
    {},
    {PlayCommand::ToggleFullScreen, "Toggle FullScreen"},
    {},
    {PlayCommand::ToggleDetailed, "Detailed Play Control"},
    {PlayCommand::PlaylistEditor, "Playlist Editor"},
    {PlayCommand::Options, "Options"},
    {},
    {PlayCommand::ToggleRepeat, "Repeat"},
    {PlayCommand::ToggleRandom, "Random"},
    {},
    {PlayCommand::Quit, "Quit"},
};

} // namespace

PlayMenu::PlayMenu(PlayCommands& player) : player_(player) {
    TagList tags;
    for (const Item& item : Items) {
        MenuEntry entry{.kind = item.text ? MenuEntry::Text : MenuEntry::Separator,
                        .id = static_cast<int>(item.command)};
        if (item.text) entry.text = item.text;
        entry.icon = MenuIcon::EmptyIcon(guiSettings.controlBank);
        tags.Add(MenuObject::Item(entry));
    }
    menu_ = NewObject<MenuObject>(nullptr, tags);
    menu_->AddMessHandler(Hook, this);
    // Disable these two entries, because their commands do not exist yet.
    menu_->DisableItem(static_cast<int>(PlayCommand::PlaylistEditor));
    menu_->DisableItem(static_cast<int>(PlayCommand::Options));
}

void PlayMenu::Show() {
    // Open the menu. If it was open, this right click has just closed it, so do not open it again.
    if (!menu_->IsOpen() && lastPress_ != mouse.presses) menu_->ShowMenu(mouse.x, mouse.y);
}

void PlayMenu::Tick(PlayCommand item, bool ticked) {
    const PictureCell& tick = picture::ControlBank::Tick;
    menu_->SetTickItem(static_cast<int>(item), ticked, guiSettings.controlBank, tick.row, tick.column);
}

void PlayMenu::Hook(GObject*, GObject* item, int message, MessParam, MessParam, void* user) {
    PlayMenu& menu = *static_cast<PlayMenu*>(user);
    if (message == MSG_MBUTTON2DOWN) menu.lastPress_ = mouse.presses;
    if (message == MSG_SELECTED && item) menu.player_.Do(static_cast<PlayCommand>(item->GetId()));
}

} // namespace ambrel
