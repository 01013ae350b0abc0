#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/PropertySet.h"

#include <map>
#include <vector>

namespace ambrel {

/// What a property window shows for a property, by its number. Others are left out.
enum PropertyKind { PROPERTY_DIVIDER = 0, PROPERTY_SWITCH = 6 };

/// The sets of switches that the user can see, by their names.
std::map<WString, PropertySet>& PropertyRegistry();

/// Opens a window for a set of the registry; false when there is no such set or its window is open. When the
/// user accepts his changes, the target hears MSG_REQUEST_COMPLETE with the PropertySet in p1.
bool OpenPropertyWindow(const WString& name, GObject* target);

/// Gives up the changes in the window that is open; false when there is none.
bool ClosePropertyWindow();

/// Shows a property set as check boxes. The window closes itself.
class PropertyObject : public WindowObject {
public:
    static constexpr TagKey<PropertySet*> Set{10001};

    ~PropertyObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void SetTarget(GObject* target) { target_ = target; }

private:
    void BuildRows();
    void Accept();
    void Close();

    PropertySet* set_ = nullptr;
    GuiRef<> target_;
    std::vector<GuiPtr<CheckBoxObject>> boxes_; ///< one for each property; null for those without
    std::vector<GuiPtr<FrameObject>> dividers_;
    std::vector<GuiPtr<TextObject>> notes_; ///< the texts of dividers that have some
    GuiPtr<ButtonObject> accept_;
    GuiPtr<ButtonObject> cancel_;
    Controls controls_{*this};
};

} // namespace ambrel
