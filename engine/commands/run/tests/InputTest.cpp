/*
 * Plays small presentations with scripted mouse and keyboard input, and checks which lists of
 * commands react, how often and in what order. A test fills `scene` or `show`, schedules events
 * relative to `began` or to the current clock, plays the show, and then reads the variables that
 * the commands have changed. What must be seen in the middle of a show goes into `checks` or
 * `noted`, which run when a scene fires a trigger. Events have to be scheduled before the play
 * starts or from such a callback, because playing returns only after the show has ended.
 */
#include "engine/commands/run/tests/Input.h"

#include "engine/actors/ButtonActor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/gui/controls/requesters/RequesterClass.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/path/StepPath.h"
#include "tests/support/FakePrograms.h"
#include "tests/support/Sounds.h"

#include <fstream>

using namespace ambrel;
using namespace std::literals;

namespace {

using fixture::Condition;

/// A press of a mouse button on an actor. The test checks which lists of commands react to it.
struct PressCase {
    bool button;  ///< the actor is a button, otherwise a picture
    bool answers; ///< the actor has commands for the mouse, otherwise the scene has them
    bool first;   ///< the actor is before the other one in the scene's list
    // With 0 ms, the press and the release arrive at the same moment, so conditions must notice a
    // press that has no duration.
    std::chrono::milliseconds held;
    bool letGoBeside;

    // Makes the parameter readable in the messages of googletest. Number 25 from PressCases, for
    // example, is printed as "button, scene answers, second, 1000 ms, beside".
    friend std::ostream& operator<<(std::ostream& out, const PressCase& c) {
        return out << (c.button ? "button" : "picture") << (c.answers ? "" : ", scene answers")
                   << (c.first ? "" : ", second") << ", " << c.held.count() << " ms"
                   << (c.letGoBeside ? ", beside" : "");
    }
};

struct Press : Input, testing::WithParamInterface<PressCase> {};

std::vector<PressCase> PressCases() {
    std::vector<PressCase> cases;
    // The five bits choose the five fields, so the numbers 0 to 31 cover each combination once.
    // For example, 19 = 1 + 2 + 16 is a button with its own commands, second in the list, held for
    // 0 ms and let go beside it.
    for (int bits = 0; bits < 32; ++bits)
        cases.push_back(
            {(bits & 1) != 0, (bits & 2) != 0, (bits & 4) != 0, bits & 8 ? 1000ms : 0ms, (bits & 16) != 0});
    return cases;
}

INSTANTIATE_TEST_SUITE_P(Every, Press, testing::ValuesIn(PressCases()));

// Three lists follow the same press with conditions: one of the box, one of another actor and one
// of the scene. In addition, either the box or the scene has lists for the mouse events
// themselves. Neither kind of list may take the press away from the other, wherever the box stands
// in the scene.
TEST_P(Press, ReachesAllListsOfCommands) {
    const PressCase& c = GetParam();
    const Condition pressed{Condition::If, Condition::Pressed, u"Box"};
    const Condition released{Condition::If, Condition::Released, u"Box"};
    // The list waits until the box is pressed, then adds one per frame while it stays pressed, and
    // adds one to a second variable after the release. The suffix " after" keeps the two counts
    // apart.
    const auto watch = [&](const fixture::Str& who) {
        return fixture::Program{fixture::DoNothing().When({Condition::Until, Condition::Pressed, u"Box"}),
                                AddOne(who).When({Condition::While, Condition::Pressed, u"Box"}),
                                AddOne(who + u" after").When(released)};
    };
    Bitmap picture;
    picture.Create({.width = 100, .height = 50, .depth = 24});
    const TemporaryFolder folder;
    WString file = folder.Path() + u"\\box.png";
    ASSERT_TRUE(picture.Save(file));
    fixture::Actor box =
        At(Here, c.button ? fixture::Button(u"Box", u"") : fixture::Image(u"Box", file.Utf16Text()));
    fixture::Actor other = At({500, 400}, fixture::Button(u"Other", u""));
    box.programs[fixture::Birth] = watch(u"box");
    other.programs[fixture::Birth] = watch(u"other");
    // The scene watches from the list of trigger 7, while the two actors watch from their lists
    // for Birth. So the condition is tested in lists that were started in different ways.
    scene.programs[fixture::Birth] = {fixture::Trigger(7)};
    scene.programs[fixture::TriggerEvent(7)] = watch(u"scene");
    // This is a reference, so the two assignments below change the box or the scene itself. They
    // must come before the actors are copied into `scene.actors`, otherwise the copy of the box
    // would lack its mouse commands.
    fixture::Programs& answering = c.answers ? box.programs : scene.programs;
    answering[fixture::Mouse(0)] = {AddOne(u"down").When(pressed)};
    answering[fixture::Mouse(3)] = {AddOne(u"up").When(released)};
    scene.actors = c.first ? std::vector{box, other} : std::vector{other, box};
    Do(1s, EventKind::PointerDown, Here);
    Do(1s + c.held, EventKind::PointerUp, c.letGoBeside ? Beside : Here);
    PlayScene();

    // The While command runs once per frame. A press of 1000 ms gives about 60 steps, and 3 more
    // or fewer are accepted because the press need not start with a frame. A press of 0 ms must
    // still give exactly one step.
    EXPECT_NEAR(Number(u"box"), c.held == 0ms ? 1 : 60, c.held == 0ms ? 0 : 3);
    // The lists of the other actor and of the scene must count the same frames as the list of the
    // box, so the comparison is exact even where the count itself has a tolerance.
    for (const char16_t* who : {u"other", u"scene"}) EXPECT_EQ(Number(who), Number(u"box")) << WString(who);
    for (const char16_t* who : {u"box after", u"other after", u"scene after"})
        EXPECT_EQ(Number(who), 1) << WString(who);
    EXPECT_EQ(Number(u"down"), 1);
    // Letting go beside a button cancels the click if the button has the commands. A picture still
    // hears the release of its press, and the scene hears it when it has the commands, so the
    // count is 1 in those cases.
    const bool isNoClick = c.button && c.answers && c.letGoBeside;
    EXPECT_EQ(Number(u"up"), isNoClick ? 0 : 1);
}

TEST_F(Input, OlderGamesGetSpecialKeysAsCharacters) {
    // In the Windows key codes, the right arrow is 39, F1 is 112 and F11 is 122. These are also
    // the character codes of the apostrophe, p and z, so programs for these characters must run
    // when the special keys arrive.
    for (const char older : {'\'', 'p', 'z'}) scene.programs[fixture::Key(older)] = {AddOne(u"steps")};
    scene.actors = {fixture::Text(u"Clock", u"")};
    scene.programs[fixture::Birth] = {fixture::Trigger(1), fixture::Wait(u"Clock", 0.1),
                                      fixture::EndPresentation()};
    // The messages go straight to the session, because the numbers of the keys matter here and not
    // their way through the desktop. The wait after the trigger gives the three programs time to
    // run before the show ends.
    checks[1] = [&] {
        for (const int key : {platform::key::Right, platform::key::F1, platform::key::F1 + 10})
            PlaySession::Current()->OnMessage(screen, MSG_KEYDOWN, key, 0);
    };
    // Otherwise the right arrow would turn the page instead of running a program, as in
    // AHeldArrowKeyOpensSceneAfterScene.
    rules.cursorKeysNavigate = false;
    PlayScene();
    EXPECT_EQ(Number(u"steps"), 3);
}

TEST_F(Input, KeysRunTheProgramsThatTheEditorShowsForThem) {
    namespace key = platform::key;
    // Holds the keys whose names are words. The remaining names are either a letter F with a
    // number or a single character, and pressAll derives their codes from the name.
    const std::map<std::string, int> numbers{{"Space", ' '},
                                             {"TAB", key::Tab},
                                             {"Escape", key::Escape},
                                             {"Back Space", key::Backspace},
                                             {"Enter", key::Enter},
                                             {"Left", key::Left},
                                             {"Right", key::Right},
                                             {"Up", key::Up},
                                             {"Down", key::Down},
                                             {"Page Up", key::PageUp},
                                             {"Page Down", key::PageDown},
                                             {"Insert", key::Insert},
                                             {"Delete", key::Delete},
                                             {"Home", key::Home},
                                             {"End", key::End}};
    // A key that types something arrives as MSG_CHARKEYDOWN with the character, any other key as
    // MSG_KEYDOWN with the key code. The two ranges of numbers overlap, so the kind of message
    // decides what a number means.
    const auto press = [&](int number, bool types) {
        PlaySession::Current()->OnMessage(screen, types ? MSG_CHARKEYDOWN : MSG_KEYDOWN, number, 0);
    };
    const auto pressAll = [&](bool capsLock) {
        for (const KeyName& each : KeyNames()) {
            const std::string name = each.name;
            // The table must be searched first, since std::stoi would throw on the rest of a name
            // such as "Space". Codes up to the blank (32), such as Tab and Enter, are sent as
            // characters, and larger ones, such as the arrows, as key codes. For "F12", the last
            // digits give F1 + 12 - 1.
            if (const auto found = numbers.find(name); found != numbers.end())
                press(found->second, found->second <= ' ');
            else if (name.size() > 1)
                press(key::F1 + std::stoi(name.substr(1)) - 1, false);
            else
                press(capsLock ? name[0] : std::tolower(name[0]), true);
        }
    };
    // Each program counts in a variable named after its key. If a key ran the program of another
    // one, one count would be too high and one too low, and the message names the key.
    const auto everyCountIs = [&](double count) {
        for (const KeyName& each : KeyNames())
            EXPECT_EQ(Number(WString(each.name).Utf16Text()), count) << each.name;
    };
    // The programs are made from the same table that the editor shows, so a key added to KeyNames
    // is included here without a change of this loop.
    for (const KeyName& each : KeyNames())
        scene.programs[MakeEventCode(ambrel::EventKind::Key, each.code)] = {
            AddOne(WString(each.name).Utf16Text())};
    checks[1] = [&] { pressAll(false); };
    // The second round sends capital letters, as with caps lock. They must run the same programs
    // as the small letters, so each count goes from 1 to 2.
    checks[2] = [&] {
        everyCountIs(1);
        pressAll(true);
    };
    checks[3] = [&] {
        everyCountIs(2);
        for (const char16_t character : u"!\"#$%&()*+:<>?@^_{|}~\u0171\u0416"s) press(character, true);
    };
    checks[4] = [&] { everyCountIs(2); };
    scene.actors = {fixture::Text(u"Clock", u"")};
    const fixture::Command wait = fixture::Wait(u"Clock", 0.1);
    using fixture::Trigger;
    scene.programs[fixture::Birth] = {Trigger(7)};
    // The waits let the programs started by one check finish before the next check reads the
    // counts.
    scene.programs[fixture::TriggerEvent(7)] = {Trigger(1), wait, Trigger(2), wait,
                                                Trigger(3), wait, Trigger(4), fixture::EndPresentation()};
    rules.cursorKeysNavigate = false;
    // PlayScene is not used here, because it assigns its own program to F12 and would replace the
    // one that counts this key.
    show.scenes = {scene};
    Playing::Play(show);
}

/// Each answer restarts the scene for the next question.
TEST_F(Input, AHeldKeyAnswersOnlyOneQuestion) {
    // Imitates the automatic repeat of a keyboard with 20 events at intervals of 33 ms. The first
    // one is a real press, and the loop marks the following ones as repeated. One hold lasts 19 *
    // 33 = 627 ms.
    const auto hold = [this](std::chrono::milliseconds from, char16_t key) {
        Event press = Event::Text(key);
        for (int i = 0; i < 20; ++i, press.repeated = true) desktop.ScriptAt(began + from + i * 33ms, press);
    };
    // The answer restarts the scene, so the remaining 19 events of the hold arrive in a fresh
    // scene. They must be ignored there, or the same key would answer question after question.
    scene.programs[fixture::Key('f')] = {AddOne(u"answers"), fixture::Scene(3)};
    scene.programs[fixture::Key('g')] = {AddOne(u"steps")};
    // The first hold ends at 727 ms, so the second one at 1000 ms is a new press and counts again.
    // That makes two answers out of 40 events.
    for (const auto from : {100ms, 1000ms}) hold(from, u'f');
    hold(2000ms, u'g');
    PlayScene();
    EXPECT_EQ(Number(u"answers"), 2);
    EXPECT_EQ(Number(u"steps"), 20) << "a held key repeats while the scene stays the same";
}

// The arrow keys are the opposite of the answer keys in AHeldKeyAnswersOnlyOneQuestion: their
// repeated events also turn the page, so that a viewer can leaf through a show by holding the key.
TEST_F(Input, AHeldArrowKeyOpensSceneAfterScene) {
    Event press = Event::Key(EventKind::KeyDown, platform::key::Right);
    for (int i = 0; i < 4; ++i, press.repeated = true) desktop.ScriptAt(began + 500ms + i * 33ms, press);
    scene.programs[fixture::Birth] = {AddOne(u"pages")};
    // PlayScene adds a fifth scene. The first page and four key events make 5 pages. Only this
    // last scene has the program for F12, so the show must have reached it when F12 arrives after
    // 3 s.
    show.scenes.assign(4, scene);
    PlayScene();
    EXPECT_EQ(Number(u"pages"), 5);
}

TEST_F(Input, TheMouseRunsTheProgramsAndScriptsThatTheEditorShowsForIt) {
    // Names of the scripts for mouse events, in the order of the editor's list. Moving the mouse has no
    // script.
    constexpr const char16_t* scripts[] = {
        u"Button 1 Down", u"Button 2 Down", u"Button 3 Down", u"Button 1 Up", u"Button 2 Up", u"Button 3 Up",
        u"Wheel Down",    u"Wheel Up",      u"Enter",         u"Exit",        nullptr};
    // The three lists (scripts, names of the editor and event numbers) are linked by their index.
    // A new mouse event without an entry above stops the test here, before the loops use the
    // index.
    ASSERT_EQ(std::size(scripts), MouseEventNames().size());
    // The triggers for mouse events start at 100, so that `noted` can tell them from other
    // triggers. Trigger 103 stands for event 3, which has the script "Button 1 Up".
    constexpr int first = 100;
    fixture::Actor box = At(Here, fixture::Button(u"Box", u""));
    for (size_t i = 0; i < std::size(scripts); ++i) {
        box.programs[fixture::Mouse(static_cast<int>(i))] = {fixture::Trigger(first + static_cast<int>(i))};
        if (!scripts[i]) continue;
        // A script is stored under the full name of its function, with scene, actor, group and
        // event. It writes the name of its event into the text "Log", so the text shows which
        // script ran last.
        const fixture::Str function = u"\"Scene\".\"Box\".\"Mouse\".\""s + scripts[i] + u"\"";
        show.scripts[function] =
            u"ABFunction " + function + u"\n\"Scene\".\"Log\".change(\"" + scripts[i] + u"\")";
    }
    scene.actors = {box, At(Beside, fixture::Text(u"Log", u""))};
    std::vector<std::string> heard;
    // Runs at the trigger of an event and compares the text with the script that belongs to it.
    // The script must therefore have run by then. The event without a script leaves the text as it
    // was, so the text is not compared there.
    noted = [&](int64_t trigger) {
        if (trigger < first) return;
        const WString& script = static_cast<TextActor*>(FindPlayingActor(u"Log"))->GetTextObject()->GetText();
        const auto event = static_cast<size_t>(trigger - first);
        heard.push_back(MouseEventNames()[event]);
        EXPECT_TRUE(!scripts[event] || script == scripts[event]) << script;
    };

    platform::Clock::Duration time = 1s;
    // Advances the time before it schedules, so the first event comes at 1050 ms and the others
    // follow at intervals of 50 ms. This leaves time for the commands of one event before the next
    // one arrives.
    const auto next = [&](Event event) { desktop.ScriptAt(began + (time += 50ms), std::move(event)); };
    next(Event::Pointer(EventKind::PointerMove, Here));
    using enum platform::PointerButton;
    for (const platform::PointerButton button : {Left, Right, Middle})
        for (const EventKind kind : {EventKind::PointerDown, EventKind::PointerUp})
            next(Event::Pointer(kind, Here, button));
    // 120 is the standard size of one notch of a mouse wheel. A negative turn is "Wheel Down" and
    // a positive one "Wheel Up".
    for (const int notch : {-120, 120}) {
        Event turn = Event::Pointer(EventKind::Wheel, Here);
        turn.wheel = notch;
        next(turn);
    }
    // This point is outside of the box, so the actor gets Exit but no further Move. The 10
    // scripted events thus give 11 names, because the first movement gives both Enter and Move.
    next(Event::Pointer(EventKind::PointerMove, {500, 100}));
    PlayScene();
    EXPECT_THAT(heard, testing::ElementsAre("Enter", "Move", "Left Down", "Left Up", "Right Down", "Right Up",
                                            "Middle Down", "Middle Up", "Wheel Down", "Wheel Up", "Exit"));
}

TEST_F(Input, AButtonReactsWhereItsPictureIsTransparent) {
    Bitmap frame;
    frame.Create({.width = 80, .height = 40, .depth = 32});
    frame.SetPixelOpacityEnabled(true);
    // Only the five columns at the left are opaque red. The clicks hit the centre, around column
    // 40, where the picture is fully transparent.
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 80; ++x) frame.SetPixel(x, y, x < 5 ? 0xFFFF0000 : 0);
    const TemporaryFolder folder;
    WString file = folder.Path() + u"\\frame.png";
    ASSERT_TRUE(frame.Save(file));
    scene.actors = {At(Here, fixture::Button(u"Button", u"")),
                    At(Beside, fixture::Image(u"Picture", file.Utf16Text()))};
    for (fixture::Actor& actor : scene.actors) actor.programs[fixture::Mouse(0)] = {AddOne(actor.name)};
    scene.programs[fixture::Key(platform::key::F12)] = {fixture::EndPresentation()};
    show = {
        .width = 640, .height = 480, .scenes = {scene}, .variables = {{u"Button", u"0"}, {u"Picture", u"0"}}};
    // The button gets its image between loading and playing, because the fixture has no setting
    // for it. That is why the test does not use PlayScene and provides the size, the variables and
    // the end by F12 itself.
    Load(show);
    auto& button = static_cast<ButtonActor&>(*vision.Scenes()[0]->FindActorByName("Button"));
    button.SetStateAppearance(STATE_NORMAL, {.useImage = true, .imageFile = file});
    // Both actors use the same image and get the same kind of click. The button must react on its
    // whole area, the picture only where it is visible.
    Do(500ms, EventKind::PointerDown, Here);
    Do(600ms, EventKind::PointerUp, Here);
    Do(1500ms, EventKind::PointerDown, Beside);
    Do(1600ms, EventKind::PointerUp, Beside);
    desktop.ScriptAt(began + 2s, Event::Key(EventKind::KeyDown, platform::key::F12));
    EXPECT_TRUE(vision.Play(rules));
    EXPECT_EQ(Number(u"Button"), 1);
    EXPECT_EQ(Number(u"Picture"), 0) << "the click reaches the actor behind the picture";
}

TEST_F(Input, EachNotchOfTheWheelCounts) {
    fixture::Actor box = At(Here, fixture::Button(u"Box", u""));
    box.programs[fixture::Mouse(7)] = {AddOne(u"on the box")};
    scene.actors = {box};
    scene.programs[fixture::Mouse(7)] = {AddOne(u"beside it")};
    constexpr int Notches = 6;
    for (const platform::Point place : {Here, Beside}) {
        Event turn = Event::Pointer(EventKind::Wheel, place);
        turn.wheel = 120;
        const auto time = began + (place == Here ? 1s : 2s);
        // The pointer moves to the place 100 ms before the turns, so that the wheel events find it
        // there.
        desktop.ScriptAt(time - 100ms, Event::Pointer(EventKind::PointerMove, place));
        // The notches have the same time, as when a wheel is turned fast. They must not be merged
        // into one event. Over the box, only the box may count them, otherwise the count of the
        // scene would be 12 and not 6.
        for (int i = 0; i < Notches; ++i) desktop.ScriptAt(time, turn);
    }
    PlayScene();
    EXPECT_EQ(Number(u"on the box"), Notches);
    EXPECT_EQ(Number(u"beside it"), Notches);
}

// Presses a mouse button on an actor at 0.5 s, interrupts the scene at about 1 s, and lets go at
// 1.5 s. After that, a click on "Go" must work as usual. The loops play 3 kinds of actors with 4
// interruptions and 3 mouse buttons, which makes 36 shows.
TEST_F(Input, EveryMousePressEndsAfterAnInterruption) {
    constexpr platform::Point Away{450, 400};
    fixture::Actor go = At(Away, fixture::Button(u"Go", u""));
    go.programs[fixture::Mouse(3)] = {AddOne(u"clicks")};
    const std::map<std::string, std::vector<fixture::Command>> interruptions{
        {"hidden", {fixture::Hide(u"Held")}},
        {"the next scene", {fixture::Scene(0)}},
        {"the end", {fixture::EndPresentation()}},
        {"a question", {fixture::Trigger(1)}}};
    noted = [&](int64_t trigger) {
        if (trigger != 1) return;
        // The key must be scheduled before the requester opens, because Requester returns only
        // after an answer. The question is open from about 1 s to 2 s, so the button is let go
        // while it is shown.
        desktop.ScriptAt(clock.Now() + 1s, Event::Text(platform::key::Enter));
        RequesterClass().Requester("Shall this come in between?", 0, "&Yes||&No", "");
    };
    using enum platform::PointerButton;
    for (const char16_t* kind : {u"picture", u"button", u"typed text"}) {
        for (const auto& [name, interruption] : interruptions) {
            for (const platform::PointerButton button : {Left, Right, Middle}) {
                SCOPED_TRACE(testing::Message() << WString(kind) << ", " << name << ", " << int(button));
                // The suffix s makes strings, so the characters are compared. Without it, the code
                // would compare two pointers.
                fixture::Actor held = kind == u"button"s    ? fixture::Button(u"Held", u"")
                                      : kind == u"picture"s ? fixture::Image(u"Held", u"@Template")
                                                            : fixture::Text(u"Held", u"Some words");
                // The events for releases are 3, 4 and 5 for the left, right and middle button.
                // The buttons count from 1, so the left one gives 2 + 1 = 3.
                held.programs[fixture::Mouse(2 + static_cast<int>(button))] = {AddOne(u"releases")};
                fixture::Program program{fixture::Wait(u"Go", 1)};
                // The field is opened before the wait, so the press lands in a text that is being
                // typed and not in a plain text.
                if (kind == u"typed text"s)
                    program.insert(program.begin(), fixture::EditText(u"Held", u"typed"));
                std::ranges::copy(interruption, std::back_inserter(program));
                show = {.width = 640, .height = 480};
                // The second scene has "Go" as well, at the same place. So the later click can be
                // checked after the change of the scene too.
                show.scenes = {{.name = u"A", .actors = {At(Here, held), go}, .endRule = 1},
                               {.name = u"B", .actors = {go}, .endRule = 1}};
                show.scenes[0].programs = {{fixture::Birth, {fixture::Trigger(7)}},
                                           {fixture::TriggerEvent(7), program}};
                // Any of the two scenes can be the current one after 4 s, so both need the program
                // that ends the show.
                for (fixture::SceneRecord& each : show.scenes)
                    each.programs[fixture::Key(platform::key::F12)] = {fixture::EndPresentation()};
                // The clock continues from show to show, so the events count from the start of
                // this round and not from `began`.
                const auto start = clock.Now();
                desktop.ScriptAt(start + 500ms, Event::Pointer(EventKind::PointerDown, Here, button));
                desktop.ScriptAt(start + 1500ms, Event::Pointer(EventKind::PointerUp, Here, button));
                desktop.ScriptAt(start + 3s, Event::Pointer(EventKind::PointerDown, Away, Left));
                desktop.ScriptAt(start + 3100ms, Event::Pointer(EventKind::PointerUp, Away, Left));
                desktop.ScriptAt(start + 3500ms, Event::Text(platform::key::Enter)); // closes the text field
                desktop.ScriptAt(start + 4s, Event::Key(EventKind::KeyDown, platform::key::F12));
                Playing::Play(show);
                // If the interruption ends the show, the click at 3 s comes too late for it. In
                // the other cases, a press that is still held by the old actor would swallow this
                // click.
                EXPECT_EQ(Number(u"clicks"), name == "the end" ? 0 : 1);
                // After an early end, the release and the later events are still waiting. Moving
                // the clock beyond the last one at 4 s lets Settle handle them, so they cannot
                // reach the next show. Then no object may claim the mouse for itself any more.
                clock.Advance(5s);
                Settle();
                EXPECT_TRUE(ExclusiveObjects.empty());
                // A picture that is hidden during the press still hears its release. For the other
                // combinations, the number of releases is left open.
                const bool hearsRelease = kind == u"picture"s && name == "hidden";
                EXPECT_TRUE(!hearsRelease || Number(u"releases") == 1);
            }
        }
    }
}

TEST_F(Input, OnlyTheTextThatWasTypedHasChanged) {
    scene.actors = {fixture::Text(u"First", u""), fixture::Text(u"Second", u""),
                    fixture::Button(u"Send", u"")};
    // The loop comes before "Other" is added, so that button stays without commands. Two texts and
    // one button count the changes under their own names.
    for (fixture::Actor& actor : scene.actors) actor.programs[fixture::TextChanged] = {AddOne(actor.name)};
    scene.actors.push_back(fixture::Button(u"Other", u""));
    scene.programs[fixture::TextChanged] = {AddOne(u"scene")};
    // Closes the field as if the answer were accepted. The wait before the trigger gives the field
    // time to open first.
    checks[1] = [] { PlaySession::Current()->CloseTextField(true); };
    scene.programs[fixture::Birth] = {fixture::Trigger(7)};
    scene.programs[fixture::TriggerEvent(7)] = {fixture::EditText(u"Second", u"Answer"),
                                                fixture::Wait(u"First", 0.1), fixture::Trigger(1)};
    PlayScene();
    EXPECT_EQ(Number(u"Second"), 1);
    EXPECT_EQ(Number(u"First"), 0);
    EXPECT_EQ(Number(u"Send"), 1) << "buttons react to changes of every text";
    EXPECT_EQ(Number(u"scene"), 0) << "the text actor has already handled the event";
}

TEST_F(Input, AButtonReplacesTheAnswerInAnOpenField) {
    scene.actors = {At(Beside, fixture::Text(u"Guests", u"4")), At(Here, fixture::Button(u"Two", u"2"))};
    // The button sets the variable while the field for the same variable is still open with the
    // text 4.
    scene.actors[1].programs[fixture::Mouse(0)] = {fixture::Variable(0, u"Guests", u"2")};
    scene.programs[fixture::Birth] = {fixture::EditText(u"Guests", u"Guests")};
    Do(500ms, EventKind::PointerDown, Here);
    Do(700ms, EventKind::PointerUp, Here);
    // Enter closes the field after the click. It must store the new 2, and not write the 4 back
    // that the field contained when it was opened.
    desktop.ScriptAt(began + 1s, Event::Text(platform::key::Enter));
    PlayScene();
    EXPECT_EQ(Value(u"Guests"), "2");
}

TEST_F(Input, AScaledTextGrowsFromItsLeftEdge) {
    scene.actors = {At({110, 100}, fixture::Text(u"Answer", u"Hello"))};
    for (fixture::Point& point : scene.actors[0].path.points) point.width = 200;
    // The path holds the centre and the size, so the left edge is the centre minus half of the
    // width. A text that grows to the right must move its centre by half of the growth to keep
    // this edge in place.
    const auto left = [] {
        const StepPath& path = *FindPlayingActor(u"Answer")->FirstPath();
        return path.GetPosition(1).x - path.GetSize(1).x / 2;
    };
    // The first check fills these values and the second one reads them. Both checks refer to them,
    // so they must live until the show has ended.
    double before = 0;
    double width = 0;
    checks[1] = [&] {
        before = left();
        width = FindPlayingActor(u"Answer")->FirstPath()->GetSize(1).x;
    };
    // The edge is compared almost exactly, because an error in each step would add up over 20
    // letters. The width must have more than doubled, which shows that the letters really arrived.
    checks[2] = [&] {
        EXPECT_NEAR(left(), before, 0.01);
        EXPECT_GT(FindPlayingActor(u"Answer")->FirstPath()->GetSize(1).x, 2 * width);
    };
    // The letters arrive from 500 ms to 880 ms, well inside the wait of 2 s between the two
    // checks.
    for (int i = 0; i < 20; ++i) desktop.ScriptAt(began + 500ms + i * 20ms, Event::Text(u'x'));
    using fixture::Trigger;
    scene.programs[fixture::Birth] = {Trigger(7)};
    scene.programs[fixture::TriggerEvent(7)] = {Trigger(1), fixture::EditText(u"Answer", u""),
                                                fixture::Wait(u"Answer", 2), Trigger(2),
                                                fixture::EndPresentation()};
    PlayScene();
}

TEST_F(Input, ATextThatFillsItsBoxStaysInIt) {
    scene.actors = {At({320, 100}, fixture::Text(u"Board", u"Hello"))};
    const auto text = [] { return static_cast<TextActor*>(FindPlayingActor(u"Board")); };
    // Returns the placement as an array, so that one comparison covers position and size, and a
    // failure prints the four numbers.
    const auto place = [&] {
        const Rect& shown = text()->FirstObject()->GetPlacement();
        return std::array{shown.x, shown.y, shown.width, shown.height};
    };
    std::array<double, 4> before{};
    checks[1] = [&] {
        before = place();
        // The mode is set while the show runs, after the first placement has been stored. From
        // here on, the text must adapt to the box and not the box to the text.
        text()->GetTextObject()->SetTextFitMode(TextObject::Fit::TextToBox);
    };
    // The longer text is wider in its own units than the box on the screen (before[2] is the width
    // of the box). So it must have been scaled down, since the placement did not change.
    checks[2] = [&] {
        EXPECT_EQ(place(), before);
        EXPECT_GT(text()->GetTextObject()->GetWidth(), before[2]);
    };
    checks[3] = [&] {
        EXPECT_EQ(place(), before);
        // Exactly 40 letters show that typing replaced the earlier text and that no letter was
        // lost. Equal widths of content and object mean that nothing is scrolled out of view.
        EXPECT_EQ(text()->GetTextObject()->GetText().Length(), 40u);
        EXPECT_EQ(text()->GetTextObject()->ContentWidth(), text()->GetTextObject()->GetWidth())
            << "the whole text is visible";
        EXPECT_EQ(*text()->GetTextObject()->ClickableArea(), Rect(0, 0, 1, 1));
    };
    for (int i = 0; i < 40; ++i) desktop.ScriptAt(began + 500ms + i * 20ms, Event::Text(u'x'));
    using fixture::Trigger, fixture::Wait;
    scene.programs[fixture::Birth] = {Trigger(7)};
    scene.programs[fixture::TriggerEvent(7)] = {
        Trigger(1),
        fixture::ChangeText(u"Board", u"A much longer name than that"),
        Wait(u"Board", 0.1),
        Trigger(2),
        fixture::EditText(u"Board", u""),
        Wait(u"Board", 2),
        Trigger(3),
        fixture::EndPresentation()};
    PlayScene();
}

TEST_F(Input, TextsOutsideOfTheCanvasMoveOntoItForTyping) {
    // The number is passed to EditText as the edge that stays in place while the text changes. The
    // text starts beside the canvas: to the right of it for edge 1, to the left for the others.
    for (const int edge : {0, 1, 2}) { // left, right, middle
        // PlayScene appends its scene to `show`, so the scene of the previous round has to be
        // removed.
        show = {};
        scene.actors = {At({edge == 1 ? 700 : -60, 100}, fixture::Text(u"Team", u"Hello"))};
        // Returns the x position of the fixed point: the left side, the right side or the middle.
        // For a text at x = 100 with a width of 50, these are 100, 150 and 125.
        const auto anchored = [edge] {
            const Rect place = FindPlayingActor(u"Team")->FirstObject()->GetPlacement();
            return place.x + place.width * (edge == 0 ? 0 : edge == 1 ? 1 : 0.5);
        };
        double typedFrom = 0;
        checks[1] = [&] { EXPECT_TRUE(anchored() < 0 || anchored() > 640); };
        // Typing must bring the fixed point onto the canvas, which is 640 wide, so that the viewer
        // sees what he types.
        checks[2] = [&] {
            typedFrom = anchored();
            EXPECT_TRUE(typedFrom >= 0 && typedFrom <= 640) << typedFrom;
        };
        // A longer text may extend the box, but only away from the fixed point. One pixel of
        // tolerance allows for rounding.
        checks[3] = [&] { EXPECT_NEAR(anchored(), typedFrom, 1); };
        using fixture::Trigger, fixture::Wait;
        scene.programs[fixture::Birth] = {Trigger(7)};
        // The waits of one round take 0.6 s, and those of the three rounds 1.8 s. They must stay
        // below the 3 s after `began` at which the F12 of PlayScene arrives.
        scene.programs[fixture::TriggerEvent(7)] = {Trigger(1),
                                                    fixture::EditText(u"Team", u"", false, 0, edge),
                                                    Wait(u"Team", 0.5),
                                                    Trigger(2),
                                                    fixture::ChangeText(u"Team", u"TSV West"),
                                                    Wait(u"Team", 0.1),
                                                    Trigger(3),
                                                    fixture::EndPresentation()};
        PlayScene();
    }
}

TEST_F(Input, ALongAnswerScrollsAtTheEdgeOfTheCanvas) {
    scene.actors = {At({500, 100}, fixture::Text(u"Answer", u"Hello"))};
    const auto place = [] { return FindPlayingActor(u"Answer")->FirstObject()->GetPlacement(); };
    // The text keeps its left edge at 450 and grows up to the right side of the canvas at 640.
    // Beyond that, the content is wider than the box and scrolls, so that the caret stays visible
    // near 640.
    checks[1] = [&] {
        EXPECT_NEAR(place().x, 450, 1);
        EXPECT_NEAR(place().x + place().width, 640, 4); // not exact, because the text is scaled
        const auto& text = *static_cast<TextActor*>(FindPlayingActor(u"Answer"))->GetTextObject();
        EXPECT_NEAR(text.CaretRectangle().x, 640, 12);
        EXPECT_GT(text.ContentWidth(), text.GetWidth());
    };
    // The box must go back to its start when the text is emptied. If it kept the scrolled state,
    // the next answer would begin somewhere else.
    checks[2] = [&] { EXPECT_NEAR(place().x, 450, 1) << "the next answer starts at the same position"; };
    for (int i = 0; i < 60; ++i) desktop.ScriptAt(began + 500ms + i * 10ms, Event::Text(u'x'));
    using fixture::Trigger, fixture::Wait;
    scene.programs[fixture::Birth] = {Trigger(7)};
    scene.programs[fixture::TriggerEvent(7)] = {
        fixture::EditText(u"Answer", u""),   Wait(u"Answer", 2),   Trigger(1),
        fixture::ChangeText(u"Answer", u""), Wait(u"Answer", 0.1), Trigger(2),
        fixture::EndPresentation()};
    PlayScene();
}

TEST_F(Input, ActorsThatStayInTheNextSceneStillReactToKeys) {
    fixture::Actor guest = fixture::Text(u"Guest", u"x");
    // Lets the guest stay when the scene changes. The second scene does not contain it, so the
    // second x can only be counted by the guest from the first scene.
    guest.persistence = 1;
    guest.programs[fixture::Key('x')] = {AddOne(u"x")};
    const fixture::Program next{fixture::Scene(0)};
    scene.actors = {guest};
    scene.programs[fixture::Key('n')] = next;
    desktop.ScriptAt(began + 500ms, Event::Text(u'x'));
    desktop.ScriptAt(began + 1s, Event::Text(u'n'));
    desktop.ScriptAt(began + 2s, Event::Text(u'x'));
    // The first scene is copied with the guest. Then the list is emptied, and PlayScene adds the
    // second scene without it.
    show.scenes.push_back(scene);
    scene.actors.clear();
    PlayScene();
    EXPECT_EQ(Number(u"x"), 2);
}

TEST_F(Input, AClickOnAButtonThatStaysOnDoesNotEndTheSceneItOpens) {
    fixture::Actor button = At(Here, fixture::Button(u"Button", u"Next"));
    button.persistence = 1;
    button.programs[fixture::Mouse(0)] = {fixture::Scene(0)};
    scene.programs[fixture::Birth] = {AddOne(u"scenes")};
    scene.programs[fixture::Key(platform::key::F12)] = {fixture::EndPresentation()};
    // With this rule, a click that no actor handles ends the scene. The release of the click on
    // the button must not count as such a click in the scene it opens.
    scene.endRule = 2;
    scene.actors = {button};
    show.scenes.push_back(scene);
    scene.actors = {fixture::Text(u"Text", u"Second page")};
    // PlayScene adds the same scene a third time. So a release that ended the second scene would
    // open the third one, and the count would be 3.
    show.scenes.push_back(scene);
    Do(500ms, EventKind::PointerDown, Here);
    Do(600ms, EventKind::PointerUp, Here);
    PlayScene();
    EXPECT_EQ(Number(u"scenes"), 2);
}

// Changes the scene 12 times and taps shortly after each change. No press or release may get lost
// between two scenes, and none may be heard by both.
TEST_F(Input, EachPressAndReleaseCountsOnceWhileScenesChange) {
    constexpr int Taps = 12;
    fixture::Actor guest = At(Here, fixture::Text(u"Guest", u"xxxx"));
    guest.persistence = 1;
    scene.actors = {guest};
    scene.programs[fixture::Key('n')] = {fixture::Scene(0)};
    scene.programs[fixture::Mouse(0)] = {AddOne(u"pressed")};
    scene.programs[fixture::Mouse(3)] = {AddOne(u"let go")};
    for (int i = 0; i < Taps; ++i) {
        // The distance between the change and the tap grows by 4 ms per round, from 0 to 44 ms. So
        // the taps meet different stages of the change of the scene.
        const auto change = 200ms * (i + 1), tap = change + 4ms * i;
        desktop.ScriptAt(began + change, Event::Text(u'n'));
        for (const EventKind kind : {EventKind::PointerDown, EventKind::PointerUp}) Do(tap, kind, Here);
        show.scenes.push_back(scene);
        // Only the first scene contains the guest. In the later ones it is there because it stays
        // on, and it has no mouse commands, so the scene counts the taps on it.
        scene.actors.clear();
    }
    PlayScene();
    EXPECT_EQ(Number(u"pressed"), Taps);
    EXPECT_EQ(Number(u"let go"), Taps);
}

/// A form with three fields. Each answer is saved in a variable and in a file. Then the next field opens.
struct FormScene : Input {
    struct Field {
        fixture::Str name;
        std::u16string answer;
        int y;
    };
    // The vertical positions are in ascending order. Form relies on this, since it counts its
    // permutations from the sorted order.
    std::vector<Field> fields{{u"Name", u"Ann", 100}, {u"Age", u"33", 200}, {u"Town", u"Rome", 300}};
    const TemporaryFolder folder;
    // Uses `folder`, so it must be declared after it, because members are initialised in the order
    // of their declaration.
    const WString file = folder.Path() + u"\\guests.txt";
    // The time of the next event after `began`. ClickOn moves it forward, but Type does not, so
    // letters typed without a change of `at` arrive at the same moment.
    std::chrono::milliseconds at = 100ms;

    FormScene() {
        for (size_t i = 0; i < fields.size(); ++i) {
            const fixture::Str& name = fields[i].name;
            fixture::Actor actor = At({200, fields[i].y}, fixture::Text(name, u"Your answer"));
            // The name is used for both the text actor and its variable.
            actor.programs[fixture::Mouse(0)] = {fixture::EditText(name, name)};
            fixture::Program& changed = actor.programs[fixture::TextChanged];
            // This command takes the answer from the text box and appends it to the file. It must
            // come before the command that opens the next field, otherwise the wrong field could
            // be read.
            changed = {fixture::Variable(5, name, u"", u"(From TextBox)", file.Utf16Text())};
            // The order of opening is fixed here: Name, Age, Town. Form later permutes `fields`,
            // but that does not change these commands, so a click there may replace a field that
            // has just opened.
            if (i < 2) changed.push_back(fixture::EditText(fields[i + 1].name, fields[i + 1].name));
            scene.actors.push_back(actor);
            show.variables.push_back({name, u""});
        }
        scene.endRule = 2; // a click beside the fields would end the scene
        scene.actors.push_back(fixture::Text(u"Clock", u""));
        scene.programs[fixture::Birth] = {fixture::Trigger(1)};
        scene.programs[fixture::TriggerEvent(1)] = {fixture::Wait(u"Clock", 3), fixture::EndPresentation()};
    }
    /// Clicks to the right of a short answer, where the field still accepts clicks.
    void ClickOn(const Field& field) {
        // The point is 45 to the right of the centre of the field. One call takes 200 ms: 100
        // before the press, 50 until the release and 50 after it.
        Do(at += 100ms, EventKind::PointerDown, {245, field.y});
        Do(at += 50ms, EventKind::PointerUp, {245, field.y});
        at += 50ms;
    }
    void Type(char16_t letter) { desktop.ScriptAt(began + at, Event::Text(letter)); }
    // Checks both stores. The variables must hold the current answers in `fields`, while the file
    // must hold the saved answers in the order they were given, including earlier versions of a
    // changed answer.
    void ExpectSaved(const std::vector<std::u16string>& answers) {
        for (const Field& field : fields) EXPECT_EQ(Value(field.name.c_str()), WString(field.answer));
        std::u16string expected;
        // A line of the file is the answer in quotation marks with a line break, so Ann becomes
        // "Ann" followed by CR and LF.
        for (const std::u16string& answer : answers) expected += u'"' + answer + u"\"\r\n";
        std::ifstream in(NativePath(file));
        const std::string text{std::istreambuf_iterator<char>(in), {}};
        EXPECT_EQ(text, WString(expected).ToUtf8());
    }
};

/// The parameters are the order in which the fields are filled in, and the key pressed after each answer.
struct Form : FormScene, testing::WithParamInterface<std::tuple<int, int>> {};

// Six orders of three fields and three ways to finish an answer give 18 cases. The value 0 means
// that no key is pressed, so the click on the next field has to save the answer.
INSTANTIATE_TEST_SUITE_P(Every, Form,
                         testing::Combine(testing::Range(0, 6),
                                          testing::Values(0, platform::key::Enter, platform::key::Tab)));

TEST_P(Form, SavesAnswersTypedInAnyOrder) {
    const auto [order, key] = GetParam();
    // Starts from the sorted positions 100, 200, 300. Order 0 keeps them, order 1 gives 100, 300,
    // 200, and order 5 gives 300, 200, 100.
    for (int i = 0; i < order; ++i) std::ranges::next_permutation(fields, {}, &Field::y);
    std::vector<std::u16string> saved;
    for (const Field& field : fields) {
        ClickOn(field);
        for (const char16_t letter : field.answer) at += 20ms, Type(letter);
        if (key) at += 20ms, Type(static_cast<char16_t>(key));
        saved.push_back(field.answer);
    }
    // The first field is opened a second time, after it has been saved once. Its old answer must
    // be there to be extended, not the prompt.
    ClickOn(fields[0]);
    ClickOn(fields[0]); // moves the caret behind the last letter
    // Backspace removes the question mark, so only the exclamation mark remains, and Ann becomes
    // Ann!. No key follows, so the end of the show must save this answer.
    for (const char16_t letter : {u'!', u'?', char16_t(platform::key::Backspace)}) at += 20ms, Type(letter);
    saved.push_back(fields[0].answer += u'!');
    PlayScene();
    ExpectSaved(saved);
}

TEST_F(FormScene, FastTypingContinuesInTheNextField) {
    // Ends the show as soon as a digit reaches the scene instead of a field. The answers that
    // follow would then be missing in the file.
    scene.programs[fixture::Key('3')] = {fixture::EndPresentation()};
    ClickOn(fields[0]);
    // The whole text arrives at one moment. After the first Enter, the digits must wait until the
    // commands of the first field have opened the second one.
    for (const char16_t letter : u"Ann\r33\rRome\r"s) Type(letter);
    PlayScene();
    ExpectSaved({u"Ann", u"33", u"Rome"});
}

TEST_F(Input, TypingContinuesAfterAnInterruption) {
    const TemporaryFolder folder;
    const WString file = folder.Path() + u"\\inner.vzn";
    fixture::Presentation inner{.width = 640, .height = 480, .scenes = {{.name = u"Inner", .endRule = 1}}};
    // The key q ends the interruption in both rounds: it chooses Quit in the question, or it ends
    // the inner presentation, which first fires trigger 3 to run the check.
    inner.scenes[0].programs[fixture::Key('q')] = {fixture::Trigger(3), fixture::EndPresentation()};
    inner.Save(NativePath(file));
    for (const bool isQuestion : {true, false}) {
        SCOPED_TRACE(isQuestion ? "a question" : "another presentation");
        Rect caret;
        const auto place = [] {
            return static_cast<TextActor*>(FindPlayingActor(u"Answer"))->GetTextObject()->CaretRectangle();
        };
        // Remembers the caret before the interruption, and the next check compares it afterwards.
        // The variable must still be empty then, since an interruption must not save the
        // unfinished answer.
        checks[1] = [&] { caret = place(); };
        checks[2] = [&] {
            EXPECT_EQ(Value(u"Answer"), "");
            EXPECT_EQ(place(), caret);
            EXPECT_TRUE(GetKeyboardFocus());
        };
        if (isQuestion)
            checks[3] = [] { RequesterClass().Requester("Go on?", 0, "&Quit||&No", ""); };
        else
            checks[3] = [&] {
                // The caret would be visible as a difference between this pixel and one that is 50
                // further to the right, on the plain background of the inner presentation.
                const int x = static_cast<int>(caret.x), y = static_cast<int>(caret.y);
                EXPECT_EQ(PixelAt(x, y), PixelAt(x + 50, y))
                    << "the caret is hidden while another presentation plays";
            };
        const fixture::Command wait = fixture::Wait(u"Clock", 0.5);
        fixture::Actor field = At(Here, fixture::Text(u"Answer", u"..."));
        field.programs[fixture::TextChanged] = {AddOne(u"answers")};
        scene.actors = {field, fixture::Text(u"Clock", u"")};
        scene.programs[fixture::Birth] = {fixture::Trigger(7)};
        // Typing starts at once, trigger 1 fires after 0.5 s, and the interruption follows it
        // immediately. The q at 1 s ends it, so trigger 2 comes at about 1.5 s, before the
        // remaining letters at 2 s.
        scene.programs[fixture::TriggerEvent(7)] = {fixture::EditText(u"Answer", u"Answer"),
                                                    wait,
                                                    fixture::Trigger(1),
                                                    isQuestion ? fixture::Trigger(3)
                                                               : fixture::PlayPresentation(file.Utf16Text()),
                                                    wait,
                                                    fixture::Trigger(2)};
        const auto start = clock.Now();
        for (const char16_t letter : u"An"s) desktop.ScriptAt(start + 200ms, Event::Text(letter));
        // Moves the caret between A and n. So the comparison at trigger 2 also detects a caret
        // that was put back at the end of the text.
        desktop.ScriptAt(start + 300ms, Event::Key(EventKind::KeyDown, platform::key::Left));
        desktop.ScriptAt(start + 1s, Event::Text(u'q'));
        for (const char16_t letter : u"n\r"s) desktop.ScriptAt(start + 2s, Event::Text(letter));
        desktop.ScriptAt(start + 3s, Event::Key(EventKind::KeyDown, platform::key::F12));
        scene.programs[fixture::Key(platform::key::F12)] = {fixture::EndPresentation()};
        show = {.width = 640, .height = 480, .scenes = {scene}};
        show.variables = {{u"Answer", u""}, {u"answers", u"0"}};
        Playing::Play(show);
        // The letters typed before and after the interruption form one answer. The q must not be
        // part of it, and the commands for a changed text must run once and not also at the
        // interruption.
        EXPECT_EQ(Value(u"Answer"), "Ann");
        EXPECT_EQ(Number(u"answers"), 1);
    }
}

/// The viewer clicks a photo twice. Each click opens a message, which he answers with a key. The mouse leaves
/// the photo during the first message, and rests on it during the second one.
TEST_F(Input, AnActorUnderAMessageGetsExit) {
    fixture::Actor photo = At(Here, fixture::Image(u"Photo", u"@Template"));
    // Writes a plus at Enter and a minus at Exit, and opens the message at the release of the
    // button.
    photo.programs = {{fixture::Mouse(3), {fixture::Trigger(3)}},
                      {fixture::Mouse(8), {fixture::Variable(1, u"Way", u"+")}},
                      {fixture::Mouse(9), {fixture::Variable(1, u"Way", u"-")}}};
    scene.actors = {photo};
    noted = [&](int64_t) {
        // Each message stays open for half a second. The key is scheduled first, because Requester
        // blocks until it is answered.
        desktop.ScriptAt(clock.Now() + 500ms, Event::Text(platform::key::Enter));
        RequesterClass().Requester("Go on?", 0, "&Quit||&No", "");
    };
    for (const auto click : {500ms, 1500ms}) {
        Do(click, EventKind::PointerDown, Here);
        Do(click + 100ms, EventKind::PointerUp, Here);
    }
    // The first message is open from 600 to 1100 ms. The photo gets Enter at 500 and Exit at 600,
    // and nothing more, as the mouse has left when the message closes. The second click gives
    // Enter at 1500 and Exit at 1600. This message closes at 2100 with the mouse on the photo,
    // which gives Enter again, and the movement at 2500 gives the last Exit.
    Do(800ms, EventKind::PointerMove, Beside);
    Do(2500ms, EventKind::PointerMove, Beside);
    show.variables = {{u"Way", u""}};
    PlayScene();
    EXPECT_EQ(Value(u"Way"), "+-+-+-");
}

TEST_F(Input, AButtonCanReopenAnUnusedField) {
    fixture::Actor button = At(Beside, fixture::Button(u"Button", u"Your name"));
    button.programs[fixture::Mouse(0)] = {fixture::EditText(u"Answer", u"Answer")};
    scene.actors = {At(Here, fixture::Text(u"Answer", u"...")), button};
    // The first click opens the field, and the second one hits the button while the field is open
    // and unused. Closing it for the click must not prevent the command from opening it again.
    for (const auto at : {500ms, 1000ms}) {
        Do(at, EventKind::PointerDown, Beside);
        Do(at + 100ms, EventKind::PointerUp, Beside);
    }
    for (const char16_t letter : u"Ann\r"s) desktop.ScriptAt(began + 1500ms, Event::Text(letter));
    show.variables = {{u"Answer", u""}};
    PlayScene();
    EXPECT_EQ(Value(u"Answer"), "Ann");
}

TEST_F(Input, BlanksAroundAnAnswerAreNotStored) {
    scene.actors = {At(Here, fixture::Text(u"Answer", u""))};
    scene.programs[fixture::Birth] = {fixture::EditText(u"Answer", u"Answer")};
    // Blanks before and after the answer are removed, while the one between the two words stays.
    // Enter ends the typing and is not part of the answer either.
    for (const char16_t letter : u" la maison \r"s) desktop.ScriptAt(began + 500ms, Event::Text(letter));
    show.variables = {{u"Answer", u""}};
    PlayScene();
    EXPECT_EQ(Value(u"Answer"), "la maison");
}

TEST_F(Input, LineBreaksAroundALongAnswerAreNotStored) {
    scene.actors = {At(Here, fixture::Text(u"Answer", u""))};
    // With `true`, Enter begins a new line instead of closing the field. So the test needs the
    // click on "Done" to finish the answer.
    scene.programs[fixture::Birth] = {fixture::EditText(u"Answer", u"Answer", true)};
    for (const char16_t letter : u"\r la\rmaison \r\r"s) desktop.ScriptAt(began + 500ms, Event::Text(letter));
    scene.actors.push_back(At(Beside, fixture::Button(u"Done", u"")));
    Do(1s, EventKind::PointerDown, Beside);
    Do(1100ms, EventKind::PointerUp, Beside);
    show.variables = {{u"Answer", u""}};
    PlayScene();
    // Line breaks at both ends are removed, but blanks next to them stay, unlike in a field with
    // one line. The break inside the answer is stored as a line feed, although it was typed as a
    // carriage return.
    EXPECT_EQ(Value(u"Answer"), " la\nmaison ");
}

/// After each answer, a new scene with the next field begins.
TEST_F(Input, FastTypingContinuesInTheNextScene) {
    // Builds two scenes with one field each. A finished answer opens the next scene, and a digit
    // that arrives while no field is open is counted in "beside".
    for (const char16_t* name : {u"Name", u"Age"}) {
        fixture::Actor field = At(Here, fixture::Text(name, u""));
        field.programs[fixture::TextChanged] = {fixture::Scene(0)};
        show.scenes.push_back(
            {.name = name,
             .actors = {field},
             .programs = {{fixture::Birth, {fixture::EditText(name, name), fixture::Trigger(1)}},
                          {fixture::TriggerEvent(1), {fixture::Wait(name, 3), fixture::EndPresentation()}},
                          {fixture::Key('3'), {AddOne(u"beside")}}},
             .endRule = 2});
        show.variables.push_back({name, u""});
    }
    // All events have the same time, so 33 is already waiting when the first Enter changes the
    // scene. It must be kept until the commands for Birth have opened the field for the age.
    for (const char16_t letter : u"Ann\r33\r"s) desktop.ScriptAt(began + 500ms, Event::Text(letter));
    // Adds a third scene, which opens after the second answer and has the F12 program that ends
    // the show.
    PlayScene();
    EXPECT_EQ(Value(u"Name"), "Ann");
    EXPECT_EQ(Value(u"Age"), "33");
    EXPECT_EQ(Number(u"beside"), 0);
}

TEST_F(Input, ARestartedShowBeginsWithoutTheOnScreenKeyboard) {
    const GuiPtr<OnScreenKBObject> keyboard = NewObject<OnScreenKBObject>(screen);
    // The three keys arrive at 1000, 1500 and 2000 ms: k shows the keyboard, r starts the show
    // again, and c checks that the keyboard has gone.
    scene.programs[fixture::Key('k')] = {fixture::ShowKeyboard(), fixture::Trigger(1)};
    scene.programs[fixture::Key('r')] = {fixture::EndPresentation(1)};
    scene.programs[fixture::Key('c')] = {fixture::Trigger(2)};
    checks[1] = [&] { EXPECT_TRUE(keyboard->IsVisible()); };
    checks[2] = [&] { EXPECT_FALSE(keyboard->IsVisible()); };
    auto time = 500ms;
    for (const char16_t key : {u'k', u'r', u'c'}) desktop.ScriptAt(began + (time += 500ms), Event::Text(key));
    PlayScene();
}

TEST_F(Input, AQuickSecondEnterDoesNotAnswerTheNextQuestion) {
    using keyboard::Enter;
    const GuiPtr<OnScreenKBObject> keys = NewObject<OnScreenKBObject>(screen);
    // Looks up the key by its character, so the test does not depend on its place in the layout.
    const KeyboardKey& enter = *std::ranges::find(keyboard::Keys, Enter, &KeyboardKey::plain);
    for (const bool isOnScreen : {false, true}) {
        SCOPED_TRACE(isOnScreen);
        show = {.width = 640, .height = 480};
        for (const char16_t* name : {u"Name", u"Age"}) {
            fixture::Actor field = At(Here, fixture::Text(name, u"..."));
            // The quick second Enter arrives when the next scene has just opened its field.
            // Without protection, it would accept the prompt there as the answer.
            field.programs[fixture::TextChanged] = {fixture::Scene(0)};
            field.programs[fixture::Birth] = {fixture::EditText(name, name), fixture::ShowKeyboard(),
                                              fixture::Trigger(1), fixture::Wait(name, 3),
                                              fixture::EndPresentation()};
            show.variables.push_back({name, u""});
            show.scenes.push_back({.name = name, .actors = {field}, .endRule = 1});
        }
        // The events are scheduled at the trigger, because the position of the on-screen keyboard
        // is read here, after the command has shown it. Adding 5 puts the point inside the key and
        // not on its corner.
        checks[1] = [&] {
            const platform::Point place{int(keys->GetX()) + enter.x + 5, int(keys->GetY()) + enter.y + 5};
            const platform::Clock::Duration now = clock.Now();
            // The second press follows 150 ms after the first one. The digits come at 2 s, long
            // after it, and must be accepted as a normal answer.
            for (const auto time : {now + 500ms, now + 650ms}) {
                if (isOnScreen) {
                    // `Do` adds `began`, so it has to be subtracted here. ScriptAt in the other
                    // branch takes the time as it is.
                    Do(time - began, EventKind::PointerDown, place);
                    Do(time - began + 50ms, EventKind::PointerUp, place);
                } else {
                    // A real key sends three events: the press, the character and the release. A
                    // click on the on-screen key must have the same effect as these.
                    desktop.ScriptAt(time, Event::Key(EventKind::KeyDown, Enter));
                    desktop.ScriptAt(time, Event::Text(Enter));
                    desktop.ScriptAt(time + 50ms, Event::Key(EventKind::KeyUp, Enter));
                }
            }
            for (const char16_t letter : u"33\r"s) desktop.ScriptAt(now + 2s, Event::Text(letter));
        };
        Playing::Play(show);
        // The first Enter accepts the prompt unchanged, so the dots are stored for the name. The
        // age must not get them.
        EXPECT_EQ(Value(u"Name"), "...");
        EXPECT_EQ(Value(u"Age"), "33");
    }
}

/// Many people double-click everything. Here, the first click opens a scene with a text field. The second one
/// hits the background or another button.
TEST_F(Input, ADoubleClickDoesNotEndTypingInTheNextScene) {
    // The second click hits the button "Other" if it lies at the same place, and otherwise the
    // background.
    for (const platform::Point other : {Here, Beside}) {
        show = {};
        fixture::Actor door = At(Here, fixture::Button(u"Door", u""));
        door.programs[fixture::Mouse(0)] = {fixture::Scene(0)};
        show.scenes.push_back({.name = u"Before", .actors = {door}, .endRule = 1});
        fixture::Actor field = At({500, 400}, fixture::Text(u"Answer", u"..."));
        field.programs[fixture::Birth] = {fixture::EditText(u"Answer", u"Answer")};
        field.programs[fixture::TextChanged] = {AddOne(u"answers")};
        scene.actors = {field, At(other, fixture::Button(u"Other", u""))};
        // `Do` and the sums below count from `began`, so this is the start of the current round in
        // the same terms.
        const platform::Clock::Duration now = clock.Now() - began;
        Do(now + 500ms, EventKind::PointerDown, Here);
        Do(now + 550ms, EventKind::PointerUp, Here);
        // The second press of a double click arrives as its own kind of event, 200 ms after the
        // first. By then, the new scene is open with its text field, which must stay open.
        Do(now + 700ms, EventKind::DoubleClick, Here);
        Do(now + 750ms, EventKind::PointerUp, Here);
        for (const char16_t letter : u"Ann\r"s) desktop.ScriptAt(began + now + 1s, Event::Text(letter));
        desktop.ScriptAt(began + now + 2s, Event::Key(EventKind::KeyDown, platform::key::F12));
        scene.programs[fixture::Key(platform::key::F12)] = {fixture::EndPresentation()};
        show.width = 640, show.height = 480;
        show.scenes.push_back(scene);
        show.variables = {{u"Answer", u""}, {u"answers", u"0"}};
        Playing::Play(show);
        EXPECT_EQ(Value(u"Answer"), "Ann");
        // A field closed by the second click would count a change of its own, so the letters alone
        // must account for the one answer.
        EXPECT_EQ(Number(u"answers"), 1);
    }
}

TEST_F(Input, AButtonReactsToEachClickWhileItsSceneRestartsAgainAndAgain) {
    fixture::Actor buy = At(Here, fixture::Button(u"Buy", u"Buy"));
    buy.programs[fixture::Mouse(0)] = {AddOne(u"buy")};
    scene.actors = {buy};
    // The scene restarts about every 50 ms, so a press and its release usually fall into different
    // runs of the scene.
    scene.programs[fixture::Birth] = {fixture::Wait(u"Buy", 0.05), fixture::Scene(3)};
    constexpr int Clicks = 20;
    for (int i = 0; i < Clicks; ++i) {
        // The interval of 413 ms is no multiple of 50 ms, so the clicks move through the different
        // moments of a run. The last press is at 500 + 19 * 413 = 8347 ms, which is why the show
        // lasts 10 s.
        Do(500ms + i * 413ms, EventKind::PointerDown, Here);
        Do(550ms + i * 413ms, EventKind::PointerUp, Here);
    }
    PlayScene(10s);
    EXPECT_EQ(Number(u"buy"), Clicks);
}

TEST_F(Input, NothingIsDrawnWhileAFadeIsPaused) {
    rules.spaceBarPauses = true;
    scene.actors = {At(Here, fixture::Button(u"A", u"Buy")), At(Beside, fixture::Text(u"B", u"Buy"))};
    // Gives both the button and the text a fade of two seconds, so that two kinds of actors are
    // animated while the show is paused.
    for (const char16_t* name : {u"A", u"B"})
        scene.programs[fixture::Birth].push_back(fixture::Effect{.actor = name, .flags = 3, .time = 2});
    // The fade pauses at 1 s and continues at 7 s. Drawing through the 6 s between them would add
    // about 360 frames at 60 per second, far beyond the limit of 180.
    desktop.ScriptAt(began + 1s, Event::Text(u' '));
    desktop.ScriptAt(began + 7s, Event::Text(u' '));
    PlayScene(9s);
    EXPECT_LT(Shown(), 180) << "about 120 frames show the fade";
}

TEST_F(Input, ATextThatIsSetAgainIsNotDrawnAgain) {
    using fixture::Trigger, fixture::TriggerEvent;
    scene.actors = {At(Here, fixture::Text(u"Score", u"Score"))};
    // The list fires its own trigger again, so it sets the same text about 30 times in 3 s. Only a
    // real change may cause a new picture, hence the limit of 10 for the whole show.
    scene.programs = {
        {fixture::Birth, {Trigger(1)}},
        {TriggerEvent(1), {fixture::ChangeText(u"Score", u"10"), fixture::Wait(u"Score", 0.1), Trigger(1)}}};
    PlayScene();
    EXPECT_LT(Shown(), 10);
}

/// The second page needs a second to load. Meanwhile, the viewer taps on the places of its buttons.
TEST_F(Input, ATapOnAPageThatIsStillLoadingPressesNoneOfItsButtons) {
    constexpr platform::Point Nowhere{500, 400}, Menu{500, 100};
    const auto button = [](const fixture::Str& name, platform::Point place, fixture::Program pressed) {
        fixture::Actor actor = At(place, fixture::Button(name, name));
        actor.programs[fixture::Mouse(0)] = std::move(pressed);
        return actor;
    };
    fixture::Actor menu = button(u"Menu", Menu, {AddOne(u"menu")});
    // The menu belongs to the first page and stays on, so it is already visible when the taps
    // arrive. That is the difference from "Buy", which the viewer has not seen yet.
    menu.persistence = 1;
    show.scenes = {
        {.name = u"First", .actors = {menu, button(u"Next", Here, {fixture::Scene(0)})}, .endRule = 1}};
    scene.actors = {button(u"Buy", Beside, {AddOne(u"buy")})};
    scene.programs = {{fixture::Birth, {fixture::Trigger(1)}}, {fixture::Mouse(0), {AddOne(u"page")}}};
    // Imitates the slow loading by moving the clock from about 500 to 1500 ms in one step. The
    // taps between 900 and 1250 ms are then handled after the page has opened, although they were
    // made before.
    checks[1] = [this] { clock.Advance(1s); };
    Do(500ms, EventKind::PointerDown, Here);
    Do(550ms, EventKind::PointerUp, Here);
    auto time = 900ms;
    // The two taps on "Buy" must be dropped and must not count as clicks on the page either. The
    // menu gets its tap, and the page gets the one at `Nowhere`, so both counts are 1.
    for (const platform::Point place : {Beside, Menu, Beside, Nowhere}) {
        Do(time, EventKind::PointerDown, place);
        Do(time + 50ms, EventKind::PointerUp, place);
        time += 100ms;
    }
    checks[2] = [this] {
        EXPECT_EQ(Number(u"buy"), 0);
        EXPECT_EQ(Number(u"menu"), 1) << "an actor that stays on";
        EXPECT_EQ(Number(u"page"), 1) << "a click beside all buttons";
    };
    scene.programs[fixture::Key('x')] = {fixture::Trigger(2)};
    desktop.ScriptAt(began + 2s, Event::Text(u'x'));
    // A press after the loading must work as usual, so the count for "Buy" becomes 1 after the
    // check at 2 s has seen 0.
    Do(2500ms, EventKind::PointerDown, Beside);
    PlayScene();
    EXPECT_EQ(Number(u"buy"), 1);
}

TEST_F(Input, ADoubleClickPrintsOnePage) {
    const TemporaryFolder folder;
    const std::string pages = NativePath(folder.Path() + u"\\pages.txt");
    const FakePrograms printing(NativePath(folder.Path()));
    // The printing commands of the system are replaced by scripts. The fake `lpstat` names one
    // printer, and the fake `lp` writes one line into the file for each page.
    printing.Add("lpstat", "echo Office");
    printing.Add("lp", "echo page >> " + pages);
    fixture::Actor print = At(Here, fixture::Button(u"Print", u""));
    print.programs[fixture::Mouse(3)] = {fixture::PrintScreen(false)};
    scene.actors = {print};
    // The click at 700 ms follows 200 ms after the first one and belongs to a double click. The
    // one at 1500 ms is separate, so two pages are printed and not three.
    for (const auto click : {500ms, 700ms, 1500ms}) {
        Do(click, EventKind::PointerDown, Here);
        Do(click + 50ms, EventKind::PointerUp, Here);
    }
    PlayScene();
    std::ifstream in(pages);
    EXPECT_EQ(std::count(std::istreambuf_iterator<char>(in), {}, '\n'), 2);
}

/// In a list of pressed keys, this stands for a click on the ball of the game.
constexpr char16_t click = 1;

/// A small game in which several things happen at the same moment. `way` is the expected order of its
/// commands.
struct Game {
    const char* name;
    std::vector<fixture::SceneRecord> scenes;
    // The moments of the key presses after `began`, with the characters that arrive at that
    // moment. The value `click` among them is a press of the mouse button.
    std::vector<std::pair<std::chrono::milliseconds, std::u16string>> keys;
    const char16_t* way;

    friend std::ostream& operator<<(std::ostream& out, const Game& game) { return out << game.name; }
};

struct Games : Input, testing::WithParamInterface<Game> {};

// Builds the trace that Games and Patterns compare with `way`. Because the text is appended, the
// variable shows both which commands ran and in which order.
fixture::Command Note(const fixture::Str& text) {
    return fixture::Variable(1, u"Way", text); // appends the text to the variable
}

std::vector<Game> AllGames() {
    using fixture::Birth, fixture::Death, fixture::Key, fixture::Mouse, fixture::Trigger,
        fixture::TriggerEvent, fixture::Wait;
    const fixture::Command next = fixture::Scene(0);
    const auto jump = [](const fixture::Str& scene) { return fixture::Scene(2, scene); };
    const auto scene = [](const fixture::Str& name, fixture::Programs programs,
                          std::vector<fixture::Actor> actors = {}) {
        // Puts the name of the scene in front of its own commands for Birth, so that the trace
        // shows each opening of a scene before anything the scene does.
        programs[Birth].insert(programs[Birth].begin(), Note(name));
        return fixture::SceneRecord{.name = name, .actors = actors, .programs = programs, .endRule = 1};
    };
    const auto ball = [](const fixture::Programs& programs) {
        fixture::Actor actor = Input::At(Input::Here, fixture::Button(u"Ball", u"o"));
        actor.programs = programs;
        return actor;
    };
    // Is true while the variable holds exactly "A". In the game with four scenes, this is the case
    // when x is pressed, so the jump to D is the last one requested.
    const Condition first{Condition::If, Condition::Expression, u"Way", 0, u"A"};
    const fixture::Command restart = fixture::ActorCommand(3, u"Ball");
    // Example "AaB4": x fires trigger 3 and asks for the next scene. The list of the trigger still
    // runs in A and writes a, but its jump to C comes too late. B opens and runs its own trigger
    // 4, while its list for trigger 3 stays silent. Example "A312312": x fires 1, 3 and 1 again.
    // The repeated trigger runs once, after 3, and the trigger 2 fired by 3 comes last. The second
    // x gives the same order.
    return {
        {"a trigger and a change of the scene",
         {scene(u"A", {{Key('x'), {Trigger(3), next}}, {TriggerEvent(3), {Note(u"a"), jump(u"C")}}}),
          scene(u"B",
                {{Birth, {Trigger(4)}}, {TriggerEvent(3), {Note(u"b")}}, {TriggerEvent(4), {Note(u"4")}}}),
          scene(u"C", {})},
         {{500ms, u"x"}},
         u"AaB4"},
        {"triggers that the end of a scene fires",
         {scene(u"A",
                {{Key('x'), {next}},
                 {Death, {Note(u"d"), Trigger(1), jump(u"C")}},
                 {TriggerEvent(1), {Note(u"1"), Trigger(2), Trigger(1)}},
                 {TriggerEvent(2), {Note(u"2"), Trigger(1), Wait(u"Ball", 1), Note(u"late")}}},
                {ball({{Death, {Trigger(2)}}})}),
          scene(u"B", {}), scene(u"C", {{TriggerEvent(2), {Note(u"c")}}})},
         {{500ms, u"x"}},
         u"Ad12C"},
        {"several triggers of one list, and one that fires another",
         {scene(u"A", {{Key('x'), {Trigger(1), Trigger(3), Trigger(1)}},
                       {TriggerEvent(1), {Note(u"1")}},
                       {TriggerEvent(2), {Note(u"2")}},
                       {TriggerEvent(3), {Note(u"3"), Trigger(2)}}})},
         {{500ms, u"x"}, {1000ms, u"x"}},
         u"A312312"},
        {"a trigger that is fired again while its actions wait",
         {scene(u"A",
                {{Key('x'), {Trigger(1)}}, {TriggerEvent(1), {Note(u"1"), Wait(u"Ball", 0.5), Note(u"w")}}},
                {ball({})})},
         {{500ms, u"x"}, {700ms, u"x"}},
         u"A11w"},
        {"two key presses for the next scene at once",
         {scene(u"A", {{Key('n'), {next}}}), scene(u"B", {{Key('n'), {next}}, {Key('x'), {Note(u"x")}}}),
          scene(u"C", {})},
         {{500ms, u"nn"}, {1000ms, u"x"}},
         u"ABx"},
        {"the last command that changes the scene wins",
         {scene(u"A", {{Key('x'), {next, jump(u"C"), jump(u"D").When(first)}}}), scene(u"B", {}),
          scene(u"C", {}), scene(u"D", {})},
         {{500ms, u"x"}},
         u"AD"},
        {"an actor that restarts",
         {scene(u"A", {{Birth, {Trigger(1)}}, {TriggerEvent(1), {Wait(u"Ball", 1), Note(u"1")}}},
                {ball({{Mouse(0), {restart, Wait(u"Ball", 0.2), Note(u"r")}},
                       {Birth, {Wait(u"Ball", 0.6), Note(u"ended")}}})})},
         {{500ms, {click}}},
         u"Ar1"},
        {"an actor that the start of its scene restarts",
         {scene(u"A", {{Birth, {restart}}}, {ball({{Birth, {Wait(u"Ball", 0.2), Note(u"b")}}})})},
         {},
         u"Ab"},
    };
}

INSTANTIATE_TEST_SUITE_P(All, Games, testing::ValuesIn(AllGames()));

// Schedules the keys of a game, plays it and compares the trace. PlayScene is not used, because it
// would add another scene after those of the game.
TEST_P(Games, ExecuteCommandsInTheExpectedOrder) {
    const Game& game = GetParam();
    for (const auto& [at, keys] : game.keys)
        for (size_t i = 0; i < keys.size(); ++i) {
            if (keys[i] == click) {
                // The button is pressed but not released, since the games use only commands for
                // the press.
                Do(at, EventKind::PointerDown, Here);
                continue;
            }
            Event press = Event::Text(keys[i]);
            // The same character twice in a string stands for a key that is held down, so the
            // second event is marked as repeated. For "nn", it must not leave scene B at once,
            // which the trace "ABx" shows.
            press.repeated = i > 0 && keys[i] == keys[i - 1];
            desktop.ScriptAt(began + at, press);
        }
    desktop.ScriptAt(began + 2s, Event::Key(EventKind::KeyDown, platform::key::F12));
    show.scenes = game.scenes;
    // A game can end in any of its scenes, so each of them needs the program for F12.
    for (fixture::SceneRecord& each : show.scenes)
        each.programs[fixture::Key(platform::key::F12)] = {fixture::EndPresentation()};
    show.variables = {{u"Way", u""}};
    Playing::Play(show);
    EXPECT_EQ(Value(u"Way"), game.way);
}

/// A pattern that many authors build. `way` contains the notes that its actions must make, whatever the order
/// of the actors.
struct Pattern {
    const char* name;
    std::vector<fixture::SceneRecord> scenes;
    // One mouse event. The place is in the coordinates of the window, which differ from those of
    // the canvas if `zoom` is not 1. Without a place, the event happens at `Here`.
    struct Step {
        std::chrono::milliseconds at;
        platform::EventKind kind;
        platform::Point place = Input::Here;
    };
    std::vector<Step> steps;
    const char16_t* way;
    std::map<fixture::Str, fixture::Str> scripts{};
    // The scale of the view. A point of the canvas appears at its position multiplied by this
    // number, so `Here` at (200, 100) appears at (400, 200) with 2.
    double zoom = 1;

    friend std::ostream& operator<<(std::ostream& out, const Pattern& pattern) { return out << pattern.name; }
};

struct Patterns : Input, testing::WithParamInterface<std::tuple<Pattern, bool>> {};

std::vector<Pattern> AllPatterns() {
    using fixture::Birth, fixture::Hide, fixture::Show;
    using enum platform::EventKind;
    constexpr platform::Point here = Input::Here, beside = Input::Beside, nowhere{500, 400};
    constexpr uint32_t down = fixture::Mouse(0), up = fixture::Mouse(3), enter = fixture::Mouse(8),
                       leave = fixture::Mouse(9);
    const fixture::Command next = fixture::Scene(0);
    // The depth is set for each point of the path. Pictures that overlap get different depths, so
    // that the one in front stays the same when the order of the actors is reversed.
    const auto picture = [](const fixture::Str& name, platform::Point place, fixture::Programs programs,
                            int depth = 0) {
        fixture::Actor actor = Input::At(place, fixture::Image(name, u"@Template"));
        for (fixture::Point& point : actor.path.points) point.z = depth;
        actor.programs = std::move(programs);
        return actor;
    };
    const auto scene = [](std::vector<fixture::Actor> actors, fixture::Programs programs = {}) {
        return fixture::SceneRecord{
            .actors = std::move(actors), .programs = std::move(programs), .endRule = 1};
    };
    // The trace of two rooms shows whether Exit of one comes before Enter of the other. The same
    // label can serve both only with the order -+.
    const auto room = [&](const fixture::Str& name, platform::Point place) {
        return picture(name, place, {{enter, {Note(u"+")}}, {leave, {Note(u"-")}}});
    };
    const fixture::SceneRecord plan = scene({room(u"Hall", here), room(u"Kitchen", beside)});
    // "Dark" shows the bright picture in front of itself at Enter, and "Bright" hides itself at
    // Exit. If the mouse is gone after 10 ms, "Bright" must still get its Exit, or it would stay
    // visible.
    const fixture::SceneRecord rollover =
        scene({picture(u"Dark", here, {{enter, {Show(u"Bright"), Note(u"+")}}}),
               picture(u"Bright", here, {{leave, {Hide(u"Bright"), Note(u"-")}}}, 10)},
              {{Birth, {Hide(u"Bright")}}});
    // A finger moves and presses at the same moment. The press must find "Bright", which the
    // commands for Enter have just shown, and not the picture that was there before.
    const fixture::SceneRecord touched =
        scene({picture(u"Dark", here, {{enter, {Hide(u"Dark"), Show(u"Bright")}}}),
               picture(u"Bright", here, {{down, {Note(u"d")}}, {up, {Note(u"u")}}}, 10)},
              {{Birth, {Hide(u"Bright")}}});
    // The release belongs to the picture that was pressed, even if the pointer is on its neighbour
    // by then. Neither the neighbour nor the scene hears it, so the trace is "yn" without a u.
    const fixture::SceneRecord marks =
        scene({picture(u"Yes", here, {{up, {Note(u"y")}}}), picture(u"No", beside, {{up, {Note(u"n")}}})},
              {{up, {Note(u"u")}}});
    // The first press closes the box, and its release goes to the scene, because the photo behind
    // the box was not pressed. The second click reaches the photo, which gives "cucp".
    const fixture::SceneRecord box =
        scene({picture(u"Photo", here, {{up, {Note(u"p")}}}), picture(u"Box", here, {}, 10)},
              {{down, {Hide(u"Box"), Note(u"c")}}, {up, {Note(u"u")}}});
    const fixture::SceneRecord vote =
        scene({picture(u"Yes", here, {{down, {next}}}), picture(u"No", beside, {{down, {next}}})});
    // The same question as in `vote`, but a script turns the page instead of a command. The name
    // is needed, since the script is found by the names of scene and actor.
    fixture::SceneRecord asking = scene({picture(u"Yes", here, {})});
    asking.name = u"Question";
    const std::u16string nextScript = u"\"Question\".\"Yes\".\"Mouse\".\"Button 1 Down\"";
    const fixture::Programs thanks{{Birth, {Note(u"t")}}, {down, {next}}};
    const fixture::SceneRecord last = scene({}, {{Birth, {Note(u"l")}}});
    // The second press of a double tap is ignored after a picture has turned the page, so "Thanks"
    // stays, with the trace "t". Where the background turns the pages, fast clicks are meant one
    // by one and both count, which gives "ttl".
    const std::vector<Pattern::Step> doubleTap{
        {500ms, PointerDown}, {550ms, PointerUp}, {700ms, DoubleClick}, {750ms, PointerUp}};
    // The word has a list for the release, but it does nothing. After the drag, the picture under
    // the pointer must hear the release as well.
    const fixture::SceneRecord matching =
        scene({picture(u"Word", here, {{down, {Note(u"w")}}, {up, {fixture::DoNothing()}}}),
               picture(u"Photo", beside, {{up, {Note(u"p")}}})});
    fixture::Actor yes = Input::At(here, fixture::Button(u"Yes", u"Yes"));
    yes.programs = {{down, {Note(u"d")}}, {up, {Note(u"u")}}};
    const fixture::SceneRecord answer = scene({yes});
    fixture::Actor again = Input::At(here, fixture::Button(u"Again", u"Again"));
    // The release restarts the scene while the mouse rests on the button. The new button must get
    // Enter without a movement of the mouse, so the trace is "s+s+".
    again.programs = {{enter, {Note(u"+")}}, {leave, {Note(u"-")}}, {up, {fixture::Scene(3)}}};
    // The guest stays on and is covered by the second page, which gives it Exit without a
    // movement. When the third page uncovers it, it gets Enter again, and the last movement gives
    // the final Exit: "+-+-".
    fixture::Actor guest = room(u"Guest", here);
    guest.persistence = 1;
    guest.programs[up] = {next};
    // The first pattern goes from "Hall" to "Kitchen" and back, which gives "+-+-+". In the wide
    // window, the scale is 0.5, so the press at (450, 50) means (900, 100) on the canvas. The
    // photo lies exactly there, but beyond the width of 640, so the scene gets the press and the
    // trace is "s".
    return {
        {"a label that pictures share",
         {plan},
         {{500ms, PointerMove}, {600ms, PointerMove, beside}, {700ms, PointerMove}},
         u"+-+-+"},
        {"a highlight of a picture at the edge of the window",
         {plan},
         {{500ms, PointerMove}, {600ms, PointerLeave}, {700ms, PointerEnter}, {700ms, PointerMove, beside}},
         u"+-+"},
        {"a highlight when the mouse leaves the window only for a moment",
         {plan},
         {{500ms, PointerMove},
          {600ms, PointerLeave},
          {600ms, PointerEnter},
          {600ms, PointerMove, {201, 100}}},
         u"+-+"},
        {"a room in the upper left corner, before the mouse has moved",
         {scene({room(u"Hall", {50, 25})})},
         {},
         u""},
        {"a rollover that the mouse crosses quickly",
         {rollover},
         {{500ms, PointerMove}, {510ms, PointerMove, nowhere}},
         u"+-"},
        {"a finger that touches a rollover",
         {touched},
         {{500ms, PointerMove}, {500ms, PointerDown}, {600ms, PointerUp}},
         u"du"},
        {"a check mark that is released on its neighbour",
         {marks},
         {{500ms, PointerDown}, {600ms, PointerUp, beside}, {700ms, PointerDown, beside}, {800ms, PointerUp}},
         u"yn"},
        {"a box that closes at a click, in front of a picture",
         {box},
         {{500ms, PointerDown}, {600ms, PointerUp}, {1s, PointerDown}, {1100ms, PointerUp}},
         u"cucp"},
        {"a page after a double tap", {vote, scene({}, thanks), last}, doubleTap, u"t"},
        {"a page after a double tap on a picture with a script",
         {asking, scene({}, thanks), last},
         doubleTap,
         u"t",
         {{nextScript, u"ABFunction " + nextScript + u"\n\"Question\".next()\n"}}},
        {"a page with a background after a double tap",
         {vote, scene({picture(u"Photo", here, {}), picture(u"Title", beside, {})}, thanks), last},
         doubleTap,
         u"t"},
        {"quick clicks through pages", {scene({}, thanks), scene({}, thanks), last}, doubleTap, u"ttl"},
        {"quick clicks on the backgrounds of pages",
         {scene({picture(u"Photo", here, {})}, thanks), scene({picture(u"Photo", here, {})}, thanks), last},
         doubleTap,
         u"ttl"},
        {"a word that is dragged to its picture",
         {matching},
         {{500ms, PointerDown}, {600ms, PointerMove, beside}, {700ms, PointerUp, beside}},
         u"wp"},
        {"a button in an enlarged window",
         {answer},
         {{500ms, PointerDown, {490, 240}}, {600ms, PointerUp, {490, 240}}},
         u"du",
         {},
         2},
        {"a button that restarts its scene, while the mouse rests on it",
         {scene({again}, {{Birth, {Note(u"s")}}})},
         {{500ms, PointerDown}, {600ms, PointerUp}},
         u"s+s+"},
        {"a picture that waits beside the canvas, in a wide window",
         {scene({picture(u"Photo", {900, 100}, {{down, {Note(u"p")}}})}, {{down, {Note(u"s")}}})},
         {{500ms, PointerDown, {450, 50}}},
         u"s",
         {},
         0.5},
        {"a picture that stays on, and that the second page covers",
         {scene({guest}), scene({picture(u"Cover", here, {{up, {next}}}, 10)}), scene({})},
         {{500ms, PointerDown},
          {600ms, PointerUp},
          {1000ms, PointerDown},
          {1100ms, PointerUp},
          {1500ms, PointerMove, beside}},
         u"+-+-"},
    };
}

// Each pattern is played twice, with the actors in the given order and reversed. An author can
// list them either way, so the trace must be the same.
INSTANTIATE_TEST_SUITE_P(All, Patterns, testing::Combine(testing::ValuesIn(AllPatterns()), testing::Bool()));

TEST_P(Patterns, WorkInEachOrderOfTheActors) {
    const auto& [pattern, isReversed] = GetParam();
    for (const auto& [at, kind, place] : pattern.steps) Do(at, kind, place);
    desktop.ScriptAt(began + 2s, Event::Key(EventKind::KeyDown, platform::key::F12));
    show.scenes = pattern.scenes;
    for (fixture::SceneRecord& each : show.scenes) {
        // Reverses the actors of every scene of the pattern. The scenes themselves keep their
        // order, because the commands for the next scene depend on it.
        if (isReversed) std::ranges::reverse(each.actors);
        each.programs[fixture::Key(platform::key::F12)] = {fixture::EndPresentation()};
    }
    show.variables = {{u"Way", u""}};
    show.scripts = pattern.scripts;
    // The scale must be set before the play starts, so that the events of the steps are converted
    // with it.
    view->SetScale({pattern.zoom, pattern.zoom, 1});
    Playing::Play(show);
    EXPECT_EQ(Value(u"Way"), pattern.way);
}

/// Plays a scene that changes the music, the mouse pointer or the on-screen keyboard.
struct Surroundings : Input {
    const fixture::SoundList sounds;
    const TemporaryFolder folder;
    // Needs `folder`, which is therefore declared before it. The file is ready before the scenes
    // refer to it.
    const WString music = Write("music.wav", fixture::Wave(1));
    const GuiPtr<OnScreenKBObject> keyboard = NewObject<OnScreenKBObject>(screen);
    PlayMode mode;

    // Lets a test change the mode while a show is running, because the override returns the
    // current value of the member.
    PlayMode Mode() const override { return mode; }
    WString Write(const char* name, const std::vector<uint8_t>& bytes) const {
        WString file = folder.Path() + u"\\" + name;
        std::ofstream(NativePath(file), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        return file;
    }
    // The tests read the state from the letters of the playing sounds: L for this sound as a loop,
    // l for a paused loop, and S for the sound played once.
    fixture::Command Sound(bool loop) const { return fixture::Sound(0, music.Utf16Text(), 1, loop); }
    /// Checks the audible sounds, the mouse pointer and the on-screen keyboard when the scene fires
    /// `trigger`.
    void ExpectAt(int64_t trigger, const char* heard, int pointer, bool keys) {
        // The check runs later, during the play, so it copies the arguments, which no longer exist
        // then.
        checks[trigger] = [=, this] {
            EXPECT_EQ(sounds.Playing(), heard) << trigger;
            // The mouse pointer is brought up to date by drawing, so this must happen before it is
            // compared.
            vscreen.Draw();
            EXPECT_EQ(CurrentMousePointer(), pointer) << trigger;
            EXPECT_EQ(keyboard->IsVisible(), keys) << trigger;
        };
    }
};

TEST_F(Surroundings, ARestartedScenePlaysItsMusicOnlyOnce) {
    // The scene starts its loop and counts its births before the condition decides about another
    // restart. Trigger 1 then finds one loop, although the command has run in several births.
    scene.programs[fixture::Birth] = {
        Sound(true), AddOne(u"births"),
        fixture::Scene(3).When({Condition::If, Condition::Expression, u"births", 3, u"4"}),
        fixture::Trigger(1)};
    ExpectAt(1, "L", 1, false);
    show.variables = {{u"births", u"0"}};
    PlayScene();
    EXPECT_EQ(sounds.Playing(), "");
}

TEST_F(Surroundings, PauseWithTheScene) {
    rules.spaceBarPauses = true;
    scene.programs[fixture::Birth] = {Sound(true)};
    scene.programs[fixture::Key('x')] = {fixture::Trigger(1)};
    scene.programs[fixture::Key('y')] = {fixture::Trigger(2)};
    ExpectAt(1, "l", 1, false);
    ExpectAt(2, "L", 1, false);
    double at = 0.5;
    // The keys arrive at 0.7, 0.9, 1.1 and 1.3 s. The first blank pauses the show, x checks the
    // paused music, the second blank continues, and y checks that the music plays again.
    for (const char16_t key : u" x y"s)
        desktop.ScriptAt(began + std::chrono::milliseconds(int(1000 * (at += 0.2))), Event::Text(key));
    PlayScene();
}

TEST_F(Surroundings, AreReplacedWhileAnInnerPresentationPlays) {
    fixture::Presentation inner;
    using fixture::ChangeMouse, fixture::ShowKeyboard, fixture::Trigger;
    inner.scenes = {{.name = u"Inner", .endRule = 1}};
    // Trigger 1 sees what the inner presentation starts with: the outer music is paused, and the
    // mouse pointer and the keyboard are in their initial state. Trigger 2 sees its own music,
    // pointer and keyboard.
    inner.scenes[0].programs[fixture::Birth] = {Trigger(1),     Sound(true), ChangeMouse(3),
                                                ShowKeyboard(), Trigger(2),  fixture::EndPresentation()};
    const WString file = Write("inner.vzn", inner.Write());
    scene.programs[fixture::Birth] = {Sound(true), ChangeMouse(0),
                                      fixture::PlayPresentation(file.Utf16Text())};
    scene.programs[fixture::Key('x')] = {Trigger(3)};
    ExpectAt(1, "l", 1, false);
    ExpectAt(2, "Ll", 3, true);
    // After the inner presentation, the outer one must have its own music and pointer 0 back, and
    // the keyboard must be gone.
    ExpectAt(3, "L", 0, false);
    desktop.ScriptAt(began + 2s, Event::Text(u'x'));
    PlayScene();
    // The end of the outer show also restores the pointer that was there before it, so nothing is
    // left for the next presentation.
    EXPECT_EQ(CurrentMousePointer(), 1);
    EXPECT_FALSE(keyboard->IsVisible());
}

/// Executes every kind of command while the author moves the time line of the editor. New commands are tested
/// automatically, because the test uses the table of all kinds.
TEST_F(Surroundings, DoNotChangeWhileTheTimeLineIsMoved) {
    // The file does not exist at first, so its existence after a command shows that the command
    // has written it.
    const WString data = folder.Path() + u"\\data.txt";
    scene.actors = {fixture::Text(u"Title", u"Hello")};
    scene.programs[fixture::Birth] = {fixture::Trigger(1)};
    checks[1] = [&] {
        // Applies only to this check. The mode returns to its old value at the end of the scope,
        // so the rest of the show plays normally.
        const ScopedValue scrubbing(mode.scrubbing, true);
        for (const CommandKind& kind : CommandKinds()) {
            Command command(kind);
            // Fills the fields with an existing actor, a readable sound and a document that can be
            // written. With empty fields, a command might do nothing for lack of a target, and the
            // test would prove little.
            for (const CommandFieldInfo& field : kind.fields) {
                if (field.names == Names::Actor) command.Set(field.field, u"Title");
                if (field.names == Names::File) command.Set(field.field, music);
                if (field.names == Names::Document) command.Set(field.field, data);
            }
            effects->Start(command);
            effects->Execute(command);
            vscreen.Draw();
            const bool isTyping = PlayState::Current().textEdit.actor != nullptr;
            // Stops at the first command that changes something outside of the canvas, since its
            // effects would make the following commands fail too. The message gives the name of
            // the command.
            ASSERT_TRUE(sounds.Playing().empty() && CurrentMousePointer() == 1 && !keyboard->IsVisible() &&
                        !isTyping && !screen->IsMinimised() && !FileExists(data))
                << kind.menuName.text << " needs ReachingOut";
        }
    };
    PlayScene();
}

/// Presentations may return to their menu if the mouse has not moved for a long time. Typing on the on-screen
/// keyboard must count as moving the mouse.
TEST_F(Surroundings, TypingOnTheScreenCountsAsMovingTheMouse) {
    scene.programs[fixture::Birth] = {fixture::ShowKeyboard(), fixture::Trigger(1)};
    scene.programs[fixture::Mouse(0)] = {AddOne(u"presses")};
    scene.programs[fixture::Mouse(event::MouseMove)] = {AddOne(u"moves")};
    checks[1] = [this] {
        // The position is read when the keyboard is visible, and 5 is added to hit the inside of
        // the first key.
        const platform::Point key{static_cast<int>(keyboard->GetX()) + keyboard::Keys[0].x + 5,
                                  static_cast<int>(keyboard->GetY()) + keyboard::Keys[0].y + 5};
        for (const auto touch : {1000ms, 2000ms}) {
            Do(touch, EventKind::PointerDown, key);
            Do(touch + 100ms, EventKind::PointerUp, key);
        }
    };
    PlayScene();
    // One touch counts as one movement, so two touches give 2. The scene must not hear the presses
    // themselves, because they belong to the keyboard.
    EXPECT_EQ(Number(u"moves"), 2);
    EXPECT_EQ(Number(u"presses"), 0);
}

TEST_F(Surroundings, OnlyAnUnreadableSoundIsAnError) {
    fixture::Program& program = scene.programs[fixture::Birth];
    // These two commands name a file that does not exist, but they do not have to open it. So they
    // must not report an error.
    for (const int stopOrVolume : {1, 2}) program.push_back(fixture::Sound(stopOrVolume, u"none.wav"));
    program.insert(program.end(), 40, Sound(false));
    program.push_back(fixture::Trigger(1));
    program.push_back(fixture::Sound(0, u"none.wav"));
    program.push_back(fixture::Trigger(2));
    checks[1] = [this] {
        // At most 32 sounds play at the same time. The other 8 of the 40 are left out silently,
        // which is no error either.
        EXPECT_EQ(sounds.Playing(), std::string(32, 'S'));
        EXPECT_EQ(PlayState::Current().pendingScriptError, u"");
    };
    // Playing the missing file is the one case that must be reported, with the name of the file in
    // the message.
    checks[2] = [] {
        EXPECT_EQ(PlayState::Current().pendingScriptError, u"Can not open the sound file\n'none.wav'");
    };
    PlayScene();
}

/// The first scene plays a voice. The viewer turns the page with an action that may also play a sound. The
/// next scene tests what he hears there.
TEST_F(Surroundings, TheVoiceOfAPageEndsWhenTheViewerTurnsIt) {
    for (const bool hasSound : {false, true}) {
        for (const char16_t* way : {u"key", u"mouse", u"text"}) {
            SCOPED_TRACE(WString(way));
            const platform::Clock::Duration start = clock.Now() - began;
            fixture::Program turn{fixture::Scene(0)};
            // The sound of the action comes before the change of the scene. The next page must
            // then play one S: the new sound, and not the voice as well.
            if (hasSound) turn.insert(turn.begin(), Sound(false));
            fixture::Actor field = At(Here, fixture::Text(u"Field", u""));
            field.programs[fixture::TextChanged] = turn;
            fixture::Programs programs{{fixture::Birth, {Sound(false)}}};
            // The same commands are bound to the key, to the press of the mouse and, above, to the
            // change of the text, so the three ways differ only in what the viewer does.
            programs[fixture::Key('n')] = programs[fixture::Mouse(0)] = turn;
            // Opens the field only for this way, because an open field would take the key n as a
            // letter.
            if (way == u"text"s) programs[fixture::Birth].push_back(fixture::EditText(u"Field", u""));
            show = {.width = 640, .height = 480};
            show.scenes = {{.name = u"A", .actors = {field}, .programs = programs, .endRule = 1},
                           {.name = u"B",
                            .programs = {{fixture::Birth, {fixture::Trigger(1), fixture::EndPresentation()}}},
                            .endRule = 1}};
            if (way == u"mouse"s)
                Do(start + 500ms, EventKind::PointerDown, Beside);
            else
                desktop.ScriptAt(began + start + 500ms, Event::Text(way == u"key"s ? u'n' : u'\r'));
            ExpectAt(1, hasSound ? "S" : "", 1, false);
            Playing::Play(show);
            // The show ends while the mouse button is still down. The release keeps the next round
            // from starting with a pressed button.
            Do(clock.Now() - began, EventKind::PointerUp, Beside);
        }
    }
}

// Here the scene changes by itself and not by an action of the viewer. The short sound goes on in
// the next scene, while the loop ends with its own scene, and the end of the show stops the rest.
TEST_F(Surroundings, ShortSoundsContinueInTheNextScene) {
    scene.programs[fixture::Birth] = {Sound(true), Sound(false), fixture::Scene(0)};
    show.scenes = {scene};
    scene.name = u"Next";
    scene.programs[fixture::Birth] = {fixture::Trigger(1)};
    ExpectAt(1, "S", 1, false);
    PlayScene();
    EXPECT_EQ(sounds.Playing(), "");
}

} // namespace
