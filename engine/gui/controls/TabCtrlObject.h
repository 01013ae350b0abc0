#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"

#include <map>
#include <vector>

namespace ambrel {

/// Tabs with which the user switches between pages of controls. Each tab has an id. Ids start at 0 and
/// determine the order of the tabs.
class TabCtrlObject : public WindowBaseObject {
public:
    /// If true, the tabs are hidden, so that the user cannot switch pages.
    static constexpr TagKey<bool> NoTitles{20002};

    TabCtrlObject() { SetFlags(FLAG_OWNTEXTONLY); }
    ~TabCtrlObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject*, int, MessParam, MessParam, MessParam) override {}
    void Resize(const Rect& placement) override;

    void AddTab(int id, const WString& title);
    /// Adds an object to the page of a tab. It is only visible while this tab is selected. The caller keeps
    /// ownership. Returns false if there is no tab with this id.
    bool AddTabControl(int id, GObject* object);
    bool SelectTab(int id);
    /// Returns the id of the selected tab, initially the first one. Returns -1 if there are no tabs.
    int GetCurrentTab() const { return current_; }

private:
    struct Page {
        GuiPtr<ButtonObject> title;
        std::vector<GuiRef<>> objects;
    };

    void LayoutTabs();
    void ShowPage(Page& page, bool show);

    std::map<int, Page> pages_;
    int current_ = -1;
    bool noTitles_ = false;
    Controls controls_{*this};
};

} // namespace ambrel
