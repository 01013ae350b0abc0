#include "engine/host/files/FileEdition.h"

#include "engine/host/files/Files.h"

#include <sys/stat.h>

namespace ambrel {

FileEdition ReadFileEdition(const WString& name) {
    struct stat status;
    if (stat(NativePath(name).c_str(), &status) != 0) return {};
    return {status.st_dev, status.st_ino, status.st_size,
            status.st_mtim.tv_sec * int64_t{1'000'000'000} + status.st_mtim.tv_nsec};
}

} // namespace ambrel
