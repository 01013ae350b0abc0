#include "platform/AppendFile.h"

#include "platform/Clock.h"

#include <cctype>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace ambrel::platform {

namespace {

struct OpenFile {
    int descriptor;
    ~OpenFile() {
        if (descriptor >= 0) close(descriptor);
    }
};

/// As files end that somebody has typed.
bool EndsInText(int file, off_t size) {
    char last = 0;
    if (size == 0 || pread(file, &last, 1, size - 1) != 1) return false;
    return last == '"' || last & 0x80 || std::isalnum(last);
}

} // namespace

int AppendEntry(const std::string& path, std::string_view entry, std::string_view separator,
                std::chrono::milliseconds patience) {
    using namespace std::chrono_literals;
    Clock& clock = Clock::Current();
    const Clock::Duration end = clock.Now() + patience;
    struct stat opened, named;
    for (;;) {
        const OpenFile file{open(path.c_str(), O_RDWR | O_APPEND | O_CREAT | O_CLOEXEC, 0666)};
        if (file.descriptor < 0) return errno;
        while (flock(file.descriptor, LOCK_EX | LOCK_NB) != 0) {
            if (errno != EWOULDBLOCK && errno != EINTR) break; // some file systems know no locks
            if (clock.Now() >= end) return EWOULDBLOCK;
            clock.Sleep(5ms);
        }
        if (fstat(file.descriptor, &opened) != 0) return errno;
        // While this process waited, another file may have taken the name.
        if (stat(path.c_str(), &named) != 0 || named.st_ino != opened.st_ino || named.st_dev != opened.st_dev)
            continue;

        std::string bytes(EndsInText(file.descriptor, opened.st_size) ? separator : "");
        bytes += entry;
        const ssize_t written = write(file.descriptor, bytes.data(), bytes.size());
        if (written == static_cast<ssize_t>(bytes.size())) return 0;
        const int error = written < 0 ? errno : ENOSPC;
        if (written > 0 && ftruncate(file.descriptor, opened.st_size) != 0) return errno;
        return error;
    }
}

} // namespace ambrel::platform
