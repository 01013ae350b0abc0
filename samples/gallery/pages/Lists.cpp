#include "engine/gui/controls/ListViewObject.h"
#include "engine/host/Format.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

TagList Place(double x, double y, double width, double height) {
    return {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(height)};
}

constexpr const char* Actors[] = {"Balloon",   "Birds",       "Cloud",       "Far balloon",
                                  "Mountains", "|BOld title", "Start button"};

void FillLists(Gallery& gallery) {
    gallery.AddLabel(24, 56, "short, one row selected, one under the mouse");
    auto& shorter = gallery.Add<ListViewObject>(Place(24, 76, 180, 150));
    for (const char* actor : Actors) shorter.AddItem(actor);
    shorter.SelectRow(1);
    shorter.HighlightRow(shorter.GetRowPointer(3));

    gallery.AddLabel(300, 56, "100,000 rows, several selected");
    auto& longer = gallery.Add<ListViewObject>(
        Place(300, 76, 180, 150).Add(ListViewObject::Mode(ListViewObject::LIST_MULTIPLE)));
    for (int i = 0; i < 100000; ++i) longer.AddItem(Format("Row %d", i + 1));
    longer.SetTop(50000);
    for (const int row : {50001, 50002, 50005}) longer.SelectRow(row);
    longer.HighlightRow(longer.GetRowPointer(50002));

    gallery.AddLabel(520, 56, "columns");
    auto& columns = gallery.Add<ListViewObject>(Place(520, 76, 240, 150));
    columns.AddColumn(90, "Actor");
    columns.AddColumn(60, "Kind");
    columns.AddColumn(90, "Loaded from");
    columns.ShowHeader(true);
    for (const char* actor : Actors) {
        ListViewRow* row = columns.AddItem(actor);
        columns.AddItem(row, "Image");
        columns.AddItem(row, "A folder with a long name");
    }
    columns.SelectRow(2);

    gallery.AddLabel(24, 246, "flowing");
    auto& flow = gallery.Add<ListViewObject>(Place(24, 266, 240, 80).Add(ListViewObject::HorizontalGap(12)));
    flow.SetViewMode(ListViewObject::View::Flow);
    for (int i = 0; i < 4; ++i)
        for (const char* actor : Actors) flow.AddItem(actor);
    flow.SelectRow(4);

    gallery.AddLabel(300, 246, "disabled");
    auto& disabled = gallery.Add<ListViewObject>(Place(300, 266, 180, 80), STATE_DISABLED);
    for (const char* actor : Actors) disabled.AddItem(actor);
}

const GalleryPage page("Lists", FillLists);

} // namespace

} // namespace ambrel
