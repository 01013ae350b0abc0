#include "editor/bars/PropertyBars.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/publish/Publishing.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/shell/DebugOverlay.h"
#include "editor/shell/Desk.h"
#include "editor/shell/EditorApp.h"
#include "editor/shell/Playing.h"
#include "editor/shell/ScreenMode.h"
#include "editor/windows/Windows.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/ScopedValue.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/desktop/Events.h"

#include <new>
#include <utility>

namespace ambrel {

bool EditorApp::DoPendingWork() {
    // The first window of the editor is still waiting for an answer. Until then, only check whether the
    // author wants to close the editor.
    if (!ready_) return !CloseRequested;
    try {
        return ServeRequests();
    } catch (const std::bad_alloc&) {
        editor_.presentation->Save("c:\\fatalsave.vzn");
        throw;
    }
}

/// Executes all requests. If a request opens a window, this function is called again while the window is
/// open. Therefore, each request is deleted before it is executed. Otherwise, it would be executed twice.
bool EditorApp::ServeRequests() {
    const CallTrace trace("EditorApp::ServeRequests()", this);
    Requests& requests = editor_.requests;
    OfferCrashFile();
    LoadRequestedPresentation();
    autoSave_.DoPendingWork();
    if (const auto type = std::exchange(requests.publish, std::nullopt)) PublishPresentation(editor_, *type);
    movies_.DoPendingWork();
    DeleteActors();
    DeleteQueuedObjects();
    // True if the display is set up again now. Help pages and messages then wait until the next pass.
    const bool screenChanges = std::exchange(requests.screenChange, false);
    if (screenChanges) ChangeScreen(editor_);
    AskToExit();
    if (!screenChanges) help_.DoPendingWork(requests);
    if (exiting_ && (SessionEnds || !HasNotifications())) return false;
    if (const auto band = std::exchange(requests.selectInside, std::nullopt))
        editor_.selection->SelectActorsFromCord(*band);
    if (!screenChanges) {
        if (IsOutermostLoopPass() && RequesterClass::OpenMessageBoxCount() == 0) DoNotifications();
        RunDeferredCalls();
    }
    editor_.desk->ScrollWideToolBars();
    editor_.desk->MoveCanvasBelowBars();
    ShowChanges();
    editor_.titleBar->UpdateAvailableCommands();
    UpdateDebugOverlay();
    return true;
}

void EditorApp::OfferCrashFile() {
    if (!std::exchange(crashFileFound_, false)) return;
    const int answer = RequesterClass().Requester(
        "Ambrel Media found a temporary file saved from the last\ntime you were running AB.\n\nDo you want "
        "to load this file?\n\n" +
            PlainTextToMarkup(editor_.crashFile->Description()),
        0, "Yes||No", "Ambrel Media Temp File", {.width = 400, .height = 170});
    // The user has closed the editor instead of answering. The question is asked again at the next start.
    if (!ProgramRunning) return;
    if (answer == 0) {
        editor_.requests.load = editor_.crashFile->Name();
    } else {
        editor_.crashFile->PreserveCrashFile();
        OpenFirstPresentation();
    }
}

void EditorApp::LoadRequestedPresentation() {
    const auto name = std::exchange(editor_.requests.load, std::nullopt);
    if (!name) return;
    FileCommands& files = *editor_.files;
    const FileCommands::LoadResult result = files.Load(*name);
    if (result == FileCommands::LoadResult::Failed) {
        LogPrintfLn(">>> Error Loading Presentation %s", PathForDisplay(*name));
        DoRequester("Load Error", files.loadError, PlainTextToMarkup(PathForDisplay(*name, 35)));
    }
    if (result == FileCommands::LoadResult::Loaded && files.HasFileName()) files.AddRecentFile(*name);
}

void EditorApp::DeleteActors() {
    if (!std::exchange(editor_.requests.deleteActors, false)) return;
    editor_.actors->EditActorDelete();
}

void EditorApp::ShowChanges() {
    // While a presentation plays, the editor's controls are hidden, so do not update them.
    if (editor_.playing->IsPlaying()) return;
    if (std::exchange(editor_.requests.updateView, false)) editor_.desk->UpdateView();
    editor_.toolButtonsBar->UpdateSceneAndActorLists();
}

void EditorApp::AskToExit() {
    const bool asked = std::exchange(editor_.requests.exit, false);
    const bool closes = std::exchange(CloseRequested, false);
    if (!closes && !asked) return;
    if (SessionEnds) {
        ApplyTypedText();
        editor_.bars->timeLine->EndScrubbing();
        editor_.crashFile->Save();
        exiting_ = true;
        return;
    }
    if (PlaySession* session = PlaySession::Current()) {
        session->Stop();
        // Close an open message box with Escape, because the presentation cannot end while it is open.
        if (!ExclusiveObjects.empty()) SendKeyMessage(MSG_KEYUP, platform::key::Escape);
        // True if the author closes the editor again because the presentation does not end. In this case, ask
        // at once whether to save his changes. Otherwise, wait until the presentation has ended, because its
        // actors change while it plays.
        const bool insists = std::exchange(endsPlaying_, true) && closes;
        if (!insists) {
            editor_.requests.exit = true;
            return;
        }
    }
    endsPlaying_ = false;
    {
        const ScopedValue closing(CloseInProgress, true);
        const bool confirmed = editor_.ConfirmExit();
        if (confirmed) editor_.files->temporaryMedia.ShowNote();
        exiting_ = confirmed; // set this last, because it closes all message boxes
    }
    if (exiting_) editor_.crashFile->Delete();
}

} // namespace ambrel
