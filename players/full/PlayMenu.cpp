#include "players/full/PlayMenu.h"

#include "assets/Pictures.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/controls/GuiSettings.h"

namespace ambrel {

namespace {

struct Item {
    PlayCommand command{};
    const char* text = nullptr; ///< null for a separator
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

PlayMenu::PlayMenu(PlayCommands& player) {
    TagList tags{MenuObject::CloseOnOutsideClick(true)};
    for (const Item& item : Items) {
        MenuEntry entry{.kind = item.text ? MenuEntry::Text : MenuEntry::Separator,
                        .id = static_cast<int>(item.command)};
        if (item.text) entry.text = item.text;
        entry.icon = MenuIcon::Room(guiSettings.controlBank);
        tags.Add(MenuObject::Item(entry));
    }
    menu_ = NewObject<MenuObject>(nullptr, tags);
    menu_->AddMessHandler(Hook, &player);
    // Nothing stands behind these yet.
    menu_->DisableItem(static_cast<int>(PlayCommand::PlaylistEditor));
    menu_->DisableItem(static_cast<int>(PlayCommand::Options));
}

void PlayMenu::Show() {
    if (!menu_->IsOpen()) menu_->ShowMenu(mouse.x, mouse.y);
}

void PlayMenu::Tick(PlayCommand item, bool ticked) {
    const PictureCell& tick = picture::ControlBank::Tick;
    menu_->SetTickItem(static_cast<int>(item), ticked, guiSettings.controlBank, tick.row, tick.column);
}

void PlayMenu::Hook(GObject*, GObject* item, int message, MessParam, MessParam, void* player) {
    if (message == MSG_SELECTED && item)
        static_cast<PlayCommands*>(player)->Do(static_cast<PlayCommand>(item->GetId()));
}

} // namespace ambrel
