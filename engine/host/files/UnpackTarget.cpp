#include "engine/host/files/UnpackTarget.h"

#include "engine/host/files/Files.h"
#include "engine/host/files/TemporaryFolder.h"

#include "platform/Unicode.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <cerrno>
#include <sys/stat.h>

namespace ambrel {

namespace {

bool IsRealFolder(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

/// Checks one part of a path from an archive. Returns false if it leads up ("..") or to another drive, or
/// contains a zero character.
bool IsHarmless(std::u16string_view part) {
    return !part.empty() && part != u"." && part != u".." && part.find(u'\0') == part.npos &&
           !(part.size() > 1 && part[1] == u':');
}

/// True if the name from an archive is relative and within limits that normal archives never exceed.
bool IsSensible(std::u16string_view name) {
    constexpr size_t longestName = 1000;
    constexpr int deepestFolder = 60;
    return !name.starts_with(u'\\') && name.size() <= longestName &&
           std::ranges::count(name, u'\\') <= deepestFolder;
}

/// Replaces slashes by backslashes, because archives may contain both.
std::u16string Normalised(const WString& entryName) {
    std::u16string name = entryName.Utf16Text();
    std::ranges::replace(name, u'/', u'\\');
    return name;
}

} // namespace

UnpackTarget::UnpackTarget(const WString& folder, uint64_t size)
    : place_(GetPathFolder(RemoveTrailingSeparators(folder))) {
    RequireFreeSpace(place_, size);
    CreateFolderPath(folder);
    folders_[u""] = DirExists(folder) ? NativePath(RemoveTrailingSeparators(folder)) + '/' : "";
}

std::unique_ptr<platform::NewFile> UnpackTarget::Create(const WString& entryName) {
    const std::u16string name = Normalised(entryName);
    if (!IsSensible(name)) return nullptr;
    const size_t separator = name.rfind(u'\\');
    const std::u16string_view file = std::u16string_view(name).substr(separator + 1);
    const std::string& folder =
        MakeFolder(std::u16string_view(name).substr(0, separator == name.npos ? 0 : separator));
    if (folder.empty() || !IsHarmless(file)) return nullptr;
    const std::string path = folder + platform::ToUtf8(file);
    struct stat status;
    if (lstat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode)) return nullptr;
    // Do not flush to disk, because these files can be unpacked again.
    auto created = std::make_unique<platform::NewFile>(path, false);
    ThrowIfDiskFull(created->Error());
    return created->Error() ? nullptr : std::move(created);
}

void UnpackTarget::ThrowIfDiskFull(int error) const {
    if (error == ENOSPC || error == EDQUOT) throw veltroNoRoomException(place_);
}

bool UnpackTarget::CreateFolder(const WString& entryName) {
    std::u16string name = Normalised(entryName);
    name.resize(name.find_last_not_of(u'\\') + 1);
    return IsSensible(name) && !MakeFolder(name).empty();
}

const std::string& UnpackTarget::MakeFolder(std::u16string_view path) {
    std::u16string key(path);
    std::ranges::transform(key, key.begin(), platform::FoldCase);
    if (const auto found = folders_.find(key); found != folders_.end()) return found->second;

    const size_t separator = path.rfind(u'\\');
    const std::u16string_view part = path.substr(separator + 1);
    const std::string parent = MakeFolder(path.substr(0, separator == path.npos ? 0 : separator));
    std::string folder;
    if (!parent.empty() && IsHarmless(part)) {
        folder = parent + platform::ToUtf8(part);
        if (mkdir(folder.c_str(), 0777) != 0) ThrowIfDiskFull(errno);
        folder = IsRealFolder(folder) ? folder + '/' : "";
    }
    return folders_[key] = folder;
}

} // namespace ambrel
