#include "engine/gui/base/FileRequester.h"

#include "engine/display/PictureFilters.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MouseTracking.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/host/Files.h"
#include "engine/host/Folders.h"
#include "engine/host/Log.h"
#include "engine/host/Registry.h"
#include "platform/Desktop.h"
#include "platform/Paths.h"

#include <utility>

namespace ambrel {

platform::FileAnswer (*askForFile)(const platform::FileQuestion& question) = nullptr;

namespace {

constexpr char16_t PathsSection[] = u"SavedRequesterPaths";

/// The mouse and the keys belong to the desktop's box while it is open.
class OpenRequester {
public:
    OpenRequester() {
        StopMouseOverTracking();
        SystemRequesterOpen = true;
    }
    ~OpenRequester() {
        StartMouseOverTracking();
        SystemRequesterOpen = false;
    }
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

/// Empty when the user has been somewhere else for this presentation, or nobody knows where it lies.
WString OwnFolder(const FileRequest& request) {
    const WString& folder = ProgramFolders().presentationFolder;
    const bool isTemporary = folder.StartsWith(platform::TemporaryFolder()); // what was unpacked
    const bool isFirst = gui.requesterFolders[request.requester] != folder && request.firstFolder.IsEmpty();
    return isFirst && !isTemporary ? folder : WString();
}

/// Whether the folder is the programs' own, where people's works have no place.
bool IsInstalled(const WString& folder) {
    const WString& programs = ProgramFolders().runPath;
    return !programs.IsEmpty() && folder.StartsWith(programs.View()) &&
           !platform::DocumentsFolder().starts_with(programs.View());
}

platform::FileQuestion QuestionOf(const FileRequest& request) {
    platform::FileQuestion question;
    question.kind = static_cast<platform::FileQuestion::Kind>(request.kind);
    question.title = request.title.ToUtf8();
    question.multiple = request.multiple;

    WString start = request.folder.IsEmpty() ? OwnFolder(request) : request.folder;
    if (start.IsEmpty()) start = RememberedPath(request.requester);
    if (start.IsEmpty()) start = request.firstFolder;
    // What several files left behind is their folder, without a separator after it.
    const bool isFolder = request.multiple && DirExists(start);
    WString folder = isFolder ? start : GetPathFolder(start);
    if (folder.IsEmpty()) folder = gui.lastFolder;
    WString name = request.name;
    if (name.IsEmpty() && !isFolder) {
        name = GetPathFileName(start);
        if (request.kind == FileRequest::Save) name.RemoveExtension();
    }
    if (folder.IsEmpty() || (request.kind == FileRequest::Save && IsInstalled(folder)))
        folder = platform::DocumentsFolder();
    question.folder = platform::NativePath(folder.View());
    question.name = name.ToUtf8();

    if (request.kind == FileRequest::Folder) return question;
    for (const FileRequest::Filter& filter : request.filters)
        question.filters.push_back({filter.name.ToUtf8(), PatternsOf(filter.pattern)});
    if (question.filters.empty()) question.filters.push_back({"All Files", {"*.*"}});
    return question;
}

/// The endings of a kind; "*" for any.
std::vector<WString> ExtensionsOf(const FileRequest::Filter& filter) {
    std::vector<WString> extensions;
    for (const std::string& pattern : PatternsOf(filter.pattern)) {
        WString extension;
        if (WString(pattern).GetExtension(extension) && !extension.IsEmpty())
            extensions.push_back(extension.Lowered());
    }
    return extensions;
}

/// A typed ending chooses among the kinds that are offered. Without one, a saved file gets the first ending
/// of the kind that the user has chosen.
void CompleteName(WString& name, const FileRequest& request, int filter) {
    for (const FileRequest::Filter& each : request.filters)
        for (const WString& extension : ExtensionsOf(each))
            if (extension != u"*" && name.HasExtension(extension)) return;
    if (filter < 0 || filter >= static_cast<int>(request.filters.size())) return;
    const std::vector<WString> extensions = ExtensionsOf(request.filters[filter]);
    if (!extensions.empty() && extensions.front() != u"*") name += "." + extensions.front();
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
    vscreen.Draw(); // the menu that has led here is closed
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
