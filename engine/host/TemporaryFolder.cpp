#include "engine/host/TemporaryFolder.h"

#include "platform/NewFile.h"

#include <cerrno>
#include <filesystem>

namespace ambrel {

veltroNoRoomException::veltroNoRoomException(const WString& folder)
    : veltroFileException(("There is no room for temporary files.\n" + ShownPath(folder)).ToUtf8()) {}

TemporaryFolder::TemporaryFolder() : path_(MakeTempFolder()) {
    if (path_.IsEmpty()) throw veltroNoRoomException(GetTempFolder());
}

TemporaryFolder::TemporaryFolder(const WString& within) : path_(MakeTempFolder(within)) {
    if (path_.IsEmpty()) throw veltroFileException(platform::ErrorText(errno));
}

TemporaryFolder::~TemporaryFolder() {
    DeleteFolderTree(path_);
    // A program whose current folder is gone finds no file by a short name.
    if (CurrentFolder().IsEmpty()) SetCurrentFolder(GetPathFolder(path_));
}

void RequireRoom(const WString& folder, uint64_t bytes) {
    std::error_code error;
    const std::filesystem::space_info disk = std::filesystem::space(NativePath(folder), error);
    if (error) return;
    // On a disk that is nearly full anyway, what takes next to nothing of the rest does no harm.
    const bool isTiny = bytes < disk.available / 100;
    const bool leavesEnough = bytes <= disk.available && disk.available - bytes >= disk.capacity / 10;
    if (!isTiny && !leavesEnough) throw veltroNoRoomException(folder);
}

} // namespace ambrel
