#include "editor/bars/PropertyBars.h"
#include "editor/menus/FileCommands.h"
#include "editor/menus/ObjectBar.h"
#include "editor/scene/ActorValues.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/RecordsUndoItem.h"
#include "editor/scene/undo/UndoItems.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/TextActor.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/graphic/MediaObject.h"
#include "tests/support/TestFilm.h"

#include <new>
#include <thread>

namespace ambrel {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class UndoTest : public EditorTest {
public:
    /// An undo step that records its calls.
    struct Note : UndoItem {
        Note(UndoTest& test, std::string name, size_t size = 0)
            : UndoItem("Note"), test(test), name(std::move(name)), size(size) {}
        ~Note() override { test.lost.push_back(name); }
        bool PerformUndo() override { return test.log.push_back("-" + name), true; }
        bool PerformRedo() override { return test.log.push_back("+" + name), true; }
        size_t MemoryUsage() const override { return size; }
        UndoTest& test;
        std::string name;
        size_t size;
    };

    UndoTest() {
        Start();
        scene = &EditNewScene(u"Scene");
    }
    ~UndoTest() override { app.reset(); }
    UndoHistory& undo() { return *editor().undo; }
    void Add(const char* name, size_t size = 0) {
        undo().AddUndoItem(std::make_unique<Note>(*this, name, size));
    }

    std::vector<std::string> log;
    std::vector<std::string> lost;
    VisionChapter* scene;
};

TEST_F(UndoTest, StepsAreTakenBackInGroupsAndANewOneEndsWhatCouldBeDoneAgain) {
    Add("a");
    Add("b");
    undo().AddUndoItem(std::make_unique<Note>(*this, "c"), UndoHistory::Step::WithPrevious);
    undo().Undo();
    EXPECT_THAT(log, ElementsAre("-c", "-b"));
    undo().Redo();
    undo().Undo();
    undo().Undo();
    undo().Undo();
    EXPECT_THAT(log, ElementsAre("-c", "-b", "+b", "+c", "-c", "-b", "-a"));
    undo().Redo();
    EXPECT_THAT(lost, IsEmpty());
    Add("d");
    EXPECT_THAT(lost, testing::UnorderedElementsAre("b", "c"));
    EXPECT_FALSE(undo().CanRedo());
}

TEST_F(UndoTest, UndoneChangesNeedNotBeSaved) {
    editor().SetPresentationModified(false);
    const auto add = [this] { return editor().actors->AddActor(ActorTypeCode::Button, {}); };
    add();
    add();
    EXPECT_TRUE(editor().IsModified());
    undo().Undo();
    EXPECT_TRUE(editor().IsModified());
    undo().Undo();
    EXPECT_FALSE(editor().IsModified());
    undo().Redo();
    EXPECT_TRUE(editor().IsModified());
    // Simulates saving.
    editor().SetPresentationModified(false);
    editor().selection->SelectAllActors();
    undo().Undo();
    EXPECT_TRUE(editor().IsModified());
    undo().Redo();
    EXPECT_FALSE(editor().IsModified());

    // Simulates a change without an undo step.
    editor().SetSceneModified();
    add();
    undo().Undo();
    EXPECT_TRUE(editor().IsModified());

    editor().scenes->EnterEditChapterView();
    editor().SetPresentationModified(false);
    editor().storyboard->DeleteSelectedChapter();
    EXPECT_TRUE(editor().IsModified());
    undo().Undo();
    EXPECT_FALSE(editor().IsModified());
}

TEST_F(UndoTest, UndoingSavedChangesRequiresSavingAgain) {
    desktop.fileAnswers.push_back({{native + "/show.vzn"}, 0});
    editor().files->SaveAsHit();
    const auto x = [this] { return editor().selection->CurrentActor()->FirstPath()->GetPosition(1).x; };
    editor().actors->AddActor(ActorTypeCode::Text, "Text Actor");
    editor().values->EditActorSetX(200);
    editor().files->SaveButtonHit();
    // After saving, this change must not be merged with the previous one.
    editor().values->EditActorSetX(210);
    undo().Undo();
    EXPECT_EQ(x(), 200);
    EXPECT_FALSE(editor().IsModified());
    undo().Undo();
    EXPECT_TRUE(editor().IsModified());
    undo().Undo();
    EXPECT_EQ(scene->GetActorCount(), 0);
    EXPECT_TRUE(editor().IsModified());

    editor().files->SaveButtonHit();
    Add("half");
    editor().files->SaveButtonHit();
    undo().AddUndoItem(std::make_unique<Note>(*this, "whole"), UndoHistory::Step::WithPrevious);
    undo().Undo();
    EXPECT_TRUE(editor().IsModified());
}

TEST_F(UndoTest, TheSameSelectionIsNoStep) {
    editor().selection->SelectNoActors();
    editor().selection->SelectAllActors();
    EXPECT_FALSE(undo().CanUndo());
    AddButton({100, 300, 80, 40});
    editor().selection->SelectAllActors();
    EXPECT_TRUE(undo().CanUndo());
}

TEST_F(UndoTest, OldStepsMakeRoomForNewOnes) {
    editor().prefs.undoLimit = 16384;
    Add("old");
    Add("big", 16385 * 1024 - 1);
    EXPECT_THAT(lost, IsEmpty()) << "less than a kilobyte above the limit is allowed";
    Add("one", 1);
    EXPECT_THAT(lost, ElementsAre("old", "big"));
    Add("huge", 20 << 20);
    EXPECT_THAT(lost, ElementsAre("old", "big", "one"))
        << "the newest step is kept, even if it exceeds the limit";
    Add("next");
    undo().LimitToOneUndoStep();
    Add("last");
    EXPECT_THAT(lost, ElementsAre("old", "big", "one", "huge", "next"));
}

/// Simulates an undo step that adds another step and clears the history while it is being undone.
TEST_F(UndoTest, AStepMayChangeTheHistoryWhileItIsUndone) {
    struct Nested : Note {
        using Note::Note;
        bool PerformUndo() override {
            test.Add("reported");
            test.undo().Undo();
            test.undo().FreeUndoList();
            return Note::PerformUndo();
        }
    };
    Add("a");
    undo().AddUndoItem(std::make_unique<Nested>(*this, "nested"));
    undo().Undo();
    EXPECT_THAT(log, ElementsAre("-nested"));
    EXPECT_THAT(lost, testing::UnorderedElementsAre("reported", "a"));
    undo().Redo();
    EXPECT_THAT(log, ElementsAre("-nested", "+nested"));
}

TEST_F(UndoTest, DeletedActorsComeBackWhereTheyWere) {
    Actor& a = AddButton({100, 100, 80, 40});
    Actor& b = AddButton({200, 100, 80, 40});
    Actor& c = AddButton({300, 100, 80, 40});
    Actor& d = AddButton({400, 100, 80, 40});
    editor().selection->SelectAllActors();
    editor().selection->EditActor(&c);
    const std::vector<Actor*> before = scene->Actors();
    undo().PerformAndRecord(
        std::make_unique<DeleteActorUndoItem>(editor(), *scene, std::vector<Actor*>{&c, &a}));
    EXPECT_THAT(scene->Actors(), ElementsAre(&b, &d));
    EXPECT_EQ(editor().selection->CurrentActor(), &d);
    EXPECT_FALSE(c.FirstObject()->IsVisible());

    undo().Undo();
    EXPECT_EQ(scene->Actors(), before);
    EXPECT_EQ(editor().selection->CurrentActor(), &c);
    EXPECT_EQ(editor().selection->editActors.size(), 4);
    EXPECT_TRUE(a.FirstObject()->IsVisible());
    undo().Redo();
    EXPECT_THAT(scene->Actors(), ElementsAre(&b, &d));
}

TEST_F(UndoTest, PathsAndSelectionsComeBack) {
    Actor& a = AddButton({100, 100, 80, 40});
    Actor& b = AddButton({200, 100, 80, 40});
    Selection& selection = *editor().selection;
    selection.EditActor(&a);
    undo().StorePathBeforeChange();
    a.FirstPath()->MovePathToPoint(1, {400, 300, COORD_UNSET});
    selection.SelectAllActors();
    selection.EditActor(&b);

    undo().Undo();
    EXPECT_EQ(selection.editActors.size(), 1);
    undo().Undo();
    EXPECT_EQ(a.FirstObject()->GetX(), 100);
    undo().Redo();
    EXPECT_EQ(a.FirstObject()->GetX(), 360);
    undo().Redo();
    EXPECT_EQ(selection.editActors.size(), 2);
    EXPECT_EQ(selection.CurrentActor(), &b);
}

TEST_F(UndoTest, UndoReversesTheLastChangeInAnyScene) {
    Actor& actor = AddButton({100, 100, 80, 40});
    AddButton({300, 100, 80, 40});
    editor().selection->SelectAllActors();
    editor().values->EditActorSetX(300);
    VisionChapter& other = EditNewScene(u"Other");
    editor().scenes->EnterEditChapterView();
    editor().storyboard->ShowScene(&other);
    editor().clipboard->Delete();
    editor().scenes->EditChapter(scene);
    editor().selection->EditActor(&actor);
    undo().Undo();
    EXPECT_EQ(editor().viewMode, ViewMode::Storyboard);
    EXPECT_EQ(editor().currentChapter, &other);
    undo().Undo();
    EXPECT_EQ(editor().viewMode, ViewMode::Actors);
    EXPECT_EQ(editor().currentChapter, scene);
    EXPECT_EQ(actor.FirstObject()->GetX(), 100);
    EXPECT_EQ(editor().selection->editActors.size(), 2);
}

/// Undoing a renaming must only change the references that the renaming changed, not those to another object
/// with the same name.
TEST_F(UndoTest, UndoingANewNameRestoresOnlyItsReferences) {
    Vision& presentation = *editor().presentation;
    Program& program = presentation.Scenes()[0]->programs.GetProgram(event::Birth);
    const auto add = [&program](CommandCode code, CommandField field, const char16_t* name) {
        program.GetCommandPtr(program.AddCommand(code))->Set(field, name);
    };
    for (const char16_t* name : {u"First", u"Third"}) {
        add(command::JumpToScene, CommandField::SceneName, name);
        add(command::Hide, CommandField::ActorName, name);
        add(command::Add, CommandField::VariableName, name);
    }
    presentation.AddChapter("Third");
    presentation.variables.AddVariable("Third", false);
    Actor& actor = AddButton({100, 100, 80, 40});
    actor.SetName("Third");
    const auto* text = static_cast<TextActor*>(
        editor().actors->AddActor(ActorTypeCode::Text, u"|F'Arial'20:|Y\"Third\":0:0Filled with it"));
    const auto letters = [text] { return text->GetTextObject()->GetFormattedString(); };
    const uint32_t keyed = text->FirstPath()->GetPointEvent(1)->keyed;
    const WString lettersBefore = letters();
    const Program before = program;

    const std::function<void()> renamings[] = {
        [&] { editor().scenes->Rename(*presentation.FindChapterByName("Third"), "First"); },
        [&] { editor().actors->Rename(actor, "First"); },
        [&] { ChangeVariable(editor(), "Third", "First"); },
    };
    for (const auto& rename : renamings) {
        rename();
        const Program after = program;
        EXPECT_NE(after, before);
        presentation.Save(folder + "named.vzn");
        undo().Undo();
        EXPECT_EQ(program, before);
        EXPECT_EQ(letters(), lettersBefore);
        EXPECT_EQ(text->FirstPath()->GetPointEvent(1)->keyed, keyed);
        undo().Redo();
        EXPECT_EQ(program, after);
        undo().Undo();
    }
}

TEST_F(UndoTest, ScenesComeAndGoInStepsAndSavingEndsNone) {
    const auto count = [this] { return editor().presentation->GetChapterCount(); };
    const WString file = folder + "one.vzn";
    editor().presentation->variables.AddVariable("Score", false);
    editor().presentation->Save(file);
    editor().presentation->variables.DestroyList();
    editor().scenes->AddChapterButton(NewScene::Blank);
    editor().scenes->Rename(*editor().currentChapter, "Intro");
    desktop.fileAnswers.push_back({{native + "/two.vzn"}, 0});
    editor().files->SaveAsHit();
    editor().files->Merge(file);
    // Closes the message that the scene was renamed.
    Answer(platform::key::Enter);
    Pass();
    EXPECT_EQ(count(), 3);
    EXPECT_TRUE(editor().presentation->variables.FindVariableByName("Score"));
    undo().Undo();
    EXPECT_EQ(count(), 2);
    EXPECT_FALSE(editor().presentation->variables.FindVariableByName("Score"));
    undo().Undo();
    EXPECT_NE(editor().currentChapter->GetName(), u"Intro");
    undo().Undo();
    EXPECT_EQ(count(), 1);
    EXPECT_EQ(editor().currentChapter, scene);
    EXPECT_EQ(editor().viewMode, ViewMode::Actors);
    while (undo().CanRedo()) undo().Redo();
    EXPECT_EQ(count(), 3);
}

TEST_F(UndoTest, TypedLettersAreOneStepOnceTheTextIsLeft) {
    editor().objectBar->TextButtonHit();
    const auto& actor = static_cast<const TextActor&>(*editor().selection->CurrentActor());
    const TextObject& text = *actor.GetTextObject();
    const WString before = text.GetText();
    for (const char letter : std::string("Hello you")) TypeCharacter(static_cast<char16_t>(letter));
    undo().Undo();
    EXPECT_EQ(text.GetText().Find(u"you"), WString::npos);
    EXPECT_NE(text.GetText(), before) << "while typing, undo removes one word at a time";
    EXPECT_TRUE(text.IsEditing());
    undo().Redo();
    Click({700, 550});
    EXPECT_FALSE(text.IsEditing());
    undo().Undo();
    EXPECT_EQ(text.GetText(), before);
    EXPECT_FALSE(text.IsEditing());
    undo().Undo();
    EXPECT_EQ(scene->GetActorCount(), 0);
}

TEST_F(UndoTest, ATextIsNamedAfterWhatIsTypedAndLosesTheNameWithIt) {
    Actor& actor = *editor().actors->AddActor(ActorTypeCode::Text, "Text Actor");
    TextObject& text = *static_cast<TextActor&>(actor).GetTextObject();
    const auto edit = [&](const std::function<void()>& work) {
        text.EnterEditFocus();
        work();
        text.ExitEditFocus(true);
    };
    edit([] {});
    const WString before = actor.Name();
    EXPECT_TRUE(before.StartsWith(u"Text") && before.Length() <= 6)
        << "the actor is only renamed if text was typed";
    edit([&] {
        text.SelectAll();
        TypeCharacter(u'H');
    });
    EXPECT_EQ(actor.Name(), u"H");
    undo().Undo();
    EXPECT_EQ(actor.Name(), before);
    edit([] {});
    editor().selection->SelectAllActors();
    ASSERT_TRUE(undo().CanRedo()) << "selecting actors must not delete the steps for redo";
    undo().Redo();
    EXPECT_EQ(actor.Name(), u"H");
}

/// Simulates a scene that needs too much memory, so that the history is cleared while the scene is opened.
TEST_F(UndoTest, TheHistoryMayBeClearedWhileAStepOpensItsScene) {
    struct Greedy : ImageActor {
        Greedy(SceneHost& host, UndoHistory& history) : ImageActor(host), history(history) {}
        void PrepareFileLoading() override { history.FreeUndoList(); }
        UndoHistory& history;
    };
    VisionChapter& other = EditNewScene(u"Other");
    editor().scenes->EditChapter(scene);
    editor().actors->AttachActorToScene(std::make_unique<Greedy>(*editor().presentation, undo()), *scene);
    Add("a");
    Add("b");
    undo().AddUndoItem(std::make_unique<Note>(*this, "c"), UndoHistory::Step::WithPrevious);
    editor().scenes->EditChapter(&other);
    undo().Undo();
    EXPECT_THAT(log, ElementsAre("-c", "-b"));
    EXPECT_THAT(lost, ElementsAre("a"));
    EXPECT_TRUE(undo().CanRedo());
}

TEST_F(UndoTest, OnlyTheMainThreadClearsTheHistoryToFreeMemory) {
    Add("a", 1 << 20);
    std::thread([] { EXPECT_THROW(std::get_new_handler()(), std::bad_alloc); }).join();
    EXPECT_TRUE(undo().CanUndo());
    std::get_new_handler()();
    EXPECT_FALSE(undo().CanUndo());
}

TEST_F(UndoTest, DeletedPicturesAndFilmsAreUnloadedUntilTheyComeBack) {
    const WString picture = MakePicture(), film = folder + "film.mkv";
    fixture::TestFilm::Write(native + "/film.mkv", {});
    editor().actors->AddActor(ActorTypeCode::Image, picture);
    const Actor& media = *editor().actors->AddActor(ActorTypeCode::Media, film);
    const auto isLoaded = [&] {
        return std::pair(VeltroGUI::findLoadBitmap(picture) != nullptr,
                         static_cast<const MediaObject*>(media.FirstObject())->GetFrameRate() > 0);
    };
    const std::pair all(true, true), none(false, false);
    EXPECT_EQ(isLoaded(), all);
    undo().PerformAndRecord(std::make_unique<DeleteActorUndoItem>(editor(), *scene, scene->Actors()));
    EXPECT_EQ(isLoaded(), none);
    undo().Undo();
    EXPECT_EQ(isLoaded(), all);
    editor().selection->SelectAllActors();
    editor().clipboard->Copy();
    editor().actors->EditActorDelete();
    EXPECT_EQ(isLoaded(), none) << "deleted actors are unloaded, even if they are on the clipboard";
}

} // namespace
} // namespace ambrel
