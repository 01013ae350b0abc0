#include "engine/gui/controls/menus/MenuObject.h"

#include "engine/display/Bank.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/controls/BoxObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/ImageObject.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// Left margin of all items in a menu if at least one item has a picture.
constexpr int IconMargin = 27;
constexpr int IconX = 7;
constexpr int IconSize = 15;
constexpr int EndMargin = 7;
constexpr int ItemHeight = 17;
constexpr int SeparatorHeight = 8;

/// A menu item with a text. Also reacts to clicks on the picture to the left of the text.
class TextItem : public MenuButtonObject {
public:
    bool ContainsPoint(double x, double y) const override {
        const bool isOnPicture = x >= IconX && x < GetX();
        return MenuButtonObject::ContainsPoint(isOnPicture ? GetX() : x, y);
    }
};

GuiPtr<ImageObject> MakeIcon(MenuObject& menu, const MenuIcon& icon, double itemY, int id) {
    TagList tags{tag::X(IconX),
                 tag::Y(itemY + 1),
                 tag::Width(IconSize),
                 tag::Height(IconSize),
                 tag::Id(id),
                 tag::UseSourceKey(true),
                 tag::SourceKey(TransparentControlColour),
                 tag::AlwaysRedraw(true),
                 tag::Dead(true)};
    if (icon.bitmap)
        tags.Add(ImageObject::Picture(icon.bitmap));
    else
        tags.Add(ImageObject::Source(icon.bank, icon.row, icon.column));
    return NewObject<ImageObject>(&menu, tags);
}

} // namespace

// --- Functions of a single menu item ---

MenuItem::MenuItem(MenuEntry::Kind kind, int id) : kind(kind), id(id) {}
MenuItem::~MenuItem() = default;

Rect MenuItem::GetPlacement() const {
    if (button) return button->GetPlacement();
    const Rect& line = lines[0]->GetPlacement();
    return {line.x, line.y - 3, line.width, SeparatorHeight};
}

int MenuItem::GetHeight() const {
    return beside ? 0 : static_cast<int>(GetPlacement().height);
}

void MenuItem::MoveItemDown(int distance) {
    for (GObject* object : {static_cast<GObject*>(lines[0].get()), static_cast<GObject*>(lines[1].get()),
                            static_cast<GObject*>(button.get()), static_cast<GObject*>(icon.get())}) {
        if (object) object->SetPosition(COORD_UNSET, object->GetY() + distance);
    }
}

void MenuItem::Enable(bool enabled) {
    constexpr int faded = 128;
    if (button) button->SetEnabled(enabled);
    if (icon) icon->FindFX(STATE_NORMAL)->SetAlpha(enabled ? 0 : faded);
}

// --- Creating items and adjusting the size of the menu ---

std::unique_ptr<MenuItem> MenuObject::CreateMenuItem(const MenuEntry& entry, double x, double y) {
    if (entry.kind == MenuEntry::Image && !entry.icon.bank) return nullptr;
    auto item = std::make_unique<MenuItem>(entry.kind, entry.id);
    switch (entry.kind) {
    case MenuEntry::Separator: CreateSeparatorLine(*item, y); return item;
    case MenuEntry::Text: CreateItemText(*item, entry, y); break;
    case MenuEntry::Image: BuildImage(*item, entry, x, y); break;
    }
    if (!item->button) return nullptr;
    item->button->SetToolTip(entry.toolTip);
    item->button->SetContainingMenu(this);
    item->button->SetHotKeyCharacter(entry.hotKey);
    item->button->SetShortcutText(entry.shortcut);
    return item;
}

void MenuObject::CreateSeparatorLine(MenuItem& item, double y) {
    const FX& look = *FindFX(STATE_NORMAL);
    for (int i = 0; i < 2; ++i) {
        item.lines[i] = NewObject<LineObject>(
            this,
            {tag::X(10), tag::Y(y + 3 + i), tag::Width(-20), tag::Height(1), tag::Align(align::Width, this),
             tag::ForeColour(i == 0 ? look.GetFrameColour2() : look.GetFrameColour4())});
    }
}

void MenuObject::CreateItemText(MenuItem& item, const MenuEntry& entry, double y) {
    if (entry.icon.NeedsIconSpace()) {
        ShiftItemsForIcons();
        if (entry.icon.HasPicture()) item.icon = MakeIcon(*this, entry.icon, y, entry.id);
    }
    item.button = NewObject<TextItem>(
        this, {tag::X(leftMargin_), tag::Y(y), tag::Width(MenuItemWidth()), tag::Height(ItemHeight),
               tag::Align(align::Width, this), tag::Text(CaptionStyle + entry.text),
               tag::Font(guiSettings.fontName, guiSettings.fontSize), tag::Faceless(true), tag::Boxed(true),
               tag::Id(entry.id), tag::OfHighlighted.Look(FindFX(STATE_HIGHLIGHTED)),
               tag::OfSelected.Look(FindFX(STATE_SELECTED)), tag::TextPlacement(TEXT_LEFT)});
}

void MenuObject::BuildImage(MenuItem& item, const MenuEntry& entry, double x, double y) {
    const auto& [bank, row, column, bitmap] = entry.icon;
    item.button = NewObject<MenuButtonObject>(
        this, {tag::X(x), tag::Y(y), tag::Width(bank->GetItemWidth(row, column)),
               tag::Height(bank->GetItemHeight(row, column)), tag::OfNormal.Image(bank, row, column),
               tag::OfHighlighted.Image(bank, row + 1, column), tag::OfSelected.Image(bank, row + 2, column),
               tag::Id(entry.id)});
}

double MenuObject::MenuItemWidth() const {
    return IsPlainMenu() ? 0 : leftMargin_ == IconMargin ? -32 : -14;
}

/// Moves all items of the menu to the right to make room for pictures.
void MenuObject::ShiftItemsForIcons() {
    if (IsPlainMenu() || leftMargin_ == IconMargin) return;
    const int way = IconMargin - std::exchange(leftMargin_, IconMargin);
    for (const auto& item : items_) {
        if (item->kind == MenuEntry::Image)
            item->button->SetPosition(item->button->GetX() + way, COORD_UNSET);
        if (item->kind != MenuEntry::Text) continue;
        item->button->SetAlignment(leftMargin_, item->button->GetY(), MenuItemWidth(), ItemHeight,
                                   {{align::Width, this}});
    }
}

void MenuObject::UpdateMenuHeight() {
    Rect size;
    size.height = nextY_ + (IsPlainMenu() ? 0 : EndMargin);
    Resize(size);
}

void MenuObject::FitMenuWidthToItems() {
    double textWidth = 0, shortcutWidth = 0;
    for (const auto& item : items_) {
        if (item->kind == MenuEntry::Text) {
            textWidth = std::max(textWidth, item->button->FindFX(STATE_NORMAL)->GetTextWidth());
            shortcutWidth = std::max(shortcutWidth, item->button->GetShortcutWidth());
        } else if (item->kind == MenuEntry::Image) {
            const Rect place = item->GetPlacement();
            textWidth =
                std::max(textWidth, IsPlainMenu() ? place.width : place.x + place.width - (leftMargin_ + 18));
        }
    }
    constexpr double arrowRoom = 18, shortcutGap = 10;
    Rect size;
    size.width = textWidth;
    if (!IsPlainMenu())
        size.width += leftMargin_ + 16 + (shortcutWidth > 0 ? shortcutWidth + shortcutGap : arrowRoom);
    Resize(size);
}

// --- Adding and removing items ---

bool MenuObject::AddItem(const MenuEntry& entry) {
    auto item = CreateMenuItem(entry, leftMargin_, nextY_);
    if (!item) return false;
    nextY_ += item->GetHeight();
    items_.push_back(std::move(item));
    UpdateMenuHeight();
    return true;
}

bool MenuObject::AddBeforeItem(int beforeId, const MenuEntry& entry) {
    const auto before = FindItem(beforeId);
    if (before == items_.end()) return AddItem(entry);
    auto item = CreateMenuItem(entry, leftMargin_, (*before)->GetPlacement().y);
    if (!item) return false;
    const int height = item->GetHeight();
    nextY_ += height;
    std::for_each(before, items_.end(), [=](const auto& below) { below->MoveItemDown(height); });
    items_.insert(before, std::move(item));
    UpdateMenuHeight();
    return true;
}

bool MenuObject::AddImageAfterItem(int afterId, const MenuEntry& entry) {
    const auto after = FindItem(afterId);
    if (after == items_.end() || entry.kind != MenuEntry::Image) return false;
    const Rect place = (*after)->GetPlacement();
    auto item = CreateMenuItem(entry, place.x + place.width + (IsPlainMenu() ? 0 : 2), place.y);
    if (!item) return false;
    item->beside = true;
    items_.insert(std::next(after), std::move(item));
    return true;
}

bool MenuObject::RemoveItem(int id) {
    const auto found = FindItem(id);
    if (found == items_.end()) return false;
    const int height = (*found)->GetHeight();
    std::for_each(std::next(found), items_.end(), [=](const auto& below) { below->MoveItemDown(-height); });
    nextY_ -= height;
    // Hide the button instead of deleting it, because it may be handling a message now.
    if ((*found)->button) (*found)->button->Hide();
    if ((*found)->icon) (*found)->icon->Hide();
    for (const auto& line : (*found)->lines) {
        if (line) line->Hide();
    }
    removed_.push_back(std::move(*found));
    items_.erase(found);
    UpdateMenuHeight();
    return true;
}

bool MenuObject::AttachSubMenu(int id, MenuObject* subMenu) {
    MenuButtonObject* button = GetItemButton(id);
    if (!button || !subMenu) return false;
    button->AttachMenu(subMenu);
    subMenu->parentMenu_ = this;
    return true;
}

void MenuObject::EnableItem(int id) {
    if (const auto item = FindItem(id); item != items_.end()) (*item)->Enable(true);
}

void MenuObject::DisableItem(int id) {
    if (const auto item = FindItem(id); item != items_.end()) (*item)->Enable(false);
}

// --- Ticks: pictures next to the text of an item ---

MenuItem* MenuObject::FindCheckableItem(int id) const {
    const auto found = std::ranges::find(items_, id, &MenuItem::id);
    return found != items_.end() && (*found)->kind == MenuEntry::Text ? found->get() : nullptr;
}

bool MenuObject::SetTickItem(int id, bool ticked, Bank* bank, int row, int column) {
    MenuItem* item = FindCheckableItem(id);
    if (!item) return false;
    if (!ticked)
        item->icon.reset();
    else if (!item->icon)
        item->icon = MakeIcon(*this, {bank, row, column}, item->GetPlacement().y, id);
    return true;
}

bool MenuObject::ToggleTickItem(int id, Bank* bank, int row, int column) {
    return SetTickItem(id, !IsItemTicked(id), bank, row, column);
}

bool MenuObject::IsItemTicked(int id) const {
    const MenuItem* item = FindCheckableItem(id);
    return item && item->icon;
}

// --- Finding items ---

MenuObject::Items::iterator MenuObject::FindItem(int id) {
    return std::ranges::find(items_, id, &MenuItem::id);
}

MenuButtonObject* MenuObject::GetItemButton(int id) const {
    const auto found =
        std::ranges::find_if(items_, [id](const auto& item) { return item->button && item->id == id; });
    return found == items_.end() ? nullptr : (*found)->button.get();
}

MenuButtonObject* MenuObject::FindNextEnabledButton(const MenuButtonObject* button, int direction) const {
    const int count = static_cast<int>(items_.size());
    int at = direction > 0 ? -1 : count;
    if (button) {
        const auto found =
            std::ranges::find(items_, button, [](const auto& item) { return item->button.get(); });
        at = static_cast<int>(found - items_.begin());
    }
    for (at += direction; at >= 0 && at < count; at += direction) {
        MenuButtonObject* next = items_[at]->button.get();
        if (next && next->GetState() != STATE_DISABLED) return next;
    }
    return nullptr;
}

} // namespace ambrel
