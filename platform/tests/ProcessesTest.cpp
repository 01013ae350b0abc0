#include "platform/Processes.h"

#include "tests/support/StandIns.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <optional>
#include <thread>
#include <unistd.h>

namespace ambrel::platform {

TEST(Processes, ALockBelongsToTheFirst) {
    const std::string name = "test" + std::to_string(getpid());
    std::optional<NamedLock> first(name);
    EXPECT_FALSE(first->ExistedBefore());
    EXPECT_TRUE(NamedLock(name).ExistedBefore());
    first.reset();
    EXPECT_FALSE(NamedLock(name).ExistedBefore());
}

TEST(Processes, ProgramsStartWithoutAShell) {
    const std::string file = "/tmp/a $(b) '" + std::to_string(getpid());
    EXPECT_TRUE(StartProgram({"touch", file}));
    for (int i = 0; i < 200 && !std::filesystem::exists(file); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(std::filesystem::remove(file));
    EXPECT_FALSE(StartProgram({"no-such-program"}));
    EXPECT_FALSE(StartProgram({}));
}

TEST(Processes, TheDesktopTellsWhetherItCanShowSomething) {
    const std::string folder = "/tmp/desktop" + std::to_string(getpid());
    const StandIns programs(folder);
    programs.Add("xdg-open", "test \"$1\" = page.html");
    for (const std::string name : {"page.html", "manual.pdf"}) {
        DesktopOpening opening(name);
        while (!opening.Succeeded()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(opening.Succeeded(), name == "page.html");
    }
    std::filesystem::remove_all(folder);
}

} // namespace ambrel::platform
