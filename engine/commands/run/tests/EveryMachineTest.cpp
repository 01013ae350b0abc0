/*
 * Plays small generated presentations on a simulated clock and checks that slow, fast and
 * interrupted machines give the same result. The clock moves forward in each main loop pass by the
 * drawing time of the chosen machine, so no result depends on the speed of the computer that runs
 * the tests. In most tests the programs of a presentation write to its own variables, which are
 * read once Play() has returned. The machine, the next interruption and scripted input must be set
 * before Play(), because the whole presentation runs inside that call.
 */
#include "engine/commands/run/tests/Playing.h"

#include <cmath>
#include <fstream>
#include <random>
#include <set>
#include <sstream>

using namespace ambrel;
using namespace std::literals;

namespace {

/// Simulates a machine: the time that it needs to draw a picture, and the length of an interruption every
/// other second.
struct Machine {
    const char* name;
    std::chrono::microseconds picture;
    std::chrono::milliseconds stop{};
};
constexpr Machine Machines[] = {
    {"4 ms", 4ms},
    {"16 ms", 16667us},
    {"40 ms", 40ms},
    {"200 ms", 200ms},
    {"stops of 1 s", 16667us, 1s},
    {"stops of 2.5 s", 16667us, 2500ms},
};

/// A clock that only advances while drawing.
struct DrawingClock : platform::ManualClock {
    // Ignores the requested duration. If sleeping moved the clock as well, a pass would take
    // longer than the picture time of the machine.
    void Sleep(Duration) override {}
};

constexpr platform::Point Left{200, 100}, Right{200, 300};

/// A click or typed letters at a certain time.
struct Input {
    // Counted from the start of playing on each machine, not from the start of the test.
    std::chrono::milliseconds at;
    /// Typed text. Empty for a click.
    std::u16string keys;
    // Only read for a click. Typed text goes to whatever accepts it at that time.
    platform::Point place{};
};

/// A small presentation that records in the variable "Way" what happens.
struct Work {
    const char* name;
    std::vector<fixture::SceneRecord> scenes;
    // The expected final value of "Way". It usually starts with the name of the first scene,
    // because each scene notes its name when it begins.
    const char* way;
    // The expected length. The test accepts 1 ms less, and two pictures plus 20 ms more.
    double seconds;
    std::vector<Input> input{};
    /// Persistent actors follow the clock instead of the scene, so they cannot be tested with interruptions.
    bool mayStop = true;

    // Lets GoogleTest print the name of a failed case instead of the bytes of the structure.
    friend std::ostream& operator<<(std::ostream& out, const Work& work) { return out << work.name; }
};

fixture::Command Note(const fixture::Str& text) {
    // "Add" appends texts.
    return fixture::Variable(1, u"Way", text);
}

/// Returns an actor that runs lists of actions at the given times and ends at `end`.
fixture::Actor Track(const fixture::Str& name, const std::vector<std::pair<double, fixture::Program>>& acts,
                     double end) {
    fixture::Actor actor = fixture::Text(name, u"x");
    // Each time in `acts` needs a point, and so do the start and the end of the path. One more
    // point lies before and one after them. With one act there are five points, and with none
    // there are four.
    actor.path.points.assign(acts.size() + 4, {});
    double before = 0;
    for (size_t i = 0; i <= acts.size(); ++i) {
        const double time = i < acts.size() ? acts[i].first : end;
        // The times are absolute, but a point stores the duration up to the next point, so `acts`
        // must be in ascending order. For an act at 1.5 and an end of 2, point 1 gets 1.5 and
        // point 2 gets 0.5. The additional last round of the loop adds this final piece.
        actor.path.points[i + 1].seconds = time - std::exchange(before, time);
        // The program belongs to the point where the piece of point i + 1 ends, hence i + 2.
        if (i < acts.size()) actor.path.points[i + 2].program = acts[i].second;
    }
    return actor;
}

// Gives all points the same place, so that the actor stands still however far its path has got. A
// program that `actor` already has for Mouse(0) is replaced.
fixture::Actor At(platform::Point place, fixture::Actor actor, fixture::Program pressed) {
    for (fixture::Point& point : actor.path.points) point.x = place.x, point.y = place.y;
    actor.programs[fixture::Mouse(0)] = std::move(pressed);
    return actor;
}

std::vector<Work> Works() {
    using fixture::Scene, fixture::Wait, fixture::Birth, fixture::Trigger, fixture::TriggerEvent;
    const auto scene = [](const char16_t* name, std::vector<fixture::Actor> actors,
                          fixture::Programs programs = {}, int endRule = 0) {
        // The name goes before all other commands of Birth, so "Way" shows each scene change ahead
        // of anything that the scene itself does.
        programs[Birth].insert(programs[Birth].begin(), Note(name));
        return fixture::SceneRecord{
            .name = name, .actors = std::move(actors), .programs = programs, .endRule = endRule};
    };
    const fixture::Command next = Scene(0), end = fixture::EndPresentation();

    std::vector<fixture::Actor> triggers;
    // The nine actors fire the same trigger at 1.00, 1.01 and so on up to 1.08 seconds. A picture
    // of 200 ms covers all of these times, and still none of the nine may be lost or merged.
    for (int i = 0; i < 9; ++i)
        triggers.push_back(
            Track(u"T" + fixture::Str(1, char16_t('0' + i)), {{1 + 0.01 * i, {Trigger(1)}}}, 2));
    // Both actors write to "Word" at the same time and then fire the same trigger. "A12" only
    // results if the program of the trigger runs before the second actor overwrites "Word".
    const auto hen = [](const fixture::Str& name, const fixture::Str& number) {
        return Track(name, {{1, {fixture::Variable(0, u"Word", number), Trigger(1)}}}, 2);
    };
    fixture::Program waits;
    // Rounding errors would add up here: if each wait of 0.5 s were extended to whole pictures of
    // 200 ms, it would take 0.6 s, and all twenty would take 12 s instead of 10 s.
    for (int i = 0; i < 20; ++i) waits.push_back(Wait(u"Clock", 0.5));
    waits.push_back(end);
    // Checks that scene changes do not add up rounding errors either. With pictures of 40 ms,
    // scenes extended to whole pictures would take 1 s each, 30 s in total, but at most 29.8 s are
    // accepted.
    std::vector<fixture::SceneRecord> pages(30, scene(u"p", {Track(u"Page", {}, 0.99)}));
    // The guest outlives its scene, and its time goes on through the following ones. As each scene
    // takes 0.7 s, 5.05 s lie in the eighth scene, after "a" and seven times "b".
    fixture::Actor guest = Track(u"Guest", {{5.05, {Note(u"five")}}}, 99);
    guest.persistence = 1;
    std::vector<fixture::SceneRecord> visited = {scene(u"a", {guest, Track(u"Page", {}, 0.7)})};
    for (int i = 0; i < 9; ++i) visited.push_back(scene(u"b", {Track(u"Page", {}, 0.7)}));
    std::vector<fixture::Actor> readers;
    // Each reader loads a line of words.txt into "Word" and appends it to "Way". The file has
    // three lines, so the last three of the six readers get the same lines again from the
    // beginning.
    for (int i = 0; i < 6; ++i) {
        const fixture::Command load = fixture::Variable(6, u"Word", u"", u"(From TextBox)", u"words.txt");
        readers.push_back(Track(u"R" + fixture::Str(1, char16_t('0' + i)),
                                {{1 + 0.02 * i, {load, fixture::Variable(1, u"Way", u"", u"Word")}}}, 2));
    }
    // Builds a loop: the program of trigger 1 waits, notes a dot and then runs `again`, which may
    // fire the same trigger once more.
    const auto rounds = [](const fixture::Command& again) {
        return fixture::Programs{{Birth, {Trigger(1)}},
                                 {TriggerEvent(1), {Wait(u"Star", 0.1), Note(u"."), again}}};
    };
    // Holds up to the fourth dot and no longer after the fifth, when "Way" has reached this text.
    // The five waits take 0.5 s, and the flight of 1 s then makes 1.5 s.
    const fixture::Condition fewDots{fixture::Condition::If, fixture::Condition::Expression, u"Way", 1,
                                     u"A....."};
    std::vector<Input> clicks;
    // Clicks right, left, left, and so on, every 30 ms. Several of them fall into one picture of
    // 200 ms, but each must still reach its own button, in the order of the clicks.
    for (int i = 0; i < 12; ++i) clicks.push_back({1000ms + i * 30ms, u"", i % 3 ? Left : Right});

    // In "two ways out", both actions may fall into one picture, and the later one belongs to the
    // earlier actor. The action at 1.05 s must win, so that B follows and ends at 2.05 s. In "a
    // pause ended by an earlier actor", the path stands still from 1 s to 1.5 s, which moves its
    // end from 3 s to 3.5 s. "rounds" restarts every 0.33 s and fits ten times into 3.5 s. In "an
    // answer", the letters l belong to the text and must not run the program of that key, while
    // the x after Return must run its own.
    return {
        {"two ways out",
         {scene(u"A", {Track(u"End", {{1.15, {Note(u"e"), end}}}, 2), Track(u"Next", {{1.05, {next}}}, 2)}),
          scene(u"B", {Track(u"Page", {}, 1)})},
         "AB",
         2.05,
         {{2030ms, u"", Left}, {2040ms, u"xyz"}}},
        {"a pause ended by an earlier actor",
         {scene(u"A",
                {Track(u"Player", {{1.5, {fixture::ActorCommand(14, u"Paused")}}}, 2),
                 Track(u"Paused", {{1, {fixture::ActorCommand(15, u"Paused")}}, {2, {Note(u"on")}}}, 3)})},
         "Aon",
         3.5},
        {"a trigger fired nine times",
         {scene(u"A", triggers, {{TriggerEvent(1), {Note(u"t")}}})},
         "Attttttttt",
         2},
        {"a trigger fired by two actors at once",
         {scene(u"A", {hen(u"First", u"1"), hen(u"Second", u"2")},
                {{TriggerEvent(1), {fixture::Variable(1, u"Way", u"", u"Word")}}})},
         "A12",
         2},
        {"twenty waits",
         {scene(u"A", {Track(u"Clock", {}, 1)}, {{Birth, {Trigger(1)}}, {TriggerEvent(1), waits}}, 1)},
         "A",
         10},
        {"waits without an end",
         {scene(u"A", {Track(u"Star", {}, 0.1)}, rounds(Trigger(1)))},
         "A......",
         0.7},
        {"five waits, and then a flight",
         {scene(u"A", {Track(u"Star", {}, 1)}, rounds(Trigger(1).When(fewDots)))},
         "A.....",
         1.5},
        {"rounds",
         {scene(u"A", {Track(u"Round", {{0.33, {Note(u"r"), fixture::ActorCommand(3, u"Round")}}}, 5),
                       Track(u"End", {{3.5, {end}}}, 5)})},
         "Arrrrrrrrrr",
         3.5},
        {"thirty pages", pages, "pppppppppppppppppppppppppppppp", 29.7},
        {"a guest", visited, "abbbbbbbfivebb", 7, {}, false},
        {"a list read twice", {scene(u"A", readers)}, "Aonetwothreeonetwothree", 2},
        {"twelve clicks",
         {scene(u"A",
                {At(Left, fixture::Button(u"Left", u"l"), {Note(u"l")}),
                 At(Right, fixture::Button(u"Right", u"r"), {Note(u"r")}), Track(u"End", {{3, {end}}}, 5)})},
         "Arllrllrllrll",
         3,
         clicks},
        {"an answer",
         {scene(u"A",
                {At(Left, fixture::Text(u"Answer", u"Your answer"), {fixture::EditText(u"Answer", u"Way")}),
                 Track(u"End", {{3, {end}}}, 5)},
                {{fixture::Key('l'), {Note(u"beside")}}, {fixture::Key('x'), {Note(u"x")}}})},
         "Hellox",
         3,
         {{1000ms, u"", Left}, {1020ms, u"Hello\rx"}}},
    };
}

// Replaces the pass of the main loop by one that takes as long as the current machine needs for a
// picture. It registers itself as the client handler, and the tests choose the machine through
// `machine`.
struct SlowPlaying : Playing, ClientHandler {
    SlowPlaying() {
        SetClientHandler(this);
        ReceiveInput();
        // The temporary stream closes the file at the end of this statement, so all three lines
        // are written before a presentation reads them.
        std::ofstream(NativePath(words)) << "one\ntwo\nthree\n";
    }
    ~SlowPlaying() override {
        DeleteFileForced(words);
        // The handler is this object, so it must not stay registered after the destructor.
        SetClientHandler(nullptr);
    }
    bool RunMainLoopPass() override {
        // Time passes first, so the calls that run below already see the time at which the picture
        // is finished.
        drawing.Advance(machine->picture);
        // The next stop is counted from the end of this one, which leaves two seconds of normal
        // playing in between however long a stop takes. On machines without stops, this adds zero.
        if (drawing.Now() >= nextStop) drawing.Advance(machine->stop), nextStop = drawing.Now() + 2s;
        DeleteQueuedObjects();
        RunDeferredCalls();
        return true;
    }

    /// A text file in the folder of the presentation.
    const WString words = GetPathFolder(MakeTempFileName()) + u"words.txt";
    DrawingClock drawing;
    // Refers to `drawing` and must be declared after it, so that it is destroyed first.
    const platform::ClockInUse drawingInUse{drawing};
    // Read in each pass, so the machine must exist at least until Play() has returned.
    const Machine* machine = &Machines[0];
    // A time of the clock, not a duration. Tests that use stops set it before each Play(), as the
    // clock keeps running from one machine to the next.
    platform::Clock::Duration nextStop{};
};

struct EveryMachine : SlowPlaying, testing::WithParamInterface<Work> {};

INSTANTIATE_TEST_SUITE_P(All, EveryMachine, testing::ValuesIn(Works()));

TEST_P(EveryMachine, PlaysTheSameShow) {
    const Work& work = GetParam();
    for (const Machine& each : Machines) {
        if (each.stop > 0ms && !work.mayStop) continue;
        SCOPED_TRACE(each.name);
        machine = &each;
        const auto began = drawing.Now();
        // Many actions of the works happen from 1 s on. A stop that begins at about 0.9 s and
        // takes 1 s or longer therefore covers several of them at once, and they must still run in
        // the right order.
        nextStop = began + 900ms;
        for (const Input& input : work.input) {
            const auto at = began + input.at;
            // Each letter is an event of its own. All have the same time, so their order in the
            // queue matters.
            for (const char16_t key : input.keys) desktop.ScriptAt(at, Event::Text(key));
            if (!input.keys.empty()) continue;
            desktop.ScriptAt(at, Event::Pointer(EventKind::PointerMove, input.place));
            for (const EventKind kind : {EventKind::PointerDown, EventKind::PointerUp})
                desktop.ScriptAt(at, Event::Pointer(kind, input.place, platform::PointerButton::Left));
        }
        fixture::Presentation show{.width = 640, .height = 480, .scenes = work.scenes};
        show.variables = {{u"Way", u""}, {u"Word", u""}};
        Play(show);
        EXPECT_EQ(Value(u"Way"), work.way);
        // This loop also empties the queue, so no input is left over for the next machine.
        for (Event left; desktop.NextEvent(left);)
            EXPECT_EQ(left.kind, EventKind::Paint) << "all input must be handled by the presentation";
        // With interruptions, the total time is not exact, because the next scene only makes up for a part of
        // them.
        if (each.stop > 0ms) continue;
        const double seconds = std::chrono::duration<double>(drawing.Now() - began).count();
        // With pictures of 200 ms, a work of 10 s may take up to 10.42 s. With 4 ms, it may take
        // only 10.028 s.
        const double twoPictures = std::chrono::duration<double>(2 * each.picture).count();
        EXPECT_GE(seconds, work.seconds - 0.001);
        EXPECT_LE(seconds, work.seconds + twoPictures + 0.02);
    }
}

/// Lets the actors change their appearance in ways that must request a new frame: movement, hiding, opacity,
/// shadow, cross fades, and letters filled with the picture of a hidden actor. Actions and mouse events stay
/// the same. Many scenes stay still most of the time. Otherwise, other changes would hide a missing request.
void AddChangingLooks(fixture::SceneRecord& scene, uint32_t seed) {
    std::minstd_rand random(seed);
    // The generator returns 1 to 2147483646, which fits into an int, so the result lies between 0
    // and count - 1. `count` must be greater than zero.
    const auto below = [&random](int count) { return static_cast<int>(random()) % count; };
    for (fixture::Actor& actor : scene.actors) {
        // Changes about one actor in six and leaves the others as they are.
        if (below(6) > 0) continue;
        // Each point gets its own look, so the look changes along the path even if the actor does
        // not move. The braces evaluate the random numbers from left to right, which keeps a seed
        // repeatable.
        for (fixture::Point& point : actor.path.points)
            point.look = {.flags = below(2) ? 0x4 : 0, .alpha = 1 + below(254), .shadowAlpha = below(256)};
    }
    if (below(2)) {
        scene.actors.push_back(Track(u"Last", {{0.3, {fixture::Hide(u"Last")}}}, 2));
        scene.actors.back().type = fixture::Actor::LastSceneType; // ignores the mouse
        // Without movement, all points get the same place, and the only change is that the actor
        // hides after 0.3 s.
        const bool moves = below(2);
        for (fixture::Point& point : scene.actors.back().path.points)
            point.x = moves ? below(200) : 100, point.y = 75;
    }
    fixture::Program& begin = scene.programs[fixture::Birth];
    constexpr int FadeIn = 3;
    begin.push_back(fixture::Effect{.actor = u"B", .flags = FadeIn, .time = 0.1 * (1 + below(5))});
    if (below(2)) return;
    // Creates a text that stands still and runs `change` once, between 0.3 s and 1.1 s.
    const auto words = [&](const fixture::Str& name, const fixture::Str& text, fixture::Program change) {
        fixture::Actor actor = Track(name, {{0.3 + 0.1 * below(9), std::move(change)}}, 2);
        actor.type = fixture::Actor::TextType;
        actor.content = text;
        for (fixture::Point& point : actor.path.points) point.x = 150, point.y = 120;
        return actor;
    };
    // "Filled" shows the picture of "Hidden" inside its letters. When "Hidden" changes its text,
    // nothing changes at its own place, as it is invisible, but "Filled" must be drawn again.
    scene.actors.insert(scene.actors.begin(), {words(u"Hidden", u"|CFF0000|F'Arial'32:WWW",
                                                     {fixture::ChangeText(u"Hidden", u"|C00FF00MMM")}),
                                               words(u"Filled", u"|F'Arial'32:|Y\"Hidden\":1:1MMM", {})});
    begin.push_back(fixture::Hide(u"Hidden"));
}

/// Creates scenes whose actors record text, fire triggers, wait and jump to other scenes at random times.
/// They also react to the mouse. The actor "Guest" of each scene stays on.
fixture::Presentation RandomShow(uint32_t seed) {
    // All random decisions come from the seed. The test creates the show again for each machine
    // and can only compare the notes if the same seed gives the same show.
    std::minstd_rand random(seed);
    const auto below = [&random](int count) { return static_cast<int>(random()) % count; };
    // Each note is a line, so that a failed comparison shows which lines differ.
    int notes = 0;
    // The number is given when the command is created, not when it runs. It tells which command
    // wrote a line, and the numbers in "Way" need not ascend.
    const auto note = [&notes](const fixture::Str& who) {
        return Note(who + u" " + WString(++notes).Utf16Text() + u"\n");
    };
    fixture::Presentation show{.width = 200, .height = 150};
    for (int i = 0; i < 3; ++i) {
        fixture::SceneRecord scene{
            .name = u"Scene", .programs = {{fixture::Birth, {Note(u"scene begins\n")}}}, .endRule = 0};
        for (const char16_t* name : {u"A", u"B", u"C", u"D"}) {
            std::vector<std::pair<double, fixture::Program>> acts;
            // The first act comes after 50 to 549 ms and each further one 1 to 500 ms later. The
            // times thus ascend, as Track() requires, and the last is at most 2.049 s, before the
            // end at 3 s.
            for (int time = 50 + below(500); acts.size() < 4; time += 1 + below(500)) {
                const char16_t* other = below(2) ? name : u"B";
                // All three continuations are created although only one is used. This uses up
                // numbers of notes, so gaps between them are normal.
                const fixture::Program further[] = {
                    {fixture::Trigger(below(2))},
                    {fixture::Wait(other, 0.001 * (1 + below(300))), note(name)},
                    {time > 900 ? fixture::Scene(0) : note(name)}};
                acts.push_back({0.001 * time, {note(name)}});
                std::ranges::copy(further[below(3)], std::back_inserter(acts.back().second));
            }
            scene.actors.push_back(Track(name, acts, 3));
        }
        // Covers both triggers that the actors may fire with Trigger(below(2)).
        for (const int trigger : {0, 1})
            scene.programs[fixture::TriggerEvent(trigger)] = {
                note(u"trigger"), fixture::Wait(u"C", 0.001 * (1 + below(300))),
                note(u"trigger").When({fixture::Condition::If, fixture::Condition::PathPlaying, u"D"})};
        scene.actors.push_back(Track(u"Guest", {}, 1));
        scene.actors.back().persistence = 1;
        for (fixture::Actor& actor : scene.actors) {
            using enum fixture::Actor::Type;
            actor.type = std::array{ImageType, TextType, ButtonType}[below(3)];
            actor.path.states = actor.type == ButtonType ? 3 : 1;
            actor.content = u"@Template";
            // The number of the scene distinguishes actors of the same name, for example "A0" and
            // "A1". The name must stay in front, because FindWrongEnterOrExit() recognises guests
            // by it.
            const fixture::Str who = actor.name + WString(i).Utf16Text();
            // The canvas is 200 wide, and x lies between -30 and 229, so some actors begin beyond
            // its left or right edge.
            const platform::Point place{below(260) - 30, below(150)};
            // Writes the name, the position of the mouse and the line break with three commands.
            // Together they form one line of two words, like all other notes.
            actor = At(place, actor,
                       {Note(who + u" "), fixture::Variable(1, u"Way", u"", u"MouseX"), Note(u"\n")});
            actor.programs[fixture::Mouse(3)] = {
                Note(who + u" click\n"),
                std::array{fixture::Hide(actor.name), fixture::Scene(0), fixture::Scene(3)}[below(3)]};
            actor.programs[fixture::Mouse(8)] = {Note(who + u" enter\n")};
            actor.programs[fixture::Mouse(9)] = {Note(who + u" exit\n")};
        }
        // Uses a generator of its own, so changes to the looks do not alter the random actions
        // above. It is called after the loop over the actors, so the actors that it adds get no
        // mouse programs and write no notes.
        AddChangingLooks(scene, seed + i);
        show.scenes.push_back(scene);
    }
    show.variables = {{u"Way", u""}};
    return show;
}

/// Returns the first note of Enter or Exit that does not alternate with the other one, or nothing.
std::string FindWrongEnterOrExit(const std::string& way) {
    std::set<std::string> entered;
    std::istringstream notes(way);
    // Reads two words at a time. This relies on each note having exactly two, such as "A0 enter",
    // "trigger 7" or "scene begins". A note with one or three words would shift all pairs after
    // it.
    for (std::string who, what; notes >> who >> what;) {
        // When a scene ends, only actors that stay on get Exit.
        if (what == "begins")
            std::erase_if(entered, [](const std::string& name) { return !name.starts_with("Guest"); });
        // insert() fails if the actor has already been entered, and erase() returns 0 if it has
        // not. "A0 enter" twice in a row returns "A0 enter", and so an Exit without an Enter is
        // found as well. Actors that are still entered at the end are no error.
        if (what == "enter" ? !entered.insert(who).second : what == "exit" && !entered.erase(who))
            return who + ' ' + what;
    }
    return {};
}

// Plays random shows, checks after each frame that no change was missed, and can move a simulated
// mouse while playing.
struct RandomShows : SlowPlaying, testing::WithParamInterface<uint32_t> {
    RandomShows() { view->SetDrawCanvasBackground(true); }
    /// Called after each frame. If nothing has requested another one, draws it anyway and compares both.
    void ShowPlayTime(double) override {
        if (screen->NeedsRedraw()) return;
        // Must be taken before the forced drawing, which replaces the picture in the window.
        const platform::Snapshot shown = desktop.PictureOf(*screen->Window());
        screen->Invalidate();
        screen->Draw();
        EXPECT_TRUE(desktop.PictureOf(*screen->Window()) == shown)
            << "Something has changed, but did not call Invalidate() in second " << drawing.Seconds();
    }
    void ShowCentredCanvas() override { view->ShowUnzoomedCanvas(CanvasSize::ScaleToDisplaySize); }
    bool RunMainLoopPass() override {
        // The mouse moves before the time of this pass is added. Without a viewer, no random
        // number is used and no input is created.
        if (viewer && drawing.Now() >= restEnds) UseMouse();
        return SlowPlaying::RunMainLoopPass();
    }
    /// Moves the mouse to a random place on the canvas or beside it, and may click on the canvas. Then rests.
    void UseMouse() {
        const auto below = [this](int count) { return static_cast<int>((*viewer)()) % count; };
        // Rests for 100 to 700 ms.
        restEnds = drawing.Now() + (1 + below(7)) * 100ms;
        double x = below(260) - 30, y = below(150);
        // Decided in coordinates of the canvas, before they are mapped to the window. The same
        // random numbers are therefore used in a window of any size.
        const bool clicks = x >= 0 && x < vscreen.canvasWidth && below(2);
        view->MapPoint(x, y, Mapping::Position);
        // Rounding up makes the way back to the canvas hit the same pixel. At a scale of 1.5, 41
        // becomes 61.5 and then 62, which is 41.3 on the canvas, whereas 61 would be 40.7.
        const platform::Point place{static_cast<int>(std::ceil(x)), static_cast<int>(std::ceil(y))};
        // A place beside the canvas may be outside a small window but still inside an enlarged
        // one. Only outside of the window does the pointer leave it.
        if (x < 0 || x >= view->GetWidth())
            return desktop.Script(Event::Pointer(EventKind::PointerLeave, place));
        desktop.Script(
            {Event::Pointer(EventKind::PointerEnter, place), Event::Pointer(EventKind::PointerMove, place)});
        if (!clicks) return;
        for (const EventKind kind : {EventKind::PointerDown, EventKind::PointerUp})
            desktop.Script(Event::Pointer(kind, place, platform::PointerButton::Left));
    }

    /// Random numbers for UseMouse(). If unset, nobody uses the mouse.
    std::optional<std::minstd_rand> viewer;
    platform::Clock::Duration restEnds{};
};

// The end is excluded, so the seeds are 1 to 15.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomShows, testing::Range(1u, 16u));

TEST_P(RandomShows, KeepTheOrderOfAllPrograms) {
    std::vector<std::string> ways;
    const auto play = [&](const Machine& each, const Rect& window) {
        machine = &each;
        nextStop = drawing.Now() + 700ms;
        screen->Resize(window);
        view->Resize(window);
        // Creates the show anew from the seed of this test, so each call plays the same one.
        Play(RandomShow(GetParam()));
        ways.push_back(Value(u"Way").ToUtf8());
    };
    const Rect original(0, 0, 200, 150), enlarged(0, 0, 400, 225);
    // Nobody uses the mouse in this part, as the viewer acts between passes and its times would
    // differ between machines.
    for (const Machine& each : Machines) {
        play(each, original);
        EXPECT_EQ(ways.back(), ways.front()) << each.name;
    }
    // Two almost empty records would be equal, too. This makes sure that the show has really done
    // something.
    EXPECT_GT(std::ranges::count(ways.front(), '\n'), 15);

    ways.clear();
    for (const Rect& window : {original, enlarged}) {
        // Starts both windows with the same random numbers, so that the mouse does the same on the
        // canvas in each of them.
        viewer.emplace(GetParam());
        play(Machines[2], window);
        viewer.reset();
        EXPECT_EQ(FindWrongEnterOrExit(ways.back()), "");
        // Let the next viewer begin outside of the window, too, and not with a double click.
        desktop.Script(Event::Pointer(EventKind::PointerLeave, {}));
        Settle();
        // This also lets the last rest of the viewer pass, which is 700 ms at most. The next
        // viewer therefore acts in its first pass, like the one before.
        drawing.Advance(1s);
    }
    EXPECT_EQ(ways[1], ways[0]) << "in an enlarged window";
}

TEST_F(SlowPlaying, TypesIntoATextWhereItsFlightHasEnded) {
    fixture::Actor answer = fixture::Text(u"Answer", u"Your answer");
    answer.path.points.assign(5, {});
    // The text waits at -300 for 1.2 s, then flies to 300 within 0.15 s and arrives at 1.35 s. The
    // editing begins only 10 ms later, so one slow picture can cover both the flight and the start
    // of the editing.
    for (size_t i = 0; i < 5; ++i) answer.path.points[i] = {.x = i < 3 ? -300.0 : 300.0, .y = 200};
    answer.path.points[1].seconds = 1.2;
    answer.path.points[2].seconds = 0.15;
    const fixture::Actor other = Track(u"Other",
                                       {{1.36, {fixture::EditText(u"Answer", u"Way")}},
                                        {3, {fixture::Trigger(9)}},
                                        {3.5, {fixture::EndPresentation()}}},
                                       5);
    fixture::Presentation show{
        .width = 640, .height = 480, .scenes = {{.name = u"A", .actors = {answer, other}, .endRule = 0}}};
    show.variables = {{u"Way", u""}};
    std::vector<double> places;
    for (const Machine& each : Machines) {
        machine = &each;
        nextStop = drawing.Now() + 900ms;
        checks[9] = [&places] { places.push_back(FindPlayingActor(u"Answer")->FirstObject()->GetX()); };
        Play(show);
    }
    // Compares the number of places as well, so the test also fails if the check did not run
    // exactly once on each machine.
    EXPECT_EQ(places, std::vector(std::size(Machines), places.front()));
}

TEST_F(SlowPlaying, KeepsAnActorWhereAScriptPutsItAfterItsFlight) {
    // The flight of the ball ends at 1.01 s and the script moves it 5 ms later. If both happen in
    // one picture, the end of the flight must not overwrite the place that the script has set.
    const fixture::Actor other =
        Track(u"Other", {{1.015, {fixture::RunScript(u"Move")}}, {4, {fixture::Trigger(9)}}}, 4.1);
    const fixture::Presentation show{
        .width = 640,
        .height = 480,
        .scripts = {{u"Move", u"ABFunction Move\n\"A\".\"Ball\".move(77, 50, 0)"}},
        .scenes = {{.name = u"A", .actors = {Track(u"Ball", {}, 1.01), other}, .endRule = 0}}};
    for (const Machine& each : Machines) {
        SCOPED_TRACE(each.name);
        machine = &each;
        nextStop = drawing.Now() + 900ms;
        checks[9] = [] { EXPECT_EQ(FindPlayingActor(u"Ball")->FirstObject()->GetX(), 77); };
        Play(show);
    }
}

/// Authors build clocks from waits, triggers and paths. Each round takes a tenth of a second, or two tenths.
TEST_F(SlowPlaying, KeepsClocksAccurateOnEachMachine) {
    using fixture::Trigger, fixture::TriggerEvent, fixture::Wait;
    const fixture::Command add = fixture::Variable(1, u"Rounds", u"1");
    const auto restart = [](const char16_t* name) { return fixture::ActorCommand(3, name); };
    const fixture::Command play = fixture::ActorCommand(14, u"B"), pause = fixture::ActorCommand(15, u"B");
    const fixture::Actor idle = Track(u"A", {}, 0.02);
    // This path only advances while it is not paused. It runs for 0.1 s and rests for 0.1 s, which
    // gives 5.05 s of running in 10.05 s. Divided by 0.07 s, that makes 72 complete rounds.
    const fixture::Actor steps = Track(u"B", {{0.07, {add, restart(u"B")}}}, 9);
    const fixture::Actor pauses = Track(u"C", {{0.1, {pause}}, {0.2, {play, restart(u"C")}}}, 9);
    const fixture::Actor first = Track(u"B", {{0.05, {Wait(u"B", 0.05), add, restart(u"C")}}}, 99);
    const fixture::Actor second = Track(u"C", {{0.1, {restart(u"B")}}}, 99);
    const struct {
        const char* name;
        std::vector<fixture::Actor> actors;
        fixture::Programs programs;
        /// Number of rounds in ten seconds.
        int rounds;
    } clocks[] = {
        {"a trigger", {idle}, {{TriggerEvent(1), {Wait(u"A", 0.1), add, Trigger(1)}}}, 100},
        {"two waits",
         {idle},
         {{TriggerEvent(1), {Wait(u"A", 0.03), Wait(u"A", 0.07), add, Trigger(1)}}},
         100},
        {"waits shorter than a picture",
         {idle},
         {{TriggerEvent(1), {Wait(u"A", 0.001), add, Trigger(1)}}},
         591},
        {"two triggers",
         {idle},
         {{TriggerEvent(1), {Wait(u"A", 0.1), Trigger(2)}}, {TriggerEvent(2), {add, Trigger(1)}}},
         100},
        {"a trigger and a path",
         {idle, Track(u"B", {{0.1, {Trigger(2)}}}, 99)},
         {{TriggerEvent(2), {add, restart(u"B")}}},
         100},
        {"paths that restart each other", {first, second}, {}, 50},
        {"the same in another order", {second, first}, {}, 50},
        {"a path that a later actor pauses", {steps, pauses}, {}, 72},
        {"a path that an earlier actor pauses", {pauses, steps}, {}, 72},
    };
    for (const auto& clock : clocks) {
        fixture::SceneRecord scene{
            .name = u"A", .actors = clock.actors, .programs = clock.programs, .endRule = 1};
        // Ends between two rounds: the hundredth comes after 10 s and the next would come after
        // 10.1 s. A difference of less than 50 ms in the end itself therefore does not change the
        // count.
        scene.actors.push_back(Track(u"End", {{10.05, {fixture::EndPresentation()}}}, 99));
        // Starts the clocks that are built on trigger 1. The others have no program for it and run
        // by their paths.
        scene.programs[fixture::Birth] = {Trigger(1)};
        // Some of these durations do not divide a tenth of a second evenly, and some are longer
        // than a whole round. The number of rounds must be exactly the same for all of them.
        for (const auto picture : {4000us, 10000us, 16667us, 18000us, 20000us, 50000us, 200000us}) {
            const Machine each{"", picture};
            machine = &each;
            Play({.width = 640, .height = 480, .scenes = {scene}, .variables = {{u"Rounds", u"0"}}});
            EXPECT_EQ(Value(u"Rounds").ToInt(), clock.rounds) << clock.name << " at " << picture.count();
        }
    }
}

TEST_F(SlowPlaying, RunsTriggersThatFireEachOtherOncePerPicture) {
    using fixture::Trigger, fixture::TriggerEvent;
    // The picture time is 16.667 ms, so 10 s have about 600 pictures. A trigger that fires itself
    // runs in each of them, while two that fire each other take turns and reach 300 each.
    const auto add = [](const char16_t* name) { return fixture::Variable(1, name, u"1"); };
    const fixture::SceneRecord scene{.name = u"A",
                                     .actors = {Track(u"End", {{10, {fixture::EndPresentation()}}}, 99)},
                                     .programs = {{fixture::Birth, {Trigger(1), Trigger(2)}},
                                                  {TriggerEvent(1), {add(u"Alone"), Trigger(1)}},
                                                  {TriggerEvent(2), {add(u"First"), Trigger(3)}},
                                                  {TriggerEvent(3), {add(u"Second"), Trigger(2)}}}};
    machine = &Machines[1];
    Play({.scenes = {scene}, .variables = {{u"Alone", u"0"}, {u"First", u"0"}, {u"Second", u"0"}}});
    EXPECT_NEAR(Value(u"Alone").ToInt(), 600, 3);
    EXPECT_NEAR(Value(u"First").ToInt(), 300, 3);
    EXPECT_NEAR(Value(u"Second").ToInt(), 300, 3);
}

/// Games move figures with repeated commands.
TEST_F(SlowPlaying, RepeatsActionsEquallyOftenOnEachMachine) {
    const fixture::Condition lasts{fixture::Condition::While, fixture::Condition::PathPlaying, u"Page"};
    const fixture::Presentation show{
        .width = 640,
        .height = 480,
        .scenes = {{.name = u"A",
                    .actors = {Track(u"Page", {}, 3)},
                    .programs = {{fixture::Birth, {fixture::Trigger(1)}},
                                 {fixture::TriggerEvent(1),
                                  {fixture::Variable(1, u"Steps", u"1").When(lasts)}}},
                    .endRule = 0}},
        .variables = {{u"Steps", u"0"}}};
    for (const auto picture : {4ms, 7ms, 16ms, 18ms, 20ms, 35ms, 200ms}) {
        const Machine each{"", picture};
        machine = &each;
        Play(show);
        // 180 steps in 3 s are 60 per second, whatever a picture takes. With pictures of 200 ms,
        // each picture has to make up for 12 steps.
        EXPECT_NEAR(Value(u"Steps").ToDouble(), 180, 3) << picture.count();
    }
}

/// Some functions queue themselves again in each pass, e.g. the editor's storyboard while it waits to be
/// painted.
TEST_F(SlowPlaying, PaintsNoAdditionalFramesForRepeatedCalls) {
    const fixture::Presentation show{
        .width = 640,
        .height = 480,
        .scenes = {{.name = u"A", .actors = {Track(u"Page", {}, 3)}, .endRule = 0}}};
    machine = &Machines[3];
    int pictures = 0;
    // Captures itself by reference, so it must outlive all queued calls. It stops queuing itself
    // as soon as no session is playing.
    const std::function<void()> again = [&] {
        ++pictures;
        if (PlaySession::Current()) QueueDeferredCall(again);
    };
    QueueDeferredCall(again);
    Play(show);
    // 3 s need 15 pictures of 200 ms, which leaves five for the start and the end.
    EXPECT_LE(pictures, 20) << "of 200 ms";
}

TEST_F(SlowPlaying, PlaysACalledPresentationBeforeContinuing) {
    fixture::Presentation called{.scenes = {{.name = u"Called", .endRule = 1}}};
    // The called presentation fires trigger 1 as its first action and ends at once.
    called.scenes[0].programs[fixture::Birth] = {fixture::Trigger(1), fixture::EndPresentation()};
    const WString file = MakeTempFileName();
    called.Save(NativePath(file));
    // The call at 1.05 s and trigger 2 at 1.1 s fall into the same picture of 200 ms. Trigger 2
    // must nevertheless wait until the called presentation has ended, hence the order 1, 2.
    const fixture::Actor track = Track(
        u"Track", {{1.05, {fixture::PlayPresentation(file.Utf16Text())}}, {1.1, {fixture::Trigger(2)}}}, 2);
    machine = &Machines[3];
    std::vector<int64_t> order;
    noted = [&](int64_t trigger) { order.push_back(trigger); };
    // Like some functions of the editor, queues itself again in each pass.
    const std::function<void()> again = [&] {
        if (PlaySession::Current()) QueueDeferredCall(again);
    };
    QueueDeferredCall(again);
    Play({.width = 640, .height = 480, .scenes = {{.name = u"A", .actors = {track}, .endRule = 0}}});
    EXPECT_EQ(order, (std::vector<int64_t>{1, 2}));
    DeleteFileForced(file);
}

/// Tests interruptions at any time, including scene changes.
struct Beginnings : SlowPlaying {
    void ShowPlayTime(double) override {
        const PlaySession& session = *PlaySession::Current();
        seen[session.CurrentScene()->GetName()].push_back(session.SceneTime());
    }
    /// Times of the displayed pictures, by scene.
    std::map<WString, std::vector<double>> seen;
};

TEST_F(Beginnings, AreVisibleOnEachMachine) {
    fixture::Presentation show;
    for (const auto& [name, seconds] :
         {std::pair(u"A", 1.0), std::pair(u"Short", 0.005), std::pair(u"B", 1.0)})
        show.scenes.push_back({.name = name, .actors = {Track(u"Page", {}, seconds)}, .endRule = 0});
    const Machine stopping{"", 16667us, 2500ms};
    machine = &stopping;
    // The first scene change is due after 1 s and the second 5 ms later. These ten runs move the
    // beginning of the stop across both of them, from 950 to 1040 ms.
    for (auto stop = 950ms; stop < 1050ms; stop += 10ms) {
        SCOPED_TRACE(stop.count());
        seen.clear();
        nextStop = drawing.Now() + stop;
        Play(show);
        // The scene is shorter than a picture, but it must be displayed once, neither skipped nor
        // repeated.
        EXPECT_EQ(seen[u"Short"].size(), 1u);
        // Stops the test here if there are too few pictures, because the next lines access the
        // first two.
        ASSERT_GT(seen[u"B"].size(), 30u);
        EXPECT_EQ(seen[u"B"][0], 0);
        // A long stop at the beginning of the scene must not use up its time: the second picture
        // still has to show an early moment.
        EXPECT_LT(seen[u"B"][1], 300);
    }
}

} // namespace
