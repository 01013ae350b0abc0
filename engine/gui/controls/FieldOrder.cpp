#include "engine/gui/controls/FieldOrder.h"

#include "engine/gui/graphic/TextObject.h"

#include <algorithm>

namespace ambrel {

namespace {

void Collect(const GObject& panel, std::vector<TextObject*>& fields) {
    for (GObject* child : panel.GetChildren()) {
        if (!child->IsVisible() || child->TestFlags(FLAG_DISABLED)) continue;
        auto* text = dynamic_cast<TextObject*>(child);
        if (text && text->IsEditable())
            fields.push_back(text);
        else
            Collect(*child, fields);
    }
}

} // namespace

void TypeInNextField(const GObject& panel, const GObject* after, bool backward) {
    std::vector<TextObject*> fields;
    Collect(panel, fields);
    if (fields.empty()) return;
    std::ranges::sort(fields, {},
                      [](const TextObject* field) { return std::pair(field->ScreenY(), field->ScreenX()); });
    if (backward) std::ranges::reverse(fields);
    // The field may be a part of the gadget that tells of it.
    const auto last = std::ranges::find_if(fields, [after](const TextObject* field) {
        return after && (field == after || field->IsDescendantOf(after));
    });
    const bool goesOn = last != fields.end() && last + 1 != fields.end();
    (goesOn ? *(last + 1) : fields.front())->BeginTyping();
}

} // namespace ambrel
