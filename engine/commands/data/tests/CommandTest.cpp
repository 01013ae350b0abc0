#include "engine/commands/data/ProgramMap.h"

#include <gtest/gtest.h>

using namespace ambrel;

namespace {

using enum CommandField;

TEST(Command, UnknownCodesCreateNoCommand) {
    for (const CommandCode code : {CommandCode{0, 99}, {1, 99}, {2, 99}, {3, 99}, {4, 99}, {5, 99}, {7, 0}})
        EXPECT_FALSE(Command::Make(code)) << code.commandClass << "," << code.subKind;
    EXPECT_EQ(Command::Make({6, 9})->Code(), command::Trigger);
}

struct DescriptionCase {
    CommandCode code;
    std::vector<std::pair<CommandField, CommandValue>> values;
    const char16_t* text;
};

TEST(Command, DescriptionsSayWhatACommandDoes) {
    const auto text = [](const char16_t* value) { return CommandValue(WString(value)); };
    const auto number = [](int64_t value) { return CommandValue(value); };
    for (const DescriptionCase& c : {
             DescriptionCase{command::Hide, {{ActorName, text(u"Logo|b")}}, u"Logo||b.Hide"},
             {command::Wait, {{Amount, 0.5}}, u".Wait 0.500 Second"},
             {command::Wait, {{Amount, 2.5}, {InFrames, number(1)}}, u".Wait 2.500 Frames"},
             {command::Wait, {{VariableName, text(u"Delay")}}, u".Wait \"Delay\" Seconds"},
             {command::EditText, {{Alignment, number(2)}}, u".EditText,c,(no variable)"},
             {command::EditText,
              {{MultiLine, number(1)}, {MaxChars, number(9)}, {VariableName, text(u"v")}},
              u".EditText,ml,max(9),l,v"},
             {command::Move, {{XVariable, text(u"Speed")}}, u".Move Relative Speed,Unchanged,Unchanged"},
             {command::Effect, {{Caption, text(u"x")}}, u"|Caa0000???"},
             {command::JumpToScene, {}, u"Jump to scene |Cffaaff???"},
             {command::Divide,
              {{VariableName, text(u"")}, {ValueText, text(u"4")}},
              u"DIVIDE |Cffff00???|Cffffff by|Cffff00 4|Cffffff"},
             {command::Set,
              {{VariableName, text(u"a")}, {SourceVariable, text(u"b")}},
              u"Set|Cffff00 a|Cffffff to variable |Cffff00\"b\"|Cffffff"},
             {command::Set,
              {{VariableName, text(u"a")}, {ValueText, text(u"A|Bcde")}},
              u"Set|Cffff00 a|Cffffff to|Cffff00 A||Bcde|Cffffff"},
             {command::Save,
              {{FileName, text(u"")}},
              u"SAVE variable |Cffff00???|Cffffff to|Cffff00 (None)|Cffffff"},
             {command::PlaySound, {{Loop, number(1)}}, u"Play Sound ??? (1.000) Loop"},
             {command::Execute,
              {{Path, text(u"C:\\a.txt")}, {Action, number(2)}, {WindowMode, number(3)}},
              u"open C:\\a.txt , Max"},
             {command::ChangeMouse, {{Cursor, number(0)}}, u"ChangeMouse  \"Hidden\""},
             {command::ChangeMouse, {{Cursor, number(99)}}, u"ChangeMouse  \"???\""},
             {command::Trigger, {{TriggerNumber, number(3)}}, u"Fire Trigger 3"},
         }) {
        Command command = *Command::Make(c.code);
        for (const auto& [field, value] : c.values) command.Set(field, value);
        EXPECT_EQ(command.Description(), u"|S0101080808" + WString(c.text));
    }
}

TEST(Command, TheConditionStandsInFront) {
    Command command = *Command::Make(command::DoNothing);
    command.conditionKind = ConditionKind::Released;
    EXPECT_EQ(command.ConditionText(), u"|S0101080808|B|Cffff00( None Released )|Cffffff|b ");
    command.conditionMode = ConditionMode::Until;
    command.conditionKind = ConditionKind::Expression;
    command.expression = {u"x", u"10", Expression::GreaterOrEqual};
    EXPECT_EQ(command.ConditionText(), u"|S0101080808|B|Cffff00( Until x >= 10 )|Cffffff|b ");
    command.conditionMode = static_cast<ConditionMode>(77);
    EXPECT_EQ(command.ConditionText(), u"|S0101080808|B|Cffff00( ??? x >= 10 )|Cffffff|b ");
}

TEST(Command, RenamingReachesEveryReference) {
    Command add = *Command::Make(command::Add);
    for (const CommandField field : {VariableName, SourceVariable, ValueText}) add.Set(field, u"x");
    add.expression = {u"x", u"x"};
    add.targetName = u"Logo";
    add.VisitReferencedNames(Renaming{Names::Variable, u"x", u"y"});
    add.VisitReferencedNames(Renaming{Names::Actor, u"Logo", u"Sign"});
    for (const CommandField field : {VariableName, SourceVariable}) EXPECT_EQ(add.Text(field), u"y");
    EXPECT_EQ(add.Text(ValueText), u"x") << "values must not be renamed";
    EXPECT_EQ(add.expression, (Expression{u"y", u"x"}));
    EXPECT_EQ(add.targetName, u"Sign");
}

TEST(Command, ChangingTheKindKeepsWhatBothHave) {
    Command command = *Command::Make(command::Hide);
    command.Set(ActorName, u"Logo");
    command.conditionMode = ConditionMode::If;
    command.ChangeCommandKind(*FindCommandKind(command::Wait));
    EXPECT_EQ(command.Text(ActorName), u"Logo");
    EXPECT_EQ(command.Real(Amount), 1);
    EXPECT_EQ(command.conditionMode, ConditionMode::If);
    command.ChangeCommandKind(*FindCommandKind(command::Trigger));
    EXPECT_FALSE(command.Has(ActorName));
    EXPECT_EQ(command.Number(TriggerNumber), 1);
}

TEST(EventCodes, HaveNames) {
    for (const auto& [code, name] : std::map<EventCode, const char16_t*>{{event::WheelUp, u"Mouse Wheel Up"},
                                                                         {0x1000D, u"Key [Enter]"},
                                                                         {0x10070, u"Key [P]"},
                                                                         {0x10005, u"Key [Space]"},
                                                                         {0x20003, u"Trigger [3]"},
                                                                         {event::TextChanged, u"TextChanged"},
                                                                         {0x90000, u""}})
        EXPECT_EQ(EventCodeName(code), name);
    for (const KeyName& key : KeyNames())
        EXPECT_EQ(EventCodeName(MakeEventCode(EventKind::Key, key.code)),
                  u"Key [" + WString(key.name) + u"]");
}

TEST(ProgramMap, FindsTheNextUsedEventOfAKind) {
    ProgramMap map;
    map.GetProgram(0x10041);
    map.GetProgram(0x10042).AddCommand(command::DoNothing);
    map.GetProgram(0x20001).AddCommand(command::DoNothing);
    EXPECT_EQ(map.FindUsedEventOfKind(0x10000), 0x10042);
    EXPECT_EQ(map.FindUsedEventOfKind(0x10043), -1);
}

} // namespace
