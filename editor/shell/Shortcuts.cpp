#include "editor/shell/Shortcuts.h"

#include "editor/Editor.h"
#include "editor/bars/CommandsBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/Selection.h"
#include "editor/scene/paths/ControlPoints.h"
#include "editor/scene/paths/PathViewObject.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Desk.h"
#include "editor/windows/OpenWindows.h"
#include "editor/windows/ReportWindow.h"
#include "engine/actors/Actor.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/controls/PropertyObject.h"
#include "engine/gui/controls/ResizeObject.h"
#include "engine/gui/controls/requesters/DvEditorWindow.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <numeric>

namespace ambrel {

namespace {

using platform::IsHeld;
using platform::key::Control;
using platform::key::Shift;
namespace key = platform::key;

// --- Functions for scenes ---

void EditScene(Editor& editor, int index) {
    const auto& scenes = editor.presentation->Scenes();
    if (!scenes.empty()) editor.scenes->EditChapter(scenes[index].get());
}
void EditFirstScene(Editor& editor) {
    EditScene(editor, 0);
}
void EditLastScene(Editor& editor) {
    EditScene(editor, editor.presentation->GetChapterCount() - 1);
}
void EditPreviousScene(Editor& editor) {
    editor.scenes->EditPreviousChapter();
}
void EditNextScene(Editor& editor) {
    editor.scenes->EditNextChapter();
}
void OpenSelectedScene(Editor& editor) {
    editor.storyboard->OpenSelectedScene();
}
template <int Key>
void MoveThumb(Editor& editor) {
    editor.storyboard->MoveThumb(Key);
}
void LeaveScene(Editor& editor) {
    editor.scenes->EnterEditChapterView();
}

// --- Functions for bars and the view ---

void Help(Editor& editor) {
    QueueDeferredCall([&editor] { OfferHelp(editor); });
}
void ToggleBars(Editor& editor) {
    editor.desk->ToggleToolBars();
}
void OpenSceneList(Editor& editor) {
    if (editor.toolButtonsBar->IsVisible()) editor.toolButtonsBar->OpenSceneList();
}
void OpenActorList(Editor& editor) {
    if (editor.toolButtonsBar->IsVisible()) editor.toolButtonsBar->OpenActorList();
}
void ZoomIn(Editor& editor) {
    editor.desk->ZoomIn();
}
void ZoomOut(Editor& editor) {
    editor.desk->ZoomOut();
}

// --- Functions for actors ---

void PasteInPlace(Editor& editor) {
    if (editor.titleBar->IsEntryAvailable(MenuCommand::Paste)) editor.clipboard->Paste(true);
}
void NextActor(Editor& editor) {
    editor.selection->EditNextActor();
}
void PreviousActor(Editor& editor) {
    editor.selection->EditPreviousActor();
}

template <int X, int Y>
void MoveActors(Editor& editor) {
    ActorValues& values = *editor.values;
    const int step = IsHeld(Shift) ? 10 : 1;
    const auto moved = [&](int record) {
        const Rect place = values.ActorRect(record);
        return Rect(X ? place.x + X * step : COORD_UNSET, Y ? place.y + Y * step : COORD_UNSET, COORD_UNSET,
                    COORD_UNSET);
    };
    std::vector<int> records(editor.selection->editActors.size());
    std::iota(records.begin(), records.end(), 0);
    if (std::ranges::none_of(records, [&](int record) { return values.MayMoveTo(record, moved(record)); }))
        return;
    editor.undo->AddPathUndoForProperty(property::Position);
    for (const int record : records) values.SetActorRect(record, moved(record));
}

template <int Step>
void MoveInDepth(Editor& editor) {
    editor.values->EditActorMoveZ(Step, false);
}

void ToggleFrames(Editor& editor) {
    const ResizeObject* frame = editor.selection->DragFrame(editor.selection->currentIndex);
    editor.selection->SizeBoxShow(!frame || !frame->IsVisible());
}

// --- Functions for control points of paths ---

template <int X, int Y>
void MovePoint(Editor& editor) {
    editor.points->MoveControlPoint(X, Y);
}

template <bool AlignX, bool AlignY, bool WithAllPoints>
void Align(Editor& editor) {
    const PathViewObject& paths = *editor.pathView;
    editor.points->AlignControlPoints(paths.GetSelectedPoint(),
                                      WithAllPoints ? ControlPoints::AllPoints : paths.GetPointUnderMouse(),
                                      AlignX, AlignY);
}

void SelectPoint(Editor& editor, int point) {
    editor.selection->EditActorPathClicked(point, editor.selection->currentIndex);
}

template <bool LockPosition>
void AddPoint(Editor& editor) {
    const int before = editor.pathView->GetSelectedPoint();
    editor.points->AddControlPoint(LockPosition, true);
    SelectPoint(editor, before);
}
void InsertPoint(Editor& editor) {
    const int before = editor.pathView->GetSelectedPoint();
    const Vector3 place = editor.desk->MouseOnCanvas();
    editor.points->InsertControlPointAt(place.x, place.y);
    SelectPoint(editor, before);
}
void DeletePoint(Editor& editor) {
    editor.points->DeleteControlPoint();
}
void ReversePath(Editor& editor) {
    editor.points->ReversePath();
}

template <int Step>
void SelectNeighbourPoint(Editor& editor) {
    editor.points->SelectNeighbourPoint(Step, true);
}
void FirstPoint(Editor& editor) {
    editor.points->SelectPoint(0);
}
void LastPoint(Editor& editor) {
    editor.points->SelectPoint(ControlPoints::MaxControlPoints);
}
void ShowNextGraph(Editor& editor) {
    editor.pathView->ShowNextGraph();
}

using S = Shortcut;
constexpr uint8_t Ctrl = S::Control, CtrlShift = S::Control | S::Shift;
constexpr uint8_t CtrlOnly = S::Control | S::NoShift;
constexpr int F(int number) {
    return key::F1 + number - 1;
}

// clang-format off
constexpr Shortcut Table[] = {
    // --- Storyboard ---
    {S::OnStoryboard, S::Key, key::Enter, S::Any, "Enter", "Opens the selected scene", OpenSelectedScene},
    {S::OnStoryboard, S::Key, key::Left, S::Any, "Arrow keys", "Select another scene", MoveThumb<key::Left>},
    {S::OnStoryboard, S::Key, key::Right, S::Any, "", "", MoveThumb<key::Right>},
    {S::OnStoryboard, S::Key, key::Up, S::Any, "", "", MoveThumb<key::Up>},
    {S::OnStoryboard, S::Key, key::Down, S::Any, "", "", MoveThumb<key::Down>},
    {S::Everywhere, S::Character, ')', S::Any, "Shift + 0", "Adds a scene", MenuCommand::AddScene},
    {S::OnStoryboard, S::Character, 'a', S::NoControl, "A", "Adds a scene", MenuCommand::AddScene},

    // --- Changing scenes ---
    {S::Everywhere, S::Key, key::PageUp, S::Any, "Page Up", "Opens the previous scene", EditPreviousScene},
    {S::Everywhere, S::Key, key::PageDown, S::Any, "Page Down", "Opens the next scene", EditNextScene},
    {S::Everywhere, S::Key, key::Home, S::Any, "Home", "Opens the first scene", EditFirstScene},
    {S::Everywhere, S::Key, key::End, S::Any, "End", "Opens the last scene", EditLastScene},
    {S::InScene, S::Character, key::Escape, S::Any, "Esc", "Shows all scenes again", LeaveScene},
    {S::Everywhere, S::Character, '!', S::Any, "Shift + 1", "Adds a blank scene", MenuCommand::AddBlankScene},
    {S::Everywhere, S::Character, '@', S::Any, "Shift + 2", "Adds a scene with a background", MenuCommand::AddSceneWithBackground},
    {S::Everywhere, S::Character, '#', S::Any, "Shift + 3", "Adds a scene from a template", MenuCommand::AddSceneFromTemplate},

    // --- Function keys ---
    {S::Everywhere, S::Key, F(1), S::NoShift, "F1", "Opens the help", MenuCommand::HelpContents},
    {S::Everywhere, S::Key, F(1), S::Shift, "Shift + F1", "Shows all scenes", MenuCommand::SceneView},
    {S::Everywhere, S::Key, F(2), S::NoShift, "F2", "Lists all hot keys", MenuCommand::HelpHotKeys},
    {S::Everywhere, S::Key, F(2), S::Shift, "Shift + F2", "Opens the selected scene", MenuCommand::ActorView},
    {S::Everywhere, S::Key, F(3), S::NoShift, "F3", "Offers the manual, the tutorial and the help", Help},
    {S::Everywhere, S::Key, F(3), S::Shift, "Shift + F3", "Draws the edge of the canvas over all actors", MenuCommand::LockBounds},
    {S::Everywhere, S::Key, F(4), S::NoShift, "F4", "Hides the windows of the font page", MenuCommand::HideWindows},
    {S::Everywhere, S::Key, F(4), S::Shift, "Shift + F4", "Makes the window as large as the canvas", MenuCommand::WindowToCanvas},
    {S::Everywhere, S::Key, F(5), S::NoShift, "F5", "Opens the list of scenes", OpenSceneList},
    {S::Everywhere, S::Key, F(6), S::NoShift, "F6", "Opens the list of actors", OpenActorList},
    {S::Everywhere, S::Key, F(7), S::NoShift, "F7", "Shows or hides the actors that are not selected", MenuCommand::ShowOnlySelected},
    {S::Everywhere, S::Key, F(7), S::Shift, "Shift + F7", "Opens the properties of the presentation", MenuCommand::ShowPresentationProperties},
    {S::Everywhere, S::Key, F(8), S::NoShift, "F8", "Shows the paths of all selected actors", MenuCommand::ShowSelectedPaths},
    {S::Everywhere, S::Key, F(8), S::Shift, "Shift + F8", "Opens the properties of the scene", MenuCommand::ShowSceneProperties},
    {S::Everywhere, S::Key, F(9), S::NoShift, "F9", "Turns automatic scrolling to the selected actor on and off", MenuCommand::ScrollOnEdges},
    {S::Everywhere, S::Key, F(9), S::Shift, "Shift + F9", "Opens the properties of the actor", MenuCommand::ShowActorProperties},
    {S::Everywhere, S::Key, F(10), S::Any, "F10", "Shows or hides the scroll bars", MenuCommand::ShowScrollBars},
    {S::Everywhere, S::Key, F(11), S::Any, "F11", "Shows or hides the time of films and sounds", MenuCommand::ShowMediaTime},
    {S::Everywhere, S::Key, F(12), S::Any, "F12", "Turns Snap to Grid on and off", MenuCommand::SnapToGrid},

    // --- Playing ---
    {S::Everywhere, S::Character, 'p', S::NoControl, "P", "Plays the presentation", MenuCommand::Play},
    {S::Everywhere, S::Character, ' ', S::Any, "Space", "Plays the scene", MenuCommand::Preview},

    // --- Files ---
    {S::Everywhere, S::Character, 'n', Ctrl, "Ctrl + N", "Begins a new presentation", MenuCommand::New},
    {S::Everywhere, S::Character, 'o', Ctrl, "Ctrl + O", "Opens a presentation", MenuCommand::Open},
    {S::Everywhere, S::Character, 's', Ctrl, "Ctrl + S", "Saves the presentation", MenuCommand::Save},
    {S::Everywhere, S::Character, 'S', Ctrl, "Ctrl + Shift + S", "Saves the presentation under another name", MenuCommand::SaveAs},
    {S::Everywhere, S::Character, 'w', Ctrl, "Ctrl + W", "Saves the scene", MenuCommand::SaveScene},
    {S::Everywhere, S::Character, 'l', Ctrl, "Ctrl + L", "Adds the scenes of another presentation", MenuCommand::LoadScenes},
    {S::Everywhere, S::Character, 'p', Ctrl, "Ctrl + P", "Prints the screen", MenuCommand::DumpToPrinter},

    // --- Edit menu ---
    {S::Everywhere, S::Character, 'z', Ctrl, "Ctrl + Z", "Undoes the last change", MenuCommand::Undo},
    {S::Everywhere, S::Character, 'y', Ctrl, "Ctrl + Y", "Repeats the undone change; also Ctrl + Shift + Z", MenuCommand::Redo},
    {S::Everywhere, S::Character, 'Z', Ctrl, "", "", MenuCommand::Redo},
    {S::Everywhere, S::Character, 'x', Ctrl, "Ctrl + X", "Cuts the selected actors or scene", MenuCommand::Cut},
    {S::Everywhere, S::Character, 'c', Ctrl, "Ctrl + C", "Copies the selected actors or scene", MenuCommand::Copy},
    {S::Everywhere, S::Character, 'v', Ctrl, "Ctrl + V", "Pastes what was cut or copied", MenuCommand::Paste},
    {S::Everywhere, S::Character, 'V', Ctrl, "Ctrl + Shift + V", "Pastes at the original position", PasteInPlace},
    {S::Everywhere, S::Key, key::Delete, S::Any, "DEL", "Deletes the selected actors or scene", MenuCommand::Delete},
    {S::InScene, S::Character, 'a', CtrlOnly, "Ctrl + A", "Selects all actors", MenuCommand::SelectAll},
    {S::InScene, S::Character, 'd', Ctrl, "Ctrl + D", "Selects only the current actor", MenuCommand::SelectNone},

    // --- View of a scene ---
    {S::InScene, S::Character, '`', S::Any, "`", "Hides or shows all bars", ToggleBars},
    {S::InScene, S::Character, '+', S::Any, "+", "Zooms in; so does the wheel with Shift", ZoomIn},
    {S::InScene, S::Character, '=', S::Any, "", "", ZoomIn},
    {S::InScene, S::Character, '-', S::Any, "-", "Zooms out", ZoomOut},

    // --- New actors ---
    {S::InScene, S::Character, '1', S::Any, "1", "Adds a picture", MenuCommand::AddImage},
    {S::InScene, S::Character, '2', S::Any, "2", "Adds a Last Scene actor, unless a text or button is selected", MenuCommand::AddLastScene},
    {S::InScene, S::Character, '3', S::Any, "3", "Adds a sound", MenuCommand::AddSound},
    {S::InScene, S::Character, '4', S::Any, "4", "Adds a film", MenuCommand::AddMedia},
    {S::InScene, S::Character, '5', S::Any, "5", "Adds a text", MenuCommand::AddText},
    {S::InScene, S::Character, '6', S::Any, "6", "Adds a model", MenuCommand::Add3D},
    {S::InScene, S::Character, '7', S::Any, "7", "Adds a button", MenuCommand::AddButton},

    // --- Selected actors ---
    {S::OnActor, S::Character, key::Tab, S::NoShift, "Tab", "Selects the next actor", NextActor},
    {S::OnActor, S::Character, key::Tab, S::Shift, "Shift + Tab", "Selects the previous actor", PreviousActor},
    {S::OnActor, S::Key, key::Left, S::NoControl, "Arrow keys", "Move the selected actors; with Shift by 10 pixels", MoveActors<-1, 0>},
    {S::OnActor, S::Key, key::Right, S::NoControl, "", "", MoveActors<1, 0>},
    {S::OnActor, S::Key, key::Up, S::NoControl, "", "", MoveActors<0, -1>},
    {S::OnActor, S::Key, key::Down, S::NoControl, "", "", MoveActors<0, 1>},
    {S::OnActor, S::Key, key::Up, CtrlShift, "Ctrl + Shift + Up", "Brings the actor nearer", MoveInDepth<1>},
    {S::OnActor, S::Key, key::Down, CtrlShift, "Ctrl + Shift + Down", "Moves the actor back", MoveInDepth<-1>},
    {S::OnActor, S::Character, 'L', Ctrl, "Ctrl + Shift + L", "Selects actors from a list", MenuCommand::SelectFromList},
    {S::OnActor, S::Character, 't', Ctrl, "Ctrl + T", "Turns a model with the mouse", MenuCommand::RotateActor},
    {S::OnActor, S::Character, 'h', S::Any, "H", "Hides the frames around the selected actors", ToggleFrames},

    // --- Path of the current actor ---
    {S::OnActor, S::Key, key::Left, CtrlOnly, "Ctrl + arrow keys", "Move the selected point", MovePoint<-1, 0>},
    {S::OnActor, S::Key, key::Right, CtrlOnly, "", "", MovePoint<1, 0>},
    {S::OnActor, S::Key, key::Up, CtrlOnly, "", "", MovePoint<0, -1>},
    {S::OnActor, S::Key, key::Down, CtrlOnly, "", "", MovePoint<0, 1>},
    {S::OnActor, S::Character, '.', S::Any, ".", "Selects the next point; so does the wheel", SelectNeighbourPoint<1>},
    {S::OnActor, S::Character, ',', S::Any, ",", "Selects the previous point", SelectNeighbourPoint<-1>},
    {S::OnActor, S::Character, '>', S::Any, ">", "Selects the last point", LastPoint},
    {S::OnActor, S::Character, '<', S::Any, "<", "Selects the first point", FirstPoint},
    {S::OnPath, S::Character, 's', S::Any, "S", "Splits the segment after the selected point", AddPoint<false>},
    {S::OnPath, S::Character, 'S', S::Any, "Shift + S", "Splits it; the new point stays when others are moved", AddPoint<true>},
    {S::OnPath, S::Character, 'i', S::Any, "I", "Inserts a point at the mouse", InsertPoint},
    {S::OnPath, S::Character, 'I', S::Any, "", "", InsertPoint},
    {S::OnPath, S::Character, 'd', S::NoControl, "D", "Deletes the selected point", DeletePoint},
    {S::OnPath, S::Character, 'D', S::NoControl, "", "", DeletePoint},
    {S::OnPath, S::Character, 'r', S::Any, "R", "Reverses the path", ReversePath},
    {S::OnPath, S::Character, 'R', S::Any, "", "", ReversePath},
    {S::OnPath, S::Character, 'a', S::NoControl, "A", "Moves the points up to the mouse to the selected point", Align<true, true, false>},
    {S::OnPath, S::Character, 'A', S::NoControl, "Shift + A", "Moves the whole path to the selected point", Align<true, true, true>},
    {S::OnPath, S::Character, 'x', S::Any, "X", "Aligns the same points vertically", Align<true, false, false>},
    {S::OnPath, S::Character, 'X', S::Any, "Shift + X", "Makes the path vertical", Align<true, false, true>},
    {S::OnPath, S::Character, 'y', S::Any, "Y", "Aligns the same points horizontally", Align<false, true, false>},
    {S::OnPath, S::Character, 'Y', S::Any, "Shift + Y", "Makes the path horizontal", Align<false, true, true>},

    // Display of paths
    {S::OnActor, S::Character, 'e', S::Any, "E", "Shows the end points of paths", MenuCommand::ShowEndPoints},
    {S::OnActor, S::Character, 'E', S::Any, "", "", MenuCommand::ShowEndPoints},
    {S::OnActor, S::Character, 'T', Ctrl, "Ctrl + Shift + T", "Shows the next graph of the path: time, X, Y, Z, none", ShowNextGraph},
    {S::OnActor, S::Character, 't', S::NoControl, "T", "Shows the times of segments", MenuCommand::ShowSegmentTimes},
    {S::OnActor, S::Character, 'T', S::NoControl, "Shift + T", "Shows which values change gradually", MenuCommand::ShowSegmentTweens},
    {S::OnActor, S::Character, '9', S::Any, "9", "Shows a mark for each tenth of a second", MenuCommand::ShowPathTicks},
    {S::OnActor, S::Character, '0', S::Any, "0", "Shows the shadow of paths", MenuCommand::ShowPathShadow},

    // Keys that are pressed together with Alt
    {S::Everywhere, S::WithAlt, F(4), S::Any, "Alt + F4", "Closes the editor", MenuCommand::Exit},
    {S::Everywhere, S::WithAlt, key::Enter, S::Any, "Alt + Enter", "Switches to the full screen and back", MenuCommand::FullScreen},
    {S::Everywhere, S::WithAlt, '1', S::Any, "Alt + 1 to 5", "Choose the resolution of the full screen", MenuCommand::None},
    {S::InScene, S::WithAlt, 'Q', S::Any, "Alt + Q", "Opens the script editor", MenuCommand::ScriptEditor},
};
// clang-format on

bool IsArrow(int code) {
    return code >= key::Left && code <= key::Down;
}

bool Applies(const Editor& editor, Shortcut::Where where) {
    switch (where) {
    case S::Everywhere: return true;
    case S::OnStoryboard: return editor.viewMode == ViewMode::Storyboard;
    case S::InScene: return editor.viewMode == ViewMode::Actors;
    case S::OnActor: return editor.viewMode == ViewMode::Actors && editor.selection->CurrentActor();
    case S::OnPath: return editor.bars->IsPathPageOpen() || editor.bars->IsPageOpen(Page::TimeLine);
    }
    return false;
}

bool IsTextSelected(const Editor& editor) {
    const Actor* actor = editor.selection->CurrentActor();
    return actor && (actor->TypeCode() == ActorTypeCode::Text || actor->TypeCode() == ActorTypeCode::Button);
}

/// True if the pressed key is the key of this shortcut. Some characters have the same number as an arrow key,
/// e.g. %. Such a character also counts as the arrow key if an actor is selected.
bool IsKey(const Shortcut& row, Shortcut::Kind kind, int code) {
    if (row.code != code) return false;
    return row.kind == kind || (kind == S::Character && row.where == S::OnActor && IsArrow(code));
}

/// Returns the close button of the window that the author is using. Returns null if he is using the scene or
/// a tool bar.
GObject* ActiveCloseButton() {
    const GObject* panel = GetActivePanel();
    if (!panel || !panel->IsVisible() || panel->GetType() != ObjectType::Window) return nullptr;
    const auto& parts = panel->GetChildren();
    const auto button = std::ranges::find(parts, WindowObject::CloseButtonId, &GObject::GetId);
    return button == parts.end() ? nullptr : *button;
}

/// True if the shortcut also works while the author is using a window. This is so for function keys and for
/// most keys with Control. Exceptions are e.g. Copy and Paste, because the window needs them itself.
bool PassesWindow(const Shortcut& row) {
    using enum MenuCommand;
    if (row.kind == S::Key) return row.code >= key::F1 && row.code <= key::F12;
    const MenuCommand command = row.action.command;
    constexpr MenuCommand onSelection[] = {Cut, Copy, Paste, SelectAll, SelectNone};
    return command != None && row.modifiers & S::Control &&
           std::ranges::find(onSelection, command) == std::end(onSelection);
}

/// Closes the window that the author is using. If there is none, closes another open window, e.g. a report.
/// Returns false if no window is open.
bool CloseOneWindow(Editor& editor) {
    if (GObject* button = ActiveCloseButton()) {
        SendGUIMessage(button->GetParent(), button, MSG_RELEASED);
        return true;
    }
    const GObject* report = FindWindow<ReportWindow>(editor);
    if (!report || !report->IsVisible()) return ClosePropertyWindow() || DvEditorWindow::Close();
    CloseWindow(editor, report);
    return true;
}

} // namespace

std::span<const Shortcut> Shortcuts() {
    return Table;
}

const char* ShortcutLabel(MenuCommand command) {
    if (command == MenuCommand::None) return "";
    for (const Shortcut& row : Table)
        if (row.action.command == command && *row.label) return row.label;
    return "";
}

void HandleKey(Editor& editor, int message, int code, bool isRepeat) {
    const Shortcut::Kind kind = message == MSG_KEYDOWN ? S::Key : S::Character;
    if (kind == S::Character && code == key::Escape && CloseOneWindow(editor)) return;
    const int held = (IsHeld(Control) ? S::Control : S::NoControl) | (IsHeld(Shift) ? S::Shift : S::NoShift);
    const auto found = std::ranges::find_if(Table, [&](const Shortcut& row) {
        return IsKey(row, kind, code) && (row.modifiers & ~held) == 0 && Applies(editor, row.where);
    });
    if (found == std::end(Table) || (ActiveCloseButton() && !PassesWindow(*found))) return;
    const Shortcut::Action& action = found->action;
    // These commands are not repeated while the key is held. Otherwise, e.g. the Delete key would delete one
    // actor after another.
    constexpr MenuCommand once[] = {MenuCommand::Delete, MenuCommand::Cut, MenuCommand::Paste};
    if (isRepeat && std::ranges::find(once, action.command) != std::end(once)) return;
    if (action.command == MenuCommand::Delete && editor.bars->commands->HandleDeleteKey()) return;
    // Many authors click a text only once and type, e.g. a year. This must not add a Last Scene actor, which
    // is invisible in the editor, but covers the scene in the show.
    if (action.command == MenuCommand::AddLastScene && IsTextSelected(editor)) return;
    action.function ? action.function(editor) : QueueMenuCommand(editor, action.command);
}

} // namespace ambrel
