#include "engine/gui/controls/ComboObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/TabCtrlObject.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

TagList Place(double x, double y, double width, double height) {
    return {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(height)};
}

ComboObject& AddCombo(Gallery& gallery, double x, double y, const TagList& tags = {},
                      int state = STATE_NORMAL) {
    auto& combo = gallery.Add<ComboObject>(Place(x, y, 120, 18).Add(tags));
    for (const char* scene : {"Morning", "Noon", "Afternoon", "Evening", "Night", "The next morning",
                              "Credits", "Outtakes", "Making of", "Links"})
        combo.AddItem(scene);
    combo.SelectIndex(3);
    if (state == STATE_DISABLED) combo.Disable();
    return combo;
}

void FillChoices(Gallery& gallery) {
    gallery.AddLabel(24, 56, "combo boxes: typed into, only chosen from, disabled");
    AddCombo(gallery, 24, 76);
    AddCombo(gallery, 160, 76, {ComboObject::Editable(false)});
    AddCombo(gallery, 296, 76, {}, STATE_DISABLED);

    gallery.AddLabel(24, 116, "tabs: one row, two rows");
    constexpr const char* pages[] = {"Path", "TimeLine", "Embellish", "Size", "Actions"};
    auto& tabs = gallery.Add<TabCtrlObject>(Place(24, 136, 352, 24));
    auto& rows = gallery.Add<TabCtrlObject>(Place(24, 176, 200, 44));
    for (int i = 0; i < 5; ++i) tabs.AddTab(i, pages[i]);
    for (int i = 0; i < 4; ++i) rows.AddTab(i, pages[i]);
    tabs.SelectTab(1);

    gallery.AddLabel(480, 56, "open");
    ComboObject& open = AddCombo(gallery, 480, 76);
    gallery.CallWhenShown([&open] { open.OpenDropDownList(); });
}

const GalleryPage page("Choices", FillChoices);

} // namespace

} // namespace ambrel
