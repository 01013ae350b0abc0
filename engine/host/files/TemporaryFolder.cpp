#include "engine/host/files/TemporaryFolder.h"

#include "platform/files/NewFile.h"

#include <cerrno>
#include <filesystem>

namespace ambrel {

veltroNoRoomException::veltroNoRoomException(const WString& folder)
    : veltroFileException(
          ("There is not enough space for temporary files.\n" + PathForDisplay(folder)).ToUtf8()) {}

TemporaryFolder::TemporaryFolder() : path_(MakeTempFolder()) {
    if (path_.IsEmpty()) throw veltroNoRoomException(GetTempFolder());
    inUse_ = std::make_unique<platform::FolderInUse>(NativePath(path_));
}

TemporaryFolder::TemporaryFolder(const WString& within) : path_(MakeTempFolder(within)) {
    if (path_.IsEmpty()) throw veltroFileException(platform::ErrorText(errno));
    inUse_ = std::make_unique<platform::FolderInUse>(NativePath(path_));
}

TemporaryFolder::~TemporaryFolder() {
    inUse_.reset();
    DeleteFolderTree(path_);
    // If the current folder of the program was deleted, choose another one. Otherwise, the program could not
    // open files with relative names.
    if (CurrentFolder().IsEmpty()) SetCurrentFolder(GetPathFolder(path_));
}

void RequireFreeSpace(const WString& folder, uint64_t bytes) {
    // Number of bytes that must be free besides the data, because file names and partly filled blocks of the
    // disk need space, too.
    constexpr uint64_t More = 1 << 20;
    std::error_code error;
    const std::filesystem::space_info disk = std::filesystem::space(NativePath(folder), error);
    if (!error && (disk.available < More || disk.available - More < bytes))
        throw veltroNoRoomException(folder);
}

} // namespace ambrel
