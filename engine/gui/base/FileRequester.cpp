#include "engine/gui/base/FileRequester.h"

#include "engine/display/files/PictureFilters.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/Registry.h"
#include "platform/desktop/Desktop.h"
#include "platform/files/Paths.h"

#include <utility>

namespace ambrel {

platform::FileAnswer (*askForFile)(const platform::FileQuestion& question) = nullptr;

namespace {

constexpr char16_t PathsSection[] = u"SavedRequesterPaths";

/// Makes all objects ignore the mouse, and takes the keyboard focus away from them, while the desktop's file
/// dialog is open.
class OpenRequester {
public:
    OpenRequester() { StopMouseOverTracking(); }
    ~OpenRequester() { StartMouseOverTracking(); }
    OpenRequester(const OpenRequester&) = delete;
    OpenRequester& operator=(const OpenRequester&) = delete;
};

WString RememberedPath(const WString& requester) {
    WString path;
    if (!requester.IsEmpty() && OpenRegistryRoot(0, u"BrockLabs"))
        GetRegistrySectionValue(PathsSection, requester, path);
    return path;
}

std::vector<std::string> PatternsOf(const WString& pattern) {
    std::vector<std::string> patterns;
    for (size_t start = 0; start <= pattern.Length();) {
        const size_t end = std::min(pattern.Find(u';', start), pattern.Length());
        patterns.push_back(pattern.Substring(start, end - start).ToUtf8());
        start = end + 1;
    }
    return patterns;
}

/// Returns the presentation's folder if the user opens this file dialog for the first time with this
/// presentation. Otherwise, returns an empty path, and the dialog starts in the folder used last.
WString OwnFolder(const FileRequest& request) {
    const WString& folder = ProgramFolders().presentationFolder;
    // Presentations may be unpacked to a temporary folder. Do not suggest this folder, because files saved
    // there would get lost.
    const bool isTemporary =
        folder.StartsWith(platform::TemporaryFolder()) || folder.StartsWith(platform::LargeTemporaryFolder());
    const auto used = gui.requesterFolders.find(request.requester);
    const bool isFirst =
        (used == gui.requesterFolders.end() || used->second != folder) && request.firstFolder.IsEmpty();
    return isFirst && !isTemporary ? folder : WString();
}

/// True if the folder belongs to the installed programs. Files should not be saved there.
bool IsInstalled(const WString& folder) {
    const WString& programs = ProgramFolders().runPath;
    return !programs.IsEmpty() && folder.StartsWith(programs.View()) &&
           !platform::DocumentsFolder().starts_with(programs.View());
}

/// Returns the file extensions that a filter of the dialog accepts. "*" means any extension.
std::vector<WString> ExtensionsOf(const FileRequest::Filter& filter) {
    std::vector<WString> extensions;
    for (const std::string& pattern : PatternsOf(filter.pattern)) {
        WString extension;
        if (WString(pattern).GetExtension(extension) && !extension.IsEmpty())
            extensions.push_back(extension.Lowered());
    }
    return extensions;
}

/// Adds the extension of the selected filter to a file name. Does nothing if the user has typed an extension
/// that one of the filters accepts.
void CompleteName(WString& name, const FileRequest& request, int filter) {
    for (const FileRequest::Filter& each : request.filters)
        for (const WString& extension : ExtensionsOf(each))
            if (extension != u"*" && name.HasExtension(extension)) return;
    if (filter < 0 || filter >= static_cast<int>(request.filters.size())) return;
    const std::vector<WString> extensions = ExtensionsOf(request.filters[filter]);
    if (!extensions.empty() && extensions.front() != u"*") name += "." + extensions.front();
}

platform::FileQuestion QuestionOf(const FileRequest& request) {
    platform::FileQuestion question;
    question.kind = static_cast<platform::FileQuestion::Kind>(request.kind);
    question.title = request.title.ToUtf8();
    question.multiple = request.multiple;

    WString start = request.folder.IsEmpty() ? OwnFolder(request) : request.folder;
    if (start.IsEmpty()) start = RememberedPath(request.requester);
    if (start.IsEmpty()) start = request.firstFolder;
    // True if `start` is a folder, not a file. If the user chose several files last time, only their folder
    // was saved.
    const bool isFolder = request.multiple && DirExists(start);
    WString folder = isFolder ? start : GetPathFolder(start);
    // Do not save new files in the last folder, because it may contain e.g. pictures or music.
    if (folder.IsEmpty() && request.kind != FileRequest::Save) folder = gui.lastFolder;
    WString name = request.name;
    if (name.IsEmpty() && !isFolder) {
        name = GetPathFileName(start);
        if (request.kind == FileRequest::Save) name.RemoveExtension();
    }
    if (folder.IsEmpty() || (request.kind == FileRequest::Save && IsInstalled(folder)))
        folder = platform::DocumentsFolder();
    // If a folder has this name, the dialog would open the folder instead of saving the file. So suggest the
    // name with its extension.
    if (request.kind == FileRequest::Save && request.filters.size() == 1 && !name.IsEmpty() &&
        DirExists(platform::JoinPath(folder.View(), name.View())))
        CompleteName(name, request, 0);
    question.folder = platform::NativePath(folder.View());
    question.name = name.ToUtf8();

    if (request.kind == FileRequest::Folder) return question;
    for (const FileRequest::Filter& filter : request.filters)
        question.filters.push_back({filter.name.ToUtf8(), PatternsOf(filter.pattern)});
    if (question.filters.empty()) question.filters.push_back({"All Files", {"*.*"}});
    return question;
}

} // namespace

std::vector<FileRequest::Filter> PictureSaveFilters() {
    std::vector<FileRequest::Filter> filters;
    for (const PictureFileKind& kind : PictureSaveKinds()) filters.push_back({kind.name, kind.pattern});
    return filters;
}

WString FileRequester(const FileRequest& request) {
    const platform::FileQuestion question = QuestionOf(request);
    platform::FileAnswer answer;
    // Draw the screen first, so that the menu with which the user has opened the dialog disappears.
    vscreen.Draw();
    {
        const OpenRequester open;
        answer = platform::Desktop::Current().GetDialogs().AskFile(question);
    }
    if (!answer.asked && askForFile) answer = askForFile(question);
    if (answer.names.empty()) return {};

    WString result(platform::StoredPath(answer.names.front()));
    gui.lastFolder = GetPathFolder(result);
    gui.requesterFolders[request.requester] = ProgramFolders().presentationFolder;
    if (request.kind == FileRequest::Save) CompleteName(result, request, answer.filter);
    if (request.kind == FileRequest::Folder) result.AddBackslash();
    if (request.multiple) {
        SelectedFiles.clear();
        if (answer.names.size() > 1) {
            for (const std::string& name : answer.names)
                SelectedFiles.push_back(WString(platform::StoredPath(name)));
            result = RemoveTrailingSeparators(GetPathFolder(result));
        }
    }
    if (!request.requester.IsEmpty() &&
        !(MakeRegistryRoot(u"BrockLabs") && SetRegistrySectionValue(PathsSection, request.requester, result)))
        LogPrintfLn("failed to set SavedRequesterPaths Registry SubValue for writing");
    MainLoopPass();
    return result;
}

} // namespace ambrel
