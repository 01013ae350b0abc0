#pragma once

#include "engine/gui/base/Depths.h"
#include "engine/gui/controls/MenuButtonObject.h"
#include "engine/gui/controls/WindowObject.h"

#include <memory>
#include <vector>

namespace ambrel {

class Bitmap;
class LineObject;

/// The picture left of a menu item's text. The texts of a menu stand below each other, so that one picture
/// moves all of them.
struct MenuIcon {
    Bank* bank = nullptr;
    int row = 0;
    int column = 0;
    std::shared_ptr<Bitmap> bitmap;

    MenuIcon() = default;
    MenuIcon(Bank* bank, int row, int column) : bank(bank), row(row), column(column) {}
    MenuIcon(Bank* bank, const PictureCell& cell) : MenuIcon(bank, cell.row, cell.column) {}
    MenuIcon(std::shared_ptr<Bitmap> bitmap) : bitmap(std::move(bitmap)) {}
    /// Only the room for one.
    static MenuIcon EmptySpace(Bank* bank) { return {bank, -1, 0}; }

    bool NeedsIconSpace() const { return bank || bitmap; }
    bool HasPicture() const { return bitmap || (bank && row >= 0); }
};

/// What a new item of a menu says and does.
struct MenuEntry {
    /// An Image item is a picture of three bank cells, one below the other, for its three states.
    enum Kind { Separator, Text, Image };

    Kind kind = Text;
    int id = 0;
    WString text{};
    MenuIcon icon{};
    /// The character that chooses the item while the menu is open; 0 for none.
    char16_t hotKey = 0;
    /// Shown at the right; the keys themselves belong to the program.
    WString shortcut{};
    WString toolTip{};
};

/// One item in a menu, and the objects that show it.
struct MenuItem {
    MenuItem(MenuEntry::Kind kind, int id);
    ~MenuItem();

    MenuEntry::Kind kind;
    int id;
    GuiPtr<LineObject> lines[2];
    GuiPtr<MenuButtonObject> button;
    GuiPtr<> icon;
    /// Stands beside the item before it and takes no height of its own.
    bool beside = false;

    int GetHeight() const;
    Rect GetPlacement() const;
    void MoveDown(int distance);
    void Enable(bool enabled);
};

/// A list of items that opens at a point, below a title or beside an item of another menu.
///
/// Whoever opened it hears MSG_SELECTED with the chosen id in p2, or MSG_NOTSELECTED. In p1 the low half is
/// the id of the item in the outermost menu, the high half the chosen id.
class MenuObject : public WindowObject {
public:
    // Creation options of this class, besides the common ones. tag::Boxed(true) makes a menu without margins
    // and ground, for pictures.
    static constexpr TagKey<MenuEntry> Item{137};
    /// Hears the answers of a menu that no button opens.
    static constexpr TagKey<GObject*> Target{10003};

    MenuObject();
    ~MenuObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) override;

    // --- Opening and closing: MenuObject.cpp ---

    /// Closes every other menu, except those that this one hangs from.
    void ShowMenu(double x, double y, double z = depth::Menus, MenuButtonObject* owner = nullptr,
                  int level = 0);
    void HideMenu();
    bool IsOpen() const { return open_; }
    /// Shows the menu and waits. Answers the chosen code as in p1 of MSG_SELECTED, or 0.
    uint32_t DoMenu(int x, int y);
    /// Moves a menu that is higher than the screen until the item can be seen.
    void ScrollToItem(const MenuButtonObject& item);
    int GetLevel() const { return level_; }
    MenuObject* GetParentMenu() const { return parentMenu_.Get(); }
    MenuButtonObject* GetOwner() const { return owner_.Get(); }
    void SetOwner(MenuButtonObject* owner) { owner_ = owner; }

    /// The innermost open menu, or null.
    static MenuObject* OpenMenu();
    /// The title from which the open menus hang, or null.
    static MenuButtonObject* FindOpenMenuTitle();
    static void CloseAll();

    // --- Items: MenuItems.cpp. Ids need not be unique; the first one counts. ---

    bool AddItem(const MenuEntry& entry);
    /// At the bottom when no item has the id.
    bool AddBeforeItem(int beforeId, const MenuEntry& entry);
    /// Puts an Image item to the right of another.
    bool AddImageAfterItem(int afterId, const MenuEntry& entry);
    bool RemoveItem(int id);
    bool AttachSubMenu(int id, MenuObject* subMenu);
    void EnableItem(int id);
    void DisableItem(int id);
    bool SetTickItem(int id, bool ticked, Bank* bank, int row = 0, int column = 0);
    bool ToggleTickItem(int id, Bank* bank, int row = 0, int column = 0);
    bool IsItemTicked(int id) const;
    const std::vector<std::unique_ptr<MenuItem>>& GetItems() const { return items_; }

    /// Null for separators and unknown ids.
    MenuButtonObject* GetItemButton(int id) const;
    // The items that can be chosen, in their order; null after the last.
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

    /// True if neither a title nor another menu has opened it.
    bool IsPopUp() const { return !owner_ && !parentMenu_; }
    bool IsPlainMenu() const { return TestFlags(FLAG_BOXED); }
    Items::iterator FindItem(int id);
    MenuItem* FindCheckableItem(int id) const;
    std::unique_ptr<MenuItem> BuildItem(const MenuEntry& entry, double x, double y);
    void BuildSeparator(MenuItem& item, double y);
    void BuildText(MenuItem& item, const MenuEntry& entry, double y);
    void BuildImage(MenuItem& item, const MenuEntry& entry, double x, double y);
    void ShiftItemsForIcons();
    void UpdateMenuHeight();
    void FitWidth();
    double ItemWidth() const;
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
    /// Taken out, but perhaps still in the middle of a message.
    Items removed_;
    std::vector<MenuEntry> pending_;
    int leftMargin_ = 8;
    int nextY_ = 0;

    GuiRef<MenuButtonObject> owner_;
    GuiRef<MenuObject> parentMenu_;
    GuiRef<> target_;
    bool open_ = false;
    int level_ = 0;
    bool waiting_ = false; ///< DoMenu runs
    uint32_t result_ = 0;
};

} // namespace ambrel
