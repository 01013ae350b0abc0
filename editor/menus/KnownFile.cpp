#include "editor/menus/KnownFile.h"

#include "engine/host/Files.h"

#include <fstream>
#include <functional>
#include <iterator>
#include <sys/stat.h>

namespace ambrel {

namespace {

bool Look(const std::string& path, int64_t& size, int64_t& time) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return false;
    size = status.st_size;
    time = status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec;
    return true;
}

size_t HashContents(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return std::hash<std::string>()({std::istreambuf_iterator<char>(file), {}});
}

} // namespace

void KnownFile::Note(const WString& name) {
    path_ = NativePath(name);
    if (Look(path_, size_, time_))
        contents_ = HashContents(path_);
    else
        path_.clear();
}

bool KnownFile::HasChanged() const {
    int64_t size = 0, time = 0;
    if (path_.empty() || !Look(path_, size, time) || (size == size_ && time == time_)) return false;
    return size != size_ || HashContents(path_) != contents_; // others may only have touched it
}

} // namespace ambrel
