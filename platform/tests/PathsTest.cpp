#include "platform/files/Paths.h"
#include "platform/Clock.h"
#include "platform/SettingsStore.h"
#include "platform/files/FolderIndex.h"
#include "platform/files/NewFile.h"
#include "platform/files/ReadFile.h"
#include "tests/support/Room.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

/// Simulates a network folder: the next access to this path fails.
static std::string awayOnce;

/// Replaces the C library's function.
extern "C" int stat(const char* path, struct stat* status) noexcept {
    if (awayOnce.empty() || path != awayOnce) return fstatat(AT_FDCWD, path, status, 0);
    awayOnce.clear();
    errno = EIO;
    return -1;
}

namespace ambrel::platform {

namespace fs = std::filesystem;

class PathsTest : public testing::Test {
protected:
    PathsTest() {
        char name[] = "/tmp/pathsXXXXXX";
        home = mkdtemp(name);
        setenv("XDG_DATA_HOME", home.c_str(), 1);
    }
    ~PathsTest() override {
        unsetenv("XDG_DATA_HOME");
        fs::remove_all(home);
    }
    void Make(const std::string& path) {
        fs::create_directories(fs::path(home + path).parent_path());
        std::ofstream(home + path) << "x";
    }

    std::string home;
};

TEST_F(PathsTest, FindsFilesUnderNamesFromOtherMachines) {
    Make("/Pictures/Über Alles/Photo.PNG");
    Make("/ambrel/Logs/a.log");
    Make("/12:30 a\\b.png");
    Make("/Gru\u0308n/E\u0302\u0301 \u304B\u3099.png"); // accents stored as separate characters
    const std::u16string base = StoredPath(home);
    const struct {
        std::u16string name;
        std::string path;
    } cases[] = {
        {base + u"\\pictures\\über alles\\photo.png", home + "/Pictures/Über Alles/Photo.PNG"},
        {base + u"/PICTURES/ÜBER ALLES\\new.png", home + "/Pictures/Über Alles/new.png"},
        {base + u"\\gr\u00FCn\\\u1EBF \u304C.png", home + "/Gru\u0308n/E\u0302\u0301 \u304B\u3099.png"},
        {base + u"\\Pictures\\U\u0308ber Alles\\Photo.PNG", home + "/Pictures/\u00DCber Alles/Photo.PNG"},
        {u"c:\\logs\\A.log", home + "/ambrel/Logs/a.log"},
        {u"C:logs", home + "/ambrel/Logs"},
        {u"d:\\x.png", home + "/ambrel/d:/x.png"},
        {StoredPath(home + "/12:30 a\\b.png"), home + "/12:30 a\\b.png"},
        {u"", ""},
    };
    for (const auto& c : cases) EXPECT_EQ(NativePath(c.name), c.path);
}

TEST_F(PathsTest, StoredNamesStayInOnePiece) {
    const std::u16string name = StoredPath("/a/12:30 a\\b.png");
    EXPECT_EQ(name.find(u':'), name.npos);
    EXPECT_EQ(name.rfind(u'\\'), 2u);
}

TEST_F(PathsTest, JoinsAndNamesModules) {
    EXPECT_EQ(JoinPath(u"c:\\a", u"b.png"), u"c:\\a\\b.png");
    EXPECT_EQ(JoinPath(u"c:\\a\\", u"d:b.png"), u"d:b.png");
    EXPECT_FALSE(IsAbsolutePath(u"::MEMORY:5"));
    EXPECT_EQ(ModuleFileName(u"PlugIns\\Ambrel3d.DLL"), u"PlugIns\\Ambrel3d.so");
    EXPECT_EQ(ModuleFileName(u"SoloRunner.exe"), u"SoloRunner");
}

TEST_F(PathsTest, NobodyElseLooksIntoTheProgramsFolders) {
    const auto rights = [](const fs::path& path) { return fs::status(path).permissions(); };
    const fs::path own = home + "/ambrel";
    DriveCFolder();
    EXPECT_EQ(rights(own), fs::perms::owner_all);
    fs::permissions(own, fs::perms(0755));
    DriveCFolder();
    EXPECT_EQ(rights(own), fs::perms::owner_all)
        << "permissions of folders from older versions are corrected";
    fs::permissions(own, fs::perms(0755));
    DriveCFolder();
    EXPECT_EQ(rights(own), fs::perms(0755)) << "permissions that the user has changed later are kept";

    // Another user already has a file with the name of the temporary folder.
    const fs::path shared = home + "/tmp";
    fs::create_directory(shared);
    fs::permissions(shared, fs::perms(01777));
    std::ofstream(shared / ("ambrel-" + std::to_string(getuid()))) << "x";
    setenv("TMPDIR", shared.c_str(), 1);
    const std::u16string made = TemporaryFolder();
    EXPECT_EQ(made, TemporaryFolder()) << "all calls return the same folder";
    unsetenv("TMPDIR");
    const fs::path folder = fs::path(NativePath(made)).parent_path();
    EXPECT_EQ(folder.parent_path(), shared);
    EXPECT_EQ(rights(folder), fs::perms::owner_all);
}

TEST_F(PathsTest, ASnapshotOfFoldersKnowsWhatThisProgramWrites) {
    Make("/Pictures/One.png");
    const std::u16string base = StoredPath(home);
    const FolderSnapshot snapshot;
    EXPECT_EQ(ExistingPath(base + u"\\pictures\\two.png"), "");
    EXPECT_EQ(ExistingPath(base + u"\\other\\three.png"), "");
    Make("/Other/Strange.png"); // a file from another program
    for (const char* name : {"/Pictures/Two.png", "/Other/Three.png"}) {
        NewFile file(home + name);
        EXPECT_TRUE(file.Write("x", 1) && file.Commit());
    }
    EXPECT_EQ(ExistingPath(base + u"\\pictures\\two.png"), home + "/Pictures/Two.png");
    EXPECT_EQ(ExistingPath(base + u"\\other\\three.png"), home + "/Other/Three.png");
    EXPECT_EQ(ExistingPath(base + u"\\pictures\\one.png"), home + "/Pictures/One.png");
}

TEST_F(PathsTest, ASnapshotOfFoldersTriesAgainAfterAnError) {
    Make("/Pictures/One.png");
    const FolderSnapshot snapshot;
    awayOnce = home + "/Pictures/";
    for (const char16_t* name : {u"\\Pictures\\One.png", u"\\pictures\\one.png"})
        EXPECT_EQ(ExistingPath(StoredPath(home) + name), home + "/Pictures/One.png");
    EXPECT_EQ(awayOnce, "");
}

TEST_F(PathsTest, ACompleteCopyIsKeptUntilTheFileIsComplete) {
    const auto read = [&](const std::string& name) {
        std::string text;
        std::getline(std::ifstream(home + name), text);
        return text;
    };
    const auto write = [&](const std::string& name, const char* text, int rights) {
        std::ofstream(home + name) << text;
        chmod((home + name).c_str(), rights);
    };
    const std::string name = "/guests", copy = name + ".old-" + std::to_string(getpid());
    constexpr int NoProcess = 99'999'999; // process numbers are never this large
    const std::string abandoned = name + ".old-" + std::to_string(NoProcess);
    write(name, "half", 0644); // incomplete, because the disk was full
    write(copy, "whole guests", 01600);
    write(abandoned, "older guests", 01600);
    write(name + ".old-2019", "somebody's own", 0600);
    // Files with several hard links are written in place.
    fs::create_hard_link(home + name, home + "/further name");
    const auto save = [&](rlim_t room) {
        NewFile file(home + name);
        file.Write("all new guests", 14);
        const fixture::Room limit(room);
        return file.Commit();
    };
    EXPECT_FALSE(save(5));
    EXPECT_EQ(read(copy), "whole guests");
    EXPECT_FALSE(save(12)) << "there is only room for the old contents";
    EXPECT_EQ(read(name), "whole guests");
    EXPECT_TRUE(save(RLIM_INFINITY));
    EXPECT_EQ(read("/further name"), "all new guests");
    for (const std::string& gone : {copy, abandoned}) EXPECT_FALSE(fs::exists(home + gone)) << gone;
    EXPECT_EQ(read(name + ".old-2019"), "somebody's own");
}

TEST_F(PathsTest, OldIncompleteFoldersAreDeleted) {
    const std::string around = home + "/shows/", left = around + ".amb99999999-folder", present = left + "1";
    for (const std::string& folder : {left, present}) fs::create_directories(folder);
    fs::last_write_time(left, fs::file_time_type::clock::now() - std::chrono::hours(2));
    MakeSharedFolder(around + "results");
    EXPECT_TRUE(fs::exists(around + "results"));
    EXPECT_FALSE(fs::exists(left));
    EXPECT_TRUE(fs::exists(present)) << "another machine may be creating this folder now";
}

/// Several users save their high scores in the same folder.
TEST_F(PathsTest, ProcessesWriteInPlaceOneAfterTheOther) {
    // This clock does not advance, so that no process gives up waiting for the others on a busy machine.
    struct PatientClock : ManualClock {
        void Sleep(Duration duration) override { std::this_thread::sleep_for(duration); }
    } clock;
    const ClockInUse inUse(clock);
    Make("/best");
    fs::create_hard_link(home + "/best", home + "/further name");
    for (const size_t length : {5, 50, 500}) {
        if (fork() != 0) continue;
        int failures = 0;
        for (int i = 0; i < 30; ++i) {
            NewFile file(home + "/best", false);
            failures += !file.Write(std::string(length, 'x').data(), length) || !file.Commit();
        }
        _exit(failures);
    }
    for (int status; wait(&status) > 0;) EXPECT_EQ(status, 0);
}

TEST_F(PathsTest, SettingsAreSharedBetweenPrograms) {
    SettingsStore one(home + "/settings"), other(home + "/settings");
    EXPECT_FALSE(one.MayContain("Maker"));
    const std::string odd = "a=b%20[x]\r\nüñ \\";
    EXPECT_TRUE(one.Set("Maker", "Search Path", odd));
    EXPECT_TRUE(other.Set("maker", "Other=Name", ""));
    EXPECT_EQ(other.Get("MAKER", "search path"), odd);
    EXPECT_EQ(one.Get("Maker", "Other=Name"), "");
    EXPECT_EQ(one.Get("Maker", "none"), std::nullopt);
    EXPECT_TRUE(one.ChangeSection("Maker", [&odd](auto& values) {
        EXPECT_EQ(values.size(), 2u);
        values = {{"Recent0", odd}};
    }));
    EXPECT_EQ(other.Get("Maker", "recent0"), odd);
    EXPECT_EQ(other.Get("Maker", "Other=Name"), std::nullopt)
        << "the value was replaced with the whole section";
    EXPECT_TRUE(one.DeleteSection("Maker"));
    EXPECT_FALSE(other.DeleteSection("Maker"));
}

TEST_F(PathsTest, CommitUnlessThereKeepsExistingFiles) {
    const std::string name = home + "/guests";
    NewFile first(name), second(name);
    EXPECT_TRUE(first.Write("first", 5) && second.Write("second", 6));
    EXPECT_TRUE(first.CommitWithoutReplacing());
    EXPECT_FALSE(second.CommitWithoutReplacing());
    EXPECT_EQ(second.Error(), EEXIST);
    EXPECT_EQ(ReadFile(name, TreatAsEmpty), "first");
    NewFile third(name); // created while the file still exists
    fs::remove(name);
    EXPECT_FALSE(third.CommitWithoutReplacing());
    EXPECT_EQ(third.Error(), EEXIST);
}

TEST_F(PathsTest, NewFilesAreMadeByAnyThread) {
    std::vector<std::thread> writers;
    for (const char name : {'a', 'b', 'c', 'd'})
        writers.emplace_back([this, name] {
            for (int i = 0; i < 20; ++i) {
                NewFile file(home + '/' + name + std::to_string(i), false);
                EXPECT_TRUE(file.Write(&name, 1) && file.Commit());
            }
        });
    for (std::thread& writer : writers) writer.join();
    EXPECT_EQ(std::distance(fs::directory_iterator(home), {}), 80);
}

} // namespace ambrel::platform
