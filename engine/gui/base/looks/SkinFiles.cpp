#include "engine/gui/base/looks/SkinFiles.h"

#include "engine/display/Bank.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/ResourceNames.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"
#include "platform/files/Paths.h"

namespace ambrel {

WString FindSkinFile(const WString& name) {
    WString folder;
    if (!Host().usesSkins || !OpenRegistryRoot(0, u"BrockLabs") || !GetRegistryValue(u"Skins", folder))
        return {};
    folder.AddBackslash();
    const WString file = platform::JoinPath(ProgramFolders().runPath.View(), (folder + name).View());
    return FileExists(file) ? file : WString();
}

Bank* LoadSkinBank(const WString& name) {
    if (const WString file = FindSkinFile(name); !file.IsEmpty())
        if (Bank* bank = LoadBank(file)) return bank;
    // Use the picture that is built into the program. Players contain only some of these pictures.
    const int resource = FindResource(name);
    return resource ? LoadBank(WString(u"::RESOURCE:") + WString(resource)) : nullptr;
}

} // namespace ambrel
