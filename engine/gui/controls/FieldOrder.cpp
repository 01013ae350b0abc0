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

/// Line by line. The field of a list stands a little lower than one without.
void SortAsRead(std::vector<TextObject*>& fields) {
    std::ranges::stable_sort(fields, {}, &TextObject::ScreenY);
    for (auto line = fields.begin(); line != fields.end();) {
        const double next = (*line)->ScreenY() + (*line)->GetHeight() / 2;
        const auto end = std::find_if(line, fields.end(),
                                      [next](const TextObject* field) { return field->ScreenY() >= next; });
        std::ranges::sort(line, end, {}, &TextObject::ScreenX);
        line = end;
    }
}

} // namespace

void TypeInNextField(const GObject& panel, const GObject* after, bool backward) {
    std::vector<TextObject*> fields;
    Collect(panel, fields);
    if (fields.empty()) return;
    SortAsRead(fields);
    if (backward) std::ranges::reverse(fields);
    // The field may be a part of the gadget that tells of it.
    const auto last = std::ranges::find_if(fields, [after](const TextObject* field) {
        return after && (field == after || field->IsDescendantOf(after));
    });
    const bool goesOn = last != fields.end() && last + 1 != fields.end();
    (goesOn ? *(last + 1) : fields.front())->BeginTyping();
}

} // namespace ambrel
