#include "engine/gui/controls/CropObject.h"
#include "engine/gui/controls/TimeLineObject.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

TagList Place(double x, double y, double width, double height) {
    return {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(height)};
}

TimeLineObject& AddLine(Gallery& gallery, double y, double seconds) {
    auto& line = gallery.Add<TimeLineObject>(Place(24, y, 500, 22).Add(TimeLineObject::Maximum(seconds)));
    const auto shades = [](int red, int green, int blue) {
        const Colour fill(red, green, blue);
        return TimeLineColourSet::Segment{fill, fill.Scaled(0.5), fill.Scaled(1.4)};
    };
    line.colourSets = {{shades(47, 91, 156), shades(40, 75, 130), shades(50, 70, 230)},
                       {shades(61, 181, 125), shades(50, 150, 100), shades(116, 224, 163)}};
    return line;
}

void FillTimes(Gallery& gallery) {
    gallery.AddLabel(24, 56, "time lines: 10 seconds, 2 minutes, zoomed and scrolled");
    for (int i = 0; i < 3; ++i) {
        const double scale = i == 1 ? 12 : 1;
        TimeLineObject& line = AddLine(gallery, 76 + 30 * i, 10 * scale);
        line.points = {{.length = 1 * scale},
                       {.length = 3 * scale},
                       {.length = 2 * scale, .kind = 2},
                       {.length = 2.5 * scale}};
        line.markerPosition = 1;
        if (i == 2) line.zoom = 4, line.scrollOffset = -0.3;
    }
    gallery.AddLabel(24, 176, "crop control");
    auto& crop = gallery.Add<CropObject>(Place(24, 196, 500, 22).Add(CropObject::Maximum(80e7)));
    crop.start = 50'000'000;
    crop.end = 600'000'000;
    crop.position = 250'000'000;
}

const GalleryPage page("Times", FillTimes);

} // namespace

} // namespace ambrel
