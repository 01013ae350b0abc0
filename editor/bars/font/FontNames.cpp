#include "editor/bars/font/FontNames.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/requesters/LongWork.h"
#include "platform/FontFaces.h"

#include <set>

namespace ambrel {

void AddInstalledFonts(ComboObject& list) {
    const WaitCursorGuard wait;
    std::set<WString> listed;
    for (int i = 0; i < list.GetList().GetRowCount(); ++i) listed.insert(list.GetList().GetItemText(i, 0));
    std::vector<WString> missing;
    for (const std::string& family : platform::FontFamilies())
        if (WString name = WString::FromUtf8(family); listed.insert(name).second)
            missing.push_back(std::move(name));

    // Show a progress bar. Adding the fonts takes a while, because each font is opened to show its name.
    LongWork progress("Building Fonts...", missing.size(), false);
    for (const WString& name : missing) {
        AddFont(list, name);
        progress.Step();
    }
}

void AddFont(ComboObject& list, const WString& name) {
    constexpr int size = 14;
    GlyphInfo letters;
    const bool isReadable = !platform::IsSymbolFont(name.ToUtf8());
    letters.style = StartStyle(isReadable ? name : FontList::DefaultFace, size);
    letters.changed = GI_FONT;
    list.AddItem(GenerateFormatStrings(letters) + PlainTextToMarkup(name));
}

} // namespace ambrel
