#include "engine/commands/data/ProgramMap.h"
#include "engine/host/files/VeltroFile.h"
#include "tests/support/PresentationWriter.h"

#include <gtest/gtest.h>

using namespace ambrel;

namespace {

using enum CommandField;

std::unique_ptr<BufferFile> FileOf(const fixture::Out& out) {
    auto file = std::make_unique<BufferFile>(out.bytes);
    file->context.version = out.version;
    file->context.longChunkHeaders = out.version > 1.02f;
    return file;
}

Program ReadAt(float version, const fixture::Program& commands) {
    fixture::Out out(version);
    fixture::WriteProgram(out, commands);
    const auto file = FileOf(out);
    file->context.actorName = u"Owner";
    Program program;
    program.ReadFromFile(*file);
    EXPECT_EQ(file->RemainingBytes(), 0u) << "version " << version;
    return program;
}

Command ReadOne(float version, const fixture::Command& command) {
    const Program program = ReadAt(version, {command});
    EXPECT_EQ(program.Count(), 1);
    return program.IsEmpty() ? *Command::Make(command::DoNothing) : *program.GetCommandPtr(0);
}

const fixture::Program EveryKind = {
    fixture::Hide(u"Logo"),
    fixture::Wait(u"Logo", 2.5, u"Delay"),
    fixture::Effect{
        .actor = u"Logo", .mapFile = u"@Template", .flags = 3, .loops = -1, .time = 1.5, .caption = u"Fade"},
    fixture::ChangeText(u"Title", u"Bonjour \u00E9t\u00E9", u"Greeting"),
    fixture::ChangeImage(u"Logo", u"@Template"),
    fixture::EditText(u"Title", u"Name", true, 20, 2),
    fixture::ChangePath(10, u"Logo", u"X", u"", u"Z", true),
    fixture::ChangePath(11, u"Logo", u"W", u"H", u"", false),
    fixture::ChangePath(12, u"Logo", u"", u"", u"Angle", true),
    fixture::Scene(4, u"Credits"),
    fixture::EndPresentation(1),
    fixture::Variable(1, u"Score", u"10", u"Bonus"),
    fixture::Sound(0, u"@Template", 0.5, true),
    fixture::DoNothing(),
    fixture::Execute(u"C:\\a.txt", u"/p", 3, 2),
    fixture::PrintScreen(false),
    fixture::RunScript(u"Intro", u"Which"),
    fixture::ChangeMouse(20),
    fixture::ShowKeyboard(),
    fixture::PlayPresentation(u"", true, true),
    fixture::Trigger(7),
};

TEST(CommandRecords, EveryKindReadsAndWritesBackTheSameBytes) {
    fixture::Program commands = EveryKind;
    commands[0] = commands[0].When({fixture::Condition::Until, fixture::Condition::Pressed, u"Button1"});
    commands[1] = commands[1].When(
        {fixture::Condition::If, fixture::Condition::Expression, u"Score", 4, u"Best", true});
    fixture::Out expected;
    expected.Chunk("PGMM", [&] {
        expected.U32(1).U32(fixture::Birth);
        fixture::WriteProgram(expected, commands);
    });

    const auto file = FileOf(expected);
    ProgramMap map;
    map.ReadChunk(*file);
    const Program* program = map.FindProgram(event::Birth);
    ASSERT_TRUE(program);
    EXPECT_EQ(program->GetCommandPtr(0)->targetName, u"Button1");
    EXPECT_TRUE(program->GetCommandPtr(1)->expression.rightIsVariable);

    BufferFile written;
    written.context.longChunkHeaders = true;
    map.WriteChunk(written);
    EXPECT_EQ(written.Bytes(), expected.bytes);
}

TEST(CommandRecords, AConditionOfAnActorLeavesTheVariableOpen) {
    const fixture::Program commands = {
        EveryKind[0].When({fixture::Condition::If, fixture::Condition::Pressed, u"Button1"}), EveryKind[0]};
    Program program = ReadAt(2.15f, commands);
    EXPECT_EQ(program.GetCommandPtr(0)->targetName, u"Button1");
    for (int i : {0, 1}) {
        Command& command = *program.GetCommandPtr(i);
        command.conditionMode = ConditionMode::If;
        command.conditionKind = ConditionKind::Expression;
        EXPECT_TRUE(command.ConditionText().Find(u"If ??? = ") != WString::npos);
    }
}

TEST(CommandRecords, EveryVersionReadsToItsLastByte) {
    for (const float version :
         {1.0f,  1.01f, 1.02f, 1.05f, 1.06f, 1.09f, 1.096f, 1.1f,  1.12f, 1.13f, 1.131f, 1.89f, 1.9f,
          1.95f, 1.96f, 1.97f, 1.98f, 1.99f, 2.0f,  2.01f,  2.02f, 2.03f, 2.08f, 2.09f,  2.15f}) {
        fixture::Program commands;
        for (const fixture::Command& command : EveryKind) {
            // Actor commands above 6 were added in version 1.9 and had other numbers before 2.0.
            const bool sameNumber = command.commandClass != 0 || command.subKind <= 6 || version >= 2.0f ||
                                    (version >= 1.9f && command.subKind <= 10);
            if (sameNumber) commands.push_back(command);
        }
        EXPECT_GT(ReadAt(version, commands).Count(), 8) << version;
    }
}

TEST(CommandRecords, ActorCommandsOfOldFilesAreRenumbered) {
    struct Case {
        float version;
        int stored;
        CommandCode read;
    };
    for (const Case& c : {Case{1.8f, 8, command::PathPlay},
                          {1.8f, 10, command::Time},
                          {1.9f, 11, command::MediaPause},
                          {1.95f, 12, command::PathPlay},
                          {2.0f, 13, command::MediaPause},
                          {1.8f, 3, command::RestartPath}})
        EXPECT_EQ(ReadOne(c.version, fixture::ActorCommand(c.stored, u"Logo")).Code(), c.read)
            << c.version << " " << c.stored;
    EXPECT_TRUE(ReadOne(1.95f, fixture::ChangeImage(u"Logo", u"")).Is(command::ChangeImage));
}

TEST(CommandRecords, FieldsThatOldFilesLackKeepTheirDefaults) {
    const Command set = ReadOne(1.12f, fixture::Variable(0, u"Score", u"2.5"));
    EXPECT_EQ(set.Text(ValueText), u"2.5");
    EXPECT_EQ(set.Text(SourceVariable), u"(From TextBox)");
    EXPECT_EQ(set.Number(Delimiter), 0xFFFF);
    EXPECT_EQ(ReadOne(2.15f, fixture::Variable(0, u"a", u"1", u"(From SpinBox)")).Text(SourceVariable),
              u"(From TextBox)");
    EXPECT_FALSE(ReadOne(2.05f, fixture::ChangePath(10, u"a", u"", u"", u"", true)).Flag(Relative));
    EXPECT_TRUE(ReadOne(2.05f, fixture::ChangePath(11, u"a", u"", u"", u"", true)).Flag(Relative));
    EXPECT_EQ(ReadOne(1.99f, fixture::Wait(u"a", 1, u"Delay")).Text(VariableName), u"");
}

TEST(CommandRecords, CommandsBefore106ActOnTheActorThatHoldsThem) {
    const Program program =
        ReadAt(1.05f, {fixture::Wait(u"ignored", 0.5), fixture::Scene(2, u"Credits"),
                       fixture::Variable(0, u"Score", u"2.5"), fixture::Sound(0, u"a.wav", 0.25, true)});
    ASSERT_EQ(program.Count(), 4);
    EXPECT_EQ(program.GetCommandPtr(0)->Text(ActorName), u"Owner");
    EXPECT_EQ(program.GetCommandPtr(0)->Real(Amount), 0.5);
    EXPECT_EQ(program.GetCommandPtr(1)->Text(SceneName), u"Credits");
    EXPECT_EQ(program.GetCommandPtr(2)->Text(ValueText), u"2.5");
    EXPECT_EQ(program.GetCommandPtr(3)->Real(Volume), 0.25);
}

TEST(CommandRecords, OldEffectSettingsBecomeOneCrossFade) {
    const auto effect = [](int operation, fixture::Effect settings) {
        settings.operation = operation;
        return fixture::Command(settings);
    };
    const fixture::Program settings = {effect(0, {.actor = u"Logo", .mapFile = u"C:\\maps\\wipe.bmp"}),
                                       effect(1, {.time = 2.5}), effect(2, {.loops = 3}),
                                       effect(3, {.flags = 1})};
    fixture::Program program = settings;
    program.push_back(effect(4, {}));
    program.push_back(fixture::Hide(u"Logo"));

    const Program joined = ReadAt(1.1f, program);
    ASSERT_EQ(joined.Count(), 2);
    const Command& fade = *joined.GetCommandPtr(0);
    EXPECT_EQ(fade.Text(Caption), u".CrossFade wipe.bmp,Smooth,3,Out,2.50");
    EXPECT_EQ(fade.Text(ActorName), u"Logo");
    EXPECT_EQ(fade.Real(Time), 2.5);
    EXPECT_TRUE(joined.GetCommandPtr(1)->Is(command::Hide));

    EXPECT_EQ(ReadAt(1.1f, settings).Count(), 0)
        << "settings without a command that starts the effect are ignored";
    EXPECT_EQ(ReadAt(1.2f, program).Count(), 6);
}

TEST(CommandRecords, DamageIsRefused) {
    fixture::Out out;
    fixture::WriteProgram(out, EveryKind);
    for (size_t size = 0; size < out.bytes.size(); size += 7) {
        BufferFile file(
            std::vector<uint8_t>(out.bytes.begin(), out.bytes.begin() + static_cast<std::ptrdiff_t>(size)));
        Program program;
        EXPECT_THROW(program.ReadFromFile(file), veltroFileException) << size;
    }
    fixture::Out huge;
    huge.U32(0xFFFFFFFF).U32(5).U32(0);
    Program program;
    EXPECT_THROW(program.ReadFromFile(*FileOf(huge)), veltroFileException);

    fixture::Out wrong;
    wrong.Chunk("STEP", [&] { wrong.U32(0); });
    EXPECT_THROW(program.ReadChunk(*FileOf(wrong)), veltroFileException);
}

TEST(CommandRecords, EmptySlotsAndUnknownKindsAddNothing) {
    fixture::Out out;
    out.Chunk("PGMM", [&] {
        out.U32(2).U32(0xFFFFFFFF).U32(fixture::Death);
        fixture::WriteProgram(
            // An unknown command consists only of its code; further bytes follow.
            out, {fixture::Command{-1, -1, [](fixture::Out&) {}}});
    });
    // An empty entry in a list of actions consists of only two numbers.
    fixture::Out slots;
    slots.U32(3).U32(0xFFFFFFFF).U32(0xFFFFFFFF).U32(9).U32(0);
    fixture::Trigger(1).Write(slots);
    Program program;
    program.ReadFromFile(*FileOf(slots));
    ASSERT_EQ(program.Count(), 1);
    EXPECT_TRUE(program.GetCommandPtr(0)->Is(command::Trigger));
}

TEST(CommandRecords, OnlyNamesOfFilesGetShorterInTextsForViewers) {
    const char16_t* texts[][2] = {
        {u"Look at 'C:\\lake\\map.txt' first", u"Look at 'C:\\lake\\map.txt' first"},
        {u"C:\\lake\\map.txt", u"map.txt"},
        {u"lake.png", u"lake.png"},
        {u"|X\"C:\\lake\\wood.png\":1:1Wood", u"|X\"wood.png\":1:1Wood"},
    };
    for (const auto& [text, stored] : texts) {
        Command change = *Command::Make(command::ChangeText);
        change.Set(NewText, text);
        BufferFile file;
        file.context.folder = u"C:\\lake\\";
        file.context.storedNames[u"lake.png"] = u"Other\\lake.png";
        change.WriteToFile(file);
        file.Seek(0, VeltroFile::FromStart);
        EXPECT_EQ(Command::NewFromFile(file)->Text(NewText), stored);
    }
}

/// Tests all kinds of commands, including those that will be added later.
TEST(CommandRecords, FilesThatCommandsNeedArePublished) {
    for (const CommandKind& kind : CommandKinds()) {
        const bool isOfPlayingSound = kind.code == command::StopSound || kind.code == command::SoundVolume;
        Command made(kind);
        made.Set(Configured, 1); // an effect only has a map file if this is set
        std::vector<WString> needed;
        for (const CommandFieldInfo& field : kind.fields) {
            if (field.names != Names::File) continue;
            const WString file = WString(static_cast<int>(field.field)) + u".png";
            made.Set(field.field, file);
            if (!isOfPlayingSound) needed.push_back(file);
        }
        EXPECT_EQ(made.FilesToPublish(), needed) << kind.menuName.text;
    }
}

TEST(CommandRecords, PublishingNamesTheFilesOfThePackage) {
    Command fade = *Command::Make(command::Effect);
    fade.Set(AlphaMapFile, u"C:\\maps\\wipe.bmp");
    fade.Set(Configured, 1);
    const Command before = fade;

    BufferFile file;
    file.context.storedNames[u"C:\\maps\\wipe.bmp"] = u"Effects\\wipe.png";
    fade.WriteToFile(file);
    EXPECT_EQ(fade, before) << "the edited presentation keeps its own names";
    file.Seek(0, VeltroFile::FromStart);
    const std::optional<Command> published = Command::NewFromFile(file);
    EXPECT_EQ(published->Text(AlphaMapFile), u"Effects\\wipe.png");
    EXPECT_EQ(published->Text(Caption), u"CrossFade.Create Effects\\wipe.png");
}

TEST(CommandRecords, SavingKeepsTheCaptionOfAnEffectWhoseFileLiesBeside) {
    Command fade = *Command::Make(command::Effect);
    fade.Set(AlphaMapFile, u"C:\\maps\\wipe.bmp");
    fade.Set(Caption, u".CrossFade wipe.bmp,1,In,1.00");
    BufferFile file;
    file.context.folder = u"C:\\maps\\";
    fade.WriteToFile(file);
    file.Seek(0, VeltroFile::FromStart);
    const std::optional<Command> saved = Command::NewFromFile(file);
    EXPECT_EQ(saved->Text(AlphaMapFile), u"wipe.bmp");
    EXPECT_EQ(saved->Text(Caption), fade.Text(Caption));
}

} // namespace
