#pragma once

#include "editor/menus/MenuCommand.h"
#include "editor/shell/FeatureFlags.h"
#include "engine/display/PictureCell.h"

#include <optional>
#include <span>

namespace ambrel {

/// The menus of the title bar, in the order of their titles, and those that hang from their entries.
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

/// An entry of the main menu, and what it does. One without a text is a separator. Its key stands in the
/// table of shortcuts.
struct MenuRow {
    MenuCommand command = MenuCommand::None;
    const char* text = nullptr; ///< the underlined letter chooses the entry
    PictureCell picture{-1, 0}; ///< of picture::MenuItemBank
    void (*action)(Editor&) = nullptr;
    bool (*available)(const Editor&) = nullptr; ///< whether it can be chosen now; null: always
    std::optional<Menu> opens{};
    std::optional<Feature> needs{};
    char16_t letter = 0; ///< in place of the underlined one
};

std::span<const MenuRow> RowsOf(Menu menu);
/// Null for a command that no entry has.
const MenuRow* FindRow(MenuCommand command);
/// The entry that a menu hangs from, if any.
const MenuRow* FindOpener(Menu menu);
/// Whether the entry itself can be chosen now, wherever it stands.
bool IsAvailable(const MenuRow& row, const Editor& editor);

} // namespace ambrel
