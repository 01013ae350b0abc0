#pragma once

#include <chrono>
#include <string>

namespace ambrel::platform {

/// Locks a folder for read-modify-write changes of its files by several programs, also on different machines.
/// A file that is replaced cannot be locked itself, so a lock file beside it is used. There is one lock for
/// the whole folder, because with a lock for each file, two programs could block each other.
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
