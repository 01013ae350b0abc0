#pragma once

#include "editor/menus/CommandTable.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/MenuObject.h"
#include "engine/gui/controls/ToolBarObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <array>

namespace ambrel {

/// What a menu shows of an entry: its text, picture, letter and key.
MenuEntry EntryOf(const MenuRow& row);

/// The bar with the main menu and the presentation's name. While the editor has the whole screen, also with
/// buttons that close and minimise it.
class TitleBar : public ToolBarObject {
public:
    explicit TitleBar(Editor& editor) : editor_(editor) {}
    bool Init();

    void SetTitle(const WString& name, const WString& path);
    MenuObject& GetMenu(Menu menu) { return *menus_[static_cast<size_t>(menu)]; }
    MenuObject& ToolsMenu() { return GetMenu(Menu::Tools); }
    MenuObject& FileMenu() { return GetMenu(Menu::File); }

    /// Whether an entry can be chosen now, and so its tool button and its key.
    bool CanChoose(MenuCommand entry) const;
    /// Greys the entries and tool buttons that cannot, once in each pass.
    void ShowWhatCanBeChosen();

    void SetTick(MenuCommand entry, bool ticked);
    /// After the display has changed between window and full screen.
    void UpdateWindowButtons();

    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;
    void Resize(const Rect& placement) override;

private:
    void MakeTitles();
    void FitTitle();
    void Choose(int entry);
    void FillMenu(Menu menu);

    Editor& editor_;
    std::array<GuiPtr<MenuObject>, MenuCount> menus_;
    std::array<GuiPtr<MenuButtonObject>, TitleCount> titles_;
    GuiPtr<TextObject> title_;
    WString name_ = "Untitled"; ///< that the title shows
    GuiPtr<ButtonObject> minimise_;
    GuiPtr<ButtonObject> close_;
    Controls controls_{*this};
};

} // namespace ambrel
