// Tests that memory usage does not grow while a presentation with films, sounds and scripts plays endlessly.
// This takes only some seconds, but finds memory that is lost in each scene. With AMBREL_ENDURANCE=3600, it
// takes an hour.

#include "engine/actors/Actor.h"
#include "engine/host/files/Files.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace ambrel {
namespace {

const std::string Suite = AMBREL_SUITE;

/// Saves a presentation in which two sample scenes repeat endlessly.
void WriteEndlessShow(const std::string& file) {
    Vision show;
    show.Load(StoredPath(Suite + "/samples/show.vzn"));
    for (int i = show.GetChapterCount() - 1; i >= 0; --i) {
        const WString& name = show.Scenes()[i]->GetName();
        if (name != "Chimes" && name != "Northern lights") show.DeleteChapter(i);
    }
    for (const auto& scene : show.Scenes()) {
        scene->endRule = EndRule::AtOnce;
        for (Actor* actor : scene->Actors()) actor->FirstPath()->SetPathTime(0.2);
        Program& birth = scene->programs.GetProgram(event::Birth);
        Command& sound = *birth.GetCommandPtr(birth.AddCommand(command::PlaySound));
        sound.Set(CommandField::FileName, StoredPath(Suite + "/samples/show/chime1.wav"));
        show.scripts.Set("\"" + scene->GetName() + "\".\"Birth\"",
                         "ABFunction \"Scene\".\"Birth\"\n#jscript\nvar text = '';\nfor (var i = 0; i < "
                         "1000; i++) text += i;\n#endJscript");
    }
    Program& death = show.Scenes().back()->programs.GetProgram(event::Death);
    Command& again = *death.GetCommandPtr(death.AddCommand(command::JumpToScene));
    again.Set(CommandField::SceneName, show.Scenes().front()->GetName());
    show.Save(StoredPath(file));
}

/// Returns the highest memory usage of a process within a second, in kilobytes.
long MemoryOf(pid_t process) {
    long most = 0;
    for (int i = 0; i < 50; ++i) {
        long whole = 0;
        long resident = 0;
        std::ifstream("/proc/" + std::to_string(process) + "/statm") >> whole >> resident;
        most = std::max(most, resident * (sysconf(_SC_PAGESIZE) / 1024));
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return most;
}

#if defined(__SANITIZE_ADDRESS__)
constexpr bool Sanitized = true;
#elif defined(__has_feature)
constexpr bool Sanitized = __has_feature(address_sanitizer);
#else
constexpr bool Sanitized = false;
#endif

TEST(Endurance, MemoryStaysTheSame) {
    if (Sanitized) GTEST_SKIP() << "the sanitizer keeps freed memory";
    const char* wanted = std::getenv("AMBREL_ENDURANCE");
    const std::chrono::seconds duration(wanted ? std::atoi(wanted) : 10);
    const std::filesystem::path file =
        std::filesystem::temp_directory_path() / ("ambrel-endless" + std::to_string(getpid()) + ".vzn");
    WriteEndlessShow(file.string());

    const pid_t player = fork();
    ASSERT_GE(player, 0);
    if (player == 0) {
        const std::string program = Suite + "/AmbrelPlay";
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        execl(program.c_str(), program.c_str(), file.c_str(), nullptr);
        _exit(127);
    }
    // Tolerated growth in kilobytes. Memory usage grows until all caches are full, but only a memory leak
    // makes it grow endlessly.
    constexpr long Tolerated = 2048;
    std::this_thread::sleep_for(duration / 2);
    long before = 0, after = MemoryOf(player);
    int patience = 6;
    do {
        std::this_thread::sleep_for(duration / 2);
        before = std::exchange(after, MemoryOf(player));
    } while (after - before >= Tolerated && --patience > 0);
    kill(player, SIGKILL);
    int status = 0;
    waitpid(player, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status)) << "the player must run until the test ends it";
    std::filesystem::remove(file);

    EXPECT_GT(before, 0);
    EXPECT_LT(after - before, Tolerated) << before << " kB, then " << after << " kB";
}

} // namespace
} // namespace ambrel
