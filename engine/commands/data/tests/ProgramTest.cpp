/*
 * Drives command programs pass by pass against a recording runner and checks when they wait,
 * repeat, restart or end, and how conditions, input registrations and scene diverts change the
 * play state. The fixture joins one variable list, one recorder and one PlayState built from both.
 * A test adds commands, rewinds or starts the program, and then compares the calls that each pass
 * caused. Waiting is controlled by the number stored in a command, conditions by the pressed
 * states that the test sets between passes.
 */
#include "engine/commands/data/PlayState.h"
#include "engine/commands/data/ProgramMap.h"
#include "tests/support/Keyboards.h"

#include <gtest/gtest.h>
#include <map>

using namespace ambrel;

namespace {

/// Records commands. A trigger command runs for as many passes as its number.
struct Recorder : CommandRunner {
    std::vector<std::string> log;
    std::map<WString, bool> pressed;
    // Shared by all commands: each start overwrites it, so the count belongs to the command
    // started last.
    int64_t passes = 0;

    bool IsActorInState(ConditionKind, const WString& actor) override { return pressed[actor]; }
    void Start(const Command& command) override {
        passes = command.Number(CommandField::TriggerNumber);
        log.push_back("start");
    }
    bool Execute(const Command&) override {
        log.push_back("run");
        // True asks for another pass. A number of 3 gives true, true, false; a number of 1 is
        // finished by its first run.
        return --passes > 0;
    }
};

struct ProgramRun : testing::Test {
    Recorder runner;
    Variables variables;
    // Must stay below the two members from which it is built, because members are initialized in
    // the order of their declaration.
    PlayState play{variables, runner};
    Program program;

    Command& Add(int passes, ConditionMode mode = ConditionMode::None) {
        Command& command = *program.GetCommandPtr(program.AddCommand(command::Trigger));
        command.Set(CommandField::TriggerNumber, passes);
        command.conditionMode = mode;
        // Recorder looks up this name in its pressed states, so the entry "Button" decides the
        // conditions of these commands.
        command.targetName = u"Button";
        return command;
    }
    std::string Pass() {
        // Without this, the text of a pass would repeat the calls of earlier passes.
        runner.log.clear();
        std::string text = program.ExecuteCurrentProgram(play) ? "holds" : "ends";
        for (const std::string& entry : runner.log) text += " " + entry;
        return text;
    }
};

TEST_F(ProgramRun, CommandsThatFinishRunInOnePass) {
    for (int i = 0; i < 3; i++) Add(1);
    program.Rewind();
    EXPECT_EQ(Pass(), "ends start run start run start run");
    EXPECT_EQ(Pass(), "ends") << "until it is rewound";
}

TEST_F(ProgramRun, AWaitingCommandIsStartedOnceAndNotAskedAgain) {
    Add(3, ConditionMode::If);
    program.Rewind();
    runner.pressed[u"Button"] = true;
    EXPECT_EQ(Pass(), "holds start run");
    // Releasing the button while the command waits shows that its condition was needed for the
    // start alone: the remaining two of its three passes still run.
    runner.pressed[u"Button"] = false;
    EXPECT_EQ(Pass(), "holds run");
    EXPECT_EQ(Pass(), "ends run");
}

TEST_F(ProgramRun, RepeatingCommandsStartAnewOnEachPass) {
    Add(1, ConditionMode::While);
    Add(1, ConditionMode::Until);
    Add(1);
    program.Rewind();
    // The while command finishes its run at once, but the program holds, since the condition has
    // to be tested again in the next pass.
    runner.pressed[u"Button"] = true;
    EXPECT_EQ(Pass(), "holds start run");
    EXPECT_EQ(Pass(), "holds start run");
    runner.pressed[u"Button"] = false;
    EXPECT_EQ(Pass(), "holds start run") << "while ends, until begins";
    // The until command is left without another run as soon as its condition holds, so the one
    // start in this pass is that of the last command.
    runner.pressed[u"Button"] = true;
    EXPECT_EQ(Pass(), "ends start run") << "until ends in the pass that fulfils it";
}

TEST_F(ProgramRun, ExpressionsCompareVariables) {
    struct Case {
        const char16_t* left;
        uint32_t op;
        const char16_t* right;
        bool holds;
    };
    Variable* score = &variables[variables.AddVariable(u"score", true)];
    // A time without seconds stands for its whole minute: 9:05:59 equals 09:05, yet it is also
    // greater, because the order still counts the seconds. 09:05:00 has seconds and therefore
    // differs. Numbers are equal within a small tolerance, and an unknown operator such as 6 gives
    // false.
    for (const Case& c : {Case{u"10", Expression::GreaterOrEqual, u"9", true},
                          {u"10", Expression::GreaterOrEqual, u"11", false},
                          {u"10", Expression::Equal, u"10.000000001", true},
                          {u"abd", Expression::Less, u"abc", false},
                          {u"abd", Expression::Greater, u"abc", true},
                          {u"b", Expression::NotEqual, u"a", true},
                          {u"9:05:59", Expression::Equal, u"09:05", true},
                          {u"9:05:59", Expression::Equal, u"09:05 ", true},
                          {u"9:05:59", Expression::NotEqual, u"09:05", false},
                          {u"9:05:59", Expression::Greater, u"09:05", true},
                          {u"9:06:00", Expression::Equal, u"09:05", false},
                          {u"9:05:59", Expression::Equal, u"09:05:00", false},
                          {u"1", 6, u"1", false}}) {
        score->SetValue(c.left);
        EXPECT_EQ((Expression{u"score", c.right, c.op}.IsExpressionTrue(play)), c.holds)
            << score->GetValue() << " " << c.op;
    }
    EXPECT_EQ(play.events, 0u);
    // The fourth member makes the right side the name of a variable instead of a plain value, so a
    // missing name raises an error.
    EXPECT_FALSE((Expression{u"score", u"gone", Expression::Equal, true}.IsExpressionTrue(play)));
    EXPECT_EQ(play.pendingScriptError, u"Invalid variable or value 'gone' found");
    EXPECT_EQ(play.events, play::ScriptError);
}

TEST_F(ProgramRun, AnEventThatComesAgainRestartsItsProgram) {
    Add(1);
    // Needs five passes and so keeps the program waiting when its event comes again.
    Add(5);
    RunningPrograms running;
    running.Start(event::LeftDown, program);
    EXPECT_EQ(running.RunProgramsUntilWait(play), 1);
    running.Start(event::LeftDown, program);
    runner.log.clear();
    EXPECT_EQ(running.RunProgramsUntilWait(play), 1);
    // A start and a run for both commands. Merely continuing the waiting command would have logged
    // a single run.
    EXPECT_EQ(runner.log.size(), 4u) << "from the first command again";

    Program other;
    other.AddCommand(command::Trigger);
    // Removes the five-pass command, so that both programs can finish in one call and leave the
    // list empty.
    program.RemoveCommand(1);
    running.Start(event::LeftDown, program);
    running.Start(event::MediaFinished, other);
    EXPECT_EQ(running.RunProgramsUntilWait(play), 0);
    EXPECT_TRUE(running.IsEmpty());
}

TEST_F(ProgramRun, HigherPrioritiesTakeInput) {
    ProgramMap maps[3];
    for (ProgramMap& map : maps) {
        for (const EventCode code : {EventCode{event::LeftDown}, EventCode{0x10041}, EventCode{event::Birth}})
            map.GetProgram(code).AddCommand(command::DoNothing);
    }
    // Creates an empty list of actions, as if its commands had been deleted.
    maps[2].GetProgram(0x10042);
    maps[1].GetProgram(0x10042).AddCommand(command::DoNothing);
    // Registered out of order, so the results must come from the priority numbers and not from the
    // order of the calls.
    play.inputEvents.RegisterInputEvents(maps[0], 0);
    play.inputEvents.RegisterInputEvents(maps[2], 2, true);
    play.inputEvents.RegisterInputEvents(maps[1], 1);
    EXPECT_EQ(play.inputEvents.FindInputEventProgram(0x10041), maps[2].FindProgram(0x10041));
    // The flag passed with map 2 leaves this event to the next lower priority, while map 2 still
    // takes 0x10041. An empty program does not take an event either, and Birth is not found
    // although each map has a program for it.
    EXPECT_EQ(play.inputEvents.FindInputEventProgram(event::LeftDown), maps[1].FindProgram(event::LeftDown));
    EXPECT_EQ(play.inputEvents.FindInputEventProgram(0x10042), maps[1].FindProgram(0x10042));
    EXPECT_EQ(play.inputEvents.FindInputEventProgram(event::Birth), nullptr);
}

/// Actions for a character must start with every key that types this character, and with the key of that
/// name.
TEST_F(ProgramRun, KeysStartTheirProgramsOnEveryKeyboard) {
    for (const KeyName& key : KeyNames()) {
        // Skips keys whose names have more than one character.
        if (key.name[1]) continue;
        const EventCode code = MakeEventCode(EventKind::Key, key.code);
        ProgramMap map;
        map.GetProgram(code).AddCommand(command::DoNothing);
        // The map of the previous key no longer exists, so its registration must go before the
        // next one is made.
        play.inputEvents.Clear();
        play.inputEvents.RegisterInputEvents(map, 0);
        for (const fixture::Keyboard& keyboard : fixture::Keyboards) {
            const auto expectEventOf = [&](const fixture::KeyPress& press) {
                const char16_t name = HotKeyOf(press.typed, press.shift);
                EXPECT_EQ(play.inputEvents.EventOfKey(name, true, press.typed.character), code)
                    << keyboard << ": " << key.name;
            };
            for (size_t place = 0; place < std::size(fixture::KeyPlaces); ++place) {
                if (keyboard.plain[place] == key.code) expectEventOf(PressAt(keyboard, place, false));
                // The same character may need shift on one keyboard and not on another, like the
                // digits on a French one.
                if (keyboard.shifted[place] == key.code) expectEventOf(PressAt(keyboard, place, true));
            }
            // Here the key is chosen by its name, even if it types a different character on this
            // keyboard.
            if (std::isalnum(key.code)) expectEventOf(PressOf(keyboard, key.code));
        }
    }
}

TEST_F(ProgramRun, ScenesReturnInTheOrderOfTheirDiverts) {
    play.JumpToSceneWithReturn(u"B", u"A");
    play.JumpToSceneWithReturn(u"C", u"B");
    play.ReturnFromScene();
    EXPECT_EQ(play.jumpSceneName, u"B");
    play.ReturnFromScene();
    EXPECT_EQ(play.jumpSceneName, u"A");
    // The event bits add up: the returns have not cleared the jump.
    EXPECT_EQ(play.events, play::JumpToScene | play::Return);
    play.ReturnFromScene();
    EXPECT_EQ(play.pendingScriptError, u"No return chapter found");
}

TEST_F(ProgramRun, ADivertToTheSameSceneAddsNoFurtherReturn) {
    // With "Map" first, both diverts lead from the scene to itself; a single return must still
    // empty the list.
    for (const WString first : {u"Menu", u"Map"}) {
        play.JumpToSceneWithReturn(u"Map", first);
        play.JumpToSceneWithReturn(u"Map", u"Map");
        EXPECT_EQ(play.jumpSceneName, u"Map");
        play.ReturnFromScene();
        EXPECT_EQ(play.jumpSceneName, first);
        EXPECT_TRUE(play.returnScenes.empty());
    }
}

TEST_F(ProgramRun, ANestedPresentationHasItsOwnState) {
    {
        Variables inner;
        // Becomes the current state when constructed and gives way to the outer one when
        // destroyed, so the trigger fired in between must not reach the outer state.
        PlayState nested(inner, runner);
        PlayState::Current().FireTrigger(3);
        EXPECT_EQ(&PlayState::Current(), &nested);
    }
    EXPECT_EQ(&PlayState::Current(), &play);
    EXPECT_TRUE(play.triggers.empty());
}

} // namespace
