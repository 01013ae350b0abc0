#include "platform/files/MountedFolder.h"

#include <mutex>
#include <set>
#include <sys/stat.h>

namespace ambrel::platform {

namespace {

std::mutex access;
std::set<std::string> remembered;

enum class Disk { Unknown, OfItsOwn, OfTheFolderAround };

Disk DiskOf(const std::string& folder) {
    struct stat inside, around;
    if (stat(folder.c_str(), &inside) != 0 || stat((folder + "/..").c_str(), &around) != 0)
        return Disk::Unknown;
    return inside.st_dev == around.st_dev ? Disk::OfTheFolderAround : Disk::OfItsOwn;
}

std::string WithoutSlash(const std::string& folder) {
    return folder.substr(0, folder.find_last_not_of('/') + 1);
}

} // namespace

void RememberMountedDisk(const std::string& nativeFolder) {
    const std::string folder = WithoutSlash(nativeFolder);
    if (folder.empty() || DiskOf(folder) != Disk::OfItsOwn) return;
    const std::lock_guard lock(access);
    remembered.insert(folder);
}

bool IsDiskRemoved(const std::string& nativePath) {
    const std::string folder = WithoutSlash(nativePath.substr(0, nativePath.rfind('/') + 1));
    {
        const std::lock_guard lock(access);
        if (!remembered.contains(folder)) return false;
    }
    return DiskOf(folder) == Disk::OfTheFolderAround;
}

} // namespace ambrel::platform
