#include "editor/bars/commands/ActionQuestions.h"

#include "editor/Editor.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/CommandUndoItem.h"
#include "editor/scene/Selection.h"
#include "editor/scene/SerialLookup.h"
#include "editor/scene/SettingsUndoItem.h"
#include "engine/actors/Actor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/Notifications.h"
#include "engine/gui/controls/RequesterClass.h"
#include "engine/presentation/Vision.h"
#include "platform/Events.h"

namespace ambrel {

namespace key = platform::key;

namespace {

/// True for the second button.
bool Wants(const WString& question, const char* buttons, const char* title, const char* dontShowKey) {
    return RequesterClass().Requester(question, 1, buttons, title,
                                      {.width = 400, .height = 170, .dontShowKey = dontShowKey}) == 1;
}

bool HasCommands(const Program* program) {
    return program && !program->IsEmpty();
}

/// While a presentation plays, some keys do something else, unless its author leaves them to its actions.
void AskForKey(Editor& editor, const ProgramPlace& place) {
    if (place.owner == ProgramPlace::Owner::Point) return;
    PresentationProperties& properties = editor.presentation->properties;
    const bool turnsPages =
        place.event == KeyEventCode(key::Left, false) || place.event == KeyEventCode(key::Right, false);
    if (!turnsPages && place.event != KeyEventCode(key::Space, true)) return;
    bool& ignored = turnsPages ? properties.ignoreCursorKeys : properties.ignoreSpaceBar;
    if (ignored) return;
    const char* question =
        turnsPages ? "The arrow keys lead to the next and the previous scene,\nso this action will not run."
                     "\n\nLeave them to your actions?"
                   : "The space bar pauses the presentation,\nso this action will not run."
                     "\n\nLeave it to your actions?";
    if (!Wants(question, "&No||&Yes", "Key", "KeyWithoutEffect")) return;
    editor.undo->Change(
        "Undo Change Presentation Properties", [&ignored] { ignored = true; },
        UndoHistory::Step::WithPrevious);
}

/// A key means one actor of a scene.
void TellOfSameKey(const Editor& editor, const ProgramPlace& place) {
    if (place.owner != ProgramPlace::Owner::Actor || KindOf(place.event) != EventKind::Key) return;
    for (const Actor* other : editor.currentChapter->Actors()) {
        if (other->serial == place.serial || !HasCommands(other->Programs().FindProgram(place.event)))
            continue;
        return PostNotification({.message = "This key has an action of another actor already:\n" +
                                            MarkupOfPlainText(other->Name()) +
                                            "\n\nOnly one of the two will run.",
                                 .title = "Key",
                                 .width = 400,
                                 .height = 170});
    }
}

/// In a scene that goes on by a click, nobody sees what a click on an actor does.
void AskForClick(Editor& editor, const ProgramPlace& place) {
    const bool isLeft = place.event == event::LeftDown || place.event == event::LeftUp;
    VisionChapter* scene = editor.currentChapter;
    if (place.owner != ProgramPlace::Owner::Actor || !isLeft || scene->endRule != EndRule::MouseReleased)
        return;
    ProgramPlace other = place;
    other.event = place.event == event::LeftDown ? event::LeftUp : event::LeftDown;
    if (HasCommands(other.Find(editor))) return;
    if (!Wants("This scene goes on to the next one on a click,\nso a click on this actor also ends the "
               "scene.\n\nWhen should the scene go on?\n\n\"Never by itself\" needs a button that leads on,\n"
               "with the command Scene > Next.",
               "&On a click||&Never by itself", "Click", "ClickEndsScene"))
        return;
    editor.undo->Change(
        "Undo Change Scene Properties", [scene] { scene->endRule = EndRule::Never; },
        UndoHistory::Step::WithPrevious);
}

/// What plays for ever does not finish.
void AskForLoop(Editor& editor, const ProgramPlace& place) {
    if (place.owner != ProgramPlace::Owner::Actor || KindOf(place.event) != EventKind::MediaFinished) return;
    Actor* actor = FindActorBySerial(*editor.presentation, place.serial);
    const auto loop = ToolsFor(actor).loop;
    if (!loop || !loop(*actor) ||
        !Wants("This actor plays in a loop and never finishes,\nso this action will not run."
               "\n\nPlay it only once?",
               "&No||&Yes", "Media", "LoopNeverFinishes"))
        return;
    editor.undo->AddUndoItem(std::make_unique<SettingsUndoItem>(editor, *actor),
                             UndoHistory::Step::WithPrevious);
    loop(*actor) = false;
    actor->ApplySettings();
    editor.selection->ShowChanged(*actor);
    editor.SetSceneModified(true);
}

} // namespace

void AskAboutFirstAction(Editor& editor, const ProgramPlace& place) {
    if (!editor.currentChapter) return;
    AskForKey(editor, place);
    TellOfSameKey(editor, place);
    AskForClick(editor, place);
    AskForLoop(editor, place);
}

} // namespace ambrel
