#include "engine/gui/controls/ToolTipObject.h"

#include "engine/gui/controls/LayoutReader.h"

namespace ambrel {

void ToolTipObject::ReadPages(const WString& description) {
    pages_.clear();
    LayoutReader reader(description);
    for (WString word = reader.ReadWord(); !word.IsEmpty(); word = reader.ReadText()) {
        if (word == u"|TOOLTIP:") continue;
        if (word != u"|PAGE:" && word != u"|TITLE:" && word != u"|GOBJECT:") return;
        const WString value = reader.ReadText();
        if (value.IsEmpty()) return;
        if (word == u"|PAGE:") pages_.push_back(value);
        if (word == u"|TITLE:") title_ = value;
    }
}

void ToolTipObject::SetPages(const WString& description) {
    ReadPages(description);
    WString text = u"|C000000";
    if (!title_.IsEmpty()) text += u"|B" + title_ + u"|b";
    for (const WString& page : pages_) {
        if (&page != &pages_.front() || !title_.IsEmpty()) text += u'\n';
        text += page;
    }
    SetTextString(text);
}

} // namespace ambrel
