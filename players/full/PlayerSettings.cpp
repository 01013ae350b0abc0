#include "players/full/PlayerSettings.h"

#include "engine/host/Registry.h"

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

const char* Text(bool value) {
    return value ? "true" : "false";
}

} // namespace

void PlayOptions::Read() {
    for (const auto& [name, option] : OptionValues)
        if (WString value; GetRegistryValue(name, value)) this->*option = value.ToBool();
}

void PlayOptions::Write(const PlayOptions& before) const {
    for (const auto& [name, option] : OptionValues)
        if (this->*option != before.*option) SetRegistryValue(name, Text(this->*option));
}

} // namespace ambrel
