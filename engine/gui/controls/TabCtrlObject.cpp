#include "engine/gui/controls/TabCtrlObject.h"

#include "assets/Pictures.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/controls/GuiSettings.h"

#include <algorithm>

namespace ambrel {

namespace {

void SetButtonPicture(ButtonObject& title, const PictureCell& picture) {
    if (!guiSettings.tabBank) return;
    for (const int state : PressableStates) {
        const PictureCell cell = picture.State(state);
        title.AddStateImage(state, guiSettings.tabBank, cell.row, cell.column);
    }
}

struct TabGrid {
    int width;
    int height;
    int perRow;
    int rows;
};

/// Calculates the size of the tabs. They are in one row, or in two rows if they would be too narrow and there
/// is enough height.
TabGrid ArrangeTitles(int count, double width, double height) {
    constexpr int enoughForTwoRows = 32, tooNarrow = 70;
    int tabWidth = static_cast<int>((width - 2) / count);
    int tabHeight = static_cast<int>(height - 4);
    int perRow = count;
    if (tabHeight > enoughForTwoRows && tabWidth < tooNarrow && count > 1) {
        perRow = (count + 1) / 2;
        tabWidth = static_cast<int>((width - 2) / perRow);
        tabHeight = static_cast<int>((height - 2) / 2);
    }
    return {std::max(1, tabWidth), std::max(1, tabHeight), perRow, (count + perRow - 1) / perRow};
}

} // namespace

TabCtrlObject::~TabCtrlObject() {
    Uninitialise();
}

bool TabCtrlObject::Create(GObject* parent, const TagList& tags) {
    Prepare(parent, AddAlwaysRedrawTag(tags), style::TabBar, ObjectType::TabBar);
    if (!IsAlwaysRedrawn() && !MakeControlSurface(*this)) return false;
    ChangeFXFlags(true, LOOK_SRCKEY);
    return FinishCreation();
}

void TabCtrlObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    if (item.id == NoTitles.id) noTitles_ = NoTitles.Of(item);
}

void TabCtrlObject::Resize(const Rect& placement) {
    WindowBaseObject::Resize(placement);
    LayoutTabs();
}

void TabCtrlObject::AddTab(int id, const WString& title) {
    Page& page = pages_[id];
    if (!noTitles_) page.title = NewObject<ButtonObject>(this, {tag::Text(title), OwnSurface});
    controls_.On(page.title, {.released = [this, id] { SelectTab(id); }});
    if (current_ < 0) current_ = id;
    LayoutTabs();
}

bool TabCtrlObject::AddTabControl(int id, GObject* object) {
    const auto page = pages_.find(id);
    if (page == pages_.end() || !object) return false;
    page->second.objects.push_back(object);
    object->SetVisible(id == current_);
    return true;
}

void TabCtrlObject::ShowPage(Page& page, bool show) {
    for (const GuiRef<>& object : page.objects) {
        if (!object) continue;
        object->SetVisible(show);
        if (show && object->GetState() != STATE_DISABLED) object->SetState(STATE_NORMAL);
    }
    if (GetParent()) GetParent()->Invalidate();
}

bool TabCtrlObject::SelectTab(int id) {
    if (id == current_) return true;
    const auto page = pages_.find(id);
    if (page == pages_.end()) return false;
    ShowPage(pages_[current_], false);
    current_ = id;
    ShowPage(page->second, true);
    LayoutTabs();
    return true;
}

/// Places the tabs. The row that contains the selected tab is at the bottom, next to the page.
void TabCtrlObject::LayoutTabs() {
    if (pages_.empty() || noTitles_) return;
    const int count = static_cast<int>(pages_.size());
    const TabGrid grid = ArrangeTitles(count, GetWidth(), GetHeight());
    const int currentRow =
        static_cast<int>(std::distance(pages_.begin(), pages_.find(current_))) / grid.perRow;
    int number = 0;
    for (auto& [id, page] : pages_) {
        const int row = (number / grid.perRow - currentRow + 2 * grid.rows - 1) % grid.rows;
        const double x = 1 + number % grid.perRow * grid.width;
        const double y = 1 + row * grid.height;
        ++number;
        if (id == current_) {
            page.title->Resize(
                {x, y - 1, depth::Topmost + 1, grid.width + 2.0, grid.height + 2.0, COORD_UNSET});
            SetButtonPicture(*page.title, picture::TabBank::Current);
        } else {
            page.title->Resize({x, y, depth::Topmost, double(grid.width), double(grid.height), COORD_UNSET});
            SetButtonPicture(*page.title,
                             row == grid.rows - 1 ? picture::TabBank::Front : picture::TabBank::Back);
        }
        page.title->Invalidate();
    }
}

} // namespace ambrel
