#include "engine/actors/TextActor.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/controls/requesters/RequesterParts.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/MediaObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/log/Notifier.h"
#include "engine/presentation/playing/PlayHooks.h"
#include "engine/presentation/tests/PresentationTest.h"
#include "tests/support/Await.h"
#include "tests/support/TestFilm.h"

#include <malloc.h>

using namespace ambrel;
using namespace std::literals;
using testing::ElementsAre;

namespace {

/// Plays presentations and records which commands they execute.
class PlayTest : public PresentationTest,
                 protected CommandRunner,
                 protected PlaybackHost,
                 protected ClientHandler {
protected:
    PlayTest() {
        CommandRunner::Install(this);
        PlaybackHost::Install(this);
        SetClientHandler(this);
        screen->AddMessHandler(PlayMessageHook);
        AppActive = true;
    }
    ~PlayTest() override {
        SetClientHandler(nullptr);
        PlaybackHost::Install(nullptr);
        CommandRunner::Install(nullptr);
    }

    static fixture::Command Note(const fixture::Str& text) { return fixture::Execute(text); }
    /// Returns a scene that ends by itself after a second. `name` is recorded when the scene begins.
    static fixture::SceneRecord Scene(const fixture::Str& name, fixture::Program atBirth = {}) {
        fixture::SceneRecord scene{.name = name, .actors = {fixture::Button(u"Actor", u"")}, .endRule = 0};
        atBirth.insert(atBirth.begin(), Note(name));
        scene.programs[fixture::Birth] = atBirth;
        return scene;
    }
    /// Plays the presentation and returns the recorded names and notes in their order.
    std::vector<std::string> Play(const fixture::Presentation& show, int first = -1, int last = -1) {
        return PlayFile(Write("show.vzn", show), first, last);
    }
    std::vector<std::string> PlayFile(const WString& file, int first = -1, int last = -1) {
        executed.clear();
        Vision presentation;
        presentation.Load(file, false);
        began = clock.Now();
        presentation.Play(rules, first, last);
        EXPECT_EQ(playback.playing, 0);
        return executed;
    }
    double Seconds() const { return std::chrono::duration<double>(clock.Now() - began).count(); }
    static const MediaObject* Film() {
        const auto& objects = GObject::All();
        const auto found = std::ranges::find(objects, ObjectType::Media, &GObject::GetType);
        return found == objects.end() ? nullptr : static_cast<const MediaObject*>(*found);
    }
    /// Leaves the scene: > next, < previous, = restart, a capital letter jumps to the scene with this name, a
    /// small letter diverts to it, and r returns. With 0, the presentation ends.
    static void LeaveScene(PlaySession& session, char way) {
        PlayState& state = session.state;
        const WString target(std::string(1, static_cast<char>(std::toupper(way))));
        switch (way) {
        case '>': state.events |= play::NextScene; break;
        case '<': state.events |= play::PreviousScene; break;
        case '=': state.events |= play::RestartScene; break;
        case 'r': state.ReturnFromScene(); break;
        case 0: state.events |= play::Stop; break;
        default:
            std::isupper(way) ? state.JumpTo(target)
                              : state.JumpToSceneWithReturn(target, session.CurrentScene()->GetName());
        }
    }
    void PressKey(int key) {
        const bool isCharacter = key == ' ' || std::islower(key);
        PlayMessageHook(screen, screen, isCharacter ? MSG_CHARKEYDOWN : MSG_KEYDOWN, key, 0, nullptr);
        PlayMessageHook(screen, screen, MSG_KEYUP, key, 0, nullptr);
    }

    void Start(const Command& command) override {
        if (command.Is(command::Execute)) {
            executed.push_back(command.Text(CommandField::Path).ToUtf8());
            if (onNote) onNote();
        }
        PlayState& state = PlayState::Current();
        if (command.Is(command::NextScene)) state.events |= play::NextScene;
        if (command.Is(command::JumpToScene)) state.JumpTo(command.Text(CommandField::SceneName));
        if (command.Is(command::RestartScene)) state.events |= play::RestartScene;
        if (command.Is(command::Trigger)) state.FireTrigger(5);
        if (command.Is(command::RestartPresentation)) state.events |= play::RestartPresentation;
        if (command.Is(command::EndPresentation)) state.events |= play::Stop;
        if (command.Is(command::PlayPresentation)) {
            const WString name = command.Text(CommandField::FileName);
            const bool ends = command.Flag(CommandField::EndThisPresentation);
            QueueDeferredCall([name, ends] { LoadAndPlayPres(name, ends, false); });
        }
    }
    bool RunMainLoopPass() override {
        ++passes;
        if (onPass) onPass();
        DeleteQueuedObjects();
        RunDeferredCalls();
        EXPECT_LT(passes, 20000) << "the presentation does not end";
        return passes < 20000;
    }

    GObject* View() override { return view.get(); }
    void ShowCentredCanvas() override { centredWidth = vscreen.canvasWidth; }
    void ShowPlayTime(double seconds) override { playTimes.push_back(seconds); }
    WString AskPassword() override { return {}; }

    GuiPtr<ViewObject> view;
    PlayRules rules;
    std::vector<std::string> executed;
    std::vector<double> playTimes;
    std::function<void()> onPass, onNote;
    int passes = 0;
    int centredWidth = 0;
    platform::Clock::Duration began{};
};

} // namespace

TEST_F(PlayTest, PlaysScenesInOrderAndForTheRightTime) {
    EXPECT_THAT(Play({.scenes = {Scene(u"A"), Scene(u"B"), Scene(u"C")}}), ElementsAre("A", "B", "C"));
    EXPECT_NEAR(Seconds(), 3.0, 0.2);
    EXPECT_THAT(Play({.scenes = {Scene(u"A"), Scene(u"B"), Scene(u"C")}}, 1, 1), ElementsAre("B"));
    EXPECT_THAT(Play({}), ElementsAre());
}

TEST_F(PlayTest, MovementIsEvenThoughSomePassesTakeLonger) {
    onPass = [this] { clock.Advance(passes % 3 * 4ms); };
    Play({.scenes = {Scene(u"A")}});
    ASSERT_GT(playTimes.size(), 50u);
    for (size_t i = 2; i < playTimes.size(); ++i)
        EXPECT_NEAR(playTimes[i] - playTimes[i - 1], 100 / 60.0, 0.11);
}

TEST_F(PlayTest, AFilmDoesNotRestartAtTheEndOfItsScene) {
    fixture::TestFilm::Write(native + "/film.mkv", {});
    fixture::SceneRecord scene = Scene(u"A");
    fixture::Actor song = fixture::Sound(u"Song", u"song.wav"); // stays on, so the scene ends with the film
    song.path.points[1].seconds = 60;
    song.persistence = static_cast<int>(Actor::Persistence::Always);
    scene.actors = {fixture::Media(u"Film", Name("film.mkv").Utf16Text()), song};
    int64_t reached = 0;
    onPass = [&] {
        if (!Film()) return;
        const MediaObject& film = *Film();
        // The film already plays while the first frame of the scene is drawn. The path of the actor begins
        // later.
        const bool isAhead = passes > 1 || fixture::Await([&] {
                                 clock.Advance(10ms);
                                 return film.GetPosition() > MediaObject::UnitsPerSecond / 2;
                             });
        EXPECT_TRUE(isAhead);
        EXPECT_GE(film.GetPosition(), reached);
        reached = film.GetPosition();
        std::this_thread::sleep_for(1ms); // gives the thread of the film time to work
    };
    Play({.scenes = {scene}});
    EXPECT_GT(reached, 0);
}

TEST_F(PlayTest, AFilmStartsAfterTheStartCommandsOfItsScene) {
    fixture::TestFilm::Write(native + "/film.mkv", {});
    fixture::SceneRecord scene = Scene(u"A");
    scene.actors = {fixture::Media(u"Film", Name("film.mkv").Utf16Text())};
    std::vector<MediaObject::PlayState> states;
    onNote = [&] { states.push_back(Film()->GetPlayState()); };
    onPass = [&] {
        if (states.size() == 1) states.push_back(Film()->GetPlayState());
    };
    Play({.scenes = {scene}});
    EXPECT_THAT(states, ElementsAre(MediaObject::PlayState::Paused, MediaObject::PlayState::Playing));
}

TEST_F(PlayTest, CommandsChooseTheNextScene) {
    using namespace fixture;
    EXPECT_THAT(Play({.scenes = {Scene(u"A", {fixture::Scene(2, u"C")}), Scene(u"B"), Scene(u"C")}}),
                ElementsAre("A", "C"));
    EXPECT_LT(Seconds(), 1.5) << "a jump does not wait for the actors";
    EXPECT_THAT(Play({.scenes = {Scene(u"A", {fixture::Scene(2, u"Nowhere")}), Scene(u"B")}}),
                ElementsAre("A"));

    SceneRecord triggered = Scene(u"A", {Trigger(5)});
    triggered.programs[TriggerEvent(5)] = {Note(u"five")};
    EXPECT_THAT(Play({.scenes = {triggered}}), ElementsAre("A", "five"));
}

TEST_F(PlayTest, TheEndRuleWaitsForItsInput) {
    fixture::SceneRecord scene = Scene(u"A");
    scene.endRule = 3;
    scene.programs[fixture::Key('x')] = {Note(u"x")};
    onPass = [this] {
        if (clock.Now() - began > 5s) PressKey('x');
    };
    EXPECT_EQ(Play({.scenes = {scene}}).back(), "x");
    EXPECT_NEAR(Seconds(), 5.0, 0.2);
}

TEST_F(PlayTest, AClickThatOpensASceneDoesNotAlsoEndIt) {
    fixture::SceneRecord next = Scene(u"B");
    next.endRule = 2;
    const auto button = [this](bool pressed) {
        mouse.buttons[0] = pressed;
        PlayMessageHook(screen, screen, pressed ? MSG_MBUTTON1DOWN : MSG_MBUTTON1UP, 0, 0, nullptr);
    };
    const auto began = clock.Now();
    const std::pair<std::chrono::seconds, bool> presses[] = {
        {0s, true}, {2s, false}, {5s, true}, {6s, false}};
    size_t done = 0;
    onPass = [&] {
        if (done < std::size(presses) && clock.Now() - began > presses[done].first)
            button(presses[done++].second);
    };
    EXPECT_THAT(Play({.scenes = {Scene(u"A"), next}}), ElementsAre("A", "B"));
    EXPECT_NEAR(Seconds(), 6.0, 0.2);
}

TEST_F(PlayTest, APressAndItsReleaseActInOneSceneOnly) {
    const auto scene = [](const char16_t* name, uint32_t event, fixture::Program program) {
        fixture::SceneRecord made = Scene(name);
        made.endRule = 1;
        made.actors[0].programs[event] = program;
        return made;
    };
    const auto press = [](bool down) {
        PlaySession* session = PlaySession::Current();
        mouse.buttons[0] = down;
        session->OnActorMessage(*session->CurrentScene()->GetActor(0),
                                down ? MSG_MBUTTON1DOWN : MSG_MBUTTON1UP);
    };
    int step = 0;
    onPass = [&] {
        if (PlaySession::Current() && clock.Now() - began > (step + 1) * 300ms) press(step++ % 2 == 0);
    };
    EXPECT_THAT(Play({.scenes = {scene(u"A", fixture::Mouse(0), {fixture::Scene(0)}),
                                 scene(u"B", fixture::Mouse(3), {Note(u"up"), fixture::Scene(0)})}}),
                ElementsAre("A", "B", "up"));
    EXPECT_NEAR(Seconds(), 1.2, 0.1);
}

TEST_F(PlayTest, AClickReachesActorsOfAPausedScene) {
    rules.spaceBarPauses = true;
    fixture::SceneRecord scene = Scene(u"A");
    scene.actors[0].programs[fixture::Mouse(0)] = {Note(u"click")};
    std::vector<std::string> duringPause;
    int step = 0;
    onPass = [&] {
        const auto time = clock.Now() - began;
        if (step == 0 && time > 300ms && ++step) PressKey(' ');
        if (step == 1 && time > 2s && ++step) {
            PlaySession* session = PlaySession::Current();
            session->OnActorMessage(*session->CurrentScene()->GetActor(0), MSG_MBUTTON1DOWN);
        }
        if (step == 2 && time > 3s && ++step) duringPause = executed;
        if (step == 3 && time > 5s && ++step) PressKey(' ');
    };
    EXPECT_THAT(Play({.scenes = {scene}}), ElementsAre("A", "click"));
    EXPECT_EQ(duringPause, executed);
    EXPECT_NEAR(Seconds(), 5.7, 0.2);
}

TEST_F(PlayTest, TimeStopsWhileAMessageBoxIsOpen) {
    for (const bool isOfDesktop : {false, true}) {
        int step = 0;
        onPass = [&] {
            if (step > 0 || clock.Now() - began < 400ms || !PlaySession::Current()) return;
            ++step;
            const AttentionGuard question;
            if (isOfDesktop) clock.Advance(4600ms); // it stops the main loop
            while (clock.Now() - began < 5s) MainLoopPass();
        };
        EXPECT_THAT(Play({.scenes = {Scene(u"A")}}), ElementsAre("A"));
        EXPECT_NEAR(Seconds(), 5.6, 0.2) << isOfDesktop;
    }
}

TEST_F(PlayTest, ASuspendedPresentationKeepsItsTime) {
    int step = 0;
    onPass = [&] {
        const auto time = clock.Now() - began;
        if (step == 0 && time > 400ms && ++step) PlaySession::Current()->SuspendPlayback();
        if (step == 1 && time > 5s && ++step) PlaySession::Current()->Resume();
    };
    Play({.scenes = {Scene(u"A")}});
    EXPECT_NEAR(Seconds(), 5.6, 0.2);
    constexpr double Frame = 100 / 60.0; // the scene ends with the first frame after its last moment
    EXPECT_LE(*std::ranges::max_element(playTimes), 100 + Frame);
}

TEST_F(PlayTest, KeysNavigateIfTheProgramAllowsIt) {
    constexpr int Left = 0x25, Escape = 0x1B;
    int pressed = 0;
    onPass = [&] {
        const PlaySession* session = PlaySession::Current();
        if (session && session->CurrentScene()->GetName() == "B" && pressed++ == 0) PressKey(Left);
    };
    const fixture::Presentation show{.scenes = {Scene(u"A"), Scene(u"B")}};
    EXPECT_THAT(Play(show), ElementsAre("A", "B", "A", "B"));
    rules.cursorKeysNavigate = false;
    pressed = 0;
    EXPECT_THAT(Play(show), ElementsAre("A", "B"));
    onPass = [&] { PressKey(Escape); };
    EXPECT_THAT(Play(show), ElementsAre("A"));
    // This scene restarts again and again.
    EXPECT_THAT(Play({.scenes = {Scene(u"A", {fixture::Scene(3)})}}), ElementsAre("A"));
}

TEST_F(PlayTest, EachKeyPressOpensTheNextScene) {
    const auto scene = [](const char16_t* name) {
        fixture::SceneRecord record = Scene(name);
        record.programs[fixture::Key('n')] = {fixture::Scene(0)};
        return record;
    };
    const fixture::Presentation show{.scenes = {scene(u"A"), scene(u"B"), scene(u"C"), scene(u"D")}};
    enum class Keys { InOnePass, PassByPass, Held };
    constexpr std::pair<Keys, double> Cases[] = {
        {Keys::InOnePass, 1.3}, {Keys::PassByPass, 1.3}, {Keys::Held, 3.3}};
    for (const auto& [keys, seconds] : Cases) {
        int pressed = 0;
        onPass = [&, keys = keys] {
            if (!PlaySession::Current() || clock.Now() - began < 300ms) return;
            while (pressed < 3) {
                const MessParam repeats = pressed++ > 0 ? KeyRepeats : 0;
                if (keys == Keys::Held)
                    PlayMessageHook(screen, screen, MSG_CHARKEYDOWN, 'n', repeats, nullptr);
                else
                    PressKey('n');
                if (keys == Keys::PassByPass) break;
            }
        };
        EXPECT_THAT(Play(show), ElementsAre("A", "B", "C", "D"));
        EXPECT_NEAR(Seconds(), seconds, 0.15) << static_cast<int>(keys);
    }
}

TEST_F(PlayTest, AKeyPressEndsExactlyOneScene) {
    AddKeyHandler(screen);
    fixture::Presentation show{.scenes = {Scene(u"A"), Scene(u"B"), Scene(u"C")}};
    for (fixture::SceneRecord& scene : show.scenes) scene.endRule = 3;
    for (const int key : {platform::key::Enter, platform::key::Tab, int{'X'}}) {
        bool isPressed = false;
        onPass = [&] {
            PlaySession* session = PlaySession::Current();
            if (!session) return;
            if (clock.Now() - began > 2s && !std::exchange(isPressed, true))
                desktop.Script({Event::Key(EventKind::KeyDown, key), Event::Text(static_cast<char16_t>(key)),
                                Event::Key(EventKind::KeyUp, key)});
            if (clock.Now() - began > 5s) session->Stop();
        };
        EXPECT_THAT(Play(show), ElementsAre("A", "B")) << key;
    }
}

TEST_F(PlayTest, APauseStopsSceneAndActorsButNotInput) {
    rules.spaceBarPauses = true;
    fixture::SceneRecord scene = Scene(u"A");
    scene.programs[fixture::Key('x')] = {Note(u"x")};
    int step = 0;
    onPass = [&] {
        const auto time = clock.Now() - began;
        if (step == 0 && time > 500ms && ++step) PressKey(' ');
        if (step == 1 && time > 5s && ++step) PressKey('x');
        if (step == 2 && time > 10s && ++step) PressKey(' ');
    };
    EXPECT_THAT(Play({.scenes = {scene}}), ElementsAre("A", "x"));
    EXPECT_NEAR(Seconds(), 10.5, 0.2);
}

TEST_F(PlayTest, ScriptsPauseAndResumeThePresentation) {
    fixture::Presentation show{.scenes = {Scene(u"A")}};
    show.scripts = {{u"Pause", u"ABFunction x\npres.resume(); pres.pause(); pres.pause()"},
                    {u"Resume", u"ABFunction x\npres.pause(); pres.resume()"}};
    int step = 0;
    onPass = [&] {
        const auto time = clock.Now() - began;
        const auto run = [](const char* script) { PlaySession::Current()->presentation.RunScript(script); };
        if (step == 0 && time > 500ms && ++step) run("Pause");
        if (step == 1 && time > 10s && ++step) run("Resume");
    };
    Play(show);
    EXPECT_NEAR(Seconds(), 10.5, 0.2);
}

TEST_F(PlayTest, MissingScenesAreReportedWithTheCaller) {
    struct Teller : Notifier {
        Teller() { Use(this); }
        ~Teller() override { Use(nullptr); }
        void Tell(const WString&, const WString& text) override { told = text.ToUtf8(); }
        std::string told;
    } teller;
    fixture::SceneRecord byActor = Scene(u"A", {fixture::Trigger(5)}), byScript = Scene(u"A");
    byActor.actors[0].programs[fixture::Birth] = {fixture::Scene(2, u"Gone|1")};
    EXPECT_THAT(Play({.scenes = {byActor, Scene(u"B")}}), ElementsAre("A"));
    EXPECT_EQ(teller.told,
              "Can't find scene to GOTO: Gone|1\n\nThe actor \"Actor\" in the scene \"A\" leads there.");
    const std::u16string script = u"\"A\".\"Birth\"";
    Play({.scripts = {{script, u"ABFunction " + script + u"\njumpTo(\"Gone\")"}}, .scenes = {byScript}});
    EXPECT_THAT(teller.told, testing::HasSubstr("The script \"A\".\"Birth\" leads there."));
}

TEST_F(PlayTest, APausedSceneRestartsOnlyAfterThePause) {
    rules.spaceBarPauses = true;
    fixture::SceneRecord scene = Scene(u"A");
    scene.programs[fixture::Key('r')] = {fixture::Scene(3)};
    int step = 0;
    onPass = [&] {
        const auto time = clock.Now() - began;
        if (step == 0 && time > 500ms && ++step) PressKey(' ');
        if (step == 1 && time > 5s && ++step) PressKey('r');
        if (step == 2 && time > 10s && ++step) PressKey(' ');
    };
    EXPECT_THAT(Play({.scenes = {scene}}), ElementsAre("A", "A"));
    EXPECT_NEAR(Seconds(), 11.0, 0.2);
}

TEST_F(PlayTest, TheOuterPresentationIsRestoredAfterAnInnerOne) {
    using namespace fixture;
    SceneRecord inner = Scene(u"Inner");
    inner.programs[Key('x')] = {Note(u"inner key")};
    Write("inner.vzn",
          Presentation{.width = 320, .height = 200, .scenes = {inner}, .variables = {{u"Score", u"7"}}});

    SceneRecord outer = Scene(u"Outer", {PlayPresentation(Name("inner.vzn").Utf16Text())});
    outer.programs[Key('x')] = {Note(u"outer key")};
    outer.effect = u"StarField";
    WString score;
    int pressed = 0;
    onPass = [&] {
        const PlaySession* session = PlaySession::Current();
        if (!session) return;
        if (session->Depth() == 1 &&
            HasDeferredCalls()) // one of the deferred calls plays the inner presentation
            QueueDeferredCall(
                [] { EXPECT_TRUE(playback.wholeWindow) << "the inner presentation may have been larger"; });
        if (pressed == 0 && session->Depth() == 2 && ++pressed) {
            PressKey('x');
            EXPECT_EQ(centredWidth, 320);
            EXPECT_FALSE(screen->GetBackgroundEffect());
        }
        if (pressed == 1 && session->Depth() == 1 && ++pressed) {
            EXPECT_EQ(centredWidth, 800);
            EXPECT_TRUE(screen->GetBackgroundEffect());
            PressKey('x');
            score = session->state.variables.FindVariableByName("Score")->GetValue();
        }
    };
    EXPECT_THAT(Play({.scenes = {outer, Scene(u"Last")}, .variables = {{u"Score", u"12"}}}),
                ElementsAre("Outer", "Inner", "inner key", "outer key", "Last"));
    EXPECT_EQ(score, "12");
    EXPECT_NEAR(Seconds(), 3.0, 0.3) << "the time of the outer presentation stops meanwhile";
}

TEST_F(PlayTest, InnerPresentationsAlsoIgnoreDisabledKeys) {
    constexpr int Right = 0x27;
    const auto play = [this](const char* file) { return fixture::PlayPresentation(Name(file).Utf16Text()); };
    Write("innermost.vzn", fixture::Presentation{.scenes = {Scene(u"X"), Scene(u"Y")}});
    for (const bool ignored : {false, true}) {
        Write("inner.vzn",
              fixture::Presentation{.ignoreCursorKeys = ignored,
                                    .ignoreSpaceBar = ignored,
                                    .scenes = {Scene(u"I", {play("innermost.vzn")}), Scene(u"J")}});
        std::map<WString, int> passes;
        int pauses = 0;
        rules.spaceBarPauses = true;
        onPass = [&] {
            const PlaySession* session = PlaySession::Current();
            if (!session) return;
            const int pass = ++passes[session->CurrentScene()->GetName()];
            pauses += session->IsPaused();
            if (pass == 10 || pass == 20) PressKey(' ');
            if (pass == 25) PressKey(Right);
        };
        Play({.scenes = {Scene(u"A", {play("inner.vzn")}), Scene(u"B")}});
        for (const char* scene : {"X", "Y", "I", "J"})
            EXPECT_EQ(passes[scene] > 40, ignored) << scene << " ends after a second";
        EXPECT_LT(passes["A"], 40);
        EXPECT_EQ(pauses > 30, !ignored);
    }
}

TEST_F(PlayTest, AnInnerPresentationReloadsReplacedPictures) {
    const auto paint = [this](int red) {
        Bitmap bitmap;
        bitmap.Create({.width = 8 + red, .height = 8});
        bitmap.FillRect(Rect(0, 0, 8 + red, 8), Colour(red, 0, 0));
        WString name = Name("lake.png");
        ASSERT_TRUE(bitmap.Save(name));
    };
    fixture::SceneRecord lesson = Scene(u"Lesson");
    lesson.actors = {fixture::Image(u"Lake", Name("lake.png").Utf16Text())};
    Write("lesson.vzn", fixture::Presentation{.scenes = {lesson}});
    std::vector<int> widths;
    onNote = [&] {
        if (executed.back() != "Lesson") return;
        const Actor* lake = PlaySession::Current()->CurrentScene()->GetActor(0);
        widths.push_back(static_cast<const ImageObject*>(lake->FirstObject())->GetPicture()->GetWidth());
        paint(20);
    };
    paint(10);
    const auto play = fixture::PlayPresentation(Name("lesson.vzn").Utf16Text());
    fixture::SceneRecord menu = Scene(u"Menu", {play});
    menu.programs[fixture::Key('x')] = {play};
    onPass = [&] {
        const PlaySession* session = PlaySession::Current();
        if (session && session->Depth() == 1 && widths.size() == 1 && !HasDeferredCalls()) PressKey('x');
    };
    Play({.scenes = {menu}});
    EXPECT_THAT(widths, ElementsAre(18, 28));
}

TEST_F(PlayTest, APictureAppearsWithTheNextSceneAfterItsFile) {
    WString file = Name("menu.png");
    fixture::SceneRecord first = Scene(u"A"), second = Scene(u"B");
    const fixture::Actor menu = fixture::Image(u"Menu", file.Utf16Text());
    fixture::Actor logo = menu;
    logo.name = u"Logo";
    logo.persistence = 1;
    first.actors = {menu, logo};
    first.actors[0].programs[fixture::Mouse(0)] = {Note(u"click")};
    second.programs[fixture::Birth].push_back(fixture::Scene(2, u"A"));
    std::vector<std::string> shown;
    onNote = [&] {
        shown.push_back(executed.back());
        const VisionChapter& scene = *PlaySession::Current()->CurrentScene();
        for (const Actor* actor : scene.Actors()) {
            auto* picture = dynamic_cast<ImageObject*>(actor->FirstObject());
            if (!picture || !picture->GetPicture()) continue;
            shown.back() += " " + actor->Name().ToUtf8();
            if (executed.back() == "A") picture->SendMess(nullptr, MSG_MBUTTON1DOWN);
        }
        if (executed.back() == "click") PlayState::Current().events |= play::Stop;
        if (executed.back() != "B") return;
        Bitmap bitmap;
        bitmap.Create({.width = 8, .height = 8});
        EXPECT_TRUE(bitmap.Save(file));
    };
    Play({.scenes = {first, second}});
    EXPECT_THAT(shown, ElementsAre("A", "B", "A Menu", "click Menu"));
}

TEST_F(PlayTest, AnInnerPresentationThatCannotBePlayedIsSkipped) {
    Write("locked.vzn", fixture::Presentation{.passwordMode = 2, .scenes = {Scene(u"Secret")}});
    for (const char* file : {"missing.vzn", "locked.vzn"}) {
        const auto play = fixture::PlayPresentation(Name(file).Utf16Text(), false, true);
        EXPECT_THAT(Play({.scenes = {Scene(u"A", {play}), Scene(u"B")}}), ElementsAre("A", "B")) << file;
    }
}

TEST_F(PlayTest, FindsTheInnerPresentationBesideTheOuterOne) {
    Write("inner.vzn", fixture::Presentation{.scenes = {Scene(u"Inner")}});
    const auto play = fixture::PlayPresentation(u"\\home\\author\\inner.vzn", false, true);
    EXPECT_THAT(Play({.scenes = {Scene(u"A", {play})}}), ElementsAre("A", "Inner"));
}

TEST_F(PlayTest, FindsPresentationsThatWereMovedTogether) {
    const struct {
        const char* why;
        const char16_t* name;
        std::vector<std::string>
            there; ///< existing files, in addition to the playing presentation home/show.vzn
        const char* played;
    } cases[] = {
        {"relative to the playing presentation", u"a/x.vzn", {"home/x.vzn", "home/a/x.vzn"}, "home/a/x.vzn"},
        {"packed in the meantime", u"a/x.vzn", {"home/x.vzn", "home/a/x.vzp"}, "home/a/x.vzp"},
        {"in the parent folder", u"..\\a\\x.vzn", {"a/x.vzn", "home/x.vzn", "home/a/x.vzn"}, "a/x.vzn"},
        {"beside it, without its folder", u"a/x.vzn", {"x.vzn", "home/x.vzp"}, "home/x.vzp"},
        {"another presentation with the same name", u"a/show.vzn", {}, nullptr},
        {"absolute path from another machine",
         u"d:\\gone\\a\\x.vzn",
         {"a/x.vzn", "home/a/x.vzn"},
         "home/a/x.vzn"},
        {"absolute path, found from the parent folder",
         u"\\gone\\a\\x.vzn",
         {"home/x.vzn", "a/x.vzp"},
         "a/x.vzp"},
        {"absolute path, found without its folder",
         u"\\gone\\a\\x.vzn",
         {"x.vzn", "home/x.vzn"},
         "home/x.vzn"},
    };
    for (const auto& [why, name, there, played] : cases) {
        SCOPED_TRACE(why);
        for (const char* folder : {"a", "home"}) std::filesystem::remove_all(native + "/" + folder);
        std::filesystem::remove(native + "/x.vzn");
        for (const char* folder : {"a", "home/a"}) std::filesystem::create_directories(native + "/" + folder);
        for (const std::string& file : there)
            Write(file, fixture::Presentation{.scenes = {Scene(WString::FromUtf8(file).Utf16Text())}});
        const auto play = fixture::PlayPresentation(name, false, true);
        std::vector<std::string> expected{"Menu"};
        if (played) expected.emplace_back(played);
        const fixture::Presentation menu{.scenes = {Scene(u"Menu", {play})}};
        EXPECT_EQ(PlayFile(Write("home/show.vzn", menu)), expected);
    }
}

TEST_F(PlayTest, AnInnerPresentationUsesItsOwnFolder) {
    std::filesystem::create_directory(native + "/sub");
    Write("sub/third.vzn", fixture::Presentation{.scenes = {Scene(u"Third")}});
    Write("sub/small.vzn",
          fixture::Presentation{.scenes = {Scene(u"Small", {fixture::PlayPresentation(u"third.vzn")})}});
    WString home;
    onPass = [&] {
        const PlaySession* session = PlaySession::Current();
        if (session && session->Depth() == 2) home = session->presentation.files.OpenedFolder();
    };
    EXPECT_THAT(Play({.scenes = {Scene(u"A", {fixture::PlayPresentation(u"sub/small.vzn", false, true)})}}),
                ElementsAre("A", "Small", "Third"));
    EXPECT_EQ(NativePath(home), native + "/sub/");
}

TEST_F(PlayTest, PresentationsThatCallEachOtherUseConstantMemory) {
    constexpr size_t Changes = 1000;
    const auto show = [this](const char16_t* scene, const char* next) {
        const auto play = fixture::PlayPresentation(Name(next).Utf16Text(), false, true);
        return fixture::Presentation{.scenes = {Scene(scene, {play})}};
    };
    Write("menu.vzn", show(u"Menu", "game.vzn"));
    Write("game.vzn", show(u"Game", "menu.vzn"));
    size_t before = 0, after = 0;
    executed.reserve(Changes);
    onPass = [&] {
        PlaySession* session = PlaySession::Current();
        if (!session) return;
        EXPECT_LE(session->Depth(), 2);
        after = mallinfo2().uordblks;
        if (executed.size() <= Changes / 5) before = after;
        if (executed.size() == Changes) session->Stop();
    };
    std::vector<std::string> played;
    QueueDeferredCall([&] {
        played = Play(show(u"Game", "menu.vzn"));
    }); // as in the programs, this runs inside a pass of the main loop
    MainLoopPass();
    ASSERT_EQ(played.size(), Changes);
    for (size_t i = 0; i < Changes; ++i) EXPECT_EQ(played[i], i % 2 ? "Menu" : "Game");
    EXPECT_LT(after, before + 100'000);
}

TEST_F(PlayTest, APresentationContinuesAfterAllCalledOnes) {
    const auto play = [this](const char* file, bool ends) {
        return fixture::PlayPresentation(Name(file).Utf16Text(), false, ends);
    };
    fixture::SceneRecord second = Scene(u"Second", {play("third.vzn", true)});
    second.programs[fixture::Death] = {Note(u"Second ends")};
    Write("second.vzn", fixture::Presentation{.scenes = {second, Scene(u"Never")}});
    Write("third.vzn", fixture::Presentation{.scenes = {Scene(u"Third")}});
    EXPECT_THAT(Play({.scenes = {Scene(u"First", {play("second.vzn", false)}), Scene(u"Last")}}),
                ElementsAre("First", "Second", "Second ends", "Third", "Last"));
    // Like the previous test, but a separate command ends the second presentation.
    Write("second.vzn", fixture::Presentation{.scenes = {Scene(u"Second", {play("third.vzn", false),
                                                                           fixture::EndPresentation()})}});
    EXPECT_THAT(Play({.scenes = {Scene(u"First", {play("second.vzn", false)}), Scene(u"Last")}}),
                ElementsAre("First", "Second", "Third", "Last"));
}

TEST_F(PlayTest, EachErrorIsReportedOncePerPlay) {
    struct : Notifier {
        std::vector<std::string> told;
        void Tell(const WString&, const WString& text) override { told.push_back(text.ToUtf8()); }
    } user;
    Notifier::Use(&user);
    const fixture::Command missing = fixture::PlayPresentation(Name("missing.vzn").Utf16Text());
    Write("self.vzn", fixture::Presentation{
                          .scenes = {Scene(u"S", {fixture::PlayPresentation(Name("self.vzn").Utf16Text())}),
                                     Scene(u"T", {missing})}});
    const auto play = fixture::PlayPresentation(Name("self.vzn").Utf16Text());
    Bytes half = fixture::Presentation{.scenes = {Scene(u"Half")}}.Write();
    half.resize(half.size() / 2);
    const auto damaged = fixture::PlayPresentation(Write("half.vzn", half).Utf16Text());
    for (int round = 0; round < 2; ++round) {
        user.told.clear();
        Play({.scenes = {Scene(u"A", {missing}), Scene(u"B", {missing}), Scene(u"C", {play}),
                         Scene(u"D", {damaged}), Scene(u"E", {damaged})}});
        EXPECT_THAT(
            user.told,
            ElementsAre("\"" + native + "/missing.vzn\" cannot be found.",
                        testing::StartsWith("\"" + native + "/self.vzn\" cannot be played: too many"),
                        "\"" + native + "/half.vzn\" cannot play: the file is damaged or incomplete."));
    }
    Notifier::Use(nullptr);
}

TEST_F(PlayTest, TextsGetTheSizeOfTheirLettersUnlessTheyAreScaled) {
    const struct {
        const char* why;
        const char16_t* markup;
        TextObject::Fit fit;
        double wide, high; // in proportion to the size that the letters need
        bool keepsSize;
    } cases[] = {
        {"written with another font", u"|F'Arial'44:Umsatz", TextObject::Fit::BoxToText, 0.95, 0.97, false},
        {"from a larger canvas", u"|F'Arial'44:Umsatz", TextObject::Fit::BoxToText, 0.75, 0.74, true},
        {"short, from a larger canvas", u"|F'Arial'20:42", TextObject::Fit::BoxToText, 0.75, 0.75, true},
        {"letters that fit their box", u"|F'Arial'44:Umsatz", TextObject::Fit::TextToBox, 0.95, 0.85, true},
        {"a line without letters", u"|F'Arial'8:|c0000FF ", TextObject::Fit::BoxToText, 60, 0.3, true},
    };
    for (const auto& [why, markup, fit, wide, high, keepsSize] : cases) {
        fixture::Presentation show;
        show.scenes = {{.name = u"Only", .actors = {fixture::Text(u"Text", markup)}}};
        Vision presentation;
        presentation.Load(Write("texts.vzn", show));
        VisionChapter& scene = *presentation.Scenes()[0];
        scene.SetPurgeState(false);
        TextObject& text = *static_cast<TextActor&>(*scene.GetActor(0)).GetTextObject();
        text.SetTextFitMode(fit);
        StepPath& path = *scene.GetActor(0)->FirstPath();
        const int last = path.GetLastPointIndex();
        for (int point = 0; point <= last; ++point) path.GetPointEvent(point)->keyed &= ~property::Size;
        const Vector3 letters{text.GetWidth(), text.GetHeight(), 0};
        const Vector3 size{letters.x * wide, letters.y * high, 0};
        path.SetSizeRange(0, last, size);
        scene.UpdateActorTextures();
        EXPECT_EQ(path.GetSize(1), keepsSize ? size : letters) << why;
    }
}

TEST_F(PlayTest, PersistentActorsContinueInLaterScenes) {
    fixture::SceneRecord first = Scene(u"A");
    first.actors.push_back(fixture::Button(u"Guest", u""));
    first.actors[1].persistence = 3;
    first.actors[1].untilScene = u"C";
    first.actors[1].programs[fixture::Death] = {Note(u"guest ends")};
    first.actors[1].programs[fixture::Key('x')] = {Note(u"key")};
    std::set<std::string> seen;
    bool pressed = false;
    onPass = [&] {
        const PlaySession* session = PlaySession::Current();
        if (session && session->CurrentScene()->GetName() == "B" && !std::exchange(pressed, true))
            PressKey('x');
        if (session && session->CurrentScene()->FindActorByName("Guest"))
            seen.insert(session->CurrentScene()->GetName().ToUtf8());
    };
    EXPECT_THAT(Play({.scenes = {first, Scene(u"B"), Scene(u"C"), Scene(u"D")}}),
                ElementsAre("A", "B", "key", "C", "guest ends", "D"));
    EXPECT_THAT(seen, ElementsAre("A", "B", "C"));
}

TEST_F(PlayTest, AnActorStaysForTheGivenNumberOfScenes) {
    for (const int count : {1, 3}) {
        fixture::SceneRecord first = Scene(u"A");
        first.actors.push_back(fixture::Button(u"Guest", u""));
        first.actors[1].persistence = 2;
        first.actors[1].persistenceCount = count;
        std::set<WString> seen;
        onPass = [&] {
            const PlaySession* session = PlaySession::Current();
            if (session && session->CurrentScene()->FindActorByName("Guest"))
                seen.insert(session->CurrentScene()->GetName());
        };
        Play({.scenes = {first, Scene(u"B"), Scene(u"C"), Scene(u"D"), Scene(u"E")}});
        EXPECT_EQ(seen.size(), static_cast<size_t>(1 + count));
    }
}

TEST_F(PlayTest, AClickOnAnActorThatStaysOnHasTheSameEffectAsInItsOwnScene) {
    const struct {
        const char* what;
        int ownEndRule;
        fixture::Program actions;
        bool hasScript, endsScene;
    } cases[] = {
        {"actions", 1, {Note(u"click")}, false, false},
        {"a script", 1, {}, true, false},
        {"clicks also end its own scene", 2, {Note(u"click")}, false, true},
        {"only a sound", 1, {fixture::Sound(0, u"click.wav")}, false, true},
        {"no actions", 1, {}, false, true},
    };
    for (const auto& [what, ownEndRule, actions, hasScript, endsScene] : cases) {
        fixture::SceneRecord first = Scene(u"A"), second = Scene(u"B");
        first.actors.push_back(fixture::Text(u"Guest", u"Clock off"));
        first.actors[1].persistence = static_cast<int>(Actor::Persistence::Always);
        first.actors[1].programs[fixture::Mouse(event::LeftDown)] = actions;
        first.endRule = ownEndRule;
        second.endRule = 2;
        fixture::Presentation show{.scenes = {first, second, Scene(u"C")}};
        const std::u16string script = u"\"A\".\"Guest\".\"Mouse\".\"Button 1 Down\"";
        if (hasScript) show.scripts = {{script, u"ABFunction " + script + u"\n"}};
        int64_t next = 1500;
        onPass = [&] {
            PlaySession* session = PlaySession::Current();
            if (!session || session->SceneTime() < next) return;
            if (session->CurrentScene()->GetName() == "A") {
                session->state.events |= play::NextScene;
                return;
            }
            mouse.buttons[0] = !mouse.buttons[0];
            session->OnActorMessage(*session->CurrentScene()->FindActorByName("Guest"),
                                    mouse.buttons[0] ? MSG_MBUTTON1DOWN : MSG_MBUTTON1UP);
            next += 500;
            if (next > 3000) session->state.events |= play::Stop;
        };
        const std::vector<std::string> played = Play(show);
        EXPECT_EQ(played.back() == "C", endsScene) << what;
    }
}

TEST_F(PlayTest, ActorsStayOnInTheSameScenesWhenTheViewerGoesBack) {
    using enum Actor::Persistence;
    // `way` contains a character for LeaveScene() for each scene. `seen` contains the scenes that the viewer
    // sees. A picture of scene B begins in those with *, and plays on in those with +. Its path lasts for 20
    // scenes. `heard` is the same for a song, if it differs.
    const struct {
        Actor::Persistence persistence;
        const char *way, *seen, *heard = seen;
        const char16_t* until = u"D";
    } cases[] = {
        {UntilScene, ">>>><<<<>", "A B* C+ D+ E D* C+ B+ A B*"},
        {SceneCount, ">>>><<<<>", "A B* C+ D+ E D* C+ B+ A B*"},
        {Always, ">>>><<<<>", "A B* C+ D+ E+ D+ C+ B+ A B*"},
        {UntilPathEnds, ">>>><<<<>", "A B* C+ D+ E+ D+ C+ B+ A B*"},
        // forwards again
        {UntilScene, ">>>><<>>", "A B* C+ D+ E D* C+ D+ E"},
        {SceneCount, ">>>><<>>", "A B* C+ D+ E D* C+ D+ E"},
        {SceneCount, ">>><>>", "A B* C+ D+ C+ D+ E"},
        {UntilScene, ">>==<=", "A B* C+ C+ C+ B+ B+"},
        // The actor's own scene was skipped.
        {UntilScene, "E<<", "A E D* C+"},
        {SceneCount, "E<<>>", "A E D* C+ D+ E"},
        {Always, "E<<", "A E D C"},
        {UntilPathEnds, "E<<", "A E D C"},
        {Always, "><E<", "A B* A E D*"},
        {UntilPathEnds, "><E<", "A B* A E D"},
        // Jumps take the picture along. The song ends, and begins again when the viewer comes back.
        {UntilScene, ">E><<", "A B* E+ F+ E D*", "A B* E F E D*"},
        {UntilScene, ">>EC>>", "A B* C+ E+ C+ D+ E", "A B* C+ E C* D+ E"},
        {UntilScene, ">EcrF", "A B* E+ C+ E+ F+", "A B* E C* E F"},
        {UntilScene, ">>AC", "A B* C+ A+ C", "A B* C+ A+ C", u"A"},
        {SceneCount, ">E>F<", "A B* E+ F+ F E"},
        {Always, ">A>", "A B* A+ B+"},
        // from the last scene to others of the same run
        {UntilScene, ">>>C>>", "A B* C+ D+ C+ D+ E"},
        {UntilScene, ">>>B", "A B* C+ D+ B*"},
        // help pages
        {UntilScene, ">>fr>>", "A B* C+ F+ C+ D+ E"},
        {UntilScene, ">>>fr>", "A B* C+ D+ F D+ E"},
        {UntilScene, ">>>e>r>", "A B* C+ D+ E F D+ E"},
        {UntilScene, ">>>ferr>", "A B* C+ D+ F E F D+ E"},
        {UntilScene, ">>>f", "A B* C+ D+ F"},
        {UntilScene, ">>>fC>", "A B* C+ D+ F C D", "A B* C+ D+ F C* D+"},
        {UntilScene, ">>>fB>", "A B* C+ D+ F B* C+"},
        {UntilScene, ">>>f<<", "A B* C+ D+ F E D*"},
        {UntilScene, ">>fAC", "A B* C+ F+ A+ C+", "A B* C+ F+ A C*"},
        {UntilScene, ">>e>r", "A B* C+ E+ F+ C+"},
        {SceneCount, ">>frfr>>", "A B* C+ F+ C+ F+ C+ D+ E"},
        {SceneCount, ">>>fr>", "A B* C+ D+ F D+ E"},
        // help pages that open others
        {UntilScene, ">>ferr>", "A B* C+ F+ E+ F+ C+ D+", "A B* C+ F+ E+ F C+ D+"},
        {SceneCount, ">fefrrr>", "A B* F+ E+ F E F B+ C+"},
    };
    for (const auto& [persistence, way, seen, heard, until] : cases) {
        for (const bool isSong : {false, true}) {
            fixture::SceneRecord second = Scene(u"B");
            second.actors.push_back(isSong ? fixture::Sound(u"Guest", u"song.wav")
                                           : fixture::Button(u"Guest", u""));
            fixture::Actor& guest = second.actors[1];
            guest.path.points[1].seconds = 20;
            guest.persistence = static_cast<int>(persistence);
            guest.persistenceCount = 2;
            guest.untilScene = until;
            guest.programs[fixture::Birth] = {Note(u"guest begins")};
            guest.programs[fixture::Death] = {Note(u"guest ends")};
            std::string found;
            const char* next = way;
            onPass = [&] {
                PlaySession* session = PlaySession::Current();
                if (!session || session->SceneTime() < 50 || session->state.events & play::WayOut) return;
                const VisionChapter& scene = *session->CurrentScene();
                found += (found.empty() ? "" : " ") + scene.GetName().ToUtf8();
                const bool begins = std::erase(executed, "guest begins") > 0;
                if (scene.FindActorByName("Guest")) found += begins ? '*' : '+';
                LeaveScene(*session, *next++);
            };
            Play({.scenes = {Scene(u"A"), second, Scene(u"C"), Scene(u"D"), Scene(u"E"), Scene(u"F")}});
            EXPECT_EQ(found, isSong ? heard : seen)
                << "way " << way << ", option " << static_cast<int>(persistence) << ", song " << isSong;
            EXPECT_EQ(std::ranges::count(executed, "guest ends"), std::ranges::count(found, '*')) << way;
        }
    }
}

TEST_F(PlayTest, GoingBackEndsLaterMusicAndBringsEarlierMusicBack) {
    // When the viewer goes back to scene B, its music has ended there, or it still plays.
    for (const bool hasEnded : {true, false}) {
        std::vector scenes = {Scene(u"A"), Scene(u"B"), Scene(u"C")};
        scenes[0].actors.push_back(fixture::Sound(u"First", u"first.wav"));
        scenes[0].actors[1].persistence = static_cast<int>(Actor::Persistence::UntilScene);
        scenes[0].actors[1].untilScene = hasEnded ? u"B" : u"D";
        scenes[2].actors.push_back(fixture::Sound(u"Second", u"second.wav"));
        scenes[2].actors[1].persistence = static_cast<int>(Actor::Persistence::Always);
        std::vector ways = {play::NextScene, play::NextScene, play::PreviousScene, play::PreviousScene,
                            play::Stop};
        std::string heard;
        onPass = [&] {
            PlaySession* session = PlaySession::Current();
            if (!session || session->SceneTime() < 50 || session->state.events & play::WayOut) return;
            heard += session->CurrentScene()->GetName().ToUtf8();
            for (const char* song : {"First", "Second"})
                if (session->CurrentScene()->FindActorByName(song)) heard += song[0] == 'F' ? '1' : '2';
            session->state.events |= ways.front();
            ways.erase(ways.begin());
        };
        Play({.scenes = scenes});
        EXPECT_EQ(heard, hasEnded ? "A1B1C2B1A1" : "A1B1C12B1A1");
    }
}

TEST_F(PlayTest, RepeatedMusicCanEndWithItsPath) {
    fixture::TestFilm::Write(native + "/song.wav", {.pictures = 0});
    using Persistence = Actor::Persistence;
    for (const auto& [persistence, seconds] :
         {std::pair(Persistence::None, 1.0), {Persistence::Always, 3.0}, {Persistence::UntilPathEnds, 1.5}}) {
        fixture::SceneRecord first = Scene(u"A"), second = Scene(u"B");
        first.actors.push_back(fixture::Media(u"Song", Name("song.wav").Utf16Text()));
        first.actors[1].persistence = static_cast<int>(persistence);
        if (persistence != Persistence::None) first.actors[1].path.points[1].seconds = 1.5;
        second.actors[0].path.points[1].seconds = 2;
        double heard = 0;
        onPass = [&] {
            const PlaySession* session = PlaySession::Current();
            const Actor* song = session ? session->CurrentScene()->FindActorByName("Song") : nullptr;
            if (song && song->IsPlaying()) heard = Seconds();
        };
        Play({.scenes = {first, second}});
        EXPECT_NEAR(heard, seconds, 0.1) << static_cast<int>(persistence);
    }
}

TEST_F(PlayTest, ARestartedSceneBeginsWithTheSamePaths) {
    fixture::SceneRecord scene = Scene(u"A");
    scene.actors.push_back(fixture::Button(u"Guest", u""));
    scene.actors[1].persistence = 1;
    std::vector<double> shifts;
    double first = 0;
    onPass = [&] {
        PlaySession* session = PlaySession::Current();
        if (!session || !session->CurrentScene() || session->SceneTime() < 500) return;
        for (const char* name : {"Actor", "Guest"}) {
            StepPath& path = *session->CurrentScene()->FindActorByName(name)->FirstPath();
            if (shifts.empty()) first = path.GetPosition(1).x;
            shifts.push_back(path.GetPosition(1).x - first);
            path.MovePointRange(0, path.GetLastPointIndex(), {50, 0, 0});
        }
        session->state.events |= shifts.size() < 6 ? play::RestartScene : play::Stop;
    };
    Play({.scenes = {scene}});
    EXPECT_THAT(shifts, ElementsAre(0, 0, 0, 50, 0, 100));
}

TEST_F(PlayTest, PathsChangedByScriptsAreRestoredAfterPlaying) {
    fixture::Presentation show{.scenes = {Scene(u"A")}};
    for (const std::u16string owner : {u"\"A\"", u"\"Presentation\""}) {
        const std::u16string script = owner + u".\"Birth\"";
        show.scripts = {{script, u"ABFunction " + script + u"\n\"A\".\"Actor\".move(77, 0, 0)"}};
        Vision presentation;
        presentation.Load(Write("show.vzn", show), false);
        const StepPath& path = *presentation.Scenes()[0]->FindActorByName("Actor")->FirstPath();
        const double before = path.GetPosition(1).x;
        double during = 0;
        onPass = [&] { during = path.GetPosition(1).x; };
        presentation.Play();
        EXPECT_DOUBLE_EQ(during, 77);
        EXPECT_DOUBLE_EQ(path.GetPosition(1).x, before) << WString(script);
    }
}

TEST_F(PlayTest, ClosingTheProgramEndsThePresentation) {
    fixture::SceneRecord endless = Scene(u"A");
    endless.endRule = 1;
    onPass = [this] {
        if (clock.Now() - began > 3s) ProgramRunning = false;
    };
    EXPECT_THAT(Play({.scenes = {endless, Scene(u"B")}}), ElementsAre("A"));
}

TEST_F(PlayTest, TypedTextIsAppliedBeforeAClickAndWhenItDisappears) {
    view =
        NewObject<ViewObject>(screen, {tag::Width(640), tag::Height(480), tag::Z(10), tag::TakesKeys(true)});
    view->AddMessHandler(PlayMessageHook);
    fixture::SceneRecord scene = Scene(u"A");
    scene.endRule = 1;
    scene.actors.push_back(fixture::Text(u"Name", u"Ann"));
    scene.programs[fixture::Key('x')] = {Note(u"x")};
    std::vector<std::string> answers;
    int step = 0;
    onPass = [&] {
        PlaySession* session = PlaySession::Current();
        if (!session || clock.Now() - began < (step + 1) * 200ms) return;
        auto& text = static_cast<TextActor&>(*session->CurrentScene()->FindActorByName("Name"));
        const auto answer = [&] {
            answers.push_back(session->state.variables.FindVariableByName("Answer")->GetValue().ToUtf8());
        };
        switch (step++) {
        case 0:
        case 2:
        case 4:
            text.Edit({.variableName = "Answer", .multiline = false});
            for (char16_t letter : step == 1 ? u"a|b"s : step == 3 ? u"Eve"s : u"xyz"s)
                desktop.Script(Event::Text(letter));
            break;
        case 1:
            session->OnActorMessage(*session->CurrentScene()->FindActorByName("Actor"), MSG_MBUTTON1DOWN);
            answer();
            break;
        case 3:
            text.Hide();
            answer();
            PressKey('x');
            break;
        case 5:
            text.GetTextObject()->SendMess(nullptr, MSG_KEYUP, platform::key::Escape);
            answers.push_back(text.GetTextObject()->GetText().ToUtf8());
            session->state.events |= play::Stop;
        }
    };
    EXPECT_THAT(Play({.scenes = {scene}, .variables = {{u"Answer", u""}}}), ElementsAre("A", "x"));
    EXPECT_THAT(answers, ElementsAre("a||b", "Eve", "Eve"));
}

TEST_F(PlayTest, TypedTextGoesIntoItsVariableAndTheActorGrowsWithIt) {
    view =
        NewObject<ViewObject>(screen, {tag::Width(640), tag::Height(480), tag::Z(10), tag::TakesKeys(true)});
    view->AddMessHandler(PlayMessageHook);
    fixture::SceneRecord scene = Scene(u"A");
    scene.endRule = 1;
    scene.actors = {fixture::Text(u"Name", u"|F'Tahoma'20:Ann")};
    double before = 0;
    double after = 0;
    WString typed;
    int step = 0;
    onPass = [&] {
        PlaySession* session = PlaySession::Current();
        if (!session) return;
        auto& actor = static_cast<TextActor&>(*session->CurrentScene()->FindActorByName("Name"));
        const auto time = clock.Now() - began;
        if (step == 0 && time > 200ms && ++step) {
            before = actor.FirstPath()->GetSize(1).x;
            actor.Edit({.variableName = "Answer"});
            for (char16_t letter : u"Bartholomew"s) desktop.Script(Event::Text(letter));
        }
        if (step == 1 && time > 400ms && ++step) {
            after = actor.FirstPath()->GetSize(1).x;
            actor.GetTextObject()->ExitEditFocus(true);
        }
        if (step == 2 && time > 600ms && ++step) {
            typed = session->state.variables.FindVariableByName("Answer")->GetValue();
            EXPECT_FALSE(actor.GetTextObject()->IsEditable());
            session->state.events |= play::Stop;
        }
    };
    Play({.scenes = {scene}, .variables = {{u"Answer", u""}}});
    EXPECT_EQ(typed, "Bartholomew");
    EXPECT_GT(after, before * 1.5);
}
