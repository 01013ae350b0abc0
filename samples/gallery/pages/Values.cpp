#include "engine/gui/base/looks/FX.h"
#include "engine/gui/controls/ProgressBarObject.h"
#include "engine/gui/controls/ScrollBarObject.h"
#include "engine/gui/controls/SpinObject.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

TagList Place(double x, double y, double width, double height) {
    return {tag::X(x), tag::Y(y), tag::Width(width), tag::Height(height)};
}

void FillValues(Gallery& gallery) {
    gallery.AddLabel(24, 56, "spin fields: plain, decimals, disabled");
    for (int i = 0; i < 3; ++i) {
        auto& spin = gallery.Add<SpinObject>(
            Place(24 + 80 * i, 76, 64, 18).Add({SpinObject::Value(42.5), SpinObject::Step(1)}),
            i == 2 ? STATE_DISABLED : STATE_NORMAL);
        if (i == 1) spin.SetPrecision(2);
    }

    gallery.AddLabel(24, 116, "sliders: alone, small page, ruler, disabled");
    const TagList page{SliderObject::Page(30), SliderObject::Value(25), tag::Horizontal(true)};
    gallery.Add<SliderObject>(Place(24, 136, 240, 16).Add({SliderObject::Value(25), tag::Horizontal(true)}));
    gallery.Add<SliderObject>(Place(24, 160, 240, 16).Add(page));
    gallery.Add<SliderObject>(Place(24, 184, 240, 20)
                                  .Add({SliderObject::Maximum(20), SliderObject::Value(5),
                                        SliderObject::Ruler(true), tag::Horizontal(true)}));
    gallery.Add<SliderObject>(Place(24, 212, 240, 16).Add(page), STATE_DISABLED);

    gallery.AddLabel(24, 248, "scroll bars");
    const TagList range{ScrollBarObject::Maximum(100), ScrollBarObject::Page(40), ScrollBarObject::Value(20)};
    gallery.Add<ScrollBarObject>(Place(24, 268, 240, 16).Add(range).Add(tag::Horizontal(true)));
    gallery.Add<ScrollBarObject>(Place(24, 292, 240, 16).Add(range).Add(tag::Horizontal(true)),
                                 STATE_DISABLED);
    gallery.Add<ScrollBarObject>(Place(300, 76, 16, 232).Add(range));
    gallery.Add<ScrollBarObject>(Place(324, 76, 16, 232).Add(range), STATE_DISABLED);

    gallery.AddLabel(380, 56, "progress");
    const auto progress = [&](const TagList& tags, float value) {
        auto& bar = gallery.Add<ProgressBarObject>(tags);
        bar.value = value;
        bar.Update();
    };
    progress(Place(380, 76, 200, 30), 0);
    progress(Place(380, 116, 200, 30), 60);
    progress(Place(380, 156, 200, 30), 101);
    progress(Place(380, 206, 230, 60).Add({ProgressBarObject::Window(true), tag::Text("Creating Report...")}),
             35);
    progress(
        Place(380, 286, 230, 60).Add({ProgressBarObject::WindowWithoutCancel(true), tag::Text("Loading")}),
        80);
}

const GalleryPage page("Values", FillValues);

} // namespace

} // namespace ambrel
