#include "editor/menus/FileCommands.h"
#include "editor/scene/Clipboard.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/scene/undo/UndoHistory.h"
#include "editor/shell/Playing.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/TextActor.h"
#include "engine/commands/data/CommandRunner.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/controls/requesters/KeptAnswers.h"
#include "engine/gui/graphic/TextObject.h"
#include "platform/desktop/Events.h"

namespace ambrel {
namespace {

using platform::Event;
using testing::ElementsAre;
namespace key = platform::key;

/// Joins two presentations that use the same names for different things.
class JoinedWorksTest : public EditorTest, CommandRunner {
protected:
    struct Meaning {
        std::u16string title, firstScore, added;
        int mark;
        fixture::Program atQ;
        bool isGame;
    };
    const Meaning game{u"Game", u"1", u"10", 100, {fixture::EndPresentation()}, true};
    const Meaning course{u"Course", u"7", u"20", 200, {fixture::Trigger(207)}, false};
    /// Results of playing the two presentations (a game and a course) separately, before they are joined.
    std::vector<std::string> gameAtHome, courseAtHome;

    JoinedWorksTest() {
        Start(Save(Work(game), "game.vzn"));
        effects_ = &CommandRunner::Installed();
        CommandRunner::Install(this);
        gameAtHome = Watch(0);
        Open(Save(Work(course), "course.vzn"));
        courseAtHome = Watch(0);
    }
    ~JoinedWorksTest() override { CommandRunner::Install(effects_); }

    static fixture::Presentation Work(const Meaning& its) {
        using namespace fixture;
        const auto note = [&its](int number) {
            return std::vector{ChangeText(u"Title", u"", u"Score"), Trigger(its.mark + number)};
        };
        const auto count = [&](int number) {
            fixture::Program program = note(number);
            program.insert(program.begin(), fixture::Variable(1, u"Score", u"1"));
            return program;
        };
        fixture::Program check = note(3);
        check.insert(check.begin(), RunScript(u"Check", u"", u"Score", u"Score"));
        fixture::Actor ship = Button(u"Ship", its.title);
        ship.programs = {
            {fixture::Key(key::Left), count(1)}, {fixture::Key(key::Space), count(2)}, {0, count(4)}};
        fixture::Actor gun = Button(u"Gun", its.title);
        gun.programs = {{fixture::Key('c'), check}};
        fixture::Presentation work{.fileName = its.title,
                                   .width = its.isGame ? 1024 : 800,
                                   .ignoreEscape = its.isGame,
                                   .ignoreCursorKeys = its.isGame,
                                   .ignoreSpaceBar = its.isGame};
        work.variables = {{u"Score", its.firstScore}};
        const Str begins = u"\"Menu\".\"Sign\".\"Birth\"";
        work.scripts = {{u"Check", u"ABFunction \"Global\".\"Check\"\nargument + " + its.added},
                        {begins, u"ABFunction " + begins + u"\n\"Sign\".change(\"" + its.title + u"\")"}};
        constexpr uint32_t RightDown = 1;
        work.programs = {{RightDown, note(8)}, {fixture::Key('s'), note(6)}, {fixture::Key('q'), its.atQ}};
        work.scenes = {{.name = u"Menu",
                        .actors = {Text(u"Title", its.title), Text(u"Sign", u"-"), ship, gun},
                        .programs = {{fixture::Key('b'), note(5)}},
                        .endRule = 1}};
        return work;
    }

    void Open(const WString& file) {
        editor().SetPresentationModified(false);
        ASSERT_EQ(editor().files->Load(file), FileCommands::LoadResult::Loaded);
    }
    void KeepAndOpen(const WString& file) {
        editor().presentation->Save(folder + "course.vzn");
        Open(file);
    }
    /// Plays a scene, presses some keys and returns what happened.
    std::vector<std::string> Watch(int scene) {
        seen_.clear();
        editor().scenes->EditChapter(editor().presentation->Scenes()[scene].get());
        auto moment = clock.Now();
        const auto press = [&](const Event& event) {
            desktop.ScriptAt(moment += std::chrono::milliseconds(200), event);
        };
        for (const char16_t typed : std::u16string_view(u"csb")) press(Event::Text(typed));
        if (editor().presentation->properties.ignoreCursorKeys) {
            press(Event::Key(platform::EventKind::KeyDown, key::Left));
            press(Event::Key(platform::EventKind::KeyUp, key::Left));
            press(Event::Text(key::Space));
        }
        press(Event::Pointer(platform::EventKind::PointerMove, {700, 500}));
        press(Event::Pointer(platform::EventKind::PointerDown, {700, 500}, PointerButton::Right));
        press(Event::Pointer(platform::EventKind::PointerUp, {700, 500}, PointerButton::Right));
        press(Event::Text(u'q'));
        press(Event::Key(platform::EventKind::KeyUp, key::Escape));
        editor().playing->Preview();
        // Wait until all keys have been handled.
        clock.Sleep(std::chrono::seconds(1));
        Pass();
        return seen_;
    }
    void ExpectBoth() {
        // The course uses the "q" key, too. So after joining, this key no longer ends the game, but runs the
        // action of the course.
        gameAtHome.push_back("207: Game 13");
        EXPECT_EQ(Watch(1), gameAtHome);
        // The joined presentation ignores the cursor keys, as the game requires. The course needs them.
        editor().presentation->properties.ignoreCursorKeys = false;
        EXPECT_EQ(Watch(0), courseAtHome);
    }
    /// Answers one question per key. Unanswered questions would wait forever.
    void AnswerAll(std::u16string_view keys) {
        for (size_t i = 0; i < keys.size(); ++i)
            desktop.ScriptAt(clock.Now() + std::chrono::seconds(i + 1), Event::Text(keys[i]));
    }
    /// Loads the scenes of the game into the course. `answers` contains the keys for its questions. Enter
    /// closes the last message, which says that a scene was renamed.
    void LoadGame(const std::u16string& answers) {
        AnswerAll(answers + char16_t{key::Enter});
        QueueDeferredCall([this] { editor().files->Merge(folder + "game.vzn"); });
        Pass();
        ASSERT_EQ(editor().presentation->GetChapterCount(), 2);
    }

private:
    bool IsActorInState(ConditionKind state, const WString& actor) override {
        return effects_->IsActorInState(state, actor);
    }
    void Start(const Command& command) override { effects_->Start(command); }
    bool Execute(const Command& command) override {
        if (command.Is(command::Trigger)) {
            const auto text = [](const char16_t* actor) {
                const VisionChapter& scene = *PlaySession::Current()->CurrentScene();
                return static_cast<TextActor*>(scene.FindActorByName(actor))->GetTextObject()->GetText();
            };
            seen_.push_back((WString(int32_t(command.Number(CommandField::TriggerNumber))) + ": " +
                             text(u"Sign") + " " + text(u"Title"))
                                .ToUtf8());
        }
        return effects_->Execute(command);
    }
    using EditorTest::Start;

    CommandRunner* effects_ = nullptr;
    std::vector<std::string> seen_;
};

TEST_F(JoinedWorksTest, LoadedAndExistingScenesPlayAsBefore) {
    EXPECT_THAT(gameAtHome, ElementsAre("103: Game 11", "106: Game 11", "105: Game 11", "101: Game 12",
                                        "102: Game 13", "108: Game 13"));
    EXPECT_THAT(courseAtHome, ElementsAre("203: Course 27", "206: Course 27", "205: Course 27",
                                          "208: Course 27", "207: Course 27"));
    const auto properties = editor().presentation->properties;
    editor().scenes->EnterEditChapterView();
    LoadGame(u"eyy");
    editor().undo->Undo();
    EXPECT_EQ(editor().presentation->GetChapterCount(), 1);
    EXPECT_EQ(editor().presentation->properties, properties)
        << "all properties are restored in one undo step";
    EXPECT_EQ(editor().presentation->variables.Count(), BuiltInVariableCount() + 1);
    editor().undo->Redo();
    ExpectBoth();
}

TEST_F(JoinedWorksTest, ARememberedAnswerDoesNotApplyToOtherQuestions) {
    constexpr int No = 0;
    SaveAnswer("ArrowKeysWithoutEffect", 2, No);
    LoadGame(u"sy");
    EXPECT_FALSE(editor().presentation->properties.ignoreCursorKeys);
    EXPECT_TRUE(editor().presentation->properties.ignoreSpaceBar);
}

TEST_F(JoinedWorksTest, PastedAndExistingScenesPlayAsBefore) {
    KeepAndOpen(folder + "game.vzn");
    editor().clipboard->Copy();
    Open(folder + "course.vzn");
    AnswerAll(u"eyy");
    editor().clipboard->Paste();
    ExpectBoth();
}

TEST_F(JoinedWorksTest, ActorsPastedOneByOnePlayAsBefore) {
    EditNewScene(u"Arena");
    for (const auto& [actor, answers] :
         {std::pair(0, u""), std::pair(1, u""), std::pair(2, u"eyyn"), std::pair(3, u"")}) {
        KeepAndOpen(folder + "game.vzn");
        editor().scenes->EditChapter(editor().presentation->Scenes()[0].get());
        editor().selection->EditActor(editor().currentChapter->GetActor(actor));
        editor().clipboard->Copy();
        Open(folder + "course.vzn");
        editor().scenes->EditChapter(editor().presentation->Scenes()[1].get());
        AnswerAll(answers);
        editor().clipboard->Paste();
    }
    EXPECT_THAT(Watch(1), ElementsAre("103: Game 11", "206: Game 7", "101: Game 12", "102: Game 13",
                                      "208: Game 7", "207: Game 7"));
}

} // namespace
} // namespace ambrel
