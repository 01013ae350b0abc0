#include "platform/FolderTurn.h"

#include "platform/AppendFile.h"

#include <cerrno>
#include <filesystem>
#include <unistd.h>

namespace ambrel::platform {

FolderTurn::FolderTurn(const std::string& folder, std::chrono::milliseconds patience)
    : path_(std::filesystem::path(folder) / ".amb-turn"), lock_(OpenToAppend(path_, patience)) {}

FolderTurn::~FolderTurn() {
    if (lock_ < 0) return;
    unlink(path_.c_str()); // first: who waits for this one then sees that he needs another
    close(lock_);
}

bool FolderTurn::IsWithOther() const {
    return lock_ == -EWOULDBLOCK;
}

} // namespace ambrel::platform
