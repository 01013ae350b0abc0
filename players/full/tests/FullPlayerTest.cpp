#include "engine/display/Bitmap.h"
#include "engine/gui/base/Depths.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/WindowPlace.h"
#include "engine/gui/controls/BoxObject.h"
#include "engine/host/log/Notifier.h"
#include "players/full/tests/PlayerFixture.h"
#include "tests/support/SoundRecorder.h"
#include "tests/support/Sounds.h"

#include <deque>
#include <fstream>
#include <map>

namespace ambrel::playertest {
namespace {

TEST_F(FullPlayerTest, DrawsNothingWhileNothingChanges) {
    Start();
    Pass();
    ASSERT_TRUE(FindButton(PlayCommand::PlayOrStop));
    const platform::Window& window = *vscreen.GetScreen()->Window();
    const int shown = desktop.ShownFrameCount(window);
    Pass(10);
    EXPECT_EQ(desktop.ShownFrameCount(window), shown);
}

/// While a page stands still, only the control bar changes, so only its area is drawn. Afterwards, the window
/// must look as if everything had been drawn.
TEST_F(FullPlayerTest, DrawsOnlyTheBarWhileAPageStandsStill) {
    Start();
    Show(1);
    Screen& screen = *vscreen.GetScreen();
    const platform::Window& window = *screen.Window();
    const Colour mark(1, 2, 3);
    GuiPtr<BoxObject> glass;
    platform::Snapshot before;
    int passes = 0, compared = 0;
    player->whilePlaying = [&](PlaySession& session) {
        if (!glass) {
            const GObject& bar = *FindButton(PlayCommand::PlayOrStop)->GetParent();
            // If this box were drawn twice without its background, it would become darker.
            glass = NewObject<BoxObject>(&screen, {tag::X(bar.GetX() + 150), tag::Y(bar.GetY() - 20),
                                                   tag::Z(depth::ToolTips), tag::Width(200), tag::Height(60),
                                                   tag::Alpha(128)});
        }
        Bitmap& bitmap = *screen.GetBitmap();
        const BitmapLock lock(bitmap);
        const platform::Snapshot shown = desktop.PictureOf(window);
        if (shown != before && bitmap.GetPixelColour(0, 0) == mark) {
            screen.Invalidate();
            screen.Draw();
            EXPECT_TRUE(desktop.PictureOf(window) == shown);
            ++compared;
        }
        // Only a complete frame replaces this pixel.
        bitmap.SetPixelColour(0, 0, mark);
        before = desktop.PictureOf(window);
        if (++passes == 60) session.Stop();
    };
    desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
    Type('O');
    Pass();
    Type('P');
    WaitUntil([&] { return passes > 0 && playback.playing == 0; });
    EXPECT_GT(compared, 3);
}

TEST_F(FullPlayerTest, PlaysAFilmAndWaitsForTheUser) {
    Start(StoredPath(Film("film.mkv")));
    EXPECT_EQ(playback.playing, 1);
    EXPECT_EQ(vscreen.GetScreenWidth(), 320) << "the window fits the film";
    EXPECT_EQ(vscreen.GetScreen()->Window()->ClientArea().height, 160 + PlayControl::PlayBarSize(true).height)
        << "and the bar below it";
    Press(PlayCommand::Pause);
    Pass();
    EXPECT_TRUE(playback.paused);
    Press(PlayCommand::Pause);
    Pass();
    EXPECT_FALSE(playback.paused);
    WaitUntil([] { return playback.playing == 0; });
    Type(platform::key::Enter);
    Pass();
    EXPECT_EQ(playback.playing, 1) << "again";
    Press(PlayCommand::PlayOrStop);
    Pass();
    EXPECT_EQ(playback.playing, 0);
}

TEST_F(FullPlayerTest, PlaysAFolderFromTheMenu) {
    std::filesystem::create_directory(native + "/films");
    Film("films/a.mkv");
    Film("films/b.mkv");
    Start();
    desktop.fileAnswers.push_back({{native + "/films"}, 0});
    Click({600, 100}, PointerButton::Right);
    Pass();
    Press(PlayCommand::OpenFolder);
    Pass();
    EXPECT_EQ(playback.playing, 0) << "loaded, not playing";
    Type('P');
    Pass();
    EXPECT_EQ(playback.playing, 1);
    Press(PlayCommand::Next);
    Pass();
    EXPECT_EQ(playback.playing, 1) << "the second film";
    Press(PlayCommand::Next);
    Pass();
    EXPECT_EQ(playback.playing, 0) << "no third one";
}

TEST_F(FullPlayerTest, AsksBeforeAPresentationStartsPrograms) {
    struct User : Notifier {
        int Ask(const WString&, const WString& text, const std::vector<WString>&) override {
            questions.push_back(text.ToUtf8());
            return Cancelled;
        }
        std::vector<std::string> questions;
    } user;
    const WString scores = folder + "scores.txt";
    fixture::Presentation show;
    show.variables = {{u"Score", u"10"}};
    show.scenes = {{.name = u"A", .endRule = 1}};
    show.scenes[0].programs[fixture::Birth] = {
        fixture::Variable(5, u"Score", u"", u"", scores.Utf16Text()),
        fixture::Execute(u"touch", (u"\"" + WString::FromUtf8(native + "/touched") + u"\"").Utf16Text()),
        fixture::EndPresentation()};
    show.Save(native + "/show.vzn");
    Start();
    Notifier::Use(&user);
    desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
    Type('O');
    Pass();
    Type('P');
    WaitUntil([&] { return !user.questions.empty(); });
    Pass();
    EXPECT_EQ(user.questions.size(), 1u);
    EXPECT_NE(user.questions[0].find("touched"), std::string::npos);
    EXPECT_TRUE(FileExists(scores)) << "its own file";
    EXPECT_FALSE(std::filesystem::exists(native + "/touched"));
    Notifier::Use(nullptr);
}

TEST_F(FullPlayerTest, SteersAPresentation) {
    Start();
    desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
    Show(3);
    Type('O');
    Pass();
    std::string scenes;
    int passes = 0;
    player->whilePlaying = [&](PlaySession& session) {
        const std::string name = session.CurrentScene()->GetName().ToUtf8();
        if (scenes.empty() || scenes.back() != name[0]) scenes += name, passes = 0;
        if (++passes == 5 && scenes != "ABA")
            Press(scenes == "AB" ? PlayCommand::Previous : PlayCommand::Next);
        if (passes == 5 && scenes == "ABA") Press(PlayCommand::PlayOrStop);
    };
    Type('P');
    Pass();
    EXPECT_EQ(scenes, "ABA");
    EXPECT_EQ(playback.playing, 0);
    EXPECT_TRUE(FindButton(PlayCommand::PlayOrStop)) << "the player stays";
}

TEST_F(FullPlayerTest, NextEndsTheVoiceOfAPage) {
    const std::vector<uint8_t> voice = fixture::Wave(3);
    Write("voice.wav", {voice.begin(), voice.end()});
    fixture::Presentation show{.width = 640, .height = 480};
    for (const char16_t* name : {u"A", u"B"})
        show.scenes.push_back(
            {.name = name, .programs = {{fixture::Birth, {fixture::Sound(0, u"voice.wav")}}}, .endRule = 1});
    show.Save(native + "/show.vzn");
    Start();
    desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
    Type('O');
    Pass();
    const fixture::SoundList sounds;
    player->whilePlaying = [&](PlaySession& session) {
        EXPECT_EQ(sounds.Playing(), "S");
        player->Command(session.CurrentScene()->GetName() == u"A" ? PlayCommand::Next
                                                                  : PlayCommand::PlayOrStop);
    };
    Type('P');
    Pass();
}

TEST_F(FullPlayerTest, ItsVolumeAndBalanceHoldForAllThatAPresentationPlays) {
    const auto listen = [] {
        const auto sound = std::make_shared<platform::PcmSound>();
        sound->samples.assign(10000, {9000, 9000});
        fixture::ManualSoundDevice device;
        const auto out = device.Open();
        out->Play(out->CreateVoice(sound), false);
        return fixture::Heard(device.Listen());
    };
    const auto open = [this](const std::string& name) {
        desktop.fileAnswers.push_back({{native + "/" + name}, 0});
        Type('O');
        Pass();
    };
    Start();
    Show(1);
    open("show.vzn");
    const fixture::Heard usual = listen();
    PlayCommands& commands = *player;
    commands.Set(PlayLevel::Volume, 0.5);
    commands.Set(PlayLevel::Balance, 0.25);
    const fixture::Heard softer = listen();
    EXPECT_NEAR(softer.left / usual.left, platform::GainFromVolume(0.5), 0.03);
    EXPECT_NEAR(softer.right / softer.left, 0.5, 0.01);
    Film("film.mkv");
    open("film.mkv");
    EXPECT_EQ(listen().left, usual.left) << "a film has them itself";
}

TEST_F(FullPlayerTest, KeepsTheBarOffThePicture) {
    Start();
    platform::Window& window = *vscreen.GetScreen()->Window();
    const int barHeight = PlayControl::PlayBarSize(true).height;
    Show(1);
    const auto play = [&](const std::function<void()>& whilePlaying) {
        int passes = 0;
        player->whilePlaying = [&](PlaySession& session) {
            if (++passes < 5) return;
            EXPECT_EQ(vscreen.GetScreen()->GetBackgroundColour(), Colour(255, 255, 255)) << "the scene's";
            whilePlaying();
            session.state.events |= play::Stop;
        };
        desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
        Type('O');
        Pass();
        Type('P');
        Pass();
        EXPECT_GE(passes, 5);
    };
    play([&] {
        EXPECT_EQ(window.ClientArea().height, 480 + barHeight);
        EXPECT_EQ(vscreen.viewY, 0);
    });
    window.Maximise(true);
    const platform::Area whole = window.ClientArea();
    play([&] {
        EXPECT_EQ(window.ClientArea().height, whole.height);
        EXPECT_EQ(vscreen.scaleY, (whole.height - barHeight) / 480.0);
        EXPECT_EQ(vscreen.viewY, 0);
        EXPECT_NEAR(vscreen.viewX, (whole.width - 640 * vscreen.scaleX) / 2, 1);
    });
}

TEST_F(FullPlayerTest, RepeatsUntilStopped) {
    fixture::Presentation show;
    show.scenes = {{.name = u"A", .endRule = 0}};
    const std::vector<uint8_t> bytes = show.Write();
    Write("short.vzn", {bytes.begin(), bytes.end()});
    ASSERT_TRUE(MakeRegistryRoot(MakerKey));
    SetRegistryValue("PlayLoop", "yes");
    Start();
    int rounds = 0;
    player->whilePlaying = [&](PlaySession& session) {
        if (++rounds == 4) session.state.events |= play::Stop;
    };
    desktop.fileAnswers.push_back({{native + "/short.vzn"}, 0});
    Type('O');
    Pass();
    const Colour idle = vscreen.GetScreen()->GetBackgroundColour();
    player->inEachPass = [&] {
        if (rounds == 0 || rounds == 4) return;
        EXPECT_EQ(vscreen.GetScreen()->GetBackgroundColour(), Colour()) << "between two rounds";
    };
    Type('P');
    Pass(20);
    EXPECT_EQ(rounds, 4);
    EXPECT_EQ(playback.playing, 0);
    EXPECT_NE(idle, Colour());
    EXPECT_EQ(vscreen.GetScreen()->GetBackgroundColour(), idle);
}

/// Otherwise, a memory stick could not be ejected until the player is closed.
TEST_F(FullPlayerTest, IsInTheFolderOfAPresentationOnlyWhileItPlays) {
    Start();
    Show(1);
    desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
    Type('O');
    Pass();
    int rounds = 0;
    player->whilePlaying = [&](PlaySession& session) {
        ++rounds;
        EXPECT_EQ(CurrentFolder() + "\\", folder);
        session.state.events |= play::Stop;
    };
    for (const int round : {1, 2}) {
        Type('P');
        WaitUntil([&] { return rounds == round && !PlaySession::Current(); });
        EXPECT_NE(CurrentFolder() + "\\", folder);
    }
}

TEST_F(FullPlayerTest, AListGoesOnPastPresentationsAndWhatCannotBePlayed) {
    fixture::Presentation show;
    show.scenes = {{.name = u"A", .endRule = 0}};
    const std::vector<uint8_t> bytes = show.Write();
    Write("short.vzn", {bytes.begin(), bytes.end()});
    Film("film.mkv");
    Write("list.vzu", "Repeat\n\"short.vzn\"\n\"gone.mkv\"\n\"photo.jpg\"\n\"film.mkv\"\n");
    Start(folder + "list.vzu");
    WaitUntil([] { return playback.playing == 1 && !PlaySession::Current(); });
    int passes = 0;
    player->whilePlaying = [&](PlaySession&) {
        if (++passes == 1) Type(platform::key::Escape);
    };
    WaitUntil([&] { return passes > 0; });
    Pass(30);
    EXPECT_EQ(playback.playing, 0) << "stopped by the user";

    player.reset();
    Write("broken.vzu", "Repeat\n\"gone.mkv\"\n\"photo.jpg\"\n");
    Start(folder + "broken.vzu");
    Pass(10);
    EXPECT_EQ(playback.playing, 0);
}

TEST_F(FullPlayerTest, TheWindowKeepsTheSizeOfWhatItShows) {
    const int barHeight = PlayControl::PlayBarSize(true).height;
    const auto height = [] { return vscreen.GetScreen()->Window()->ClientArea().height; };
    for (int start = 0; start < 2; ++start) {
        Start();
        EXPECT_EQ(height(), 600);
        Type('H');
        Pass();
        EXPECT_EQ(height(), 600 - barHeight);
        player.reset();
    }
    Start(StoredPath(Film("small.mkv")));
    Film("large.mkv", 640, 360);
    player->Command(PlayCommand::ToggleFullScreen);
    Pass();
    const int whole = vscreen.GetScreenWidth();
    desktop.fileAnswers.push_back({{native + "/large.mkv"}, 0});
    Type('O');
    Pass();
    EXPECT_EQ(vscreen.GetScreenWidth(), whole);
    player->Command(PlayCommand::ToggleFullScreen);
    Pass();
    EXPECT_EQ(height(), 360 + barHeight);
    for (const GObject* object : GObject::All())
        if (dynamic_cast<const PlayControl*>(object)) {
            EXPECT_EQ(object->GetY(), 360) << "whole also where the window's height is odd";
        }

    player->Command(PlayCommand::ToggleFullScreen);
    Pass();
    player.reset();
    Start();
    EXPECT_TRUE(vscreen.IsScreenMode(ScreenMode::Custom)) << "as the user left it";
}

TEST_F(FullPlayerTest, AListGoesBothWaysPastWhatCannotBePlayed) {
    for (const int size : {300, 400}) Film(std::to_string(size) + ".mkv", size);
    Write("list.vzu", "\n\"300.mkv\"\n\"gone.mkv\"\n\"400.mkv\"\n\"gone.mkv\"\n");
    const auto playsAfter = [&](PlayCommand command) {
        player->Command(command);
        Pass(5);
        return playback.playing ? vscreen.GetScreenWidth() : 0;
    };
    Start(folder + "list.vzu");
    EXPECT_EQ(vscreen.GetScreenWidth(), 300);
    EXPECT_EQ(playsAfter(PlayCommand::NextTrack), 400);
    EXPECT_EQ(playsAfter(PlayCommand::PreviousTrack), 300);
    EXPECT_EQ(playsAfter(PlayCommand::PreviousTrack), 300) << "which is the first";
    EXPECT_EQ(playsAfter(PlayCommand::NextTrack), 400);
    EXPECT_EQ(playsAfter(PlayCommand::NextTrack), 0) << "nothing follows";
    EXPECT_EQ(playsAfter(PlayCommand::PreviousTrack), 300);

    player->Command(PlayCommand::ToggleRepeat);
    player.reset();
    Start(folder + "list.vzu");
    EXPECT_EQ(playsAfter(PlayCommand::NextTrack), 400);
    WaitUntil(
        [] { return playback.playing && vscreen.GetScreenWidth() == 300; }); // the presentation starts again
}

TEST_F(FullPlayerTest, PlaysFromWhereTheSliderStands) {
    fixture::TestFilm::Write(native + "/film.mkv", {.pictures = 30, .rate = 1, .soundRate = 0});
    Start(folder + "film.mkv");
    PlayCommands& commands = *player;
    player->Command(PlayCommand::Stop);
    Pass();
    EXPECT_EQ(commands.Get(PlayLevel::Position), 0);
    commands.Set(PlayLevel::Position, 50);
    player->Command(PlayCommand::Play);
    Pass();
    EXPECT_NEAR(commands.Get(PlayLevel::Position), 50, 3);
    player->Command(PlayCommand::Next);
    Pass();
    EXPECT_NEAR(commands.Get(PlayLevel::Position), 50, 6) << "nothing comes next";
}

TEST_F(FullPlayerTest, WhoDragsToTheEndOfAFilmSkipsOnlyThatOne) {
    for (const char* name : {"640", "642", "644"})
        fixture::TestFilm::Write(native + "/" + name + ".mkv",
                                 {.pictures = 30, .width = std::stoi(name), .rate = 1, .soundRate = 0});
    Write("list.vzu", "\n\"640.mkv\"\n\"642.mkv\"\n\"644.mkv\"\n");
    Start(folder + "list.vzu");
    const auto slider = std::ranges::find(GObject::All(), ObjectType::Slider, &GObject::GetType);
    ASSERT_NE(slider, GObject::All().end());
    const platform::Point start{static_cast<int>((*slider)->ScreenX()) + 4,
                                static_cast<int>((*slider)->ScreenY() + (*slider)->GetHeight() / 2)};
    const platform::Point end{start.x + 300, start.y};
    desktop.Script({Event::Pointer(EventKind::PointerMove, start),
                    Event::Pointer(EventKind::PointerDown, start, PointerButton::Left)});
    Pass();
    desktop.Script(Event::Pointer(EventKind::PointerMove, end));
    WaitUntil([] { return playback.playing && vscreen.GetScreenWidth() == 642; });
    desktop.Script(Event::Pointer(EventKind::PointerUp, end, PointerButton::Left));
    Pass(10);
    EXPECT_EQ(vscreen.GetScreenWidth(), 642);
}

TEST_F(FullPlayerTest, AStillPictureTakesItsTime) {
    Write("still.gif",
          std::string("GIF87a\1\0\1\0\x80\0\0\0\0\0\xff\xff\xff,\0\0\0\0\1\0\1\0\0\2\2D\1\0;", 35));
    Start(folder + "still.gif");
    const PlayCommands& commands = *player;
    double position = commands.Get(PlayLevel::Position);
    for (int pass = 0; pass < 20; ++pass) {
        Pass(1);
        const double before = std::exchange(position, commands.Get(PlayLevel::Position));
        EXPECT_GE(position, before);
    }
    EXPECT_GT(position, 0);
    EXPECT_EQ(playback.playing, 1);
}

/// Settings of the editor and defaults for new presentations do not affect the player.
TEST_F(FullPlayerTest, OnlyThePresentationThatPlaysSaysHow) {
    platform::ManualClock clock;
    const platform::ClockInUse clockInUse(clock);
    std::ofstream(NativePath("c:\\ambrel.prf")) << "[System]\nLocation=\"Custom\"\n";
    MakeRegistryRoot(MakerKey);
    SetRegistryValue("HidePlayControl", "true");
    Show(2);

    using Properties = PresentationProperties;
    const auto play = [&](bool Properties::*option, bool fromFullScreen) {
        Vision show;
        show.Load(folder + "show.vzn", false);
        if (option) show.properties.*option = !(show.properties.*option);
        show.Save(folder + "asks.vzn");
        player.reset();
        Start();
        EXPECT_TRUE(FindButton(PlayCommand::PlayOrStop));
        EXPECT_TRUE(vscreen.IsScreenMode(ScreenMode::Windowed));
        const platform::Window& window = *vscreen.GetScreen()->Window();
        if (fromFullScreen) player->Command(PlayCommand::ToggleFullScreen);
        Pass();
        desktop.fileAnswers.push_back({{native + "/asks.vzn"}, 0});
        player->Command(PlayCommand::OpenFile);
        Pass();

        std::map<std::string, int> seen;
        std::deque<std::function<void()>> steps = {
            [&] { player->Command(PlayCommand::Play); },
            [&] {
                seen["screen"] = vscreen.IsScreenMode(ScreenMode::Windowed);
                seen["bar"] = FindButton(PlayCommand::PlayOrStop) != nullptr;
                seen["frame"] = !(window.OuterArea() == window.ClientArea());
                seen["place"] = window.ClientArea().x > 10; // the window is not at the edge of the screen
                Type(platform::key::Space);
            },
            [&] {
                seen["space"] = playback.paused;
                if (playback.paused) player->Command(PlayCommand::Pause);
            },
            [&] { Type(platform::key::Right); },
            [&] {
                seen["arrow"] = PlaySession::Current()->CurrentScene()->GetName()[0];
                Type(platform::key::Escape);
            },
            [&] {
                seen["escape"] = playback.playing;
                player->Command(PlayCommand::Stop);
            }};
        int passes = 0;
        player->inEachPass = [&] {
            constexpr int Patience = 5; // passes of the main loop between two steps
            if (steps.empty() || ++passes % Patience != 0) return;
            const auto step = std::move(steps.front());
            steps.pop_front();
            step();
        };
        WaitUntil([&] { return steps.empty(); });
        Pass(5);
        player->inEachPass = nullptr;
        if (fromFullScreen) WindowPlace::SaveFullScreenMode(false); // restore the initial state
        return seen;
    };
    const std::map<std::string, int> usual = play(nullptr, false), usualFull = play(nullptr, true);
    const struct {
        const char* name;
        bool Properties::*option;
        const char* effect; ///< empty if the option is stored but has no effect
    } cases[] = {
        {"Maintain Aspect Ratio", &Properties::maintainAspect, ""},
        {"Use Screen Sizes", &Properties::useScreenSizes, ""},
        {"Ignore Escape Key", &Properties::ignoreEscapeKey, "escape"},
        {"Ignore Cursor Keys", &Properties::ignoreCursorKeys, "arrow"},
        {"Ignore Space Bar", &Properties::ignoreSpaceBar, "space"},
        {"Force FullScreen", &Properties::forceFullScreen, "screen"},
        {"Force Windowed", &Properties::forceWindowed, "screen"},
        {"Hide Play Control", &Properties::hidePlayControl, "bar"},
        {"Center Play Window", &Properties::centrePlayWindow, "place"},
        {"Hide Play Window Frame", &Properties::hidePlayWindowFrame, "frame"},
    };
    for (const auto& [name, option, effect] : cases) {
        const bool fromFullScreen = option == &Properties::forceWindowed;
        const auto seen = play(option, fromFullScreen);
        const auto& before = fromFullScreen ? usualFull : usual;
        if (*effect)
            EXPECT_NE(seen.at(effect), before.at(effect)) << name;
        else
            EXPECT_EQ(seen, before) << name;
    }
}

TEST_F(FullPlayerTest, TheBarSkipsNoSceneOfAPresentationThatIgnoresCursorKeys) {
    Show(3);
    Vision quiz;
    quiz.Load(folder + "show.vzn", false);
    quiz.properties.ignoreCursorKeys = true;
    quiz.Save(folder + "quiz.vzn");
    Film("film.mkv");
    Write("list.vzu", "\n\"quiz.vzn\"\n\"film.mkv\"\n");
    for (const bool isInList : {false, true}) {
        player.reset();
        Start();
        int passes = 0;
        player->whilePlaying = [&](PlaySession& session) {
            EXPECT_EQ(session.CurrentScene()->GetName(), "A");
            if (++passes == 5) {
                EXPECT_TRUE(FindButton(PlayCommand::Previous)->TestFlags(FLAG_DISABLED)) << isInList;
                EXPECT_EQ(FindButton(PlayCommand::Next)->TestFlags(FLAG_DISABLED), !isInList);
                player->Command(PlayCommand::Previous);
            }
            if (passes == 10) player->Command(PlayCommand::Next);
            if (passes == 15) session.Stop();
        };
        desktop.fileAnswers.push_back({{native + (isInList ? "/list.vzu" : "/quiz.vzn")}, 0});
        Type('O');
        Pass();
        Type('P');
        Pass(5);
        EXPECT_EQ(passes < 15, isInList);
        EXPECT_EQ(playback.playing, isInList) << "the film";
    }
}

TEST_F(FullPlayerTest, ItsMenuTakesNoClickOfAPresentation) {
    const struct {
        const char* what;
        std::optional<EventCode> used;
        bool opens;
    } cases[] = {
        {"no use", {}, true}, {"press", event::RightDown, false}, {"release", event::RightUp, false}};
    for (const auto& row : cases) {
        fixture::Presentation show{.width = 640, .height = 480};
        show.scenes = {{.name = u"A", .endRule = 1}, {.name = u"B", .endRule = 1}};
        show.scenes[0].programs[event::LeftUp] = {fixture::Scene(0)};
        if (row.used) show.scenes[0].programs[*row.used] = {fixture::Hide(u"Nobody")};
        show.Save(native + "/show.vzn");
        player.reset();
        Start();
        int passes = 0;
        player->whilePlaying = [&](PlaySession& session) {
            if (++passes == 5) Click({300, 200}, PointerButton::Right);
            if (passes == 10) {
                EXPECT_EQ(MenuObject::OpenMenu() != nullptr, row.opens) << row.what;
                Click({20, 20});
            }
            if (passes == 15) {
                EXPECT_FALSE(MenuObject::OpenMenu());
                EXPECT_EQ(session.CurrentScene()->GetName(), row.opens ? "A" : "B")
                    << "the click closes the menu";
                session.Stop();
            }
        };
        desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
        Type('O');
        Pass();
        Type('P');
        Pass(5);
        EXPECT_GE(passes, 15);
    }
}

TEST_F(FullPlayerTest, APresentationLeavesNothingOfItsWindowBehind) {
    Show(1);
    Vision show;
    show.Load(folder + "show.vzn", false);
    show.properties.forceFullScreen = show.properties.hidePlayControl = true;
    show.Save(folder + "full.vzn");
    show.password.Set("balloon", PasswordMode::ToPlay);
    show.Save(folder + "secret.vzn");
    Start(StoredPath(Film("film.mkv")));
    const platform::Area window = vscreen.GetScreen()->Window()->ClientArea();
    const auto open = [&](const char* name) {
        desktop.fileAnswers.push_back({{native + "/" + name}, 0});
        player->Command(PlayCommand::OpenFile);
        Pass();
    };
    open("full.vzn");
    EXPECT_TRUE(vscreen.IsScreenMode(ScreenMode::Custom));
    open("film.mkv");
    EXPECT_TRUE(vscreen.GetScreen()->Window()->ClientArea() == window);
    EXPECT_TRUE(FindButton(PlayCommand::PlayOrStop));

    player->Command(PlayCommand::Play);
    int asked = 0;
    player->inEachPass = [&] {
        if (ExclusiveObjects.empty() || ++asked % 3 != 0) return;
        EXPECT_FALSE(vscreen.IsScreenMode(ScreenMode::Custom));
        Type(platform::key::Escape);
    };
    open("secret.vzn");
    EXPECT_GT(asked, 0);
    EXPECT_EQ(playback.playing, 1) << "the film goes on";
    EXPECT_FALSE(vscreen.IsScreenMode(ScreenMode::Custom));
}

TEST_F(FullPlayerTest, PlayAsksAgainForAPassword) {
    Show(1);
    Vision show;
    show.Load(folder + "show.vzn", false);
    show.password.Set("balloon", PasswordMode::ToPlay);
    show.Save(folder + "secret.vzn");
    Start();
    int asked = 0;
    player->inEachPass = [&] {
        if (ExclusiveObjects.empty()) return;
        ++asked;
        Type(platform::key::Escape);
    };
    player->Command(PlayCommand::Play);
    Pass();
    EXPECT_EQ(asked, 0) << "no file was opened";
    desktop.fileAnswers.push_back({{native + "/secret.vzn"}, 0});
    player->Command(PlayCommand::OpenFile);
    Pass();
    for (int time = 0; time < 2; ++time) {
        EXPECT_GT(std::exchange(asked, 0), 0) << time;
        player->Command(PlayCommand::Play);
        Pass();
    }
}

TEST_F(FullPlayerTest, TheDesktopsOwnKeyLeadsToTheSameFullScreen) {
    desktop.monitors.push_back({"Projector", {1920, 0, 1024, 768}, {}, {}});
    Start(StoredPath(Film("film.mkv")));
    platform::Window& window = *vscreen.GetScreen()->Window();
    window.MoveTo({2000, 50});
    const platform::Area place = window.ClientArea();
    for (const bool keyLeads : {true, false}) {
        for (const bool isKey : {keyLeads, !keyLeads}) {
            if (isKey)
                desktop.PressFullScreenKey(window);
            else
                player->Command(PlayCommand::ToggleFullScreen);
            Pass();
            EXPECT_EQ(vscreen.IsScreenMode(ScreenMode::Custom), window.IsFullScreen());
            EXPECT_EQ(vscreen.GetScreenWidth(), window.IsFullScreen() ? 1024 : place.width);
        }
        EXPECT_EQ(window.ClientArea(), place);
    }
}

TEST_F(FullPlayerTest, WhatIsTooLargeForAWindowFillsTheScreen) {
    Show(1);
    desktop.monitors.front().area = {0, 0, 640, 480};
    Start(StoredPath(Film("film.mkv")));
    for (const char* name : {"show.vzn", "film.mkv"}) {
        desktop.fileAnswers.push_back({{native + "/" + name}, 0});
        player->Command(PlayCommand::OpenFile);
        Pass();
        EXPECT_EQ(vscreen.IsScreenMode(ScreenMode::Custom), WString(name) == "show.vzn");
    }
}

TEST_F(FullPlayerTest, ACanvasLargerThanTheMonitorDoesNotReduceTheControls) {
    const struct {
        platform::Size canvas;
        int fineness;
        platform::Size screen;
    } cases[] = {
        {{800, 600}, 1, {800, 692}},
        {{3840, 2160}, 1, {1920, 1080}},
        {{1080, 1920}, 1, {1920, 1080}},
        {{3840, 2160}, 2, {3840, 2160}}, // 4K monitor with 200 %
    };
    for (const auto& [canvas, fineness, screen] : cases) {
        fixture::Presentation show{.width = canvas.width, .height = canvas.height};
        show.scenes = {{.name = u"A"}};
        show.Save(native + "/show.vzn");
        desktop.fineness = fineness;
        player.reset();
        Start();
        desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
        player->Command(PlayCommand::OpenFile);
        Pass();
        if (vscreen.IsScreenMode(ScreenMode::Windowed)) player->Command(PlayCommand::ToggleFullScreen);
        Pass();
        EXPECT_EQ(vscreen.GetScreenWidth(), screen.width) << canvas.width << " x " << canvas.height;
        EXPECT_EQ(vscreen.GetScreenHeight(), screen.height) << canvas.width << " x " << canvas.height;
    }
}

TEST_F(FullPlayerTest, TheWindowStaysOnTheMonitorWhenTheBarAppears) {
    desktop.monitors.front().area = {0, 0, 1366, 768};
    Show(1);
    Vision show;
    show.Load(folder + "show.vzn", false);
    show.properties.canvasWidth = 1920, show.properties.canvasHeight = 1080;
    show.properties.hidePlayControl = true;
    show.Save(folder + "show.vzn");
    Start();
    int passes = 0;
    player->whilePlaying = [&](PlaySession& session) {
        if (++passes == 5) player->Command(PlayCommand::ToggleFullScreen);
        if (passes == 10) session.Stop();
    };
    desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
    player->Command(PlayCommand::OpenFile);
    Pass();
    player->Command(PlayCommand::Play);
    WaitUntil([&] { return passes >= 10 && playback.playing == 0; });
    Pass();
    EXPECT_TRUE(FindButton(PlayCommand::PlayOrStop));
    EXPECT_TRUE(vscreen.IsScreenMode(ScreenMode::Windowed));
    EXPECT_LE(vscreen.GetScreen()->Window()->OuterArea().Bottom(), 768);
}

TEST_F(FullPlayerTest, TheBarComesBackWhereItWasOnTheFullScreen) {
    Start(StoredPath(Film("film.mkv")));
    const auto toggle = [&] {
        player->Command(PlayCommand::ToggleFullScreen);
        Pass();
    };
    const auto place = [&] {
        const GObject* button = FindButton(PlayCommand::PlayOrStop);
        return platform::Point{static_cast<int>(button->ScreenX()), static_cast<int>(button->ScreenY())};
    };
    toggle();
    const platform::Point from = place(), grip{from.x, from.y - 40};
    desktop.Script({Event::Pointer(EventKind::PointerMove, grip),
                    Event::Pointer(EventKind::PointerDown, grip, PointerButton::Left),
                    Event::Pointer(EventKind::PointerMove, {grip.x + 500, grip.y - 300})});
    Pass();
    desktop.Script(Event::Pointer(EventKind::PointerUp, {grip.x + 500, grip.y - 300}, PointerButton::Left));
    Pass();
    const platform::Point moved = place();
    EXPECT_EQ(moved.x, from.x + 500);
    Type(platform::key::Escape);
    Pass();
    EXPECT_TRUE(vscreen.IsScreenMode(ScreenMode::Windowed));
    EXPECT_FALSE(place() == moved);
    toggle();
    EXPECT_TRUE(place() == moved);
}

TEST_F(FullPlayerTest, RemembersWhatTheUserChose) {
    Start();
    const auto isTicked = [](PlayCommand command) {
        for (const GObject* object : GObject::All())
            if (const auto* menu = dynamic_cast<const MenuObject*>(object))
                if (menu->IsItemTicked(static_cast<int>(command))) return true;
        return false;
    };
    EXPECT_TRUE(isTicked(PlayCommand::ToggleDetailed));
    Press(PlayCommand::ToggleDetailed);
    Pass();
    EXPECT_FALSE(FindButton(PlayCommand::Forward)) << "the small bar";
    EXPECT_FALSE(isTicked(PlayCommand::ToggleDetailed));
    Click({600, 100}, PointerButton::Right);
    Pass();
    Press(PlayCommand::ToggleRepeat);
    Pass();
    SetRegistryValue("PlayRandom", "true"); // simulates another running player
    Press(PlayCommand::Quit);
    Pass();
    EXPECT_FALSE(ProgramRunning);
    player.reset();
    const auto value = [](const char* name) {
        WString text;
        GetRegistryValue(name, text);
        return text.ToUtf8();
    };
    EXPECT_EQ(value("PlayDetailed"), "false");
    EXPECT_EQ(value("PlayLoop"), "true");
    EXPECT_EQ(value("PlayRandom"), "true");
    EXPECT_EQ(value("PlayerWindowWidth"), "800");
    EXPECT_EQ(value("Status"), "Finished");
}

TEST_F(FullPlayerTest, WhatIsDroppedOnItPlays) {
    Start();
    const auto drop = [&](std::vector<std::string> names) {
        Event event;
        event.kind = EventKind::Drop;
        event.names = std::move(names);
        desktop.Script(event);
        Pass(5);
        return playback.playing ? vscreen.GetScreenWidth() : 0;
    };
    EXPECT_EQ(drop({Film("300.mkv", 300)}), 300);
    EXPECT_EQ(drop({Film("400.mkv", 400), native + "/gone.mkv", Film("500.mkv", 500)}), 400);
    player->Command(PlayCommand::NextTrack);
    Pass(5);
    EXPECT_EQ(vscreen.GetScreenWidth(), 500);

    std::filesystem::create_directories(native + "/more");
    Film("more/600.mkv", 600);
    EXPECT_EQ(drop({native + "/more", native + "/400.mkv"}), 600);
    player->Command(PlayCommand::NextTrack);
    Pass(5);
    EXPECT_EQ(vscreen.GetScreenWidth(), 400);

    Start(folder + "more");
    EXPECT_EQ(playback.playing, 1) << "as what it is started with";
    EXPECT_EQ(vscreen.GetScreenWidth(), 600);
}

TEST_F(FullPlayerTest, ACalledPresentationIsSeenWhole) {
    fixture::Presentation called{.width = 1600, .height = 900};
    fixture::Actor whole = fixture::Image(u"Whole", (folder + "blue.png").Utf16Text());
    for (fixture::Point& point : whole.path.points)
        point.x = 800, point.y = 450, point.width = 1600, point.height = 900;
    Bitmap blue;
    blue.Create({.width = 16, .height = 9});
    blue.FillRect(Rect(0, 0, 16, 9), Colour(0, 0, 255));
    blue.Write(folder + "blue.png");
    called.scenes = {{.name = u"Called", .actors = {whole}, .endRule = 1}};
    called.Save(native + "/called.vzn");
    fixture::Presentation menu{.width = 640, .height = 480};
    menu.scenes = {{.name = u"Menu", .endRule = 1}};
    menu.scenes[0].programs[fixture::Birth] = {
        fixture::PlayPresentation((folder + "called.vzn").Utf16Text())};
    menu.Save(native + "/menu.vzn");
    Start();
    const platform::Window& window = *vscreen.GetScreen()->Window();
    int passes = 0;
    player->whilePlaying = [&](PlaySession& session) {
        if (session.Depth() == 1 && passes > 0) {
            EXPECT_EQ(vscreen.GetScreenWidth(), 640);
            session.Stop();
        }
        if (session.Depth() == 1) return;
        if (++passes == 5) {
            const platform::Snapshot picture = desktop.PictureOf(window);
            EXPECT_EQ(picture.At(1, 61), 0x0000FFu);
            EXPECT_EQ(picture.At(638, 418), 0x0000FFu);
            player->Command(PlayCommand::ToggleFullScreen);
        }
        if (passes == 10) {
            EXPECT_EQ(vscreen.GetScreenWidth(), 1600);
            EXPECT_EQ(desktop.PictureOf(window).At(1597, 897), 0x0000FFu);
            session.Stop();
        }
    };
    desktop.fileAnswers.push_back({{native + "/menu.vzn"}, 0});
    Type('O');
    Pass();
    Type('P');
    WaitUntil([&] { return passes >= 10 && playback.playing == 0; });
}

TEST_F(FullPlayerTest, EscapeLeadsFromALessonBackToItsMenu) {
    fixture::Presentation lesson;
    lesson.scenes = {{.name = u"L", .endRule = 1}};
    lesson.Save(native + "/lesson.vzn");
    const struct {
        const char* what;
        bool isIgnored, endsMenu;
        const char* seen;
    } cases[] = {
        {"called", false, false, "LM"},
        {"called by a menu that ignores it", true, false, "Lstopped"},
        {"in the menu's place", false, true, "L"},
    };
    for (const auto& [what, isIgnored, endsMenu, expected] : cases) {
        fixture::Presentation menu{.ignoreEscape = isIgnored};
        menu.scenes = {{.name = u"M", .endRule = 1}};
        menu.scenes[0].programs[fixture::Birth] = {
            fixture::PlayPresentation((folder + "lesson.vzn").Utf16Text(), false, endsMenu)};
        menu.Save(native + "/menu.vzn");
        player.reset();
        Start();
        std::string seen;
        char scene = 0;
        int passes = 0;
        player->whilePlaying = [&](PlaySession& session) {
            const auto name = static_cast<char>(session.CurrentScene()->GetName()[0]);
            if (std::exchange(scene, name) != name) passes = 0;
            if (++passes == 5) seen += name;
            if (passes == 10) Type(platform::key::Escape);
            if (passes == 20) player->Command(PlayCommand::Stop), seen += "stopped";
        };
        desktop.fileAnswers.push_back({{native + "/menu.vzn"}, 0});
        Type('O');
        Pass();
        Type('P');
        WaitUntil([&] { return !seen.empty() && playback.playing == 0; });
        EXPECT_EQ(seen, expected) << what;
    }
}

TEST_F(FullPlayerTest, AFilmUsesAllPixelsOfTheMonitor) {
    desktop.fineness = 2;
    Start(StoredPath(Film("film.mkv", 1920, 1080)));
    const platform::Window& window = *vscreen.GetScreen()->Window();
    player->Command(PlayCommand::ToggleFullScreen);
    Pass();
    EXPECT_EQ(vscreen.GetScreenWidth(), 1920) << "the bar keeps its size";
    EXPECT_EQ(desktop.PictureOf(window).width, 3840);
    Show(1);
    desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
    player->Command(PlayCommand::OpenFile);
    Pass();
    EXPECT_EQ(desktop.PictureOf(window).width, 640);
}

/// The message that the film has ended arrives while the user starts the next one.
TEST_F(FullPlayerTest, AFilmMayEndInThePassInWhichItIsLeft) {
    std::filesystem::create_directory(native + "/films");
    for (const char* name : {"films/a.mkv", "films/b.mkv", "films/c.mkv"}) Film(name);
    Start();
    desktop.fileAnswers.push_back({{native + "/films"}, 0});
    player->Command(PlayCommand::OpenFolder);
    Pass();
    Type('P');
    Pass();
    const auto film = std::ranges::find(GObject::All(), ObjectType::Media, &GObject::GetType);
    ASSERT_NE(film, GObject::All().end());
    PostGUIMessage(*film, *film, MSG_TIMERDRAW);
    player->Command(PlayCommand::Next);
    Pass();
    EXPECT_EQ(playback.playing, 1);
}

} // namespace
} // namespace ambrel::playertest
