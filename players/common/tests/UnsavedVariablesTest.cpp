#include "players/common/UnsavedVariables.h"

#include "engine/host/files/Files.h"
#include "platform/desktop/ScriptedDesktop.h"
#include "platform/files/Paths.h"

#include <fstream>
#include <gmock/gmock.h>

namespace ambrel {
namespace {

using platform::Dialogs;

TEST(UnsavedVariablesTest, OnlyTheUserCanDiscardThem) {
    platform::ScriptedDesktop desktop;
    const platform::DesktopInUse inUse(desktop);
    const WString file = "c:\\score.txt";
    enum Button { TryAgain, Elsewhere, Discard };
    const struct {
        std::deque<int> answers;
        std::deque<platform::FileAnswer> files;
        WString next;
    } cases[] = {
        {{TryAgain}, {}, file},
        {{Discard}, {}, ""},
        {{Elsewhere}, {{.names = {"/stick/points.txt"}}}, platform::StoredPath("/stick/points.txt")},
        {{Elsewhere, TryAgain}, {{}}, file},
    };
    for (const auto& [answers, files, next] : cases) {
        desktop.answers = answers;
        desktop.fileAnswers = files;
        EXPECT_EQ(UnsavedVariables().ChooseFile(file, "full"), next);
        EXPECT_EQ(desktop.questions.back().escapeButton, TryAgain);
    }
}

TEST(UnsavedVariablesTest, GoToTheDocumentsIfNobodyAnswers) {
    platform::ScriptedDesktop desktop;
    const platform::DesktopInUse inUse(desktop);
    WString folder = platform::DocumentsFolder();
    folder.AddBackslash();
    std::ofstream(NativePath(folder + "score.txt")) << "before";
    UnsavedVariables unsaved;
    desktop.answers = {Dialogs::Cancelled};
    const WString free = unsaved.ChooseFile("c:\\score.txt", "full");
    EXPECT_EQ(GetPathFolder(free), folder);
    EXPECT_FALSE(FileExists(free)) << free;
    EXPECT_EQ(unsaved.ChooseFile(free, "full"), "") << "the documents folder is full, too";
    EXPECT_EQ(unsaved.ChooseFile("c:\\names.txt", "full"), folder + "names.txt");
    EXPECT_EQ(desktop.questions.size(), 1u);
    DeleteFileForced(folder + "score.txt");
}

} // namespace
} // namespace ambrel
