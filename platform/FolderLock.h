#pragma once

#include <chrono>
#include <string>

namespace ambrel::platform {

/// Locks a folder while a program reads and changes files in it. Other programs, also on other machines, wait
/// meanwhile. The lock is a file in the folder.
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
