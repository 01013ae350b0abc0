#include "platform/files/AppendFile.h"

#include "platform/Clock.h"
#include "platform/Unicode.h"
#include "platform/files/MountedFolder.h"
#include "platform/files/NewFile.h"

#include <cctype>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace ambrel::platform {

namespace {

struct OpenFile {
    int descriptor;
    ~OpenFile() {
        if (descriptor >= 0) close(descriptor);
    }
};

/// Encoding of a text file: single bytes, e.g. UTF-8, or UTF-16 with the low or the high byte first. Some
/// office programs save tables as UTF-16.
enum class Units { Bytes, LowFirst, HighFirst };

Units UnitsOf(int file) {
    uint8_t mark[2] = {};
    if (pread(file, mark, sizeof(mark), 0) != sizeof(mark)) return Units::Bytes;
    if (mark[0] == 0xFF && mark[1] == 0xFE) return Units::LowFirst;
    return mark[0] == 0xFE && mark[1] == 0xFF ? Units::HighFirst : Units::Bytes;
}

std::string Stored(const std::string& text, Units units) {
    if (units == Units::Bytes) return text;
    std::string stored;
    for (const char16_t unit : ToUtf16(text)) {
        const char low = static_cast<char>(unit & 0xFF), high = static_cast<char>(unit >> 8);
        stored += units == Units::LowFirst ? low : high;
        stored += units == Units::LowFirst ? high : low;
    }
    return stored;
}

/// True if the last line or field of the file is not yet ended by a line break or separator, e.g. because the
/// file was typed by hand. A file that contains only a byte order mark counts as empty.
bool EndsInText(int file, off_t size, Units units) {
    constexpr std::string_view utf8Mark = "\xEF\xBB\xBF";
    constexpr int utf16Mark = 0xFEFF;
    char start[utf8Mark.size()] = {};
    if (size == sizeof(start) && pread(file, start, sizeof(start), 0) == size &&
        std::string_view(start, sizeof(start)) == utf8Mark)
        return false;
    uint8_t last[2] = {};
    const off_t length = units == Units::Bytes ? 1 : 2;
    if (size < length || pread(file, last, length, size - length) != length) return false;
    const int letter = units == Units::HighFirst ? last[0] << 8 | last[1] : last[1] << 8 | last[0];
    if (letter >= 0x80) return letter != utf16Mark;
    // Besides letters and digits, a text can end with these punctuation marks. Any other mark, e.g. a comma,
    // counts as a separator.
    constexpr std::string_view endsOfTexts = "\"!?)]}%'";
    return std::isalnum(letter) || endsOfTexts.find(static_cast<char>(letter)) != endsOfTexts.npos;
}

/// Returns 0, or an errno value if the written data cannot be stored. Network disks report a full disk only
/// when a file is closed. So this function closes a duplicate of the descriptor, and `file` itself stays
/// open.
int Deliver(int file) {
    const int same = fcntl(file, F_DUPFD_CLOEXEC, 0);
    return same < 0 || close(same) == 0 ? 0 : errno;
}

} // namespace

int OpenToAppend(const std::string& path, std::chrono::milliseconds patience) {
    using namespace std::chrono_literals;
    if (IsDiskRemoved(path)) return -ENOTCONN;
    Clock& clock = Clock::Current();
    const Clock::Duration end = clock.Now() + patience;
    struct stat opened, named;
    // Open an existing file without O_CREAT. With it, many systems refuse a file of another user if everybody
    // may write into the folder.
    for (int mode = O_RDWR | O_APPEND | O_CLOEXEC;;) {
        OpenFile file{open(path.c_str(), mode, 0666)};
        if (file.descriptor < 0 && errno == ENOENT && !(mode & O_CREAT)) {
            // Create the file with its final permissions in one step, because other users may open it at the
            // same moment.
            NewFile first(path, false);
            first.ShareWithFolderWriters();
            const bool isThere = first.CommitWithoutReplacing() || first.Error() == EEXIST;
            if (!isThere || clock.Now() >= end) mode |= O_CREAT;
            continue;
        }
        if (file.descriptor < 0) return -errno;
        while (flock(file.descriptor, LOCK_EX | LOCK_NB) != 0) {
            if (errno != EWOULDBLOCK && errno != EINTR)
                break; // continue without a lock if the file system does not support locks
            if (clock.Now() >= end) return -EWOULDBLOCK;
            clock.Sleep(5ms);
        }
        // Check whether another process has replaced the file while this one waited for the lock.
        int error = 0;
        if (fstat(file.descriptor, &opened) != 0 || stat(path.c_str(), &named) != 0)
            error = errno;
        else if (named.st_ino != opened.st_ino || named.st_dev != opened.st_dev)
            error = EWOULDBLOCK;
        if (error == 0) return std::exchange(file.descriptor, -1);
        if (clock.Now() >= end) return -error;
        clock.Sleep(1ms);
    }
}

int AppendEntry(const std::string& path, std::string_view entry, std::string_view separator,
                std::chrono::milliseconds patience) {
    const bool isNew = access(path.c_str(), F_OK) != 0;
    const OpenFile file{OpenToAppend(path, patience)};
    if (file.descriptor < 0) return -file.descriptor;
    struct stat opened;
    if (fstat(file.descriptor, &opened) != 0) return errno;
    const Units units = UnitsOf(file.descriptor);
    std::string text(EndsInText(file.descriptor, opened.st_size, units) ? separator : "");
    std::string bytes = Stored(text += entry, units);
    // A UTF-16 file with an odd length was cut off in the middle of a character. Complete it, otherwise the
    // new text would be unreadable.
    if (units != Units::Bytes && opened.st_size % 2 != 0) bytes.insert(0, 1, '\0');
    const ssize_t written = write(file.descriptor, bytes.data(), bytes.size());
    const bool isWhole = written == static_cast<ssize_t>(bytes.size());
    const int error = written < 0 ? errno : isWhole ? Deliver(file.descriptor) : ENOSPC;
    if (error == 0) return 0;
    if (isNew && opened.st_size == 0)
        unlink(path.c_str());
    else if (written > 0 && ftruncate(file.descriptor, opened.st_size) != 0)
        return errno;
    return error;
}

} // namespace ambrel::platform
