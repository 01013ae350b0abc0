#pragma once

#include "editor/menus/CommandTable.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/gui/controls/menus/ToolBarObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <array>

namespace ambrel {

/// Returns the text, picture, shortcut letter and key of a menu entry.
MenuEntry MenuEntryOf(const MenuRow& row);

/// The bar with the main menu and the name of the presentation. On the full screen, it also has buttons to
/// close and minimise the editor.
class TitleBar : public ToolBarObject {
public:
    explicit TitleBar(Editor& editor) : editor_(editor) {}
    bool Init();

    void SetTitle(const WString& name, const WString& path);
    MenuObject& GetMenu(Menu menu) { return *menus_[static_cast<size_t>(menu)]; }
    MenuObject& ToolsMenu() { return GetMenu(Menu::Tools); }
    MenuObject& FileMenu() { return GetMenu(Menu::File); }

    /// True if a menu entry is currently available. Tool buttons and keys for the same command are enabled
    /// only if this function returns true.
    bool IsEntryAvailable(MenuCommand entry) const;
    /// Enables and disables menu entries and tool buttons. Called in each pass of the main loop.
    void UpdateAvailableCommands();

    void SetCheckMark(MenuCommand entry, bool ticked);
    /// Shows or hides the buttons that close and minimise the editor. Must be called after switching between
    /// window and full screen.
    void UpdateWindowButtons();

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Resize(const Rect& placement) override;

private:
    void MakeMenuButtons();
    void ShortenTitleToFit();
    void ExecuteMenuEntry(int entry);
    void FillMenu(Menu menu);

    Editor& editor_;
    std::array<GuiPtr<MenuObject>, MenuCount> menus_;
    std::array<GuiPtr<MenuButtonObject>, TitleCount> titles_;
    GuiPtr<TextObject> title_;
    /// The displayed name of the presentation.
    WString name_ = "Untitled";
    GuiPtr<ButtonObject> minimise_;
    GuiPtr<ButtonObject> close_;
    Controls controls_{*this};
};

} // namespace ambrel
