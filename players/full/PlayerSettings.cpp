#include "players/full/PlayerSettings.h"

#include "engine/host/settings/Registry.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr struct {
    const char* name;
    bool PlayOptions::*option;
} OptionValues[] = {
    {"PlayLoop", &PlayOptions::repeat},
    {"PlayRandom", &PlayOptions::random},
    {"RecurseFolders", &PlayOptions::recurseFolders},
    {"PlayDetailed", &PlayOptions::detailed},
};

constexpr char VolumeValue[] = "PlayVolume";

const char* Text(bool value) {
    return value ? "true" : "false";
}

} // namespace

void PlayOptions::Read() {
    for (const auto& [name, option] : OptionValues)
        if (WString value; GetRegistryValue(name, value)) this->*option = value.ToBool();
    if (WString value; GetRegistryValue(VolumeValue, value)) volume = std::clamp(value.ToDouble(), 0.0, 1.0);
}

void PlayOptions::Write(const PlayOptions& before) const {
    for (const auto& [name, option] : OptionValues)
        if (this->*option != before.*option) SetRegistryValue(name, Text(this->*option));
    if (volume != before.volume) SetRegistryValue(VolumeValue, WString(volume));
}

} // namespace ambrel
