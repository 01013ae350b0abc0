#include "editor/bars/commands/ActionQuestions.h"

#include "editor/Editor.h"
#include "editor/scene/ActorTools.h"
#include "editor/scene/Selection.h"
#include "editor/scene/undo/CommandUndoItem.h"
#include "editor/scene/undo/SerialLookup.h"
#include "editor/scene/undo/SettingsUndoItem.h"
#include "engine/actors/Actor.h"
#include "engine/display/text/TextMarkup.h"
#include "engine/gui/controls/requesters/Notifications.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/NameList.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/Events.h"

#include <algorithm>
#include <set>

namespace ambrel {

namespace key = platform::key;

namespace {

/// Asks a question with two buttons. Returns true if the author chooses the second one.
bool Wants(const WString& question, const char* buttons, const char* title, const char* dontShowKey) {
    return RequesterClass().Requester(question, 1, buttons, title,
                                      {.width = 400, .height = 170, .dontShowKey = dontShowKey}) == 1;
}

/// A key that has a fixed function while a presentation plays, e.g. the space bar for a pause. The author can
/// switch this function off, so that his own actions for the key can run.
struct PlayingKey {
    std::set<EventCode> events;
    bool PresentationProperties::*isIgnored;
    const char* question;
    const char* dontShowKey;
};

void AskForKeys(Editor& editor, const std::set<EventCode>& used) {
    static const PlayingKey Keys[] = {
        {{KeyEventCode(key::Left, false), KeyEventCode(key::Right, false)},
         &PresentationProperties::ignoreCursorKeys,
         "You have added an action for an arrow key. It will not run, because the arrow keys change to the "
         "next and the previous scene.\n\nDo you want actions to run instead? Then the arrow keys no longer "
         "change scenes in this presentation.",
         "ArrowKeysWithoutEffect"},
        {{KeyEventCode(key::Space, true)},
         &PresentationProperties::ignoreSpaceBar,
         "You have added an action for the space bar. It will not run, because the space bar pauses the "
         "presentation.\n\nDo you want actions to run instead? Then the space bar no longer pauses this "
         "presentation.",
         "SpaceBarWithoutEffect"}};
    for (const PlayingKey& playing : Keys) {
        bool& ignored = editor.presentation->properties.*playing.isIgnored;
        const auto isUsed = [&used](EventCode event) { return used.contains(event); };
        if (ignored || std::ranges::none_of(playing.events, isUsed) ||
            !Wants(playing.question, "&No||&Yes", "Key", playing.dontShowKey))
            continue;
        editor.undo->Change(
            "Undo Change Presentation Properties", [&ignored] { ignored = true; },
            UndoHistory::Step::WithPrevious);
    }
}

void CollectEvents(const ProgramMap& programs, std::set<EventCode>& events) {
    for (const auto& [event, program] : programs)
        if (!program.IsEmpty()) events.insert(event);
}

/// Tells the author if several actors of the scene have actions for the same key, because only one of them
/// receives the key.
void TellOfSameKeys(const VisionChapter& scene, const std::vector<Actor*>& newcomers,
                    const std::set<EventCode>& events) {
    std::vector<WString> others;
    for (const Actor* other : scene.Actors()) {
        const auto has = [other](EventCode event) {
            return KindOf(event) == EventKind::Key && other->Programs().HasCommands(event);
        };
        if (std::ranges::find(newcomers, other) == newcomers.end() && std::ranges::any_of(events, has))
            others.push_back(other->Name());
    }
    if (others.empty()) return;
    const WString list = ListNames("Another actor already has an action for the same key:", others,
                                   [](const WString& name) { return PlainTextToMarkup(name); });
    PostNotification(
        {.message = list + "\n\nOnly one of them will run.", .title = "Key", .width = 400, .height = 170});
}

/// A kind of input (clicks or keys) that can end a scene, depending on the scene's settings. If a click ends
/// the scene, the viewer does not see the effect of other actions for clicks.
struct EndingInput {
    EndRule rule;
    bool (*includes)(EventCode event);
    const char* question;
    const char* buttons;
    const char* title;
    const char* dontShowKey;
};
constexpr EndingInput Click{
    EndRule::MouseReleased,
    [](EventCode event) { return event == event::LeftDown || event == event::LeftUp; },
    "In this scene, every click shows the next scene,\nalso a click on an actor.\n\nWhen should the next "
    "scene be shown?\n\nIf you choose \"Never by itself\", add a button\nwith the Scene > Next command.",
    "&On a click||&Never by itself",
    "Click",
    "ClickEndsScene"};
constexpr EndingInput KeyPress{
    EndRule::KeyPressed,
    [](EventCode event) { return KindOf(event) == EventKind::Key; },
    "In this scene, every key shows the next scene,\nalso a key with an action.\n\nWhen should the next "
    "scene be shown?\n\nIf you choose \"Never by itself\", add an action\nwith the Scene > Next command.",
    "&On a key press||&Never by itself",
    "Key",
    "KeyEndsScene"};

void AskWhenToGoOn(Editor& editor, const EndingInput& input) {
    VisionChapter* scene = editor.currentChapter;
    if (scene->endRule != input.rule || !Wants(input.question, input.buttons, input.title, input.dontShowKey))
        return;
    editor.undo->Change(
        "Undo Change Scene Properties", [scene] { scene->endRule = EndRule::Never; },
        UndoHistory::Step::WithPrevious);
}

/// Returns how many events of this kind (clicks or keys) have actions.
auto CountUsed(const ProgramMap& programs, const EndingInput& input) {
    return std::ranges::count_if(programs, [&input](const auto& entry) {
        return input.includes(entry.first) && !entry.second.IsEmpty();
    });
}

void AskForFirstAction(Editor& editor, const ProgramPlace& place, const EndingInput& input) {
    const ProgramMap* programs = place.FindProgramMap(editor);
    if (programs && input.includes(place.event) && CountUsed(*programs, input) == 1)
        AskWhenToGoOn(editor, input);
}

/// Offers to play the actor only once if it plays in a loop and has actions for the event "finished". These
/// actions would never run, because a loop never finishes.
void AskForLoop(Editor& editor, const ProgramPlace& place) {
    if (KindOf(place.event) != EventKind::MediaFinished) return;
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
    editor.selection->UpdateActorDisplay(*actor);
    editor.SetSceneModified();
}

} // namespace

void CheckFirstAddedAction(Editor& editor, const ProgramPlace& place) {
    if (!editor.currentChapter) return;
    if (place.owner != ProgramPlace::Owner::Point) AskForKeys(editor, {place.event});
    if (place.owner == ProgramPlace::Owner::Scene) AskForFirstAction(editor, place, KeyPress);
    if (place.owner != ProgramPlace::Owner::Actor) return;
    Actor* actor = FindActorBySerial(*editor.presentation, place.serial);
    TellOfSameKeys(*editor.currentChapter, {actor}, {place.event});
    for (const EndingInput& input : {Click, KeyPress}) AskForFirstAction(editor, place, input);
    AskForLoop(editor, place);
}

void CheckActionsOfScenes(Editor& editor, int first, int count) {
    const Vision& presentation = *editor.presentation;
    std::set<EventCode> events;
    // If the presentation had no scenes before, inserting them has also added actions that belong to the
    // whole presentation. Check these actions, too.
    if (count == presentation.GetChapterCount()) CollectEvents(presentation.programs, events);
    for (int index = first; index < first + count; ++index) {
        const VisionChapter& scene = *presentation.Scenes()[index];
        CollectEvents(scene.programs, events);
        for (const Actor* actor : scene.Actors()) CollectEvents(actor->Programs(), events);
    }
    AskForKeys(editor, events);
}

void CheckActionsOfActors(Editor& editor, const std::vector<Actor*>& actors, bool fromAnotherWork) {
    const VisionChapter& scene = *editor.currentChapter;
    if (fromAnotherWork) {
        std::set<EventCode> events;
        for (const Actor* actor : actors) CollectEvents(actor->Programs(), events);
        AskForKeys(editor, events);
        TellOfSameKeys(scene, actors, events);
    }
    for (const EndingInput& input : {Click, KeyPress}) {
        const auto answers = [&input](const Actor* actor) { return CountUsed(actor->Programs(), input) > 0; };
        const auto count = std::ranges::count_if(actors, answers);
        if (count > 0 && count == std::ranges::count_if(scene.Actors(), answers))
            AskWhenToGoOn(editor, input);
    }
}

} // namespace ambrel
