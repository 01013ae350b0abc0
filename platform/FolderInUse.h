#pragma once

#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>

namespace ambrel::platform {

/// Keeps a temporary folder from the system's cleaners, which remove what nobody has used for some days: as
/// long as this object lives, the folder is locked and its files look used.
class FolderInUse {
public:
    explicit FolderInUse(const std::string& path);
    ~FolderInUse();
    FolderInUse(const FolderInUse&) = delete;
    FolderInUse& operator=(const FolderInUse&) = delete;

private:
    const int lock_;
    std::mutex mutex_;
    std::condition_variable_any ended_;
    std::jthread keeper_;
};

/// Gives all files of a folder and those below it the present time as the one when they were last read.
void LookUsed(const std::string& folder);

} // namespace ambrel::platform
