#include "editor/windows/ScriptEditor.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "editor/windows/OpenWindows.h"
#include "editor/windows/ScriptEvents.h"
#include "engine/commands/script/ScriptConsole.h"
#include "engine/gui/base/MessageQueue.h"

namespace ambrel {

using testing::ElementsAre;

class ScriptEditorTest : public EditorTest {
protected:
    ScriptEditorTest() {
        Start();
        EditNewScene(u"Lake");
        AddButton({100, 100, 80, 30});
    }
    ScriptEditor& Open(const ScriptEvent& event) {
        OpenScriptEditor(editor(), event);
        Pass();
        return *FindWindow<ScriptEditor>(editor());
    }
    template <class T>
    T& Part(size_t number = 0) {
        for (GObject* child : FindWindow<ScriptEditor>(editor())->GetChildren())
            if (auto* part = dynamic_cast<T*>(child); part && number-- == 0) return *part;
        std::abort();
    }
    void TypeText(const char* text) {
        for (; *text; ++text) TypeCharacter(static_cast<char16_t>(*text));
    }
    /// Waits until the window has updated its lists.
    void Wait() {
        for (int i = 0; i < 5; ++i) {
            clock.Advance(std::chrono::milliseconds(100));
            Pass(1);
        }
    }
    const WString* Stored(const char* name) { return editor().presentation->scripts.Find(name); }
    std::vector<std::string> Printed() {
        std::vector<std::string> lines;
        const auto& output = dynamic_cast<ListViewObject&>(ScriptConsole::Current());
        for (int i = 0; i < output.GetRowCount(); ++i) lines.push_back(output.GetItemText(i, 0).ToUtf8());
        return lines;
    }
};

TEST_F(ScriptEditorTest, WhatIsTypedBelongsToThePresentation) {
    Open({u"Lake", u"Button", u"Mouse", u"Enter"});
    editor().SetPresentationModified(false);
    Click(Part<TextAreaObject>());
    TypeText("a = 6\ra * 7");
    constexpr char Name[] = "\"Lake\".\"Button\".\"Mouse\".\"Enter\"";
    ASSERT_TRUE(Stored(Name));
    EXPECT_EQ(*Stored(Name), WString(u"|C101010ABFunction ") + Name + u"\n\na = 6\na * 7");
    EXPECT_TRUE(editor().IsModified());
    editor().SetPresentationModified(false);
    TypeText("\x1b");
    EXPECT_FALSE(editor().IsModified()) << "leaving the text without typing changes nothing";

    // The "Run" button.
    Click(Part<ButtonObject>(2));
    Pass();
    EXPECT_THAT(Printed(), ElementsAre("42"));
    Photograph("script-editor");

    editor().presentation->RenameScene(u"Lake", u"Sea");
    editor().presentation->Scenes()[0]->SetName(u"Sea");
    EXPECT_FALSE(Stored(Name));
    EXPECT_TRUE(Stored("\"Sea\".\"Button\".\"Mouse\".\"Enter\""));
}

TEST_F(ScriptEditorTest, CommandsFollowTheNameOfTheirScript) {
    Program& program = editor().currentChapter->programs.GetProgram(event::Birth);
    Command& run = *program.GetCommandPtr(program.AddCommand(command::RunScript));
    const auto runs = [&run] { return run.Text(CommandField::ScriptName).ToUtf8(); };
    editor().presentation->scripts.Set(u"\"Lake\".\"Button\".\"Birth\"",
                                       u"ABFunction\n\"Button\".hide(); \"Lake\".\"Button\".show()");
    run.Set(CommandField::ScriptName, u"\"Lake\".\"Button\".\"Birth\"");
    editor().actors->ChangeActorName(u"Door", editor().currentChapter->Actors()[0]);
    editor().scenes->ChangeChapterName(u"Sea");
    EXPECT_EQ(runs(), "\"Sea\".\"Door\".\"Birth\"");
    ASSERT_TRUE(Stored(runs().c_str()));
    EXPECT_THAT(Stored(runs().c_str())->ToUtf8(),
                testing::EndsWith("\n\"Door\".hide(); \"Sea\".\"Door\".show()"));

    Open({u"Sea", {}, u"Birth", {}});
    // The "Add" button.
    Click(Part<ButtonObject>(0));
    run.Set(CommandField::ScriptName, u"Script");
    auto& name = Part<TextObject>();
    name.SetText("Quiz");
    SendGUIMessage(FindWindow<ScriptEditor>(editor()), &name, MSG_TEXTCHANGED);
    EXPECT_EQ(runs(), "Quiz");
    EXPECT_EQ(editor().presentation->FindMissingReference(run).kind, nullptr);
    // Messages are written to standard error.
    guiSettings.attended = false;
    testing::internal::CaptureStderr();
    editor().presentation->scripts.Set(u"\"Presentation\".\"Birth\"", u"ABFunction\nfunction next() {}");
    // The "Delete" button.
    Click(Part<ButtonObject>(1));
    DoubleClick(MiddleOf(Part<ButtonObject>(1)));
    Pass();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("run this script: 1"));
    guiSettings.attended = true;
    EXPECT_FALSE(Stored("Quiz"));
    EXPECT_TRUE(Stored("\"Presentation\".\"Birth\"")) << "the second click of a double click";
    EXPECT_THAT(editor().presentation->Describe(run).ToUtf8(), testing::HasSubstr("(no such script)"));
    editor().undo->Undo();
    EXPECT_TRUE(Stored("Quiz"));
    EXPECT_EQ(editor().presentation->FindMissingReference(run).kind, nullptr);
    editor().undo->Undo();
    EXPECT_EQ(runs(), "Script");
    EXPECT_TRUE(Stored("Script"));
}

TEST_F(ScriptEditorTest, AnEmptyScriptIsNamedInsteadOfAddingAnotherOne) {
    Open({{}, {}, AddCommandScript(editor()), {}});
    const auto add = [this] { Click(Part<ButtonObject>(0)); };
    add();
    TypeText("Quiz\r");
    EXPECT_TRUE(Stored("Quiz"));
    EXPECT_EQ(std::distance(editor().presentation->scripts.begin(), editor().presentation->scripts.end()), 1);
    Click(Part<TextAreaObject>());
    TypeText("a = 1");
    add();
    EXPECT_TRUE(Stored("Script"));
}

TEST_F(ScriptEditorTest, TheConsoleAnswersAndErrorsNameTheLine) {
    Open({u"Lake", {}, u"Birth", {}});
    Click(Part<TextAreaObject>());
    TypeText("b = 1\rnobody.knows");
    EXPECT_EQ(FindWindow<ScriptEditor>(editor())->FindFX(STATE_NORMAL)->GetText(), u"Script Editor, Line 2");
    Click(Part<ButtonObject>(2));
    Pass();
    ASSERT_EQ(Printed().size(), 1u) << "the error is printed instead of shown in a message box";
    EXPECT_THAT(Printed()[0], testing::StartsWith("\"Lake\".\"Birth\", line 2: "));

    Click(Part<TextObject>(1));
    TypeText("1 + 1\r1 == 1\r");
    const std::vector<std::string> lines = Printed();
    EXPECT_THAT(std::vector(lines.begin() + 1, lines.end()), ElementsAre("> 1 + 1", "2", "> 1 == 1", "true"));
}

TEST_F(ScriptEditorTest, TypingContinuesAfterATestRun) {
    Open({u"Lake", {}, u"Birth", {}});
    TextObject& text = Part<TextAreaObject>().Field();
    for (int line = 0; line < 40; ++line) TypeText("a = 1\r");
    TypeText("a = 2");
    text.ScrollToPos(COORD_UNSET, -30);
    Click(Part<ButtonObject>(2));
    Pass();
    EXPECT_THAT(Printed(), ElementsAre("2"));
    EXPECT_EQ(text.ScrollY(), -30);
    EXPECT_EQ(FindWindow<ScriptEditor>(editor())->FindFX(STATE_NORMAL)->GetText(), u"Script Editor, Line 41");
    TypeText("5");
    EXPECT_TRUE(text.GetText().EndsWith(u"a = 25"));
    desktop.SetKeyDown(platform::key::Control, true);
    TypeText("z");
    desktop.SetKeyDown(platform::key::Control, false);
    EXPECT_TRUE(text.GetText().EndsWith(u"a = 1\n")) << "only the last line is undone";
    text.ExitEditFocus(true);
    Click(Part<ButtonObject>(2));
    Pass();
    EXPECT_FALSE(text.IsEditing()) << "the author was not typing";
}

TEST_F(ScriptEditorTest, TryingAScriptLeavesTheSceneAsItIs) {
    const Actor& button = *editor().currentChapter->Actors()[0];
    const Rect place = button.FirstObject()->GetPlacement();
    Open({u"Lake", {}, u"Birth", {}});
    Click(Part<TextAreaObject>());
    TypeText("if (1 < 2) \"Button\".move(300, 300, 5)\r\"Button\".change(\"New\")");
    Click(Part<ButtonObject>(2));
    Pass();
    EXPECT_THAT(Printed(), ElementsAre(testing::StartsWith("Done.")));
    EXPECT_EQ(button.FirstObject()->GetPlacement(), place);
    EXPECT_THAT(button.FirstObject()->FindFX(STATE_NORMAL)->GetText().ToUtf8(), testing::EndsWith("Button"));
}

TEST_F(ScriptEditorTest, TheWindowFollowsThePresentation) {
    ScriptEditor& window = Open({u"Lake", u"Button", u"Mouse", u"Enter"});
    Click(Part<TextAreaObject>());
    TypeText("x");
    editor().currentChapter = nullptr;
    editor().presentation->Reset();
    Wait();
    EXPECT_EQ(Part<TextAreaObject>().Field().GetText(), "");
    TypeText("y");
    Click(Part<TextAreaObject>());
    TypeText("y");
    EXPECT_TRUE(Stored("\"Presentation\".\"Birth\""));

    editor().presentationLocked = true;
    Wait();
    EXPECT_EQ(FindWindow<ScriptEditor>(editor()), nullptr);
    ScriptConsole::Current().Print("nobody reads this");
    (void)window;
}

} // namespace ambrel
