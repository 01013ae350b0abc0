#include "engine/presentation/publishing/Publish.h"

#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/ScreenEffects.h"
#include "engine/gui/controls/requesters/LongWork.h"
#include "engine/host/NameList.h"
#include "engine/host/RecordContext.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/FileContents.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/PackedFolder.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/log/Notifier.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlaySession.h"
#include "engine/presentation/publishing/MentionedFiles.h"
#include "engine/presentation/publishing/MentionedFonts.h"
#include "engine/presentation/publishing/PackageFiles.h"
#include "engine/presentation/publishing/PublishedFolder.h"
#include "engine/presentation/publishing/PublishedProgram.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <optional>
#include <set>

namespace ambrel {

namespace {

/// True if `name` is the presentation file that the author is editing.
bool IsWorkItself(const WString& name, const Vision& presentation) {
    const WString& folder = presentation.files.Folder();
    return !folder.IsEmpty() && IsSameFile(name, folder + presentation.files.title + ".vzn");
}

/// If a file called `name` exists, asks the author whether to replace it or to choose another name. Returns
/// false if the author cancels.
bool SettleName(WString& name, const PublishOutput& output, const Vision& presentation) {
    enum Answer { Overwrite = 1, Rename = 2 };
    std::vector<WString> answers{"Cancel", "Overwrite", "Rename"};
    // If a folder is published, the name of its main file is fixed, so do not offer to rename it.
    if (!output.extension) answers.pop_back();
    std::vector<FileRequest::Filter> filters;
    if (output.extension && output.type != PublishType::ExeFile) // programs have no extension on Linux
        filters = {{"Ambrel Media Files", WString("*.") + output.extension}};
    while (!IsNameFree(name)) {
        const char* question =
            PublishedFolder::WasPublishedFileChanged(name)
                ? "The presentation that was published here\nhas been changed since. These "
                  "changes would be lost."
                : "There is already a presentation file by this name\nat this location.";
        if (output.extension && IsWorkItself(name, presentation)) {
            Notifier::Current().Tell("Publish", WouldReplaceWork);
        } else {
            const int answer = Notifier::Current().Ask("Publish", question, answers);
            if (answer == Overwrite) return true;
            if (answer != Rename) return false;
        }
        name = FileRequester({.title = "Select Ambrel Media file",
                              .folder = GetPathFolder(name),
                              .kind = FileRequest::Save,
                              .filters = filters,
                              .requester = "PublishFile"});
        if (name.IsEmpty()) {
            return false;
        }
    }
    return true;
}

void AddFiles(PackageFiles& files, const Actor& actor) {
    for (const ActorFile& file : actor.GetFiles()) {
        file.hasOwnFolder ? files.AddFileWithCompanions(file.name, file.companions, file.folder)
                          : files.Add(file.name, file.folder, file.Key());
    }
}

void AddFiles(PackageFiles& files, const VisionChapter& scene) {
    for (const Actor* actor : scene.Actors()) AddFiles(files, *actor);
    files.Add(GetEffectPictureFile(scene.backgroundEffect), u"Effects");
}

/// Throws an exception if `goesOn` is false, because the user has cancelled.
void Check(bool goesOn) {
    if (!goesOn) throw veltroCancelException();
}

void AddNote(WString& notes, const WString& note) {
    if (!note.IsEmpty()) notes << (notes.IsEmpty() ? "" : "\n\n") << note;
}

/// Warns the author about actions that refer to missing scenes, scripts or actors. Returns false if the
/// author cancels.
bool AcceptsLostActions(const Vision& presentation) {
    const WString list = ListNames("Some actions use scenes, actors or files that do not exist:",
                                   presentation.DescribeMissingReferences(), UnchangedName);
    return list.IsEmpty() ||
           Notifier::Current().Ask("Publish", list + "\n\nPublish the presentation as it is?",
                                   {"Cancel", "Publish"}) == 1;
}

PublishResult Report(const WString& reason) {
    LogPrintfLn("There was an error Publishing the file: %s", reason);
    Notifier::Current().Tell("Publishing Error",
                             "There was an error publishing the presentation.\n" + reason);
    return PublishResult::Reported;
}

/// Thrown if some files of the presentation cannot be published. The message lists these files.
class UnusableFiles : public veltroFileException {
    using veltroFileException::veltroFileException;
};

/// Returns for each file which actor or scene uses it.
std::unordered_map<WString, WString> FindUsers(const Vision& presentation) {
    std::unordered_map<WString, WString> users;
    const auto add = [&users](const Program& program, const WString& name) {
        for (const Command& command : program)
            for (const WString& file : command.FilesToPublish()) users.emplace(file, name);
    };
    for (const auto& scene : presentation.Scenes()) {
        for (const Actor* actor : scene->Actors()) {
            const WString name = ScriptName({scene->GetName(), actor->Name()});
            for (const ActorFile& file : actor->GetFiles()) users.emplace(file.name, name);
            ForEachProgramOf(*actor, [&](const Program& program) { add(program, name); });
        }
        for (const auto& [code, program] : scene->programs) add(program, ScriptName({scene->GetName()}));
    }
    return users;
}

/// Returns a text that says why the collected files cannot be published. Empty if there are no problems.
WString ProblemsOf(const Vision& presentation, const PackageFiles& files) {
    std::vector<WString> missing;
    if (!files.Missing().empty()) {
        const auto users = FindUsers(presentation);
        for (const WString& file : files.Missing()) {
            const auto user = users.find(file);
            missing.push_back(PathOrNameForDisplay(file) +
                              (user == users.end() ? WString() : ", from " + user->second));
        }
    }
    WString problems;
    for (const WString& list :
         {ListNames("These files are missing:", missing, UnchangedName),
          ListNames("These files are empty:", files.Empty()),
          ListNames("These files cannot be shown or played where they are used:", files.FilesOfWrongType()),
          ListNames("These files cannot be copied:", files.Failed())}) {
        if (!list.IsEmpty()) problems << "\n" << list;
    }
    return problems.Substring(1);
}

/// Returns a note about other presentations that this one plays. They are not included in the published
/// `file`, but must be placed beside it.
WString NoteOnPlayed(std::vector<WString> played, const WString& file) {
    for (WString& name : played) name = GetPathWithoutExtension(name) + ".vzp";
    return ListNames(
        "This presentation plays other ones. Publish each of them as a Single File, and put these "
        "files into the folder\n" +
            PathForDisplay(RemoveTrailingSeparators(GetPathFolder(file))) + ":",
        played);
}

/// Returns notes that the author must read after publishing, e.g. which files were left out. A template needs
/// fewer notes, because it stays on the author's own computer.
WString NotesOn(const PackageFiles& files, std::vector<WString> lost, const Vision& presentation,
                const PublishSettings& settings) {
    const bool isTemplate = settings.type == PublishType::Template;
    WString notes;
    if (!isTemplate) notes = NoteOnPlayed(files.Played(), settings.fileName);
    AddNote(notes, ListNames("3D models are published without these textures, which cannot be found or read:",
                             files.MissingCompanionFiles()));
    AddNote(notes, ListNames("3D models show another picture with the same name instead of these textures:",
                             files.OmittedCompanionFiles()));
    AddNote(notes, ListNames("These files are not published:", files.ExcludedFiles()));
    if (!isTemplate)
        AddNote(notes,
                ListNames("These files are not included, because the presentation writes to them. To pass "
                          "on their contents, send them along, beside the published file (in a CD Menu: "
                          "in the folder data):",
                          FindExtendedTables(presentation)));
    std::erase_if(lost, [](const WString& name) { return !IsAbsolutePath(name); });
    AddNote(
        notes,
        ListNames("These files for Load actions cannot be found. Choose them again in the actions:", lost));
    const std::vector<WString> fonts = isTemplate ? std::vector<WString>() : FindUncommonFonts(presentation);
    if (!fonts.empty())
        AddNote(notes, ListNames("These fonts may be missing on other computers:", fonts) +
                           "\n\nTo keep the exact look of a text, right-click it and choose Tools, then "
                           "\"Convert to Image Actor...\"");
    return notes;
}

/// Returns the file name under which the published presentation will search for another presentation that it
/// plays. Relative names stay unchanged. Absolute names are replaced, because they reveal folders of the
/// author's computer.
WString NameOfPlayed(const MentionedFile& played, const Vision& presentation) {
    const WString name = WithoutQuotes(played.name);
    if (!IsAbsolutePath(name)) return name;
    RecordContext context;
    context.folder = presentation.files.OpenedFolder();
    // Use the file extension that the command contains. The other presentation may be a packed file on this
    // computer, but an ordinary one on the viewer's computer.
    const WString file = GetPathWithoutExtension(played.path) + GetPathExtension(name);
    const WString seen = context.PresentationNameToStore(file);
    return IsAbsolutePath(seen) ? OriginalNames::ShortenedFilePath(context.folder, file) : seen;
}

/// Copies a folder with all its files into the package, but only if it is inside the presentation's folder.
void AddFolder(PackageFiles& files, const MentionedFile& folder, const Vision& presentation) {
    for (const WString& own : {presentation.files.OpenedFolder(), presentation.files.Folder()}) {
        if (own.IsEmpty() || !folder.path.StartsWith(own.View())) continue;
        // Leave out a folder that contains the presentation itself, e.g. ".". Otherwise, the author's
        // original presentation would be published, too.
        if (IsWithinFolder(ResolvedPath(own), ResolvedPath(folder.path))) continue;
        const WString name = folder.path.Substring(own.Length());
        files.AddPublishedName(folder.name, name);
        return files.AddFolder(folder.path, name);
    }
    files.Add(folder);
}

/// Returns a note for the author about tables beside the package `file`, which are read instead of the packed
/// ones. `folder` contains the files of the package.
WString NoteOnTablesBeside(const WString& file, const WString& folder,
                           const std::vector<MentionedFile>& mentioned, const PackageFiles& files) {
    PresentationFiles package;
    package.SetOpenedFile(file, folder, true);
    std::set<WString> tables;
    for (const MentionedFile& table : mentioned) {
        const auto packed = files.PublishedNameByFile().find(table.name);
        const bool isPacked = table.IsReadByPresentation() && packed != files.PublishedNameByFile().end();
        if (!table.isTable || !isPacked) continue;
        const WString read = package.FindTable(packed->second);
        if (!read.StartsWith(folder.View())) tables.insert(read);
    }
    const WString list =
        ListNames("These tables beside the published file are read instead of those inside it:",
                  {tables.begin(), tables.end()});
    return list.IsEmpty() ? list
                          : list + "\n\nChanges take effect the next time the presentation loads them.";
}

/// Creates the published version in `folder`: copies the media files and saves the presentation there.
/// Returns notes for the author.
WString BuildEdition(const WString& folder, const PackageRules& rules, const PublishSettings& settings,
                     const WString& name, const Vision& presentation) {
    LongWork progress("Publishing...", presentation.Scenes().size() + 1);
    PackageRules watched = rules;
    watched.step = [&progress] { Check(progress.Step(0)); };
    PackageFiles files(folder, watched);
    for (const auto& scene : presentation.Scenes()) {
        AddFiles(files, *scene);
        Check(progress.Step());
    }
    std::vector<WString> lost;
    std::vector<MentionedFile> mentioned = FindFilesToPublish(presentation, watched.step, &lost);
    const bool isPacked = OutputFormatOf(settings.type).isPacked;
    const WString own = AbsolutePath(presentation.files.Folder()), other = (own + "Other\\").Lowered();
    // Packages read changed tables beside them by their names. Therefore, the author's tables in these places
    // must keep their names.
    std::stable_partition(mentioned.begin(), mentioned.end(), [&other](const MentionedFile& file) {
        return GetPathFolder(file.path).Lowered() == other;
    });
    for (MentionedFile& file : mentioned) {
        if (isPacked && file.IsReadByPresentation() && GetPathFolder(file.path) == own) file.folder = "";
        if (file.use == MentionedFile::Use::Folder && settings.type != PublishType::Template)
            AddFolder(files, file, presentation);
        else if (file.use != MentionedFile::Use::Played)
            files.Add(file);
        else if (IsSameFile(file.path, presentation.files.OpenedFile()))
            // The presentation plays itself, so replace its name by that of the published file.
            files.AddPublishedName(file.name, name);
        else
            files.AddPlayedPresentation(file.name, NameOfPlayed(file, presentation));
        // If another presentation writes this file, make its name relative. An absolute name would only be
        // valid on the author's computer.
        if (file.use == MentionedFile::Use::Result)
            files.AddPublishedName(file.name, GetRelativePath(file.name, presentation.files.OpenedFolder()));
    }
    if (settings.customWatermark) files.Add(settings.watermarkName, {});
    if (const WString problems = ProblemsOf(presentation, files); !problems.IsEmpty())
        throw UnusableFiles(problems.ToUtf8());
    presentation.SaveForPublish(
        folder + name, settings, files.PublishedNameByFile(),
        files.FindOriginalFileNames(presentation.files.Folder(), presentation.files.originalNames));
    WString notes = NotesOn(files, lost, presentation, settings);
    if (isPacked) AddNote(notes, NoteOnTablesBeside(settings.fileName, folder, mentioned, files));
    return notes;
}

WString PlayerFile() {
    return ProgramFolders().runPath + "data\\" + WString(platform::ModuleFileName(u"SoloRunner.exe"));
}

/// Packs the folder into the published file or program.
void Pack(const WString& folder, PublishType type, VeltroFile& file) {
    std::optional<LongWork> progress;
    const auto step = [&](size_t pieces) {
        if (!progress) progress.emplace("Packing...", pieces);
        Check(progress->Step());
        return true;
    };
    if (type == PublishType::ExeFile) return MakeProgram(PlayerFile(), folder, file, step);
    if (!PackFolder(folder, file, step)) throw veltroFileException("A file has disappeared in the meantime.");
    file.Close();
}

/// Returns a note for the author about documents that were changed in two places: by himself, and in the
/// published folder. The new version uses the documents from the published folder.
WString NoteOnChanged(const std::vector<WString>& documents) {
    const WString list = ListNames(
        "These files were changed in the published folder. The new version uses them instead of your own:",
        documents);
    return list.IsEmpty() ? list : list + "\n\nTo use your own file, copy it there.";
}

/// Publishes a presentation as one packed file. Returns notes for the author. Throws an exception if
/// publishing fails.
WString PublishPacked(const PublishSettings& settings, const PackageRules& rules,
                      const Vision& presentation) {
    // Open the published file before the long work begins, so that the author learns at once if it is not
    // writable.
    DiskFile file(settings.fileName, VeltroFile::Writing);
    const TemporaryFolder folder;
    WString name = GetPathFileName(settings.fileName);
    if (name.HasExtension(OutputFormatOf(settings.type).extension)) name.RemoveExtension();
    const WString notes = BuildEdition(folder.Path() + "\\", rules, settings, name + ".vzn", presentation);
    Pack(folder.Path(), settings.type, file);
    return notes;
}

/// True if the folder of the author's presentation contains a different file called `name`. The published
/// file then gets another name. Otherwise, scripts that open the existing file would find the wrong one.
///
/// Ignores the folder "Other" if the presentation is packed. The author may have put a changed table there,
/// which packages published in this folder read instead of their own.
bool IsTakenBesideWork(const Vision& presentation, const WString& name, const WString& source,
                       bool isPacked) {
    if (isPacked && name.StartsWith(u"Other\\")) return false;
    const WString& folder = presentation.files.Folder();
    return !folder.IsEmpty() && FileExists(folder + name) && !HaveSameContents(source, folder + name);
}

WString PublishIntoFolder(const PublishSettings& settings, PackageRules rules, const Vision& presentation) {
    const WString name = GetPathFileName(settings.fileName);
    PublishedFolder folder(settings.fileName, settings.type != PublishType::Template);
    // True if the author publishes into the folder of his presentation. In this case, do not call
    // `isTakenBesideWork`. It would not allow replacing the files of an earlier published version.
    const bool isBesideWork = GetPathFolder(settings.fileName) == presentation.files.Folder();
    rules.isTaken = [&folder, isBesideWork, isTakenBesideWork = rules.isTaken](const WString& file,
                                                                               const WString& source) {
        return folder.IsNameTaken(file, source) || (!isBesideWork && isTakenBesideWork(file, source));
    };
    folder.AllowReplacingFile(name);
    WString notes = BuildEdition(folder.TemporaryBuildFolder(), rules, settings, name, presentation);
    LongWork progress("Publishing...", 1);
    folder.MoveFilesIntoPlace([&progress] { Check(progress.Step(0)); });
    AddNote(notes, NoteOnChanged(folder.ConflictingDocuments()));
    AddNote(notes, ListNames("These files have changed since you last published. They are still there, but "
                             "the new version does not use them:",
                             folder.UnusedChangedDocuments()));
    return notes;
}

} // namespace

const PublishOutput& OutputFormatOf(PublishType type) {
    const auto found = std::ranges::find(PublishOutputs, type, &PublishOutput::type);
    return found == std::end(PublishOutputs) ? PublishOutputs[0] : *found;
}

PublishResult CreatePackage(PublishSettings& settings, Vision& presentation) {
    const CallTrace trace("CreatePackage()");
    const PublishOutput& output = OutputFormatOf(settings.type);
    if (DirExists(settings.fileName)) {
        LogPrintfLn("specified 'publish name' already exists as a folder");
        return PublishResult::UnusableName;
    }
    if (!SettleName(settings.fileName, output, presentation)) {
        return PublishResult::Cancelled;
    }
    // True if the published presentation will be used on other computers.
    const bool leaves = settings.type != PublishType::Template;
    // Templates may contain actions for scenes that do not exist, because these scenes may be added later.
    if (leaves && !AcceptsLostActions(presentation)) return PublishResult::Cancelled;
    const WaitCursorGuard waiting;
    if (leaves && presentation.files.PresentationId().IsEmpty())
        presentation.files.SetPresentationId(PresentationFiles::MakePresentationId());
    const PackageRules rules{.convertsPictures = output.convertsPictures,
                             .convertsMusic = output.convertsPictures,
                             .hasPlainNames = leaves && !output.isPacked,
                             .usesChecksumFolders = !leaves && settings.fileName.StartsWith(u"c:\\"),
                             .allowsLinks = output.isPacked,
                             .isTaken = [&](const WString& name, const WString& source) {
                                 return IsTakenBesideWork(presentation, name, source, output.isPacked);
                             }};
    // The author may have changed the presentation since it was loaded. When a file is missing, the search
    // prefers folders that contain other needed files, so update the list of needed files.
    ForgetNeededFiles();
    presentation.RegisterFilesForSearch();
    const ScopedValue questions(searchAnswers, SearchAnswers{.cancelThrows = true});
    WString notes;
    try {
        notes = output.isPacked ? PublishPacked(settings, rules, presentation)
                                : PublishIntoFolder(settings, rules, presentation);
    } catch (const veltroCancelException&) {
        return PublishResult::Cancelled;
    } catch (const UnusableFiles& error) {
        return Report(WString::FromUtf8(error.what()));
    } catch (const std::bad_alloc&) {
        throw;
    } catch (const std::exception& error) {
        return Report(PathForDisplay(settings.fileName) + "\n" + WString::FromUtf8(error.what()));
    }
    const bool hasPlayer = settings.type == PublishType::ExeFile || settings.type == PublishType::CdMenu;
    if (hasPlayer && !ContainsLibraries(PlayerFile()))
        AddNote(notes,
                "It plays only where SDL 2, FFmpeg and fontconfig are installed, in the versions of this "
                "computer. They could not be built into the player when Ambrel Media was built here.");
    if (!notes.IsEmpty()) Notifier::Current().Tell("Publish", notes);
    return PublishResult::Done;
}

} // namespace ambrel
