#include "platform/files/NewFile.h"

#include "platform/Clock.h"
#include "platform/files/FolderIndex.h"
#include "platform/files/MountedFolder.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <iterator>
#include <mutex>
#include <set>
#include <string_view>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>
#include <utility>
#include <vector>

namespace ambrel::platform {

namespace {

std::string FolderOf(const std::string& path) {
    return path.substr(0, path.rfind('/') + 1);
}

/// Makes sure that the new name of a file has reached the disk after it was renamed. Names are stored in the
/// folder, so the folder is flushed.
void FlushFolder(const std::string& path) {
    const std::string folder = FolderOf(path);
    const int descriptor = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    fsync(descriptor);
    close(descriptor);
}

/// Part of the name of a safety copy. It contains the old contents of a file while the file is overwritten.
constexpr std::string_view SafetyMark = ".old-";
/// Permissions of a safety copy. The sticky bit, which nobody sets on files, distinguishes it from a user's
/// file with a similar name.
constexpr mode_t SafetyRights = 0600 | S_ISVTX;

/// Deletes a temporary file or folder if the process that created it has ended.
void DeleteUnlessUsed(const std::string& path, pid_t owner) {
    if (owner <= 0 || kill(owner, 0) == 0 || errno != ESRCH) return;
    // If the process runs on another machine that shares the folder, it keeps the file locked. Open the file
    // to test this.
    const int file = open(path.c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW);
    struct stat made;
    if (file < 0 && errno == EISDIR && stat(path.c_str(), &made) == 0 && made.st_mtime < time(nullptr) - 3600)
        // Delete a temporary folder that is more than an hour old. Its process must have ended, because
        // processes rename such a folder immediately after creating it.
        rmdir(path.c_str());
    if (file < 0) return;
    if (flock(file, LOCK_EX | LOCK_NB) == 0) unlink(path.c_str());
    close(file);
}

/// Protects the following sets of names, which several threads use, e.g. when a package is unpacked in the
/// background.
std::mutex abandoned;
/// Safety copies found in folders, left by processes that were killed while writing. Such a copy may be the
/// only intact version of a file.
std::set<std::string> safetyCopies;

/// Deletes temporary files left by processes that were killed while writing. Searches each folder only once,
/// unless `again` is set.
void DeleteAbandoned(const std::string& folder, bool again = false) {
    namespace fs = std::filesystem;
    const std::lock_guard lock(abandoned);
    static std::set<std::string> done;
    if (!done.insert(folder).second && !again) return;
    constexpr std::string_view Prefix = ".amb";
    std::error_code error;
    for (fs::directory_iterator entry(folder.empty() ? "." : folder, error), end; !error && entry != end;
         entry.increment(error)) {
        const std::string name = entry->path().filename();
        if (name.starts_with(Prefix) && name.find('-') != name.npos)
            DeleteUnlessUsed(folder + name, std::atoi(name.c_str() + Prefix.size()));
        else if (name.find(SafetyMark) != name.npos)
            safetyCopies.insert(folder + name);
    }
}

/// Deletes the safety copies of a file that has been written completely.
void DeleteSafetyCopies(const std::string& path) {
    const std::lock_guard lock(abandoned);
    const std::string start = path + std::string(SafetyMark);
    auto copy = safetyCopies.lower_bound(start);
    while (copy != safetyCopies.end() && copy->starts_with(start)) {
        const std::string owner = copy->substr(start.size());
        struct stat status;
        const bool isCopy = owner.find_first_not_of("0123456789") == owner.npos &&
                            lstat(copy->c_str(), &status) == 0 && status.st_mode == (S_IFREG | SafetyRights);
        if (isCopy) DeleteUnlessUsed(*copy, std::atoi(owner.c_str()));
        copy = safetyCopies.erase(copy);
    }
}

/// Copies owner, group, permissions and access list of the old file to the new one. Returns false if that is
/// not allowed.
bool TakeOver(const struct stat& old, const std::string& oldPath, int newFile) {
    struct stat now;
    if (fstat(newFile, &now) != 0) return false;
    if ((now.st_uid != old.st_uid || now.st_gid != old.st_gid) &&
        fchown(newFile, old.st_uid, old.st_gid) != 0)
        return false;
    // If the permissions are already right, do not set them: some network shares refuse this.
    if (now.st_mode != old.st_mode && fchmod(newFile, old.st_mode & 07777) != 0) return false;
    // Name of the file attribute that contains the access control list.
    constexpr char Rights[] = "system.posix_acl_access";
    std::array<char, 4096> rights;
    const ssize_t size = getxattr(oldPath.c_str(), Rights, rights.data(), rights.size());
    if (size < 0) return errno == ENODATA || errno == ENOTSUP;
    return fsetxattr(newFile, Rights, rights.data(), size, 0) == 0;
}

/// Returns the permissions for `made`, a new file or folder. Everyone who may write into `folder` may also
/// write into `made`.
mode_t SharedRights(const struct stat& folder, const struct stat& made) {
    const bool isFolder = S_ISDIR(made.st_mode);
    const mode_t all = isFolder ? S_IRWXO : S_IROTH | S_IWOTH;
    mode_t rights = made.st_mode & 07777;
    // Let the group of `made` write if its members may write into `folder`. If `folder` belongs to another
    // group, its permissions for all other users decide this.
    if (folder.st_mode & (folder.st_gid == made.st_gid ? S_IWGRP : S_IWOTH)) rights |= all << 3;
    if (folder.st_mode & S_IWOTH) rights |= all;
    return isFolder ? rights | (folder.st_mode & S_ISVTX) : rights;
}

/// Returns the status of a folder with fewer permissions, so that SharedRights lets at most the group write
/// into new files, never all users. If the folder has the sticky bit, the group may not write either, because
/// its members may not replace each other's files there.
struct stat ForGroup(struct stat folder) {
    if (folder.st_mode & S_ISVTX) folder.st_mode &= ~(S_ISVTX | S_IWGRP);
    folder.st_mode &= ~S_IWOTH;
    return folder;
}

void ShareAs(const std::string& folder, int made) {
    struct stat place, status;
    if (stat(folder.empty() ? "." : folder.c_str(), &place) != 0 || fstat(made, &status) != 0) return;
    // If only a group may write into the folder, give the new file to that group. Otherwise it would belong
    // to the user's main group.
    const bool isForGroup = (place.st_mode & (S_IWGRP | S_IWOTH)) == S_IWGRP;
    if (isForGroup && fchown(made, -1, place.st_gid) == 0) status.st_gid = place.st_gid;
    fchmod(made, SharedRights(place, status));
}

void ShareWithGroupOf(const std::string& folder, int made) {
    struct stat place, status;
    if (stat(folder.empty() ? "." : folder.c_str(), &place) == 0 && fstat(made, &status) == 0 &&
        status.st_mode & S_IRGRP)
        fchmod(made, SharedRights(ForGroup(place), status));
}

/// Replaces the contents of the file `to` by those of the file `from`. If the disk is full, `to` stays
/// unchanged.
bool CopyContents(int from, int to) {
    struct stat source, target;
    if (fstat(from, &source) != 0 || fstat(to, &target) != 0) return false;
    if (source.st_size > target.st_size) {
        const int error = posix_fallocate(to, 0, source.st_size);
        if (error != 0 && error != EOPNOTSUPP && error != EINVAL) {
            const bool restored = ftruncate(to, target.st_size) == 0;
            errno = restored ? error : errno;
            return false;
        }
    }
    std::vector<char> buffer(1 << 20);
    off_t at = 0;
    while (at < source.st_size) {
        const ssize_t count = pread(from, buffer.data(), buffer.size(), at);
        if (count == 0) errno = EIO; // another program has truncated the file
        if (count <= 0) return false;
        for (ssize_t done = 0; done < count;) {
            const ssize_t written = pwrite(to, buffer.data() + done, count - done, at + done);
            if (written < 0 && errno != EINTR) return false;
            done += std::max<ssize_t>(written, 0);
        }
        at += count;
    }
    return ftruncate(to, source.st_size) == 0;
}

} // namespace

std::string ErrorText(int error) {
    if (error == ENOLINK) return "It is a link to a file that cannot be reached";
    return IsDiskUnavailable(error) ? "The disk does not answer" : std::strerror(error);
}

std::string WriteErrorText(int error) {
    // FAT, exFAT and NTFS disks return EINVAL for such names.
    return error == EINVAL ? "File names on this disk cannot contain ? : * \" < > | or end in a dot"
                           : ErrorText(error);
}

bool IsDiskUnavailable(int error) {
    constexpr int Errors[] = {EIO, ESTALE, ETIMEDOUT, ENOTCONN, EHOSTDOWN, EHOSTUNREACH};
    return std::ranges::find(Errors, error) != std::end(Errors);
}

static void MakeFolder(const std::string& path, void (*share)(const std::string& around, int made)) {
    const std::string around = std::filesystem::path(path).parent_path();
    if (path.empty() || path == around || access(path.c_str(), F_OK) == 0) return;
    MakeFolder(around, share);
    // If `path` ends with a slash, the call above has already created the folder.
    if (access(path.c_str(), F_OK) == 0) return;
    DeleteAbandoned(std::filesystem::path(around) / "");
    // Create the folder under a temporary name, set its permissions, and rename it. Otherwise, other users
    // could find the folder before they may write into it.
    const std::string own = std::filesystem::path(around) / (".amb" + std::to_string(getpid()) + "-folder");
    std::string fresh = own;
    for (int number = 1; mkdir(fresh.c_str(), 0777) != 0; ++number) {
        constexpr int Most = 100; // give up after this number of names that are already taken
        if (errno != EEXIST || number == Most) return;
        fresh = own + std::to_string(number);
    }
    if (const int made = open(fresh.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC); made >= 0) {
        share(around, made);
        close(made);
    }
    if (rename(fresh.c_str(), path.c_str()) != 0) rmdir(fresh.c_str());
}

void MakeSharedFolder(const std::string& path) {
    MakeFolder(path, ShareAs);
}
void MakeGroupFolder(const std::string& path) {
    MakeFolder(path, ShareWithGroupOf);
}

void ShareWithGroup(const std::string& file, const std::string& folder) {
    const int made = open(file.c_str(), O_RDONLY | O_NOFOLLOW | O_CLOEXEC);
    if (made < 0) return;
    ShareWithGroupOf(folder, made);
    close(made);
}

NewFile::NewFile(std::string nativePath, bool durable) : path_(std::move(nativePath)), durable_(durable) {
    std::error_code noLink;
    if (IsDiskRemoved(path_)) {
        errno = ENOTCONN;
    } else if (char* target = realpath(path_.c_str(), nullptr)) {
        // If the path is a symbolic link, keep the link and replace the file to which it refers.
        path_ = target;
        std::free(target);
        Open();
    } else if (std::filesystem::is_symlink(path_, noLink)) {
        errno = ENOLINK; // the target of the link is missing, perhaps on a removed disk
    } else {
        Open();
    }
    if (descriptor_ < 0) StoreSystemError();
}

void NewFile::Open() {
    struct stat old;
    const bool exists = stat(path_.c_str(), &old) == 0;
    if (exists && !S_ISREG(old.st_mode)) {
        descriptor_ = open(path_.c_str(), O_RDWR | O_CLOEXEC);
        return;
    }
    // Refuse write-protected files, because renaming would replace them without an error.
    if (exists && access(path_.c_str(), W_OK) != 0) return;
    const std::string folder = FolderOf(path_);
    DeleteAbandoned(folder);
    isFirst_ = !exists;
    if (CreateTemporaryFile(folder, exists ? 0600 : 0666)) {
        replacesOld_ = !exists || (old.st_nlink == 1 && TakeOver(old, path_, descriptor_));
    } else if (exists && (errno == EACCES || errno == EPERM)) {
        replacesOld_ = false;
        CreateTemporaryFile(NativePath(platform::TemporaryFolder()), 0600);
    }
}

bool NewFile::CreateTemporaryFile(const std::string& folder, unsigned mode) {
    static std::atomic<int> count = 0;
    do {
        temporary_ = folder + ".amb" + std::to_string(getpid()) + '-' + std::to_string(++count);
        descriptor_ = open(temporary_.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    } while (descriptor_ < 0 && errno == EEXIST);
    if (descriptor_ < 0)
        temporary_.clear();
    else
        // Lock the temporary file, so that other processes can see that it is still in use.
        flock(descriptor_, LOCK_EX | LOCK_NB);
    return descriptor_ >= 0;
}

NewFile::~NewFile() {
    if (descriptor_ >= 0) close(descriptor_);
    if (!temporary_.empty()) unlink(temporary_.c_str());
}

bool NewFile::StoreSystemError() {
    error_ = errno;
    return false;
}

void NewFile::ShareWithFolderWriters() {
    if (isFirst_) ShareAs(FolderOf(path_), descriptor_);
}

void NewFile::ShareWithGroup() {
    if (isFirst_) ShareWithGroupOf(FolderOf(path_), descriptor_);
}

bool NewFile::Write(const void* bytes, size_t count) {
    if (descriptor_ < 0) return false; // the constructor has already stored the error
    const char* next = static_cast<const char*>(bytes);
    while (count > 0) {
        const ssize_t written = write(descriptor_, next, count);
        if (written < 0 && errno == EINTR) continue;
        if (written < 0) return StoreSystemError();
        next += written;
        count -= written;
    }
    return true;
}

/// Creates or opens a complete copy of the old contents. If an earlier save failed, its copy is reused,
/// because it may be the only intact version.
static int OpenSafetyCopy(const std::string& name, int old) {
    constexpr int Mode = O_RDWR | O_CLOEXEC | O_NOFOLLOW;
    if (const int left = open(name.c_str(), Mode); left >= 0 || errno != ENOENT) return left;
    NewFile copy(name);
    fchmod(copy.FileDescriptor(), 0600);
    // Set the sticky bit separately, because some file systems do not support it.
    fchmod(copy.FileDescriptor(), SafetyRights);
    if (!copy.Error() && CopyContents(old, copy.FileDescriptor()) && copy.Commit())
        return open(name.c_str(), Mode);
    if (copy.Error()) errno = copy.Error();
    return -1;
}

/// Opens and locks a file for writing. Waits up to two seconds if another program has locked it. If that
/// program has replaced the file meanwhile, opens the new file.
static int OpenAlone(const std::string& path) {
    using namespace std::chrono_literals;
    Clock& clock = Clock::Current();
    const Clock::Duration end = clock.Now() + 2s;
    for (;;) {
        const int file = open(path.c_str(), O_RDWR | O_CLOEXEC);
        if (file < 0) return file;
        // Some file systems do not support locks, and some programs never release them. So continue without
        // the lock after a while.
        while (flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK && clock.Now() < end)
            clock.Sleep(5ms);
        struct stat opened, named;
        const bool isReplaced = fstat(file, &opened) == 0 && stat(path.c_str(), &named) == 0 &&
                                (opened.st_ino != named.st_ino || opened.st_dev != named.st_dev);
        if (!isReplaced || clock.Now() >= end) return file;
        close(file);
    }
}

/// Writes the new contents into the old file. Until that is complete, a copy of the old contents is kept
/// under a name that the user can recognise. The copy is beside the file, or in the temporary folder if the
/// user may not create files there.
bool NewFile::OverwriteOldFile() {
    const std::string place = FolderOf(path_);
    std::string safe = FolderOf(temporary_) + path_.substr(place.size());
    // If the safety copy is not beside the file but in the temporary folder, add a number made from the
    // file's folder. Otherwise, two files with the same name could get the same safety copy.
    if (FolderOf(temporary_) != place) safe += '-' + std::to_string(std::hash<std::string>()(place));
    const std::string safety = safe + std::string(SafetyMark) + std::to_string(getpid());
    const int old = OpenAlone(path_);
    if (old < 0) return errno == ETXTBSY ? ReplaceRunningProgram() : StoreSystemError();
    const int copy = OpenSafetyCopy(safety, old);
    // Lock the safety copy. Continue without a lock if the file system does not support locks.
    bool written = copy >= 0 && (flock(copy, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK);
    if (written) {
        written = CopyContents(descriptor_, old) && (!durable_ || fsync(old) == 0);
        if (!written) StoreSystemError();
        // Delete the safety copy, unless writing has failed and the old contents cannot be restored either.
        if (written || CopyContents(copy, old)) unlink(safety.c_str());
    } else {
        StoreSystemError();
    }
    if (copy >= 0) close(copy);
    if (close(old) != 0 || !written) return false;
    DeleteAbandoned(FolderOf(temporary_), true);
    DeleteSafetyCopies(safe);
    return true;
}

/// Replaces a program of another user by a new file, because the system does not allow writing to a running
/// program. Group and permissions are kept, but the new file belongs to this user.
bool NewFile::ReplaceRunningProgram() {
    struct stat old;
    if (stat(path_.c_str(), &old) == 0 && old.st_nlink == 1) {
        old.st_uid = geteuid();
        old.st_mode &= ~(S_ISUID | S_ISGID); // these would apply to the new owner
        replacesOld_ = TakeOver(old, path_, descriptor_);
        if (replacesOld_ && Commit()) return true;
    }
    errno = ETXTBSY;
    return StoreSystemError();
}

/// Flushes and closes the temporary file.
bool NewFile::Finish() {
    if (durable_ && fsync(descriptor_) != 0) return StoreSystemError();
    // Some network disks report a full disk only when the file is closed.
    return close(std::exchange(descriptor_, -1)) == 0 || StoreSystemError();
}

bool NewFile::CommitWithoutReplacing() {
    if (descriptor_ < 0 || error_ != 0 || !Finish()) return false;
    // Fail if there was a file of this name when this object was created, even if it has been deleted since.
    // The temporary file has the permissions of that old file, not those of a new one.
    if (!isFirst_) {
        errno = EEXIST;
        return StoreSystemError();
    }
    // Rename the file, but do not replace an existing one. Some file systems do not support this. There,
    // create a hard link instead.
    if (renameat2(AT_FDCWD, temporary_.c_str(), AT_FDCWD, path_.c_str(), RENAME_NOREPLACE) == 0) {
        temporary_.clear();
    } else if (errno != EINVAL || link(temporary_.c_str(), path_.c_str()) != 0) {
        return StoreSystemError();
    }
    FolderSnapshot::Add(path_);
    if (durable_) FlushFolder(path_);
    return true;
}

bool NewFile::Commit() {
    if (descriptor_ < 0 || error_ != 0) return false;
    if (temporary_.empty()) return true;
    if (!replacesOld_) return OverwriteOldFile();
    if (!Finish()) return false;
    if (rename(temporary_.c_str(), path_.c_str()) != 0) return StoreSystemError();
    temporary_.clear();
    FolderSnapshot::Add(path_);
    if (durable_) FlushFolder(path_);
    DeleteSafetyCopies(path_);
    return true;
}

} // namespace ambrel::platform
