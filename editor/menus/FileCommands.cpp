#include "editor/menus/FileCommands.h"

#include "editor/Editor.h"
#include "editor/bars/ButtonBar.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/import/ImportPowerPoint.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/TitleBar.h"
#include "editor/publish/Editions.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/CrashFile.h"
#include "editor/windows/Windows.h"
#include "engine/actors/Placeholder.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/FileRequester.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/requesters/FileToWrite.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/UniqueName.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/Registry.h"
#include "engine/presentation/MediaFolder.h"
#include "engine/presentation/Vision.h"
#include "platform/files/MountedFolder.h"
#include "platform/files/Paths.h"

#include <filesystem>
#include <sstream>
#include <unistd.h>
#include <unordered_map>
#include <utility>

namespace ambrel {

namespace {

constexpr char Untitled[] = "Untitled";
constexpr int ShownLength = 45; ///< maximum length of a file name in a message

const FileRequest::Filter MediaFiles{"Ambrel Media Files", "*.vzn;*.vzp"};
const FileRequest::Filter SlideShows{"PowerPoint Files", "*.ppt;*.pps;*.pptx;*.ppsx;*.odp"};

/// Asks for a file name under which the presentation is saved. Suggests the name and folder of `file`. For a
/// new presentation, the dialog opens in the folder of the last one.
WString AskSaveName(const WString& file, const WString& title, const WString& requester) {
    return FileRequester({.title = title,
                          .folder = GetPathFolder(file),
                          .name = TitleOfFile(file),
                          .kind = FileRequest::Save,
                          .filters = {{"Ambrel Media Files", "*.vzn"}},
                          .requester = requester});
}

/// Names of two settings: the file that was last opened or saved, and its size, time and checksum at that
/// moment. After a crash, they show whether another person has changed the file since.
constexpr char LastFile[] = "LastFile", LastFileState[] = "LastFileState";

void KeepState(const WString& name, const FileState& state) {
    std::ostringstream text;
    text << state.size << ' ' << state.time << ' ' << state.contents;
    if (!OpenRegistryRoot(0, MakerKey)) return;
    SetRegistryValue(LastFile, name);
    SetRegistryValue(LastFileState, WString(text.str()));
}

/// Returns the size, time and checksum that the file had when the author last opened or saved it. The
/// settings only contain these values for the file that was used last. For other files, returns the present
/// values.
FileState LastState(const WString& name) {
    WString last, text;
    FileState state;
    if (OpenRegistryRoot(0, MakerKey) && GetRegistryValue(LastFile, last) &&
        NativePath(last) == NativePath(name) && GetRegistryValue(LastFileState, text)) {
        std::istringstream parts(text.ToUtf8());
        if (parts >> state.size >> state.time >> state.contents) return state;
    }
    return FileState::Of(name);
}

/// Returns the file name for the presentation that is made from an imported slide show. It is in the folder
/// of the slide show. If this folder is read-only, e.g. on a disc, creates a new folder in the user's data
/// folder.
WString PlaceForImport(const WString& slideShow) {
    if (access(NativePath(GetPathFolder(slideShow)).c_str(), W_OK) == 0)
        return MakeFreeNumberedName(GetPathWithoutExtension(slideShow) + ".vzn");
    const WString name = TitleOfFile(slideShow);
    WString folder = "c:\\" + name;
    while (!IsNameFree(folder)) MakeUniqueName(folder);
    CreateFolderPath(folder);
    return folder + "\\" + name + ".vzn";
}

} // namespace

// --- Commands New and Open ---

bool FileCommands::HasFileName() const {
    return currentFileName != Untitled;
}

bool FileCommands::CheckLoseChanges() {
    enum { Yes, No };
    ApplyTypedText();
    if (editor_.IsModified() &&
        RequesterClass().Requester(
            "Current presentation hasn't been saved!\nAny changes will be lost. Continue?", No, "&Yes||&No",
            "Warning") != Yes)
        return false;
    temporaryMedia.ShowNote();
    return true;
}

/// Closes the presentation. Objects that refer to it, e.g. the undo history, are cleared first.
void FileCommands::ClearPresentation() {
    if (editor_.bars->button) editor_.bars->button->UpdateNewButtonDefaults();
    editor_.selection->EditActor(nullptr);
    editor_.undo->FreeUndoList();
    editor_.clipboard->DetachCopiesFromPresentation();
    editor_.storyboard->SelectThumb(nullptr);
    editor_.currentChapter = nullptr;
    Vision& presentation = *editor_.presentation;
    const PresentationProperties properties = presentation.properties;
    presentation.Reset();
    documentCopier.ClearFailedCopies();
    fileNames.Clear();
    rescuedFile_.Clear();
    ForgetNeededFiles();
    presentation.properties = properties; // the next presentation gets the same properties, e.g. the author
    editor_.scenes->EnterEditChapterView();
    if (editor_.bars->font) editor_.bars->font->ClearTextureFilename();
    if (editor_.bars->commands) editor_.bars->commands->ForgetEvent();
    VeltroGUI::remAllLoadBitmaps();
}

/// Sets name and properties of a new presentation.
void FileCommands::StartUntitledPresentation() {
    editor_.SetPresentationModified(false);
    editor_.presentationLocked = false;
    PresentationProperties properties = editor_.presentation->properties;
    properties.ReadPresentationDefaults();
    editor_.SetProperties(properties);
    SetFilename(Untitled);
    // Relative file names must not refer to the folder of the previous presentation.
    SetCurrentFolder(platform::DocumentsFolder());
}

void FileCommands::NewButtonHit() {
    if (!CheckLoseChanges()) return;
    editor_.crashFile->Delete();
    EndTextEditing(editor_);
    ClearPresentation();
    StartUntitledPresentation();
    QueueDeferredCall([&editor = editor_] { CreatePresWindow(editor); });
}

void FileCommands::LoadButtonHit(const WString& given) {
    if (!CheckLoseChanges()) return;
    const WString name =
        !given.IsEmpty()
            ? given
            : FileRequester(
                  {.title = "Select Ambrel Media file to Load",
                   .filters = {{"All Presentation Files", MediaFiles.pattern + ";" + SlideShows.pattern},
                               MediaFiles,
                               SlideShows},
                   .requester = "ABFile"});
    if (!name.IsEmpty()) editor_.requests.load = name;
}

void FileCommands::SetFilename(const WString& name) {
    currentFileName = name;
    temporaryMedia = {};
    SetPresentationFile(name);
    editor_.titleBar->SetTitle(TitleOfFile(name), PathForDisplay(name));
    if (HasFileName()) KeepState(name, savedFile_);
}

void FileCommands::SetPresentationFile(const WString& name) {
    origin_ = name;
    Vision& presentation = *editor_.presentation;
    presentation.files.title = TitleOfFile(name);
    // The media files are in the same package as the presentation, so no folder needs to be searched for
    // them.
    if (presentation.files.IsFromPackage()) return;
    presentation.files.SetPresentationFolder(GetPathFolder(name));
    ProgramFolders().presentationFolder.Clear();
    MediaFolder(presentation.files.Folder()).Keep();
    platform::RememberMountedDisk(NativePath(presentation.files.Folder()));
}

void FileCommands::StartRecoveredPresentation(const WString& original) {
    SetFilename(Untitled);
    editor_.SetPresentationModified(true);
    if (!IsAbsolutePath(original)) return; // a presentation that was never saved has no original file
    SetPresentationFile(original);
    savedFile_ = LastState(original);
    editor_.titleBar->SetTitle(Untitled + (" (" + TitleOfFile(original) + ")"), PathForDisplay(original));
}

// --- Commands for saving ---

bool FileCommands::RefuseSavingPublished() const {
    if (editor_.presentationLocked)
        DoRequester("Error", "You cannot save a published file.\nPublish the file again to store changes.");
    return editor_.presentationLocked;
}

bool FileCommands::Write(const WString& name, const std::function<void()>& write) {
    WString reason;
    try {
        const WaitCursorGuard wait;
        if (CrashFile::IsCrashFileName(name))
            throw veltroFileException("This name is reserved for unsaved work.");
        write();
        return true;
    } catch (const std::exception& error) {
        reason = WString(error.what());
    }
    LogPrintfLn(">>> failed to save file as %s - %s", PathForDisplay(name), reason);
    DoRequester("Save Error",
                "The file could not be saved:\n" + PlainTextToMarkup(PathForDisplay(name, ShownLength)),
                PlainTextToMarkup(reason));
    return false;
}

bool FileCommands::SavePresentation(const WString& name,
                                    const std::unordered_map<WString, WString>& renamed) {
    Vision& presentation = *editor_.presentation;
    const WString title =
        // Set the new title before saving, because it is stored in the file. The old title is restored if
        // saving fails.
        std::exchange(presentation.files.title, TitleOfFile(name));
    const WString identity = presentation.files.PresentationId();
    const bool isCopy = IsAbsolutePath(origin_) && NativePath(name) != NativePath(origin_);
    if (isCopy || identity.IsEmpty())
        presentation.files.SetPresentationId(PresentationFiles::MakePresentationId());
    const auto save = [&] {
        // A presentation without scenes could not be opened again, and it might replace a good file. So do
        // not save it.
        if (presentation.GetChapterCount() == 0) throw veltroFileException("The presentation has no scenes.");
        presentation.Save(name, true, renamed);
    };
    if (!Write(name, save)) {
        presentation.files.title = title;
        presentation.files.SetPresentationId(identity);
        return false;
    }
    savedFile_ = FileState::Of(name);
    KeepState(name, savedFile_);
    editor_.SetPresentationModified(false);
    editor_.crashFile->Delete();
    if (!rescuedFile_.IsEmpty() && NativePath(name) != NativePath(rescuedFile_))
        RemoveRecentFile(std::exchange(rescuedFile_, {}));
    return true;
}

/// Asks the author before saving if another person or editor has changed the file since it was opened.
FileCommands::Overwriting FileCommands::AskToOverwrite() const {
    if (IsNameFree(origin_) || savedFile_.IsFileUnchanged(origin_)) return Overwriting::Yes;
    enum { Overwrite, SaveAs };
    const int answer = RequesterClass().Requester(
        "This file has been changed by somebody else\nsince you opened or saved it:\n" +
            PlainTextToMarkup(PathForDisplay(origin_, ShownLength)),
        SaveAs, "&Overwrite||Save &As||&Cancel", "Warning", {.width = 375});
    return answer == Overwrite ? Overwriting::Yes : answer == SaveAs ? Overwriting::SaveAs : Overwriting::No;
}

void FileCommands::SaveButtonHit() {
    if (RefuseSavingPublished()) return;
    if (!HasFileName()) return SaveAsHit();
    const Overwriting overwriting = AskToOverwrite();
    if (overwriting == Overwriting::SaveAs) return SaveAsHit();
    if (overwriting == Overwriting::No || !SavePresentation(currentFileName)) return;
    const WString folder = GetPathFolder(currentFileName);
    documentCopier.RetryFailedCopies(folder, folder);
    documentCopier.ShowCopyProblems();
    AddRecentFile(currentFileName);
    temporaryMedia.FindNewFiles(*editor_.presentation);
    // The note must not take the keyboard from an author who is typing. In this case, it appears when he
    // saves again or closes the presentation.
    if (!GetEditedObject()) temporaryMedia.ShowNote();
}

void FileCommands::SaveAsHit() {
    if (AskForNameAndSave("Select Ambrel Media Save Name", "ABFile")) AddRecentFile(currentFileName);
}

void FileCommands::CopyAs() {
    AskForNameAndSave("Select Ambrel Media file", "ABFileCopyAs");
}

bool FileCommands::AskForNameAndSave(const WString& title, const WString& requester) {
    if (RefuseSavingPublished()) return false;
    const WString name = AskSaveName(origin_, title, requester);
    if (name.IsEmpty()) return false;
    if (NativePath(name) == NativePath(origin_) && !savedFile_.IsFileUnchanged(name) && !IsNameFree(name)) {
        const Overwriting overwriting = AskToOverwrite();
        if (overwriting == Overwriting::SaveAs) return AskForNameAndSave(title, requester);
        if (overwriting == Overwriting::No) return false;
    } else if (!AskToReplaceFile(name)) {
        return false;
    }
    Vision& presentation = *editor_.presentation;
    const WString from = presentation.files.Folder(), to = GetPathFolder(name);
    presentation.MakeFileNamesRelative();
    // The state before the documents are copied to the new folder. It is restored if saving fails.
    const DocumentCopier copierBefore = documentCopier;
    const OriginalNames namesBefore = presentation.files.originalNames;
    std::unordered_map<WString, WString> renamed;
    if (DirExists(to)) {
        const WaitCursorGuard wait;
        documentCopier.RetryFailedCopies(from, to);
        if (to != from) renamed = documentCopier.CopyDocuments(presentation, name, fileNames);
    }
    if (!SavePresentation(name, renamed)) {
        documentCopier = copierBefore;
        presentation.files.originalNames = namesBefore;
        return false;
    }
    documentCopier.ShowCopyProblems();
    if (!renamed.empty()) {
        presentation.RenameFiles(renamed);
        if (editor_.bars->commands) editor_.bars->commands->ShowValues();
        WString list;
        for (const auto& [former, now] : renamed)
            if (now != former && !IsAbsolutePath(now) && !IsNameFree(to + former))
                list << "\n" << PlainTextToMarkup(now);
        if (!list.IsEmpty())
            DoRequester("Save", "The folder already contains other files with the same names.\nThe files of "
                                "the copy were renamed to" +
                                    list);
    }
    if (to != from) fileNames.RememberRenamedFiles(from, renamed);
    // The presentation is still the same, so its file dialogs continue in the folders used last.
    for (auto& [dialog, folder] : gui.requesterFolders)
        if (folder == ProgramFolders().presentationFolder) folder = to;
    ShowUnreachableDocuments(presentation, name);
    ShowUncopiedMedia(presentation, name);
    SetSourceOfPublishedFile(name, {});
    SetFilename(name);
    temporaryMedia.FindNewFiles(presentation);
    temporaryMedia.ShowNote();
    return true;
}

// --- Importing slide shows ---

void FileCommands::ImportPPT() {
    if (!CheckLoseChanges()) return;
    const WString name =
        FileRequester({.title = "Select PowerPoint file", .filters = {SlideShows}, .requester = "PPTFile"});
    if (!name.IsEmpty()) ImportSlideShow(name);
}

void FileCommands::ImportSlideShow(const WString& name) {
    if (name.HasExtension("pptx") || name.HasExtension("ppsx") || name.HasExtension("odp"))
        return DoRequester("Import Note",
                           "This format cannot be imported. Open the file in LibreOffice Impress or "
                           "PowerPoint, save it as .ppt, and import that file.");
    RequesterClass().Requester(
        "When importing PPT files, not all features will\ncome through into Ambrel, but the "
        "scenes can\nbe edited and customised",
        0, "&Continue", "Import Note", {.dontShowKey = "ImportWarning"});
    const WString presentation = PlaceForImport(name);
    try {
        const WaitCursorGuard wait;
        LogPrintfLn("converting %s to %s", PathForDisplay(name), PathForDisplay(presentation));
        ImportPowerPointFile(name, presentation);
        editor_.requests.load = presentation;
        const WString folder = GetPathFolder(presentation);
        if (folder != GetPathFolder(name))
            PostNotification(
                {.message = "The folder of the slide show cannot be written to.\nThe presentation and "
                            "its pictures are in\n" +
                            PlainTextToMarkup(PathForDisplay(folder)),
                 .title = "Import Note",
                 .width = 420});
    } catch (const std::exception& error) {
        constexpr int shownLength = 35;
        LogPrintfLn(">>> Error Importing PPT/PPS Presentation %s - %s", PathForDisplay(name), error.what());
        DoRequester("Import Error", "Failed to Import PPT/PPS Presentation file.",
                    PlainTextToMarkup(PathForDisplay(name, shownLength) + "\n" + error.what()));
        std::error_code ignored;
        // If the import has created a new folder, delete it. A folder that contains files is not deleted.
        std::filesystem::remove(NativePath(GetPathFolder(presentation)), ignored);
    }
}

} // namespace ambrel
