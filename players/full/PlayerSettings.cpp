#include "players/full/PlayerSettings.h"

#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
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

void PlayOptions::Write() const {
    for (const auto& [name, option] : OptionValues) SetRegistryValue(name, Text(this->*option));
}

void SaveWindowPlace() {
    const Screen* screen = vscreen.GetScreen();
    if (!screen || !screen->Window() || screen->Mode() != ScreenMode::Windowed) return;
    const platform::Window& window = *screen->Window();
    SetRegistryValue("PlayerWindowMaximised", Text(window.IsMaximised()));
    if (window.IsMaximised()) return;
    constexpr int Grip = 40; // what must stay on the desktop for the user to take hold of
    const platform::Area client = window.Client();
    const platform::Area outer = window.Outer();
    const struct {
        const char* name;
        int value;
        int above;
    } values[] = {
        {"PlayerWindowX", outer.x, Grip - client.width},
        {"PlayerWindowY", outer.y, Grip - client.height},
        {"PlayerWindowWidth", client.width, 100},
        {"PlayerWindowHeight", client.height, 50},
    };
    for (const auto& [name, value, above] : values)
        if (value > above) SetRegistryValue(name, WString(value));
}

} // namespace ambrel
