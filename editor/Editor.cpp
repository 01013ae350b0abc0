#include "editor/Editor.h"

#include "editor/bars/PropertyBars.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/ActorConversions.h"
#include "editor/scene/ActorLayout.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/ControlPoints.h"
#include "editor/scene/PathViewObject.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Scenes.h"
#include "editor/scene/Selection.h"
#include "editor/scene/Storyboard.h"
#include "editor/scene/UndoHistory.h"
#include "editor/shell/ActorMouse.h"
#include "editor/shell/Desk.h"
#include "editor/shell/EditorHooks.h"
#include "editor/shell/Playing.h"
#include "editor/shell/Splash.h"
#include "engine/gui/base/KeyFocus.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/host/CallTrace.h"
#include "engine/host/Log.h"
#include "engine/presentation/PlayHooks.h"
#include "engine/presentation/Vision.h"

namespace ambrel {

Editor::Editor()
    : presentation(std::make_unique<Vision>()), selection(std::make_unique<Selection>(*this)),
      undo(std::make_unique<UndoHistory>(*this)), clipboard(std::make_unique<Clipboard>(*this)),
      actors(std::make_unique<SceneActors>(*this)), values(std::make_unique<ActorValues>(*this)),
      layout(std::make_unique<ActorLayout>(*this)), conversions(std::make_unique<ActorConversions>(*this)),
      points(std::make_unique<ControlPoints>(*this)), scenes(std::make_unique<Scenes>(*this)),
      storyboard(std::make_unique<Storyboard>(*this)), bars(std::make_unique<PropertyBars>(*this)),
      files(std::make_unique<FileCommands>(*this)), desk(std::make_unique<Desk>(*this)),
      actorMouse(std::make_unique<ActorMouse>(*this)), playing(std::make_unique<Playing>(*this)) {}

Editor::~Editor() {
    Finit();
}

bool Editor::Init() {
    const CallTrace trace("Editor::Init()", this);
    Screen& screen = *vscreen.GetScreen();
    const TagList wholeScreen{tag::X(0), tag::Y(0), tag::Width(screen.GetWidth()),
                              tag::Height(screen.GetHeight())};
    view = NewObject<ViewObject>(
        &screen, TagList(wholeScreen).Add(tag::Z(10)).Add(tag::UseSourceKey(true)).Add(tag::TakesKeys(true)));
    view->CenterView();
    view->AddMessHandler(EditorMainHook, this);
    view->Hide();
    keyboard = NewObject<OnScreenKBObject>(&screen);
    screen.AddMessHandler(PlayMessageHook);
    screen.AddMessHandler(EditorMainHook, this);
    AddKeyHandler(&screen);

    constexpr double OverTheScene = 99999995;
    pathView.reset(new PathViewObject(*this));
    if (!pathView->Create(view.get(), TagList(wholeScreen).Add(tag::Z(OverTheScene)))) return false;
    pathView->AddMessHandler(EditorPathviewHook, this);
    pathView->Hide();

    return InitGui();
}

/// The bars, behind a picture that tells how far this is.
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

void Editor::Finit() {}

bool Editor::ConfirmExit() {
    return true;
}

void Editor::SetSceneModified(bool modified) {
    if (modified) modified_ = true;
}

} // namespace ambrel
