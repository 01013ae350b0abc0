/*
 * Tests FolderLock, which lets one user at a time work in a folder. Real processes compete for the
 * folder in the first test, where a lost turn would show as a number that is too low. The second
 * test replaces the clock, so that waiting can be measured without taking real time.
 */
#include "platform/Clock.h"
#include "platform/files/FolderLock.h"
#include "platform/files/NewFile.h"
#include "platform/files/ReadFile.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace ambrel::platform;
using namespace std::chrono_literals;

namespace {

struct FolderTurns : testing::Test {
    const std::string folder = std::filesystem::temp_directory_path() / ("turns-" + std::to_string(getpid()));

    FolderTurns() { std::filesystem::create_directory(folder); }
    ~FolderTurns() override { std::filesystem::remove_all(folder); }
};

/// Several processes increase the number in a file at the same time. At first, the file does not exist.
TEST_F(FolderTurns, NoneIsCountedTwice) {
    constexpr int Processes = 6, Rounds = 50;
    const std::string path = folder + "/number";
    for (int process = 0; process < Processes; ++process) {
        // The parent goes on to start the next process. A child leaves through _exit, so it starts
        // none itself and does not run the fixture's destructor, which would delete the folder
        // under the others.
        if (fork() != 0) continue;
        int failures = 0;
        for (int i = 0; i < Rounds; ++i) {
            // The lock covers reading, adding and committing. Released any earlier, two processes
            // could read the same number.
            const FolderLock turn(folder, 60s);
            // A missing file counts as empty text and thus as 0, so the first process writes 1.
            const std::string next =
                std::to_string(std::atoi(ReadFile(path, TreatAsEmpty).value_or("").c_str()) + 1);
            NewFile file(path, false);
            failures += !file.Write(next.data(), next.size()) || !file.Commit();
        }
        _exit(failures);
    }
    for (int status; wait(&status) > 0;) EXPECT_EQ(status, 0);
    EXPECT_EQ(ReadFile(path, TreatAsEmpty), std::to_string(Processes * Rounds));
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1)
        << "no lock files may remain";
}

TEST_F(FolderTurns, AreWaitedForOnlyAWhile) {
    ManualClock clock;
    const ClockInUse inUse(clock);
    {
        const FolderLock first(folder, 2s);
        EXPECT_FALSE(first.IsLockedByOther());
        // The second lock waits until its 2 seconds are over, and then reports the other owner.
        EXPECT_TRUE(FolderLock(folder, 2s).IsLockedByOther());
        EXPECT_NEAR(clock.Seconds(), 2, 0.1);
    }
    EXPECT_FALSE(FolderLock(folder, 2s).IsLockedByOther());
    // A missing folder is not reported as locked, and the unchanged clock shows that neither call
    // waited.
    EXPECT_FALSE(FolderLock(folder + "/missing", 2s).IsLockedByOther());
    EXPECT_NEAR(clock.Seconds(), 2, 0.1);
}

} // namespace
