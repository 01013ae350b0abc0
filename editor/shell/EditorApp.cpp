#include "editor/shell/EditorApp.h"

#include "editor/menus/FileCommands.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/DebugOverlay.h"
#include "editor/shell/EditorModule.h"
#include "editor/shell/Playing.h"
#include "editor/windows/WelcomeWindow.h"
#include "editor/windows/Windows.h"
#include "engine/actors/ActorFactory.h"
#include "engine/actors/SoundChannels.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/graphic/Placeholders.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/Registry.h"
#include "engine/host/settings/StartOptions.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/Machine.h"
#include "platform/desktop/Desktop.h"

#include <new>
#include <thread>

namespace ambrel {

namespace {

/// If memory runs out, all steps of this undo history are deleted.
UndoHistory* spareMemory = nullptr;
std::thread::id spareMemoryOwner;

void GiveUpHistory() {
    // Only the main thread may change the undo history. In other threads, the allocation fails.
    if (std::this_thread::get_id() != spareMemoryOwner) throw std::bad_alloc();
    spareMemory->LimitToOneUndoStep();
    if (spareMemory->CalculateUndoMemoryUsage() == 0) throw std::bad_alloc();
    spareMemory->FreeUndoList();
}

} // namespace

EditorApp::EditorApp() : ProgramApp(EditorProfile) {
    // Return freed memory to the operating system at once. Otherwise, an editor that runs for days would use
    // more and more memory.
    platform::ReturnFreedBlocks();
}

EditorApp::~EditorApp() {
    SetSaveWorkHook(nullptr);
    mediaSwitches = {};
    SetSoundDisabled(false);
    std::set_new_handler(nullptr);
    VeltroGUI::SetActivateCallBack(nullptr);
    RemoveDebugOverlay();
    editor_.Finit();
}

bool EditorApp::CreateProgramControls() {
    const CallTrace trace("EditorApp::CreateProgramControls()", this);
    const WaitCursorGuard wait;
    const bool asksForWizard = Options().hardwareWizard || platform::IsHeld(platform::key::Shift);
    if ((IsFirstStart() || asksForWizard) && !WelcomeWindow().Run(IsFirstStart())) return false;
    AddEditorScriptModule();
    editor_.prefs.Read();
    mediaSwitches = {.noModels = editor_.prefs.disable3D,
                     .noTextures = editor_.prefs.disable3DTextures,
                     .noFilms = editor_.prefs.disableMedia};
    SetSoundDisabled(editor_.prefs.disableSound);
    if (WString level; GetRegistryValue("ToolTipLevel", level)) guiSettings.toolTipLevel = level.ToInt();
    if (!editor_.Init()) {
        LogPrintfLn("Failed to initialize Editor");
        return false;
    }
    if (guiSettings.attended && !IsSoundDisabled() && !OpenSoundDevice())
        LogPrintfLn("Can't open DirectSound, sounds will be disabled.");
    AddDebugOverlay();
    // While another program is active, some timer ticks may be missed. Ignore them when the editor becomes
    // active again.
    VeltroGUI::SetActivateCallBack([](bool) { ResetTimerTicks(); });
    crashFileFound_ = editor_.crashFile->Find();
    if (!crashFileFound_) OpenFirstPresentation();

    SetSaveWorkHook([this] { editor_.crashFile->Save(); }, editor_.crashFile->Name());
    spareMemory = editor_.undo.get();
    spareMemoryOwner = std::this_thread::get_id();
    std::set_new_handler(GiveUpHistory);
    ready_ = true;
    return true;
}

void EditorApp::OpenFirstPresentation() {
    WString file = Options().fileToOpen;
    // If the editor was started with a picture, film or song, add it to a new presentation.
    if (ActorFactory::NewActor(file) != ActorTypeCode::None) {
        editor_.actors->Drop({}, AbsolutePath(file));
        for (const WString& more : Options().moreFiles) editor_.actors->Drop({}, AbsolutePath(more));
        return;
    }
    if (file.IsEmpty() && editor_.prefs.loadLastFile) GetRegistryValue("LastFile", file);
    if (file.IsEmpty() || file == "Untitled")
        QueueDeferredCall([this] { CreatePresWindow(editor_); });
    else
        // Use the complete file path, because the list of recent files also contains this name, and the
        // editor may be started from another folder next time.
        editor_.requests.load = AbsolutePath(file);
}

// --- Loading and playing ---

void EditorApp::OnSceneRead(VisionChapter& scene) {
    constexpr bool render = false; // The thumbnails are drawn later, when the storyboard is open.
    if (!editor_.playing->IsPlaying()) editor_.storyboard->MakeSmallChapterViewsFor(scene, render);
}

GObject* EditorApp::View() {
    return editor_.view.get();
}

/// Shows the canvas in its original size. If it is larger than the window, shows it smaller, so that all
/// buttons in the scene are visible. This is not done while a movie is recorded.
void EditorApp::ShowCentredCanvas() {
    const PlaySession* session = PlaySession::Current();
    const bool isWhole = !playback.recording || (session && session->Depth() > 1);
    editor_.view->ShowUnzoomedCanvas(isWhole ? CanvasSize::Reduced : CanvasSize::Own);
}

PlayMode EditorApp::Mode() const {
    return editor_.playing->mode;
}

} // namespace ambrel
