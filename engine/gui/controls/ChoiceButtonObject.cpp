#include "engine/gui/controls/ChoiceButtonObject.h"

#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/MouseTracking.h"

#include <algorithm>

namespace ambrel {

namespace {

/// A choice without a submenu. `enabled` is false if the choice, or a menu that leads to it, is disabled.
struct Leaf {
    MenuButtonObject* button;
    bool enabled;
    int outermostId; ///< id of the item in the main menu that leads to this choice
};

void CollectLeaves(const MenuObject& menu, std::vector<Leaf>& leaves, bool enabled = true, int wayId = 0) {
    for (const auto& item : menu.GetItems()) {
        if (!item->button) continue;
        const bool reachable = enabled && item->button->GetState() != STATE_DISABLED;
        const int outermostId = wayId ? wayId : item->button->GetId();
        if (const MenuObject* subMenu = item->button->GetMenu())
            CollectLeaves(*subMenu, leaves, reachable, outermostId);
        else
            leaves.push_back({item->button.get(), reachable, outermostId});
    }
}

} // namespace

MenuObject& ChoiceButtonObject::AddMenu() {
    menus_.push_back(NewObject<MenuObject>(nullptr, {tag::Width(GetWidth()), tag::Height(0),
                                                     tag::Boxed(menus_.empty() && TestFlags(FLAG_BOXED))}));
    return *menus_.back();
}

/// Returns the menu that contains the choice, or the main menu if the choice does not exist.
MenuObject* ChoiceButtonObject::FindMenuOf(int id) const {
    const auto holds = [id](const auto& menu) {
        return std::ranges::find(menu->GetItems(), id, &MenuItem::id) != menu->GetItems().end();
    };
    const auto found = std::ranges::find_if(menus_, holds);
    if (found != menus_.end()) return found->get();
    return menus_.empty() ? nullptr : menus_.front().get();
}

MenuObject& ChoiceButtonObject::GetOrCreateSubmenu(int parentId) {
    if (menus_.empty()) AttachMenu(&AddMenu());
    if (parentId == 0) return *menus_.front();
    MenuObject& holder = *FindMenuOf(parentId);
    const MenuButtonObject* parent = holder.GetItemButton(parentId);
    if (!parent) return holder;
    if (!parent->GetMenu()) holder.AttachSubMenu(parentId, &AddMenu());
    return *parent->GetMenu();
}

bool ChoiceButtonObject::AddChoice(const MenuEntry& entry, const ChoicePlace& place, const WString& caption) {
    MenuObject& menu = GetOrCreateSubmenu(place.parentId);
    const bool added = place.nextTo <= 0                ? menu.AddItem(entry)
                       : entry.kind == MenuEntry::Image ? menu.AddImageAfterItem(place.nextTo, entry)
                                                        : menu.AddBeforeItem(place.nextTo, entry);
    if (!added) return false;
    if (!caption.IsEmpty()) captions_[entry.id] = caption;
    ++count_;
    return true;
}

WString ChoiceButtonObject::GetChoiceText(int id) const {
    const auto found = captions_.find(id);
    return found == captions_.end() ? WString() : found->second;
}

void ChoiceButtonObject::SetChoiceText(int id, const WString& text) {
    const MenuObject* menu = FindMenuOf(id);
    if (MenuButtonObject* item = menu ? menu->GetItemButton(id) : nullptr) item->SetButtonText(text);
}

void ChoiceButtonObject::EnableChoice(int id) {
    if (MenuObject* menu = FindMenuOf(id)) menu->EnableItem(id);
}

void ChoiceButtonObject::DisableChoice(int id) {
    if (MenuObject* menu = FindMenuOf(id)) menu->DisableItem(id);
}

void ChoiceButtonObject::ShowCaption(const MenuButtonObject& item) {
    const WString own = GetChoiceText(item.GetId());
    SetButtonText(own.IsEmpty() ? item.GetText() : own);
}

bool ChoiceButtonObject::SelectChoice(int id) {
    const MenuObject* menu = FindMenuOf(id);
    const MenuButtonObject* item = menu ? menu->GetItemButton(id) : nullptr;
    if (!item) return false;
    ShowCaption(*item);
    current_ = id;
    return true;
}

/// Selects the next or previous choice. Sends the same messages as if the user had chosen it in the menu.
void ChoiceButtonObject::Step(int direction, bool wrap) {
    if (menus_.empty()) return;
    std::vector<Leaf> leaves;
    CollectLeaves(*menus_.front(), leaves);
    const int count = static_cast<int>(leaves.size());
    int at = 0;
    while (at < count && leaves[at].button->GetId() != current_) ++at;
    if (at == count && direction > 0) at = -1;
    for (int i = 0; i < count; ++i) {
        at += direction;
        if (at < 0 || at >= count) {
            if (!wrap) return;
            at = at < 0 ? count - 1 : 0;
        }
        if (!leaves[at].enabled) continue;
        const int id = leaves[at].button->GetId();
        OnMess(leaves[at].button, MSG_SELECTED, (leaves[at].outermostId & 0xFFFF) | id << 16, id, 0);
        return;
    }
}

void ChoiceButtonObject::OnMess(GObject* sender, int message, MessParam p1, MessParam p2, MessParam p3) {
    const GuiRef<> self = this;
    MenuButtonObject::OnMess(sender, message, p1, p2, p3);
    if (!self) return;
    if (message == MSG_INTELLIWHEEL && !keepCaption_) Step(WheelDelta < 1 ? 1 : -1, true);
    if (message != MSG_SELECTED) return;
    const int id = static_cast<int>(p2);
    const MenuObject* menu = FindMenuOf(id);
    const MenuButtonObject* item = menu ? menu->GetItemButton(id) : nullptr;
    if (item && !keepCaption_) ShowCaption(*item);
    current_ = id;
}

} // namespace ambrel
