#include "players/full/tests/PlayerFixture.h"

namespace ambrel::playertest {
namespace {

TEST_F(FullPlayerTest, DrawsNothingWhileNothingChanges) {
    Start();
    Pass();
    ASSERT_TRUE(FindButton(PlayCommand::PlayOrStop));
    const platform::Window& window = *vscreen.GetScreen()->Window();
    const int shown = desktop.PresentCount(window);
    Pass(10);
    EXPECT_EQ(desktop.PresentCount(window), shown);
}

TEST_F(FullPlayerTest, PlaysAFilmAndWaitsForTheUser) {
    Start(StoredPath(Film("film.mkv")));
    EXPECT_EQ(playback.playing, 1);
    EXPECT_EQ(vscreen.GetScreenWidth(), 320) << "the window fits the film";
    EXPECT_EQ(vscreen.GetScreen()->Window()->Client().height, 160 + PlayControl::SizeOf(true).height)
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

TEST_F(FullPlayerTest, KeepsTheBarOffThePicture) {
    Start();
    platform::Window& window = *vscreen.GetScreen()->Window();
    const int barHeight = PlayControl::SizeOf(true).height;
    Show(1);
    const auto play = [&](const std::function<void()>& whilePlaying) {
        int passes = 0;
        player->whilePlaying = [&](PlaySession& session) {
            if (++passes < 5) return;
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
        EXPECT_EQ(window.Client().height, 480 + barHeight);
        EXPECT_EQ(vscreen.viewY, 0);
    });
    window.Maximise(true);
    const platform::Area whole = window.Client();
    play([&] {
        EXPECT_EQ(window.Client().height, whole.height);
        EXPECT_EQ(vscreen.viewX, (whole.width - 640) / 2);
        EXPECT_EQ(vscreen.viewY, (whole.height - barHeight - 480) / 2);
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
    Type('P');
    Pass(20);
    EXPECT_EQ(rounds, 4);
    EXPECT_EQ(playback.playing, 0);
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
    const int barHeight = PlayControl::SizeOf(true).height;
    const auto height = [] { return vscreen.GetScreen()->Window()->Client().height; };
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

    player->Command(PlayCommand::ToggleFullScreen);
    Pass();
    player.reset();
    Start();
    EXPECT_TRUE(vscreen.IsScreenMode(ScreenMode::Custom)) << "as the user left it";
}

TEST_F(FullPlayerTest, RemembersWhatTheUserChose) {
    Start();
    Press(PlayCommand::ToggleDetailed);
    Pass();
    EXPECT_FALSE(FindButton(PlayCommand::Forward)) << "the small bar";
    Click({600, 100}, PointerButton::Right);
    Pass();
    Press(PlayCommand::ToggleRepeat);
    Pass();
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
    EXPECT_EQ(value("PlayerWindowWidth"), "800");
    EXPECT_EQ(value("Status"), "Finished");
}

} // namespace
} // namespace ambrel::playertest
