#include "engine/gui/controls/requesters/DvEditorWindow.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

const GalleryPage camcorder("Camcorder", [](Gallery& gallery) {
    gallery.Add<DvEditorWindow>({tag::X(60), tag::Y(60), tag::Width(620), tag::Height(400),
                                 tag::Resizable(true), WindowObject::TitleStripDrag(true),
                                 tag::Text("Ambrel DV Editor")});
});

} // namespace

} // namespace ambrel
