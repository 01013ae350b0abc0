#include "editor/scene/Clipboard.h"
#include "editor/scene/Storyboard.h"
#include "editor/scene/UndoHistory.h"
#include "editor/tests/EditorTest.h"

namespace ambrel {
namespace {

class ClipboardTest : public EditorTest {
protected:
    ClipboardTest() {
        Start();
        EditNewScene(u"Intro");
    }
    Clipboard& clipboard() { return *editor().clipboard; }
    VisionChapter& scene() { return *editor().currentChapter; }
};

TEST_F(ClipboardTest, PastedActorsLieAsideAndAreSelected) {
    AddButton({100, 100, 80, 40}).SetName(u"Logo");
    AddButton({200, 100, 80, 40});
    editor().selection->SelectAllActors();
    clipboard().Copy();
    clipboard().Paste();
    clipboard().Paste();
    ASSERT_EQ(scene().GetActorCount(), 6);
    const Actor* last = scene().FindActorByName(u"Logo02");
    ASSERT_TRUE(last);
    EXPECT_EQ(last->FirstObject()->GetX(), 120);
    EXPECT_TRUE(last->FirstObject()->IsVisible());
    EXPECT_EQ(editor().selection->editActors[0].actor, last);
    EXPECT_EQ(editor().selection->editActors.size(), 2);
    clipboard().Paste(true);
    EXPECT_EQ(scene().FindActorByName(u"Logo03")->FirstObject()->GetX(), 120);

    editor().undo->Undo();
    editor().undo->Undo();
    EXPECT_EQ(scene().GetActorCount(), 4);
    editor().undo->Redo();
    EXPECT_TRUE(scene().FindActorByName(u"Logo02"));
}

TEST_F(ClipboardTest, CutActorsCanBePastedIntoAnotherScene) {
    Actor& logo = AddButton({100, 100, 80, 40});
    logo.SetName(u"Logo");
    editor().selection->EditActor(&logo);
    clipboard().Cut();
    EXPECT_EQ(scene().GetActorCount(), 1) << "no actor dies while a message may come from it";
    EditNewScene(u"Second");
    clipboard().Paste();
    EXPECT_TRUE(scene().FindActorByName(u"Logo"));
}

TEST_F(ClipboardTest, ScenesAreCopiedOnTheStoryboard) {
    AddButton({100, 100, 80, 40});
    editor().selection->SelectAllActors();
    clipboard().Copy();
    Program& birth = scene().programs.GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::JumpToScene))->Set(CommandField::SceneName, u"Intro");
    editor().scenes->EnterEditChapterView();
    clipboard().Paste();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1) << "there are only actors to paste";
    clipboard().Copy();
    EXPECT_FALSE(clipboard().HasActors());
    clipboard().Paste();
    clipboard().Paste();
    ASSERT_EQ(editor().presentation->GetChapterCount(), 3);
    EXPECT_EQ(scene().GetName(), u"Intro02");
    EXPECT_EQ(scene().GetActorCount(), 1);
    EXPECT_EQ(scene().programs.GetProgram(event::Birth).GetCommandPtr(0)->Text(CommandField::SceneName),
              u"Intro02");
    EXPECT_EQ(editor().storyboard->selectedThumb, editor().storyboard->ThumbOf(&scene()));

    editor().undo->Undo();
    editor().undo->Undo();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1);
    editor().undo->Redo();
    EXPECT_EQ(scene().GetName(), u"Intro01");
}

TEST_F(ClipboardTest, PastedActorsSpeakToEachOtherAndBringTheirScripts) {
    Actor& box = AddButton({100, 100, 80, 40});
    box.SetName(u"Box");
    AddButton({200, 100, 80, 40}).SetName(u"Ball");
    Program& click = box.Programs().GetProgram(event::LeftDown);
    click.GetCommandPtr(click.AddCommand(command::Hide))->Set(CommandField::ActorName, u"Ball");
    ScriptCache& scripts = editor().presentation->scripts;
    const WString name = ScriptName({u"Intro", u"Box", u"Birth"});
    scripts.Set(name, ScriptText::Store(name, u"\"Ball\".hide(); \"Intro\".\"Box\".show();"));
    editor().selection->SelectAllActors();
    clipboard().Copy();
    scripts.Remove(name); // the original may be gone
    clipboard().Paste();

    Actor* copy = scene().FindActorByName(u"Box01");
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Programs().GetProgram(event::LeftDown).GetCommandPtr(0)->Text(CommandField::ActorName),
              u"Ball01");
    const WString newName = ScriptName({u"Intro", u"Box01", u"Birth"});
    const WString* script = scripts.Find(newName);
    ASSERT_TRUE(script);
    EXPECT_EQ(ScriptText::Read(*script).body.Find(u"\"Ball01\".hide(); \"Intro\".\"Box01\".show();"), 0u);
    editor().undo->Undo();
    EXPECT_FALSE(scripts.Find(newName));
    EXPECT_EQ(scene().GetActorCount(), 2);
}

} // namespace
} // namespace ambrel
