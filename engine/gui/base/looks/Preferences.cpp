#include "engine/gui/base/looks/Preferences.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/looks/StyleTable.h"

namespace ambrel {

namespace {

const Colour Face(47, 91, 156), HighlightedFace(31, 48, 176), White(255, 255, 255);

void SetFrameColours(FX& look) {
    look.SetFrameColour1(Colour(16, 40, 50));
    look.SetFrameColour2(Colour(33, 64, 110));
    look.SetFrameColour3(Colour(48, 80, 144));
    look.SetFrameColour4(Colour(99, 132, 181));
}

FX BasicLook() {
    FX look;
    look.SetSrcKey(Colour(0, 0, 0));
    look.SetBackColour(Face);
    look.SetForeColour(White);
    SetFrameColours(look);
    look.SetShadowColour(Colour(32, 32, 32));
    look.SetFlags64(0);
    look.SetAlpha(0);
    look.SetFrameType(FRM_EMBOSSED | FRM_FILLED);
    return look;
}

} // namespace

void Preference::SetDefaults() {
    looks_.assign(StyleCount, BasicLook());

    // Set the colours of texts that can be edited. Some colours are different under the mouse and while the
    // text is being edited.
    looks_[style::Text].SetForeColour(Colour(245, 245, 245));
    for (const int state : {STATE_HIGHLIGHTED, STATE_SELECTED}) {
        looks_[style::Text + state].SetFrameColour2(Colour(40, 40, 80));
        looks_[style::Text + state].SetFrameColour4(Colour(195, 195, 255));
    }
    looks_[style::Text + STATE_SELECTED].SetBackColour(Colour(27, 51, 126));
    looks_[style::Text + STATE_SELECTED].SetFrameColour3(Colour(60, 70, 100));

    for (const int state : {STATE_HIGHLIGHTED, STATE_SELECTED})
        looks_[style::Button + state].SetBackColour(HighlightedFace);
}

FX* Preference::GetStyle(int number) {
    return number >= 0 && number < static_cast<int>(looks_.size()) ? &looks_[number] : nullptr;
}

bool Preference::WriteSettings(const WString& file) {
    return IsChanged() && Settings::WriteSettings(file);
}

Preference& Preferences() {
    static Preference preferences;
    return preferences;
}

FX* GetDefaultStyle(int number) {
    return Preferences().GetStyle(number);
}

} // namespace ambrel
