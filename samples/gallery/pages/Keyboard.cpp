#include "engine/gui/controls/OnScreenKBObject.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

const GalleryPage page("Keyboard", [](Gallery& gallery) {
    gallery.Add<OnScreenKBObject>({tag::X(100), tag::Y(200), tag::Hidden(false)});
    gallery.CallWhenShown([] { Gallery::PointAt(260, 290); });
});

} // namespace

} // namespace ambrel
