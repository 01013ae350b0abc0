#pragma once

#include "engine/gui/graphic/TextObject.h"

#include <vector>

namespace ambrel {

/// A tool tip with a title and several pages, each a paragraph. Its text is a description that begins with
/// "|TOOLTIP:": |TITLE: 'Save file' |PAGE: 'Writes the scene.' |PAGE: 'Also with Ctrl+S.'
class ToolTipObject : public TextObject {
public:
    static bool IsDescription(const WString& text) { return text.StartsWith(u"|TOOLTIP:"); }

    /// A description without a title keeps the one before.
    void ReadPages(const WString& description);
    /// Reads the description and shows it as text.
    void SetPages(const WString& description);
    const WString& GetTitle() const { return title_; }
    const std::vector<WString>& GetPages() const { return pages_; }

private:
    WString title_;
    std::vector<WString> pages_;
};

} // namespace ambrel
