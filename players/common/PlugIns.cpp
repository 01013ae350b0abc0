#include "players/common/PlugIns.h"

#include "engine/display/files/PictureFilters.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/host/files/Folders.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"

namespace ambrel {

bool ShowStartFailure(const WString& reason) {
    Notifier::Current().Tell("Install Error!",
                             reason + "\nPlease try re-installing, and if this fails, contact \"" +
                                 SupportAddress + "\".");
    return false;
}

namespace {

template <typename Interface>
Plugin<Interface> Open() {
    return Plugin<Interface>(ProgramFolders().pluginFolder + Interface::ModuleName);
}

} // namespace

PlugIns::~PlugIns() {
    if (Veltro3D* renderer = renderer_.Get()) {
        renderer->Shutdown();
        veltro3D = nullptr;
    }
    if (PicturePort* pictures = pictures_.Get()) {
        pictures->Release();
        SetPictureFormatPlugIn(nullptr);
    }
}

bool PlugIns::LoadRequiredPlugIns(const HostProfile& profile) {
    const CallTrace trace("PlugIns::Bind()", this);
    using enum HostProfile::Need;
    return (profile.pictureFilters == None || LoadPicturePlugIn(profile)) &&
           (profile.renderer3D == None || LoadRendererPlugIn(profile));
}

bool PlugIns::LoadPicturePlugIn(const HostProfile& profile) {
    pictures_ = Open<PicturePort>();
    PicturePort* pictures = pictures_.Get();
    if (!pictures) {
        const bool obsolete = pictures_.GetState() == Plugin<PicturePort>::State::Obsolete;
        LogPrintfLn(obsolete ? "incorrect version of PicturePort" : "no pictureport found... %hs",
                    pictures_.Error());
        return profile.pictureFilters == HostProfile::Need::Optional ||
               ShowStartFailure(
                   obsolete ? "This is an obsolete version of the PicturePort library."
                   : profile.IsEditor()
                       ? "Could not find the PicturePort dll - The Registry Settings are corrupt."
                       : "Could not find the PicturePort dll - The installation is corrupt.");
    }
    if (!pictures->Initialise(ProgramFolders().pluginFolder))
        LogPrintfLn("Failed to Initialise Graphics Filters");
    SetPictureFormatPlugIn(pictures);
    return true;
}

bool PlugIns::LoadRendererPlugIn(const HostProfile& profile) {
    renderer_ = Open<Veltro3D>();
    if (renderer_.GetState() == Plugin<Veltro3D>::State::Obsolete)
        return ShowStartFailure("This is an obsolete version of the Ambrel3D library.");
    Veltro3D* renderer = renderer_.Get();
    if (!renderer) {
        LogPrintfLn("      failed to initialise 3d subsystem... %hs", renderer_.Error());
        return true;
    }
    Veltro3D::Options options;
    if (profile.IsEditor()) Preferences().GetItemBool("Editor", "Disable3DZBuffer", options.noZBuffer);
    try {
        if (renderer->Initialise(pictures_.Get(), options, ProgramFolders().pluginFolder))
            veltro3D = renderer;
    } catch (const Veltro3dErr& error) {
        LogPrintfLn("\nthere was an exception initialising the 3d library: %hs", error.text);
    }
    if (!veltro3D) LogPrintfLn("      failed to initialise 3d subsystem...");
    return true;
}

} // namespace ambrel
