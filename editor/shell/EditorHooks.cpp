#include "editor/shell/EditorHooks.h"

#include "editor/Editor.h"
#include "editor/bars/MiniBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/MenuCommand.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/ActorMouse.h"
#include "editor/shell/ContextMenu.h"
#include "editor/shell/Desk.h"
#include "editor/shell/Playing.h"
#include "editor/shell/ScreenMode.h"
#include "editor/shell/Shortcuts.h"
#include "editor/shell/TextEditing.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/input/MouseTracking.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/log/Log.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/Desktop.h"

namespace ambrel {

namespace {

bool IsScreen(const GObject* object) {
    return object && object->GetType() == ObjectType::Screen;
}

// --- Changes of the display ---

/// Called when the display has changed, e.g. because a presentation has switched to full screen. `toggled` is
/// true if the user wants to switch between window and full screen.
void DisplayChanged(Editor& editor, bool toggled) {
    Screen& screen = *vscreen.GetScreen();
    const bool windowed = screen.Mode() == ScreenMode::Windowed;
    const EditorPrefs& prefs = editor.prefs;
    if (!toggled && !windowed && prefs.windowed) {
        // A presentation has switched to full screen. Continue to draw in the present size. The result is
        // scaled to the monitor.
        screen.Resize({0, 0, screen.GetWidth(), screen.GetHeight()});
        return;
    }
    SetWindowed(editor, toggled ? !windowed : prefs.windowed);
    LogPrintfLn("MSG_SCREENCHANGE - res is %dx%dx%d %s, monitor %d", prefs.screenWidth, prefs.screenHeight,
                prefs.colourDepth, windowed ? "Windowed" : "FullScreen", screen.Settings().monitor);
}

void ResizeWhilePlaying(Editor& editor) {
    vscreen.GetScreen()->ClearToBackground();
    Rect size;
    size.width = vscreen.GetScreenWidth();
    size.height = vscreen.GetScreenHeight();
    editor.view->Resize(size);
    PlaybackHost::Installed().ShowCentredCanvas();
    editor.keyboard->MoveToCanvasBottom();
}

void ChooseResolution(Editor& editor, int key) {
    struct Resolution {
        int width, height;
    };
    constexpr Resolution resolutions[] = {{640, 480}, {800, 600}, {1024, 768}, {1280, 1024}, {1600, 1200}};
    const int index = key - '1';
    if (index < 0 || index >= static_cast<int>(std::size(resolutions))) return;
    EditorPrefs prefs = editor.prefs;
    prefs.screenWidth = resolutions[index].width;
    prefs.screenHeight = resolutions[index].height;
    editor.UsePreferences(prefs);
    editor.requests.screenChange = true;
}

/// Handles a key that is pressed or released while Alt is held. Alt and a digit change the screen resolution.
void HearHotKey(Editor& editor, int key, bool released) {
    if (released)
        ChooseResolution(editor, key);
    else if (key == 'Q')
        QueueMenuCommand(editor, MenuCommand::ScriptEditor);
}

void ScreenRemade(Editor& editor) {
    VeltroGUI::RedrawAllGObjects();
    if (editor.currentChapter) editor.currentChapter->UpdateActorTextures();
    editor.view->Invalidate();
}

// --- Mouse on the scene ---

/// Converts the position of a dropped file from the canvas to the window. `point` was calculated as if the
/// canvas were in the centre of the window and not scaled. This function reverses that calculation.
Vector3 InWindow(const DropPoint& point) {
    return {point.x + (vscreen.GetScreenWidth() - vscreen.canvasWidth) / 2.0,
            point.y + (vscreen.GetScreenHeight() - vscreen.canvasHeight) / 2.0, 0};
}

void RightClick(Editor& editor, GObject* object) {
    Selection& selection = *editor.selection;
    // If the mouse is on a control point of the current actor's path, the click is meant for this point. Do
    // not select another actor.
    if (editor.pathView->GetPointUnderMouse() < 0) selection.ActorObjectClicked(object);
    const int point = selection.CurrentActor() ? editor.pathView->GetSelectedPoint() : -1;
    if (point >= 0) selection.SetEditPathEvent(point, selection.currentIndex);
    QueueDeferredCall([&editor, point] { ShowContextMenu(editor, point); });
}

void MiddleClick(Editor& editor) {
    // Many users expect this button to paste into the text. So it must not add a path point there.
    const auto* text = dynamic_cast<const TextObject*>(GetEditedObject());
    if (text && text->IsMouseOnText()) return;
    const Vector3 place = editor.desk->MouseOnCanvas();
    editor.points->InsertControlPointAt(place.x, place.y);
}

void HandleMouseWheel(Editor& editor) {
    const bool up = WheelDelta > 0;
    if (platform::IsHeld(platform::key::Shift))
        up ? editor.desk->ZoomIn(true) : editor.desk->ZoomOut(true);
    else
        editor.points->SelectNeighbourPoint(up ? 1 : -1, false);
}

/// Handles mouse buttons and the mouse wheel in the scene, and the mouse wheel between the thumbnails of the
/// storyboard.
void HearMouse(Editor& editor, GObject* object, int message) {
    if (editor.viewMode == ViewMode::Storyboard && message == MSG_INTELLIWHEEL)
        return editor.storyboard->ScrollByMouseWheel();
    // While the author uses the magnifier, it handles the mouse buttons.
    if (editor.viewMode != ViewMode::Actors || editor.view->HasView()) return;
    switch (message) {
    case MSG_MBUTTON1DOWN:
        if (object == editor.view.get()) editor.bars->mini->HideUntilSelection();
        break;
    case MSG_MBUTTON2UP: RightClick(editor, object); break;
    case MSG_MBUTTON3UP: MiddleClick(editor); break;
    case MSG_INTELLIWHEEL: HandleMouseWheel(editor); break;
    default: break;
    }
}

/// Returns true if dropped files can be added now. If the editor is asking how to begin a new presentation,
/// closes this question, because the files are the answer.
bool PrepareForDrop(const Editor& editor) {
    if (editor.asksHowToBegin) SendKeyMessage(MSG_KEYUP, platform::key::Escape);
    return editor.asksHowToBegin || ExclusiveObjects.empty();
}

void HearScreen(Editor& editor, GObject* sender, int message, MessParam p1, MessParam p2) {
    switch (message) {
    case MSG_SCREENREMADE: ScreenRemade(editor); break;
    case MSG_SCREENCHANGE: DisplayChanged(editor, p1 != 0); break;
    case MSG_RESIZE:
        if (IsScreen(sender)) editor.desk->ScreenResized();
        break;
    case MSG_HOTKEY: HearHotKey(editor, static_cast<int>(p1), p2 != 0); break;
    case MSG_ZOOMED: editor.desk->SaveSceneView(); break;
    case MSG_ZOOMOFF:
        if (editor.toolButtonsBar) editor.toolButtonsBar->ShowMagnifierState(false);
        break;
    case MSG_DROPPRES:
        if (PrepareForDrop(editor))
            QueueDeferredCall([&editor, name = *PointerFromMessageParam<const WString>(p2)] {
                editor.files->LoadButtonHit(name);
            });
        break;
    case MSG_ADDACTOR:
        if (editor.actors->IsAddingDroppedFiles() || PrepareForDrop(editor))
            editor.actors->Drop(InWindow(*PointerFromMessageParam<const DropPoint>(p1)),
                                *PointerFromMessageParam<const WString>(p2));
        break;
    default: HandleTextMessage(editor, sender, message, p1, p2); break;
    }
}

} // namespace

void EditorMainHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* user) {
    Editor& editor = *static_cast<Editor*>(user);
    // While a presentation plays, ignore all messages except those about the display.
    if (playback.playing > 0 || editor.playing->IsPlaying()) {
        if (message == MSG_SCREENCHANGE && !playback.recording) DisplayChanged(editor, p1 != 0);
        if (message == MSG_RESIZE && IsScreen(sender)) ResizeWhilePlaying(editor);
        return;
    }
    // False while a question is open or the mouse is dragging something. Keys and clicks are then ignored.
    const bool isFree = ExclusiveObjects.empty();
    switch (message) {
    case MSG_KEYDOWN:
    case MSG_CHARKEYDOWN:
        if (message == MSG_CHARKEYDOWN && p1 == platform::key::Escape) {
            editor.actorMouse->Cancel();
            editor.pathView->Cancel();
            editor.view->CancelMarquee();
            editor.storyboard->Cancel();
        }
        if (isFree && !(p2 & KeyIsText)) HandleKey(editor, message, static_cast<int>(p1), p2 & KeyRepeats);
        break;
    // Do not check `isFree` for this message. It is always false, because a mouse press itself begins a
    // possible drag.
    case MSG_MBUTTON1DOWN: HearMouse(editor, object, message); break;
    case MSG_MBUTTON2UP:
    case MSG_MBUTTON3UP:
    case MSG_INTELLIWHEEL:
        if (isFree) HearMouse(editor, object, message);
        break;
    default:
        if (IsScreen(object)) HearScreen(editor, sender, message, p1, p2);
        break;
    }
}

void ActorMouseHook(GObject* object, GObject* sender, int message, MessParam p1, MessParam p2, void* user) {
    Editor& editor = *static_cast<Editor*>(user);
    if (sender && sender == editor.pathView.get()) return;
    if (object == editor.bars->mini.get()) {
        editor.actorMouse->OnMiniBarMessage(message, p1);
        return;
    }
    for (int i = static_cast<int>(editor.selection->editActors.size()) - 1; i >= 0; --i) {
        if (object != editor.selection->DragFrame(i)) continue;
        if (message == MSG_MBUTTON2UP) // Handle a right click on the frame like a right click on the actor.
            EditorMainHook(editor.selection->editActors[i].Object(), sender, message, p1, p2, user);
        else
            editor.actorMouse->OnSelectionFrameMessage(i, message);
        return;
    }
    editor.actorMouse->OnActor(*object, message);
}

void EditorPathviewHook(GObject* object, GObject* sender, int message, MessParam, MessParam, void* user) {
    Editor& editor = *static_cast<Editor*>(user);
    Selection& selection = *editor.selection;
    if (!sender || sender != object) return;
    switch (message) {
    case MSG_PRESSED: {
        selection.EditActorPathClicked(editor.pathView->GetSelectedPoint(), selection.currentIndex);
        const Actor* actor = selection.CurrentActor();
        if (!actor || actor->TypeCode() != ActorTypeCode::Text) break;
        if (TextObject* text = static_cast<const TextActor*>(actor)->GetTextObject())
            text->ExitEditFocus(true);
        break;
    }
    case MSG_PRECHANGE: editor.undo->AddPathUndoForGesture(); break;
    default: break;
    }
}

} // namespace ambrel
