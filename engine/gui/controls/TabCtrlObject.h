#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/Controls.h"

#include <map>
#include <vector>

namespace ambrel {

/// Titles that switch between pages of objects. The ids of the tabs count from 0, in the order of their
/// titles.
class TabCtrlObject : public WindowBaseObject {
public:
    /// The program alone switches the pages.
    static constexpr TagKey<bool> NoTitles{20002};

    TabCtrlObject() { SetFlags(FLAG_OWNTEXTONLY); }
    ~TabCtrlObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void OnMess(GObject*, int, MessParam, MessParam, MessParam) override {}
    void Resize(const Rect& placement) override;

    void AddTab(int id, const WString& title);
    /// Shows the object together with its page; the caller keeps it. False when there is no such tab.
    bool AddTabControl(int id, GObject* object);
    bool SelectTab(int id);
    /// The tab on show, which is the first one until another is selected; -1 without tabs.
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
