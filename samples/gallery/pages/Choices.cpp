#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/RadioObject.h"
#include "engine/gui/controls/RequesterParts.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

void FillChoices(Gallery& gallery) {
    constexpr const char* names[] = {"normal", "under the mouse", "pressed", "disabled"};
    Bank* bank = guiSettings.controlBank;
    for (int state = 0; state < 4; ++state) {
        const double x = 150 + 150 * state;
        gallery.AddLabel(x, 56, names[state]);
        for (const int checked : {0, 1}) {
            TagList tags = SmallCheckBoxTags();
            gallery.Add<CheckBoxObject>(tags.Add({tag::X(x), tag::Y(84 + 24 * checked), tag::Text("Repeat"),
                                                  CheckBoxObject::CheckState(checked)}),
                                        state);
        }
        RadioObject* next = nullptr;
        int y = 150;
        for (const char* text : {"Small", "Medium", "Large"}) {
            TagList tags = SmallBoxTags();
            tags.Add({tag::X(x), tag::Y(y), tag::Text(text), RadioObject::NextInGroup(next),
                      RadioObject::SelectedNormal(bank, 0, 0), RadioObject::SelectedHighlighted(bank, 1, 0),
                      RadioObject::SelectedPressed(bank, 2, 0)});
            next = &gallery.Add<RadioObject>(tags, state);
            y += 24;
        }
    }
    gallery.AddLabel(24, 84, "check box");
    gallery.AddLabel(24, 150, "radio button");

    constexpr const char* frames[] = {"Solid",    "Flat",    "Embossed", "Recessed", "3D raised", "3D sunk",
                                      "Bevelled", "Fancy 1", "Fancy 2",  "Fancy 3",  "Fancy 4"};
    for (int i = 0; i < 11; ++i) {
        gallery.Add<FrameObject>({tag::X(24 + 126 * (i % 6)), tag::Y(260 + 90 * (i / 6)), tag::Width(110),
                                  tag::Height(70), tag::Text(frames[i]), FrameObject::FrameType(i + 1)});
    }
}

const GalleryPage page("Choices and frames", FillChoices);

} // namespace

} // namespace ambrel
