#include "engine/gui/graphic/TextObject.h"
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

constexpr char Verses[] =
    "|BBold|b, |IItalic|i, |Uunderlined|u and |Kstruck out|k.\n"
    "|CFFC845Colours|CFFFFFF, |F'Tahoma'18:sizes|F'Tahoma'8: and \xC3\xBCml\xC3\xA4uts.\n"
    "\n"
    "A line that is longer than the field is wide moves with the caret.\n"
    "Column\tColumn\tColumn\nThe wheel\nscrolls\nfrom here\nto here.";

TagList Field(double x, double y, double width, double height, const WString& text) {
    return {tag::X(x),           tag::Y(y),       tag::Width(width),
            tag::Height(height), tag::Text(text), TextObject::Editable(true)};
}

void FillTexts(Gallery& gallery) {
    for (int i = 0; i < 4; ++i) {
        const double x = 150 + 150 * i;
        const auto& [state, name] = States[i];
        gallery.AddLabel(x, 56, name);
        gallery.Add<TextObject>(Field(x, 80, 120, 20, "Evening"), state);
        gallery.Add<TextObject>(Field(x, 112, 120, 20, "secret").Add(TextObject::PasswordCharacter(1)),
                                state);
        gallery.Add<TextObject>(Field(x, 144, 120, 20, "-12.5").Add(TextObject::Numeric(true)), state);
    }
    constexpr const char* rows[] = {"one line", "password", "number"};
    for (int i = 0; i < 3; ++i) gallery.AddLabel(24, 84 + 32 * i, rows[i]);

    gallery.AddLabel(24, 196, "several lines");
    gallery.Add<TextObject>(
        Field(150, 192, 270, 130, WString::FromUtf8(Verses)).Add(TextObject::Multiline(true)));

    gallery.AddLabel(24, 346, "being edited");
    auto& edited = gallery.Add<TextObject>(Field(150, 342, 270, 20, "The selection and the caret"));
    gallery.CallWhenShown([&edited] {
        edited.EnterEditFocus();
        edited.SelectAll();
    });
}

const GalleryPage page("Texts", FillTexts);

} // namespace

} // namespace ambrel
