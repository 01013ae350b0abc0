#include "engine/host/Folders.h"

#include "platform/Paths.h"

namespace ambrel {

Folders& ProgramFolders() {
    static Folders folders = [] {
        const WString program = platform::ProgramFolder();
        return Folders{program, {}, program + u"PlugIns\\", {}, {}};
    }();
    return folders;
}

} // namespace ambrel
