#include "engine/gui/controls/requesters/RequesterParts.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

const GalleryPage question("Requester", [](Gallery& gallery) {
    gallery.CallWhenShown([] {
        RequesterOptions options;
        options.pictures.push_back(RequesterFigurePicture(options.width));
        Gallery::PointAt(300, 357);
        RequesterClass().Requester("The presentation is still playing.\nDo you want to stop it and quit?", 0,
                                   "&Stop and quit||&Keep playing", "Quit", options);
    });
});

const GalleryPage note("Requester that may stay away", [](Gallery& gallery) {
    gallery.CallWhenShown([] {
        RequesterOptions options;
        options.pictures.push_back(RequesterFigurePicture(options.width));
        options.dontShowKey = "Gallery";
        RequesterClass().Requester("The window is smaller than the presentation.", 0, "&Ok", "Note", options);
    });
});

} // namespace

} // namespace ambrel
