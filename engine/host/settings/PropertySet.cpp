#include "engine/host/settings/PropertySet.h"

#include "engine/host/settings/Registry.h"

#include <algorithm>

namespace ambrel {

namespace {
constexpr char section[] = "Properties";
}

void PropertySet::AddProperty(const WString& key, const WString& text1, const WString& text2, int number,
                              const WString& value) {
    properties.push_back({key, text1, text2, number, value});
}

const WString& PropertySet::GetValue(const WString& key) const {
    static const WString none;
    const auto found = std::ranges::find(properties, key, &Property::key);
    return found == properties.end() ? none : found->value;
}

bool PropertySet::Load() {
    if (!OpenRegistryRoot(0, MakerKey)) return false;
    for (Property& property : properties)
        GetRegistrySectionValue(section, name + "." + property.key, property.value);
    return true;
}

bool PropertySet::Save() const {
    if (!OpenRegistryRoot(0, MakerKey)) return false;
    for (const Property& property : properties)
        SetRegistrySectionValue(section, name + "." + property.key, property.value);
    return true;
}

bool LoadWindowRect(const WString& a, const WString& b, Rect& rect) {
    if (!OpenRegistryRoot(0, MakerKey)) return false;
    const std::pair<const char*, double*> sides[] = {
        {"X", &rect.x}, {"Y", &rect.y}, {"W", &rect.width}, {"H", &rect.height}};
    for (const auto& [letter, side] : sides) {
        WString value;
        if (GetRegistryValue(a + "." + b + "." + letter, value)) *side = value.ToInt();
    }
    return true;
}

} // namespace ambrel
