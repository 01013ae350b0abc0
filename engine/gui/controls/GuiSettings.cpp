#include "engine/gui/controls/GuiSettings.h"

#include "engine/gui/base/looks/FX.h"

namespace ambrel {

GuiSettings guiSettings;

void AddWindowShadow(FX& look) {
    look.SetFXFlag(LOOK_SHADOW);
    look.SetShadowOffset(3, 3, 0);
    look.SetShadowColour(Colour(32, 40, 72));
    look.SetShadowAlpha(0x80);
}

} // namespace ambrel
