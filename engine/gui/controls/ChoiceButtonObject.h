#pragma once

#include "engine/gui/controls/MenuObject.h"

#include <map>

namespace ambrel {

/// Where a new choice stands.
struct ChoicePlace {
    /// The choice below which this one stands in a submenu; 0 for none.
    int parentId = 0;
    /// The choice to stand before, or beside for pictures; 0 for the end.
    int nextTo = 0;
};

/// A button that shows the choice last made from its menu. Choices may stand in submenus; the mouse wheel
/// steps through all of them.
class ChoiceButtonObject : public MenuButtonObject {
public:
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// `caption` is shown on the button in place of the item's own text.
    bool AddChoice(const MenuEntry& entry, const ChoicePlace& place = {}, const WString& caption = {});
    /// Shows a choice and tells nobody.
    bool SelectChoice(int id);
    /// As if the user had made it.
    void SelectNextChoice(bool wrap) { Step(1, wrap); }
    void SelectPrevChoice(bool wrap) { Step(-1, wrap); }
    int GetCurrentChoice() const { return current_; }
    /// The caption that was given; empty without one.
    WString GetChoiceText(int id) const;
    /// Changes the text in the menu.
    void SetChoiceText(int id, const WString& text);
    void EnableChoice(int id);
    void DisableChoice(int id);
    /// The caption stays as it is, whatever the user chooses.
    void SetCaptionFixed(bool keep) { keepCaption_ = keep; }

private:
    MenuObject& AddMenu();
    MenuObject* FindMenuOf(int id) const;
    MenuObject& GetOrCreateSubmenu(int parentId);
    void Step(int direction, bool wrap);
    void ShowCaption(const MenuButtonObject& item);

    std::vector<GuiPtr<MenuObject>> menus_; ///< the first hangs from the button, the others from its items
    std::map<int, WString> captions_;
    int count_ = 0;
    int current_ = 0;
    bool keepCaption_ = false;
};

} // namespace ambrel
