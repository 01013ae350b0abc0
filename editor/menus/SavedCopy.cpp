#include "editor/menus/SavedCopy.h"

#include "editor/publish/Templates.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/NameList.h"
#include "engine/host/UniqueName.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Files.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/publishing/MentionedFiles.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

using FileNames = std::unordered_map<WString, WString>; ///< old name, new name

/// True if `target` exists and its contents differ from `source`.
bool IsAnotherFile(const WString& target, const WString& source) {
    return !IsNameFree(target) && !HaveSameContents(source, target);
}

/// A presentation can play other presentations, which save results, e.g. scores, in files. When
/// `presentation` is saved in the folder `to`, these result files are not copied. So the saved copy must use
/// their complete file paths.
///
/// Returns the complete file paths of the result files in `names`. `mentioned` contains the played
/// presentations.
FileNames FindResultsElsewhere(const Vision& presentation, const std::vector<MentionedFile>& mentioned,
                               const std::vector<WString>& names, const WString& to) {
    std::vector<WString> played;
    for (const MentionedFile& file : mentioned)
        if (file.use == MentionedFile::Use::Played && IsAbsolutePath(file.name)) played.push_back(file.path);
    if (played.empty() || names.empty()) return {};
    const TruePaths results = FindFilesSavedBy(presentation, played);
    FileNames found;
    for (const WString& name : names) {
        const WString whole = IsAbsolutePath(name) ? name : AbsolutePath(presentation.files.Folder() + name);
        const std::string path = ResolvedPath(whole);
        const bool isReachedFromCopy = HasDotDotPart(name) && ResolvedPath(to + name) == path;
        if (results.contains(path) && !isReachedFromCopy) found[name] = whole;
    }
    return found;
}

/// Returns the pictures, sounds and films of actors and actions.
std::vector<WString> FindMedia(const Vision& presentation) {
    std::vector<WString> files;
    presentation.ForEachProgram([&files](const Program& program) {
        for (const Command& command : program)
            std::ranges::copy(command.FilesToPublish(), std::back_inserter(files));
    });
    for (const auto& scene : presentation.Scenes())
        for (const Actor* actor : scene->Actors())
            for (const ActorFile& file : actor->GetFiles()) files.push_back(file.name);
    return files;
}

/// When a presentation is saved in another folder, some of its documents must be copied to that folder. This
/// class finds these documents and their new names.
class DocumentsToCopy {
public:
    DocumentsToCopy(const Vision& presentation, const WString& copy, const FileNameTranslator& translator);

    const std::vector<MentionedFile>& Mentioned() const { return mentioned_; }
    /// Returns the files in which played presentations save their results. They are not copied, so the saved
    /// presentation must read them in their original folders. Key: name, value: complete file path.
    const FileNames& Results() const { return results_; }
    bool IsElsewhere(const MentionedFile& file) const {
        return IsAbsolutePath(file.name) || IsOutOfReach(file);
    }
    /// If the document must be copied into the new folder, returns the complete file path of the original.
    /// Otherwise, returns an empty string.
    WString SourceOf(const MentionedFile& file) const;
    /// Returns the name that the document gets in the new folder. If another file there already has the same
    /// name, this is a new name.
    WString NameFor(const MentionedFile& file, const WString& source) const;

private:
    /// True if a relative file name points outside the presentation's folder, e.g. "..\notes.txt", and no
    /// longer works in the folder of the copy.
    bool IsOutOfReach(const MentionedFile& file) const {
        return file.use == MentionedFile::Use::Document && !IsAbsolutePath(file.name) &&
               HasDotDotPart(file.name) && IsNameFree(to_ + file.name);
    }
    bool IsCopy(const WString& name) const { return IsSameFile(to_ + name, copy_); }
    bool IsThere(const WString& source) const { return NativePath(source).starts_with(NativePath(to_)); }
    /// True if the file `present` must not be renamed to `name`, because the presentation uses this name for
    /// another file. This includes scenes that are not in the presentation now, but could return through undo
    /// or paste.
    bool MeansAnother(const WString& name, const WString& present) const {
        const auto isNamed = [&name](const MentionedFile& file) { return file.name == name; };
        return std::ranges::any_of(mentioned_, isNamed) || translator_.MayNameOtherFile(name, present);
    }

    const WString original_, copy_, from_, to_;
    const FileNameTranslator& translator_;
    std::vector<MentionedFile> mentioned_;
    FileNames results_;
};

DocumentsToCopy::DocumentsToCopy(const Vision& presentation, const WString& copy,
                                 const FileNameTranslator& translator)
    : original_(presentation.files.OpenedFile()), copy_(copy), from_(presentation.files.Folder()),
      to_(GetPathFolder(copy)), translator_(translator) {
    // Names of all files that the presentation uses. Missing files are included, because a played
    // presentation may create them later.
    std::vector<WString> names;
    mentioned_ = FindMentionedFiles(presentation, &names);
    // If the presentation uses files outside its folder, also load the presentations that it plays. These may
    // save their results, e.g. a table of names, in such files. Result files must not be copied.
    if (std::ranges::any_of(mentioned_, [this](const MentionedFile& file) { return IsOutOfReach(file); }))
        mentioned_ = FindFilesToPublish(presentation, [] {});
    if (from_ == to_) return;
    for (const MentionedFile& file : mentioned_) names.push_back(file.name);
    for (const auto& [name, mark] : MarkedNameByOutputFile(presentation)) names.push_back(name);
    results_ = FindResultsElsewhere(presentation, mentioned_, names, to_);
}

WString DocumentsToCopy::SourceOf(const MentionedFile& file) const {
    constexpr int64_t Long = 64 << 20; // larger files are not copied, because it would take too long
    if (results_.contains(file.name)) return {};
    const bool isElsewhere = IsElsewhere(file);
    const WString source = isElsewhere ? AbsolutePath(file.path) : from_ + file.name;
    const bool isNeeded =
        isElsewhere ? file.use == MentionedFile::Use::Document && !GetPathExtension(file.name).IsEmpty() &&
                          GetFileSize64(source) < Long && !(IsAbsolutePath(file.name) && IsThere(source))
                    : !from_.IsEmpty() && from_ != to_ && !HasDotDotPart(file.name);
    // True if the document is the presentation itself, because the presentation plays itself. Do not copy the
    // old file, because the new file is saved under this name.
    const bool isReplaced = IsSameFile(source, original_) && IsCopy(file.name);
    return isNeeded && !isReplaced && FileExists(source) ? source : WString();
}

WString DocumentsToCopy::NameFor(const MentionedFile& file, const WString& source) const {
    const bool isElsewhere = IsElsewhere(file);
    if (isElsewhere && IsThere(source)) return source.Substring(to_.Length());
    const WString wanted = isElsewhere ? GetPathFileName(file.name) : file.name;
    WString stem = GetPathWithoutExtension(wanted);
    const WString extension = GetPathExtension(wanted), before = NameWithoutNumber(stem) + extension;
    const bool isBack = !isElsewhere && IsNameFree(to_ + wanted) && before != wanted && !IsCopy(before) &&
                        !MeansAnother(before, wanted) && HaveSameContents(source, to_ + before);
    if (isBack) return before; // the folder already contains the same file under this name
    const auto isTaken = [&](const WString& name) {
        return IsCopy(name) || IsAnotherFile(to_ + name, source) ||
               (name != wanted && from_ != to_ && (!IsNameFree(from_ + name) || MeansAnother(name, wanted)));
    };
    while (isTaken(stem + extension)) MakeUniqueName(stem);
    return stem + extension;
}

} // namespace

void DocumentCopier::Copy(const WString& source, const WString& target) {
    CreateFolderPath(GetPathFolder(target));
    if (CopyFileOverwrite(source, target)) return;
    problems_ << "\n" << PlainTextToMarkup(GetPathFileName(target));
    missing_[target] = source;
}

void DocumentCopier::ShowCopyProblems() {
    const WString files = std::exchange(problems_, {});
    if (!files.IsEmpty()) DoRequester("Save Error", "These files cannot be copied:" + files);
}

void DocumentCopier::RetryFailedCopies(const WString& from, const WString& to) {
    for (const auto& [path, source] : std::exchange(missing_, {})) {
        if (!path.StartsWith(from.View()) || !IsNameFree(path)) continue;
        const WString target = to + path.Substring(from.Length());
        if (IsNameFree(target)) Copy(source, target);
    }
}

FileNames DocumentCopier::CopyDocuments(Vision& presentation, const WString& copy,
                                        const FileNameTranslator& translator,
                                        const std::set<WString>& known) {
    const WString to = GetPathFolder(copy);
    const DocumentsToCopy documents(presentation, copy, translator);
    FileNames renamed = documents.Results();
    for (const MentionedFile& file : documents.Mentioned()) {
        const WString source = documents.SourceOf(file);
        if (known.contains(file.name) || source.IsEmpty()) continue;
        const WString name = documents.NameFor(file, source);
        // True if the file is outside the presentation's folder. Other people may keep such a file up to
        // date. So the presentation reads the original, and uses the copy only if the original cannot be
        // reached.
        const bool isElsewhere = documents.IsElsewhere(file);
        const WString& readAs = !isElsewhere ? name : IsAbsolutePath(file.name) ? file.name : source;
        if (isElsewhere) presentation.files.originalNames.AddOriginalNameFirst(readAs, to + name);
        if (readAs != file.name || !isElsewhere) renamed[file.name] = readAs;
        if (IsNameFree(to + name)) Copy(source, to + name);
    }
    return renamed;
}

void ShowUnreachableDocuments(const Vision& presentation, const WString& copy) {
    const WString &from = presentation.files.Folder(), to = GetPathFolder(copy);
    if (from.IsEmpty() || DirExists(from)) return;
    std::vector<WString> lost = FindMissingMentionedFiles(presentation);
    // Also list files that were found. The original files are in the old folder, which cannot be reached, so
    // these may be other files with the same names.
    for (const MentionedFile& file : FindMentionedFiles(presentation))
        if (file.IsReadByPresentation()) lost.push_back(file.name);
    std::erase_if(lost, [&to](const WString& name) {
        return IsAbsolutePath(name) || HasDotDotPart(name) || !IsNameFree(to + name);
    });
    const WString list = ListNames("cannot be reached. When it is available again, copy these files from it "
                                   "to the folder of the new presentation:",
                                   lost);
    if (!list.IsEmpty())
        DoRequester("Save", PlainTextToMarkup("The folder\n" + PathForDisplay(from) + "\n" + list));
}

void TemporaryMedia::FindNewFiles(const Vision& presentation) {
    const WString folder = GetParentFolder(WString(platform::TemporaryFolder()));
    const WString& own = presentation.files.Folder();
    if (own.StartsWith(folder.View())) return;
    const WaitCursorGuard wait; // large films are compared with their copies
    for (const WString& file : FindMedia(presentation))
        if (file.StartsWith(folder.View()) && FileExists(file) && checked_.insert(file).second &&
            !HaveSameContents(file, own + GetPathFileName(file)))
            found_.push_back(file);
}

void TemporaryMedia::ShowNote() {
    const WString list =
        ListNames("These files are in a folder that the system empties:", std::exchange(found_, {}));
    if (!list.IsEmpty())
        RequesterClass().Requester(
            PlainTextToMarkup(list) + "\n\nCopy them to the folder of the presentation, so that it can still "
                                      "show them tomorrow. If a name is taken there, rename the copy and "
                                      "choose it again.",
            0, "&Ok", "Save", {.width = 420});
}

void ShowUncopiedMedia(const Vision& presentation, const WString& copy, const WString& joined) {
    const WString to = GetPathFolder(copy), folder = joined.IsEmpty() ? presentation.files.Folder() : joined,
                  stick = RemovableDiskOf(folder);
    // If the presentation's folder is on a memory stick or disc, report all used files on it, because they
    // become unavailable when it is removed.
    std::vector<WString> folders{stick.IsEmpty() || to.StartsWith(stick.View()) ? folder : stick};
    if (joined.IsEmpty()) folders.emplace_back(OwnTemplates);
    const auto folderLeft = [&](const WString& file) {
        if (to.IsEmpty() || !file.StartsWith(to.View()))
            for (const WString& from : folders)
                if (!from.IsEmpty() && file.StartsWith(from.View())) return from;
        return WString();
    };
    WString left;
    for (const WString& file : FindMedia(presentation))
        if (const WString from = folderLeft(file); !from.IsEmpty()) left = from;
    std::vector<WString> played;
    for (const MentionedFile& file : FindMentionedFiles(presentation)) {
        const bool isPlayedThere = file.use == MentionedFile::Use::Played && IsAbsolutePath(file.name);
        if (isPlayedThere && !folderLeft(file.path).IsEmpty()) played.push_back(file.path);
    }
    if (left.IsEmpty() && played.empty()) return;
    const auto shortened = [](const WString& name) {
        constexpr int ShownLength = 45;
        return PlainTextToMarkup(PathForDisplay(name, ShownLength));
    };
    WString message;
    if (!left.IsEmpty())
        message << "The pictures, sounds and films were not copied. They are still in\n"
                << PlainTextToMarkup(PathForDisplay(left)) << "\n\n";
    if (!played.empty())
        message << ListNames(
                       "These presentations were not copied either. They are still in their own folders:",
                       played, shortened)
                << "\n\n";
    message << "To take the presentation to another machine,\nuse File > Publish, Multi File.";
    if (joined.IsEmpty())
        message << "\n\nTo copy everything for further editing, copy the whole\nfolder with the file "
                   "manager, and "
                   "open the copy.";
    PostNotification({.message = message,
                      .title = joined.IsEmpty() ? "Save" : "Load Scenes",
                      .width = 420,
                      .dontShowKey = "MediaLeftBehind"});
}

void FileNameTranslator::RememberRenamedFiles(const WString& folder, const FileNames& renamed) {
    if (!folder.IsEmpty()) moves_.push_back({folder, renamed});
}

bool FileNameTranslator::MayNameOtherFile(const WString& name, const WString& present) const {
    WString now = name;
    for (const Move& move : moves_)
        if (const auto next = move.renamed.find(now); next != move.renamed.end()) now = next->second;
    if (now != name) return now != present;
    return std::ranges::any_of(moves_, [&name](const Move& move) { return !IsNameFree(move.from + name); });
}

WString FileNameTranslator::UnusedFileName(const WString& name, const WString& source,
                                           const WString& folder) const {
    if (!IsAnotherFile(folder + name, source)) return name;
    WString stem = GetPathWithoutExtension(name);
    const WString extension = GetPathExtension(name);
    do MakeUniqueName(stem);
    while (IsAnotherFile(folder + stem + extension, source) || MayNameOtherFile(stem + extension, name));
    return stem + extension;
}

void FileNameTranslator::TranslateFileNames(Vision& returned, size_t folderCount, const Vision& presentation,
                                            DocumentCopier& copier) {
    const WString folder = returned.files.Folder(), present = presentation.files.Folder();
    const FileNames ownResults = MarkedNameByOutputFile(presentation);
    FileNames sources; // documents to copy; key: present name, value: file path
    for (size_t i = folderCount; i < moves_.size(); ++i) {
        Move& move = moves_[i];
        returned.files.SetPresentationFolder(move.from);
        returned.MakeFileNamesRelative();
        // Names of files that are used by this part of the presentation, but were not used when the
        // presentation was saved in another folder.
        std::vector<WString> late;
        const std::vector<MentionedFile> mentioned = FindMentionedFiles(returned, &late);
        for (const MentionedFile& file : mentioned) late.push_back(file.name);
        std::erase_if(late, [&](const WString& name) {
            return IsAbsolutePath(name) || move.renamed.contains(name) || ownResults.contains(name);
        });
        move.renamed.merge(FindResultsElsewhere(returned, mentioned, late, present));
        for (const WString& name : late) {
            const WString source = move.from + name;
            const auto [entry, isNew] = move.renamed.try_emplace(name, name);
            if (!isNew || sources.contains(name) || !FileExists(source)) continue;
            if (!HasDotDotPart(name))
                sources[entry->second = UnusedFileName(name, source, present)] = source;
            else if (IsNameFree(present + name))
                entry->second = AbsolutePath(source);
        }
        returned.RenameFiles(move.renamed);
    }
    returned.files.SetPresentationFolder(folder);
    for (const auto& [name, source] : sources)
        if (IsNameFree(present + name)) copier.Copy(source, present + name);
}

} // namespace ambrel
