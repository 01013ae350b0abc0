#include "engine/gui/controls/ListViewObject.h"

#include "engine/display/text/TextLayout.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/looks/StyleTable.h"
#include "engine/gui/controls/ControlLooks.h"
#include "engine/gui/graphic/TextObject.h"

#include <algorithm>

namespace ambrel {

namespace {

char16_t Folded(char16_t unit) {
    return unit >= u'A' && unit <= u'Z' ? unit + 32 : unit;
}

int Compare(std::u16string_view a, std::u16string_view b, bool anyCase) {
    if (!anyCase) return a.compare(b);
    const auto order = std::lexicographical_compare_three_way(
        a.begin(), a.end(), b.begin(), b.end(),
        [](char16_t left, char16_t right) { return Folded(left) <=> Folded(right); });
    return order < 0 ? -1 : order > 0;
}

const WString& TextOf(const ListViewItem& item) {
    return item.object ? item.object->GetText() : item.text;
}

} // namespace

ListViewObject::ListViewObject() {
    SetFlags(FLAG_OWNTEXTONLY | FLAG_TAKESKEYS);
}

ListViewObject::~ListViewObject() {
    Uninitialise();
}

bool ListViewObject::Create(GObject* parent, const TagList& tags) {
    SetFX(STATE_HIGHLIGHTED, FX(style::ListView + STATE_HIGHLIGHTED));
    Prepare(parent, tags, style::ListView, ObjectType::ListView);
    if (!MakeControlSurface(*this)) return false;
    SetStateImages(STATE_NORMAL, FindTypeImages(STATE_NORMAL, static_cast<int>(ObjectType::ListView)));

    const FX& look = *FindFX(STATE_NORMAL);
    int width = 0;
    MeasureFormattedText(u"Ag", width, plainHeight_, look.GetFontName(), look.GetFontSize());
    scrollBar_ =
        NewObject<ScrollBarObject>(this, {tag::Width(16), tag::Height(GetHeight()), tag::MinHeight(10),
                                          tag::Topmost(true), tag::Hidden(true)});
    return scrollBar_ && FinishCreation();
}

void ListViewObject::ParseTag(const TagItem& item) {
    ParseWindowBaseTag(item);
    switch (item.id) {
    case Mode.id: mode_ |= Mode.Of(item); break;
    case HorizontalGap.id: horizontalGap_ = HorizontalGap.Of(item); break;
    case VerticalGap.id: verticalGap_ = VerticalGap.Of(item); break;
    case SelectionLocked.id: selectionLocked_ = SelectionLocked.Of(item); break;
    case NoHighlight.id: noHighlight_ = NoHighlight.Of(item); break;
    case Numeric.id: numeric_ = Numeric.Of(item); break;
    default: break;
    }
}

void ListViewObject::Changed() {
    stale_ = true;
    Invalidate();
}

void ListViewObject::SetViewMode(View view) {
    view_ = view;
    for (const auto& row : rows_) MeasureRow(*row);
    Changed();
}

// --- Adding, changing and deleting rows ---

ListViewItem ListViewObject::CreateTextItem(const WString& text) {
    ListViewItem item;
    item.markup = text;
    item.text = text.Find(u'|') == WString::npos ? text : StripFormatCodes(text);
    return item;
}

/// Returns a list item that displays any object, e.g. a picture. The object is hidden while its row is not
/// visible.
ListViewItem ListViewObject::CreateObjectItem(GObject& object) {
    if (GObject* parent = object.GetParent()) parent->RemoveChild(&object);
    object.Hide();
    ListViewItem item;
    item.object = &object;
    return item;
}

/// Calculates the size of a row. Texts with a single line and no markup all have the same height, so they are
/// only measured in the Flow view, where their width is needed, too.
void ListViewObject::MeasureRow(ListViewRow& row) const {
    constexpr int spacing = 1;
    const FX& look = *FindFX(STATE_NORMAL);
    row.width = row.height = 0;
    for (ListViewItem& item : row.items) {
        if (item.object) {
            item.width = static_cast<int>(item.object->GetWidth());
            item.height = static_cast<int>(item.object->GetHeight());
        } else if (view_ == View::Flow || item.markup.Find(u'|') != WString::npos ||
                   item.markup.Find(u'\n') != WString::npos) {
            MeasureFormattedText(item.markup, item.width, item.height, look.GetFontName(),
                                 look.GetFontSize());
            item.height += spacing;
        } else {
            item.height = plainHeight_ + spacing;
        }
        row.width += item.width;
        row.height = std::max(row.height, item.height);
    }
}

int ListViewObject::SortedRowPosition(const WString& text) const {
    const auto before = [&](const std::unique_ptr<ListViewRow>& row) {
        return Compare(TextOf(row->items.front()).View(), text.View(), true) < 0;
    };
    const auto place = sorted_ ? std::partition_point(rows_.begin(), rows_.end(), before)
                               : std::find_if_not(rows_.begin(), rows_.end(), before);
    return static_cast<int>(place - rows_.begin());
}

ListViewRow* ListViewObject::Insert(ListViewItem item, int position) {
    const int count = GetRowCount();
    if (position == Sorted) {
        position = SortedRowPosition(TextOf(item));
    } else {
        position = position < 0 ? count : std::min(position, count);
        sorted_ = count == 0;
    }
    auto row = std::make_unique<ListViewRow>();
    row->items.push_back(std::move(item));
    MeasureRow(*row);
    if (position < top_) ++top_;
    ListViewRow* added = row.get();
    rows_.insert(rows_.begin() + position, std::move(row));
    Changed();
    return added;
}

ListViewRow* ListViewObject::AddItem(const WString& text, int position) {
    return text.IsEmpty() ? nullptr : Insert(CreateTextItem(text), position);
}

ListViewRow* ListViewObject::AddItem(GObject* object, int position) {
    return object ? Insert(CreateObjectItem(*object), position) : nullptr;
}

ListViewRow* ListViewObject::AddItem(GuiPtr<> object, int position) {
    ListViewRow* row = AddItem(object.get(), position);
    if (row) row->items.front().owned = std::move(object);
    return row;
}

void ListViewObject::AddItem(ListViewRow& row, ListViewItem item, int position) {
    const int count = static_cast<int>(row.items.size());
    position = position < 0 ? count : std::min(position, count);
    row.items.insert(row.items.begin() + position, std::move(item));
    MeasureRow(row);
    Changed();
}

void ListViewObject::AddItem(ListViewRow* row, const WString& text, int position) {
    if (row) AddItem(*row, CreateTextItem(text), position);
}

void ListViewObject::AddItem(ListViewRow* row, GuiPtr<> object, int position) {
    if (!row || !object) return;
    ListViewItem item = CreateObjectItem(*object);
    item.owned = std::move(object);
    AddItem(*row, std::move(item), position);
}

void ListViewObject::DeleteRow(int index) {
    ListViewRow* row = GetRowPointer(index);
    if (!row) return;
    UnSelectRow(row);
    if (highlighted_ == row) highlighted_ = nullptr;
    if (pressed_ == row) pressed_ = nullptr;
    if (clicked_ == row) clicked_ = nullptr;
    placed_.clear();
    rows_.erase(rows_.begin() + index);
    if (index < top_) --top_;
    Changed();
}

void ListViewObject::DeleteAllRows() {
    selection_.clear();
    placed_.clear();
    highlighted_ = anchor_ = pressed_ = clicked_ = nullptr;
    rows_.clear();
    top_ = 0;
    sorted_ = true;
    Changed();
}

ListViewRow* ListViewObject::GetRowPointer(int index) const {
    return index >= 0 && index < GetRowCount() ? rows_[index].get() : nullptr;
}

int ListViewObject::RowIndex(const ListViewRow* row) const {
    const auto found = row ? std::ranges::find(rows_, row, &std::unique_ptr<ListViewRow>::get) : rows_.end();
    return found == rows_.end() ? -1 : static_cast<int>(found - rows_.begin());
}

WString ListViewObject::GetItemText(int index, int column) const {
    const ListViewRow* row = GetRowPointer(index);
    if (!row || column < 0 || column >= static_cast<int>(row->items.size())) return {};
    const ListViewItem& item = row->items[column];
    const bool marked = mode_ & LIST_MARKUP;
    if (!item.object) return marked ? item.markup : item.text;
    const auto* text = dynamic_cast<const TextObject*>(item.object.Get());
    if (!text) return {};
    return marked ? text->GetFormattedString() : text->GetText();
}

bool ListViewObject::SetItemText(int index, int column, const WString& text) {
    ListViewRow* row = GetRowPointer(index);
    if (!row || column < 0 || column >= static_cast<int>(row->items.size())) return false;
    ListViewItem& item = row->items[column];
    if (!item.object) {
        item = CreateTextItem(text);
    } else if (auto* object = dynamic_cast<TextObject*>(item.object.Get())) {
        object->SetTextString(text);
    } else {
        return false;
    }
    MeasureRow(*row);
    sorted_ = sorted_ && column > 0;
    Changed();
    return true;
}

int ListViewObject::FindIndexFromText(const WString& text, int match, int start) const {
    if (text.IsEmpty() || start < 0) return -1;
    const int number = numeric_ ? text.ToInt() : 0;
    const auto matches = [&](const WString& item) {
        if (numeric_) {
            if (item.IsEmpty()) return false;
            return match & MATCH_ATORAFTER ? item.ToInt() >= number : item.ToInt() == number;
        }
        const bool anyCase = match & MATCH_ANYCASE;
        const int order = Compare(item.View().substr(0, text.Length()), text.View(), anyCase);
        if (match & MATCH_ATORAFTER) return order >= 0;
        return order == 0 && (match & MATCH_BEGINNING || item.Length() == text.Length());
    };
    for (int i = start; i < GetRowCount(); ++i) {
        if (matches(TextOf(rows_[i]->items.front()))) return i;
    }
    return match & MATCH_ATORAFTER && !numeric_ && start < GetRowCount() ? GetRowCount() - 1 : -1;
}

int ListViewObject::FindIndexFromId(intptr_t id) const {
    const auto found = std::ranges::find_if(rows_, [id](const auto& row) { return row->id == id; });
    return found == rows_.end() ? -1 : static_cast<int>(found - rows_.begin());
}

// --- Selecting rows ---

void ListViewObject::SelectRow(ListViewRow* row) {
    if (selectionLocked_) return;
    if (!(mode_ & LIST_MULTIPLE)) UnSelectSelected();
    if (!row || row->selected) return;
    row->selected = true;
    selection_.push_back(row);
    Invalidate();
}

void ListViewObject::UnSelectRow(ListViewRow* row) {
    if (!row || !row->selected) return;
    row->selected = false;
    std::erase(selection_, row);
    if (anchor_ == row) anchor_ = nullptr;
    Invalidate();
}

void ListViewObject::UnSelectSelected() {
    for (ListViewRow* row : selection_) row->selected = false;
    selection_.clear();
    anchor_ = nullptr;
    Invalidate();
}

void ListViewObject::HighlightRow(ListViewRow* row) {
    if (row == highlighted_) return;
    highlighted_ = row;
    Invalidate();
}

} // namespace ambrel
