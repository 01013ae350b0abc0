#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/ToolTips.h"
#include "engine/gui/controls/WindowObject.h"
#include "engine/gui/controls/menus/ToolBarObject.h"
#include "engine/gui/controls/requesters/PasswordRequester.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

void FillWindows(Gallery& gallery) {
    const auto add = [&](double x, double y, const char* title, const TagItem& kind) {
        gallery.Add<WindowObject>({tag::X(x), tag::Y(y), tag::Width(220), tag::Height(140), tag::Text(title),
                                   kind, WindowObject::CloseButton(true)});
    };
    add(24, 60, "Window", tag::Compact(false));
    add(268, 60, "Compact", tag::Compact(true));
    add(512, 60, "Framed", tag::Framed(true));
    add(24, 224, "Boxed", tag::Boxed(true));
    add(268, 224, "Plain", tag::Plain(true));
    gallery.Add<ToolBarObject>({tag::X(512), tag::Y(224), tag::Width(220), tag::Height(40)});
    gallery.AddLabel(520, 270, "tool bar");
    gallery.CallWhenShown([] {
        VeltroGUI::ShowToolTip("|C101010Saves the scene.\nOnly what has changed is written.", 30, 400);
    });
}

const GalleryPage windows("Windows", FillWindows);

const GalleryPage pagedTip("Paged tool tip", [](Gallery& gallery) {
    gallery.CallWhenShown([] {
        VeltroGUI::ShowToolTip("|TOOLTIP: |TITLE: 'Save scene' |PAGE: 'Writes the scene to its file.' "
                               "|PAGE: 'Only what has changed is written.'");
    });
});

const GalleryPage password("Password",
                           [](Gallery& gallery) { gallery.CallWhenShown([] { AskPassword(); }); });

} // namespace

} // namespace ambrel
