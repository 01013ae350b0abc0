#include "editor/menus/KnownFile.h"

#include "engine/host/Files.h"

#include <fstream>
#include <iterator>
#include <sys/stat.h>
#include <vector>
#include <zlib.h>

namespace ambrel {

namespace {

bool Look(const std::string& path, int64_t& size, int64_t& time) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return false;
    size = status.st_size;
    time = status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec;
    return true;
}

/// Piece by piece: a published file may hold long films.
uint32_t SumOfContents(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> piece(1 << 20);
    uint32_t sum = 0;
    while (file.read(piece.data(), std::ssize(piece)), file.gcount() > 0)
        sum = static_cast<uint32_t>(
            crc32(sum, reinterpret_cast<const Bytef*>(piece.data()), static_cast<uInt>(file.gcount())));
    return sum;
}

} // namespace

void KnownFile::Note(const WString& name) {
    path_ = NativePath(name);
    if (Look(path_, size_, time_))
        contents_ = SumOfContents(path_);
    else
        path_.clear();
}

bool KnownFile::HasChanged() const {
    int64_t size = 0, time = 0;
    if (path_.empty() || !Look(path_, size, time) || (size == size_ && time == time_)) return false;
    return size != size_ || SumOfContents(path_) != contents_; // others may only have touched it
}

} // namespace ambrel
