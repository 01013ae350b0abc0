#pragma once

#include "engine/gui/base/Depths.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/controls/menus/MenuButtonObject.h"

#include <memory>
#include <vector>

namespace ambrel {

class Bitmap;
class LineObject;

/// The picture to the left of a menu item's text. If one item has a picture, the texts of all items are moved
/// to the right.
struct MenuIcon {
    Bank* bank = nullptr;
    int row = 0;
    int column = 0;
    std::shared_ptr<Bitmap> bitmap;

    MenuIcon() = default;
    MenuIcon(Bank* bank, int row, int column) : bank(bank), row(row), column(column) {}
    MenuIcon(Bank* bank, const PictureCell& cell) : MenuIcon(bank, cell.row, cell.column) {}
    MenuIcon(std::shared_ptr<Bitmap> bitmap) : bitmap(std::move(bitmap)) {}
    /// Returns an icon without a picture. It only reserves the space to the left of the text.
    static MenuIcon EmptyIcon(Bank* bank) { return {bank, -1, 0}; }

    bool NeedsIconSpace() const { return bank || bitmap; }
    bool HasPicture() const { return bitmap || (bank && row >= 0); }
};

/// Describes a new menu item.
struct MenuEntry {
    /// An Image item shows a picture from a bank (a picture file with many small pictures). Its pictures for
    /// the states normal, highlighted and pressed are one below the other.
    enum Kind { Separator, Text, Image };

    Kind kind = Text;
    int id = 0;
    WString text{};
    MenuIcon icon{};
    /// The character that chooses the item while the menu is open. 0 if there is none.
    char16_t hotKey = 0;
    /// Text of the keyboard shortcut, displayed on the right. The menu does not react to this shortcut: other
    /// code must handle the key.
    WString shortcut{};
    WString toolTip{};
};

/// An item in a menu, with the objects that display it.
struct MenuItem {
    MenuItem(MenuEntry::Kind kind, int id);
    ~MenuItem();

    MenuEntry::Kind kind;
    int id;
    GuiPtr<LineObject> lines[2];
    GuiPtr<MenuButtonObject> button;
    GuiPtr<> icon;
    /// True if the item is displayed to the right of the previous one, in the same row.
    bool beside = false;

    int GetHeight() const;
    Rect GetPlacement() const;
    void MoveItemDown(int distance);
    void Enable(bool enabled);
};

/// A menu. It opens at a given position, below a title, or next to an item of another menu.
///
/// When the menu closes, the object that opened it receives MSG_SELECTED if the user has chosen an item,
/// otherwise MSG_NOTSELECTED. In MSG_SELECTED, p2 is the id of the chosen item. p1 contains this id in its
/// upper half. Its lower half is the id of the item in the outermost menu, e.g. of the item that opens the
/// submenu.
class MenuObject : public WindowObject {
public:
    // Creation options of this class, in addition to the common ones. With tag::Boxed(true), the menu has
    // no margins and no background. This is used for menus of pictures.
    static constexpr TagKey<MenuEntry> Item{137};
    /// The object that receives the messages of the menu if it was not opened by a button.
    static constexpr TagKey<GObject*> Target{10003};

    MenuObject();
    ~MenuObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    // --- Opening and closing: MenuObject.cpp ---

    /// Opens the menu and closes all others, except the menus from which this one was opened.
    void ShowMenu(double x, double y, double z = depth::Menus, MenuButtonObject* owner = nullptr,
                  int level = 0);
    void HideMenu();
    bool IsOpen() const { return open_; }
    /// Opens the menu and waits until the user has chosen an item. Returns the same two ids as p1 of
    /// MSG_SELECTED, or 0 if nothing was chosen.
    uint32_t DoMenu(int x, int y);
    /// If the menu is higher than the screen, scrolls until the item is visible.
    void ScrollToItem(const MenuButtonObject& item);
    int GetSubmenuLevel() const { return level_; }
    MenuObject* GetParentMenu() const { return parentMenu_.Get(); }
    MenuButtonObject* GetOwnerButton() const { return owner_.Get(); }
    void SetOwnerButton(MenuButtonObject* owner) { owner_ = owner; }

    /// Returns the innermost open menu, or null if no menu is open.
    static MenuObject* OpenMenu();
    /// Returns the menu title from which the open menus were opened, or null.
    static MenuButtonObject* FindOpenMenuTitle();
    static void CloseAll();

    // --- Items: MenuItems.cpp. If several items have the same id, the first one is used. ---

    bool AddItem(const MenuEntry& entry);
    /// Adds an item before the item with the id `beforeId`, or at the end if there is no such item.
    bool AddBeforeItem(int beforeId, const MenuEntry& entry);
    /// Adds an Image item to the right of another one.
    bool AddImageAfterItem(int afterId, const MenuEntry& entry);
    bool RemoveItem(int id);
    bool AttachSubMenu(int id, MenuObject* subMenu);
    void EnableItem(int id);
    void DisableItem(int id);
    bool SetTickItem(int id, bool ticked, Bank* bank, int row = 0, int column = 0);
    bool ToggleTickItem(int id, Bank* bank, int row = 0, int column = 0);
    bool IsItemTicked(int id) const;
    const std::vector<std::unique_ptr<MenuItem>>& GetItems() const { return items_; }

    /// Returns the button of the item with this id. Null for separators and unknown ids.
    MenuButtonObject* GetItemButton(int id) const;
    // These functions skip separators and disabled items. They return null if there is no further item.
    MenuButtonObject* FirstEnabledButton() const { return FindNextEnabledButton(nullptr, 1); }
    MenuButtonObject* LastEnabledButton() const { return FindNextEnabledButton(nullptr, -1); }
    MenuButtonObject* NextEnabledButton(const MenuButtonObject* button) const {
        return FindNextEnabledButton(button, 1);
    }
    MenuButtonObject* PrevEnabledButton(const MenuButtonObject* button) const {
        return FindNextEnabledButton(button, -1);
    }

private:
    using Items = std::vector<std::unique_ptr<MenuItem>>;

    /// True if the menu was opened neither by a title nor by another menu.
    bool IsPopUp() const { return !owner_ && !parentMenu_; }
    bool IsPlainMenu() const { return TestFlags(FLAG_BOXED); }
    Items::iterator FindItem(int id);
    MenuItem* FindCheckableItem(int id) const;
    std::unique_ptr<MenuItem> CreateMenuItem(const MenuEntry& entry, double x, double y);
    void CreateSeparatorLine(MenuItem& item, double y);
    void CreateItemText(MenuItem& item, const MenuEntry& entry, double y);
    void BuildImage(MenuItem& item, const MenuEntry& entry, double x, double y);
    void ShiftItemsForIcons();
    void UpdateMenuHeight();
    void FitMenuWidthToItems();
    double MenuItemWidth() const;
    MenuButtonObject* FindNextEnabledButton(const MenuButtonObject* button, int direction) const;

    Vector3 PositionWithinScreen(double x, double y) const;
    bool IsHigherThanScreen() const;
    double MenuTopForMouse() const;
    void CloseAfterOutsideClick(MessParam p2);
    void Selected(GObject* sender, MessParam p1, MessParam p2);
    void CloseWithoutSelection(MessParam p2);
    void Cancel(MessParam p2);
    void KeyDown(int key, bool isCharacter);

    Items items_;
    /// Removed items. They are not deleted immediately, because a removed item may still be handling a
    /// message.
    Items removed_;
    std::vector<MenuEntry> pending_;
    int leftMargin_ = 8;
    int nextY_ = 0;

    GuiRef<MenuButtonObject> owner_;
    GuiRef<MenuObject> parentMenu_;
    GuiRef<> target_;
    bool open_ = false;
    int level_ = 0;
    bool waiting_ = false; ///< true while DoMenu() waits
    uint32_t result_ = 0;
};

} // namespace ambrel
