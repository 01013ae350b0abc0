#include "editor/Editor.h"

#include "assets/Pictures.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/bars/StateBar.h"
#include "editor/bars/TimeLineBar.h"
#include "editor/menus/CommandActions.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/menus/ViewSwitches.h"
#include "editor/scene/ActorConversions.h"
#include "editor/scene/ActorLayout.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/ActorMouse.h"
#include "editor/shell/CrashFile.h"
#include "editor/shell/Desk.h"
#include "editor/shell/EditorHooks.h"
#include "editor/shell/FeatureFlags.h"
#include "editor/shell/Playing.h"
#include "editor/shell/Splash.h"
#include "engine/actors/MediaActor.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/LastInput.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/base/looks/Preferences.h"
#include "engine/gui/base/looks/SkinFiles.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/ColourButtonObject.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/files/Folders.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/log/Log.h"
#include "engine/presentation/ScreenOptions.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/playing/PlayHooks.h"

namespace ambrel {

Editor::Editor()
    : presentation(std::make_unique<Vision>()), selection(std::make_unique<Selection>(*this)),
      undo(std::make_unique<UndoHistory>(*this)), clipboard(std::make_unique<Clipboard>(*this)),
      actors(std::make_unique<SceneActors>(*this)), values(std::make_unique<ActorValues>(*this)),
      layout(std::make_unique<ActorLayout>(*this)), conversions(std::make_unique<ActorConversions>(*this)),
      points(std::make_unique<ControlPoints>(*this)), scenes(std::make_unique<Scenes>(*this)),
      storyboard(std::make_unique<Storyboard>(*this)), bars(std::make_unique<PropertyBars>(*this)),
      files(std::make_unique<FileCommands>(*this)), desk(std::make_unique<Desk>(*this)),
      actorMouse(std::make_unique<ActorMouse>(*this)), playing(std::make_unique<Playing>(*this)),
      crashFile(std::make_unique<CrashFile>(*this)) {}

Editor::~Editor() {
    Finit();
}

bool Editor::Init() {
    const CallTrace trace("Editor::Init()", this);
    RegisterSuperUserProperties();
    MediaActor::SetSoundIcon({LoadSkinBank(u"PathBank.png"), picture::PathBank::Sound});
    PresentationProperties defaults;
    defaults.ReadPresentationDefaults();
    SetProperties(defaults);
    Screen& screen = *vscreen.GetScreen();
    const TagList wholeScreen{tag::X(0), tag::Y(0), tag::Width(screen.GetWidth()),
                              tag::Height(screen.GetHeight())};
    view = NewObject<ViewObject>(&screen, TagList(wholeScreen)
                                              .Add(tag::Z(depth::Scene))
                                              .Add(tag::UseSourceKey(true))
                                              .Add(tag::TakesKeys(true)));
    view->CenterView();
    view->AddMessHandler(EditorMainHook, this);
    colourPickerHooks = {.opened = [this] { undo->BeginDiscardableChanges(); },
                         .closed = [this](bool cancelled) { undo->EndDiscardableChanges(!cancelled); },
                         .colourAtMouse =
                             [this](const GObject& button) {
                                 return bars ? bars->state->PictureColourAtMouse(button) : std::nullopt;
                             }};
    viewHooks.selected = [this](const Rect& area) {
        requests.selectInside = area;
        // The actors are selected in the next pass of the main loop. Delay keys that are pressed until then,
        // because they apply to the selected actors.
        DelayInputToNextPass();
    };
    view->Hide();
    keyboard = NewObject<OnScreenKBObject>(&screen);
    screen.AddMessHandler(PlayMessageHook);
    screen.AddMessHandler(EditorMainHook, this);
    AddKeyHandler(&screen);
    for (const char key : {'1', '2', '3', '4', '5', 'Q'}) AddHotKey(&screen, static_cast<uint16_t>(key));

    pathView.reset(new PathViewObject(*this));
    if (!pathView->Create(view.get(), TagList(wholeScreen).Add(tag::Z(depth::Paths)))) return false;
    pathView->AddMessHandler(EditorPathviewHook, this);
    pathView->Hide();
    actorMouse->Init();
    ApplyPreferences();

    if (!InitGui()) return false;
    files->ReadRecentFileList();
    return true;
}

/// Creates the editor's bars. Meanwhile, a splash screen shows the progress.
bool Editor::InitGui() {
    const CallTrace trace("Editor::InitGui()", this);
    const auto failed = [](const char* what) {
        LogPrintfLn("failed in %s", what);
        return false;
    };
    const WaitCursorGuard busy;
    Splash splash;
    splash.Step();
    titleBar.reset(new TitleBar(*this));
    toolButtonsBar.reset(new ToolButtonsBar(*this));
    objectBar.reset(new ObjectBar(*this));
    splash.Step();
    if (!titleBar->Init() || !toolButtonsBar->Init() || !objectBar->Init())
        return failed("InitMainToolbar()");
    splash.Step();
    if (!storyboard->Init()) return failed("InitChapterView()");
    splash.Step();
    if (!bars->Init()) return failed("InitActorStepsWindow()");
    splash.Step();
    scenes->EnterEditChapterView();
    splash.Step();
    splash.Step();
    bars->HideActorBars();
    splash.Step();
    return true;
}

void Editor::Finit() {
    // Remove the message handlers first. Objects still send messages while they are being deleted, and the
    // handlers would use deleted objects.
    viewHooks = {};
    colourPickerHooks = {};
    if (Screen* screen = vscreen.GetScreen()) screen->RemoveMessHandler(EditorMainHook);
    if (view) view->RemoveMessHandler(EditorMainHook);
    if (pathView) pathView->RemoveMessHandler(EditorPathviewHook);
    if (bars->mini) bars->mini->RemoveMessHandler(ActorMouseHook);
    windows.clear();
    if (bars->timeLine) bars->timeLine->EndScrubbing();
    undo->FreeUndoList();
    clipboard->ClearCopyList();
    selection->ResetEditActors();
    currentChapter = nullptr;
    presentation->Reset();
}

void Editor::UsePreferences(const EditorPrefs& wanted) {
    const bool showsOtherFiles = wanted.numberRecentFiles != prefs.numberRecentFiles;
    const bool resizesScreen =
        wanted.screenWidth != prefs.screenWidth || wanted.screenHeight != prefs.screenHeight;
    requests.screenChange |= wanted.windowed != prefs.windowed || (!wanted.windowed && resizesScreen);
    prefs = wanted;
    prefs.Write();
    const WString& file = ProgramFolders().preferenceFile;
    if (Preferences().IsChanged()) FileCommands::Write(file, [&file] { Preferences().Write(file); });
    ApplyPreferences();
    ApplyViewSettings(*this);
    UpdateViewMenuChecks(*this);
    if (showsOtherFiles) files->ShowRecentFiles();
}

/// Applies the preferences to the display and the controls. Does not switch between window and full screen:
/// use Requests::screenChange for that.
void Editor::ApplyPreferences() {
    // Returns the opacity for the controls. The value 0 means "draw without blending". It is used instead of
    // 255 (fully opaque), because it is faster.
    const auto alpha = [](bool wanted, int value) { return wanted && value < 255 ? value : 0; };
    guiSettings.menuAlpha = alpha(prefs.alphaMenus, prefs.menuAlphaValue);
    guiSettings.requesterAlpha = alpha(prefs.alphaRequesters, prefs.requesterAlphaValue);
    guiSettings.scrollBarAlpha = alpha(prefs.alphaSliders, prefs.sliderAlphaValue);
    for (GObject* object : GObject::All()) {
        const bool isOnStage =
            object->GetParent() == view.get() || object->GetParent() == vscreen.GetScreen();
        if (object->GetType() != ObjectType::ScrollBar || !isOnStage) continue;
        object->FindFX(STATE_NORMAL)->SetAlpha(guiSettings.scrollBarAlpha);
        object->Invalidate();
    }
    pointerSettings = PointerSettingsOf(prefs);
    WindowShadowOption = prefs.drawGUIShadows;
    PreferBackdrop = prefs.drawGUITextures;
    vscreen.GetScreen()->Invalidate();
    pathView->SetLayerVisible(PathViewObject::EndPoints, !prefs.hideEndPoints);
    pathView->SetLayerVisible(PathViewObject::PathShadow, prefs.usePathShadow);
}

bool Editor::ConfirmExit() {
    ApplyTypedText();
    // In an unattended run, nobody can answer the question, so exit without asking.
    if (!modified_ || !guiSettings.attended) return true;
    enum { Exit, Save };
    // If the user presses Enter by mistake, the first choice must not lose his work. So "Save" is the
    // default.
    const int answer = RequesterClass().Requester("Are you sure you want to exit?\nAny changes will be lost.",
                                                  Save, "&Exit||&Save||&Cancel", "Warning", {.width = 375});
    if (answer == Save) files->SaveButtonHit();
    return answer == Exit || (answer == Save && !modified_);
}

void Editor::SetProperties(const PresentationProperties& properties) {
    presentation->properties = properties;
    vscreen.canvasWidth = properties.canvasWidth;
    vscreen.canvasHeight = properties.canvasHeight;
}

void Editor::SetSceneModified() {
    modified_ = requests.updateView = true;
}

} // namespace ambrel
