#include "editor/menus/FileCommands.h"
#include "editor/menus/ObjectBar.h"
#include "editor/menus/TitleBar.h"
#include "editor/menus/ToolButtonsBar.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/host/settings/Registry.h"

#include <set>

namespace ambrel {
namespace {

using testing::ElementsAre;

class MenusTest : public EditorTest {
protected:
    MenusTest() { Start(); }

    TitleBar& bar() { return *editor().titleBar; }
    bool IsGrey(MenuCommand command) { return !bar().IsEntryAvailable(command); }
    bool IsToolGrey(ToolButtonsBar::Tool tool) {
        return editor().toolButtonsBar->Button(tool)->GetState() == STATE_DISABLED;
    }
    bool IsTicked(MenuCommand command) {
        return bar().GetMenu(Menu::View).IsItemTicked(static_cast<int>(command)) ||
               bar().GetMenu(Menu::PathOptions).IsItemTicked(static_cast<int>(command));
    }
    /// Chooses a menu entry with the mouse: clicks on the title of the menu, then on the entry.
    void ClickEntry(int title, Menu menu, int id) {
        constexpr int firstTitle = 38, titleDistance = 53;
        Click({firstTitle + title * titleDistance, 12});
        Click(*bar().GetMenu(menu).GetItemButton(id));
    }
    std::vector<int> IdsOf(Menu menu) {
        std::vector<int> ids;
        for (const auto& item : bar().GetMenu(menu).GetItems()) ids.push_back(item->id);
        return ids;
    }
};

TEST_F(MenusTest, EveryEntryHasAUniqueIdAndAnAction) {
    std::set<MenuCommand> seen;
    for (int menu = 0; menu < MenuCount; ++menu) {
        for (const MenuRow& row : MenuRowsOf(static_cast<Menu>(menu))) {
            if (!row.text) continue;
            EXPECT_TRUE(seen.insert(row.command).second) << row.text;
            EXPECT_TRUE(row.action || row.opens || row.command == MenuCommand::Email) << row.text;
        }
    }
}

TEST_F(MenusTest, ShortcutLettersAreUniqueInEachMenu) {
    for (int menu = 0; menu < MenuCount; ++menu) {
        std::set<char> letters;
        for (const MenuRow& row : MenuRowsOf(static_cast<Menu>(menu))) {
            const std::string text = row.text ? row.text : "";
            const size_t mark = text.find("|U");
            if (mark == std::string::npos) continue;
            const char letter = row.letter ? static_cast<char>(row.letter) : text[mark + 2];
            EXPECT_TRUE(letters.insert(static_cast<char>(std::tolower(letter))).second) << text;
        }
    }
}

TEST_F(MenusTest, EntriesOfDisabledFeaturesAreNotShown) {
    EXPECT_THAT(IdsOf(Menu::Tools), ElementsAre(5106, 5111, 0, 5112, 0, 5110, 0, 5119, 5108));
    EXPECT_NE(bar().FileMenu().GetItemButton(static_cast<int>(MenuCommand::Email)), nullptr);
    app.reset();
    for (const char* feature : {"SuperUser.scriptwin", "SuperUser.dvcmds", "SuperUser.mail"})
        SetRegistrySectionValue("Properties", feature, "No");
    Start();
    EXPECT_THAT(IdsOf(Menu::Tools), ElementsAre(5106, 5111, 0, 5112, 0, 5108));
    EXPECT_EQ(bar().FileMenu().GetItemButton(static_cast<int>(MenuCommand::Email)), nullptr);
}

TEST_F(MenusTest, AClickOnAnEntryExecutesItsCommand) {
    const bool before = editor().prefs.useGrid;
    for (const bool expected : {!before, before}) {
        ClickEntry(2, Menu::View, static_cast<int>(MenuCommand::SnapToGrid));
        EXPECT_EQ(editor().prefs.useGrid, expected);
        EXPECT_EQ(IsTicked(MenuCommand::SnapToGrid), expected);
    }
}

TEST_F(MenusTest, DisabledCommandsCannotBeExecutedByKeys) {
    EXPECT_TRUE(IsGrey(MenuCommand::Publish));
    EXPECT_TRUE(IsGrey(MenuCommand::PublishExeFile)) << "the entry that opens its submenu is disabled";
    QueueMenuCommand(editor(), MenuCommand::PublishExeFile);
    Pass();
    EXPECT_FALSE(editor().requests.publish);
    EXPECT_TRUE(IsGrey(MenuCommand::WebSite) && IsGrey(MenuCommand::Forum))
        << "the settings contain no addresses of these pages";
}

TEST_F(MenusTest, OnlyCommandsThatCanBeUsedAreEnabled) {
    using enum MenuCommand;
    const auto greyOnes = [this] {
        std::string text;
        for (const MenuCommand command :
             {Play, Save, AddBlankScene, Undo, Redo, Cut, Paste, ShowSceneProperties, ShowActorProperties,
              RotateActor, AddText, AlignLeft, SelectAll, ScriptEditor})
            text += IsGrey(command) ? 'x' : '-';
        return text;
    };
    EXPECT_EQ(greyOnes(), "xx-xxxxxxxxxxx") << "no scene";
    EditNewScene("A");
    EXPECT_EQ(greyOnes(), "---xxxx-xx-xx-") << "an empty scene";
    editor().actors->AddActor(ActorTypeCode::Text, "Words");
    editor().clipboard->Copy();
    EXPECT_EQ(greyOnes(), "----x----x-x--") << "a scene with a copied text";
    editor().scenes->EnterEditChapterView();
    EXPECT_EQ(greyOnes(), "----x-x-xxxxxx") << "the storyboard";
    editor().clipboard->Delete();
    EXPECT_EQ(greyOnes(), "xx--xxxxxxxxxx") << "the scene deleted";
    Pass();
    EXPECT_FALSE(IsToolGrey(ToolButtonsBar::Undo)) << "tool buttons follow";
    editor().undo->Undo();
    EXPECT_EQ(greyOnes(), "------x-xxxxxx") << "the scene restored";
    editor().undo->Undo();
    Pass();
    EXPECT_TRUE(IsToolGrey(ToolButtonsBar::Undo));
    editor().presentationLocked = true;
    EXPECT_EQ(greyOnes(), "-xxxxxxxxxxxxx") << "a locked presentation";
}

TEST_F(MenusTest, OnlyActorsWithAFreeSizeCanGetTheSameSize) {
    EditNewScene("A");
    for (int i = 0; i < 2; ++i) editor().actors->AddActor(ActorTypeCode::Text, "Words");
    editor().selection->SelectAllActors();
    EXPECT_TRUE(IsGrey(MenuCommand::SameWidth));
    editor().selection->CurrentActor()->sizeLocked = false;
    EXPECT_TRUE(IsGrey(MenuCommand::SameWidth)) << "the others take the size of the current one";
    for (const EditActorInfo& record : editor().selection->editActors) record.actor->sizeLocked = false;
    EXPECT_FALSE(IsGrey(MenuCommand::SameWidth));
}

TEST_F(MenusTest, AFullScreenHasButtonsToCloseAndMinimise) {
    const auto buttonAt = [&](int fromRight) {
        const GObject* object =
            vscreen.GetScreen()->HitTestChildren(MSG_MBUTTON1DOWN, vscreen.GetScreenWidth() - fromRight, 12);
        return object && object->GetType() == ObjectType::Button;
    };
    EXPECT_FALSE(buttonAt(12));
    DisplaySettings settings = vscreen.GetScreen()->Settings();
    settings.mode = ScreenMode::Custom;
    ASSERT_TRUE(vscreen.ChangeScreen(0, settings));
    bar().UpdateWindowButtons();
    Pass();
    EXPECT_TRUE(IsTicked(MenuCommand::FullScreen));
    constexpr int close = 12, minimise = 32;
    EXPECT_TRUE(buttonAt(minimise));
    EXPECT_TRUE(buttonAt(close));

    settings.mode = ScreenMode::Windowed;
    ASSERT_TRUE(vscreen.ChangeScreen(0, settings));
    bar().UpdateWindowButtons();
    EXPECT_FALSE(buttonAt(close));
    EXPECT_FALSE(IsTicked(MenuCommand::FullScreen));
}

TEST_F(MenusTest, RecentFilesAreListedNewestFirst) {
    editor().presentation->AddChapter("Morning");
    editor().presentation->Save("c:\\three.vzn");
    editor().presentation->Reset();
    FileCommands& files = *editor().files;
    editor().prefs.numberRecentFiles = 2;
    const WString three = Save({.scenes = {{.name = u"A"}}}, "three.vzn");
    for (const WString& name :
         {WString("c:\\one.vzn"), WString("c:\\two.vzn"), three, WString("c:\\ONE.vzn")})
        files.AddRecentFile(name);
    EXPECT_THAT(files.RecentFiles(), ElementsAre("c:\\ONE.vzn", three, "c:\\two.vzn"));
    EXPECT_THAT(files.RecentFilesInMenu(), ElementsAre(three)) << "the other files do not exist";
    const MenuObject& menu = bar().FileMenu();
    EXPECT_TRUE(menu.GetItemButton(10000));
    EXPECT_FALSE(menu.GetItemButton(10001));

    ASSERT_TRUE(
        ChangeRegistrySection("Recent Files", [](auto& values) { values["Recent3"] = "c:\\four.vzn"; }));
    files.AddRecentFile("c:\\ONE.vzn");
    EXPECT_THAT(files.RecentFiles(), ElementsAre("c:\\ONE.vzn", three, "c:\\two.vzn", "c:\\four.vzn"))
        << "files from another running editor are included";
    files.ReadRecentFileList();
    EXPECT_THAT(files.RecentFiles(), ElementsAre("c:\\ONE.vzn", three, "c:\\two.vzn", "c:\\four.vzn"))
        << "the next start reads the same list";
    ClickEntry(0, Menu::File, 10000);
    EXPECT_EQ(files.currentFileName, three);

    for (const char* place : {"spring", "summer", "summer/2"})
        std::filesystem::create_directories(native + "/" + place);
    editor().prefs.numberRecentFiles = 4;
    for (const char* name : {"spring/show.vzn", "summer/show.vzn", "summer/2/show.vzn"})
        files.AddRecentFile(WithBackslashes(Save({.scenes = {{.name = u"A"}}}, name)));
    EXPECT_TRUE(menu.GetItemButton(10000)->GetText().EndsWith(u".../2/show.vzn"));
    EXPECT_TRUE(menu.GetItemButton(10001)->GetText().EndsWith(u".../summer/show.vzn"));
    EXPECT_TRUE(menu.GetItemButton(10002)->GetText().EndsWith(u".../spring/show.vzn"));

    const double width = menu.GetWidth();
    files.Load(Save({.scenes = {{.name = u"A"}}}, std::string(200, 'w') + ".vzn"));
    files.AddRecentFile(files.currentFileName);
    EXPECT_LT(menu.GetWidth(), 3 * width) << "long names are shortened";
    constexpr double endOfTitles = 434;
    int names = 0;
    for (const GObject* child : bar().GetChildren())
        if (child->GetText().StartsWith(u"www")) {
            EXPECT_LT(child->GetWidth(), bar().GetWidth() - endOfTitles);
            ++names;
        }
    EXPECT_EQ(names, 1);
}

} // namespace
} // namespace ambrel
