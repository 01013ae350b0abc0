/*
 * Tests how text fields, buttons and scene changes work together when a viewer answers questions.
 * A test builds a presentation in memory, schedules keys and clicks as times after `began` on the
 * simulated clock, and then plays it. Playing returns only when the presentation has ended, so
 * input is scheduled beforehand or from inside a check. Trigger commands in the scenes call the
 * functions in `checks` to look at the running state, and the variables are compared afterwards.
 * Tests that play several presentations in a loop share one clock, so each round adds its own
 * start time to its input.
 */
#include "engine/commands/run/tests/Input.h"

#include "engine/actors/TextActor.h"
#include "engine/host/files/TemporaryFolder.h"

#include <fstream>

using namespace ambrel;
using namespace std::literals;

namespace {

namespace key = platform::key;

/// Plays questions that follow one another at the same place on the canvas.
struct Quiz : Input {
    // Returns the simulated time since `began`, which is the scale that Type() and Click() expect.
    // A loop reads it before each round, because the clock has already advanced by the length of
    // the earlier presentations. Checks use it to schedule further input while a presentation is
    // playing.
    std::chrono::milliseconds Now() const {
        return std::chrono::duration_cast<std::chrono::milliseconds>(clock.Now() - began);
    }
    // All letters get the same time, so a string arrives as one burst in the order of its
    // characters. Control characters such as \r, \b and \x1B are sent as text events too.
    void Type(std::chrono::milliseconds at, std::u16string_view letters) {
        for (const char16_t letter : letters) desktop.ScriptAt(began + at, Event::Text(letter));
    }
    // The button is released 50 ms after it was pressed. Commands for `Down` therefore run at the
    // given time and commands for `Up` 50 ms later, which matters when other input is scheduled
    // close to a click.
    void Click(std::chrono::milliseconds at, platform::Point place) {
        Do(at, EventKind::PointerDown, place);
        Do(at + 50ms, EventKind::PointerUp, place);
    }
    // Returns the text of the actor "Field" in the scene that is playing now. The cast is
    // unchecked, so this may be called only from a check or from `noted`, while a scene with a
    // text actor of this name is playing.
    static TextObject& Field() {
        return *static_cast<TextActor*>(FindPlayingActor(u"Field"))->GetTextObject();
    }
};

// --- Typing after an answer ---

struct PauseCase {
    const char* name;
    // Times after the start with the text that arrives then. The first entry answers the question
    // and its \r closes the field; the second arrives when no field is open.
    std::vector<std::pair<std::chrono::milliseconds, std::u16string>> typed;
    bool pauses;

    friend std::ostream& operator<<(std::ostream& out, const PauseCase& c) { return out << c.name; }
};

struct Pause : Quiz, testing::WithParamInterface<PauseCase> {};

// The same "u " pauses 2100 ms after the answer but not 300 ms after it, because so soon it can
// still belong to an answer that the viewer is typing ahead. In "ice " the letters before the
// space start no commands, so they count as a word and the space does not pause even after the
// long wait.
INSTANTIATE_TEST_SUITE_P(
    Every, Pause,
    testing::Values(
        PauseCase{"a space", {{100ms, u"ann\r"}, {2200ms, u" "}}, true},
        PauseCase{"a space after a letter that starts commands", {{100ms, u"ann\r"}, {2200ms, u"u "}}, true},
        PauseCase{"the next answer", {{100ms, u"ann\r"}, {400ms, u"u "}}, false},
        PauseCase{"a word without an open field", {{100ms, u"ann\r"}, {2200ms, u"ice "}}, false}));

TEST_P(Pause, FollowsASpaceUnlessTheViewerTypesText) {
    rules.spaceBarPauses = true;
    scene.actors = {fixture::Text(u"Field", u"")};
    scene.programs = {{fixture::Birth, {fixture::EditText(u"Field", u"Name")}},
                      {fixture::Key('u'), {AddOne(u"used")}},
                      {fixture::Key('y'), {fixture::Trigger(1)}}};
    for (const auto& [at, letters] : GetParam().typed) Type(at, letters);
    // The command for "y" fires trigger 1, whose check reads the pause state 300 ms after the last
    // typed text. It also has to run while the presentation is paused, or the destructor of
    // Playing reports that the check was not reached.
    Type(2500ms, u"y");
    checks[1] = [] { EXPECT_EQ(PlaySession::Current()->IsPaused(), GetParam().pauses); };
    show.variables = {{u"Name", u""}, {u"used", u"0"}};
    PlayScene();
    // The letters that arrive after \r must not be added to the answer.
    EXPECT_EQ(Value(u"Name"), "ann");
    // Only the letter "u" has a command that counts. The expected count is 1 for the two cases
    // that contain it and 0 for the others, whether or not the space pauses.
    const bool hasUsed = std::ranges::any_of(
        GetParam().typed, [](const auto& typed) { return typed.second.find(u'u') != std::u16string::npos; });
    EXPECT_EQ(Number(u"used"), hasUsed) << "commands react to every letter";
}

// --- Numbers ---

TEST_F(Quiz, ATypedNumberIsComparedWithTheSolution) {
    // Opens the field as a numeric one by calling the actor directly. It is used as a check, so
    // that it runs during playback: the birth of the scene fires trigger 7, whose program fires
    // trigger 1, and that calls this function.
    const auto edit = [] {
        static_cast<TextActor*>(FindPlayingActor(u"Field"))
            ->Edit({.variableName = u"Answer", .multiline = false, .numeric = true});
    };
    // Each pair is a typed text and the content of the variable that it must equal. The spellings
    // differ on purpose: "20,250" must match "20.250", and "3,5" must match "3,50", which a
    // comparison of the texts would not find equal.
    for (const auto& [typed, solution] :
         {std::pair{u"20,250", u"20,250"}, {u"20,250", u"20.250"}, {u"3,5", u"3,50"}}) {
        const std::chrono::milliseconds start = Now();
        fixture::Actor field = fixture::Text(u"Field", u"");
        const fixture::Condition isRight{
            fixture::Condition::If, fixture::Condition::Expression, u"Answer", 0, u"Solution", true};
        // Only the count depends on the condition. The presentation ends after any answer, so a
        // comparison that fails leaves `right` at 0 instead of keeping the scene open.
        field.programs[fixture::TextChanged] = {AddOne(u"right").When(isRight), fixture::EndPresentation()};
        show = {.width = 640,
                .height = 480,
                .variables = {{u"Answer", u""}, {u"Solution", solution}, {u"right", u"0"}}};
        show.scenes = {{.name = u"Question",
                        .actors = {field},
                        .programs = {{fixture::Birth, {fixture::Trigger(7)}},
                                     {fixture::TriggerEvent(7), {fixture::Trigger(1)}}},
                        .endRule = 1}};
        // Has to be set in every round, because Execute() removes a check from the map before it
        // runs it.
        checks[1] = edit;
        Type(start + 300ms, std::u16string(typed) + u"\r");
        Playing::Play(show);
        EXPECT_EQ(Number(u"right"), 1) << WString(typed);
    }
}

// --- Held keys ---

TEST_F(Quiz, AKeyHeldBeforeTheFieldOpensTypesNothing) {
    // `press` is a copy, so the flag `repeated` that the inner loop sets does not reach the next
    // key. Enter is tested besides a letter because a repeated Enter could close the new field
    // with an unwanted answer, whereas a repeated "n" could be typed into it.
    for (Event press : {Event::Text(u'n'), Event::Text(key::Enter)}) {
        const platform::Clock::Duration now = clock.Now();
        // The first event is a real key press and opens the scene "Winner". The other 19 are
        // marked as repeated and continue until 500 + 19 * 33 = 1127 ms, so they arrive when the
        // field of the new scene is already open.
        for (int i = 0; i < 20; ++i, press.repeated = true) desktop.ScriptAt(now + 500ms + i * 33ms, press);
        // After the key is released, a new letter and a new Enter must work as usual. The answer
        // is then exactly "T", without any "n" before it and without an earlier, empty answer.
        desktop.ScriptAt(now + 2s, Event::Text(u'T'));
        desktop.ScriptAt(now + 2100ms, Event::Text(key::Enter));
        // Enter only finishes the answer. This key ends the presentation.
        desktop.ScriptAt(now + 3s, Event::Key(EventKind::KeyDown, key::F12));
        show = {.width = 640, .height = 480, .variables = {{u"Name", u""}}};
        const fixture::Program next{fixture::Scene(0)}, end{fixture::EndPresentation()};
        show.scenes = {{.name = u"Game",
                        .programs = {{fixture::Key('n'), next}, {fixture::Key(key::Enter), next}},
                        .endRule = 1},
                       {.name = u"Winner",
                        .actors = {fixture::Text(u"Field", u"Name")},
                        .programs = {{fixture::Birth, {fixture::EditText(u"Field", u"Name")}},
                                     {fixture::Key(key::F12), end}},
                        .endRule = 1}};
        Playing::Play(show);
        EXPECT_EQ(Value(u"Name"), "T") << int(press.character);
    }
}

// --- Double clicks ---

/// A double click whose first click opens another scene or presentation.
struct TwiceCase {
    // NextScene and OtherPresentation replace the first button with another one at the same place.
    // With SameScene the scene restarts, so both clicks hit the first button, and its own commands
    // are counted.
    enum class Way { NextScene, SameScene, OtherPresentation } way;
    int event; ///< mouse event for which the second actor has commands; -1: the scene has them
    // Time from the press of the first click to the press of the second. The scene changes when
    // the first click is released, 50 ms after its press.
    std::chrono::milliseconds gap;
    // With SameScene this includes the first click, which counts before it restarts the scene.
    int clicks; ///< number of clicks that must count after the change

    friend std::ostream& operator<<(std::ostream& out, const TwiceCase& c) {
        return out << "way " << int(c.way) << ", event " << c.event << ", " << c.gap.count() << " ms";
    }
};

struct Twice : Quiz, testing::WithParamInterface<TwiceCase> {};

constexpr auto Next = TwiceCase::Way::NextScene, Same = TwiceCase::Way::SameScene,
               Other = TwiceCase::Way::OtherPresentation;
// A second click after 200 ms still belongs to the double click and is dropped, while one after
// 400 ms counts. With SameScene the totals are therefore 1 and 2, and with the other ways 0 and 1.
// It must not matter whether the commands belong to the press, the release or the scene itself.
INSTANTIATE_TEST_SUITE_P(Every, Twice,
                         testing::Values(TwiceCase{Next, 0, 200ms, 0}, TwiceCase{Next, 3, 200ms, 0},
                                         TwiceCase{Next, 0, 400ms, 1}, TwiceCase{Next, 3, 400ms, 1},
                                         TwiceCase{Next, -1, 200ms, 0}, TwiceCase{Next, -1, 400ms, 1},
                                         TwiceCase{Other, -1, 200ms, 0}, TwiceCase{Same, 3, 200ms, 1},
                                         TwiceCase{Same, 3, 400ms, 2}, TwiceCase{Other, 3, 200ms, 0},
                                         TwiceCase{Other, 3, 400ms, 1}));

TEST_P(Twice, ClickedAnswersOnlyOneQuestion) {
    const TwiceCase& c = GetParam();
    const TemporaryFolder folder;
    const WString file = folder.Path() + u"\\inner.vzn";
    fixture::Actor first = At(Here, fixture::Button(u"First", u"1"));
    fixture::Actor second = At(Here, fixture::Button(u"Second", u"2"));
    const fixture::Program count{AddOne(u"clicks")};
    first.programs[fixture::Mouse(3)] = {c.way == Other ? fixture::PlayPresentation(file.Utf16Text())
                                                        : fixture::Scene(0)};
    // Here the first button counts and then restarts its own scene, so the commands of the second
    // button are not reached. The line below gives the counting commands to the scene for a
    // negative event, and otherwise to the second button.
    if (c.way == Same) first.programs[fixture::Mouse(3)] = {AddOne(u"clicks"), fixture::Scene(3)};
    (c.event < 0 ? scene.programs[fixture::Mouse(3)] : second.programs[fixture::Mouse(c.event)]) = count;
    // The list copies the actor, so its programs must be complete before this line.
    scene.actors = {second};
    if (c.way == Other) {
        fixture::Presentation inner{
            .width = 640, .height = 480, .scenes = {scene}, .variables = {{u"clicks", u"0"}}};
        // The trigger comes before the end, because its check reads the variables of the inner
        // presentation while that is still the current one. The inner presentation counts in its
        // own `clicks`, and Number() would read the variable of the outer one.
        inner.scenes[0].programs[fixture::Key(key::F12)] = {fixture::Trigger(1), fixture::EndPresentation()};
        inner.Save(NativePath(file));
        desktop.ScriptAt(began + 4s, Event::Key(EventKind::KeyDown, key::F12)); // ends the outer presentation
        checks[1] = [] {
            const Variable* clicks = PlayState::Current().variables.FindVariableByName(u"clicks");
            EXPECT_EQ(clicks->GetValue().ToDouble(), GetParam().clicks);
        };
    }
    const fixture::Programs end{{fixture::Key(key::F12), {fixture::EndPresentation()}}};
    show.scenes = {{.name = u"Before", .actors = {first}, .programs = end, .endRule = 1}};
    show.variables = {{u"clicks", u"0"}};
    // Both clicks go to the same point, where the first button is replaced by the second one
    // between them.
    Click(1000ms, Here);
    Click(1000ms + c.gap, Here);
    PlayScene();
    if (c.way != Other) {
        EXPECT_EQ(Number(u"clicks"), c.clicks);
    }
}

// --- Proposed, cancelled and long answers ---

/// A click while a text field is open. The field shows a proposal. When the viewer answers, the answer is
/// saved and `afterwards` is executed.
struct ClickCase {
    const char* name;
    std::u16string typed; ///< text that the viewer types before the click
    /// Mouse event for which the clicked button has commands.
    int event;
    fixture::Program commands;
    const char* scenes;    ///< initials of the scenes Start, Question and End in the order in which they play
    const char* saved;     ///< all saved answers
    // Sent one second after the start, 400 ms after the button was released. It reaches the field
    // only if the click has left it open.
    std::u16string then{}; ///< text that the viewer types after the click
    platform::Point place = Input::Beside;
    platform::PointerButton button = platform::PointerButton::Left;
    const char16_t* proposal = u"Your name";
    // Runs as part of the program for the changed text, after the answer was added to `Saved`. It
    // competes with the commands of the button when the click itself causes the answer.
    fixture::Command afterwards = fixture::Scene(0);

    friend std::ostream& operator<<(std::ostream& out, const ClickCase& c) { return out << c.name; }
};

struct ClickOutsideField : Quiz, testing::WithParamInterface<ClickCase> {};

constexpr platform::Point Background{500, 400};
// Numbers of the mouse events for pressing and releasing a button, as fixture::Mouse() takes them.
constexpr int Down = 0, Up = 3;
// The number selects the way to the other scene, and the name is given only for a jump to a
// particular scene.
const fixture::Command ToNext = fixture::Scene(0), ToPrevious = fixture::Scene(1),
                       ToStart = fixture::Scene(2, u"Start"), Restart = fixture::Scene(3),
                       Return = fixture::Scene(5), ToEnd = fixture::EndPresentation();
const fixture::Condition IsWrong{fixture::Condition::If, fixture::Condition::Expression, u"Name",
                                 Expression::NotEqual, u"paris"};
/// Restarts the question after a wrong answer.
const fixture::Command AskAgain = Restart.When(IsWrong);
/// Fires a trigger that restarts the question.
const fixture::Command FireRestart = fixture::Trigger(8);

/// Returns a case in which the scene restarts for the next entry when the viewer has typed "tim".
ClickCase InGuestBook(const char* name, const fixture::Program& commands, const char* scenes,
                      const fixture::Command& afterwards = Restart) {
    // The typed "tim" becomes the answer through the click, so two scene changes are requested at
    // once: one by the button and one by `afterwards`. `scenes` tells which of them wins. "SQE"
    // means that the button did, and "SQQ" that the question was restarted.
    return {.name = name,
            .typed = u"tim",
            .event = Up,
            .commands = commands,
            .scenes = scenes,
            .saved = "tim",
            .afterwards = afterwards};
}

// A typed text is saved whatever the button does. An untouched proposal is saved only if the click
// goes to the next scene or restarts the question: "next" saves "Your name", but "back", "home",
// "end" and a hint save nothing. In the guest book, a direct scene change of the button beats the
// restart after the answer, but a button that waits first loses to it. A conditional restart wins
// because "tim" is not "paris".
INSTANTIATE_TEST_SUITE_P(
    Every, ClickOutsideField,
    testing::Values(
        ClickCase{"the background", u"", Up, {ToNext}, "SQE", "Tim", u"Tim\r", Background},
        ClickCase{"the background, right",
                  u"",
                  Up,
                  {ToNext},
                  "SQE",
                  "Tim",
                  u"Tim\r",
                  Background,
                  platform::PointerButton::Right},
        ClickCase{"the background after typing", u"ti", Up, {ToNext}, "SQE", "ti", u"", Background},
        ClickCase{"the background after deleting the proposal",
                  u"\b",
                  Up,
                  {ToNext},
                  "SQE",
                  "Tim",
                  u"Tim\r",
                  Background},
        ClickCase{"a hint on a page of its own", u"", Up, {fixture::Scene(4, u"End")}, "SQE", ""},
        ClickCase{"a hint", u"", Up, {fixture::Hide(u"Clock")}, "SQE", "Tim", u"Tim\r"},
        ClickCase{"a hint, then Enter", u"", Down, {fixture::Hide(u"Clock")}, "SQE", "Your name", u"\r"},
        ClickCase{"next", u"", Down, {ToNext}, "SQE", "Your name"},
        ClickCase{"next after a wait", u"", Up, {fixture::Wait(u"Clock", 0.5), ToNext}, "SQE", "Your name"},
        ClickCase{"next without a proposal",
                  u"",
                  Up,
                  {ToNext},
                  "SQE",
                  "",
                  u"",
                  Input::Beside,
                  platform::PointerButton::Left,
                  u"|CFFFFFF"},
        ClickCase{"restart", u"", Up, {Restart}, "SQQ", "Your name"},
        ClickCase{"home on the first page", u"", Up, {fixture::Scene(2, u"Question")}, "SQQ", ""},
        ClickCase{"back", u"", Up, {ToPrevious}, "SQSQ", ""},
        ClickCase{"home", u"", Down, {ToStart}, "SQSQ", ""}, ClickCase{"end", u"", Up, {ToEnd}, "SQ", ""},
        ClickCase{"back after typing", u"ti", Up, {ToPrevious}, "SQSQ", "ti"},
        ClickCase{"home after typing", u"ti", Up, {ToStart}, "SQSQ", "ti"},
        ClickCase{"home after typing, at once", u"ti", Down, {ToStart}, "SQSQ", "ti"},
        ClickCase{"end after typing", u"ti", Up, {ToEnd}, "SQ", "ti"}, InGuestBook("next", {ToNext}, "SQE"),
        InGuestBook("end", {ToEnd}, "SQ"), InGuestBook("jump", {fixture::Scene(2, u"End")}, "SQE"),
        InGuestBook("divert", {fixture::Scene(4, u"End")}, "SQE"),
        InGuestBook("next after a wait", {fixture::Wait(u"Clock", 0.1), ToNext}, "SQQ"),
        InGuestBook("a button that checks the answer", {AskAgain, ToNext}, "SQQ"),
        InGuestBook("OK after a wrong answer", {ToNext}, "SQQ", AskAgain),
        InGuestBook("OK after a wrong answer with a trigger", {ToNext}, "SQQ", FireRestart.When(IsWrong)),
        InGuestBook("next after a trigger", {ToNext}, "SQE", FireRestart)));

TEST_P(ClickOutsideField, AnswersOnlyWithATypedTextOrWhenItLeadsForward) {
    const ClickCase& c = GetParam();
    // Action 1 adds the text to the end of the variable, so `Scenes` grows by one initial at each
    // visit: Start, Question and End give "SQE".
    const auto append = [](const fixture::Str& variable, const fixture::Str& text) {
        return fixture::Variable(1, variable, text);
    };
    fixture::Actor field = At(Here, fixture::Text(u"Field", c.proposal));
    // The fourth argument names the variable whose content is added. Because `Saved` is extended
    // and not replaced, an answer that is processed twice would show up as a doubled text.
    field.programs[fixture::TextChanged] = {fixture::Variable(1, u"Saved", u"", u"Name"), c.afterwards};
    fixture::Actor button = At(Beside, fixture::Button(u"Button", u""));
    button.programs[static_cast<uint32_t>(c.event)] = c.commands;
    show = {.width = 640, .height = 480, .variables = {{u"Name", u""}, {u"Saved", u""}, {u"Scenes", u""}}};
    // Trigger 7 starts a wait of two seconds, after which the question ends the presentation. That
    // finishes the cases that stay in a question, such as "SQQ" and "SQSQ". Trigger 8 reaches the
    // restart through a second trigger, so the restart is not a direct command of the answer.
    show.scenes = {
        {.name = u"Start", .programs = {{fixture::Birth, {append(u"Scenes", u"S")}}}, .endRule = 0},
        {.name = u"Question",
         .actors = {field, button, fixture::Text(u"Clock", u"")},
         .programs = {{fixture::Birth,
                       {append(u"Scenes", u"Q"), fixture::EditText(u"Field", u"Name"), fixture::Trigger(7)}},
                      {fixture::TriggerEvent(7), {fixture::Wait(u"Field", 2), ToEnd}},
                      {fixture::TriggerEvent(8), {fixture::Trigger(9)}},
                      {fixture::TriggerEvent(9), {Restart}}},
         .endRule = 1},
        {.name = u"End", .programs = {{fixture::Birth, {append(u"Scenes", u"E"), ToEnd}}}}};
    // All input is sent within the first second, before the wait of the first question can end the
    // presentation.
    Type(300ms, c.typed);
    desktop.ScriptAt(began + 500ms, Event::Pointer(EventKind::PointerDown, c.place, c.button));
    desktop.ScriptAt(began + 600ms, Event::Pointer(EventKind::PointerUp, c.place, c.button));
    Type(1s, c.then);
    Playing::Play(show);
    EXPECT_EQ(Value(u"Scenes"), c.scenes);
    EXPECT_EQ(Value(u"Saved"), c.saved);
}

TEST_F(Quiz, EscapeRestoresTheTextBeforeItEndsThePresentation) {
    for (const bool ends : {true, false}) {
        const std::chrono::milliseconds start = Now();
        // Escape is sent as a character and as the release of the key. Both have the same time, so
        // each call stands for one use of the key.
        const auto escape = [&](std::chrono::milliseconds at) {
            Type(start + at, u"\x1B");
            desktop.ScriptAt(began + start + at, Event::Key(EventKind::KeyUp, key::Escape));
        };
        // The first Escape removes "Bo" and the second one "Cy", each time bringing back "Ann".
        // The third finds nothing to restore. With `escapeStops` it ends the presentation with
        // "Ann" as the answer; without it the field stays open and accepts "Di".
        Type(start + 100ms, u"Bo");
        escape(200ms);
        Type(start + 300ms, u"Cy"); // replaces the restored text
        escape(400ms);
        escape(500ms);
        if (!ends) Type(start + 600ms, u"Di\r");
        rules.escapeStops = ends;
        show = {.width = 640, .height = 480, .variables = {{u"Name", u""}}};
        scene.actors = {fixture::Text(u"Field", u"Ann"), fixture::Text(u"Clock", u"")};
        // The waits place the checks between the inputs: trigger 1 comes at 250 ms, after the
        // first Escape at 200 ms, and trigger 2 at 350 ms, after "Cy" at 300 ms. The last wait
        // ends at 850 ms, which leaves time for "Di" at 600 ms.
        scene.programs = {{fixture::Birth, {fixture::EditText(u"Field", u"Name"), fixture::Trigger(7)}},
                          {fixture::TriggerEvent(7),
                           {fixture::Wait(u"Clock", 0.25), fixture::Trigger(1), fixture::Wait(u"Clock", 0.1),
                            fixture::Trigger(2), fixture::Wait(u"Clock", 0.5), fixture::EndPresentation()}}};
        checks[1] = [] { EXPECT_EQ(Field().GetText(), "Ann"); };
        checks[2] = [] { EXPECT_EQ(Field().GetText(), "Cy"); };
        show.scenes = {scene};
        Playing::Play(show);
        EXPECT_EQ(Value(u"Name"), ends ? "Ann" : "Di");
    }
}

/// The viewer fills in a form, opens another scene and returns to correct an answer. With any other way back,
/// the form is empty for the next viewer.
TEST_F(Quiz, AnswersStayWhereTheyWereTypedWhenTheViewerGoesBack) {
    // Hides the function Quiz::Field() in this test, where two text actors are looked up by their
    // names.
    struct Field {
        const char16_t* name;
        std::u16string answer;
        platform::Point place;
    };
    // The name is longer than the space up to the edge of the canvas.
    const Field fields[] = {{u"Name", u"Mary Ann Montgomery of Manchester, New Hampshire", Here},
                            {u"Town", u"Rome", {450, 200}}};
    const auto text = [](const Field& field) {
        return static_cast<TextActor*>(FindPlayingActor(field.name));
    };
    for (const fixture::Command& way : {ToPrevious, Return, ToStart, Restart}) {
        // Return leads back from a page that was opened with Scene(4), so the way forward has to
        // differ for it. Restart needs no second page, and the first button executes it directly.
        const bool isReturn = way.subKind == Return.subKind, isRestart = way.subKind == Restart.subKind;
        const bool isBack = way.subKind == ToPrevious.subKind || isReturn;
        SCOPED_TRACE(way.subKind);
        const std::chrono::milliseconds start = Now();
        // `back` is copied before `next` gets its commands. Both buttons lie at the same place, so
        // two clicks at the same point go forward and then back.
        fixture::Actor next = At(Beside, fixture::Button(u"Next", u"")), back = next;
        next.programs[fixture::Mouse(Up)] = {fixture::Trigger(1), isRestart  ? way
                                                                  : isReturn ? fixture::Scene(4, u"Page")
                                                                             : ToNext};
        back.programs[fixture::Mouse(Up)] = {way};
        show = {
            .width = 640, .height = 480, .variables = {{u"Name", u""}, {u"Town", u""}, {u"answers", u"0"}}};
        // Trigger 2 fires at each birth of the first scene, after the field "Name" has been
        // opened. Its check can thus compare the form as the viewer finds it on his return.
        show.scenes = {
            {.name = u"Start",
             .actors = {next},
             .programs = {{fixture::Birth, {fixture::EditText(u"Name", u"Name"), fixture::Trigger(2)}},
                          {fixture::Key(key::F12), {ToEnd}}},
             .endRule = 1},
            {.name = u"Page", .actors = {back}, .endRule = 1}};
        for (const Field& field : fields) {
            fixture::Actor actor = At(field.place, fixture::Text(field.name, u"Write here"));
            actor.programs = {{fixture::Mouse(Down), {fixture::EditText(field.name, field.name)}},
                              {fixture::TextChanged, {AddOne(u"answers")}}};
            show.scenes[0].actors.push_back(actor);
        }
        std::vector<Rect> places;
        std::vector<double> widths; ///< of the texts, before they are scaled to their places
        // Runs when the viewer leaves the form, with both answers in place, and records their
        // layout. Only then does it install the real check for trigger 2, so that this runs at the
        // second visit. Execute() works on a copy of the running function, so changing the map
        // here does not disturb it.
        checks[1] = [&] {
            for (const Field& field : fields) {
                places.push_back(text(field)->FirstObject()->GetPlacement());
                widths.push_back(text(field)->GetTextObject()->GetWidth());
            }
            checks[2] = [&] {
                for (size_t i = 0; i < std::size(fields); ++i) {
                    const Rect& place = text(fields[i])->FirstObject()->GetPlacement();
                    EXPECT_EQ(text(fields[i])->GetTextObject()->GetText(),
                              isBack ? WString(fields[i].answer) : WString(u"Write here"));
                    // Compared in both directions: the placement must be the same after going
                    // back, and must differ when the form is empty again. The width of the text is
                    // treated likewise, with a tolerance of 1.
                    EXPECT_EQ(place == places[i], isBack);
                    const double change = text(fields[i])->GetTextObject()->GetWidth() - widths[i];
                    EXPECT_EQ(std::abs(change) <= 1, isBack);
                }
                // Corrects the second answer, starting from the time of the return. The click goes
                // 2 pixels inside the left edge that was measured for "Rome", so that it hits the
                // text itself.
                Click(Now() + 500ms, {int(places[1].x) + 2, fields[1].place.y});
                Type(Now() + 800ms, u"Ulm\r");
            };
        };
        // Takes the trigger of the first visit, when there is nothing to compare yet.
        checks[2] = [] {};
        Type(start + 200ms, fields[0].answer);
        Click(start + 400ms, fields[1].place);
        Type(start + 600ms, fields[1].answer);
        Click(start + 1s, Beside);
        // After a restart the first scene is already open again, and a second click would restart
        // it once more.
        if (!isRestart) Click(start + 1500ms, Beside);
        desktop.ScriptAt(began + start + 3s, Event::Key(EventKind::KeyDown, key::F12));
        Playing::Play(show);
        // In an empty form the variable holds the proposal of the reopened field, although the
        // viewer has not answered there.
        EXPECT_EQ(Value(u"Name"), isBack ? WString(fields[0].answer) : WString(u"Write here"));
        EXPECT_EQ(Value(u"Town"), "Ulm");
        // The three answers are the name, "Rome" and "Ulm". Neither the return to the form nor the
        // untouched proposal may run the commands for a changed text again.
        EXPECT_EQ(Number(u"answers"), 3);
    }
}

/// The viewer answers, and then goes forward and back several times without changing the answer. An action
/// changes the variable when it receives the answer, and must not run again.
TEST_F(Quiz, AnAnswerStaysUntilTheVariableChangesInAnotherScene) {
    struct Case {
        fixture::Program inOtherScene;
        std::vector<WString> shown; ///< text of the field at each visit
        const char16_t* value;
        int answers;
        fixture::Program atDeath{};
    };
    // Action 0 replaces the content of a variable and action 1 adds to it.
    const fixture::Command clear = fixture::Variable(0, u"Name", u"");
    const fixture::Command ask = fixture::Variable(1, u"Name", u"?");
    const std::vector<WString> kept{u"Your name", u"Leonardo", u"Leonardo"};
    // In the first case "!" is added once, although the question is left three times. In the
    // second, the scene also adds "?" whenever it ends, and still only one may remain. In the
    // third, the other scene clears the variable before each return, so the old answer is gone and
    // the untouched proposal is answered at the second and third visit. That makes three answers.
    for (const Case& c : {Case{{}, kept, u"Leonardo!", 1}, Case{{}, kept, u"Leonardo!?", 1, {ask}},
                          Case{{clear}, {u"Your name", u"Your name", u"Your name"}, u"Your name!", 3}}) {
        SCOPED_TRACE(c.answers);
        const std::chrono::milliseconds start = Now();
        fixture::Actor field = At(Here, fixture::Text(u"Field", u"Your name"));
        field.programs[fixture::TextChanged] = {fixture::Variable(1, u"Name", u"!"), AddOne(u"answers")};
        fixture::Actor next = At(Beside, fixture::Button(u"Next", u"")), back = next;
        next.programs[fixture::Mouse(Up)] = {ToNext};
        back.programs[fixture::Mouse(Up)] = c.inOtherScene;
        // The commands of the case run before the scene changes, so the variable is already
        // different when the question opens again.
        back.programs[fixture::Mouse(Up)].push_back(ToPrevious);
        show = {.width = 640, .height = 480, .variables = {{u"Name", u""}, {u"answers", u"0"}}};
        // Trigger 1 fires before the field is opened for editing, so `noted` records the text with
        // which the field appears at each visit.
        show.scenes = {
            {.name = u"Question",
             .actors = {field, next},
             .programs = {{fixture::Birth, {fixture::Trigger(1), fixture::EditText(u"Field", u"Name")}},
                          {fixture::Death, c.atDeath}},
             .endRule = 1},
            {.name = u"Page",
             .actors = {back},
             .programs = {{fixture::Key(key::F12), {ToEnd}}},
             .endRule = 1}};
        std::vector<WString> shown;
        noted = [&](int64_t) { shown.push_back(Field().GetText()); };
        Type(start + 200ms, u"Leonardo");
        // The clicks go next, back, next, back, next. This gives three visits to the question and
        // ends on the other page, the only scene where F12 ends the presentation.
        for (int click = 1; click <= 5; ++click) Click(start + click * 500ms, Beside);
        desktop.ScriptAt(began + start + 3s, Event::Key(EventKind::KeyDown, key::F12));
        Playing::Play(show);
        EXPECT_EQ(shown, c.shown);
        EXPECT_EQ(Value(u"Name"), c.value);
        EXPECT_EQ(Number(u"answers"), c.answers);
    }
}

/// A menu, two questions that share a variable, as in copied scenes, and a last page. All of them have the
/// same buttons.
struct RouteCase {
    const char* name;
    /// What the viewer types and clicks: Next (>), Previous (<), Menu (^), Check (?), Solution (!), Load (~),
    /// a page with the result (=), or the open field (_). With `-`, the previous scene opens without a click.
    /// Further buttons show the solution in the field (#), and check the answer and ask again (+). A double
    /// click on the field is `"`.
    std::u16string route;
    /// All answers in brackets, and what the variable contains at each click on "Check".
    const char* log;
    const char16_t* proposal = u"Your answer";

    friend std::ostream& operator<<(std::ostream& out, const RouteCase& c) { return out << c.name; }
};

struct SharedVariable : Quiz, testing::WithParamInterface<RouteCase> {};

// In ">Paris><?>" the first question is answered, which logs "(Paris)". The second opens with its
// proposal, and the viewer goes back without answering it. "Check" then logs "Paris", so the
// second question has not left its proposal in the variable they share. The last click forward
// logs no second answer. In ">Rome^>>?" the viewer goes on to the second question in a new round,
// which makes "Your answer" a new answer.
INSTANTIATE_TEST_SUITE_P(
    Every, SharedVariable,
    testing::Values(RouteCase{"back from an open question", u">Paris><?>", "(Paris)Paris"},
                    RouteCase{"back without a click", u">Paris>-?>", "(Paris)Paris"},
                    RouteCase{"back from answered questions", u">Paris>Rome><<?>?", "(Paris)(Rome)ParisRome"},
                    RouteCase{"the same page again", u">Rome^>^?", "(Rome)Rome"},
                    RouteCase{"a click into the open field", u">Rome^>?_^?", "(Rome)Your answerRome"},
                    RouteCase{"a new round", u">Rome^>>?", "(Rome)(Your answer)Your answer"},
                    RouteCase{"a result of an untouched answer", u">=?", "Your answer"},
                    RouteCase{"a button that sets the variable", u">!^?", "Oslo"},
                    RouteCase{"a button that sets the answer", u">!>", "(Oslo)"},
                    RouteCase{"a value loaded on another page", u">Rome>~<?", "(Rome)Rome"},
                    RouteCase{"a proposed number", u">^?", "1.000", u"1"},
                    RouteCase{"a proposed number after an action has set 0", u">+^>^?", "2.000", u"1"},
                    RouteCase{"a proposed number after an answer", u">5>^?", "(5)5", u"1"},
                    RouteCase{"a button that asks again", u">++", "Your answerYour answer"},
                    RouteCase{"the same number twice", u">5+5+7+", "(5)5(5)5(7)7", u"1"},
                    RouteCase{"typing after a button that shows a text", u">#Rome>", "(Rome)"},
                    RouteCase{"the solution instead of an answer", u">Rome#>-\r", "(Rome)(Oslo)"},
                    RouteCase{"a double click on the proposal", u">\"Rome>", "(Rome)"},
                    RouteCase{"two slow clicks on the proposal", u">__Rome>", "(Rome)"},
                    RouteCase{"a double click on an answer", u">New York>-\"Jersey>",
                              "(New York)(New Jersey)"}));

TEST_P(SharedVariable, IsNotOverwrittenWhenTheViewerGoesBack) {
    struct Button {
        char16_t sign;
        platform::Point place;
        fixture::Program commands;
    };
    // With the default source the text itself is added. With the name of a variable, the content
    // of that variable is added instead.
    const auto append = [](const fixture::Str& text, const fixture::Str& source = u"(From TextBox)") {
        return fixture::Variable(1, u"Log", text, source);
    };
    const WString table = MakeTempFileName();
    // The stream is a temporary object, so the file is written and closed at the end of this
    // statement, before the presentation reads it.
    std::ofstream(NativePath(table)) << "\"Oslo\"\r\n";
    // The sign is both the name of the button and its letter in a route. `_` only gives a place to
    // click at and gets no actor, because the field lies there. `.` is added to each route to end
    // the presentation.
    const Button buttons[] = {
        {u'>', {100, 300}, {ToNext}},
        {u'<', {250, 300}, {ToPrevious}},
        {u'^', {400, 300}, {ToStart}},
        {u'?', {100, 400}, {append(u"", u"Answer")}},
        {u'!', {250, 400}, {fixture::Variable(0, u"Answer", u"Oslo")}},
        {u'=', {400, 400}, {fixture::Scene(4, u"End")}},
        {u'~', {550, 400}, {fixture::Variable(6, u"Answer", u"", u"(From TextBox)", table.Utf16Text())}},
        {u'#',
         {550, 200},
         {fixture::Variable(0, u"Answer", u"Oslo"), fixture::ChangeText(u"Field", u"Oslo")}},
        {u'+',
         {400, 200},
         {append(u"", u"Answer"), fixture::Variable(0, u"Answer", u"0"),
          fixture::EditText(u"Field", u"Answer")}},
        {u'.', {550, 300}, {ToEnd}},
        {u'_', Here, {}}};
    std::vector<fixture::Actor> actors;
    for (const Button& button : buttons) {
        if (button.commands.empty()) continue;
        actors.push_back(At(button.place, fixture::Button(fixture::Str(1, button.sign), u"")));
        actors.back().programs[fixture::Mouse(Up)] = button.commands;
    }
    show = {.width = 640, .height = 480, .variables = {{u"Answer", u""}, {u"Log", u""}}};
    // The order matters, because the questions are found below by their indexes 1 and 2, and the
    // buttons open the next and previous scene. Mouse event 6 lets the wheel open the previous
    // scene.
    for (const char16_t* name : {u"Start", u"Question 1", u"Question 2", u"End"})
        show.scenes.push_back(
            {.name = name, .actors = actors, .programs = {{fixture::Mouse(6), {ToPrevious}}}, .endRule = 1});
    fixture::Actor field = At(Here, fixture::Text(u"Field", GetParam().proposal));
    const fixture::Program edit{fixture::EditText(u"Field", u"Answer")};
    // The field opens by itself and also after a click on it. Each answer is logged in brackets,
    // which separates it from the values that "Check" logs without them.
    field.programs = {{fixture::Birth, edit},
                      {fixture::Mouse(Down), edit},
                      {fixture::TextChanged, {append(u"("), append(u"", u"Answer"), append(u")")}}};
    for (const int question : {1, 2}) show.scenes[question].actors.push_back(field);
    std::chrono::milliseconds at = 0ms;
    for (const char16_t sign : GetParam().route + u".") {
        at += 500ms;
        const auto button = std::ranges::find(buttons, sign, &Button::sign);
        // The second press comes as a DoubleClick event 100 ms after the first. Two `_` signs are
        // instead two separate clicks, 500 ms apart.
        if (sign == u'"') {
            Click(at, Here);
            Do(at + 100ms, EventKind::DoubleClick, Here);
            Do(at + 150ms, EventKind::PointerUp, Here);
        } else if (sign == u'-') {
            // Going back with the wheel involves no click outside the open field, so nothing but
            // the scene change itself can close the field.
            Event turn = Event::Pointer(EventKind::Wheel, Background);
            turn.wheel = -1;
            desktop.ScriptAt(began + at, turn);
        } else if (button != std::end(buttons)) {
            Click(at, button->place);
        } else {
            Type(at, {&sign, 1});
        }
    }
    Playing::Play(show);
    DeleteFileForced(table);
    EXPECT_EQ(Value(u"Log"), GetParam().log);
}

/// The viewer answers, goes forward and back, and finds the form as the author made it, because the scene or
/// a button has reset the variable.
TEST_F(Quiz, AFormShowsNoAnswerThatWasReset) {
    constexpr platform::Point clearPlace{450, 200};
    for (const bool isCleared : {false, true}) {
        SCOPED_TRACE(isCleared);
        const std::chrono::milliseconds start = Now();
        fixture::Actor field = At(Here, fixture::Text(u"Field", u"1"));
        field.programs[fixture::Mouse(Down)] = {fixture::EditText(u"Field", u"Amount")};
        fixture::Actor next = At(Beside, fixture::Button(u"Next", u"")), back = next;
        next.programs[fixture::Mouse(Up)] = {ToNext};
        back.programs[fixture::Mouse(Up)] = {ToPrevious};
        fixture::Actor clear = At(clearPlace, fixture::Button(u"Clear", u""));
        clear.programs[fixture::Mouse(Up)] = {fixture::Variable(0, u"Amount", u""),
                                              fixture::ChangeText(u"Field", u"1")};
        show = {.width = 640, .height = 480, .variables = {{u"Amount", u""}}};
        show.scenes = {{.name = u"Form",
                        .actors = {field, next, clear},
                        .programs = {{fixture::Key('a'), {fixture::Trigger(1)}},
                                     {fixture::Key('b'), {fixture::Trigger(2), ToEnd}}},
                        .endRule = 1},
                       {.name = u"Page", .actors = {back}, .endRule = 1}};
        // This program runs at every visit, so it overwrites the typed amount when the viewer
        // returns. In the other round the button "Clear" resets both the variable and the text
        // before the viewer leaves.
        if (!isCleared) show.scenes[0].programs[fixture::Birth] = {fixture::Variable(0, u"Amount", u"0")};
        const auto place = [] { return FindPlayingActor(u"Field")->FirstObject()->GetPlacement(); };
        Rect authored;
        // Measured before the field is opened for the first time, because typing "3000" changes
        // the space that the text takes.
        checks[1] = [&] { authored = place(); };
        checks[2] = [&] {
            EXPECT_EQ(Field().GetText(), "1");
            EXPECT_EQ(place(), authored);
        };
        Type(start + 200ms, u"a");
        Click(start + 400ms, Here);
        Type(start + 600ms, u"3000");
        // The click first turns the typed "3000" into the answer, and then the commands of the
        // button clear it.
        if (isCleared) Click(start + 700ms, clearPlace);
        for (const auto at : {1000ms, 1400ms}) Click(start + at, Beside);
        Type(start + 1800ms, u"b");
        Playing::Play(show);
        // The button leaves the variable empty, while the birth of the second visit sets it to
        // "0". The field shows "1" in both rounds.
        EXPECT_EQ(Value(u"Amount"), isCleared ? "" : "0");
    }
}

TEST_F(Quiz, EachQuestionInAFieldHasItsOwnProposal) {
    fixture::Actor field = At(Here, fixture::Text(u"Field", u"1"));
    // The commands for an answer put a new text into the field and open it again, so one field
    // asks several questions. "Seven" is saved first, and "Five" then becomes the proposal of the
    // next question.
    field.programs[fixture::TextChanged] = {fixture::Variable(1, u"Saved", u"", u"Amount"),
                                            fixture::ChangeText(u"Field", u"Five"),
                                            fixture::EditText(u"Field", u"Amount")};
    fixture::Actor next = At(Beside, fixture::Button(u"Next", u""));
    next.programs[fixture::Mouse(Up)] = {ToNext};
    scene.actors = {field, next};
    scene.programs = {{fixture::Birth, {fixture::EditText(u"Field", u"Amount")}}};
    show.variables = {{u"Amount", u""}, {u"Saved", u""}};
    Type(200ms, u"Seven\r");
    // The viewer types nothing for the second question. The click leads to the next scene, so the
    // proposal is accepted, and it must be "Five" and not the "1" with which the field began.
    Click(500ms, Beside);
    PlayScene();
    EXPECT_EQ(Value(u"Saved"), "SevenFive");
}

/// The viewer types into the field, clicks on a button, and then continues the answer. If he has typed
/// nothing before the click, the field is still open and also gets the letter that would open it again.
TEST_F(Quiz, ALongAnswerIsNotSelectedAgain) {
    struct Case {
        bool isLong;
        const char16_t* first; ///< text that is typed before the click on the button
        const char16_t* then;
    };
    // In a long answer, Enter adds a line, and opening the field again puts new text after the
    // old. In a short one, opening it selects the answer, so that " two" replaces "One" and "two"
    // is saved. With nothing typed, the click leaves the field open, and "e" replaces the selected
    // proposal.
    for (const Case& c : {Case{true, u"One", u"One two"},
                          {true, u"One\r", u"One\n two"},
                          {true, u"", u"e two"},
                          {false, u"One", u"two"}}) {
        SCOPED_TRACE(testing::Message() << c.isLong << WString(c.first));
        const std::chrono::milliseconds start = Now();
        fixture::Actor field = At(Here, fixture::Text(u"Field", u"Write here"));
        const fixture::Command edit = fixture::EditText(u"Field", u"Story", c.isLong);
        scene.programs = {{fixture::Birth, {edit}},
                          {fixture::Key('e'), {edit}},
                          {fixture::Key(key::F12), {fixture::EndPresentation()}}};
        scene.actors = {field, At(Beside, fixture::Button(u"Done", u"Done"))};
        Type(start + 200ms, c.first);
        Click(start + 500ms, Beside);
        // If the click has closed the field, this letter only runs the command that opens it again
        // and is not part of the answer.
        Type(start + 800ms, u"e");
        Type(start + 1000ms, u" two");
        // The second click finishes the continued answer before F12 ends the presentation half a
        // second later.
        Click(start + 1500ms, Beside);
        desktop.ScriptAt(began + start + 2s, Event::Key(EventKind::KeyDown, key::F12));
        show = {.width = 640, .height = 480, .scenes = {scene}, .variables = {{u"Story", u""}}};
        Playing::Play(show);
        EXPECT_EQ(Value(u"Story"), c.then);
    }
}

} // namespace
