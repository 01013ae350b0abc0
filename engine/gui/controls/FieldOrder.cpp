#include "engine/gui/controls/FieldOrder.h"

#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/graphic/TextObject.h"

#include <algorithm>

namespace ambrel {

namespace {

void Collect(GObject& object, std::vector<TextObject*>& fields) {
    if (!object.IsVisible() || object.TestFlags(FLAG_DISABLED)) return;
    auto* text = dynamic_cast<TextObject*>(&object);
    if (text && text->IsEditable()) return fields.push_back(text);
    for (GObject* child : object.GetChildren()) Collect(*child, fields);
}

/// Returns the number of the group to which a text field belongs. Vertical lines divide a panel into groups,
/// so this is the number of lines to the left of the field.
long GroupOf(const GObject& panel, const TextObject& field) {
    constexpr double Thin = 2;
    return std::ranges::count_if(panel.GetChildren(), [&field](const GObject* child) {
        return child->IsVisible() && child->GetWidth() <= Thin && child->GetHeight() > Thin &&
               child->ScreenX() < field.ScreenX() && dynamic_cast<const FrameObject*>(child);
    });
}

/// Sorts the fields group by group, and in each group line by line. Fields in one line may have slightly
/// different y positions, e.g. if one of them is in a combo box.
void SortAsRead(const GObject& panel, std::vector<TextObject*>& fields) {
    const auto group = [&panel](const TextObject* field) { return GroupOf(panel, *field); };
    std::ranges::sort(fields, {},
                      [&](const TextObject* field) { return std::pair(group(field), field->ScreenY()); });
    for (auto line = fields.begin(); line != fields.end();) {
        const auto next = std::pair(group(*line), (*line)->ScreenY() + (*line)->GetHeight() / 2);
        const auto end = std::find_if(line, fields.end(), [&](const TextObject* field) {
            return std::pair(group(field), field->ScreenY()) >= next;
        });
        std::ranges::sort(line, end, {}, &TextObject::ScreenX);
        line = end;
    }
}

} // namespace

void MoveCaretToNextField(GObject& panel, const GObject* after, bool backward) {
    std::vector<TextObject*> fields;
    Collect(panel, fields);
    if (fields.empty()) return;
    SortAsRead(panel, fields);
    if (backward) std::ranges::reverse(fields);
    // Find the field that contains the text cursor now. `after` is this field or a control that contains it.
    const auto last = std::ranges::find_if(fields, [after](const TextObject* field) {
        return after && (field == after || field->IsDescendantOf(after));
    });
    const bool goesOn = last != fields.end() && last + 1 != fields.end();
    (goesOn ? *(last + 1) : fields.front())->BeginTyping();
}

} // namespace ambrel
