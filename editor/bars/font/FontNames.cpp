#include "editor/bars/font/FontNames.h"

#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "platform/FontFaces.h"

#include <set>

namespace ambrel {

namespace {

GuiPtr<ProgressBarObject> ShowProgress(size_t count) {
    constexpr double width = 230, height = 60, inFront = 700000010;
    auto progress = NewObject<ProgressBarObject>(nullptr, {tag::X((vscreen.GetScreenWidth() - width) / 2),
                                                           tag::Y((vscreen.GetScreenHeight() - height) / 2),
                                                           tag::Width(width), tag::Height(height),
                                                           tag::Z(inFront), tag::Text("Building Fonts..."),
                                                           ProgressBarObject::WindowWithoutCancel(true)});
    if (progress) progress->maximum = static_cast<float>(count);
    return progress;
}

} // namespace

void ListFonts(ComboObject& list) {
    constexpr size_t Many = 500, Updates = 50;
    const WaitCursorGuard wait;
    std::set<WString> listed;
    for (int i = 0; i < list.GetList().GetRowCount(); ++i) listed.insert(list.GetList().GetItemText(i, 0));
    std::vector<WString> missing;
    for (const std::string& family : platform::FontFamilies())
        if (WString name = WString::FromUtf8(family); listed.insert(name).second)
            missing.push_back(std::move(name));

    // Each row opens its font to measure itself.
    const GuiPtr<ProgressBarObject> progress = missing.size() > Many ? ShowProgress(missing.size()) : nullptr;
    for (size_t i = 0; i < missing.size(); ++i) {
        AddFont(list, missing[i]);
        if (!progress || i % (missing.size() / Updates) != 0) continue;
        progress->value = static_cast<float>(i);
        progress->Update();
        MainLoopPass();
    }
}

void AddFont(ComboObject& list, const WString& name) {
    constexpr int size = 14;
    GlyphInfo letters;
    letters.style = StartStyle(name, size);
    letters.changed = GI_FONT;
    list.AddItem(GenerateFormatStrings(letters) + MarkupOfPlainText(name));
}

} // namespace ambrel
