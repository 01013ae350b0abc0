#pragma once

#include "engine/host/HostProfile.h"
#include "engine/host/PicturePort.h"
#include "engine/host/Plugin.h"
#include "engine/host/Veltro3D.h"

namespace ambrel {

/// Tells the user why the program cannot start; always false.
bool RefuseStart(const WString& reason);

/// The plug-ins of a program, which the engine may use for as long as this object lives.
class PlugIns {
public:
    PlugIns() = default;
    ~PlugIns();
    PlugIns(const PlugIns&) = delete;
    PlugIns& operator=(const PlugIns&) = delete;

    /// Opens what the program's profile names. False when it cannot go on; the user has been told why.
    bool Bind(const HostProfile& profile);

private:
    bool BindPictures(const HostProfile& profile);
    bool BindRenderer(const HostProfile& profile);

    Plugin<PicturePort> pictures_;
    Plugin<Veltro3D> renderer_;
};

} // namespace ambrel
