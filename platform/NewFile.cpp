#include "platform/NewFile.h"

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <set>
#include <string_view>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace ambrel::platform {

namespace {

std::string FolderOf(const std::string& path) {
    return path.substr(0, path.rfind('/') + 1);
}

/// A renamed file is safe only when its folder has reached the disk too.
void FlushFolder(const std::string& path) {
    const std::string folder = FolderOf(path);
    const int descriptor = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    fsync(descriptor);
    close(descriptor);
}

/// A process that was killed while it wrote leaves its file behind. Once for each folder is enough.
void DeleteAbandoned(const std::string& folder) {
    namespace fs = std::filesystem;
    static std::set<std::string> done;
    if (!done.insert(folder).second) return;
    constexpr std::string_view Prefix = ".amb";
    std::error_code error;
    for (fs::directory_iterator entry(folder.empty() ? "." : folder, error), end; !error && entry != end;
         entry.increment(error)) {
        const std::string name = entry->path().filename();
        if (!name.starts_with(Prefix) || name.find('-') == name.npos) continue;
        const pid_t owner = std::atoi(name.c_str() + Prefix.size());
        if (owner <= 0 || kill(owner, 0) == 0 || errno != ESRCH) continue;
        // The owner may run on another machine, which shares the folder.
        const int file = open(entry->path().c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW);
        if (file < 0) continue;
        if (flock(file, LOCK_EX | LOCK_NB) == 0) unlink(entry->path().c_str());
        close(file);
    }
}

} // namespace

NewFile::NewFile(std::string nativePath, bool durable) : path_(std::move(nativePath)), durable_(durable) {
    // A link stays a link; the file it leads to is replaced.
    if (char* target = realpath(path_.c_str(), nullptr)) {
        path_ = target;
        std::free(target);
    }
    Open();
    if (descriptor_ < 0) Fail();
}

void NewFile::Open() {
    struct stat old;
    const bool exists = stat(path_.c_str(), &old) == 0;
    if (exists && !S_ISREG(old.st_mode)) {
        descriptor_ = open(path_.c_str(), O_RDWR | O_CLOEXEC);
        return;
    }
    // Renaming would replace a write-protected file without a word.
    if (exists && access(path_.c_str(), W_OK) != 0) return;
    DeleteAbandoned(FolderOf(path_));
    static int count = 0;
    do {
        temporary_ = FolderOf(path_) + ".amb" + std::to_string(getpid()) + '-' + std::to_string(++count);
        descriptor_ = open(temporary_.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, exists ? 0600 : 0666);
    } while (descriptor_ < 0 && errno == EEXIST);
    if (descriptor_ >= 0) flock(descriptor_, LOCK_EX | LOCK_NB); // says that somebody is writing
    if (descriptor_ < 0)
        temporary_.clear();
    else if (exists && fchmod(descriptor_, old.st_mode & 07777) != 0)
        Fail();
}

NewFile::~NewFile() {
    if (descriptor_ >= 0) close(descriptor_);
    if (!temporary_.empty()) unlink(temporary_.c_str());
}

bool NewFile::Fail() {
    error_ = errno;
    return false;
}

bool NewFile::Write(const void* bytes, size_t count) {
    const char* next = static_cast<const char*>(bytes);
    while (count > 0) {
        const ssize_t written = write(descriptor_, next, count);
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) return Fail();
        next += written;
        count -= written;
    }
    return true;
}

bool NewFile::Commit() {
    if (descriptor_ < 0 || error_ != 0) return false;
    if (temporary_.empty()) return true;
    if (durable_ && fsync(descriptor_) != 0) return Fail();
    // Some file systems tell only now that there was no room.
    if (close(std::exchange(descriptor_, -1)) != 0) return Fail();
    if (rename(temporary_.c_str(), path_.c_str()) != 0) return Fail();
    temporary_.clear();
    if (durable_) FlushFolder(path_);
    return true;
}

} // namespace ambrel::platform
