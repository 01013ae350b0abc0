#include "engine/presentation/MediaFolder.h"

#include "engine/host/Files.h"
#include "engine/host/Folders.h"

namespace ambrel {

MediaFolder::MediaFolder() : current_(CurrentFolder()), search_(ProgramFolders().presentationFolder) {}

MediaFolder::MediaFolder(const WString& folder) : MediaFolder() {
    SetCurrentFolder(folder);
    ProgramFolders().presentationFolder = folder;
}

MediaFolder::~MediaFolder() {
    if (!kept_) {
        SetCurrentFolder(current_);
        ProgramFolders().presentationFolder = search_;
    }
}

} // namespace ambrel
