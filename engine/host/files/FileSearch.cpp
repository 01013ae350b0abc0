#include "engine/host/files/FileSearch.h"

#include "engine/host/files/FileContents.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/PlainName.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/HostProfile.h"

#include "platform/files/FolderIndex.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <cerrno>
#include <map>
#include <unistd.h>

namespace ambrel {

SearchAnswers searchAnswers;

namespace {

/// Files that the user has chosen for missing files. The key consists of the presentation's folder and the
/// name of the missing file.
std::map<std::pair<WString, WString>, WString> foundFiles;
std::pair<WString, WString> ChoiceFor(const WString& name) {
    return {ProgramFolders().presentationFolder, name};
}

constexpr const char* defaultFolders[] = {
    "gfx\\clipart",        "gfx\\backgrounds",  "gfx\\alphas",         "gfx\\alphas\\Blinds",
    "gfx\\alphas\\Fades",  "gfx\\alphas\\FX",   "gfx\\alphas\\Shapes", "gfx\\alphas\\Streaks",
    "gfx\\alphas\\Swirls", "gfx\\alphas\\Text", "gfx\\buttons",        "gfx\\movies",
    "gfx\\textures",       "gfx\\3d",           "gfx\\anims",          "gfx\\Templates",
};

bool Take(WString& name, const WString& candidate) {
    if (!FileExists(candidate)) return false;
    name = candidate;
    return true;
}

WString Join(const WString& folder, const WString& name) {
    return platform::JoinPath(folder.View(), name.View());
}

/// True if any file with the same name can be used instead of the missing file, even from another folder.
/// False if the presentation uses several files with this name and the program can ask the user which one is
/// right.
bool IsKnownByName(const WString& name) {
    const auto& expected = ProgramFolders().presentationFiles;
    const auto sharing = expected.find(GetPathFileName(name).Lowered());
    return !Host().asksForMissingFiles || sharing == expected.end() || sharing->second.size() < 2;
}

/// True if the presentation already uses this file. Always false for files that were installed with the
/// program.
bool IsShown(const WString& file) {
    const Folders& folders = ProgramFolders();
    const auto sharing = folders.presentationFiles.find(GetPathFileName(file).Lowered());
    return sharing != folders.presentationFiles.end() &&
           !file.StartsWith((folders.runPath + "gfx\\").View()) &&
           std::ranges::any_of(sharing->second,
                               [&file](const WString& shown) { return IsSameFile(shown, file); });
}

/// Uses `candidate` for a missing file if it exists. In the editor, does not use a file that the presentation
/// already uses: photographs often have equal names, so it is probably another picture.
bool TakeInstead(WString& name, const WString& candidate) {
    const bool isAsked = Host().IsEditor() && IsAbsolutePath(name);
    return FileExists(candidate) && !(isAsked && IsShown(candidate)) && Take(name, candidate);
}

/// True if this path is one of the files that the presentation needs. False for names that only scripts use.
bool IsExpected(const WString& stored) {
    const auto& expected = ProgramFolders().presentationFiles;
    const WString whole = stored.Lowered();
    const auto sharing = expected.find(GetPathFileName(whole));
    return sharing != expected.end() && sharing->second.contains(whole);
}

/// Finds a published file by the name that it had before publishing, because scripts still use that name.
/// Does not search for a complete path in the editor, or if the presentation itself contains this path,
/// because the path could lead to a file of another presentation.
bool FindByHomeName(WString& name, const WString& stored) {
    const bool isAuthor = Host().IsEditor();
    if (IsAbsolutePath(stored) && (isAuthor || IsExpected(stored))) return false;
    const bool inAnyFolder = !isAuthor || GetPathFolder(stored).IsEmpty();
    return std::ranges::any_of(ProgramFolders().originalNames.Find(stored, inAnyFolder),
                               [&name](const WString& file) { return Take(name, file); });
}

bool FindInFolders(WString& name, const WString& file) {
    const WString wanted = WithBackslashes(name);
    const WString lastFolder = GetLastPathPart(GetPathFolder(wanted)).Lowered();
    const bool anywhere = lastFolder.IsEmpty() || IsKnownByName(wanted);
    const auto takeFrom = [&](const WString& folder) {
        return (anywhere || GetLastPathPart(folder).Lowered() == lastFolder) &&
               TakeInstead(name, Join(folder, file));
    };
    const WString current = CurrentFolder();
    const Folders& folders = ProgramFolders();
    return takeFrom(current) || takeFrom(Join(current, "images")) || takeFrom(Join(current, "other")) ||
           std::ranges::any_of(folders.searchFolders, takeFrom) ||
           // Scripts can compose names without a folder. Search such files in all folders from which the
           // presentation uses files.
           (GetPathFolder(wanted).IsEmpty() && std::ranges::any_of(folders.filesFolders, takeFrom));
}

/// Finds a picture of a template that was installed with the program. The stored path may be that of another
/// machine, where the program was in another folder. Does not search for templates that the author has made.
bool FindInTemplates(WString& name, const WString& stored) {
    const WString compared = stored.Lowered();
    const size_t place = compared.View().rfind(u"\\templates\\images\\");
    return place != WString::npos && !compared.StartsWith(u"c:\\") &&
           Take(name, ProgramFolders().runPath + stored.Substring(place + 1));
}

/// If `path` is on a memory stick, returns the length of the part that names the stick. Otherwise, returns 0.
size_t LengthOfStick(const WString& path) {
    for (const std::u16string_view around : {u"\\media\\", u"\\run\\media\\"}) {
        if (!path.StartsWith(around)) continue;
        const size_t user = path.Find(u'\\', around.size());
        const size_t stick = user == WString::npos ? user : path.Find(u'\\', user + 1);
        return stick == WString::npos ? 0 : stick + 1;
    }
    return 0;
}

WString WithoutLeadingDigits(const WString& file) {
    const size_t letter = file.View().find_first_not_of(u"0123456789");
    const bool isNumber = letter == WString::npos || letter == GetPathWithoutExtension(file).Length();
    return isNumber ? file : file.Substring(letter);
}

/// Finds a picture with the same name but another extension. It has probably been converted to another
/// format.
bool FindOtherPicture(WString& name, const WString& candidate) {
    if (!IsImageExtension(candidate)) return false;
    constexpr const char* extensions[] = {".png", ".jpg", ".tif", ".tiff", ".gif", ".wmf", ".raw"};
    const WString stem = GetPathWithoutExtension(candidate);
    for (const char* extension : extensions)
        if (TakeInstead(name, stem + extension)) return true;
    for (const char* extension : extensions)
        if (FindInFolders(name, GetPathFileName(stem) + extension)) return true;
    return false;
}

/// Finds a picture by its simplified name. When old presentations were published, the names of their pictures
/// were simplified, and the original names were not stored.
bool FindPlainName(WString& name, const WString& file) {
    const WString plain = PortableFileName(file);
    if (Host().IsEditor() || plain == file || !IsImageExtension(plain)) return false;
    const WString names[] = {PortableNameWithHash(file), plain};
    return std::ranges::any_of(names, [&name](const WString& published) {
        return FindInFolders(name, published) || FindOtherPicture(name, published);
    });
}

/// Asks the user to search for a missing file. Returns false if he does not choose one.
bool AskToSearchForFile(WString& name) {
    enum { Yes, YesToAll, No, NoToAll, Cancel };
    Notifier& notifier = Notifier::Current();
    if (searchAnswers.noToAll) return false;
    if (!searchAnswers.yesToAll) {
        const char* question = IsAccessDenied(name) ? "\"\nYou may not read this file or its folder.\n"
                                                      "Do you want to Search for a copy?"
                                                    : "\"\nCannot be found in the Search Path.\n"
                                                      "Do you want to Search for it?";
        const int answer = notifier.Ask("File Search", "\"" + PathOrNameForDisplay(name) + question,
                                        {"Yes", "Yes to All", "No", "No to All", "Cancel"});
        searchAnswers.yesToAll = answer == YesToAll;
        searchAnswers.noToAll = answer == NoToAll;
        if ((answer == Cancel || answer == Notifier::Cancelled) && searchAnswers.cancelThrows)
            throw veltroCancelException();
        if (answer != Yes && answer != YesToAll) return false;
    }
    name = notifier.AskForMissingFile("FindFile", name);
    // Read the folders again, because the user may have just copied the missing file into one of them.
    platform::FolderSnapshot::DiscardCachedListings();
    if (name.IsEmpty()) {
        searchAnswers.yesToAll = false; // ask again for the next missing file
        return false;
    }
    ProgramFolders().searchFolders.push_back(GetPathFolder(name));
    return true;
}

bool FindOnDisk(WString& name) {
    const WString stored = WithBackslashes(name);
    const WString file = GetPathFileName(stored);
    if (FileExists(name)) return true;
    if (stored.HasExtension("raw") && Take(name, GetPathWithoutExtension(stored) + ".jpg")) return true;
    if (const auto found = foundFiles.find(ChoiceFor(name)); found != foundFiles.end()) {
        name = found->second;
        return true;
    }
    if (!IsAbsolutePath(stored) && Take(name, Join(CurrentFolder(), stored))) return true;
    if (Take(name, PathOnRemovableDisk(stored, CurrentFolder()))) return true;
    if (FindByHomeName(name, stored) || FindInTemplates(name, stored) || FindInFolders(name, file))
        return true;
    const auto findAs = [&](const WString& called) {
        WString candidate = GetPathFolder(stored) + called;
        if (TakeInstead(name, candidate)) return true;
        if (!IsAbsolutePath(candidate)) candidate = Join(ProgramFolders().presentationFolder, candidate);
        return TakeInstead(name, candidate) || FindOtherPicture(name, candidate);
    };
    const WString withoutDigits = WithoutLeadingDigits(file);
    return findAs(file) || FindPlainName(name, file) || (withoutDigits != file && findAs(withoutDigits));
}

} // namespace

void AnnounceNeededFile(const WString& name) {
    Folders& folders = ProgramFolders();
    const WString stored = WithBackslashes(name), whole = stored.Lowered(), folder = GetPathFolder(stored);
    folders.presentationFiles[GetPathFileName(whole)].insert(whole);
    if (!folder.IsEmpty() && std::ranges::find(folders.filesFolders, folder) == folders.filesFolders.end())
        folders.filesFolders.push_back(folder);
}

void ForgetNeededFiles() {
    Folders& folders = ProgramFolders();
    folders.presentationFiles.clear();
    folders.filesFolders.clear();
    folders.originalNames = {};
}

void InitDefaultSearchFolders() {
    ForgetNeededFiles();
    Folders& folders = ProgramFolders();
    folders.searchFolders.clear();
    for (const char* folder : defaultFolders) folders.searchFolders.push_back(folders.runPath + folder);
}

WString RemovableDiskOf(const WString& path) {
    return path.Substring(0, LengthOfStick(path));
}

WString PathOnRemovableDisk(const WString& name, const WString& folder) {
    WString here = folder;
    here.AddBackslash();
    const WString stick = RemovableDiskOf(here), former = RemovableDiskOf(name);
    const bool isSame = !stick.IsEmpty() && !former.IsEmpty() &&
                        GetLastPathPart(former).Lowered() == GetLastPathPart(stick).Lowered();
    return isSame ? stick + name.Substring(former.Length()) : WString();
}

bool IsAccessDenied(const WString& name) {
    return access(NativePath(name).c_str(), R_OK) != 0 && errno == EACCES;
}

bool SearchForFile(WString& name, bool mayAsk) {
    const CallTrace trace("SearchForFile()");
    constexpr std::u16string_view resource = u"::RESOURCE:";
    if (name.StartsWith(resource)) {
        const int number = name.Substring(resource.size()).ToInt();
        if (number == 0) return false;
        if (HasResource(static_cast<uint16_t>(number))) return true;
        LogPrintfLn("resource \"%s\" not found", name);
        return false;
    }
    if (name.StartsWith(u"::EXE:") || name.StartsWith(u"::MEMORY:")) return true;
    if (GetPathFileName(name).IsEmpty()) return false;
    if (FindOnDisk(name)) return true;
    if (!mayAsk || !Host().asksForMissingFiles) return false;

    const WString requested = name;
    if (!AskToSearchForFile(name)) return false;
    if (FileExists(name)) {
        foundFiles[ChoiceFor(requested)] = name;
        searchAnswers.locatedAny = true;
        return true;
    }
    LogPrintfLn("GetFilename() can't find file %s", PathOrNameForDisplay(name));
    return false;
}

} // namespace ambrel
