#pragma once

#include "engine/gui/controls/ButtonObject.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/Controls.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/settings/PropertySet.h"

#include <map>
#include <vector>

namespace ambrel {

/// Kinds of rows in a property window: a divider with a text, or a check box. Properties of other kinds are
/// not shown.
enum PropertyKind { PROPERTY_DIVIDER = 0, PROPERTY_SWITCH = 6 };

/// Returns all property sets that the user can edit, by name. A property set is a list of values in the
/// settings.
std::map<WString, PropertySet>& PropertyRegistry();

/// Opens a window in which the user can edit a property set. Returns false if there is no such set or a
/// property window for it is already open.
///
/// If the user accepts the changes, the target receives the message MSG_REQUEST_COMPLETE with the PropertySet
/// in p1.
bool OpenPropertyWindow(const WString& name, GObject* target);

/// Closes the open property window and discards its changes. Returns false if no property window is open.
bool ClosePropertyWindow();

/// A window that shows a property set as a list of check boxes. It deletes itself when it is closed.
class PropertyObject : public WindowObject {
public:
    static constexpr TagKey<PropertySet*> Set{10001};

    ~PropertyObject() override;
    bool Create(GObject* parent, const TagList& tags = {}) override;
    void ParseTag(const TagItem& item) override;
    void SetTarget(GObject* target) { target_ = target; }

private:
    void BuildRows();
    void ApplyChangedProperties();
    void Close();

    PropertySet* set_ = nullptr;
    GuiRef<> target_;
    /// Check boxes, one for each property. Null for properties without a check box.
    std::vector<GuiPtr<CheckBoxObject>> boxes_;
    std::vector<GuiPtr<FrameObject>> dividers_;
    /// Texts of the dividers between groups of check boxes.
    std::vector<GuiPtr<TextObject>> notes_;
    GuiPtr<ButtonObject> accept_;
    GuiPtr<ButtonObject> cancel_;
    Controls controls_{*this};
};

} // namespace ambrel
