#include "engine/host/files/Folders.h"

#include "engine/host/files/Files.h"
#include "engine/host/settings/Registry.h"
#include "platform/files/Paths.h"

namespace ambrel {

Folders& ProgramFolders() {
    static Folders folders = [] {
        const WString program = platform::ProgramFolder();
        return Folders{program, program + u"PlugIns\\", {}, {}};
    }();
    return folders;
}

WString FindInstalledFile(const WString& name) {
    const WString own = ProgramFolders().runPath + name;
    WString folder;
    if (FileExists(own) || !GetRegistryValue("Search Path", folder)) return own;
    folder.AddBackslash();
    return FileExists(folder + name) ? folder + name : own;
}

} // namespace ambrel
