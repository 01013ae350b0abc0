#pragma once

#include <chrono>
#include <string>

namespace ambrel::platform {

/// Locks a folder while a program reads and changes files in it. Other programs that lock the same folder
/// wait meanwhile, also on other machines. The lock is a separate file in the folder, because the changed
/// files are replaced by new ones and cannot be locked themselves.
class FolderLock {
public:
    FolderLock(const std::string& nativeFolder, std::chrono::milliseconds patience);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

    /// True if another program still held the lock after `patience`.
    bool IsLockedByOther() const;

private:
    const std::string path_;
    const int lock_; ///< file descriptor, or a negative errno value, e.g. if the folder is read-only
};

} // namespace ambrel::platform
