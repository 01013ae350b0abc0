#pragma once

#include "engine/gui/controls/ButtonObject.h"

namespace ambrel {

class ArrowObject;
class MenuObject;
class TextObject;

/// A title in a menu bar, or an item of a menu. A title opens a menu below itself. An item may open a submenu
/// next to itself.
///
/// At any time, only one title or item is the current one. It is highlighted and has the keyboard focus.
class MenuButtonObject : public ButtonObject {
public:
    MenuButtonObject();
    ~MenuButtonObject() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// Sets the menu that this button opens. A submenu appears next to its item. Other menus appear below
    /// `anchor`, or below the button if `anchor` is null.
    void AttachMenu(MenuObject* menu, GObject* anchor = nullptr);
    MenuObject* GetMenu() const;
    /// Returns the menu that contains this item. Returns null for a title in a menu bar.
    MenuObject* GetContainingMenu() const;
    void SetContainingMenu(MenuObject* menu);

    void LinkNext(MenuButtonObject* next);
    void SetHotKeyCharacter(char16_t character) { hotKey_ = character; }
    void SetShortcutText(const WString& text);
    /// Returns the width of the text that shows the keyboard shortcut, or 0 if there is none.
    double GetShortcutWidth() const;
    /// If true, a click does not open the menu. Instead, the parent receives the message MSG_MBUTTON1UP with
    /// the id of this button.
    void SetReportsClicksOnly(bool reportsOnly) { reportsOnly_ = reportsOnly; }

    static MenuButtonObject* CurrentButton();
    static void SetCurrentButton(MenuButtonObject* button, bool force = false);
    static void ClearCurrentButton();

    /// Chooses the menu item that has this shortcut letter.
    static void ChooseByCharacter(const MenuObject& menu, char16_t character);

private:
    std::vector<GObject*> GetControlParts() const override;
    void OpenMenu(double z, int level, GObject* anchor = nullptr);
    void OpenMenuAndSelectFirst();
    void MouseEnter();
    void LeftButtonPressed();
    void RightButtonPressed();
    void LeftButtonReleased();
    void ActivateMenuItem();
    void KeyDown(int key);
    void KeyUp(int key);
    void Escape();
    void SelectNeighbourMenu(bool right);
    void SelectNeighbourItem(bool down);
    void HotKey();

    GuiRef<> menu_;
    GuiRef<> containingMenu_;
    GuiRef<MenuButtonObject> next_;
    GuiRef<MenuButtonObject> previous_;
    GuiRef<> anchor_;
    GuiPtr<ArrowObject> arrow_;
    GuiPtr<TextObject> shortcut_;
    char16_t hotKey_ = 0;
    bool reportsOnly_ = false;
};

} // namespace ambrel
