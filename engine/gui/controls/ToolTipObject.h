#pragma once

#include "engine/gui/graphic/TextObject.h"

#include <vector>

namespace ambrel {

/// A tool tip with a title and several paragraphs. It is described by a text of this form: |TOOLTIP: |TITLE:
/// 'Save file' |PAGE: 'Writes the scene.' |PAGE: 'Also with Ctrl+S.'
class ToolTipObject : public TextObject {
public:
    static bool IsToolTipDescription(const WString& text) { return text.StartsWith(u"|TOOLTIP:"); }

    /// Reads title and paragraphs of the tool tip from its description. If it contains no title, the old
    /// title is kept.
    void ReadPages(const WString& description);
    /// Reads title and paragraphs of the tool tip from its description, and displays them.
    void SetPages(const WString& description);
    const WString& GetTitle() const { return title_; }
    const std::vector<WString>& GetToolTipPages() const { return pages_; }

private:
    WString title_;
    std::vector<WString> pages_;
};

} // namespace ambrel
