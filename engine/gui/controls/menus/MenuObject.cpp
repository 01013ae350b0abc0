#include "engine/gui/controls/menus/MenuObject.h"

#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/ImageObject.h"
#include "platform/desktop/Events.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

constexpr int EscapeKey = 27;
constexpr int ListenedMessages[] = {MSG_MBUTTON1DOWN, MSG_MBUTTON2DOWN, MSG_MOUSEMOVE};

GuiRef<MenuObject> innermost;

/// Returns the position of a new menu. This is `place`, unless the menu would cover the button that opens it.
/// In this case, the menu appears beside the button, because releasing the mouse button over the menu would
/// immediately choose an item.
Vector3 KeepOffOwner(const MenuObject& menu, const GObject& owner, Vector3 place) {
    const Rect covered(owner.ScreenX(), owner.ScreenY(), owner.GetWidth(), owner.GetHeight());
    if (!covered.Overlaps({place.x, place.y, menu.GetWidth(), menu.GetHeight()})) return place;
    const double right = covered.x + covered.width;
    const bool fitsRight = right + menu.GetWidth() <= vscreen.GetScreenWidth();
    place.x = fitsRight ? right : covered.x - menu.GetWidth();
    return place;
}

} // namespace

MenuObject::MenuObject() {
    SetPlacementLimits(Rect(COORD_UNSET, COORD_UNSET, 1, 1), Rect());
}

MenuObject::~MenuObject() {
    HideMenu();
    Uninitialise();
}

bool MenuObject::Create(GObject* parent, const TagList& tags) {
    pending_.clear();
    // Let the menu draw into a bitmap of its own, which is needed for transparency.
    TagList all{tag::AlwaysRedraw(false), tag::Z(depth::Menus)};
    all.Add(tags).Add({tag::Hidden(true), tag::DragBar(false), tag::Resizable(false), tag::TakesKeys(true)});
    PreparePressableControl(parent, all, style::Menu, ObjectType::Menu);
    ChangeFlags(!IsPlainMenu(), FLAG_PLAIN);
    FX& look = *FindFX(STATE_NORMAL);
    if (!IsPlainMenu()) look.SetBank(guiSettings.menuBank, 0, 0);
    AddWindowShadow(look);
    if (!WindowObject::FinishCreation()) return false;
    if (IsPlainMenu()) {
        look.SetFrameType(FRM_BACKGROUND);
        leftMargin_ = 0;
    } else {
        nextY_ = 7;
    }
    for (const MenuEntry& entry : std::exchange(pending_, {})) AddItem(entry);
    return true;
}

void MenuObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    switch (item.id) {
    case Item.id: pending_.push_back(Item.Of(item)); break;
    case Target.id: target_ = Target.Of(item); break;
    default: break;
    }
}

MenuObject* MenuObject::OpenMenu() {
    return innermost.Get();
}

MenuButtonObject* MenuObject::FindOpenMenuTitle() {
    MenuObject* menu = innermost.Get();
    while (menu && menu->GetParentMenu()) menu = menu->GetParentMenu();
    return menu ? menu->GetOwnerButton() : nullptr;
}

void MenuObject::CloseAll() {
    while (MenuObject* menu = innermost.Get()) {
        menu->CloseWithoutSelection(0);
        if (innermost == menu) menu->HideMenu();
    }
}

Vector3 MenuObject::PositionWithinScreen(double x, double y) const {
    const GObject* parent = GetParent();
    if (!parent) return {x, y, 0};
    const auto keep = [](double position, double extent, double room) {
        if (RoundCoordinate(position + extent - room) > 0) position = room - extent;
        // If the menu is too large, keep its beginning visible.
        return RoundCoordinate(-position) > 0 ? 0 : position;
    };
    x = keep(x, GetWidth(), parent->GetWidth());
    y = IsHigherThanScreen() ? MenuTopForMouse() : keep(y, GetHeight(), parent->GetHeight());
    return {x, y, 0};
}

bool MenuObject::IsHigherThanScreen() const {
    return GetParent() && GetHeight() > GetParent()->GetHeight();
}

/// Calculates the position of a menu that is higher than the screen. If the mouse is at the top, the first
/// items are visible; if it is at the bottom, the last ones.
double MenuObject::MenuTopForMouse() const {
    // If the mouse is this near to the upper or lower edge of the screen, the first or last item of the menu
    // is visible.
    constexpr double Edge = 10;
    const double room = GetParent()->GetHeight();
    const double way = std::clamp((mouse.y - Edge) / (room - 2 * Edge), 0.0, 1.0);
    return std::round((room - GetHeight()) * way);
}

void MenuObject::ScrollToItem(const MenuButtonObject& item) {
    if (!IsHigherThanScreen()) return;
    const double last = GetParent()->GetHeight() - item.GetY() - item.GetHeight();
    SetPosition(COORD_UNSET, std::clamp(GetY(), -item.GetY(), std::max(last, -item.GetY())));
}

void MenuObject::ShowMenu(double x, double y, double z, MenuButtonObject* owner, int level) {
    MenuObject* parentMenu = GetParentMenu();
    while (MenuObject* menu = innermost.Get()) {
        if (menu == parentMenu || menu == this) break;
        menu->HideMenu();
    }
    removed_.clear();
    FitMenuWidthToItems();
    Vector3 place = PositionWithinScreen(x, y);
    constexpr double overlap = 10, mostCovered = 40;
    if (parentMenu && parentMenu->GetX() + parentMenu->GetWidth() - mostCovered > place.x)
        place.x = parentMenu->GetX() - GetWidth() + overlap;
    if (owner && !parentMenu) place = KeepOffOwner(*this, *owner, place);

    FindFX(STATE_NORMAL)->SetAlpha(guiSettings.menuAlpha);
    SetPosition(place.x, place.y, z);
    Show();
    for (const auto& item : items_) {
        if (item->button && item->button->GetState() != STATE_DISABLED) item->button->SetState(STATE_NORMAL);
    }
    owner_ = owner;
    // Connect the menu with the object that opens it. If this object is in a modal window, the menu then
    // receives mouse input, too.
    SetHost(owner ? owner : target_.Get());
    level_ = level;
    innermost = this;
    if (!std::exchange(open_, true)) {
        for (const int message : ListenedMessages) AddMessageListener(this, message);
        // Let only the pop-up menu receive mouse input. A click outside then closes the menu and has no other
        // effect.
        if (IsPopUp()) RegisterGObject(this);
    }
    if (IsPopUp()) SetKeyboardFocus(this);
}

void MenuObject::HideMenu() {
    Hide();
    if (!std::exchange(open_, false)) return;
    for (const auto& item : items_) {
        if (MenuObject* subMenu = item->button ? item->button->GetMenu() : nullptr) subMenu->HideMenu();
    }
    MenuObject* outer = GetParentMenu();
    while (outer && !outer->IsVisible()) outer = outer->GetParentMenu();
    innermost = outer;
    if (MenuButtonObject* owner = GetOwnerButton())
        MenuButtonObject::SetCurrentButton(owner);
    else
        MenuButtonObject::ClearCurrentButton();
    for (const int message : ListenedMessages) RemoveMessageListener(this, message);
    if (!GetParentMenu()) RemoveKeyboardFocus(this);
    if (IsPopUp()) UnregisterGObject(this);
}

uint32_t MenuObject::DoMenu(int x, int y) {
    const GuiRef<> self = this;
    const ModalLoop loop;
    waiting_ = true;
    result_ = 0;
    ShowMenu(x, y);
    while (self && waiting_ && open_ && ProgramRunning) MainLoopPass();
    if (!self) return 0;
    waiting_ = false;
    HideMenu();
    return std::exchange(result_, 0);
}

void MenuObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam) {
    switch (message) {
    case MSG_MBUTTON1DOWN:
    case MSG_MBUTTON2DOWN: CloseAfterOutsideClick(p2); break;
    case MSG_MOUSEMOVE:
        if (open_ && IsHigherThanScreen()) SetPosition(COORD_UNSET, MenuTopForMouse());
        break;
    case MSG_KEYDOWN:
    case MSG_CHARKEYDOWN:
        SetHandled(true);
        KeyDown(static_cast<int>(p1), message == MSG_CHARKEYDOWN);
        break;
    case MSG_KEYUP:
    case MSG_CHARKEYUP:
        SetHandled(true);
        if (p1 == EscapeKey) Cancel(0);
        break;
    case MSG_SELECTED: Selected(sender, p1, p2); break;
    case MSG_NOTSELECTED: CloseWithoutSelection(p2); break;
    default: break;
    }
}

void MenuObject::CloseAfterOutsideClick(MessParam p2) {
    if (!open_) return;
    if (owner_ && owner_->IsMouseOver()) return;
    for (const MenuObject* menu = innermost.Get(); menu; menu = menu->GetParentMenu()) {
        if (menu->IsMouseOver()) return;
    }
    Cancel(p2);
    HideMenu();
    MenuButtonObject::ClearCurrentButton();
}

/// Called when the user closes the menu without choosing an item. If DoMenu() is waiting for a choice, it
/// returns. Otherwise, the message MSG_NOTSELECTED is posted.
void MenuObject::Cancel(MessParam p2) {
    if (!std::exchange(waiting_, false)) PostGUIMessage(this, this, MSG_NOTSELECTED, 0, p2);
}

void MenuObject::KeyDown(int key, bool isCharacter) {
    if (isCharacter) return MenuButtonObject::ChooseByCharacter(*this, static_cast<char16_t>(key));
    MenuButtonObject* button = key == platform::key::Up     ? LastEnabledButton()
                               : key == platform::key::Down ? FirstEnabledButton()
                                                            : nullptr;
    if (button) MenuButtonObject::SetCurrentButton(button);
}

void MenuObject::Selected(GObject* sender, MessParam p1, MessParam p2) {
    if (!sender) return;
    const GuiRef<MenuButtonObject> title = FindOpenMenuTitle() ? FindOpenMenuTitle() : GetOwnerButton();
    if (open_) HideMenu();
    if (title) title->SetState(STATE_NORMAL);
    const uint32_t code = (sender->GetId() & 0xFFFF) | static_cast<uint32_t>(p1) << 16;
    MenuObject* parentMenu = GetParentMenu();
    MenuObject* waiting = waiting_ ? this : parentMenu && parentMenu->waiting_ ? parentMenu : nullptr;
    if (waiting) {
        waiting->waiting_ = false;
        waiting->result_ = code;
        return;
    }
    GObject* receiver = owner_ ? static_cast<GObject*>(owner_.Get()) : target_ ? target_.Get() : GetParent();
    SendGUIMessage(receiver, sender, MSG_SELECTED, code, p2);
}

void MenuObject::CloseWithoutSelection(MessParam p2) {
    if (open_) HideMenu();
    if (std::exchange(waiting_, false)) return;
    GObject* receiver = owner_        ? static_cast<GObject*>(owner_.Get())
                        : parentMenu_ ? parentMenu_.Get()
                        : target_     ? target_.Get()
                                      : GetParent();
    SendGUIMessage(receiver, this, MSG_NOTSELECTED, 0, p2);
}

} // namespace ambrel
