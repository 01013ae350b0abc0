#include "engine/gui/controls/menus/MenuButtonObject.h"

#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/menus/MenuObject.h"
#include "engine/gui/graphic/ArrowObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "platform/desktop/Events.h"

namespace ambrel {

namespace {

GuiRef<MenuButtonObject> current;

} // namespace

MenuButtonObject::MenuButtonObject() {
    SetFlags(FLAG_TAKESKEYS);
}

MenuButtonObject::~MenuButtonObject() {
    if (next_ && next_->previous_ == this) next_->previous_ = nullptr;
    if (previous_ && previous_->next_ == this) previous_->next_ = nullptr;
    Uninitialise();
}

MenuObject* MenuButtonObject::GetMenu() const {
    return static_cast<MenuObject*>(menu_.Get());
}

MenuObject* MenuButtonObject::GetContainingMenu() const {
    return static_cast<MenuObject*>(containingMenu_.Get());
}

void MenuButtonObject::SetContainingMenu(MenuObject* menu) {
    containingMenu_ = menu;
}

void MenuButtonObject::AttachMenu(MenuObject* menu, GObject* anchor) {
    menu_ = menu;
    menu->SetOwnerButton(this);
    anchor_ = anchor;
    if (arrow_ || !containingMenu_) return;
    const double size = GetHeight() - 4;
    arrow_ = NewObject<ArrowObject>(this, {tag::X(-2), tag::Y(2), tag::Width(size), tag::Height(size),
                                           tag::Align(align::X(Edge::Far, Edge::Far), this),
                                           ArrowObject::PointsTo(ArrowObject::Right), tag::Dead(true)});
}

void MenuButtonObject::LinkNext(MenuButtonObject* next) {
    if (next_) next_->previous_ = nullptr;
    next_ = next;
    if (next) next->previous_ = this;
}

void MenuButtonObject::SetShortcutText(const WString& text) {
    shortcut_.reset();
    if (text.IsEmpty()) return;
    // Vertical offset of the shortcut text. It has a smaller font than the caption, but must have the same
    // baseline.
    constexpr int onCaptionLine = 3;
    shortcut_ = NewObject<TextObject>(
        this, {tag::X(0), tag::Y(onCaptionLine), tag::Align(align::X(Edge::Far, Edge::Far), this),
               tag::Font(guiSettings.fontName, guiSettings.smallFontSize), tag::Text(text + u" "),
               tag::ForeColour(255, 255, 255), tag::UseSourceKey(true), tag::Dead(true)});
}

double MenuButtonObject::GetShortcutWidth() const {
    return shortcut_ ? shortcut_->GetWidth() : 0;
}

std::vector<GObject*> MenuButtonObject::GetControlParts() const {
    return {arrow_.get(), shortcut_.get()};
}

// --- The current button: highlighted, with the keyboard focus ---

MenuButtonObject* MenuButtonObject::CurrentButton() {
    return current.Get();
}

void MenuButtonObject::SetCurrentButton(MenuButtonObject* button, bool force) {
    if (!button || (current == button && !force)) return;
    if (current && !(current == button)) {
        RemoveKeyboardFocus(current.Get());
        current->SetState(STATE_NORMAL);
    }
    SetKeyboardFocus(button);
    current = button;
    button->SetState(STATE_HIGHLIGHTED);
    if (MenuObject* menu = button->GetContainingMenu()) menu->ScrollToItem(*button);
    if (MenuButtonObject* title = MenuObject::FindOpenMenuTitle()) title->SetState(STATE_HIGHLIGHTED);
    // If the button is in a submenu, all menu items that lead to it stay highlighted.
    for (const MenuObject* menu = button->GetContainingMenu(); menu; menu = menu->GetParentMenu())
        if (MenuButtonObject* opener = menu->GetOwnerButton()) opener->SetState(STATE_HIGHLIGHTED);
}

void MenuButtonObject::ClearCurrentButton() {
    if (!current) return;
    if (MenuButtonObject* title = MenuObject::FindOpenMenuTitle()) title->SetState(STATE_NORMAL);
    RemoveKeyboardFocus(current.Get());
    current->SetState(STATE_NORMAL);
    current = nullptr;
}

// --- Opening menus ---

/// Opens the menu of this button. If the button is an item of another menu, its menu appears to the right of
/// it. Otherwise, it appears below `anchor`, or below the button if `anchor` is null.
void MenuButtonObject::OpenMenu(double z, int level, GObject* anchor) {
    const GObject& place = anchor ? *anchor : *this;
    const Vector3 corner =
        containingMenu_ ? LocalToGlobal(GetWidth(), 0) : place.LocalToGlobal(0, place.GetHeight());
    GetMenu()->ShowMenu(corner.x, corner.y, z, this, level);
}

void MenuButtonObject::OpenMenuAndSelectFirst() {
    const MenuObject* containing = GetContainingMenu();
    OpenMenu(depth::TitleMenus, containing ? containing->GetSubmenuLevel() + 1 : 0);
    SetCurrentButton(GetMenu()->FirstEnabledButton());
}

void MenuButtonObject::MouseEnter() {
    MenuObject* menu = GetMenu();
    MenuObject* containing = GetContainingMenu();
    if (MenuObject::OpenMenu()) SetCurrentButton(this);
    if (menu && menu->IsVisible()) return;
    if (containing && menu) {
        OpenMenu(containing->GetZ() + 1, containing->GetSubmenuLevel() + 1);
        SetCurrentButton(this);
    } else if (containing && containing != MenuObject::OpenMenu()) {
        for (MenuObject* open = MenuObject::OpenMenu(); open && open != containing && open != menu;
             open = MenuObject::OpenMenu()) {
            open->HideMenu();
        }
        SetCurrentButton(this);
    } else if (!containing && menu) {
        const MenuButtonObject* root = MenuObject::FindOpenMenuTitle();
        const MenuButtonObject* title = root;
        while (title && title != this) {
            title = title->next_.Get();
            if (title == root) title = nullptr;
        }
        if (title) {
            OpenMenu(depth::NextTitleMenus, 0);
            SetCurrentButton(this);
        }
    }
    SetState(STATE_HIGHLIGHTED);
}

// --- Handling messages ---

void MenuButtonObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    ButtonObject::OnMess(sender, message, p1, p2, p3);
    MenuObject* containing = GetContainingMenu();
    switch (message) {
    case MSG_MOUSEENTER: MouseEnter(); break;
    case MSG_MBUTTON1DOWN: LeftButtonPressed(); break;
    case MSG_MBUTTON2DOWN: RightButtonPressed(); break;
    case MSG_MBUTTON1UP: LeftButtonReleased(); break;
    case MSG_KEYDOWN:
        SetHandled(true);
        KeyDown(static_cast<int>(p1));
        break;
    case MSG_KEYUP:
        SetHandled(true);
        KeyUp(static_cast<int>(p1));
        break;
    case MSG_CHARKEYDOWN:
        SetHandled(true);
        // If the menu of this button is open, the letter selects one of its items. Otherwise, it selects an
        // item of the menu that contains this button.
        if (const MenuObject* menu = menu_ && menu_->IsVisible() ? GetMenu() : containing)
            ChooseByCharacter(*menu, static_cast<char16_t>(p1));
        break;
    case MSG_CHARKEYUP: SetHandled(true); break;
    case MSG_CLEARFOCUSDOWN:
        // Give up the keyboard focus only if no menu is open. Otherwise, this happens when the menu closes.
        if (current == this && !MenuObject::OpenMenu()) ClearCurrentButton();
        break;
    case MSG_SELECTED:
        if (containing) containing->HideMenu();
        RemoveKeyboardFocus(this);
        // The user has chosen an item, and the menu is closed. So remove the highlighting of this button.
        if (current == this) ClearCurrentButton();
        SendGUIMessage(GetParent(), this, MSG_SELECTED, p1, p2, p3);
        break;
    case MSG_NOTSELECTED:
        if (containing)
            containing->HideMenu();
        else if (current == this)
            // No menu is open any more. So remove the highlighting and the keyboard focus of this title.
            ClearCurrentButton();
        break;
    case MSG_HOTKEY:
        if (p2 == 0) HotKey();
        break;
    default: break;
    }
}

void MenuButtonObject::LeftButtonPressed() {
    MenuObject* menu = GetMenu();
    if (menu && !containingMenu_) {
        if (MenuObject::OpenMenu() == menu) {
            menu->HideMenu();
            ClearCurrentButton();
        } else if (!menu->IsVisible() && !reportsOnly_) {
            OpenMenu(depth::TitleMenus, 0, anchor_.Get());
            SetCurrentButton(this);
        }
    }
    SetState(STATE_SELECTED);
}

void MenuButtonObject::RightButtonPressed() {
    MenuObject* menu = GetMenu();
    if (!menu || containingMenu_) return;
    if (MenuObject::OpenMenu() == menu) {
        menu->HideMenu();
        ClearCurrentButton();
    } else if (!menu->IsVisible()) {
        OpenMenu(depth::TitleMenus, 0, anchor_.Get());
        SetCurrentButton(this);
    }
}

void MenuButtonObject::LeftButtonReleased() {
    // The mouse button may have been pressed on this item and released on another one. So check where the
    // mouse is now.
    const Vector3 at = GetParent() ? GetParent()->GlobalToLocal(mouse.x, mouse.y) : Vector3{};
    if (IsMouseOver() || ContainsPoint(at.x, at.y)) ActivateMenuItem();
}

void MenuButtonObject::ActivateMenuItem() {
    const GuiRef<> self = this;
    if (reportsOnly_) {
        RemoveKeyboardFocus(this);
        SendGUIMessage(GetParent(), this, MSG_MBUTTON1UP, GetId(), GetId());
        return;
    }
    if (containingMenu_ && !menu_) {
        const GuiRef<MenuButtonObject> title = MenuObject::FindOpenMenuTitle();
        RemoveKeyboardFocus(this);
        containingMenu_->SendMess(this, MSG_SELECTED, GetId(), GetId());
        if (title) title->SetState(STATE_NORMAL);
    }
    if (self) SetState(STATE_HIGHLIGHTED);
}

void MenuButtonObject::HotKey() {
    SetCurrentButton(this);
    if (menu_)
        OpenMenuAndSelectFirst();
    else
        ActivateMenuItem();
}

void MenuButtonObject::ChooseByCharacter(const MenuObject& menu, char16_t character) {
    // Ignore Enter and Escape, which are also sent as characters. KeyDown() and KeyUp() handle them.
    if (character < u' ') return;
    for (MenuButtonObject* item = menu.FirstEnabledButton(); item; item = menu.NextEnabledButton(item)) {
        if (item->hotKey_ != character) continue;
        SetCurrentButton(item);
        item->menu_ ? item->OpenMenuAndSelectFirst() : item->ActivateMenuItem();
        return;
    }
    SetCurrentButton(menu.FirstEnabledButton());
}

void MenuButtonObject::KeyDown(int key) {
    switch (key) {
    case platform::key::Enter: LeftButtonPressed(); break;
    case platform::key::Left:
    case platform::key::Right: SelectNeighbourMenu(key == platform::key::Right); break;
    case platform::key::Up:
    case platform::key::Down: SelectNeighbourItem(key == platform::key::Down); break;
    default: break;
    }
}

void MenuButtonObject::KeyUp(int key) {
    if (key == platform::key::Escape) Escape();
    if (key == platform::key::Enter) menu_&& containingMenu_ ? OpenMenuAndSelectFirst() : ActivateMenuItem();
}

void MenuButtonObject::Escape() {
    MenuObject* open = MenuObject::OpenMenu();
    if (!open) {
        ClearCurrentButton();
    } else if (open->GetParentMenu()) {
        open->HideMenu();
    } else {
        RemoveKeyboardFocus(this);
        // Close the menu that contains this button. If the button is a title, close its open menu instead.
        (containingMenu_ ? containingMenu_.Get() : open)->SendMess(this, MSG_NOTSELECTED);
    }
}

void MenuButtonObject::SelectNeighbourMenu(bool right) {
    MenuObject* containing = GetContainingMenu();
    MenuObject* menu = GetMenu();
    if (containing && menu && right) {
        if (!menu->IsVisible()) OpenMenu(containing->GetZ() + 1, containing->GetSubmenuLevel() + 1);
        if (MenuButtonObject* first = menu->FirstEnabledButton()) {
            SetCurrentButton(first);
            first->OnMess(this, MSG_MOUSEENTER, 0, 0, 0);
        }
        return;
    }
    if (containing && containing->GetParentMenu() && !right) {
        SetCurrentButton(containing->GetOwnerButton());
        containing->HideMenu();
        return;
    }
    const MenuButtonObject* root = MenuObject::FindOpenMenuTitle();
    const MenuButtonObject& title = root ? *root : *this;
    MenuButtonObject* neighbour = right ? title.next_.Get() : title.previous_.Get();
    if (!neighbour) return;
    if (neighbour->menu_) {
        neighbour->OpenMenu(depth::NextTitleMenus, 0);
        SetCurrentButton(neighbour->GetMenu()->FirstEnabledButton());
    } else {
        neighbour->OnMess(this, MSG_MOUSEENTER, 0, 0, 0);
    }
}

void MenuButtonObject::SelectNeighbourItem(bool down) {
    MenuObject* containing = GetContainingMenu();
    if (!containing) {
        MenuObject* menu = GetMenu();
        if (!menu) return;
        if (!menu->IsVisible()) OpenMenu(depth::NextTitleMenus, 0);
        SetCurrentButton(menu->FirstEnabledButton());
        return;
    }
    OnMess(this, MSG_MOUSEEXIT, 0, 0, 0);
    MenuButtonObject* next = down ? containing->NextEnabledButton(this) : containing->PrevEnabledButton(this);
    if (!next) next = down ? containing->FirstEnabledButton() : containing->LastEnabledButton();
    if (next) next->OnMess(this, MSG_MOUSEENTER, 0, 0, 0);
}

} // namespace ambrel
