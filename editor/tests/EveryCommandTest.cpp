#include "editor/menus/CommandTable.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/TitleBar.h"
#include "editor/scene/SceneActors.h"
#include "editor/tests/EditorTest.h"

#include <algorithm>
#include <random>

namespace ambrel {
namespace {

/// Executes all menu commands in every view.
class EveryCommandTest : public EditorTest {
protected:
    EveryCommandTest() {
        Start();
        // Questions are answered with Escape.
        guiSettings.attended = false;
        app->whilePlaying = [](PlaySession& session) { session.state.events |= play::Stop; };
    }

    void Begin() {
        editor().SetPresentationModified(false);
        editor().files->NewButtonHit();
        Pass();
    }
    std::vector<MenuCommand> Offered() {
        std::vector<MenuCommand> commands;
        for (int menu = 0; menu < MenuCount; ++menu) {
            for (const auto& item : editor().titleBar->GetMenu(static_cast<Menu>(menu)).GetItems()) {
                const auto command = static_cast<MenuCommand>(item->id);
                const MenuRow* row = FindMenuRow(command);
                if (row && row->action && command != MenuCommand::Exit &&
                    editor().titleBar->IsEntryAvailable(command))
                    commands.push_back(command);
            }
        }
        return commands;
    }
};

TEST_F(EveryCommandTest, CanBeChosenInAnyOrderFromAnySituation) {
    const std::function<void()> situations[] = {
        [] {},
        [this] {
            EditNewScene("Left");
            editor().scenes->EnterEditChapterView();
        },
        [this] { EditNewScene("Empty"); },
        [this] {
            EditNewScene("Stage");
            for (const ActorTypeCode kind :
                 {ActorTypeCode::LastScene, ActorTypeCode::Media, ActorTypeCode::Threed,
                  ActorTypeCode::Button, ActorTypeCode::Text})
                editor().actors->AddActor(kind, "Words");
        },
    };
    std::mt19937 random;
    for (const auto& situation : situations) {
        Begin();
        situation();
        for (int i = 0; i < 80; ++i) {
            const std::vector<MenuCommand> offered = Offered();
            const MenuCommand command = offered[random() % offered.size()];
            SCOPED_TRACE(static_cast<int>(command));
            QueueMenuCommand(editor(), command);
            Pass();
        }
        const bool isThere = editor().currentChapter == nullptr ||
                             std::ranges::any_of(editor().presentation->Scenes(), [this](const auto& scene) {
                                 return scene.get() == editor().currentChapter;
                             });
        EXPECT_TRUE(isThere);
    }
}

} // namespace
} // namespace ambrel
