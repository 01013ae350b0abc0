#include "engine/presentation/MediaFolder.h"

#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"

namespace ambrel {

WString GetMediaFolder(const WString& presentationName) {
    return presentationName.StartsWith(u"::") ? WString() : GetPathFolder(presentationName);
}

MediaFolder::MediaFolder() : current_(CurrentFolder()), folders_(ProgramFolders()) {}

MediaFolder::MediaFolder(const WString& folder) : MediaFolder() {
    if (!folder.IsEmpty()) {
        SetCurrentFolder(folder);
        ProgramFolders().presentationFolder = folder;
    }
}

MediaFolder::~MediaFolder() {
    if (!kept_) {
        SetCurrentFolder(current_);
        ProgramFolders() = std::move(folders_);
    }
}

} // namespace ambrel
