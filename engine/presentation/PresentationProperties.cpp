#include "engine/presentation/PresentationProperties.h"

#include "engine/host/settings/Registry.h"

namespace ambrel {

namespace {

constexpr struct {
    const char* name;
    bool PresentationProperties::*option;
} Options[] = {
    {"DefaultMaintainAspect", &PresentationProperties::maintainAspect},
    {"DefaultUseScreenSizes", &PresentationProperties::useScreenSizes},
    {"IgnoreEscapeKey", &PresentationProperties::ignoreEscapeKey},
    {"IgnoreCursorKeys", &PresentationProperties::ignoreCursorKeys},
    {"IgnoreSpaceBar", &PresentationProperties::ignoreSpaceBar},
    {"DefaultPlayFullScreen", &PresentationProperties::forceFullScreen},
    {"DefaultPlayWindowed", &PresentationProperties::forceWindowed},
    {"HidePlayControl", &PresentationProperties::hidePlayControl},
    {"CentreWindow", &PresentationProperties::centrePlayWindow},
    {"HideWindowFrame", &PresentationProperties::hidePlayWindowFrame},
};

constexpr struct {
    const char* name;
    int32_t PresentationProperties::*side;
} Sizes[] = {
    {"DefaultCanvasWidth", &PresentationProperties::canvasWidth},
    {"DefaultCanvasHeight", &PresentationProperties::canvasHeight},
};

} // namespace

void PresentationProperties::ReadPresentationDefaults() {
    PresentationProperties defaults;
    defaults.author = author;
    defaults.company = company;
    if (OpenRegistryRoot(0, MakerKey)) {
        WString value;
        for (const auto& [name, side] : Sizes)
            if (GetRegistryValue(name, value) && value.ToInt() > 0) defaults.*side = value.ToInt();
        for (const auto& [name, option] : Options)
            if (GetRegistryValue(name, value)) defaults.*option = value.ToBool();
    }
    *this = defaults;
    ClearContradictoryOptions();
}

void PresentationProperties::WritePresentationDefaults() const {
    if (!MakeRegistryRoot(MakerKey)) return;
    for (const auto& [name, side] : Sizes) SetRegistryValue(name, WString(this->*side));
    for (const auto& [name, option] : Options) SetRegistryValue(name, this->*option ? "true" : "false");
}

void PresentationProperties::ClearContradictoryOptions() {
    if (forceFullScreen && forceWindowed) forceFullScreen = forceWindowed = false;
}

} // namespace ambrel
