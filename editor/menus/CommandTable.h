#pragma once

#include "editor/menus/MenuCommand.h"
#include "editor/shell/FeatureFlags.h"
#include "engine/display/PictureCell.h"

#include <optional>
#include <span>

namespace ambrel {

/// The menus of the title bar (e.g. File), followed by their submenus.
enum class Menu {
    File,
    Edit,
    View,
    Insert,
    Play,
    Layout,
    Tools,
    Help,
    Import,
    Publish,
    DumpScreen,
    CreateMovie,
    PathOptions,
    Scene,
    Align,
    SpaceEvenly,
    MakeSameSize,
    Centre,
    Flip,
};
constexpr int TitleCount = 8;
constexpr int MenuCount = 19;

/// An entry of the main menu. An entry without text is a separator. Keyboard shortcuts are defined in
/// shell/Shortcuts.cpp.
struct MenuRow {
    MenuCommand command = MenuCommand::None;
    /// Text of the menu entry with markup, e.g. "|UE|umail...". The underlined letter is the shortcut letter.
    const char* text = nullptr;
    /// Picture of the menu entry, from picture::MenuItemBank.
    PictureCell picture{-1, 0};
    void (*action)(Editor&) = nullptr;
    /// Returns true if the menu entry is currently available. Null means that it is always available.
    bool (*available)(const Editor&) = nullptr;
    std::optional<Menu> opens{};
    std::optional<Feature> needs{};
    /// Letter that chooses the entry while the menu is open. Only set if it is not the underlined letter of
    /// the text.
    char16_t letter = 0;
};

std::span<const MenuRow> MenuRowsOf(Menu menu);
/// Returns the menu entry of this command, or null if there is none.
const MenuRow* FindMenuRow(MenuCommand command);
/// Returns the menu entry that opens this submenu, or null.
const MenuRow* FindSubmenuEntry(Menu menu);
/// True if the menu entry is currently available.
bool IsAvailable(const MenuRow& row, const Editor& editor);

} // namespace ambrel
