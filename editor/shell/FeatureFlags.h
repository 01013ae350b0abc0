#pragma once

#include <cstdint>

namespace ambrel {

/// Parts of the editor that can be switched on and off in the window "SuperUser Properties".
enum class Feature : uint32_t {
    ScriptWindow = 0x1,
    NewActors = 0x2,
    BackgroundEffects = 0x4,
    Mail = 0x20,
    AdvancedMovie = 0x100,
    FontExtras = 0x800,
    DvCommands = 0x1000,
};

bool IsFeatureEnabled(Feature feature);
void RegisterSuperUserProperties();
/// Must be called when the settings have changed. They are then read again.
void InvalidateFeatureFlags();

} // namespace ambrel
