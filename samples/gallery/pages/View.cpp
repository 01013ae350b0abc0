#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/BoxObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

void FillView(Gallery& gallery) {
    vscreen.canvasWidth = 640;
    vscreen.canvasHeight = 400;
    auto& view = gallery.Add<ViewObject>(
        {tag::X(0), tag::Y(60), tag::Width(Gallery::Width), tag::Height(Gallery::Height - 60), tag::Z(20)},
        STATE_NORMAL, vscreen.GetScreen());
    view.SetShowGrid(true);
    view.SetShowBounds(true, true);
    view.SetShowScrollers(true);
    gallery.Add<BoxObject>(
        {tag::X(40), tag::Y(40), tag::Width(200), tag::Height(120), tag::ForeColour(255, 200, 69)},
        STATE_NORMAL, &view);
    gallery.Add<BoxObject>(
        {tag::X(560), tag::Y(330), tag::Width(200), tag::Height(120), tag::ForeColour(134, 204, 255)},
        STATE_NORMAL, &view);
    view.SetScale({0.9, 0.9, 1});
    view.CenterView();
}

const GalleryPage page("View", FillView);

} // namespace

} // namespace ambrel
