#pragma once

#include "engine/gui/controls/menus/MenuObject.h"

#include <map>

namespace ambrel {

/// Position of a new choice in the menu.
struct ChoicePlace {
    /// Id of the choice whose submenu contains the new one. 0 for the main menu.
    int parentId = 0;
    /// Id of an existing choice. A new text is inserted above it, a new picture to the right of it. 0 adds
    /// the new choice at the end.
    int nextTo = 0;
};

/// A button with a menu of choices. The button shows the choice that was made last. Choices may be in
/// submenus. The mouse wheel selects the next or previous choice.
class ChoiceButtonObject : public MenuButtonObject {
public:
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Adds a choice. If `caption` is given, the button shows this text instead of the text of the menu item.
    bool AddChoice(const MenuEntry& entry, const ChoicePlace& place = {}, const WString& caption = {});
    /// Shows a choice on the button without sending a message.
    bool SelectChoice(int id);
    /// Selects the next choice and sends the same messages as if the user had chosen it in the menu.
    void SelectNextChoice(bool wrap) { Step(1, wrap); }
    void SelectPrevChoice(bool wrap) { Step(-1, wrap); }
    int GetCurrentChoice() const { return current_; }
    /// Returns the text that the button shows for this choice, if AddChoice() received one. Otherwise,
    /// returns an empty text.
    WString GetChoiceText(int id) const;
    /// Changes the text of the choice in the menu.
    void SetChoiceText(int id, const WString& text);
    void EnableChoice(int id);
    void DisableChoice(int id);
    /// If true, the button always shows the same caption, whatever the user chooses.
    void SetCaptionFixed(bool keep) { keepCaption_ = keep; }

private:
    MenuObject& AddMenu();
    MenuObject* FindMenuOf(int id) const;
    MenuObject& GetOrCreateSubmenu(int parentId);
    void Step(int direction, bool wrap);
    void ShowCaption(const MenuButtonObject& item);

    std::vector<GuiPtr<MenuObject>> menus_; ///< the main menu comes first, then the submenus
    std::map<int, WString> captions_;
    int count_ = 0;
    int current_ = 0;
    bool keepCaption_ = false;
};

} // namespace ambrel
