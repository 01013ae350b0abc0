#include "assets/Pictures.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

namespace icons = picture::MenuItemBank;

void FillMenus(Gallery& gallery) {
    Bank* pictures = guiSettings.menuItemBank;
    auto& edit = gallery.Add<MenuObject>({});
    edit.AddItem({.id = 11, .text = "Cu|Ut|u Actor", .icon = {pictures, icons::Cut}, .shortcut = "Ctrl + X"});
    edit.AddItem(
        {.id = 12, .text = "|UC|uopy Actor", .icon = {pictures, icons::Copy}, .shortcut = "Ctrl + C"});
    edit.AddItem(
        {.id = 13, .text = "|UD|uelete Actor", .icon = {pictures, icons::Delete}, .shortcut = "DEL"});
    edit.AddItem({.kind = MenuEntry::Separator});
    edit.AddItem(
        {.id = 14, .text = "|UP|uaste Actor", .icon = {pictures, icons::Paste}, .shortcut = "Ctrl + V"});
    edit.DisableItem(14);

    auto& play = gallery.Add<MenuObject>({});
    for (const char* text : {"Open Media File", "Open Folder", "", "Play Media File", "Stop playing",
                             "Pause playing", "", "Repeat", "Random", "", "Edit", "Quit"}) {
        if (*text)
            play.AddItem({.id = static_cast<int>(play.GetItems().size()) + 1,
                          .text = text,
                          .icon = MenuIcon::EmptyIcon(guiSettings.controlBank)});
        else
            play.AddItem({.kind = MenuEntry::Separator});
    }
    constexpr PictureCell tick = picture::ControlBank::Tick;
    play.SetTickItem(8, true, guiSettings.controlBank, tick.row, tick.column);
    play.AttachSubMenu(11, &edit);

    GObject* title = nullptr;
    MenuButtonObject* first = nullptr;
    MenuButtonObject* last = nullptr;
    for (const char* text : {"File", "Edit", "View", "Insert"}) {
        auto& button = gallery.Add<MenuButtonObject>({tag::X(title ? title->GetX() + 62 : 24), tag::Y(50),
                                                      tag::Width(60), tag::Height(21), tag::Text(text),
                                                      tag::Faceless(true)});
        if (last) last->LinkNext(&button);
        last = &button;
        if (!first) {
            first = &button;
        } else {
            auto& menu = gallery.Add<MenuObject>({});
            for (int id = 1; id <= 3; ++id)
                menu.AddItem({.id = id, .text = WString(text) + u" " + WString(id)});
            button.AttachMenu(&menu);
        }
        title = &button;
    }
    last->LinkNext(first);
    first->AttachMenu(&play);
    gallery.CallWhenShown([first, &play] {
        first->OnMess(nullptr, MSG_HOTKEY, 0, 0, 0);
        play.GetItemButton(11)->OnMess(nullptr, MSG_MOUSEENTER, 0, 0, 0);
    });
}

const GalleryPage page("Menus", FillMenus);

} // namespace

} // namespace ambrel
