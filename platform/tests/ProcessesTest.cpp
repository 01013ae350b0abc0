#include "platform/Processes.h"

#include "platform/desktop/BoxProcess.h"
#include "tests/support/Await.h"
#include "tests/support/FakePrograms.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <optional>
#include <unistd.h>

namespace ambrel::platform {

TEST(Processes, OnlyOneProcessGetsALock) {
    const std::string name = "test" + std::to_string(getpid());
    std::optional<NamedLock> first(name);
    EXPECT_FALSE(first->WasNameAlreadyTaken());
    EXPECT_TRUE(NamedLock(name).WasNameAlreadyTaken());
    first.reset();
    EXPECT_FALSE(NamedLock(name).WasNameAlreadyTaken());
}

TEST(Processes, ProgramsStartWithoutAShell) {
    const std::string file = "/tmp/a $(b) '" + std::to_string(getpid());
    EXPECT_TRUE(StartProgram({"touch", file}));
    EXPECT_TRUE(fixture::Await([&] { return std::filesystem::exists(file); }));
    EXPECT_TRUE(std::filesystem::remove(file));
    EXPECT_FALSE(StartProgram({"no-such-program"}));
    EXPECT_FALSE(StartProgram({}));
}

TEST(Processes, ReportsWhetherTheDesktopCouldOpenAFile) {
    const std::string folder = "/tmp/desktop" + std::to_string(getpid());
    const FakePrograms programs(folder);
    programs.Add("xdg-open", "test \"$1\" = page.html");
    for (const std::string name : {"page.html", "manual.pdf"}) {
        DesktopOpening opening(name);
        EXPECT_TRUE(fixture::Await([&] { return opening.HasCommandSucceeded().has_value(); }));
        EXPECT_EQ(opening.HasCommandSucceeded(), name == "page.html");
    }
    std::filesystem::remove_all(folder);
}

/// Without an X server, another program such as zenity shows the message boxes.
TEST(Processes, AMessageBoxAnswersOrClosesWithItsProgram) {
    const std::string folder = "/tmp/boxes" + std::to_string(getpid());
    const FakePrograms programs(folder);
    const Question question{.title = "Printer", .text = "Which one?", .buttons = {"Old", "New"}};
    programs.Add("zenity", "echo New");
    EXPECT_EQ(ShowMessageBox(question, [] { return true; }), 1);

    const Question wide{.text = std::string(60, 'a') + ' ' + std::string(60, 'b')};
    programs.Add("zenity", "case \"$*\" in *'a\nb'*) echo OK;; esac");
    EXPECT_EQ(ShowMessageBox(wide, [] { return true; }), 0) << "long lines are broken";

    Question other = question;
    programs.Add("zenity", "exit 1");
    EXPECT_EQ(ShowMessageBox(other, [] { return true; }), Dialogs::Cancelled);
    other.escapeButton = 0;
    EXPECT_EQ(ShowMessageBox(other, [] { return true; }), 0);
    programs.Add("zenity", "exec sleep 600");
    other.patience = std::chrono::milliseconds(100);
    EXPECT_EQ(ShowMessageBox(other, [] { return true; }), Dialogs::Cancelled)
        << "the box was closed without an answer";

    programs.Add("zenity", "echo $$ > " + folder + "/process; exec sleep 600");
    int process = 0;
    const auto isShown = [&] { return std::ifstream(folder + "/process") >> process && process != 0; };
    EXPECT_EQ(ShowMessageBox(question, [&] { return !isShown(); }), Dialogs::Cancelled);
    const auto isSleeping = [&] {
        std::string name;
        std::getline(std::ifstream("/proc/" + std::to_string(process) + "/cmdline"), name, '\0');
        return name == "sleep";
    };
    EXPECT_TRUE(fixture::Await([&] { return !isSleeping(); }));
    std::filesystem::remove_all(folder);
}

} // namespace ambrel::platform
