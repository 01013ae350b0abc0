#include "editor/menus/CommandActions.h"

#include "editor/Editor.h"
#include "editor/bars/FontBar.h"
#include "editor/bars/PropertyBars.h"
#include "editor/menus/MenuCommand.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/Selection.h"
#include "editor/scene/storyboard/Scenes.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/shell/Desk.h"
#include "editor/shell/Help.h"
#include "editor/shell/Playing.h"
#include "editor/shell/ScreenMode.h"
#include "editor/windows/Windows.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/gui/controls/PropertyObject.h"
#include "engine/gui/controls/requesters/DvEditorWindow.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/presentation/VisionChapter.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>

namespace ambrel {

namespace {

void EndZoomMode(Editor& editor) {
    if (!editor.view) return;
    editor.view->SetZoomMode(false);
    editor.toolButtonsBar->ShowMagnifierState(false);
}

/// Switches from full screen to a window. Must be called before another program opens a window, because the
/// editor would cover this window.
void LeaveFullScreen(Editor& editor) {
    if (vscreen.IsScreenMode(ScreenMode::Custom)) SetWindowed(editor, true);
}

ScriptEvent CurrentScriptEvent(Editor& editor) {
    const WString scene = editor.currentChapter->GetName();
    const EditActorInfo& current = editor.selection->Current();
    if (!current.actor) return {scene, {}, "Birth", {}};
    return {scene, current.actor->Name(), "Control Point", WString(current.controlPoint)};
}

} // namespace

void ApplyTypedText() {
    if (auto* field = dynamic_cast<TextObject*>(GetKeyboardFocus())) field->ApplyFieldInput();
}

void EndTextEditing(Editor& editor) {
    auto* field = dynamic_cast<TextObject*>(GetKeyboardFocus());
    if (field && !field->GetDisplayingHost()) field->ExitEditFocus(true);
    const auto* actor = dynamic_cast<const TextActor*>(editor.selection->CurrentActor());
    if (actor && actor->GetTextObject() && actor->GetTextObject()->IsEditing())
        actor->GetTextObject()->ExitEditFocus(true);
}

bool AppliesToText(MenuCommand command) {
    using enum MenuCommand;
    constexpr MenuCommand all[] = {Undo, Redo, Cut, Copy, Paste, Delete, SelectAll};
    return std::ranges::find(all, command) != std::end(all);
}

/// Returns the edited text if the menu entry applies to it, and not to the scene. Otherwise, returns null.
static TextObject* TextForCommand(MenuCommand command) {
    auto* text = dynamic_cast<TextObject*>(GetEditedObject());
    return text && !text->IsTypingOffered() && AppliesToText(command) ? text : nullptr;
}

std::optional<bool> IsAvailableForText(MenuCommand command) {
    const TextObject* text = TextForCommand(command);
    if (!text) return std::nullopt;
    switch (command) {
    case MenuCommand::Undo:
    // An input field has its own list of undo steps. For text actors, return nothing, because their changes
    // are undone like other changes of the scene.
    case MenuCommand::Redo: return text->GetDisplayingHost() ? std::nullopt : std::optional(true);
    case MenuCommand::Cut:
    case MenuCommand::Copy: return text->GetEditor().HasSelection();
    case MenuCommand::Paste: return platform::Desktop::Current().GetClipboard().HasClipboardText();
    default: return true;
    }
}

bool ExecuteForText(MenuCommand command) {
    TextObject* text = TextForCommand(command);
    if (!text) return false;
    switch (command) {
    case MenuCommand::Cut: text->CutToClipboard(); break;
    case MenuCommand::Copy: text->CopyToClipboard(); break;
    case MenuCommand::Paste: text->PasteFromClipboard(); break;
    case MenuCommand::SelectAll: text->SelectAll(); break;
    case MenuCommand::Delete: text->OnMess(nullptr, MSG_KEYDOWN, platform::key::Delete, 0, 0); break;
    default: // the command is Undo or Redo
        text->OnMess(nullptr, MSG_TEXT_UNDO, command == MenuCommand::Redo, 0, 0);
        return text->WasHandled();
    }
    return true;
}

void PreviewScene(Editor& editor) {
    EndZoomMode(editor);
    editor.playing->Preview();
}

void PlayPresentation(Editor& editor) {
    EndZoomMode(editor);
    editor.playing->Play();
}

void HideFloatingWindows(Editor& editor) {
    if (editor.bars->font) editor.bars->font->HideWindows();
}

void ResizeWindowToCanvas(Editor&) {
    if (vscreen.IsScreenMode(ScreenMode::Windowed))
        ResizeWindowWithinMonitor(*vscreen.GetScreen()->Window(),
                                  {vscreen.canvasWidth, vscreen.canvasHeight});
}

void ToggleEditorFullScreen(Editor& editor) {
    SetWindowed(editor, !editor.prefs.windowed);
}

void ReloadPictures(Editor& editor) {
    // Actors that keep copies of their files in memory: animations and models. These copies are released
    // below, otherwise the actors would still show the old pictures.
    std::vector<Actor*> owners;
    for (Actor* actor : editor.currentChapter->Actors()) {
        const bool isModel = actor->TypeCode() == ActorTypeCode::Threed;
        if (isModel ||
            (actor->TypeCode() == ActorTypeCode::Image && ImageActor::IsAnimationFile(actor->GetFileName())))
            owners.push_back(actor);
    }
    for (Actor* actor : owners) actor->SetPurgeState(true);
    VeltroGUI::reloadImages();
    for (Actor* actor : owners) {
        actor->SetPurgeState(false);
        editor.selection->UpdateActorDisplay(*actor);
    }
    editor.actors->AdaptActorsToFiles();
}

void OpenScripts(Editor& editor) {
    OpenScriptEditor(editor, editor.currentChapter ? CurrentScriptEvent(editor) : ScriptEvent{});
}

void OpenDvEditor(Editor&) {
    try {
        DvEditorWindow::Open();
    } catch (const dvException& error) {
        PostNotification({.message = WString("Could not Open the DV Editor\n") + error.what(),
                          .buttons = "Ok",
                          .title = "DV Error"});
    }
}

void OpenSuperUserWindow(Editor& editor) {
    OpenPropertyWindow("SuperUser", editor.titleBar.get());
}

void RequestHelpPage(Editor& editor, HelpTopic topic) {
    LeaveFullScreen(editor);
    editor.requests.help = topic;
}

void RequestWebPage(Editor& editor, WebPage page) {
    LeaveFullScreen(editor);
    editor.requests.webPage = page;
}

bool OfferHelp(Editor& editor) {
    switch (RunHelpWindow()) {
    case HelpChoice::Manual: RequestWebPage(editor, WebPage::Manual); break;
    case HelpChoice::Contents: RequestHelpPage(editor, HelpTopic::Contents); break;
    case HelpChoice::Tutorial: StartTutorial(editor); return true;
    case HelpChoice::Cancel: break;
    }
    return false;
}

} // namespace ambrel
