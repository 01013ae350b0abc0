#include "platform/files/FolderLock.h"

#include "platform/files/AppendFile.h"

#include <cerrno>
#include <filesystem>
#include <unistd.h>

namespace ambrel::platform {

FolderLock::FolderLock(const std::string& folder, std::chrono::milliseconds patience)
    : path_(std::filesystem::path(folder) / ".amb-turn"), lock_(OpenToAppend(path_, patience)) {}

FolderLock::~FolderLock() {
    if (lock_ < 0) return;
    // Delete the lock file before unlocking it. Programs that wait for the lock then notice that the file no
    // longer exists, and create a new one.
    unlink(path_.c_str());
    close(lock_);
}

bool FolderLock::IsLockedByOther() const {
    return lock_ == -EWOULDBLOCK;
}

} // namespace ambrel::platform
