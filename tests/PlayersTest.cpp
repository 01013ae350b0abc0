// Starts the real players as if no user were present.

#include "engine/actors/Actor.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/Folders.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"
#include "engine/presentation/publishing/Publish.h"
#include "tests/support/FakePrograms.h"
#include "tests/support/PresentationWriter.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sys/wait.h>

namespace ambrel {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

const std::string Suite = AMBREL_SUITE;

struct Outcome {
    int exitCode = 0;
    std::string output;
};

class PlayersTest : public testing::Test {
protected:
    PlayersTest() : folder_(fs::temp_directory_path() / ("ambrel-players-" + std::to_string(getpid()))) {
        fs::create_directories(folder_);
    }
    ~PlayersTest() override { fs::remove_all(folder_); }

    /// Runs a program with an empty home folder, as on its first start.
    Outcome Run(const std::string& program, const std::string& file = "",
                const std::string& limit = "timeout 600",
                const std::string& display = "SDL_VIDEODRIVER=dummy") const {
        const std::string command = "cd / && env -i HOME='" + (folder_ / "home").string() +
                                    "' AMBREL_UNATTENDED=1 SDL_AUDIODRIVER=dummy " + display + ' ' + limit +
                                    " '" + program + "' " + (file.empty() ? "" : "'" + file + "'") + " 2>&1";
        Outcome outcome;
        FILE* pipe = popen(command.c_str(), "r");
        char text[500];
        while (fgets(text, sizeof text, pipe)) outcome.output += text;
        outcome.exitCode = WEXITSTATUS(pclose(pipe));
        return outcome;
    }

    /// Loads the sample "lake" and shortens its scenes to a tenth of a second.
    static void LoadHastyLake(Vision& lake) {
        lake.Load(StoredPath(Suite + "/samples/lake.vzn"));
        for (const auto& scene : lake.Scenes()) {
            scene->endRule = EndRule::AtOnce;
            for (Actor* actor : scene->Actors()) actor->FirstPath()->SetPathTime(0.1);
        }
    }
    std::string Write(const std::string& name, const std::string& text) const {
        std::ofstream(folder_ / name, std::ios::binary) << text;
        return (folder_ / name).string();
    }

    const fs::path folder_;
};

TEST_F(PlayersTest, TellTheirOptionsAndNothingElse) {
    for (const char* program :
         {"/AmbrelMedia", "/AmbrelPlay", "/AmbrelPlayer", "/data/SoloRunner", "/setupfinish"}) {
        const Outcome help = Run(Suite + program, "--help"), version = Run(Suite + program, "--version");
        EXPECT_EQ(help.exitCode + version.exitCode, 0) << program;
        EXPECT_TRUE(help.output.starts_with(fs::path(program).filename().string())) << help.output;
        EXPECT_THAT(version.output, HasSubstr(" version ")) << program;
        EXPECT_EQ(std::ranges::count(version.output, '\n'), 1) << version.output;
    }
    EXPECT_FALSE(fs::exists(folder_ / "home/.local/share/ambrel/ablog.log"))
        << "these options must not create or replace a log file";
}

TEST_F(PlayersTest, PlayAPresentationToItsEnd) {
    const std::string file = (folder_ / "lake.vzn").string();
    Vision lake;
    LoadHastyLake(lake);
    lake.Save(StoredPath(file));
    for (const char* program : {"/AmbrelPlay", "/AmbrelPlayer", "/data/SoloRunner"}) {
        const Outcome outcome = Run(Suite + program, file);
        EXPECT_EQ(outcome.exitCode, 0) << program;
        EXPECT_EQ(outcome.output, "") << program;
    }
}

/// Without a display, nobody could end the program, so it must end by itself.
TEST_F(PlayersTest, EndWhereThereIsNoDisplay) {
    const std::string lake = Suite + "/samples/lake.vzn";
    for (const char* display : {"", "DISPLAY=:none", "WAYLAND_DISPLAY=none"})
        for (const char* program : {"/AmbrelPlay", "/AmbrelPlayer", "/data/SoloRunner"}) {
            const Outcome outcome = Run(Suite + program, lake, "timeout 20", display);
            EXPECT_EQ(outcome.exitCode, 1) << program << ' ' << display;
            EXPECT_THAT(outcome.output, HasSubstr("No Display: ")) << program << ' ' << display;
        }
}

/// Without an X server, zenity shows the message boxes. Newer versions of SDL only start it if
/// SDL_VIDEODRIVER contains the Wayland driver.
TEST_F(PlayersTest, ShowAMessageOnceAndEnd) {
    const std::string programs = (folder_ / "programs").string(), boxes = programs + "/boxes";
    FakePrograms(programs).Add("zenity",
                               "echo \"$*\" | tr '\\n' ' ' >> " + boxes + "; echo >> " + boxes + "; echo OK");
    const std::string player = (folder_ / "AmbrelPlayer").string(); // without its plug-ins
    fs::copy_file(Suite + "/AmbrelPlayer", player);
    // A process that was started for a message must not play anything, even without the words of the message.
    EXPECT_EQ(Run(player, "--show-a-box-of").output, "");
    EXPECT_EQ(Run(player, "", "timeout 60",
                  "AMBREL_UNATTENDED= DISPLAY=:none SDL_VIDEODRIVER=offscreen,wayland PATH=" + programs +
                      ":/usr/bin:/bin")
                  .exitCode,
              1);
    std::ifstream file(boxes);
    const std::string shown{std::istreambuf_iterator<char>(file), {}};
    EXPECT_THAT(shown, HasSubstr("Could not find the PicturePort dll"));
    EXPECT_EQ(std::ranges::count(shown, '\n'), 1) << shown;
}

TEST_F(PlayersTest, PlayThePresentationBesideThemOnADisc) {
    const std::string disc = (folder_ / "disc").string();
    fs::create_directories(disc + "/data");
    fixture::Presentation{.scenes = {{.name = u"A", .endRule = 0}}}.Save(disc + "/data/menu.vzn");
    for (const char* program : {"/AmbrelPlay", "/data/SoloRunner"}) {
        const std::string player = disc + "/AmbrelPlay";
        fs::copy_file(Suite + program, player, fs::copy_options::overwrite_existing);
        EXPECT_EQ(Run(player).output, "") << program;
        fs::rename(disc + "/data", disc + "/elsewhere");
        EXPECT_NE(Run(player).output, "") << program;
        fs::rename(disc + "/elsewhere", disc + "/data");
    }
}

TEST_F(PlayersTest, GoOnAsTheListsOfAGameSay) {
    using namespace fixture;
    const auto note = [](const Str& text) { return fixture::Variable(1, u"Way", text); };
    Presentation show{.variables = {{u"Way", u""}}};
    SceneRecord first{.name = u"A", .actors = {Text(u"Ball", u"o")}, .endRule = 1}, second = first;
    first.programs = {
        {Birth, {note(u"A"), Trigger(1)}},
        {TriggerEvent(1),
         {ActorCommand(3, u"Ball"), Wait(u"Ball", 0.1), note(u"r"), Trigger(3), fixture::Scene(0)}},
        {TriggerEvent(3), {note(u"3"), fixture::Scene(3)}}};
    second.name = u"B";
    second.programs = {
        {Birth, {note(u"B"), Trigger(1)}},
        {TriggerEvent(1),
         {fixture::Variable(5, u"Way", u"", u"(From TextBox)", u"way.txt"), EndPresentation()}},
        {TriggerEvent(3), {note(u"?")}}};
    show.scenes = {first, second};
    const fs::path own = folder_ / "game"; // not `folder_` itself, because that also contains the home folder
    fs::create_directories(own);
    const std::string file = (own / "game.vzn").string();
    show.Save(file);
    for (const char* program : {"/AmbrelPlay", "/AmbrelPlayer", "/data/SoloRunner"}) {
        EXPECT_EQ(Run(Suite + program, file, "timeout 60").exitCode, 0) << program;
        std::ifstream way(own / "way.txt");
        std::string text;
        std::getline(way, text);
        EXPECT_EQ(text, "\"Ar3B\"\r") << program;
        fs::remove(own / "way.txt");
    }
}

TEST_F(PlayersTest, SayWhatIsWrongWithAFile) {
    // Makes the pictures of the sample available.
    fs::create_directory_symlink(Suite + "/samples/lake", folder_ / "lake");
    std::string lake;
    {
        std::ifstream file(Suite + "/samples/lake.vzn", std::ios::binary);
        lake.assign(std::istreambuf_iterator<char>(file), {});
    }
    const struct {
        const char* name;
        std::string content;
    } files[] = {
        {"cut.vzn", lake.substr(0, lake.size() / 2)},
        {"noise.vzn", std::string(3000, 'x')},
        {"empty.vzn", ""},
    };
    for (const auto& [name, content] : files) {
        const std::string file = Write(name, content);
        for (const char* program : {"/AmbrelPlay", "/AmbrelPlayer", "/data/SoloRunner"}) {
            const Outcome outcome = Run(Suite + program, file);
            EXPECT_EQ(outcome.exitCode, 1) << program << ' ' << name;
            EXPECT_THAT(outcome.output, HasSubstr(name)) << program;
            EXPECT_EQ(std::ranges::count(outcome.output, '\n'), 1) << program << ": " << outcome.output;
        }
    }
    EXPECT_EQ(Run(Suite + "/AmbrelPlay", (folder_ / "missing.vzn").string()).exitCode, 1);
    EXPECT_THAT(Run(Suite + "/AmbrelPlayer", Write("noise.mp3", "no music")).output, HasSubstr("noise.mp3"));
    EXPECT_THAT(Run(Suite + "/data/SoloRunner").output, HasSubstr("Not a valid AB exe"));
}

TEST_F(PlayersTest, EndWhenTheyAreTold) {
    fixture::Presentation show;
    show.scripts = {{u"Endless", u"ABFunction \"Global\".\"Endless\"\neval('while (true) {}')"}};
    show.scenes = {
        {.name = u"A", .programs = {{fixture::Birth, {fixture::RunScript(u"Endless")}}}, .endRule = 1}};
    const std::string file = (folder_ / "endless.vzn").string();
    show.Save(file);
    constexpr int killed = 128 + 9;
    for (const char* program : {"/AmbrelPlay", "/AmbrelPlayer", "/data/SoloRunner"})
        EXPECT_NE(Run(Suite + program, file, "timeout --preserve-status -k 60 1.5").exitCode, killed)
            << program;
}

TEST_F(PlayersTest, AskForThePassword) {
    Vision lake;
    LoadHastyLake(lake);
    lake.password.Set("balloon", PasswordMode::ToPlay);
    const std::string file = (folder_ / "secret.vzn").string();
    lake.Save(StoredPath(file));
    const Outcome outcome = Run(Suite + "/AmbrelPlay", file);
    EXPECT_EQ(outcome.exitCode, 1);
    EXPECT_THAT(outcome.output, HasSubstr("assword"));
}

TEST_F(PlayersTest, PublishedProgramNeedsNothingElse) {
    const std::string program = (folder_ / "lake").string();
    {
        Vision lake;
        LoadHastyLake(lake);
        ProgramFolders().runPath = StoredPath(Suite + "/");
        PublishSettings settings{.type = PublishType::ExeFile, .fileName = StoredPath(program)};
        ASSERT_EQ(CreatePackage(settings, lake), PublishResult::Done);
    }
    const Outcome outcome = Run(program);
    EXPECT_EQ(outcome.exitCode, 0);
    EXPECT_EQ(outcome.output, "");
}

} // namespace
} // namespace ambrel
