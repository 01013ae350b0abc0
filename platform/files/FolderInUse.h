#pragma once

#include <condition_variable>
#include <mutex>
#include <string>
#include <thread>

namespace ambrel::platform {

/// Protects a temporary folder from cleaning services, which delete files unused for some days. During the
/// lifetime of this object, the folder is locked and the access times of its files are renewed.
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

/// Sets the access time of all files in the folder and its subfolders to now.
void MarkFilesAsUsed(const std::string& folder);

} // namespace ambrel::platform
