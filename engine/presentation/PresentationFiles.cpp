#include "engine/presentation/PresentationFiles.h"

#include "engine/host/Crc32.h"
#include "engine/host/Format.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/presentation/publishing/PublishedProgram.h"
#include "platform/files/MountedFolder.h"
#include "platform/files/NewFile.h"
#include "platform/files/Paths.h"

#include <cerrno>
#include <filesystem>
#include <random>
#include <unistd.h>

namespace ambrel {

namespace {

constexpr size_t IdentityLength = 16;

/// True if the file or folder `path` can be written, or if its disk does not respond at the moment. In the
/// second case, the data is queued until the disk is back. If it were saved to another folder instead, it
/// would not be found later.
bool MayWrite(const std::string& path) {
    return access(path.c_str(), W_OK) == 0 || platform::IsDiskUnavailable(errno);
}

/// True if the file can be written, or created if it does not exist.
bool CanWriteFile(const std::string& path) {
    std::filesystem::path nearest = path;
    while (access(nearest.c_str(), F_OK) != 0 && nearest.has_relative_path()) {
        if (platform::IsDiskUnavailable(errno)) return true;
        nearest = nearest.parent_path();
    }
    return MayWrite(nearest);
}

} // namespace

void PresentationFiles::SetOpenedFile(const WString& file, const WString& folder, bool isPackage) {
    file_ = file;
    folder_ = folder;
    isFromPackage_ = isPackage;
}

void PresentationFiles::SetPresentationFolder(const WString& folder) {
    folder_ = folder;
    if (!isFromPackage_) file_.Clear();
}

WString PresentationFiles::OpenedFolder() const {
    return isFromPackage_ ? GetPathFolder(file_) : folder_;
}

bool PresentationFiles::IsDiskUnavailable() const {
    const WString folder = OpenedFolder();
    if (folder.IsEmpty()) return false;
    const std::string native = NativePath(folder);
    if (access(native.c_str(), F_OK) == 0) return platform::IsDiskRemoved(native);
    return errno == ENOENT || platform::IsDiskUnavailable(errno);
}

WString PresentationFiles::Find(const WString& name) const {
    if (IsPresentationExtension(name)) {
        const WString found = FindPresentation(name);
        return found.IsEmpty() ? name : found;
    }
    const bool exists = IsAbsolutePath(name) && !IsNameFree(name);
    if (exists && !IsAccessDenied(name)) return name;
    const WString plugged = PathOnRemovableDisk(WithBackslashes(name), OpenedFolder());
    if (!plugged.IsEmpty() && !IsNameFree(plugged)) return plugged;
    const auto findCopy = [&]() -> WString {
        for (const WString& copy : originalNames.Find(name, false))
            if (!IsNameFree(copy)) return copy;
        return {};
    };
    if (IsAbsolutePath(name))
        if (const WString copy = findCopy(); !copy.IsEmpty()) return copy;
    // The file exists but cannot be read. Do not search for its name in other folders, because a file found
    // there would have other contents.
    if (exists) return name;
    // Remove the folder from an absolute path, and search for the file in the presentation's folder. The
    // author may have copied the files together with the presentation.
    const WString own = IsAbsolutePath(name) ? GetPathFileName(name) : name;
    if (own.IsEmpty()) return name;
    // If the presentation was unpacked from a package, prefer the packed file. The folder of the package may
    // contain any files of the viewer.
    const WString packed = platform::JoinPath(folder_.View(), own.View());
    if (isFromPackage_ && !IsNameFree(packed)) return packed;
    if (const WString found = FindBeside(own); !found.IsEmpty()) return found;
    if (const WString copy = findCopy(); !copy.IsEmpty()) return copy;
    const WString saved = FindInDataFolder(own);
    return saved.IsEmpty() ? name : saved;
}

WString PresentationFiles::FindTable(const WString& name) const {
    const auto isPacked = [this](const WString& table) {
        return isFromPackage_ && !IsAbsolutePath(table) && FileExists(folder_ + table);
    };
    const WString file = GetPathFileName(name);
    if (!isPacked(name)) return Find(name);
    for (const WString& beside : {"Other\\" + file, file}) {
        // The package may contain another table that this file replaces.
        if (isPacked(beside) && !IsSameFile(folder_ + beside, folder_ + name)) continue;
        if (const WString found = FindBeside(beside); !found.IsEmpty()) return found;
    }
    return Find(name);
}

WString PresentationFiles::FindBeside(const WString& name) const {
    for (const WString& found :
         {PathToWrite(name), WString(platform::JoinPath(OpenedFolder().View(), name.View()))})
        if (!IsNameFree(found)) return found;
    return {};
}

WString PresentationFiles::FindPresentation(const WString& name, bool toPlay) const {
    const WString opened = OpenedFolder(), stored = WithBackslashes(WithoutQuotes(name)),
                  file = GetPathFileName(stored);
    const bool isWhole = IsAbsolutePath(stored), isAlone = file == stored;
    if (file.IsEmpty()) return {};
    // The file was unpacked from the same package as this presentation. Return the package itself, because
    // the unpacked file is in a temporary folder. Files that the presentation writes there would be lost.
    if (isFromPackage_ && isAlone && !IsNameFree(folder_ + file)) return file_;
    std::vector<WString> folders{platform::JoinPath(opened.View(), GetPathFolder(stored).View())};
    if (const WString last = GetLastPathPart(GetPathFolder(stored)); isWhole && !last.IsEmpty())
        for (const WString& around : {opened, GetParentFolder(opened)})
            folders.push_back(around + last + "\\");
    const auto findIn = [&](const WString& folder) {
        const WString title = GetPathWithoutExtension(file);
        for (const WString& candidate : {file, title + ".vzp"})
            if (FileExists(folder + candidate)) return AbsolutePath(folder + candidate);
        if (!toPlay) return WString();
        for (const WString& program : {title, title + BesideFolder})
            if (ContainsPackage(folder + program)) return AbsolutePath(folder + program);
        // True if `file` is the original name of the presentation that the user has started. When it was
        // published, it may have got another name, e.g. "menu.vzn" on a disc.
        const bool isFirst = IsSameFile(file, first_.originalName) && IsSameFile(folder, first_.openedFolder);
        return isFirst ? first_.openedFile : WString();
    };
    for (const WString& folder : folders)
        if (const WString found = findIn(folder); !found.IsEmpty()) return found;
    const WString beside = findIn(opened);
    // True if the file found is this presentation itself although another one is meant. Presentations in
    // different folders often have the same name, e.g. "lesson1\menu.vzn" and "lesson2\menu.vzn".
    const bool isItself = !isWhole && !isAlone && IsSameFile(beside, OpenedFile());
    return isItself ? WString() : beside;
}

WString PresentationFiles::PathToWrite(const WString& name) const {
    const WString opened = OpenedFolder();
    if (opened.IsEmpty() || IsAbsolutePath(name)) return name;
    const WString beside = platform::JoinPath(opened.View(), name.View());
    // Write the file beside the presentation if possible. This may be impossible for a single file, e.g.
    // because it belongs to another user.
    if (MayWrite(NativePath(opened)) && CanWriteFile(NativePath(beside))) return beside;
    const WString inDataFolder = PathInDataFolder(name);
    return IsDiskUnavailable() && IsNameFree(inDataFolder) ? beside : inDataFolder;
}

WString PresentationFiles::PathInDataFolder(const WString& name) const {
    const auto whole = [](const WString& path) {
        return std::filesystem::path(NativePath(AbsolutePath(path))).lexically_normal();
    };
    const WString opened = OpenedFolder(),
                  &first = first_.openedFolder.IsEmpty() ? opened : first_.openedFolder;
    const std::string relative =
        whole(platform::JoinPath(opened.View(), name.View())).lexically_relative(whole(first));
    WString folder = DataFolder();
    std::string_view inside = relative;
    // Replace each ".." at the beginning of the relative path by a folder called "Around". Otherwise, the
    // file would be outside of this presentation's data folder.
    for (; inside.starts_with("../"); inside.remove_prefix(3)) folder << "Around\\";
    return platform::JoinPath(folder.View(), WString::FromUtf8(inside).View());
}

WString PresentationFiles::FindInDataFolder(const WString& name) const {
    if (Host().IsEditor() || PresentationId().IsEmpty() || IsAbsolutePath(name)) return {};
    if (const WString saved = PathInDataFolder(name); !IsNameFree(saved)) return saved;
    const WString own = platform::JoinPath(OwnDataFolder().View(), name.View());
    return HasDotDotPart(name) || IsNameFree(own) ? WString() : own;
}

void PresentationFiles::UseDataFolderOf(const PresentationFiles& caller) {
    first_ = caller.first_;
    if (first_.openedFolder.IsEmpty())
        first_ = {caller.OpenedFolder(), caller.DataFolder(), caller.title + ".vzn", caller.OpenedFile()};
}

WString PresentationFiles::DataFolder() const {
    return first_.dataFolder.IsEmpty() ? OwnDataFolder() : first_.dataFolder;
}

WString PresentationFiles::OwnDataFolder() const {
    const WString opened = OpenedFolder(), data = "c:\\", start = data + ToValidFileName(title);
    // If the presentation has no identifier yet, name its data folder after the place of its file.
    const WString byPlace = start + Format(" %08x", CRC32Wide(0, opened.Text(), opened.Length()));
    const WString identity = PresentationId();
    if (identity.IsEmpty()) return byPlace + "\\";
    // The name of a data folder consists of the presentation's title and its identifier. Only compare the
    // identifier, because the title may have been changed since.
    const auto existing = ListFolderEntries(data + "* " + identity, TreatAsEmpty);
    if (!existing.empty()) return data + existing.front().name + "\\";
    const WString byIdentity = start + " " + identity;
    std::error_code ignored;
    if (DirExists(byPlace)) std::filesystem::rename(NativePath(byPlace), NativePath(byIdentity), ignored);
    return byIdentity + "\\";
}

WString PresentationFiles::PresentationId() const {
    const bool isValid = identity_.Length() == IdentityLength &&
                         identity_.View().find_first_not_of(u"0123456789abcdef") == std::u16string_view::npos;
    return isValid ? identity_ : WString();
}

void PresentationFiles::SetPresentationId(const WString& identity) {
    if (identity_.IsEmpty() || !PresentationId().IsEmpty()) identity_ = identity;
}

WString PresentationFiles::MakePresentationId() {
    std::random_device random;
    return Format("%08x%08x", random(), random());
}

} // namespace ambrel
