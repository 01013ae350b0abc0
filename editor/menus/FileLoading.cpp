#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/commands/ActionQuestions.h"
#include "editor/menus/FileCommands.h"
#include "editor/publish/Editions.h"
#include "editor/scene/FileNotes.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/JoinQuestions.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/SceneUndoItems.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/CrashFile.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/Registry.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

namespace {

constexpr char LoadFailure[] = "Failed to Load Ambrel Media Presentation file\n";

/// Clears the remembered answers to questions about missing files, so that the user is asked again. While an
/// object of this class exists, loading ends if the user cancels the search for a file.
class SearchQuestions {
public:
    SearchQuestions() { searchAnswers = {.cancelThrows = true}; }
    ~SearchQuestions() { searchAnswers = {}; }
    SearchQuestions(const SearchQuestions&) = delete;
    SearchQuestions& operator=(const SearchQuestions&) = delete;
};

/// Returns the reason why an existing file cannot be opened. Returns an empty text if it can be opened.
WString ReasonNotToOpen(const WString& name) {
    try {
        DiskFile(AbsolutePath(name), VeltroFile::Reading);
    } catch (const veltroFileException& error) {
        return error.what();
    }
    return {};
}

void LockPublishedFile(Editor& editor) {
    editor.presentationLocked = editor.presentation->files.IsFromPackage();
    if (editor.presentationLocked)
        PostNotification({.message = "You will not be able to edit this\nSingle File Presentation.\n\nTo "
                                     "Edit, publish as a Multi-File, and re-load",
                          .buttons = "Continue",
                          .title = "Info",
                          .width = 350,
                          .height = 165,
                          .dontShowKey = "PublishWarning"});
}

void ShowPresentation(Editor& editor) {
    editor.SetProperties(editor.presentation->properties);
    LockPublishedFile(editor);
    editor.currentChapter = editor.presentation->Scenes().front().get();
    editor.storyboard->SelectThumb(editor.storyboard->FindOrCreateThumbnail(editor.currentChapter));
}

} // namespace

FileCommands::LoadResult FileCommands::Load(const WString& name) {
    const CallTrace trace("FileCommands::Load()", this);
    if (!FileExists(name)) {
        LogPrintfLn("%s does not exist", PathForDisplay(name));
        const WString reason = IsNameFree(name) ? WString() : ReasonNotToOpen(name);
        loadError = reason.IsEmpty() ? WString("The file you selected was not found") : LoadFailure + reason;
        // If this unreadable file contains unsaved work from a crash, rename it. Otherwise, it would be
        // overwritten.
        if (name == editor_.crashFile->Name()) editor_.crashFile->PreserveCrashFile();
        return LoadResult::Failed;
    }
    // Convert a slide show to a presentation. The presentation is loaded afterwards.
    if (IsSlideShowExtension(name)) {
        ImportSlideShow(name);
        return LoadResult::Cancelled;
    }
    const SearchQuestions questions;
    const WaitCursorGuard wait;
    Vision& presentation = *editor_.presentation;
    LoadResult result = LoadResult::Failed;
    ClearPresentation();
    vscreen.Draw();
    savedFile_ = FileState::Of(name);
    if (CrashFile::IsPreservedCrashFile(name)) rescuedFile_ = name;
    try {
        presentation.Load(name);
        if (presentation.GetChapterCount() == 0) throw veltroFileException("the presentation has no scenes");
        result = LoadResult::Loaded;
    } catch (const veltroCancelException&) {
        result = LoadResult::Cancelled;
    } catch (const veltroFileVersionException& error) {
        LogPrintfLn("%s was saved by a later version - %hs", PathForDisplay(name), error.what());
        loadError = WString(LoadFailure) + "The Presentation was saved with a later version of AB.";
    } catch (const veltroNoRoomException& error) {
        LogPrintfLn("%s could not be unpacked - %hs", PathForDisplay(name), error.what());
        loadError = WString(LoadFailure) + error.what();
    } catch (const veltroFileException& error) {
        LogPrintfLn("%s could not be loaded - %hs", PathForDisplay(name), error.what());
        const WString reason = ReasonNotToOpen(name);
        loadError =
            LoadFailure + (reason.IsEmpty() ? WString("Presentation File might be corrupt.") : reason);
    }
    editor_.SetPresentationModified(false);
    const WString original = presentation.files.title;
    const bool unsaved = CrashFile::IsCrashFileName(name) ||
                         (CrashFile::IsPreservedCrashFile(name) && IsAbsolutePath(original));
    if (result != LoadResult::Loaded) {
        ClearPresentation();
        StartUntitledPresentation();
        if (name == editor_.crashFile->Name()) editor_.crashFile->PreserveCrashFile();
    } else if (ShowPresentation(editor_); unsaved) {
        StartRecoveredPresentation(original);
    } else {
        editor_.crashFile->Delete();
        SetFilename(name);
        editor_.SetPresentationModified(searchAnswers.locatedAny);
        SetRegistrySectionValue("SavedRequesterPaths", "ABFile", name);
        if (!editor_.presentationLocked) ShowSourceOfPublishedCopy(name);
    }
    if (result == LoadResult::Loaded && !editor_.presentationLocked)
        ShowMissingTextures(presentation, 0, presentation.GetChapterCount());
    editor_.scenes->EnterEditChapterView();
    return result;
}

int FileCommands::Merge(const WString& name, bool isTemplate) {
    const CallTrace trace("FileCommands::Merge()", this);
    if (name.IsEmpty()) throw veltroFileException("no filename specified");
    if (!FileExists(name)) throw veltroFileException("file does not exist");
    const SearchQuestions questions;
    const WaitCursorGuard wait;
    const UndoHistory::OneStep whole(*editor_.undo);
    ScenesUndoItem::Order before = ScenesUndoItem::SceneOrderOf(*editor_.presentation);
    const std::set<WString> his = isTemplate ? std::set<WString>() : FilesUsedByActions(editor_);
    int first = -1;
    const int count = editor_.presentation->GetChapterCount();
    editor_.undo->Change("Undo Load Scenes", [&] {
        first =
            editor_.presentation->Merge(name, editor_.currentChapter,
                                        isTemplate ? Vision::Origin::Template : Vision::Origin::AnotherWork);
    });
    if (first < 0) return first;
    editor_.undo->AddUndoItem(
        std::make_unique<ScenesUndoItem>("Undo Load Scenes", editor_, std::move(before)));
    if (!isTemplate) CopyInsertedSceneDocuments(editor_, his);
    const int joined = editor_.presentation->GetChapterCount() - count;
    ShowMissingTextures(*editor_.presentation, first, joined);
    editor_.SetPresentationModified(true);
    editor_.storyboard->SelectThumb(nullptr);
    editor_.scenes->EnterEditChapterView();
    if (isTemplate) return first;
    AskAboutPersistentActors(editor_, first, joined);
    CheckActionsOfScenes(editor_, first, joined);
    ShowUncopiedMedia(*editor_.presentation, currentFileName, GetPathFolder(name));
    return first;
}

} // namespace ambrel
