#pragma once

#include "engine/host/plugins/PicturePort.h"
#include "engine/host/plugins/Plugin.h"
#include "engine/host/plugins/Veltro3D.h"
#include "engine/host/settings/HostProfile.h"

namespace ambrel {

/// Shows a message with the reason why the program cannot start. Always returns false.
bool ShowStartFailure(const WString& reason);

/// Loads the plug-ins of a program. The destructor unloads them.
class PlugIns {
public:
    PlugIns() = default;
    ~PlugIns();
    PlugIns(const PlugIns&) = delete;
    PlugIns& operator=(const PlugIns&) = delete;

    /// Loads the plug-ins that are listed in `profile`. If a plug-in is missing without which the program
    /// cannot run, shows a message and returns false.
    bool LoadRequiredPlugIns(const HostProfile& profile);

private:
    bool LoadPicturePlugIn(const HostProfile& profile);
    bool LoadRendererPlugIn(const HostProfile& profile);

    Plugin<PicturePort> pictures_;
    Plugin<Veltro3D> renderer_;
};

} // namespace ambrel
