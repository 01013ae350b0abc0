#include "assets/Pictures.h"
#include "engine/display/FrameStyle.h"
#include "engine/gui/controls/BoxObject.h"
#include "engine/gui/controls/CheckBoxObject.h"
#include "engine/gui/controls/FrameObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/RadioObject.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

void FillChoices(Gallery& gallery) {
    constexpr const char* names[] = {"normal", "under the mouse", "pressed", "disabled"};
    Bank* bank = guiSettings.controlBank;
    constexpr PictureCell chosen = picture::ControlBank::Checked;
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
                      RadioObject::SelectedNormal(bank, chosen),
                      RadioObject::SelectedHighlighted(bank, chosen.State(STATE_HIGHLIGHTED)),
                      RadioObject::SelectedPressed(bank, chosen.State(STATE_SELECTED))});
            next = &gallery.Add<RadioObject>(tags, state);
            y += 24;
        }
    }
    gallery.AddLabel(24, 84, "check box");
    gallery.AddLabel(24, 150, "radio button");

    gallery.Add<BoxObject>(
        {tag::X(12), tag::Y(244), tag::Width(776), tag::Height(190), tag::ForeColour(31, 59, 106)});
    constexpr std::pair<int, const char*> frames[] = {
        {FRM_FLAT, "Flat"},       {FRM_EMBOSSED, "Embossed"}, {FRM_RECESSED, "Recessed"},
        {FRM_3DRAISED, "Raised"}, {FRM_3DSUNK, "Sunk"},       {FRM_FANCY1, "Fancy 1"},
        {FRM_FANCY2, "Fancy 2"},  {FRM_FANCY3, "Fancy 3"},    {FRM_FANCY4, "Fancy 4"}};
    for (int i = 0; const auto& [type, name] : frames) {
        gallery.Add<FrameObject>({tag::X(24 + 154 * (i % 5)), tag::Y(260 + 90 * (i / 5)), tag::Width(136),
                                  tag::Height(70), tag::Text(name), FrameObject::FrameType(type)});
        ++i;
    }
}

const GalleryPage page("Choices and frames", FillChoices);

} // namespace

} // namespace ambrel
