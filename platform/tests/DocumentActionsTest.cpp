/*
 * Runs the functions that open documents, recognise addresses and print, while scripts in a
 * temporary folder take the place of programs such as xdg-open and lp. A test installs a script
 * with NoteCalls, calls the function, and then reads the recorded arguments back through Call,
 * each in square brackets. The record is a single file that stays until it is deleted, so a test
 * with several calls has to remove it in between. The tests of addresses need none of this and
 * only compare texts.
 */
#include "platform/desktop/DocumentActions.h"
#include "platform/desktop/Printing.h"
#include "platform/desktop/ScriptedDesktop.h"
#include "tests/support/Await.h"
#include "tests/support/FakePrograms.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <unistd.h>

using namespace ambrel::platform;
using testing::ElementsAre;

namespace {

namespace fs = std::filesystem;

/// Replaces programs of the desktop, e.g. the browser, with scripts that record their arguments.
struct Desktop : testing::Test {
    // The process number keeps test programs that run at the same time out of each other's
    // folders. The members below are initialised in this order, so the folder's name exists before
    // the scripts use it.
    const fs::path folder = fs::temp_directory_path() / ("actions-" + std::to_string(getpid()));
    const ambrel::FakePrograms programs{folder};
    ScriptedDesktop desktop;
    const DesktopInUse inUse{desktop};

    ~Desktop() override { fs::remove_all(folder); }
    std::string NoteCalls(const char* name) {
        // The shell repeats the format for each argument, so a and b become [a][b]. The text goes
        // to another file first and is then renamed, because Call reads the file as soon as it
        // exists and could otherwise find half of it.
        programs.Add(name, "printf '[%s]' \"$@\" > " + folder.string() + "/part && mv " + folder.string() +
                               "/part " + folder.string() + "/call");
        return (folder / name).string();
    }
    std::string Call() {
        // The started program may still be running when the tested function has returned, hence
        // the wait. If no call arrives, the expectation fails and the result is an empty string.
        EXPECT_TRUE(fixture::Await([this] { return fs::exists(folder / "call"); }));
        std::ifstream file(folder / "call");
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

TEST_F(Desktop, ProgramsGetTheirParametersWithoutAShell) {
    // The quotes keep both spaces of "b  c" within one argument, the last pair yields an empty
    // argument, and $(x) arrives literally because no shell expands it.
    EXPECT_TRUE(RunDocumentAction("edit", NoteCalls("tool"), "a \"b  c\" $(x) \"\""));
    EXPECT_EQ(Call(), "[a][b  c][$(x)][]");
}

TEST_F(Desktop, DocumentsGoToTheDesktop) {
    NoteCalls("xdg-open");
    const std::string document = (folder / "a text.txt").string();
    std::ofstream(document) << "text";
    EXPECT_TRUE(RunDocumentAction("open", document, ""));
    EXPECT_EQ(Call(), "[" + document + "]");
}

TEST_F(Desktop, ProgramsAreToldFromDocuments) {
    // Files written this way get no permission to execute. The script below must therefore be
    // recognised as a program without it.
    const auto file = [this](const char* name, const char* text) {
        std::ofstream(folder / name) << text;
        return (folder / name).string();
    };
    const std::string starter = file("a show.desktop", "[Desktop Entry]"), text = file("notes.txt", "Dear");
    const std::string script = file("notes", "#!/bin/sh"), tool = NoteCalls("tool");
    // The same file can be a program or a document depending on the action: a starter runs when it
    // is opened, but not when it is explored. File addresses count like the path they contain,
    // whatever the case of their scheme and with %20 decoded, while a web address ending in
    // .desktop remains a document.
    const struct {
        const char* action;
        std::string target;
        bool isProgram;
    } cases[] = {
        {"open", "sh", true},
        {"explore", "sh", true},
        {"open", tool, true},
        {"edit", tool, true},
        {"open", starter, true},
        {"open", "FILE://" + (folder / "a%20show.desktop").string(), true},
        {"open", "file://localhost" + starter, true},
        {"open", script, true},
        {"open", text, false},
        {"open", "file://" + text, false},
        {"open", folder.string(), false},
        {"open", "https://example.com/a.desktop", false},
        {"open", "mailto:anna@example.com", false},
        {"explore", starter, false},
        {"print", script, false},
        {"properties", tool, false},
    };
    for (const auto& [action, target, isProgram] : cases)
        EXPECT_EQ(WouldRunProgram(action, target), isProgram) << action << ' ' << target;
}

TEST_F(Desktop, NamesBesideThePresentationAreNoOptions) {
    NoteCalls("xdg-open");
    const fs::path before = fs::current_path();
    // The name must be relative for its leading hyphen to come first. The current folder belongs
    // to the whole process, so it is restored before the fixture deletes this one.
    fs::current_path(folder);
    std::ofstream("-notes.txt") << "text";
    // Opening passes the full path, which starts with a slash and so cannot be read as an option.
    // Exploring passes the folder that contains the file.
    for (const auto& [action, opened] : {std::pair{"open", folder / "-notes.txt"}, {"explore", folder}}) {
        EXPECT_TRUE(RunDocumentAction(action, "-notes.txt", ""));
        EXPECT_EQ(Call(), "[" + opened.string() + "]");
        // Without this, the next Call would return at once with the previous record.
        fs::remove(folder / "call");
    }
    fs::current_path(before);
}

TEST_F(Desktop, SaysWhenAFileIsMissing) {
    // Even "explore" fails, although the folder that it would show exists.
    for (const char* action : {"open", "edit", "explore", "properties"})
        EXPECT_FALSE(RunDocumentAction(action, (folder / "missing.txt").string(), "")) << action;
}

TEST(ToUrl, FindsTheSchemeThatPeopleLeaveOut) {
    for (const auto& [text, address] : std::map<std::string, std::string>{
             {"www.example.com", "https://www.example.com"},
             {"www.example.com/a page", "https://www.example.com/a%20page"},
             {"example.org/page", "https://example.org/page"},
             {"mailto:info@example.com?subject=My visit", "mailto:info@example.com?subject=My%20visit"},
             {"notes.txt", ""},
             {"../notes.old/today", ""},
             {"my notes.txt", ""},
             {"www.example.com/page.html?to=a@b.org", "https://www.example.com/page.html?to=a@b.org"},
             {"info@example.com", "mailto:info@example.com"},
             {"http://example.com", "http://example.com"},
             {"tel:123", "tel:123"},
             {"tel:0711/123", "tel:0711/123"},
             {"example.org:8080/page", "http://example.org:8080/page"},
             {"localhost:8080/x", "http://localhost:8080/x"},
             {"m\u00FCnchen.de/plan", "https://m\u00FCnchen.de/plan"},
             {"c:\\notes.txt", ""},
             {"c:/www.txt", ""},
             {"notes@home", ""},
             {"firefox", ""},
             {"www", ""}})
        EXPECT_EQ(ToUrl(text), address) << text;
}

TEST_F(Desktop, PrintsOnTheDefaultPrinter) {
    // The script lists the printers for -e and names the default one otherwise. Office has to move
    // to the front, although it is listed second.
    programs.Add(
        "lpstat",
        "[ \"$1\" = -e ] && printf 'Attic\\nOffice\\n' || echo 'system default destination: Office'");
    EXPECT_THAT(Printers(), ElementsAre("Office", "Attic"));
    NoteCalls("lp");
    // The two hyphens before the file end the options, so lp takes -x.png as a name.
    EXPECT_TRUE(PrintFile("-x.png", "Office"));
    EXPECT_EQ(Call(), "[-d][Office][-o][fit-to-page][--][-x.png]");
    fs::remove(folder / "call");
    EXPECT_TRUE(PrintFile("x.pdf", "Office", "My show"));
    EXPECT_EQ(Call(), "[-d][Office][-o][fit-to-page][-t][My show][--][x.pdf]");
    fs::remove(folder / "call");
    // The reply repeats the second argument as name and device, for example "device for cups-pdf:
    // cups-pdf:/".
    programs.Add("lpstat", "echo device for \"$2\": \"$2\":/"); // "cups-pdf" saves PDF files
    // Only the printer that writes PDF files gets a paper size made from the picture: 800 by 600
    // becomes 842 by 632, which is 42 and 32 more. The empty title adds no -t.
    for (const auto& [printer, paper] : {std::pair{"usb", ""}, {"cups-pdf", "[-o][media=Custom.842x632]"}}) {
        EXPECT_TRUE(PrintFile("x.png", printer, "", {800, 600}));
        EXPECT_EQ(Call(), "[-d][" + std::string(printer) + "][-o][fit-to-page]" + paper + "[--][x.png]");
        fs::remove(folder / "call");
    }
    // A failure of lp must reach the caller, so PrintFile depends on the program's exit status.
    programs.Add("lp", "exit 1");
    EXPECT_FALSE(PrintFile("x.png", "Office"));
    programs.Add("lpstat", "exit 1");
    EXPECT_THAT(Printers(), ElementsAre());
}

} // namespace
