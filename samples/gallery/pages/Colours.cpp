#include "engine/gui/controls/ColourButtonObject.h"
#include "engine/gui/controls/PropertyObject.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

void FillColours(Gallery& gallery) {
    gallery.AddLabel(24, 56, "colour buttons");
    const Colour colours[] = {Colour(255, 200, 69), Colour(30, 126, 90), Colour(20, 20, 30),
                              Colour(240, 240, 250)};
    for (int i = 0; i < 4; ++i) {
        gallery
            .Add<ColourButtonObject>(
                {tag::X(24), tag::Y(76 + 32 * i), tag::Width(90), tag::Height(22), tag::Text("Colour")}, i)
            .SetColour(colours[i]);
    }
    gallery.AddLabel(180, 56, "colour picker");
    auto& picker = gallery.Add<ColourObject>({tag::Text("Background")});
    picker.SetCol(Colour(200, 120, 60));
    gallery.CallWhenShown([&picker] { picker.ShowColourControl(180, 76); });

    static PropertySet set;
    set.properties = {{"", "Show the grid", "", PROPERTY_SWITCH, "true"},
                      {"", "Snap to points", "", PROPERTY_SWITCH, "false"},
                      {"", "", "", PROPERTY_DIVIDER, ""},
                      {"", "Keep a log", "", PROPERTY_SWITCH, "true"}};
    gallery.AddLabel(500, 56, "property window");
    gallery.Add<PropertyObject>({tag::X(500), tag::Y(76), tag::Width(220), tag::Height(100),
                                 tag::Text("Editor Properties"), PropertyObject::Set(&set)});
}

const GalleryPage page("Colours", FillColours);

} // namespace

} // namespace ambrel
