#pragma once

#include "engine/gui/controls/ButtonObject.h"

namespace ambrel {

class ArrowObject;
class MenuObject;
class TextObject;

/// The button of menus: a title in a bar, which opens its menu below itself, or an item in a menu, which may
/// open a menu beside itself. The titles of a bar know their neighbours, so that keys and mouse move on from
/// one menu to the next.
///
/// One button at a time is the current one: highlighted, and with the keyboard focus.
class MenuButtonObject : public ButtonObject {
public:
    MenuButtonObject();
    ~MenuButtonObject() override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    /// The menu opens below the anchor, or else below the button.
    void AttachMenu(MenuObject* menu, GObject* anchor = nullptr);
    MenuObject* GetMenu() const;
    /// The menu that this is an item of; null for a title.
    MenuObject* GetContainingMenu() const;
    void SetContainingMenu(MenuObject* menu);

    void LinkNext(MenuButtonObject* next);
    void SetHotKeyCharacter(char16_t character) { hotKey_ = character; }
    void SetShortcutText(const WString& text);
    /// 0 without one.
    double GetShortcutWidth() const;
    /// The menu does not open by itself: the parent hears each release as MSG_MBUTTON1UP with the id.
    void SetReportsOnly(bool reportsOnly) { reportsOnly_ = reportsOnly; }

    static MenuButtonObject* CurrentButton();
    static void MakeCurrent(MenuButtonObject* button, bool force = false);
    static void ClearCurrent();

    /// Makes the enabled items current, one after the other, up to the one with this character, and chooses
    /// that.
    static void ChooseByCharacter(const MenuObject& menu, char16_t character);

private:
    std::vector<GObject*> OwnParts() const override;
    void OpenMenu(double z, int level, GObject* anchor = nullptr);
    void OpenAndEnter();
    void MouseEnter();
    void LeftDown();
    void RightDown();
    void LeftUp();
    void Choose();
    void KeyDown(int key);
    void KeyUp(int key);
    void Escape();
    void MoveSideways(bool right);
    void MoveVertically(bool down);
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
