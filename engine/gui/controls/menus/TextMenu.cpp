#include "engine/gui/controls/menus/TextMenu.h"

#include "assets/Pictures.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "platform/desktop/Desktop.h"

namespace ambrel {

namespace {

namespace icons = picture::MenuItemBank;

enum Choice { Cut = 1, Copy, Delete, Paste, SelectAll, SelectNone };

struct Row {
    Choice choice;
    const char* text;
    PictureCell icon;
    char16_t hotKey;
    const char* shortcut;
};
constexpr Row Rows[] = {
    {Cut, "Cut", icons::Cut, u't', "Shift + DEL"},
    {Copy, "Copy", icons::Copy, u'c', "Ctrl + C"},
    {Delete, "Delete", icons::Delete, u'd', "DEL"},
    {Paste, "Paste", icons::Paste, u'p', "Ctrl + V"},
    {SelectAll, "Select |UA|ull", icons::SelectAll, u'a', "Ctrl + A"},
    {SelectNone, "Select |UN|uone", icons::SelectNone, u'n', "Ctrl + N"},
};

GuiPtr<MenuObject> menu;

void BuildMenu() {
    menu = NewObject<MenuObject>(nullptr);
    for (const Row& row : Rows) {
        if (row.choice == SelectAll) menu->AddItem({.kind = MenuEntry::Separator});
        menu->AddItem({.id = row.choice,
                       .text = row.text,
                       .icon = {guiSettings.menuItemBank, row.icon},
                       .hotKey = row.hotKey,
                       .shortcut = row.shortcut});
    }
}

void Act(TextObject& text, int choice) {
    switch (choice) {
    case Cut: text.CutToClipboard(); break;
    case Copy: text.CopyToClipboard(); break;
    case Delete: text.DeleteSelection(); break;
    case Paste: text.PasteFromClipboard(); break;
    case SelectAll: text.SelectAll(); break;
    case SelectNone: text.ClearSelection(); break;
    default: break;
    }
}

} // namespace

void OpenTextContextMenu(TextObject& text) {
    if (!menu) BuildMenu();
    const bool selected = text.GetEditor().HasSelection();
    const bool pasteable = platform::Desktop::Current().GetClipboard().HasClipboardText();
    for (const Row& row : Rows) {
        const bool enabled = row.choice < Paste ? selected : row.choice != Paste || pasteable;
        enabled ? menu->EnableItem(row.choice) : menu->DisableItem(row.choice);
    }
    const GuiRef<TextObject> self = &text;
    const uint32_t code = menu->DoMenu(static_cast<int>(mouse.x), static_cast<int>(mouse.y));
    if (!self || !code) return;
    text.EnterEditFocus();
    Act(text, static_cast<int>(code >> 16));
}

void CloseTextMenu() {
    menu.reset();
}

} // namespace ambrel
