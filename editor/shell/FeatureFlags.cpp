#include "editor/shell/FeatureFlags.h"

#include "engine/gui/controls/PropertyObject.h"

#include <optional>

namespace ambrel {

namespace {

constexpr char SetName[] = "SuperUser";

/// Lines of the window "SuperUser Properties". A line with a key is a setting. All others separate groups of
/// settings.
constexpr struct {
    const char* key = nullptr;
    const char* label = "";
    Feature feature{};
    const char* toolTip = "";
} Switches[] = {
    {"scriptwin", "Enable Script Window", Feature::ScriptWindow},
    {},
    {"backfx", "Enable Background Effects", Feature::BackgroundEffects},
    {"advmov", "Enable Advanced Movie Tab", Feature::AdvancedMovie},
    {},
    {"newactors", "Enable New Actors", Feature::NewActors},
    {"fontextras", "Enable Extra Font Details", Feature::FontExtras},
    {},
    {"mail", "Enable Mail commands", Feature::Mail,
     "Shows an entry in the File menu. It is always gray,\nbecause there are no such commands"},
    {},
    {"dvcmds", "Enable DV Window", Feature::DvCommands},
    {.label = "Menus and bars change\nat the next start."},
};

/// The parts of the editor that are enabled. Has no value if the settings must be read again.
std::optional<uint32_t> enabled;

uint32_t ReadFeatureFlags() {
    const PropertySet& set = PropertyRegistry()[SetName];
    uint32_t flags = 0;
    for (const auto& [key, label, feature, toolTip] : Switches)
        if (key && set.GetValue(key).ToBool()) flags |= static_cast<uint32_t>(feature);
    return flags;
}

} // namespace

bool IsFeatureEnabled(Feature feature) {
    if (!enabled) enabled = ReadFeatureFlags();
    return (*enabled & static_cast<uint32_t>(feature)) != 0;
}

void RegisterSuperUserProperties() {
    PropertySet set(SetName);
    int dividers = 0;
    for (const auto& [key, label, feature, toolTip] : Switches) {
        if (key)
            set.AddProperty(key, label, toolTip, PROPERTY_SWITCH, "true");
        else
            set.AddProperty("div" + WString(++dividers), label, {}, PROPERTY_DIVIDER, {});
    }
    set.Load();
    PropertyRegistry()[SetName] = std::move(set);
    InvalidateFeatureFlags();
}

void InvalidateFeatureFlags() {
    enabled.reset();
}

} // namespace ambrel
