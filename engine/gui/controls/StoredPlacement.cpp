#include "engine/gui/controls/StoredPlacement.h"

#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/settings/Registry.h"

#include <algorithm>

namespace ambrel {

namespace {

struct StoredNumber {
    const char* name;
    double Rect::*part;
};
constexpr StoredNumber Numbers[] = {
    {"X", &Rect::x}, {"Y", &Rect::y}, {"W", &Rect::width}, {"H", &Rect::height}};

} // namespace

Rect LoadWindowPlacement(const WString& prefix, const Rect& usual) {
    Rect place = usual;
    if (OpenRegistryRoot(0, MakerKey)) {
        for (const auto& [name, part] : Numbers)
            if (WString text; GetRegistryValue(prefix + name, text)) place.*part = text.ToInt();
    }
    // Limit the saved position and size, because the screen may be smaller now.
    const double width = vscreen.GetScreenWidth(), height = vscreen.GetScreenHeight();
    place.width = std::min(place.width, width);
    place.height = std::min(place.height, height);
    place.x = std::clamp(place.x, 0.0, width - place.width);
    place.y = std::clamp(place.y, 0.0, height - place.height);
    return place;
}

void SaveWindowPlacement(const WString& prefix, const Rect& placement) {
    if (!OpenRegistryRoot(0, MakerKey)) return;
    for (const auto& [name, part] : Numbers)
        SetRegistryValue(prefix + name, WString(static_cast<int>(placement.*part)));
}

} // namespace ambrel
