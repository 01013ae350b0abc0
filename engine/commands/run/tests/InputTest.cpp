#include "engine/commands/run/tests/Playing.h"

#include "engine/gui/base/KeyFocus.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/controls/OnScreenKBObject.h"
#include "engine/host/TemporaryFolder.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/PlayHooks.h"
#include "tests/support/Sounds.h"

#include <fstream>

using namespace ambrel;
using namespace std::literals;

namespace {

using fixture::Condition;

/// A scene that hears the mouse and the keyboard, as programs set it up.
struct Input : Playing {
    static constexpr platform::Point Here{200, 100}, Beside{200, 300};
    const platform::Clock::Duration began = clock.Now();
    fixture::Presentation show;
    fixture::SceneRecord scene{.name = u"Scene", .endRule = 1};

    Input() {
        screen->AddMessHandler(PlayMessageHook);
        view->AddMessHandler(PlayMessageHook);
        AddKeyHandler(screen);
        AppActive = true;
    }

    /// An actor whose middle is there.
    static fixture::Actor At(platform::Point place, fixture::Actor actor) {
        for (fixture::Point& point : actor.path.points) point.x = place.x, point.y = place.y;
        return actor;
    }
    void Do(platform::Clock::Duration after, EventKind kind, platform::Point place) {
        desktop.ScriptAt(began + after, Event::Pointer(kind, place, platform::PointerButton::Left));
    }
    static fixture::Command AddOne(const fixture::Str& variable) {
        return fixture::Variable(1, variable, u"1");
    }
    /// Plays for three seconds.
    void PlayScene() {
        desktop.ScriptAt(began + 3s, Event::Key(EventKind::KeyDown, platform::key::F12));
        scene.programs[fixture::Key(platform::key::F12)] = {fixture::EndPresentation()};
        show.width = 640, show.height = 480;
        show.scenes.push_back(scene);
        Playing::Play(show);
    }
    double Number(const fixture::Str& variable) { return Value(variable.c_str()).ToDouble(); }
};

/// A press on one actor, and who counts what of it.
struct PressCase {
    bool button;  ///< the actor is one, else a picture
    bool answers; ///< the actor has programs for the mouse, else the scene has them
    bool first;   ///< the actor stands before the other one
    std::chrono::milliseconds held;
    bool letGoBeside;

    friend std::ostream& operator<<(std::ostream& out, const PressCase& c) {
        return out << (c.button ? "button" : "picture") << (c.answers ? "" : ", scene answers")
                   << (c.first ? "" : ", second") << ", " << c.held.count() << " ms"
                   << (c.letGoBeside ? ", beside" : "");
    }
};

struct Press : Input, testing::WithParamInterface<PressCase> {};

std::vector<PressCase> PressCases() {
    std::vector<PressCase> cases;
    for (int bits = 0; bits < 32; ++bits)
        cases.push_back(
            {(bits & 1) != 0, (bits & 2) != 0, (bits & 4) != 0, bits & 8 ? 1000ms : 0ms, (bits & 16) != 0});
    return cases;
}

INSTANTIATE_TEST_SUITE_P(Every, Press, testing::ValuesIn(PressCases()));

TEST_P(Press, IsTheSameForAllPrograms) {
    const PressCase& c = GetParam();
    const Condition pressed{Condition::If, Condition::Pressed, u"Box"};
    const Condition released{Condition::If, Condition::Released, u"Box"};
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
        At(Here, c.button ? fixture::Button(u"Box", u"") : fixture::Image(u"Box", file.Units()));
    fixture::Actor other = At({500, 400}, fixture::Button(u"Other", u""));
    box.programs[fixture::Birth] = watch(u"box");
    other.programs[fixture::Birth] = watch(u"other");
    scene.programs[fixture::Birth] = {fixture::Trigger(7)};
    scene.programs[fixture::TriggerEvent(7)] = watch(u"scene");
    fixture::Programs& answering = c.answers ? box.programs : scene.programs;
    answering[fixture::Mouse(0)] = {AddOne(u"down").When(pressed)};
    answering[fixture::Mouse(3)] = {AddOne(u"up").When(released)};
    scene.actors = c.first ? std::vector{box, other} : std::vector{other, box};
    Do(1s, EventKind::PointerDown, Here);
    Do(1s + c.held, EventKind::PointerUp, c.letGoBeside ? Beside : Here);
    PlayScene();

    EXPECT_NEAR(Number(u"box"), c.held == 0ms ? 1 : 60, c.held == 0ms ? 0 : 3);
    for (const char16_t* who : {u"other", u"scene"}) EXPECT_EQ(Number(who), Number(u"box")) << WString(who);
    for (const char16_t* who : {u"box after", u"other after", u"scene after"})
        EXPECT_EQ(Number(who), 1) << WString(who);
    EXPECT_EQ(Number(u"down"), 1);
    const bool isNoClick = c.button && c.answers && c.letGoBeside;
    EXPECT_EQ(Number(u"up"), isNoClick ? 0 : 1);
}

TEST_F(Input, TheRightArrowStillSteersOlderGames) {
    scene.programs[fixture::Key('\'')] = {AddOne(u"steps")};
    scene.actors = {fixture::Text(u"Clock", u"")};
    scene.programs[fixture::Birth] = {fixture::Trigger(1), fixture::Wait(u"Clock", 0.1),
                                      fixture::EndPresentation()};
    checks[1] = [&] { PlaySession::Current()->OnMessage(screen, MSG_KEYDOWN, platform::key::Right, 0); };
    rules.cursorKeysNavigate = false;
    PlayScene();
    EXPECT_EQ(Number(u"steps"), 1);
}

TEST_F(Input, KeysRunTheProgramsThatTheEditorShowsForThem) {
    namespace key = platform::key;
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
    const auto press = [&](int number, bool types) {
        PlaySession::Current()->OnMessage(screen, types ? MSG_CHARKEYDOWN : MSG_KEYDOWN, number, 0);
    };
    const auto pressAll = [&](bool capsLock) {
        for (const KeyName& each : KeyNames()) {
            const std::string name = each.name;
            if (const auto found = numbers.find(name); found != numbers.end())
                press(found->second, found->second <= ' ');
            else if (name.size() > 1)
                press(key::F1 + std::stoi(name.substr(1)) - 1, false);
            else
                press(capsLock ? name[0] : std::tolower(name[0]), true);
        }
    };
    const auto everyCountIs = [&](double count) {
        for (const KeyName& each : KeyNames())
            EXPECT_EQ(Number(WString(each.name).Units()), count) << each.name;
    };
    for (const KeyName& each : KeyNames())
        scene.programs[MakeEventCode(ambrel::EventKind::Key, each.code)] = {
            AddOne(WString(each.name).Units())};
    checks[1] = [&] { pressAll(false); };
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
    scene.programs[fixture::TriggerEvent(7)] = {Trigger(1), wait, Trigger(2), wait,
                                                Trigger(3), wait, Trigger(4), fixture::EndPresentation()};
    rules.cursorKeysNavigate = false;
    show.scenes = {scene};
    Playing::Play(show);
}

TEST_F(Input, OnlyTheTextThatWasTypedHasChanged) {
    scene.actors = {fixture::Text(u"First", u""), fixture::Text(u"Second", u"")};
    for (fixture::Actor& actor : scene.actors) actor.programs[fixture::TextChanged] = {AddOne(actor.name)};
    checks[1] = [] { PlaySession::Current()->AcceptTypedText(); };
    scene.programs[fixture::Birth] = {fixture::Trigger(7)};
    scene.programs[fixture::TriggerEvent(7)] = {fixture::EditText(u"Second", u"Answer"),
                                                fixture::Wait(u"First", 0.1), fixture::Trigger(1)};
    PlayScene();
    EXPECT_EQ(Number(u"Second"), 1);
    EXPECT_EQ(Number(u"First"), 0);
}

TEST_F(Input, AStretchedTextIsTypedFromItsLeftEdge) {
    scene.actors = {fixture::Text(u"Answer", u"Hello")};
    for (fixture::Point& point : scene.actors[0].path.points) point.width = 400;
    const auto left = [] {
        const StepPath& path = *FindPlayingActor(u"Answer")->FirstPath();
        return path.GetPosition(1).x - path.GetSize(1).x / 2;
    };
    double before = 0;
    double width = 0;
    checks[1] = [&] {
        before = left();
        width = FindPlayingActor(u"Answer")->FirstPath()->GetSize(1).x;
    };
    checks[2] = [&] {
        EXPECT_NEAR(left(), before, 0.01);
        EXPECT_GT(FindPlayingActor(u"Answer")->FirstPath()->GetSize(1).x, 2 * width);
    };
    for (int i = 0; i < 20; ++i) desktop.ScriptAt(began + 500ms + i * 20ms, Event::Text(u'x'));
    using fixture::Trigger;
    scene.programs[fixture::Birth] = {Trigger(7)};
    scene.programs[fixture::TriggerEvent(7)] = {Trigger(1), fixture::EditText(u"Answer", u""),
                                                fixture::Wait(u"Answer", 2), Trigger(2),
                                                fixture::EndPresentation()};
    PlayScene();
}

TEST_F(Input, ActorsThatStayKeepTheirKeys) {
    fixture::Actor guest = fixture::Text(u"Guest", u"x");
    guest.persistence = 1;
    guest.programs[fixture::Key('x')] = {AddOne(u"x")};
    const fixture::Program next{fixture::Scene(0)};
    scene.actors = {guest};
    scene.programs[fixture::Key('n')] = next;
    desktop.ScriptAt(began + 500ms, Event::Text(u'x'));
    desktop.ScriptAt(began + 1s, Event::Text(u'n'));
    desktop.ScriptAt(began + 2s, Event::Text(u'x'));
    show.scenes.push_back(scene);
    scene.actors.clear();
    PlayScene();
    EXPECT_EQ(Number(u"x"), 2);
}

/// Plays music, then something else happens.
struct Surroundings : Input {
    const fixture::SoundList sounds;
    const TemporaryFolder folder;
    const WString music = Write("music.wav", fixture::Wave(1));
    const GuiPtr<OnScreenKBObject> keyboard = NewObject<OnScreenKBObject>(screen);

    WString Write(const char* name, const std::vector<uint8_t>& bytes) const {
        WString file = folder.Path() + u"\\" + name;
        std::ofstream(NativePath(file), std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        return file;
    }
    fixture::Command Sound(bool loop) const { return fixture::Sound(0, music.Units(), 1, loop); }
    /// What is heard, the pointer, and whether the keyboard is there.
    void ExpectAt(int64_t trigger, const char* heard, int pointer, bool keys) {
        checks[trigger] = [=, this] {
            EXPECT_EQ(sounds.Playing(), heard) << trigger;
            vscreen.Draw();
            EXPECT_EQ(CurrentPointer(), pointer) << trigger;
            EXPECT_EQ(keyboard->IsVisible(), keys) << trigger;
        };
    }
};

TEST_F(Surroundings, ARestartedSceneHasItsMusicOnce) {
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
    for (const char16_t key : u" x y"s)
        desktop.ScriptAt(began + std::chrono::milliseconds(int(1000 * (at += 0.2))), Event::Text(key));
    PlayScene();
}

TEST_F(Surroundings, AreSetAsideForAnInnerShow) {
    fixture::Presentation inner;
    using fixture::ChangeMouse, fixture::ShowKeyboard, fixture::Trigger;
    inner.scenes = {{.name = u"Inner", .endRule = 1}};
    inner.scenes[0].programs[fixture::Birth] = {Trigger(1),     Sound(true), ChangeMouse(3),
                                                ShowKeyboard(), Trigger(2),  fixture::EndPresentation()};
    const WString file = Write("inner.vzn", inner.Write());
    scene.programs[fixture::Birth] = {Sound(true), ChangeMouse(0), fixture::PlayPresentation(file.Units())};
    scene.programs[fixture::Key('x')] = {Trigger(3)};
    ExpectAt(1, "l", 1, false);
    ExpectAt(2, "Ll", 3, true);
    ExpectAt(3, "L", 0, false);
    desktop.ScriptAt(began + 2s, Event::Text(u'x'));
    PlayScene();
    EXPECT_EQ(CurrentPointer(), 1);
    EXPECT_FALSE(keyboard->IsVisible());
}

TEST_F(Surroundings, AClickIsHeardToItsEndInTheNextScene) {
    scene.programs[fixture::Birth] = {Sound(true), Sound(false), fixture::Scene(0)};
    show.scenes = {scene};
    scene.name = u"Next";
    scene.programs[fixture::Birth] = {fixture::Trigger(1)};
    ExpectAt(1, "S", 1, false);
    PlayScene();
    EXPECT_EQ(sounds.Playing(), "");
}

} // namespace
