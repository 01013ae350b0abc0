#include "platform/files/FolderInUse.h"

#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>

namespace ambrel::platform {

namespace {

int LockFolder(const std::string& path) {
    const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) flock(folder, LOCK_SH | LOCK_NB);
    return folder;
}

} // namespace

FolderInUse::FolderInUse(const std::string& path) : lock_(LockFolder(path)) {
    try {
        keeper_ = std::jthread([this, path](const std::stop_token& stop) {
            // Time between two updates of the access times. It can be long, because services that clean up
            // temporary folders only delete files unused for at least a day.
            constexpr std::chrono::hours Rest{6};
            std::unique_lock lock(mutex_);
            while (!ended_.wait_for(lock, stop, Rest, [&stop] { return stop.stop_requested(); }))
                MarkFilesAsUsed(path);
        });
    } catch (const std::system_error&) {
        // If no thread can be started, the folder is only protected by the lock.
    }
}

FolderInUse::~FolderInUse() {
    keeper_.request_stop();
    if (keeper_.joinable()) keeper_.join();
    if (lock_ >= 0) close(lock_);
}

void MarkFilesAsUsed(const std::string& folder) {
    // Change only the access time: other programs use the modification time to detect changed files.
    constexpr timespec ReadNow[] = {{0, UTIME_NOW}, {0, UTIME_OMIT}};
    std::error_code error;
    utimensat(AT_FDCWD, folder.c_str(), ReadNow, 0);
    for (std::filesystem::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error))
        utimensat(AT_FDCWD, entry->path().c_str(), ReadNow, AT_SYMLINK_NOFOLLOW);
}

} // namespace ambrel::platform
