/*
 * Copies actors or whole scenes, pastes them and checks names, positions, references, scripts and
 * files of the copies. What is copied depends on the view: in an open scene it is the selected
 * actors, on the storyboard the selected scene. Several tests therefore run twice, with a flag
 * that switches the view before copying and again before pasting. To test pasting into another
 * presentation, they replace the open one while the clipboard keeps its content. After pasting,
 * the current scene is either the copy itself or the scene that contains the new actors.
 */
#include "editor/scene/Clipboard.h"
#include "editor/menus/FileCommands.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/TextActor.h"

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
    /// Edits the text so that it becomes "W".
    void ReplaceText(TextObject& text) {
        text.EnterEditFocus();
        // All text is selected before each letter, so each letter replaces what was there: the
        // text is "V" first and "W" in the end. Leaving the edit focus completes the change.
        for (const char16_t letter : {u'V', u'W'}) {
            text.SelectAll();
            TypeCharacter(letter);
        }
        text.ExitEditFocus(true);
    }
};

TEST_F(ClipboardTest, PastedActorsAreMovedAsideAndSelected) {
    AddButton({100, 100, 80, 40}).SetName(u"Logo");
    AddButton({200, 100, 80, 40});
    editor().selection->SelectAllActors();
    clipboard().Copy();
    clipboard().Paste();
    clipboard().Paste();
    ASSERT_EQ(scene().GetActorCount(), 6);
    const Actor* last = scene().FindActorByName(u"Logo02");
    ASSERT_TRUE(last);
    // Each paste into the same scene adds 10 to the offset, so the second copy of the actor at 100
    // lies at 120.
    EXPECT_EQ(last->FirstObject()->GetX(), 120);
    EXPECT_TRUE(last->FirstObject()->IsVisible());
    EXPECT_EQ(editor().selection->editActors[0].actor, last);
    EXPECT_EQ(editor().selection->editActors.size(), 2);
    // With this argument the paste adds no further offset, so the third copy lies at 120 like the
    // one before.
    clipboard().Paste(true);
    EXPECT_EQ(scene().FindActorByName(u"Logo03")->FirstObject()->GetX(), 120);

    // Takes back the third and the second paste, two actors each, which leaves the originals and
    // the first copies.
    editor().undo->Undo();
    editor().undo->Undo();
    EXPECT_EQ(scene().GetActorCount(), 4);
    editor().undo->Redo();
    EXPECT_TRUE(scene().FindActorByName(u"Logo02"));
    editor().undo->Undo();
    // The offset has to follow the undo history. If it only counted pastes, this copy would lie
    // further away, although the place at 120 is free again.
    clipboard().Paste();
    EXPECT_EQ(scene().FindActorByName(u"Logo02")->FirstObject()->GetX(), 120)
        << "the new copy is where the undone one was";
}

TEST_F(ClipboardTest, ACopiedTextIsNamedAfterItsNewTextUnlessTheAuthorHasNamedIt) {
    auto& original = static_cast<TextActor&>(*editor().actors->AddActor(ActorTypeCode::Text, "Hello"));
    original.GetTextObject()->ExitEditFocus(true);
    // The original's text is "Hello" in both cases. The name "Hello" matches it, so the name of
    // the copy may follow the new text. "Title" was chosen by the author, so its copy stays
    // "Title01".
    const struct {
        const char *name, *copy, *renamed;
    } cases[] = {{"Hello", "Hello01", "W"}, {"Title", "Title01", "Title01"}};
    for (const auto& [name, copy, renamed] : cases) {
        SCOPED_TRACE(name);
        original.SetName(name);
        editor().selection->SelectOnly(original);
        clipboard().Copy();
        clipboard().Paste();
        auto& pasted = static_cast<TextActor&>(*editor().selection->CurrentActor());
        ASSERT_EQ(pasted.Name(), copy);
        Program& actions = scene().programs.GetProgram(event::Birth);
        // The scene's program keeps the command of the previous case, so the index is needed to
        // check the one that refers to the present copy.
        const int hide = actions.AddCommand(command::Hide);
        actions.GetCommandPtr(hide)->Set(CommandField::ActorName, pasted.Name());

        // Renaming the actor must also change the action that hides it, or the action would refer
        // to a name that no longer exists.
        ReplaceText(*pasted.GetTextObject());
        EXPECT_EQ(pasted.Name(), renamed);
        EXPECT_EQ(actions.GetCommandPtr(hide)->Text(CommandField::ActorName), renamed);
    }
}

TEST_F(ClipboardTest, ATextInACopiedSceneIsNamedAfterItsNewTextUnlessActionsOfAllScenesUseItsName) {
    auto& original = static_cast<TextActor&>(*editor().actors->AddActor(ActorTypeCode::Text, "Our bread"));
    original.GetTextObject()->ExitEditFocus(true);
    Vision& presentation = *editor().presentation;
    VisionChapter& intro = scene();
    enum Users { None, Action, Script };
    // The actor in the copied scene has the same name as the original. An action or script of the
    // presentation finds actors by that name in both scenes, so renaming one would take it out of
    // their reach. Without such users, "Ourbread" and its numbered form follow the new text, but
    // "Title" does not.
    const struct {
        const char* name;
        Users users;
        const char* renamed;
    } cases[] = {{"Ourbread", None, "W"},
                 {"Ourbread1", None, "W"},
                 {"Title", None, "Title"},
                 {"Ourbread", Action, "Ourbread"},
                 {"Ourbread", Script, "Ourbread"}};
    for (const auto& [name, users, renamed] : cases) {
        SCOPED_TRACE(testing::Message() << name << " " << users);
        original.SetName(name);
        Program& actions = presentation.programs.GetProgram(event::Birth);
        // Actions and scripts of the previous case would count as users of the name, so both are
        // emptied before the new case adds its own.
        actions = {};
        presentation.scripts.Clear();
        if (users == Action)
            actions.GetCommandPtr(actions.AddCommand(command::Hide))
                ->Set(CommandField::ActorName, WString(name));
        if (users == Script)
            presentation.scripts.Set(u"Tidy", ScriptText::Store(u"Tidy", u"\"Ourbread\".hide();"));
        editor().scenes->EnterEditChapterView();
        // The previous case left its copy as the current scene. Selecting the thumbnail of the
        // first scene makes sure that the original is copied each time.
        editor().storyboard->SelectThumb(editor().storyboard->FindOrCreateThumbnail(&intro));
        clipboard().Copy();
        clipboard().Paste();
        VisionChapter& copy = scene();
        ASSERT_NE(&copy, &intro);
        // Pasting on the storyboard makes the copy the current scene but does not open it for
        // editing, which is needed to type into its text.
        editor().scenes->EditChapter(&copy);
        auto& text = static_cast<TextActor&>(*copy.Actors().front());
        editor().selection->SelectOnly(text);
        ReplaceText(*text.GetTextObject());
        EXPECT_EQ(text.Name(), renamed);
        EXPECT_EQ(original.Name(), name);
    }
}

TEST_F(ClipboardTest, InAnotherScenePastedActorsKeepTheirPositionAndAreInFront) {
    const auto add = [this](const char16_t* name, double z) {
        Actor& actor = AddButton({100, 100, 80, 40});
        actor.SetName(name);
        actor.FirstPath()->SetPathZ(z);
        return &actor;
    };
    // The actors get the depths 1, 5 and 2, so that neither the order in which they are added nor
    // their names give the order of their layers.
    add(u"Ground", 1)->positionLocked = true;
    Actor& back = *add(u"Back", 5);
    back.persistence = Actor::Persistence::UntilScene;
    back.untilSceneName = scene().GetName();
    add(u"Photo", 2);
    editor().selection->SelectAllActors();
    clipboard().Copy();
    // This paste moves the offset on in the first scene. The next scene must start without an
    // offset nevertheless.
    clipboard().Paste();
    EditNewScene(u"Last");
    add(u"Late", 20);
    const auto place = [this](const char16_t* name) {
        const Vector3 place = scene().FindActorByName(name)->FirstPath()->GetPosition(1);
        return std::pair(place.x, place.z);
    };
    clipboard().Paste();
    // The foremost actor here lies at 20, so the rearmost of the movable copies goes to 21. Back
    // was 3 in front of it and becomes 24. Ground has a locked position and keeps its depth of 1,
    // and it is not used to measure the shift either.
    EXPECT_EQ(place(u"Photo"), std::pair(140., 21.));
    EXPECT_EQ(place(u"Back"), std::pair(140., 24.)) << "the actors keep their order";
    EXPECT_EQ(place(u"Ground"), std::pair(140., 1.));
    // The original stayed until its own scene. The copy has to refer to the scene it is now in,
    // not to the one it came from.
    EXPECT_EQ(scene().FindActorByName(u"Back")->untilSceneName, scene().GetName());
    clipboard().Paste();
    // The second paste into this scene is moved by 10 and placed in front of the first one, whose
    // foremost actor lies at 24.
    EXPECT_EQ(place(u"Photo01"), std::pair(150., 25.));
    EditNewScene(u"Empty");
    clipboard().Paste();
    // In a scene without other actors there is nothing to be in front of, so the depth stays 2,
    // and the offset starts anew.
    EXPECT_EQ(place(u"Photo"), std::pair(140., 2.));
}

TEST_F(ClipboardTest, CutActorsCanBePastedIntoAnotherScene) {
    Actor& logo = AddButton({100, 100, 80, 40});
    logo.SetName(u"Logo");
    editor().selection->EditActor(&logo);
    clipboard().Cut();
    EXPECT_EQ(scene().GetActorCount(), 1) << "the actor is deleted later, because it may still send messages";
    EditNewScene(u"Second");
    clipboard().Paste();
    // The name is free in the new scene, so the actor keeps it without a number.
    EXPECT_TRUE(scene().FindActorByName(u"Logo"));
}

TEST_F(ClipboardTest, ScenesAreCopiedOnTheStoryboard) {
    AddButton({100, 100, 80, 40});
    editor().selection->SelectAllActors();
    clipboard().Copy();
    Program& birth = scene().programs.GetProgram(event::Birth);
    // A jump of the scene to itself. Each copy has to jump to itself as well, which is checked by
    // its new name below.
    birth.GetCommandPtr(birth.AddCommand(command::JumpToScene))->Set(CommandField::SceneName, u"Intro");
    editor().scenes->EnterEditChapterView();
    clipboard().Paste();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1) << "actors cannot be pasted into the storyboard";
    // On the storyboard this replaces the actors in the clipboard with the scene, so the same call
    // to paste now adds scenes.
    clipboard().Copy();
    EXPECT_FALSE(clipboard().HasActors());
    clipboard().Paste();
    clipboard().Paste();
    ASSERT_EQ(editor().presentation->GetChapterCount(), 3);
    EXPECT_EQ(scene().GetName(), u"Intro02");
    EXPECT_EQ(scene().GetActorCount(), 1);
    EXPECT_EQ(scene().programs.GetProgram(event::Birth).GetCommandPtr(0)->Text(CommandField::SceneName),
              u"Intro02");
    EXPECT_EQ(editor().storyboard->selectedThumb, editor().storyboard->FindOrCreateThumbnail(&scene()));

    editor().undo->Undo();
    editor().undo->Undo();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1);
    editor().undo->Redo();
    EXPECT_EQ(scene().GetName(), u"Intro01");
}

TEST_F(ClipboardTest, PastedActorsReferToEachOtherAndBringTheirScripts) {
    Actor& box = AddButton({100, 100, 80, 40});
    box.SetName(u"Box");
    AddButton({200, 100, 80, 40}).SetName(u"Ball");
    Program& click = box.Programs().GetProgram(event::LeftDown);
    click.GetCommandPtr(click.AddCommand(command::Hide))->Set(CommandField::ActorName, u"Ball");
    ScriptCache& scripts = editor().presentation->scripts;
    const WString name = ScriptName({u"Intro", u"Box", u"Birth"});
    // The script names one actor directly and another through its scene. Both actor names must be
    // changed to those of the copies, while the scene name stays, because the copies are in the
    // same scene.
    scripts.Set(name, ScriptText::Store(name, u"\"Ball\".hide(); \"Intro\".\"Box\".show();"));
    editor().selection->SelectAllActors();
    clipboard().Copy();
    scripts.Remove(name); // pasting must not need the original script
    clipboard().Paste();

    Actor* copy = scene().FindActorByName(u"Box01");
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Programs().GetProgram(event::LeftDown).GetCommandPtr(0)->Text(CommandField::ActorName),
              u"Ball01");
    // The name of a script consists of scene, actor and event, so the script of the copy has to be
    // stored under the copy's own name to be found.
    const WString newName = ScriptName({u"Intro", u"Box01", u"Birth"});
    const WString* script = scripts.Find(newName);
    ASSERT_TRUE(script);
    EXPECT_EQ(ScriptText::Read(*script).body.Find(u"\"Ball01\".hide(); \"Intro\".\"Box01\".show();"), 0u);
    // The script belongs to the same undo step as the actors; otherwise it would stay behind
    // without an owner.
    editor().undo->Undo();
    EXPECT_FALSE(scripts.Find(newName));
    EXPECT_EQ(scene().GetActorCount(), 2);
}

TEST_F(ClipboardTest, CopiesBringTheirScriptsAndVariablesToOtherPresentations) {
    // Starts a presentation that has one script and one variable with known contents. The old one
    // is marked as unmodified first, so that it counts as having nothing left to save when the new
    // one replaces it.
    const auto begin = [this](const char16_t* text, const char16_t* points) {
        editor().SetPresentationModified(false);
        editor().files->NewButtonHit();
        EditNewScene(u"Intro");
        Vision& presentation = *editor().presentation;
        presentation.scripts.Set(u"Check", ScriptText::Store(u"Check", text));
        Variable score(u"Score");
        score.SetInitialValue(points);
        presentation.variables.AddVariable(score, false);
    };
    // In the first pass the script is used by an action of an actor, in the second by an action of
    // the scene itself.
    for (const bool wholeScene : {false, true}) {
        SCOPED_TRACE(wholeScene);
        begin(u"theirs", u"7");
        Actor& box = AddButton({100, 100, 80, 40});
        Program& birth =
            wholeScene ? scene().programs.GetProgram(event::Birth) : box.Programs().GetProgram(event::Birth);
        Command& run = *birth.GetCommandPtr(birth.AddCommand(command::RunScript));
        run.Set(CommandField::ScriptName, u"Check");
        run.Set(CommandField::ArgumentVariable, u"Score");
        wholeScene ? editor().scenes->EnterEditChapterView() : editor().selection->SelectAllActors();
        clipboard().Copy();

        begin(u"mine", u"1");
        Vision& presentation = *editor().presentation;
        constexpr char16_t Shared = u's', Separate = u'e', NotAsked = 0;
        // The answer decides only about the variable: shared, the copy uses the present "Score"
        // with 1; separate, it gets its own with 7. The script has a different text here, so it is
        // added as "Check01" after both answers. The last case removes script and variable first,
        // so nothing conflicts, no question comes and the copy keeps both names.
        for (const char16_t answer : {Shared, Separate, NotAsked}) {
            const bool isFree = answer == NotAsked;
            if (isFree)
                presentation.scripts.Clear(), presentation.variables.DestroyList();
            else
                Answer(answer);
            if (wholeScene) editor().scenes->EnterEditChapterView();
            clipboard().Paste();
            // The pasted actor is the last one of the scene; a pasted scene is the current one.
            const ProgramMap& pasted = wholeScene ? scene().programs : scene().Actors().back()->Programs();
            const Command& run = *pasted.FindProgram(event::Birth)->GetCommandPtr(0);
            const WString name = isFree ? u"Check" : u"Check01";
            EXPECT_EQ(run.Text(CommandField::ScriptName), name);
            ASSERT_TRUE(presentation.scripts.Find(name));
            EXPECT_EQ(ScriptText::Read(*presentation.scripts.Find(name)).body, u"theirs");
            const auto firstValue = [&](const WString& variable) {
                return presentation.variables.FindVariableByName(variable)->InitialValue();
            };
            EXPECT_EQ(firstValue(run.Text(CommandField::ArgumentVariable)), answer == Shared ? u"1" : u"7");
            EXPECT_EQ(firstValue(u"Score"), isFree ? u"7" : u"1");
            // Undo must remove the script together with the copy, so that the next answer starts
            // from the same presentation.
            editor().undo->Undo();
            EXPECT_FALSE(presentation.scripts.Find(name));
            EXPECT_EQ(presentation.GetChapterCount(), 1);
            EXPECT_EQ(scene().GetActorCount(), 0);
        }
    }
}

TEST_F(ClipboardTest, TheAuthorIsToldIfPastedLinksLeadToOtherScenesWithTheSameName) {
    // Messages are then written to the standard error stream instead of waiting for an answer, and
    // the test can read them there.
    guiSettings.attended = false;
    for (const bool wholeScene : {false, true}) {
        scene().SetName(u"Intro");
        Program& click = AddButton({100, 100, 80, 40}).Programs().GetProgram(event::LeftDown);
        for (const char* target : {"slide 3", "slide 4", "Intro"})
            click.GetCommandPtr(click.AddCommand(command::JumpToScene))
                ->Set(CommandField::SceneName, WString(target));
        wholeScene ? editor().scenes->EnterEditChapterView() : editor().selection->SelectAllActors();
        clipboard().Copy();
        testing::internal::CaptureStderr();
        clipboard().Paste();
        Pass();
        // In the presentation from which they were copied, the links still lead to the scenes that
        // the author meant.
        EXPECT_EQ(testing::internal::GetCapturedStderr().find("These links"), std::string::npos);

        editor().SetPresentationModified(false);
        editor().files->NewButtonHit();
        // The last scene created is the open one, so actors are pasted into a scene called "Intro"
        // that is not the one their link meant. There is no "slide 4", so its link cannot lead to
        // a wrong scene.
        for (const char16_t* name : {u"slide 3", u"Intro"}) EditNewScene(name);
        if (wholeScene) editor().scenes->EnterEditChapterView();
        testing::internal::CaptureStderr();
        clipboard().Paste();
        Pass();
        const std::string told = testing::internal::GetCapturedStderr();
        EXPECT_THAT(told, testing::HasSubstr("\u2192 slide 3"));
        EXPECT_EQ(told.find("slide 4"), std::string::npos) << "this presentation has no scene of that name";
        // A pasted actor's link to "Intro" now reaches another scene of that name and is reported.
        // In a pasted scene the same link refers to the copy itself and is not.
        EXPECT_EQ(told.find("\u2192 Intro") != told.npos, !wholeScene)
            << "a link from a scene to itself still works after pasting the scene";
        editor().SetPresentationModified(false);
        editor().files->NewButtonHit();
        EditNewScene(u"Intro");
    }
}

TEST_F(ClipboardTest, CopiesBringAllScriptsThatTheirOwnScriptsNeed) {
    const WString ofActor = ScriptName({u"Intro", u"Box", u"Birth"}),
                  ofScene = ScriptName({u"Intro", u"Birth"}), birth = ScriptName({u"Presentation", u"Birth"}),
                  death = ScriptName({u"Presentation", u"Death"});
    for (const bool wholeScene : {false, true}) {
        SCOPED_TRACE(wholeScene);
        // The scripts depend on each other through the functions they call: that of the actor
        // needs "cheer", which is defined in the presentation's Death script, that of the scene
        // needs "newGame" from the Birth script, and "Count" needs "add" from "Tools".
        const std::pair<WString, const char*> texts[] = {
            {ofActor, "cheer()"},           {ofScene, "newGame()"}, {birth, "function newGame() {}"},
            {death, "function cheer() {}"}, {u"Count", "add(1)"},   {u"Tools", "function add(n) {}"}};
        for (const auto& [name, text] : texts)
            editor().presentation->scripts.Set(name, ScriptText::Store(name, text));
        Program& click = editor().presentation->programs.GetProgram(event::RightDown);
        // No scene or actor runs "Count"; only an action of the whole presentation does. It is
        // expected to come along with a scene, but not with a single actor.
        click.GetCommandPtr(click.AddCommand(command::RunScript))->Set(CommandField::ScriptName, u"Count");
        AddButton({100, 100, 80, 40}).SetName(u"Box");
        wholeScene ? editor().scenes->EnterEditChapterView() : editor().selection->SelectAllActors();
        clipboard().Copy();
        const auto begin = [this] {
            editor().SetPresentationModified(false);
            editor().files->NewButtonHit();
            EditNewScene(u"First");
        };
        begin();
        if (wholeScene) editor().scenes->EnterEditChapterView();
        clipboard().Paste();
        std::set<WString> names;
        for (const auto& [name, text] : editor().presentation->scripts) names.insert(name);
        // The copied actor brings only its own script, renamed after the scene it is pasted into,
        // and the one that defines "cheer". The scene brings all six, "Tools" among them, although
        // it is needed only by way of "Count".
        EXPECT_EQ(names, wholeScene ? std::set<WString>({ofActor, ofScene, birth, death, u"Count", u"Tools"})
                                    : std::set({ScriptName({u"First", u"Box", u"Birth"}), death}));
        begin();
        // The second pass uses the same script names again, so the scene must have the name that
        // they contain.
        scene().SetName(u"Intro");
    }
}

TEST_F(ClipboardTest, PastingAButtonOffersThatClicksNoLongerEndTheScene) {
    Actor& button = AddButton({100, 100, 80, 40});
    button.Programs().GetProgram(event::LeftDown).AddCommand(command::NextScene);
    editor().selection->EditActor(&button);
    clipboard().Copy();
    clipboard().Paste(); // must not ask a question, which would block the test
    EditNewScene(u"Second");
    ASSERT_EQ(scene().endRule, EndRule::MouseReleased);
    // The answer n changes the end rule together with the paste; undo then has to restore the rule
    // and remove the actor. The answer o leaves the rule alone, and the loop ends without undo,
    // because the paste after it needs a scene that already has a button.
    for (const char16_t answer : {u'n', u'o'}) {
        Answer(answer);
        clipboard().Paste();
        EXPECT_EQ(scene().endRule, answer == u'n' ? EndRule::Never : EndRule::MouseReleased);
        if (answer == u'o') break;
        editor().undo->Undo();
        EXPECT_EQ(scene().endRule, EndRule::MouseReleased);
        EXPECT_EQ(scene().GetActorCount(), 0) << "undo reverts both changes in one step";
    }
    clipboard().Paste(); // asks nothing, because a click already has actions in this scene
    // One copy comes from the answer o and one from the last paste.
    EXPECT_EQ(scene().GetActorCount(), 2);
}

TEST_F(ClipboardTest, CopiesReadTheirOriginalDocumentsAndTheResultsOfTheNewPresentation) {
    for (const char* name : {"best.txt", "questions.txt"}) std::ofstream(native + '/' + name) << "1";
    const auto load = [](Program& program, const char16_t* name) {
        program.GetCommandPtr(program.AddCommand(command::Load))->Set(CommandField::FileName, name);
    };
    // Joins the file names of the first two commands, in the order in which they were added, so
    // one comparison covers both.
    const auto named = [](const Program& program) {
        return program.GetCommandPtr(0)->Text(CommandField::FileName).ToUtf8() + ' ' +
               program.GetCommandPtr(1)->Text(CommandField::FileName).ToUtf8();
    };
    for (const bool wholeScene : {false, true}) {
        SCOPED_TRACE(wholeScene);
        editor().presentation->files.SetPresentationFolder(folder);
        Vision& presentation = *editor().presentation;
        const int last = presentation.AddChapter("End");
        Program& end = presentation.Scenes()[last]->programs.GetProgram(event::Birth);
        // Because another scene saves this file, it is a result that the presentation writes
        // itself. The other file is only read.
        end.GetCommandPtr(end.AddCommand(command::Save))->Set(CommandField::FileName, u"best.txt");
        Program& birth = wholeScene ? scene().programs.GetProgram(event::Birth)
                                    : AddButton({100, 100, 80, 40}).Programs().GetProgram(event::Birth);
        load(birth, u"best.txt");
        load(birth, u"questions.txt");
        wholeScene ? editor().scenes->EnterEditChapterView() : editor().selection->SelectAllActors();
        const auto paste = [&] {
            clipboard().Paste();
            const ProgramMap& pasted = wholeScene ? scene().programs : scene().Actors().back()->Programs();
            return named(*pasted.FindProgram(event::Birth));
        };
        clipboard().Copy();
        // Within the same presentation folder both names still lead to the right files, so neither
        // is changed.
        EXPECT_EQ(paste(), "best.txt questions.txt");

        editor().SetPresentationModified(false);
        editor().files->NewButtonHit();
        EditNewScene(u"Intro");
        editor().presentation->files.SetPresentationFolder(folder + "other\\");
        if (wholeScene) editor().scenes->EnterEditChapterView();
        // The result keeps its short name and so belongs to the new presentation. The other
        // document lies only in the old folder, so the copy has to name it with its full path.
        EXPECT_EQ(paste(), "best.txt " + native + "/questions.txt");

        editor().SetPresentationModified(false);
        editor().files->NewButtonHit();
        EditNewScene(u"Intro");
    }
}

TEST_F(ClipboardTest, ActorsFromALargerCanvasArePastedInsideTheCanvas) {
    editor().presentation->properties.canvasWidth = 1920;
    editor().presentation->properties.canvasHeight = 1080;
    AddButton({100, 100, 80, 40}).SetName(u"Near");
    AddButton({1600, 1000, 200, 60}).SetName(u"Far");
    StepPath& flight = *AddButton({-200, 100, 80, 40}).FirstPath();
    // This actor starts left of the canvas and flies to the far right. Bringing its points inside
    // would spoil the flight.
    flight.SetPosition(2, {2000, 120, 1});
    editor().selection->SelectAllActors();
    clipboard().Copy();
    editor().SetPresentationModified(false);
    editor().files->NewButtonHit();
    EditNewScene(u"Small");
    // The argument pastes without an offset, so an actor that already fits keeps its centre at
    // 140.
    clipboard().Paste(true);
    const auto path = [this](int actor) -> const StepPath& { return *scene().GetActor(actor)->FirstPath(); };
    EXPECT_EQ(path(0).GetPosition(1).x, 140);
    EXPECT_EQ(path(1).GetSize(1).x, 200) << "the size stays the same";
    // The centre was 1700. At 700 the width of 200 ends at 800, and the height of 60 around 570
    // ends at 600, so the actor touches the corner of the smaller canvas.
    EXPECT_EQ(path(1).GetPosition(1).x, 700);
    EXPECT_NEAR(path(1).GetPosition(1).y, 570, 1);
    EXPECT_EQ(path(2).GetPosition(1).x, -160)
        << "an actor that moves across the canvas keeps its start position";
}

TEST_F(ClipboardTest, SeveralCopiesShareTheirScript) {
    ScriptCache& scripts = editor().presentation->scripts;
    scripts.Set(u"Check", ScriptText::Store(u"Check", u"theirs"));
    Program& birth = AddButton({100, 100, 80, 40}).Programs().GetProgram(event::Birth);
    birth.GetCommandPtr(birth.AddCommand(command::RunScript))->Set(CommandField::ScriptName, u"Check");
    editor().selection->SelectAllActors();
    clipboard().Copy();
    editor().SetPresentationModified(false);
    editor().files->NewButtonHit();
    EditNewScene(u"Intro");
    // A different script of the same name forces the first paste to store the copied one as
    // "Check01".
    scripts.Set(u"Check", ScriptText::Store(u"Check", u"mine"));
    for (int i = 0; i < 3; ++i) clipboard().Paste();
    // The second and third paste have to recognize that "Check01" already holds the copied text.
    // Otherwise each would add another script, and the count would be 4.
    EXPECT_EQ(std::distance(scripts.begin(), scripts.end()), 2);
    for (Actor* pasted : scene().Actors())
        EXPECT_EQ(
            pasted->Programs().FindProgram(event::Birth)->GetCommandPtr(0)->Text(CommandField::ScriptName),
            u"Check01");
}

TEST_F(ClipboardTest, ScriptsAreDeletedWithTheirActorOrScene) {
    ScriptCache& scripts = editor().presentation->scripts;
    const WString ofActor = ScriptName({u"Intro", u"Box", u"Birth"}),
                  ofScene = ScriptName({u"Intro", u"Birth"});
    // Neither script is used by an action. They belong to the actor and the scene only through
    // their names.
    for (const WString& name : {ofActor, ofScene}) scripts.Set(name, ScriptText::Store(name, u"1"));
    Actor& box = AddButton({100, 100, 80, 40});
    box.SetName(u"Box");
    editor().selection->EditActor(&box);
    editor().actors->EditActorDelete();
    EXPECT_FALSE(scripts.Find(ofActor));
    editor().undo->Undo();
    EXPECT_TRUE(scripts.Find(ofActor));
    EXPECT_EQ(scene().GetActorCount(), 1) << "undo restores the actor and its script in one step";
    // Now two actors share the name from which the script's name is made, so deleting one of them
    // must not take the script away.
    Actor& namesake = AddButton({200, 100, 80, 40});
    namesake.SetName(u"Box");
    editor().selection->EditActor(&namesake);
    editor().actors->EditActorDelete();
    EXPECT_TRUE(scripts.Find(ofActor)) << "another actor of the same name still uses the script";
    editor().scenes->EnterEditChapterView();
    editor().storyboard->DeleteSelectedChapter();
    // Deleting the scene removes its own script and also that of the actor in it, which leaves
    // none.
    EXPECT_EQ(scripts.begin(), scripts.end());
    editor().undo->Undo();
    EXPECT_TRUE(scripts.Find(ofActor) && scripts.Find(ofScene));
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1);
}

} // namespace
} // namespace ambrel
