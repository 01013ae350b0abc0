#include "engine/commands/run/tests/Playing.h"

#include "engine/commands/data/DelayedWrites.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/log/Notifier.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Permission.h"
#include "platform/files/FolderLock.h"
#include "tests/support/Sounds.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace ambrel;
using fixture::Trigger;

namespace {

fixture::Command SaveTo(const fixture::Str& variable, const fixture::Str& file, bool overwrite = false) {
    return fixture::Variable(5, variable, u"", u"(From TextBox)", file, 0xFFFF, overwrite);
}
fixture::Command LoadFrom(const fixture::Str& variable, const fixture::Str& file) {
    return fixture::Variable(6, variable, u"", u"(From TextBox)", file);
}

/// A menu that calls a lesson. The lesson saves its points in its own folder.
struct Calling : Playing {
    const TemporaryFolder home;
    const std::string native = NativePath(home.Path());
    const std::string points = native + "/lesson/points.txt";
    std::string way; ///< triggers of both presentations in the order in which they ran

    Calling() {
        std::filesystem::create_directory(native + "/lesson");
        fixture::Presentation lesson{.variables = {{u"Points", u"9"}}};
        lesson.scenes = {{.name = u"Lesson", .endRule = 1}};
        lesson.scenes[0].programs[fixture::Birth] = {Trigger(5), SaveTo(u"Points", u"points.txt"),
                                                     fixture::EndPresentation()};
        lesson.Save(native + "/lesson/lesson.vzn");
        noted = [this](int64_t trigger) { way += std::to_string(trigger); };
    }
    /// Changes the lesson so that it ends by playing the menu.
    void LeadHome() const {
        fixture::Presentation lesson{.variables = {{u"Points", u"9"}}};
        lesson.scenes = {{.name = u"Lesson", .endRule = 1}};
        lesson.scenes[0].programs[fixture::Birth] = {Trigger(5), SaveTo(u"Points", u"points.txt"),
                                                     fixture::PlayPresentation(u"..\\menu.vzn", false, true)};
        lesson.Save(native + "/lesson/lesson.vzn");
    }
    static fixture::Command Lesson(bool endThis = false) {
        return fixture::PlayPresentation(u"lesson/lesson.vzn", false, endThis);
    }
    void PlayMenu(std::vector<fixture::SceneRecord> scenes) {
        way.clear();
        fixture::Presentation menu{.scenes = std::move(scenes)};
        menu.variables = {{u"Points", u"none"}, {u"Row", u""}, {u"Way", u""}};
        menu.Save(native + "/menu.vzn");
        vision.Load(home.Path() + "\\menu.vzn");
        EXPECT_TRUE(vision.Play(rules));
    }
};

TEST_F(Calling, ALoadAfterALessonWaitsForItsResults) {
    const fixture::Command load = LoadFrom(u"Points", u"lesson/points.txt"), end = fixture::EndPresentation();
    const auto missing = fixture::PlayPresentation(u"missing.vzn");
    const struct {
        const char* what;
        uint32_t event;
        fixture::Program program;
        const char* way;
        const char* points;
    } cases[] = {
        {"called", fixture::Birth, {Lesson(), Trigger(1), load, Trigger(2), end}, "152", "9"},
        {"the menu goes on elsewhere",
         fixture::Birth,
         {Lesson(), fixture::Scene(0), load, Trigger(2)},
         "52",
         "9"},
        {"in the menu's place", fixture::Birth, {Lesson(true), load, Trigger(2)}, "25", "none"},
        {"from a program of one step", fixture::Death, {Lesson(), load, Trigger(2)}, "25", "none"},
        {"cannot be played", fixture::Birth, {missing, load, Trigger(2), end}, "2", "none"},
    };
    for (const auto& [what, event, program, expected, result] : cases) {
        SCOPED_TRACE(what);
        std::filesystem::remove(points);
        fixture::SceneRecord menu{.name = u"Menu", .programs = {{event, program}}, .endRule = 1};
        if (event == fixture::Death) menu.endRule = 0;
        PlayMenu({menu, {.name = u"Last", .endRule = 0}});
        EXPECT_EQ(way, expected);
        EXPECT_EQ(Value(u"Points"), result);
    }
}

TEST_F(Calling, AMenuLoadsThePointsBeforeItStartsAgain) {
    LeadHome();
    noted = [this](int64_t trigger) {
        way += std::to_string(trigger);
        EXPECT_TRUE(trigger != 2 || Value(u"Points") == u"9");
        if (way.ends_with("21") || way.size() > 4) PlaySession::Current()->Stop();
    };
    const fixture::Program program{Trigger(1), Lesson(), LoadFrom(u"Points", u"lesson/points.txt"),
                                   Trigger(2), Lesson()};
    PlayMenu({{.name = u"Menu",
               .programs = {{fixture::Birth, program}, {fixture::Death, {Lesson()}}},
               .endRule = 1}});
    EXPECT_EQ(way, "1521") << "another lesson was played in between";
}

TEST_F(Calling, AWaitingMenuIsInvisibleAndSilentWhenItStartsAgain) {
    static constexpr uint32_t Green = 0x00FF00;
    struct Visitor : platform::ManualClock {
        void Sleep(Duration duration) override {
            look();
            Advance(duration);
        }
        std::function<void()> look;
    } visitor;
    const platform::ClockInUse visit(visitor);
    visitor.look = [this] { EXPECT_NE(PixelAt(300, 200), Green) << way; };
    const fixture::SoundList sounds;
    const WString speech = home.Path() + "\\speech.wav";
    const std::vector<uint8_t> wave = fixture::Wave(3);
    std::ofstream(NativePath(speech), std::ios::binary)
        .write(reinterpret_cast<const char*>(wave.data()), static_cast<std::streamsize>(wave.size()));
    LeadHome();
    noted = [&](int64_t trigger) {
        way += std::to_string(trigger);
        EXPECT_EQ(sounds.Playing(), trigger == 1 ? "" : trigger == 2 ? "S" : "s") << way;
        if (way == "1251251") PlaySession::Current()->Stop();
    };
    PlayMenu({{.name = u"Start", .programs = {{fixture::Birth, {Trigger(1)}}}, .endRule = 0},
              {.name = u"Menu",
               .programs = {{fixture::Birth, {fixture::Sound(0, speech.Utf16Text()), Trigger(2), Lesson()}}},
               .endRule = 1,
               .colour = Green}});
    EXPECT_EQ(way, "1251251");
}

TEST_F(Calling, ALessonCalledAtTheEndOfASceneBeginsBeforeTheNextScene) {
    const fixture::SceneRecord next{
        .name = u"Next",
        .programs = {{fixture::Birth, {LoadFrom(u"Points", u"lesson/points.txt")}}},
        .endRule = 0};
    for (const bool endThis : {false, true}) {
        std::filesystem::remove(points);
        const fixture::SceneRecord last{
            .name = u"Last", .programs = {{fixture::Death, {Trigger(1), Lesson(endThis)}}}, .endRule = 0};
        PlayMenu({last});
        EXPECT_EQ(way, "15");
        std::filesystem::remove(points);
        PlayMenu({last, next});
        EXPECT_EQ(way, "15");
        EXPECT_EQ(Value(u"Points"), endThis ? u"none" : u"9");
        EXPECT_FALSE(HasDeferredCalls()) << "the lesson must not be requested again";
    }
}

TEST_F(Calling, ALessonCalledAtTheEndOfASceneBeginsBeforeAChosenPresentation) {
    fixture::Presentation{
        .scenes = {{.name = u"Chosen", .programs = {{fixture::Birth, {Trigger(6)}}}, .endRule = 0}}}
        .Save(native + "/chosen.vzn");
    PlayMenu({{.name = u"Menu",
               .programs = {{fixture::Birth, {fixture::PlayPresentation(u"chosen.vzn", false, true)}},
                            {fixture::Death, {Trigger(1), Lesson()}}},
               .endRule = 1}});
    EXPECT_EQ(way, "156");
}

TEST_F(Calling, OnlyFilesSavedByTheLessonAreReadFromTheirStart) {
    std::ofstream(points) << "p\nq\n";
    std::ofstream(native + "/lessons.txt") << "a\nb\n";
    for (const auto& [file, rows] : {std::pair{u"lesson/points.txt", u"pp"}, {u"lessons.txt", u"ab"}}) {
        const auto next = fixture::Variable(1, u"Way", u"", u"Row");
        PlayMenu({{.name = u"Menu",
                   .programs = {{fixture::Birth,
                                 {LoadFrom(u"Row", file), next, Lesson(), LoadFrom(u"Row", file), next,
                                  fixture::EndPresentation()}}},
                   .endRule = 1}});
        EXPECT_EQ(Value(u"Way"), rows);
    }
}

/// The presentations are in a folder where they cannot save anything, as on a disc.
struct OnADisc : Calling {
    static constexpr uid_t Somebody = 12345, Same = -1;
    const uid_t user = getuid(); // root can write everywhere, so act as another user

    void Close(bool isClosed) const {
        namespace fs = std::filesystem;
        fs::permissions(fs::path(native).parent_path(), fs::perms(isClosed ? 0711 : 0700));
        fs::permissions(native, fs::perms(isClosed ? 0555 : 0755));
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(native))
            fs::permissions(entry, fs::perms((entry.is_directory() ? 0555 : 0444) | (isClosed ? 0 : 0200)));
        if (user == 0 && setresuid(isClosed ? Somebody : 0, Same, Same) != 0) std::abort();
    }
    ~OnADisc() override {
        DeleteFolderTree(vision.files.DataFolder());
        Close(false);
    }
};

TEST_F(OnADisc, TheMenuFindsResultsSavedInTheDataFolder) {
    std::ofstream(points) << "teacher\n";
    checks[5] = [&] { Close(true); };
    const fixture::Command load = LoadFrom(u"Points", u"lesson/points.txt");
    PlayMenu({{.name = u"Menu",
               .programs = {{fixture::Birth, {Lesson(), load, fixture::EndPresentation()}}},
               .endRule = 1}});
    EXPECT_EQ(Value(u"Points"), u"9");
}

TEST_F(Calling, ALessonFindsResultsFromBeforeItWasCalledByAMenu) {
    Vision menu, lesson;
    menu.files.SetPresentationFolder(home.Path() + "\\");
    lesson.files.SetPresentationFolder(home.Path() + "\\lesson\\");
    lesson.files.SetPresentationId("0123456789abcdef");
    const WString place = lesson.files.DataFolder();
    CreateFolderPath(place);
    std::ofstream(NativePath(place + "best.txt")) << "7";
    lesson.files.UseDataFolderOf(menu.files);
    EXPECT_NE(lesson.files.DataFolder(), place);
    EXPECT_EQ(lesson.files.Find(u"best.txt"), place + "best.txt");
    DeleteFolderTree(place);
}

/// The lessons are copies of the same presentation, which the author has changed.
TEST_F(OnADisc, LessonsHaveSeparatePointsButShareFilesOfTheMenu) {
    fixture::Program menu{SaveTo(u"Points", u"name.txt")};
    for (const char16_t* lesson : {u"heart", u"birds"}) {
        const fixture::Str name = lesson;
        const std::string folder = native + "/" + WString(lesson).ToUtf8();
        std::filesystem::create_directory(folder);
        fixture::Presentation show{.scenes = {{.name = u"Lesson", .endRule = 1}},
                                   .variables = {{u"Points", name}, {u"Name", u""}}};
        show.scenes[0].programs[fixture::Birth] = {
            LoadFrom(u"Name", u"..\\name.txt"), fixture::Variable(1, u"Name", u"", u"Points"),
            SaveTo(u"Points", u"points.txt"), SaveTo(u"Name", u"..\\table.txt"), fixture::EndPresentation()};
        show.Save(folder + "/lesson.vzn");
        Vision saved;
        saved.Load(StoredPath(folder + "/lesson.vzn"));
        saved.files.SetPresentationId("0123456789abcdef");
        saved.Save(StoredPath(folder + "/lesson.vzn"));
        menu.push_back(fixture::PlayPresentation(name + u"/lesson.vzn"));
        menu.push_back(LoadFrom(u"Row", name + u"/points.txt"));
    }
    menu.insert(menu.end(), {LoadFrom(u"Way", u"heart/points.txt"), fixture::Variable(1, u"Way", u"", u"Row"),
                             LoadFrom(u"Row", u"table.txt"), fixture::Variable(1, u"Way", u"", u"Row"),
                             LoadFrom(u"Row", u"table.txt"), fixture::Variable(1, u"Way", u"", u"Row"),
                             fixture::EndPresentation()});
    menu.insert(menu.begin(), Trigger(5));
    checks[5] = [&] { Close(true); };
    PlayMenu({{.name = u"Menu", .programs = {{fixture::Birth, menu}}, .endRule = 1}});
    EXPECT_EQ(Value(u"Way"), u"heartbirdsnoneheartnonebirds");
}

/// Several players take a number from the same file.
TEST_F(Calling, OtherPlayersWaitOnlyWhileACounterIsChanged) {
    const fixture::Command load = LoadFrom(u"Row", u"Number.txt"), add = fixture::Variable(1, u"Row", u"1"),
                           save = SaveTo(u"Row", u"number.txt", true), look = Trigger(1);
    const struct {
        const char* what;
        fixture::Program program;
        const char* expected;
    } cases[] = {
        {"counts", {look, load, look, add, look, save, look}, "free taken taken free "},
        {"counts twice", {load, add, save, load, look, save, look}, "taken free "},
        {"two files",
         {load, LoadFrom(u"Way", u"a"), save, look, SaveTo(u"Way", u"a", true), look},
         "taken free "},
        {"rows of the same file",
         {load, save, add, look, SaveTo(u"Row", u"number.txt"), look},
         "taken free "},
        {"adds a row", {load, look, SaveTo(u"Row", u"number.txt")}, "free "},
        {"another file", {load, look, SaveTo(u"Row", u"other.txt", true)}, "free "},
        {"saves above", {save, load, look}, "free "},
        {"waits", {load, look, fixture::Wait(u"Title", 0.1), look, save}, "taken free "},
        {"asks for a printer", {load, look, fixture::PrintScreen(true), save}, "free "},
    };
    noted = [this](int64_t) {
        way += platform::FolderLock(native, {}).IsLockedByOther() ? "taken " : "free ";
    };
    for (const auto& [what, program, expected] : cases) {
        SCOPED_TRACE(what);
        fixture::Program all = program;
        all.push_back(fixture::EndPresentation());
        PlayMenu({{.name = u"Menu",
                   .actors = {fixture::Text(u"Title", u"Raffle")},
                   .programs = {{fixture::Birth, all}},
                   .endRule = 1}});
        EXPECT_EQ(way, expected);
    }
}

TEST_F(Calling, FilesAreNotLockedDuringAQuestion) {
    struct Asked : Notifier {
        const std::string& folder;
        int count = 0;
        explicit Asked(const std::string& folder) : folder(folder) { Use(this); }
        ~Asked() override { Use(nullptr); }
        void Tell(const WString&, const WString&) override {}
        int Ask(const WString&, const WString&, const std::vector<WString>&) override {
            EXPECT_FALSE(platform::FolderLock(folder, {}).IsLockedByOther());
            return ++count; // the user allows it
        }
    } asked(native);
    SetHostProfile(FullPlayerProfile);
    const ActingPresentation acting(home.Path() + "\\menu.vzn", home.Path());
    const TemporaryFolder elsewhere;
    const fixture::Program draw = {LoadFrom(u"Row", u"number.txt"),
                                   SaveTo(u"Row", (elsewhere.Path() + "\\guests.txt").Utf16Text()),
                                   SaveTo(u"Row", u"number.txt", true), fixture::EndPresentation()};
    PlayMenu({{.name = u"Menu", .programs = {{fixture::Birth, draw}}, .endRule = 1}});
    EXPECT_EQ(asked.count, 1);
}

TEST_F(Calling, ACounterContinuesWhileItsFolderIsMissing) {
    const fixture::Program count = {fixture::Variable(0, u"Row", u"0"), LoadFrom(u"Row", u"number.txt"),
                                    fixture::Variable(1, u"Row", u"1"), SaveTo(u"Row", u"number.txt", true)};
    fixture::Program all;
    for (const fixture::Command& next : {Trigger(1), Trigger(2), fixture::EndPresentation()}) {
        all.insert(all.end(), count.begin(), count.end());
        all.push_back(next);
    }
    noted = [this](int64_t trigger) {
        if (trigger == 1) std::filesystem::rename(native, native + "-out");
    };
    PlayMenu({{.name = u"Menu", .programs = {{fixture::Birth, all}}, .endRule = 1}});
    std::filesystem::rename(native + "-out", native);
    DelayedWrites::Get().FlushDelayedWrites();
    std::string saved;
    std::ifstream(native + "/number.txt") >> saved;
    EXPECT_EQ(saved, "\"3\"");
}

/// Several values are saved in a row, while other players may save, too.
struct Rows : Calling {
    std::vector<size_t> sizes; ///< number of values in the file before each command
    bool Execute(const Command& command) override {
        std::ifstream file(native + "/rows.txt");
        const std::string text(std::istreambuf_iterator<char>(file), {});
        sizes.push_back(std::ranges::count(text, '"') / 2);
        return Playing::Execute(command);
    }
};

TEST_F(Rows, SuccessiveValuesAreWrittenTogether) {
    const fixture::Command save = SaveTo(u"Points", u"rows.txt");
    const auto skipped =
        Trigger(1).When({fixture::Condition::If, fixture::Condition::Expression, u"Row", 0, u"x"});
    PlayMenu({{.name = u"Menu",
               .programs = {{fixture::Birth,
                             {save, save, skipped, save, Trigger(2), save, SaveTo(u"Row", u"other.txt"), save,
                              LoadFrom(u"Row", u"rows.txt"), save, fixture::Wait(u"", 0.1), save}}},
               .endRule = 0},
              {.name = u"Last", .programs = {{fixture::Birth, {Trigger(3)}}}, .endRule = 0}});
    EXPECT_EQ(sizes, (std::vector<size_t>{0, 0, 0, 3, 3, 3, 3, 5, 5, 6, 6, 7}));
}

} // namespace
