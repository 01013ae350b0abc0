#include "engine/host/Crc32.h"
#include "engine/host/FileContents.h"
#include "engine/host/FileSearch.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"
#include "engine/host/Format.h"
#include "engine/host/HostProfile.h"
#include "engine/presentation/PublishedProgram.h"
#include "engine/presentation/Vision.h"
#include "platform/MountedFolder.h"
#include "platform/NewFile.h"
#include "platform/Paths.h"

#include <cerrno>
#include <filesystem>
#include <random>
#include <unistd.h>

namespace ambrel {

namespace {

constexpr size_t IdentityLength = 16;

/// What is saved to a disk that does not answer waits for it. Elsewhere, nobody would look for it later.
bool MayWrite(const std::string& path) {
    return access(path.c_str(), W_OK) == 0 || platform::IsDiskAway(errno);
}

/// Where a file is not there yet, its folder decides.
bool TakesChanges(const std::string& path) {
    std::filesystem::path nearest = path;
    while (access(nearest.c_str(), F_OK) != 0 && nearest.has_relative_path()) {
        if (platform::IsDiskAway(errno)) return true;
        nearest = nearest.parent_path();
    }
    return MayWrite(nearest);
}

} // namespace

WString Vision::HomeFolder() const {
    return IsFromPackage() ? GetPathFolder(packedFile_) : folder_;
}

bool Vision::IsAway() const {
    const WString home = HomeFolder();
    if (home.IsEmpty()) return false;
    const std::string native = NativePath(home);
    if (access(native.c_str(), F_OK) == 0) return platform::HasLostDisk(native);
    return errno == ENOENT || platform::IsDiskAway(errno);
}

WString Vision::OwnFile(const WString& name) const {
    const WString home = HomeFolder();
    if (home.IsEmpty() || IsAbsolutePath(name)) return name;
    const WString beside = platform::JoinPath(home.View(), name.View());
    // In a folder that users share, the file may be another one's.
    if (MayWrite(NativePath(home)) && TakesChanges(NativePath(beside))) return beside;
    // What is saved elsewhere already, as from a disc that takes no files, goes on there.
    const WString own = InOwnPlace(name);
    return IsAway() && IsNameFree(own) ? beside : own;
}

WString Vision::InOwnPlace(const WString& name) const {
    const auto whole = [](const WString& path) {
        return std::filesystem::path(NativePath(WholePath(path))).lexically_normal();
    };
    const WString home = HomeFolder(), &first = shared_.home.IsEmpty() ? home : shared_.home;
    const std::string seen =
        whole(platform::JoinPath(home.View(), name.View())).lexically_relative(whole(first));
    WString place = OwnPlace();
    std::string_view inside = seen;
    // Outside of it are the places of other works.
    for (; inside.starts_with("../"); inside.remove_prefix(3)) place << "Around\\";
    return platform::JoinPath(place.View(), WString::FromUtf8(inside).View());
}

void Vision::SharePlaceOf(const Vision& caller) {
    shared_ = caller.shared_;
    if (shared_.home.IsEmpty())
        shared_ = {caller.HomeFolder(), caller.OwnPlace(), caller.fileName + ".vzn", caller.File()};
}

WString Vision::OwnPlace() const {
    return shared_.place.IsEmpty() ? PlaceWhenAlone() : shared_.place;
}

WString Vision::PlaceWhenAlone() const {
    const WString home = HomeFolder();
    const WString data = "c:\\", start = data + AsFileName(fileName);
    const WString former = start + Format(" %08x", CRC32Wide(0, home.Text(), home.Length()));
    const WString identity = Identity();
    if (identity.IsEmpty()) return former + "\\";
    // An edition of another name goes on where the last one stopped.
    const auto places = FolderScan(data + "* " + identity, GoOnWithNothing);
    if (!places.empty()) return data + places.front().name + "\\";
    const WString place = start + " " + identity;
    std::error_code ignored;
    if (DirExists(former)) std::filesystem::rename(NativePath(former), NativePath(place), ignored);
    return place + "\\";
}

WString Vision::MakeIdentity() {
    std::random_device random;
    return Format("%08x%08x", random(), random());
}

WString Vision::Identity() const {
    const bool isOne =
        carried_.text.Length() == IdentityLength &&
        carried_.text.View().find_first_not_of(u"0123456789abcdef") == std::u16string_view::npos;
    return isOne ? carried_.text : WString();
}

void Vision::SetIdentity(const WString& identity) {
    // Whatever else stands there came with the file, and stays.
    if (carried_.text.IsEmpty() || !Identity().IsEmpty()) carried_.text = identity;
}

WString Vision::FindPresentation(const WString& name, bool toPlay) const {
    const WString home = HomeFolder(), stored = WithBackslashes(WithoutQuotes(name)),
                  file = GetPathFileName(stored);
    const bool isWhole = IsAbsolutePath(stored), isAlone = file == stored;
    if (file.IsEmpty()) return {};
    // A package holds no other one, and what it saved there would be gone with its unpacked files.
    if (IsFromPackage() && isAlone && !IsNameFree(folder_ + file)) return packedFile_;
    std::vector<WString> folders{platform::JoinPath(home.View(), GetPathFolder(stored).View())};
    if (const WString last = GetLastPathPart(GetPathFolder(stored)); isWhole && !last.IsEmpty())
        for (const WString& around : {home, GetParentFolder(home)}) folders.push_back(around + last + "\\");
    const auto findIn = [&](const WString& folder) {
        const WString title = GetPathWithoutExtension(file);
        for (const WString& candidate : {file, title + ".vzp"})
            if (FileExists(folder + candidate)) return WholePath(folder + candidate);
        if (!toPlay) return WString();
        for (const WString& program : {title, title + BesideFolder})
            if (CarriesPackage(folder + program)) return WholePath(folder + program);
        // The menu of a disc has lost its name.
        const bool isFirst = NameTheSameFile(file, shared_.name) && NameTheSameFile(folder, shared_.home);
        return isFirst ? shared_.file : WString();
    };
    for (const WString& folder : folders)
        if (const WString found = findIn(folder); !found.IsEmpty()) return found;
    const WString beside = findIn(home);
    // Those in folders of their own often share a name.
    const bool isItself = !isWhole && !isAlone && NameTheSameFile(beside, File());
    return isItself ? WString() : beside;
}

WString Vision::FindFile(const WString& name) const {
    if (IsPresentationExtension(name)) {
        const WString found = FindPresentation(name);
        return found.IsEmpty() ? name : found;
    }
    const bool isThere = IsAbsolutePath(name) && !IsNameFree(name);
    if (isThere && !IsForbidden(name)) return name;
    const WString plugged = NameOnSameStick(WithBackslashes(name), HomeFolder());
    if (!plugged.IsEmpty() && !IsNameFree(plugged)) return plugged;
    const auto findCopy = [&]() -> WString {
        for (const WString& copy : homeNames_.Find(name, false))
            if (!IsNameFree(copy)) return copy;
        return {};
    };
    if (IsAbsolutePath(name))
        if (const WString copy = findCopy(); !copy.IsEmpty()) return copy;
    // Without a copy, also one that may not be read: another one is not the same.
    if (isThere) return name;
    // One that has come along with the presentation lies beside it.
    const WString own = IsAbsolutePath(name) ? GetPathFileName(name) : name;
    const auto in = [&own](const WString& folder) -> WString {
        return platform::JoinPath(folder.View(), own.View());
    };
    if (own.IsEmpty()) return name;
    for (const WString& found : {OwnFile(own), in(HomeFolder()), in(folder_)}) {
        if (!IsNameFree(found)) return found;
    }
    if (const WString copy = findCopy(); !copy.IsEmpty()) return copy;
    const WString saved = FindSavedElsewhere(own);
    return saved.IsEmpty() ? name : saved;
}

WString Vision::FindSavedElsewhere(const WString& name) const {
    if (Host().IsEditor() || Identity().IsEmpty() || IsAbsolutePath(name)) return {};
    if (const WString saved = InOwnPlace(name); !IsNameFree(saved)) return saved;
    const WString alone = platform::JoinPath(PlaceWhenAlone().View(), name.View());
    return HasStepsBack(name) || IsNameFree(alone) ? WString() : alone;
}

} // namespace ambrel
