#include "editor/bars/PropertiesBar.h"

#include "editor/Editor.h"
#include "editor/bars/PropertyBars.h"
#include "engine/gui/base/Alignment.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/LabelObject.h"

namespace ambrel {

bool PropertiesBar::Init() {
    Bank* pictures = LoadSkinBank("PropertiesBank.png");
    for (size_t i = 0; i < Pages.size(); ++i) {
        const PageInfo& page = Pages[i];
        auto& [button, caption] = buttons_[i];
        button = NewObject<LatchButton>(this, TagList{tag::X(0), tag::Y(0), tag::Width(58), tag::Height(30),
                                                      tag::Id(static_cast<int>(page.page)),
                                                      tag::ToolTip(page.ToolTip())}
                                                  .Add(tag::PictureOptionsForStates(pictures, page.picture)));
        controls_.On(button, {.released = [this, &page] { editor_.bars->TogglePage(page.page); }});
        constexpr uint64_t centredBelow =
            align::X(Edge::Centre, Edge::Centre) | align::Y(Edge::Far, Edge::Near);
        caption = NewObject<LabelObject>(
            this, {tag::X(0), tag::Y(0), tag::Text(CaptionStyle + WString(page.name)),
                   tag::Font(guiSettings.fontName, guiSettings.smallFontSize),
                   LabelObject::Control(button.get()), tag::Align(centredBelow, button.get())});
        if (!button || !caption) return false;
    }
    return true;
}

void PropertiesBar::ShowPageButtons(uint32_t editMask) {
    constexpr double left = 13, top = 2, step = 59;
    double x = left;
    for (size_t i = 0; i < Pages.size(); ++i) {
        auto& [button, caption] = buttons_[i];
        if (!(editMask & Pages[i].editMask)) {
            button->Hide();
            caption->Hide();
            continue;
        }
        button->SetPosition(x, top);
        button->Show();
        caption->Show();
        x += step;
    }
    Invalidate();
}

void PropertiesBar::HighlightOpenPageButton() {
    for (size_t i = 0; i < Pages.size(); ++i)
        buttons_[i].button->ShowAsPressed(editor_.bars->IsPageOpen(Pages[i].page));
}

} // namespace ambrel
