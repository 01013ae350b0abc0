#include "engine/host/files/FileState.h"

#include "engine/host/files/Files.h"

#include "platform/files/NewFile.h"

#include <cerrno>
#include <fstream>
#include <iterator>
#include <sys/stat.h>
#include <vector>
#include <zlib.h>

namespace ambrel {

namespace {

FileState Look(const std::string& path, const IfUnreadable& ifAway = TreatAsEmpty) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) {
        if (platform::IsDiskUnavailable(errno)) ifAway(errno);
        return {};
    }
    if (!S_ISREG(status.st_mode)) return {};
    return {.size = status.st_size,
            .time = status.st_mtim.tv_sec * int64_t{1'000'000'000} + status.st_mtim.tv_nsec};
}

/// Returns the checksum of a file. Reads in blocks, because published files may contain long films.
uint32_t SumOfContents(const std::string& path, const std::function<void()>& step) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> piece(1 << 20);
    uint32_t sum = 0;
    while (file.read(piece.data(), std::ssize(piece)), file.gcount() > 0) {
        sum = static_cast<uint32_t>(
            crc32(sum, reinterpret_cast<const Bytef*>(piece.data()), static_cast<uInt>(file.gcount())));
        if (step) step();
    }
    return sum;
}

} // namespace

FileState FileState::Of(const WString& name, const std::function<void()>& step) {
    const std::string path = NativePath(name);
    FileState state = Look(path);
    if (state.size >= 0) state.contents = SumOfContents(path, step);
    return state;
}

bool FileState::IsFileUnchanged(const WString& name, const IfUnreadable& ifAway) const {
    const std::string path = NativePath(name);
    const FileState now = Look(path, ifAway);
    if (now.size != size) return false;
    return now.time == time || SumOfContents(path, {}) == contents;
}

} // namespace ambrel
