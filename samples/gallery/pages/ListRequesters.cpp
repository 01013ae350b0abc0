#include "engine/gui/controls/requesters/ListRequester.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

void FillListRequesters(Gallery& gallery) {
    static GuiPtr<ListRequester> paths, options;
    gallery.CallWhenShown([] {
        paths.reset(new ListRequester);
        ListRequesterOptions list;
        list.common = {
            .x = 40, .y = 70, .width = 400, .height = 300, .help = "Uses the path.||Leaves all as it is."};
        list.common.helpPlace = {230, 70, 150, 60};
        list.listPlace = {12, 60, 200, 190};
        list.rowButtons = {0};
        list.captures = false;
        paths->Requester(nullptr, "Choose a path:", 0, "&Load||&Cancel", "Load path", list);
        for (const char* name : {"Arc", "Bounce", "Circle", "Figure eight", "Spiral", "Wave"})
            paths->AddRow(name);
        paths->Show();

        options.reset(new ListRequester);
        ListRequesterOptions fields;
        fields.common = {.x = 360, .y = 320, .width = 400, .height = 220};
        fields.showList = false;
        fields.captures = false;
        fields.layout = "group 20,80,1,360,56 'New path name' inputbox 40,100,2,320,20 'Spiral' "
                        "checkbox 20,150,2,0,0,1 'Replace the old one' tooltip 'Or keep both.'";
        options->Requester(nullptr, "The path goes into your library.", 0, "&Save||&Cancel", "Save path",
                           fields);
        options->Show();
    });
    gallery.CallWhenClosed([] {
        paths.reset();
        options.reset();
    });
}

const GalleryPage page("List requesters", FillListRequesters);

} // namespace

} // namespace ambrel
