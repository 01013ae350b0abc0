#include "editor/menus/SavedCopy.h"

#include "editor/publish/Templates.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/host/FileContents.h"
#include "engine/host/FileSearch.h"
#include "engine/host/Files.h"
#include "engine/host/NameList.h"
#include "engine/host/UniqueName.h"
#include "engine/presentation/MentionedFiles.h"
#include "engine/presentation/Vision.h"

#include <algorithm>
#include <utility>

namespace ambrel {

namespace {

/// The name that a file had before a copy elsewhere had to number it; that of no file for others.
WString NameBeforeNumber(const WString& name) {
    const WString stem = GetPathWithoutExtension(name);
    const size_t end = stem.View().find_last_not_of(u"0123456789") + 1;
    constexpr size_t Digits = 2;
    return stem.Length() - end == Digits ? stem.Substring(0, end) + GetPathExtension(name) : WString();
}

/// Whether another file than the one that is to come there has the name.
bool IsOfAnother(const WString& target, const WString& source) {
    return !IsNameFree(target) && !HaveSameContents(source, target);
}

/// What a copy of the presentation takes along into its folder.
class Luggage {
public:
    Luggage(const Vision& presentation, const WString& copy, const FormerFolders& former)
        : original_(presentation.files.OpenedFile()), copy_(copy), from_(presentation.files.Folder()),
          to_(GetPathFolder(copy)), former_(former), mentioned_(FindMentionedFiles(presentation)) {
        // What others save around the presentation, such as a name for all, is none of its own data.
        if (std::ranges::any_of(mentioned_, [this](const MentionedFile& file) { return IsOutOfReach(file); }))
            mentioned_ = FindFilesToPublish(presentation, [] {});
    }

    const std::vector<MentionedFile>& Mentioned() const { return mentioned_; }
    bool IsElsewhere(const MentionedFile& file) const {
        return IsAbsolutePath(file.name) || IsOutOfReach(file);
    }
    /// Where a file is that comes along; empty for one that stays.
    WString SourceOf(const MentionedFile& file) const;
    /// Seen from the copy, whose folder may have other files of the same name.
    WString NameFor(const MentionedFile& file, const WString& source) const;

private:
    /// Whether its name leads around the presentation, and to nothing around the copy.
    bool IsOutOfReach(const MentionedFile& file) const {
        return file.use == MentionedFile::Use::Document && !IsAbsolutePath(file.name) &&
               HasStepsBack(file.name) && IsNameFree(to_ + file.name);
    }
    bool IsCopy(const WString& name) const { return NameTheSameFile(to_ + name, copy_); }
    bool IsThere(const WString& source) const { return NativePath(source).starts_with(NativePath(to_)); }
    /// Whether this name means another file than the one that has the present name, or will after an undo.
    bool MeansAnother(const WString& name, const WString& present) const {
        const auto isNamed = [&name](const MentionedFile& file) { return file.name == name; };
        return std::ranges::any_of(mentioned_, isNamed) || former_.HaveAnother(name, present);
    }

    const WString original_, copy_, from_, to_;
    const FormerFolders& former_;
    std::vector<MentionedFile> mentioned_;
};

WString Luggage::SourceOf(const MentionedFile& file) const {
    constexpr int64_t Long = 64 << 20; // nobody waits for a film when he saves
    const bool isElsewhere = IsElsewhere(file);
    const WString source = isElsewhere ? WholePath(file.path) : from_ + file.name;
    const bool comesAlong =
        isElsewhere ? file.use == MentionedFile::Use::Document && !GetPathExtension(file.name).IsEmpty() &&
                          GetFileSize64(source) < Long && !(IsAbsolutePath(file.name) && IsThere(source))
                    : !from_.IsEmpty() && from_ != to_ && !HasStepsBack(file.name);
    // One that plays itself goes on with the copy.
    const bool isReplaced = NameTheSameFile(source, original_) && IsCopy(file.name);
    return comesAlong && !isReplaced && FileExists(source) ? source : WString();
}

WString Luggage::NameFor(const MentionedFile& file, const WString& source) const {
    const bool isElsewhere = IsElsewhere(file);
    if (isElsewhere && IsThere(source)) return source.Substring(to_.Length());
    const WString wanted = isElsewhere ? GetPathFileName(file.name) : file.name;
    const WString before = NameBeforeNumber(wanted);
    if (!isElsewhere && IsNameFree(to_ + wanted) && !before.IsEmpty() && !IsCopy(before) &&
        !MeansAnother(before, wanted) && HaveSameContents(source, to_ + before))
        return before; // back to where it came from
    WString stem = GetPathWithoutExtension(wanted);
    const WString extension = GetPathExtension(wanted);
    const auto isTaken = [&](const WString& name) {
        return IsCopy(name) || IsOfAnother(to_ + name, source) ||
               (name != wanted && from_ != to_ && (!IsNameFree(from_ + name) || MeansAnother(name, wanted)));
    };
    while (isTaken(stem + extension)) MakeUniqueName(stem);
    return stem + extension;
}

} // namespace

void FilesBeside::Copy(const WString& source, const WString& target) {
    CreateFolderPath(GetPathFolder(target));
    if (CopyFileOverwrite(source, target)) return;
    problems_ << "\n" << MarkupOfPlainText(GetPathFileName(target));
    missing_[target] = source;
}

void FilesBeside::TellProblems() {
    const WString files = std::exchange(problems_, {});
    if (!files.IsEmpty()) DoRequester("Save Error", "These files cannot be copied:" + files);
}

void FilesBeside::BringMissing(const WString& from, const WString& to) {
    for (const auto& [place, source] : std::exchange(missing_, {})) {
        if (!place.StartsWith(from.View()) || !IsNameFree(place)) continue;
        const WString target = to + place.Substring(from.Length());
        if (IsNameFree(target)) Copy(source, target);
    }
}

std::unordered_map<WString, WString> FilesBeside::TakeAlong(Vision& presentation, const WString& copy,
                                                            const FormerFolders& former,
                                                            const std::set<WString>& known) {
    const WString to = GetPathFolder(copy);
    const Luggage luggage(presentation, copy, former);
    std::unordered_map<WString, WString> renamed;
    for (const MentionedFile& file : luggage.Mentioned()) {
        const WString source = luggage.SourceOf(file);
        if (known.contains(file.name) || source.IsEmpty()) continue;
        const WString name = luggage.NameFor(file, source);
        // Who can reach it there goes on reading it, since others may keep it up to date.
        const bool isElsewhere = luggage.IsElsewhere(file);
        const WString& readAs = !isElsewhere ? name : IsAbsolutePath(file.name) ? file.name : source;
        if (isElsewhere) presentation.files.originalNames.AddFirst(readAs, to + name);
        if (readAs != file.name || !isElsewhere) renamed[file.name] = readAs;
        if (IsNameFree(to + name)) Copy(source, to + name);
    }
    return renamed;
}

void TellOfLostFiles(const Vision& presentation, const WString& copy) {
    const WString &from = presentation.files.Folder(), to = GetPathFolder(copy);
    if (from.IsEmpty() || DirExists(from)) return;
    std::vector<WString> lost = FindLostFiles(presentation);
    // Others of the same names may be found, and a folder that got another name stays the current one.
    for (const MentionedFile& file : FindMentionedFiles(presentation))
        if (file.IsRead()) lost.push_back(file.name);
    std::erase_if(lost, [&to](const WString& name) {
        return IsAbsolutePath(name) || HasStepsBack(name) || !IsNameFree(to + name);
    });
    const WString list = ListNames(
        "cannot be reached. When it can, copy these files from there beside the new presentation:", lost);
    if (!list.IsEmpty())
        DoRequester("Save", MarkupOfPlainText("The folder\n" + ShownPath(from) + "\n" + list));
}

void TellOfMediaLeftBehind(const Vision& presentation, const WString& copy) {
    const WString to = GetPathFolder(copy), &folder = presentation.files.Folder(), stick = StickOf(folder);
    // A stick or disc is given back with all its folders.
    const WString home = stick.IsEmpty() || to.StartsWith(stick.View()) ? folder : stick;
    WString left;
    const auto look = [&](const WString& file) {
        for (const WString& from : {home, WString(OwnTemplates)})
            if (!from.IsEmpty() && file.StartsWith(from.View()) && !file.StartsWith(to.View())) left = from;
    };
    for (const MentionedFile& file : FindMentionedFiles(presentation))
        if (file.use == MentionedFile::Use::OfCommand) look(file.name);
    for (const auto& scene : presentation.Scenes())
        for (const Actor* actor : scene->Actors())
            for (const ActorFile& file : actor->GetFiles()) look(file.name);
    if (left.IsEmpty()) return;
    constexpr int shownLength = 45;
    PostNotification({.message = "The pictures, sounds and films stay in\n" +
                                 MarkupOfPlainText(ShownPath(left, shownLength)) +
                                 "\n\nTo take the presentation to another machine,\nuse File > Publish, "
                                 "Multi File.",
                      .title = "Save",
                      .width = 420,
                      .dontShowKey = "MediaLeftBehind"});
}

void FormerFolders::Add(const WString& folder, const std::unordered_map<WString, WString>& renamed) {
    if (!folder.IsEmpty()) moves_.push_back({folder, renamed});
}

bool FormerFolders::HaveAnother(const WString& name, const WString& present) const {
    WString now = name;
    for (const Move& move : moves_)
        if (const auto next = move.renamed.find(now); next != move.renamed.end()) now = next->second;
    if (now != name) return now != present;
    return std::ranges::any_of(moves_, [&name](const Move& move) { return !IsNameFree(move.from + name); });
}

void FormerFolders::TakeLateFile(const WString& name, Move& move, const WString& copyFolder,
                                 FilesBeside& beside) const {
    const WString source = move.from + name;
    if (!FileExists(source) || !IsOfAnother(copyFolder + name, source)) return;
    WString stem = GetPathWithoutExtension(name);
    const WString extension = GetPathExtension(name);
    do MakeUniqueName(stem);
    while (IsOfAnother(copyFolder + stem + extension, source) || HaveAnother(stem + extension, name));
    const WString free = move.renamed[name] = stem + extension;
    if (IsNameFree(copyFolder + free)) beside.Copy(source, copyFolder + free);
}

void FormerFolders::LeaveOut(Vision& returned, size_t since, const Vision& copy, FilesBeside& beside) {
    const WString folder = returned.files.Folder(), copyFolder = copy.files.Folder();
    // The copy has results of its own.
    const std::unordered_map<WString, WString> results = MarkedResults(copy);
    for (size_t i = since; i < moves_.size(); ++i) {
        Move& move = moves_[i];
        returned.files.SetFolder(move.from);
        returned.LeaveOutFolder();
        for (const MentionedFile& file : FindMentionedFiles(returned)) {
            const WString& name = file.name;
            if (IsAbsolutePath(name) || move.renamed.contains(name) || results.contains(name)) continue;
            if (!HasStepsBack(name))
                TakeLateFile(name, move, copyFolder, beside);
            else if (IsNameFree(copyFolder + name) && FileExists(move.from + name))
                move.renamed[name] = WholePath(move.from + name); // it is still there
        }
        if (!move.renamed.empty()) returned.RenameFiles(move.renamed);
    }
    returned.files.SetFolder(folder);
}

void FormerFolders::BringFiles(Vision& presentation, size_t since, FilesBeside& beside) const {
    const WString folder = presentation.files.Folder();
    for (size_t i = since; i < moves_.size(); ++i) {
        const WString& from = moves_[i].from;
        presentation.files.SetFolder(from);
        for (const MentionedFile& file : FindMentionedFiles(presentation)) {
            const WString source = from + file.name, target = folder + file.name;
            if (IsAbsolutePath(file.name) || HasStepsBack(file.name)) continue;
            if (FileExists(source) && IsNameFree(target)) beside.Copy(source, target);
        }
    }
    presentation.files.SetFolder(folder);
    beside.TellProblems();
}

} // namespace ambrel
