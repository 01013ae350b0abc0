#include "platform/files/AppendFile.h"
#include "platform/Clock.h"
#include "platform/files/NewFile.h"
#include "tests/support/Room.h"

#include <gmock/gmock.h>

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <set>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace ambrel::platform;

namespace {

/// If true, simulates a full network disk: the error is reported only when the file is closed.
bool refusesAtClosing = false;

/// If set, another program replaces this file whenever it is locked.
std::string replacedFile;

} // namespace

/// Replaces the C library's function.
extern "C" int close(int file) {
    const bool isRefused = refusesAtClosing && (fcntl(file, F_GETFL) & O_APPEND);
    const long result = syscall(SYS_close, file);
    if (!isRefused) return static_cast<int>(result);
    errno = ENOSPC;
    return -1;
}
extern "C" int flock(int file, int operation) noexcept {
    if (!replacedFile.empty()) {
        // Renaming keeps the old inode in use, so the new file gets another one.
        std::filesystem::rename(replacedFile, replacedFile + ".old");
        std::ofstream(replacedFile) << "another\n";
    }
    return static_cast<int>(syscall(SYS_flock, file, operation));
}

namespace {

struct AppendFile : testing::Test {
    const std::string path =
        std::filesystem::temp_directory_path() / ("append-" + std::to_string(getpid()) + ".txt");

    ~AppendFile() override { std::filesystem::remove(path); }
    std::vector<std::string> Lines() const {
        std::ifstream file(path);
        std::vector<std::string> lines;
        for (std::string line; std::getline(file, line);) lines.push_back(line);
        return lines;
    }
};

TEST_F(AppendFile, TakesEveryEntryOfEveryProcess) {
    constexpr int Processes = 4, Entries = 250;
    for (int process = 0; process < Processes; ++process) {
        if (fork() != 0) continue;
        int failures = 0;
        for (int i = 0; i < Entries; ++i) {
            const std::string entry =
                std::to_string(process) + std::string(100, '-') + std::to_string(i) + "\n";
            failures += AppendEntry(path, entry, "\n") != 0;
        }
        _exit(failures);
    }
    for (int status; wait(&status) > 0;) EXPECT_EQ(status, 0);
    const std::vector<std::string> lines = Lines();
    EXPECT_EQ(lines.size(), Processes * Entries);
    EXPECT_EQ(std::set<std::string>(lines.begin(), lines.end()).size(), Processes * Entries);
}

TEST_F(AppendFile, WaitsOnlyAWhileForAnotherProgram) {
    ManualClock clock;
    const ClockInUse inUse(clock);
    ASSERT_EQ(AppendEntry(path, "first\n", "\n"), 0);
    const int other = open(path.c_str(), O_RDONLY);
    flock(other, LOCK_EX);
    EXPECT_EQ(AppendEntry(path, "refused\n", "\n"), EWOULDBLOCK);
    EXPECT_NEAR(clock.Seconds(), 2, 0.1);
    close(other);
    EXPECT_EQ(AppendEntry(path, "last\n", "\n"), 0);
    EXPECT_THAT(Lines(), testing::ElementsAre("first", "last"));
}

TEST_F(AppendFile, GivesUpIfTheFileIsReplacedAgainAndAgain) {
    ManualClock clock;
    const ClockInUse inUse(clock);
    ASSERT_EQ(AppendEntry(path, "first\n", "\n"), 0);
    replacedFile = path;
    EXPECT_EQ(AppendEntry(path, "refused\n", "\n", std::chrono::milliseconds(100)), EWOULDBLOCK);
    replacedFile.clear();
    std::filesystem::remove(path + ".old");
    EXPECT_NEAR(clock.Seconds(), 0.1, 0.01);
    EXPECT_THAT(Lines(), testing::ElementsAre("another"));
}

TEST_F(AppendFile, RemovesIncompleteEntriesWhenTheDiskIsFull) {
    ASSERT_EQ(AppendEntry(path, "first\n", "\n"), 0);
    {
        const fixture::Room room(10);
        for (const std::string& file : {path, path + ".new"})
            EXPECT_NE(AppendEntry(file, "a longer one\n", "\n"), 0);
    }
    refusesAtClosing = true;
    for (const std::string& file : {path, path + ".new"})
        EXPECT_EQ(AppendEntry(file, "refused\n", "\n"), ENOSPC);
    EXPECT_FALSE(std::filesystem::exists(path + ".new")) << "no empty file is left";
    refusesAtClosing = false;
    EXPECT_EQ(AppendEntry(path, "last\n", "\n"), 0);
    EXPECT_THAT(Lines(), testing::ElementsAre("first", "last"));
}

/// Simulates a class in which each pupil has a separate user account and all append to the same file.
TEST_F(AppendFile, TakesOverThePermissionsOfItsFolder) {
    namespace fs = std::filesystem;
    const std::string folder = path + ".d", file = folder + "/table.txt";
    fs::create_directory(folder);
    const mode_t mask = umask(022);
    const struct {
        mode_t folderRights, rights;
        bool hasOtherGroup = false;
        uid_t owner = 0; ///< owner of the folder, who is not in its group unless he is root
    } cases[] = {{0755, 0644},
                 {0775, 0664},
                 {0777, 0666},
                 {01777, 0666},
                 {0775, 0664, true},
                 {0777, 0666, true},
                 {0775, 0644, true, 65534}};
    for (const auto& c : cases) {
        // Only root can change the owner.
        if (c.hasOtherGroup && chown(folder.c_str(), c.owner, 12345) != 0) continue;
        ASSERT_TRUE(c.owner == 0 || seteuid(c.owner) == 0);
        chmod(folder.c_str(), c.folderRights);
        ASSERT_EQ(AppendEntry(file, "first\n", "\n"), 0);
        EXPECT_EQ(static_cast<mode_t>(fs::status(file).permissions()), c.rights)
            << std::oct << c.folderRights;
        chmod(file.c_str(), 0600);
        ASSERT_EQ(AppendEntry(file, "second\n", "\n"), 0);
        EXPECT_EQ(fs::status(file).permissions(), fs::perms(0600))
            << "permissions that the user has changed are kept";
        fs::remove(file);
        MakeSharedFolder(folder + "/new/results/");
        const auto made = static_cast<mode_t>(fs::status(folder + "/new/results").permissions());
        EXPECT_EQ(made & 0222, c.rights & 0222) << std::oct << c.folderRights;
        fs::remove_all(folder + "/new");
    }
    ASSERT_TRUE(getuid() != 0 || seteuid(0) == 0);
    EXPECT_TRUE(fs::is_empty(folder));
    umask(mask);
    fs::remove(folder);
}

} // namespace
