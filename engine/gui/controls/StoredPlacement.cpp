#include "engine/gui/controls/StoredPlacement.h"

#include "engine/host/Registry.h"

namespace ambrel {

namespace {

struct StoredNumber {
    const char* name;
    double Rect::*part;
};
constexpr StoredNumber Numbers[] = {
    {"X", &Rect::x}, {"Y", &Rect::y}, {"W", &Rect::width}, {"H", &Rect::height}};

} // namespace

Rect LoadPlacement(const WString& prefix, const Rect& usual) {
    Rect place = usual;
    if (!OpenRegistryRoot(0, MakerKey)) return place;
    for (const auto& [name, part] : Numbers)
        if (WString text; GetRegistryValue(prefix + name, text)) place.*part = text.ToInt();
    return place;
}

void StorePlacement(const WString& prefix, const Rect& placement) {
    if (!OpenRegistryRoot(0, MakerKey)) return;
    for (const auto& [name, part] : Numbers)
        SetRegistryValue(prefix + name, WString(static_cast<int>(placement.*part)));
}

} // namespace ambrel
