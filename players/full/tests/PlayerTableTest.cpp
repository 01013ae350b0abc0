// Tests that keys and buttons have the same effect for all kinds of files and in every state.

#include "engine/gui/controls/requesters/RequesterClass.h"
#include "platform/Clock.h"
#include "players/full/tests/PlayerFixture.h"

#include <deque>
#include <optional>

namespace ambrel::playertest {
namespace {

enum class Kind { Show, Film, Music, List };
enum class Play { Running, Paused, Stopped };

/// The state after a gesture, depending on the state before.
struct Effect {
    Play running, paused, stopped;
};
constexpr Effect Nothing{Play::Running, Play::Paused, Play::Stopped};
constexpr Effect Plays{Play::Running, Play::Running, Play::Running};
constexpr Effect Pauses{Play::Paused, Play::Running, Play::Stopped};
constexpr Effect Stops{Play::Stopped, Play::Stopped, Play::Stopped};
constexpr Effect PlaysOrStops{Play::Stopped, Play::Running, Play::Running};

class PlayerTableTest : public FullPlayerTest {
protected:
    struct Gesture {
        const char* name;
        Effect effect;
        std::function<void()> act;
        bool togglesScreen = false;
        bool rewinds = false;
    };

    PlayerTableTest() {
        fixture::TestFilm::Write(
            native + "/film.mkv",
            {.pictures = 30, .width = 64, .height = 48, .rate = 1, .soundRate = 8000, .soundSeconds = 30});
        fixture::TestFilm::Write(native + "/music.wav",
                                 {.pictures = 0, .rate = 1, .soundRate = 8000, .soundSeconds = 30});
        Show(1);
        Write("list.vzu", "\n\"gone.mkv\"\n\"film.mkv\"\n");
        Write("nothing.vzu", "\n\"gone.mkv\"\n\"photo.jpg\"\n");
        Write("cut.vzn", "VIS2");
        Write("noise.mkv", "no film");
        Write("photo.jpg", "");
        Write("empty/notes.txt", "");
    }

    void TypeWithControl(bool controlUpFirst) {
        std::vector<Event> events{Event::Key(EventKind::KeyDown, platform::key::Control),
                                  Event::Key(EventKind::KeyDown, 'P'), Event::Text('P' - '@'),
                                  Event::Key(EventKind::KeyUp, 'P'),
                                  Event::Key(EventKind::KeyUp, platform::key::Control)};
        for (Event& event : events)
            if (event.key != platform::key::Control) event.key = 'P', event.base = u'p';
        if (controlUpFirst) std::swap(events[3], events[4]);
        desktop.Script(events);
    }

    /// Returns all gestures. `file` is the file being played.
    std::vector<Gesture> Gestures(const char* file) {
        std::vector<Gesture> all = {
            {"Play and stop button", PlaysOrStops, [&] { Press(PlayCommand::PlayOrStop); }},
            {"Pause button", Pauses, [&] { Press(PlayCommand::Pause); }},
            {"Enter", Plays, [&] { Type(platform::key::Enter); }},
            {"P", Plays, [&] { Type('P'); }},
            {"P with Control", Plays, [&] { TypeWithControl(false); }},
            {"P with Control, which goes up first", Plays, [&] { TypeWithControl(true); }},
            {"Space",
             {Play::Paused, Play::Running, Play::Running},
             [&] {
                 clock.Advance(2s); // long enough that the space bar does not belong to a typed word
                 Type(platform::key::Space);
             }},
            {"H, twice", Nothing, [&] { Type('H'), Type('H'); }},
            {"Left", Nothing, [&] { Type(platform::key::Left); }, false, true},
            {"a release without its press", Nothing,
             [&] { desktop.Script(Event::Key(EventKind::KeyUp, platform::key::Enter)); }},
            {"another form of the bar", Nothing, [&] { Press(PlayCommand::ToggleDetailed); }},
        };
        const auto command = [&](const char* name, PlayCommand command, Effect effect, bool screen = false,
                                 bool rewinds = false) {
            all.push_back({name, effect, [=, this] { player->Command(command); }, screen, rewinds});
        };
        command("Play Media File", PlayCommand::Play, Plays);
        command("Stop playing", PlayCommand::Stop, Stops);
        command("Pause playing", PlayCommand::Pause, Pauses);
        command("Previous Track", PlayCommand::PreviousTrack, Nothing, false, true);
        command("Toggle FullScreen", PlayCommand::ToggleFullScreen, Nothing, true);
        const auto open = [&](const char* name, const char* file, PlayCommand command,
                              Effect effect = Nothing) {
            all.push_back({name, effect, [=, this] {
                               std::vector<std::string> files;
                               if (*file) files.push_back(native + "/" + file);
                               desktop.fileAnswers.push_back({files, 0});
                               player->Command(command);
                           }});
        };
        open("opening, cancelled", "", PlayCommand::OpenFile);
        open("a damaged presentation", "cut.vzn", PlayCommand::OpenFile);
        open("a damaged film", "noise.mkv", PlayCommand::OpenFile);
        open("no film at all", "photo.jpg", PlayCommand::OpenFile);
        open("a list without anything to play", "nothing.vzu", PlayCommand::OpenFile);
        open("a folder, cancelled", "", PlayCommand::OpenFolder);
        open("a folder without anything to play", "empty", PlayCommand::OpenFolder);
        // Opening a file that can be played stops the current one, but the new one does not start
        // automatically.
        open("a good file", file, PlayCommand::OpenFile, Stops);
        return all;
    }

    static Play Now() {
        return playback.playing == 0 ? Play::Stopped : playback.paused ? Play::Paused : Play::Running;
    }
    static bool IsFull() { return !vscreen.IsScreenMode(ScreenMode::Windowed); }

    /// Changes one setting towards the given state. Returns true when it is reached.
    bool Reach(Play wanted, bool fullScreen) {
        if (IsFull() != fullScreen)
            player->Command(PlayCommand::ToggleFullScreen);
        else if (wanted == Play::Stopped && Now() != wanted)
            player->Command(PlayCommand::Stop);
        else if (wanted != Play::Stopped && Now() == Play::Stopped)
            player->Command(PlayCommand::Play);
        else if (wanted != Now())
            player->Command(PlayCommand::Pause);
        else
            return true;
        return false;
    }

    /// Returns the position: hundredths of a film, or hundredths of a second in a presentation.
    double Position() {
        const PlaySession* session = PlaySession::Current();
        return session ? session->PlayTime() : static_cast<PlayCommands&>(*player).Get(PlayLevel::Position);
    }

    platform::ManualClock clock;
    platform::ClockInUse clockInUse{clock};
};

TEST_F(PlayerTableTest, GesturesDoTheSameInEveryState) {
    const std::pair<Kind, const char*> items[] = {{Kind::Show, "show.vzn"},
                                                  {Kind::Film, "film.mkv"},
                                                  {Kind::Music, "music.wav"},
                                                  {Kind::List, "list.vzu"}};
    platform::Area place{100, 50, 600, 500};
    desktop.monitors.front().area = {0, 0, 800, 600};
    for (const auto& [kind, file] : items) {
        const std::vector<Gesture> gestures = Gestures(file);
        player.reset();
        // Open the window with another size for each file, so that it does not match the size saved by the
        // previous player.
        place.width += 10;
        Start();
        platform::Window& window = *vscreen.GetScreen()->Window();
        clock.Advance(2s);
        // Wait until the window has its position.
        Pass();
        window.MoveTo({place.x, place.y});
        Event size;
        size.kind = EventKind::Resize;
        size.area = {0, 0, place.width, place.height};
        desktop.Script(size);
        Pass();
        desktop.fileAnswers.push_back({{native + "/" + file}, 0});
        player->Command(PlayCommand::OpenFile);
        Pass();

        // Presentations play within a pass, so the test continues in later passes. Each step takes several
        // passes.
        std::deque<std::function<bool()>> steps;
        double before = 0;
        // Position while a message box is open.
        std::optional<double> resting;
        for (const Play state : {Play::Running, Play::Paused, Play::Stopped}) {
            for (const bool fullScreen : {false, true}) {
                for (const Gesture& gesture : gestures) {
                    const std::string name = std::string(file) + ", " +
                                             (state == Play::Running  ? "running"
                                              : state == Play::Paused ? "paused"
                                                                      : "stopped") +
                                             (fullScreen ? ", full screen: " : ": ") + gesture.name;
                    steps.push_back([=, this] { return Reach(state, fullScreen); });
                    steps.push_back([&, this, state] {
                        if (state != Play::Stopped)
                            static_cast<PlayCommands&>(*player).Set(PlayLevel::Position, 50);
                        return true;
                    });
                    steps.push_back([&, this] {
                        before = Position();
                        gesture.act();
                        return true;
                    });
                    steps.push_back([&, this, name] {
                        if (RequesterClass::OpenMessageBoxCount() == 0) return true;
                        if (!resting) {
                            resting = Position();
                            return false;
                        }
                        EXPECT_EQ(Position(), *resting) << name;
                        resting.reset();
                        Type(platform::key::Enter);
                        return false;
                    });
                    steps.push_back([&, this, name, state, fullScreen, kind = kind] {
                        const Effect& effect = gesture.effect;
                        Play expected = state == Play::Running  ? effect.running
                                        : state == Play::Paused ? effect.paused
                                                                : effect.stopped;
                        // Going to another scene also starts a presentation.
                        const bool startsScene = kind == Kind::Show && gesture.rewinds;
                        if (startsScene && state == Play::Paused) expected = Play::Running;
                        EXPECT_EQ(Now(), expected) << name;
                        EXPECT_EQ(IsFull(), fullScreen != gesture.togglesScreen) << name;
                        if (!IsFull()) {
                            EXPECT_TRUE(window.ClientArea() == place) << name;
                        }
                        const bool isStopped = expected == Play::Stopped;
                        EXPECT_GE(Position(), isStopped || gesture.rewinds ? 0 : before) << name;
                        EXPECT_LE(Position(), isStopped ? 0 : before + 50) << name;
                        return true;
                    });
                }
            }
        }
        // Initial state for the next player.
        steps.push_back([this] { return Reach(Play::Stopped, false); });
        int passes = 0;
        player->inEachPass = [&] {
            // Number of passes after which a step is complete.
            constexpr int Patience = 4;
            if (steps.empty() || ++passes % Patience != 0 || !steps.front()()) return;
            steps.pop_front();
        };
        for (int i = 0; i < 100000 && !steps.empty(); ++i) MainLoopPass();
        EXPECT_TRUE(steps.empty()) << file;
    }
}

} // namespace
} // namespace ambrel::playertest
