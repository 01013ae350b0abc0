#include "engine/gui/controls/ButtonObject.h"
#include "samples/gallery/Gallery.h"

namespace ambrel {

namespace {

struct Column {
    int state;
    const char* name;
};
constexpr Column States[] = {{STATE_NORMAL, "normal"},
                             {STATE_HIGHLIGHTED, "under the mouse"},
                             {STATE_SELECTED, "pressed"},
                             {STATE_DISABLED, "disabled"}};

void FillButtons(Gallery& gallery) {
    for (int i = 0; i < 4; ++i) {
        const double x = 150 + 150 * i;
        const auto& [state, name] = States[i];
        gallery.AddLabel(x, 56, name);
        gallery.Add<ButtonObject>({tag::X(x), tag::Y(80), tag::Width(90), tag::Height(25), tag::Text("Ok")},
                                  state);
        gallery.Add<ButtonObject>(
            {tag::X(x), tag::Y(120), tag::Width(120), tag::Height(25), tag::Text("Keep |UP|ulaying")}, state);
        gallery.Add<ButtonObject>({tag::X(x), tag::Y(160), tag::Width(90), tag::Height(25),
                                   tag::Text("Compact"), tag::Compact(true)},
                                  state);
        gallery.Add<ButtonObject>(
            {tag::X(x), tag::Y(200), tag::Width(90), tag::Height(25), tag::Text("Boxed"), tag::Boxed(true)},
            state);
        gallery.Add<ButtonObject>({tag::X(x), tag::Y(240), tag::Width(90), tag::Height(25),
                                   tag::Text("Toggle"), ButtonObject::KindOf(ButtonObject::Toggle)},
                                  state);
        int left = 0;
        for (const int size : {9, 12, 16, 20}) {
            int top = 280;
            for (const auto kind : {ButtonObject::ArrowUp, ButtonObject::ArrowDown, ButtonObject::ArrowLeft,
                                    ButtonObject::ArrowRight}) {
                gallery.Add<ButtonObject>({tag::X(x + left), tag::Y(top), tag::Width(size), tag::Height(size),
                                           ButtonObject::KindOf(kind)},
                                          state);
                top += 26;
            }
            left += size + 8;
        }
    }
    constexpr const char* rows[] = {"plain", "with a key", "compact", "boxed", "toggle", "arrows"};
    for (int i = 0; i < 6; ++i) gallery.AddLabel(24, 85 + 40 * i, rows[i]);
}

const GalleryPage page("Buttons", FillButtons);

} // namespace

} // namespace ambrel
