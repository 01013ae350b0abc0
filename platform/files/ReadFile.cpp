#include "platform/files/ReadFile.h"

#include <array>
#include <cerrno>
#include <fcntl.h>
#include <iterator>
#include <sys/stat.h>
#include <unistd.h>

namespace ambrel::platform {

namespace {

/// Returns the errno value for a file that cannot be opened, or 0 if the file does not exist.
int ReasonFor(int error, const std::string& path) {
    struct stat link;
    if (error == ENOENT && lstat(path.c_str(), &link) == 0) return ENOLINK; // a link whose target is missing
    return error == ENOENT || error == ENOTDIR ? 0 : error;
}

} // namespace

std::optional<std::string> ReadFile(const std::string& path, const IfUnreadable& ifUnreadable) {
    // Without O_NONBLOCK, opening a pipe would wait for a writer.
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    int error = file < 0 ? ReasonFor(errno, path) : 0;
    struct stat status {};
    if (file >= 0 && fstat(file, &status) == 0 && !S_ISREG(status.st_mode))
        error = S_ISDIR(status.st_mode) ? EISDIR : EINVAL;
    std::string bytes;
    std::array<char, 1 << 16> piece;
    const auto isCut = [&] { return !error && std::ssize(bytes) < status.st_size; };
    // If fewer bytes were read than the file's stated size, another program may just be writing the file. Try
    // again twice.
    for (int attempt = 0; attempt == 0 || (attempt < 3 && isCut()); ++attempt) {
        bytes.clear();
        if (attempt > 0 && (fstat(file, &status) != 0 || lseek(file, 0, SEEK_SET) != 0)) break;
        for (ssize_t count = file < 0 || error ? 0 : 1; count > 0;) {
            count = read(file, piece.data(), piece.size());
            if (count < 0) error = errno;
            if (count > 0) bytes.append(piece.data(), count);
        }
    }
    if (file >= 0) close(file);
    if (isCut()) error = EIO;
    if (error) ifUnreadable(error);
    return file < 0 || error ? std::nullopt : std::optional(std::move(bytes));
}

} // namespace ambrel::platform
