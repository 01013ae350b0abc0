#include "engine/commands/run/tests/Playing.h"

#include "engine/actors/ButtonActor.h"
#include "engine/actors/TextActor.h"
#include "engine/commands/run/CrossFade.h"
#include "engine/commands/run/SystemVariables.h"
#include "engine/commands/script/ScriptHost.h"
#include "engine/commands/script/ScriptLanguage.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/graphic/ImageObject.h"
#include "engine/gui/graphic/TextObject.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/path/StepPath.h"
#include "tests/support/Await.h"
#include "tests/support/FakePrograms.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <regex>
#include <unistd.h>

using namespace ambrel;

namespace {

TEST_F(Playing, CommandsChangeScenesAndVariables) {
    using fixture::Scene, fixture::Variable, fixture::Condition;
    const auto scene = [](const char16_t* name, fixture::Program program) {
        program.insert(program.begin(), Variable(1, u"Way", name)); // appends the name
        return fixture::SceneRecord{.name = name, .programs = {{fixture::Birth, program}}, .endRule = 1};
    };
    const auto backIs = [](const char16_t* value) {
        return Condition{Condition::If, Condition::Expression, u"Back", 0, value};
    };
    fixture::Presentation show;
    show.variables = {{u"Way", u"> "}, {u"Back", u"0"}, {u"Sum", u"3"}};
    show.scenes = {scene(u"A", {Variable(1, u"Sum", u"4"), Scene(0).When(backIs(u"1")),
                                Scene(4, u"C").When(backIs(u"0")), Variable(0, u"Back", u"1")}),
                   scene(u"B", {fixture::EndPresentation()}),
                   scene(u"C", {Variable(3, u"Sum", u"?", u"Sum"), Scene(5)})};
    Play(show);
    EXPECT_EQ(Value(u"Way"), u"> ACAB");
    EXPECT_EQ(Value(u"Sum"), u"53.000");

    // Scene C restarts once, because "Restart" overrides "Return".
    const Condition isFirst{Condition::If, Condition::Expression, u"Way", 0, u"> AC"};
    show.scenes[2] = scene(u"C", {Scene(5), Scene(3).When(isFirst)});
    show.scenes[2].endRule = 0;
    Play(show);
    EXPECT_EQ(Value(u"Way"), u"> ACCAB");
}

TEST_F(Playing, ActorsHideWaitAndChangeTheirText) {
    double before = 0;
    checks[1] = [&] {
        Actor* title = FindPlayingActor(u"Title");
        ASSERT_TRUE(title);
        EXPECT_TRUE(title->IsHidden());
        before = PlaySession::Current()->SceneTime();
    };
    checks[2] = [&] {
        EXPECT_NEAR(PlaySession::Current()->SceneTime() - before, 500, 60);
        const auto* title = static_cast<TextActor*>(FindPlayingActor(u"Title"));
        EXPECT_FALSE(title->IsHidden());
        EXPECT_EQ(title->GetTextObject()->GetText(), u"12.000")
            << "the number keeps the form that the author typed";
    };
    Play({fixture::Text(u"Title", u"Hello")},
         {fixture::Hide(u"Title"), fixture::Trigger(1), fixture::Wait(u"Title", 0.5), fixture::Show(u"Title"),
          fixture::ChangeText(u"Title", u"", u"Text"), fixture::Trigger(2), fixture::Hide(u"Nobody")});
}

TEST_F(Playing, SimultaneousWaitsAreIndependent) {
    const struct {
        int trigger;
        double begins;
        double lasts;
    } waits[] = {{10, 0.05, 1}, {11, 0.3, 1.1}, {12, 0.5, 0.4}};
    fixture::Presentation show;
    show.scenes = {{.name = u"A",
                    .actors = {fixture::Text(u"Title", u"Hello"), fixture::Text(u"Clock", u".")},
                    .endRule = 1}};
    fixture::Programs& programs = show.scenes[0].programs;
    for (const auto& wait : waits) {
        const std::u16string clock = u"Clock";
        programs[fixture::Birth].push_back(fixture::Trigger(wait.trigger));
        programs[fixture::TriggerEvent(wait.trigger)] = {fixture::Wait(clock, wait.begins),
                                                         fixture::Wait(u"Title", wait.lasts),
                                                         fixture::Trigger(wait.trigger + 10)};
    }
    std::map<int64_t, double> ends;
    noted = [&](int64_t trigger) {
        ends[trigger] = PlaySession::Current()->SceneTime() * 0.001;
        if (ends.size() == 6) PlayState::Current().events |= play::Stop;
    };
    Play(show);
    noted = nullptr;
    for (const auto& wait : waits) EXPECT_NEAR(ends[wait.trigger + 10], wait.begins + wait.lasts, 0.08);
}

TEST_F(Playing, APausedActorAlsoPausesTheWaitsOfItsActions) {
    const auto pause = [](const fixture::Str& actor) { return fixture::ActorCommand(15, actor); };
    const auto play = [](const fixture::Str& actor) { return fixture::ActorCommand(14, actor); };
    const auto actor = [](const fixture::Str& name, const fixture::Program& birth) {
        fixture::Actor text = fixture::Text(name, u".");
        text.programs[fixture::Birth] = birth;
        return text;
    };
    const std::u16string title = u"Title", guest = u"Guest", ball = u"Ball", clock = u"Clock";
    std::vector<fixture::Actor> actors{
        actor(title, {fixture::Wait(title, 1), fixture::Trigger(1)}),
        actor(guest, {fixture::Wait(guest, 1), fixture::Trigger(2)}), actor(u"Host", {pause(guest)}),
        actor(ball, {pause(ball), fixture::Wait(ball, 0.5), play(ball), fixture::Trigger(3)}),
        actor(clock, {fixture::Wait(clock, 3), fixture::EndPresentation()})};
    const std::map<int64_t, double> expected{{1, 2}, {2, 1}, {3, 0.5}, {4, 1}};
    for (const bool isReversed : {false, true}) {
        SCOPED_TRACE(isReversed);
        if (isReversed) std::ranges::reverse(actors);
        fixture::Presentation show;
        show.scenes = {
            {.name = u"A",
             .actors = actors,
             .programs = {{fixture::Birth, {fixture::Trigger(10), fixture::Trigger(11)}},
                          {fixture::TriggerEvent(10),
                           {fixture::Wait(clock, 0.5), pause(title), fixture::Wait(clock, 1), play(title)}},
                          {fixture::TriggerEvent(11), {fixture::Wait(title, 1), fixture::Trigger(4)}}},
             .endRule = 1}};
        std::map<int64_t, double> times;
        noted = [&](int64_t trigger) { times[trigger] = PlaySession::Current()->SceneTime() * 0.001; };
        Play(show);
        noted = nullptr;
        for (const auto& [trigger, time] : expected) EXPECT_NEAR(times[trigger], time, 0.08) << trigger;
    }
}

TEST_F(Playing, ScenesDoNotWaitForActorsThatStayOn) {
    const fixture::Actor clock = fixture::Text(u"Clock", u"x"); // each scene lasts at least a second
    for (const bool sceneWaits : {false, true}) {
        fixture::SceneRecord first{
            .name = u"A", .actors = {fixture::Text(u"Guest", u"x"), clock}, .endRule = 0};
        fixture::SceneRecord second{.name = u"B", .actors = {clock}, .endRule = 0};
        first.actors[0].persistence = 1;
        (sceneWaits ? first.programs : first.actors[0].programs)[fixture::Birth] = {
            fixture::Wait(u"Guest", 1.5), fixture::Trigger(1)};
        second.programs[fixture::Birth] = {fixture::Trigger(2)};
        std::map<int64_t, double> times;
        noted = [&](int64_t trigger) { times[trigger] = PlaySession::Current()->PlayTime() / 100; };
        Play({.scenes = {first, second}});
        EXPECT_NEAR(times[2], sceneWaits ? 1.5 : 1, 0.1);
        if (!sceneWaits) {
            EXPECT_NEAR(times[1], 1.5, 0.1) << "the wait continues in the next scene";
        }
    }
    noted = nullptr;
}

TEST_F(Playing, VariablesCanMovePaths) {
    const auto path = [] { return FindPlayingActor(u"Title")->FirstPath(); };
    fixture::Actor title = fixture::Text(u"Title", u"Hello");
    for (size_t i = 0; i < title.path.points.size(); i++)
        title.path.points[i].x = 100.0 * static_cast<double>(i);
    double width = 0;
    checks[1] = [&] {
        EXPECT_EQ(path()->GetPosition(0).x, 10);
        EXPECT_EQ(path()->GetPosition(3).x, 310);
        EXPECT_EQ(path()->GetPosition(3).y, 0);
        width = path()->GetSize(2).x;
    };
    checks[2] = [&] {
        EXPECT_EQ(path()->GetPosition(1).x, 10) << "the second point is where the actor starts";
        EXPECT_EQ(path()->GetPosition(3).x, 210);
        EXPECT_EQ(path()->GetSize(2).x, width + 10);
        EXPECT_NEAR(path()->GetRotation(2).z, 0.1745, 0.001);
    };
    using fixture::ChangePath;
    Play({title},
         {ChangePath(10, u"Title", u"Ten", u"", u"Missing", true), fixture::Trigger(1),
          ChangePath(10, u"Title", u"Ten", u"", u"", false), ChangePath(11, u"Title", u"Ten", u"", u"", true),
          ChangePath(12, u"Title", u"", u"", u"Ten", false), fixture::Trigger(2)});
}

TEST_F(Playing, ChangingAPathAlsoMovesActorsAtItsEnd) {
    fixture::Actor title = fixture::Text(u"Title", u"Hello");
    for (fixture::Point& point : title.path.points) point.x = 100, point.seconds = 0.05;
    double width = 0;
    const auto object = [] { return FindPlayingActor(u"Title")->FirstObject(); };
    checks[1] = [&] {
        EXPECT_TRUE(FindPlayingActor(u"Title")->pathEnded);
        width = object()->GetWidth();
    };
    checks[2] = [&] {
        EXPECT_NEAR(object()->GetX() + object()->GetWidth() / 2, 110, 1);
        EXPECT_GT(object()->GetWidth(), width * 2) << "a longer text needs more room";
    };
    Play({title, fixture::Text(u"Clock", u"")},
         {fixture::Wait(u"Clock", 0.2), fixture::Trigger(1),
          fixture::ChangePath(10, u"Title", u"Ten", u"", u"", true),
          fixture::ChangeText(u"Title", u"Hello, hello, hello"), fixture::Trigger(2)});
}

TEST_F(Playing, ACrossFadeIsSetUpInTheLook) {
    checks[1] = [] {
        const FX* look = FindPlayingActor(u"Title")->FirstObject()->FindFX(STATE_NORMAL);
        ASSERT_TRUE(look);
        EXPECT_TRUE(look->GetFadeEnabled());
        EXPECT_EQ(look->GetFadeFlags(), FADE_REVERSED | FADE_NO_BACKDROP);
        EXPECT_EQ(look->GetFadeValueB(), 2500);
        EXPECT_EQ(look->GetFadeMode(), 3);
        EXPECT_EQ(look->GetFadePosition(), 1) << "the actor is invisible at first";
        ASSERT_TRUE(look->GetAlphaMapBitmap());
        const BitmapLock lock(*look->GetAlphaMapBitmap());
        EXPECT_EQ(*look->GetAlphaMapBitmap()->GetPixelAddress(200, 0), 200);
    };
    Play({fixture::Text(u"Title", u"Hello")},
         {fixture::Effect{.actor = u"Title", .flags = 3, .loops = 3, .time = 2.5}, fixture::Trigger(1)});
}

TEST_F(Playing, AFadeTurnsRoundWhereItIs) {
    const fixture::Command in = fixture::Effect{.actor = u"Title", .flags = FADE_REVERSED},
                           out = fixture::Effect{.actor = u"Title"}, show = fixture::Show(u"Title");
    const struct {
        const char* name;
        fixture::Program commands;
        /// How much the actor has faded 0.2 seconds later. 0 means visible, 1 invisible.
        double faded;
    } steps[] = {
        {"fade out", {out}, 0.2},
        {"fade out again", {out}, 0.2},
        {"show during a fade-out", {show}, 0},
        {"fade out and in at once", {out, in}, 0.8},
        {"fade in again, e.g. with a new picture", {in}, 0.8},
        {"show during a fade-in", {show}, 0.6},
        {"fade out during a fade-in", {out}, 0.8},
        {"fade in during a fade-out", {in}, 0.6},
    };
    fixture::Program program;
    for (const auto& step : steps) {
        const int number = static_cast<int>(checks.size()) + 1;
        checks[number] = [&step] {
            const Actor& title = *FindPlayingActor(u"Title");
            const FX& look = *title.FirstObject()->FindFX(STATE_NORMAL);
            EXPECT_FALSE(title.IsHidden()) << step.name;
            EXPECT_NEAR(look.GetFadeEnabled() ? look.GetFadePosition() : 0, step.faded, 0.05) << step.name;
        };
        program.insert(program.end(), step.commands.begin(), step.commands.end());
        program.insert(program.end(), {fixture::Wait(u"Clock", 0.2), fixture::Trigger(number)});
    }
    Play({fixture::Text(u"Title", u"Hello"), fixture::Text(u"Clock", u".")}, program);
}

TEST_F(Playing, ALoopLeavesTheOtherActionsOfItsActorAlone) {
    const fixture::Command restart = fixture::ActorCommand(3, u"Fish");
    for (const bool isLoop : {true, false}) {
        fixture::Actor fish = fixture::Text(u"Fish", u"><>"); // its path lasts a second
        fish.programs[fixture::Birth] = {fixture::Wait(u"Name", 1.5), fixture::Trigger(1)};
        fish.path.points[1].program = {fixture::Wait(u"Name", 1.5), fixture::Trigger(2)};
        if (isLoop) fish.path.points[2].program = {restart};
        std::set<int64_t> reached;
        noted = [&](int64_t trigger) { reached.insert(trigger); };
        Play({fish, fixture::Text(u"Name", u"A fish"), fixture::Text(u"Clock", u".")},
             {fixture::Wait(u"Clock", 1), isLoop ? fixture::DoNothing() : restart,
              fixture::Wait(u"Clock", 0.9)});
        EXPECT_EQ(reached.contains(1), isLoop) << "the actions at the actor's birth";
        EXPECT_FALSE(reached.contains(2)) << "the actions at a point of the path";
    }
    noted = nullptr;
}

TEST_F(Playing, AlphaMapsAreReloadedWhenTheirFilesChange) {
    const TemporaryFolder folder;
    WString name = folder.Path() + u"\\map.png";
    EXPECT_EQ(LoadAlphaMap(name)->GetHeight(), 1) << "the default map replaces a missing file";
    Bitmap drawing;
    drawing.Create({.width = 5, .height = 4, .depth = 8});
    const auto save = [&](uint32_t grey) {
        for (int x = 0; x < 5; ++x) {
            const BitmapLock lock(drawing);
            drawing.SetPixel(x, 0, grey);
        }
        EXPECT_TRUE(drawing.Save(name));
    };
    save(50);
    const auto map = LoadAlphaMap(name);
    EXPECT_EQ(map->GetHeight(), 4);
    save(90);
    VeltroGUI::reloadImages();
    const BitmapLock lock(*map);
    EXPECT_EQ(*map->GetPixelAddress(2, 0), 90);
}

TEST_F(Playing, DrawingsByScriptsStayUntilTheSceneEnds) {
    const auto isRed = [] {
        vscreen.Draw();
        Bitmap& frame = *vscreen.GetScreenBitmap();
        const BitmapLock lock(frame);
        return frame.GetPixel(vscreen.viewX + 150, vscreen.viewY + 120) == 0xFF0000;
    };
    std::weak_ptr<Bitmap> drawing;
    checks[1] = [&] {
        EXPECT_TRUE(isRed());
        VeltroGUI::RemakeEverything(); // the program also does this after the colour depth changed
        EXPECT_TRUE(isRed());
        drawing = PlaySession::Current()->CurrentScene()->Drawing()->GetSharedBitmap();
    };
    checks[2] = [&] { EXPECT_FALSE(isRed()); };
    checks[3] = [&] { EXPECT_TRUE(drawing.expired()) << "the drawing is freed when the scene ends"; };
    const auto scene = [](const char16_t* name, fixture::Program program) {
        return fixture::SceneRecord{.name = name, .programs = {{fixture::Birth, program}}, .endRule = 1};
    };
    fixture::Presentation show;
    show.scripts = {{u"Draw", u"ABFunction \"Global\".\"Draw\"\ndraw.line(100, 120, 200, 120, 255, 0, 0)"}};
    show.scenes = {scene(u"A", {fixture::RunScript(u"Draw"), fixture::Trigger(1), fixture::Scene(0)}),
                   scene(u"B", {fixture::Trigger(2), fixture::Scene(0)}), scene(u"C", {fixture::Scene(0)}),
                   scene(u"D", {fixture::Trigger(3), fixture::EndPresentation()})};
    Play(show);
}

TEST_F(Playing, AVariableCanContainTheNameOfTheDataFile) {
    const WString file = MakeTempFileName();
    // The variable "Ten" contains the file's name. It takes precedence over the name in the command.
    Play({}, {fixture::Variable(0, u"Ten", file.Text()),
              fixture::Variable(5, u"Text", u"", u"Ten", u"not-this-one.txt")});
    EXPECT_TRUE(FileExists(file));
    EXPECT_FALSE(FileExists("not-this-one.txt"));
    DeleteFileForced(file);
}

TEST_F(Playing, ACopyOfADiscContinuesWithSavedValues) {
    const TemporaryFolder copy;
    Load({.scenes = {{.name = u"A",
                      .programs = {{fixture::Birth,
                                    {fixture::Variable(5, u"Score", u"", u"(From TextBox)", u"scores.txt"),
                                     fixture::EndPresentation()}}}}},
          .variables = {{u"Score", u"8"}}});
    vision.files.SetPresentationId(PresentationFiles::MakePresentationId());
    vision.files.SetPresentationFolder(copy.Path() + "\\");
    CreateFolderPath(vision.files.DataFolder());
    std::ofstream(NativePath(vision.files.DataFolder() + "scores.txt")) << "\"7\"\r\n";
    EXPECT_TRUE(vision.Play(rules));
    std::ifstream scores(NativePath(copy.Path() + "\\scores.txt"));
    EXPECT_THAT(std::string(std::istreambuf_iterator<char>(scores), {}),
                testing::StartsWith("\"7\"\r\n\"8\""));
    DeleteFolderTree(vision.files.DataFolder());
}

TEST_F(Playing, FileNamesMayBeInQuotes) {
    const TemporaryFolder folder;
    const std::string native = NativePath(folder.Path()) + "/";
    const FakePrograms programs(native + "bin");
    programs.Add("tool", "echo \"$1\" > " + native + "part && mv " + native + "part " + native + "done");
    const WString tool = u"\"" + folder.Path() + u"\\bin\\tool\"";
    const WString data = u"\"" + folder.Path() + u"\\a b.txt\"";
    Play({}, {fixture::Execute(tool.Utf16Text(), u"\"a b\""),
              fixture::Variable(5, u"Ten", u"", u"", data.Utf16Text())});
    EXPECT_TRUE(FileExists(folder.Path() + u"\\a b.txt"));
    EXPECT_TRUE(fixture::Await([&] { return FileExists(folder.Path() + u"\\done"); }));
}

TEST_F(Playing, TheWindowStaysOpenIfExecuteFails) {
    for (const auto& [file, isMinimised] : {std::pair{u"missing\\photos.pdf", false}, {u"", true}}) {
        screen->Window()->BringWindowToFront();
        Play({}, {fixture::Execute(file)});
        EXPECT_EQ(screen->Window()->IsMinimised(), isMinimised);
    }
}

TEST_F(Playing, NumbersAreShownWithoutZerosAtTheirEnd) {
    checks[1] = [] {
        EXPECT_EQ(static_cast<TextActor*>(FindPlayingActor(u"Title"))->GetTextObject()->GetText(),
                  u"You have 13.5 points");
    };
    using fixture::Variable;
    Play({fixture::Text(u"Title", u"")},
         {Variable(0, u"Text", u"You have "), Variable(0, u"Ten", u"12.5"), Variable(1, u"Ten", u"1"),
          Variable(1, u"Text", u"", u"Ten"), Variable(1, u"Text", u" points"),
          fixture::ChangeText(u"Title", u"", u"Text"), fixture::Trigger(1)});
    EXPECT_EQ(Value(u"Ten"), u"13.500") << "the stored value keeps its zeros";
}

TEST_F(Playing, AProgramLoadsAFileToItsEnd) {
    const WString file = MakeTempFileName();
    std::ofstream(NativePath(file)) << "12.000\n1.250\n";
    using fixture::Variable, fixture::Condition;
    const Condition untilEmpty{Condition::Until, Condition::Expression, u"Text", 0, u""};
    Play({},
         {Variable(6, u"Text", u"", u"(From TextBox)", file.Utf16Text()), Variable(1, u"Ten", u"", u"Text"),
          Variable(6, u"Text", u"", u"(From TextBox)", file.Utf16Text()).When(untilEmpty)});
    EXPECT_EQ(Value(u"Text"), u"");
    EXPECT_EQ(Value(u"Ten"), u"22.000");
    DeleteFileForced(file);
}

/// The next learner must not get the results of the last one.
TEST_F(Playing, ARestartForgetsLoadedValuesAndReadsFilesFromTheStart) {
    const WString file = MakeTempFileName();
    std::ofstream(NativePath(file)) << "\"yes\"\r\n\"second line\"\r\n";
    std::vector<WString> values;
    noted = [&](int64_t) {
        values.push_back(Value(u"Done"));
        if (values.size() == 4) PlaySession::Current()->Stop();
    };
    Play({.scenes = {{.name = u"Menu",
                      .programs = {{fixture::Birth,
                                    {fixture::Trigger(1),
                                     fixture::Variable(6, u"Done", u"", u"(From TextBox)", file.Utf16Text()),
                                     fixture::Trigger(1), fixture::EndPresentation(1)}}}}},
          .variables = {{u"Done", u"no"}}});
    EXPECT_THAT(values, testing::ElementsAre(u"no", u"yes", u"no", u"yes"));
    DeleteFileForced(file);
}

TEST_F(Playing, ActionsCalculateWithTheSeparatorsOfTheAuthorsCountry) {
    using fixture::Variable;
    for (const auto& [value, subKind, operand, result] : {std::tuple{u"3,40", 1, u"2,80", u"6.20"},
                                                          {u"1,250.00", 2, u"250", u"1000.00"},
                                                          {u"1", 1, u",", u"1,"},
                                                          {u"1,", 1, u"3", u"1,3"},
                                                          {u"3,40 ", 1, u"1", u"3,40 1"}}) {
        Play({}, {Variable(0, u"Ten", value), Variable(subKind, u"Ten", operand)});
        EXPECT_EQ(Value(u"Ten"), result) << WString(value);
    }
    double before = 0;
    checks[1] = [&] {
        EXPECT_EQ(FindPlayingActor(u"Title")->FirstPath()->GetPosition(0).x, 0.5);
        before = PlaySession::Current()->SceneTime();
    };
    checks[2] = [&] { EXPECT_NEAR(PlaySession::Current()->SceneTime() - before, 500, 60); };
    Play({fixture::Text(u"Title", u"")},
         {Variable(0, u"Ten", u"0,5"), fixture::ChangePath(10, u"Title", u"Ten", u"", u"", false),
          fixture::Trigger(1), fixture::Wait(u"Title", 0, u"Ten"), fixture::Trigger(2)});
}

TEST_F(Playing, TheLengthOfAVariableIsLimited) {
    checks[1] = [] {
        EXPECT_THAT(PlayState::Current().pendingScriptError.ToUtf8(),
                    testing::HasSubstr("\"Text\" has reached its maximum length"));
    };
    fixture::Program program{fixture::Variable(0, u"Text", u"0123456789abcdef")};
    for (int i = 0; i < 30; ++i) program.push_back(fixture::Variable(1, u"Text", u"", u"Text"));
    program.push_back(fixture::Trigger(1));
    Play({}, program);
    EXPECT_EQ(Value(u"Text").Length() * sizeof(char16_t), 16u << 20);
}

TEST_F(Playing, EditedTextGoesIntoAVariable) {
    checks[1] = [] {
        auto* title = static_cast<TextActor*>(FindPlayingActor(u"Title"));
        EXPECT_EQ(PlayState::Current().textEdit.actor, title);
        EXPECT_TRUE(title->GetTextObject()->IsEditing());
    };
    Play({fixture::Text(u"Title", u"Hello")},
         {fixture::EditText(u"Title", u"Text", false, 5, 2), fixture::Trigger(1)});
}

TEST_F(Playing, CommandsReportErrors) {
    checks[1] = [] {
        EXPECT_EQ(PlayState::Current().pendingScriptError, u"No return chapter found");
        EXPECT_TRUE(PlayState::Current().events & play::ScriptError);
    };
    Play({}, {fixture::Scene(5), fixture::Trigger(1)});
}

TEST_F(Playing, TheScreenIsPrintedAsAPicture) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::temp_directory_path() / ("print-" + std::to_string(getpid()));
    {
        const FakePrograms printing(folder);
        printing.Add("lpstat", "echo Office");
        printing.Add("lp", "for last; do :; done; cp \"$last\" " + (folder / "printed.png").string());
        Play({}, {fixture::PrintScreen(false)});
    }

    Bitmap page;
    const WString printed = WString::FromUtf8((folder / "printed.png").string());
    EXPECT_TRUE(page.Load(printed, true));
    EXPECT_EQ(page.GetWidth(), 640);
    fs::remove_all(folder);
}

TEST_F(Playing, ChangesAtTheStartOfASceneArePermanent) {
    const auto picture = [](int width) {
        Bitmap bitmap;
        bitmap.Create({.width = width, .height = 10, .depth = 24});
        WString name = MakeTempFileName() + ".png";
        EXPECT_TRUE(bitmap.Save(name));
        return name;
    };
    const WString first = picture(10);
    const WString second = picture(20);
    checks[1] = [] {
        const GObject* object = FindPlayingActor(u"Lake")->FirstObject();
        EXPECT_EQ(static_cast<const ImageObject*>(object)->GetPicture()->GetWidth(), 20);
    };
    fixture::Presentation show;
    show.scenes = {{.name = u"A", .actors = {fixture::Image(u"Lake", first.Utf16Text())}, .endRule = 1}};
    show.scenes[0].programs[fixture::Birth] = {fixture::ChangeImage(u"Lake", second.Utf16Text()),
                                               fixture::Trigger(7)};
    show.scenes[0].programs[fixture::TriggerEvent(7)] = {fixture::Trigger(1), fixture::EndPresentation()};
    Play(show);
    DeleteTempFiles();
}

/// Saves an animation with ten frames as a picture bank (a file with several pictures). `red` is the red
/// level of its first colour.
WString SaveAnimation(int red) {
    Bitmap bitmap;
    bitmap.Create({.width = 202, .height = 42, .depth = 24});
    for (int x = 0; x < 200; x += 20) {
        bitmap.FillRect(Rect(x, 0, 19, 39), Colour(255, 0, 0));
        bitmap.FillRect(Rect(x + 1, 1, 18, 38), Colour(red + x / 2, 100, 200 - x));
    }
    WString name = MakeTempFileName() + ".bnk.png";
    EXPECT_TRUE(bitmap.Save(name));
    return name;
}

/// Moves the actor to this position and gives it a short path to the right.
fixture::Actor At(fixture::Actor actor, double x, double y) {
    for (fixture::Point& point : actor.path.points) point = {.x = x, .y = y, .seconds = 0.1};
    actor.path.points[2].x += 30;
    return actor;
}

/// Returns a command of this kind with a value in each field that needs one.
Command CommandFor(const WString& actor, const CommandKind& kind, const WString& file) {
    Command made(kind);
    for (const CommandFieldInfo& field : kind.fields) {
        if (field.names == Names::Actor) made.Set(field.field, actor);
        if (field.names == Names::Variable)
            made.Set(field.field, field.field == CommandField::VariableName ? u"Short" : u"Number");
        if (field.names == Names::File) made.Set(field.field, file);
    }
    made.Set(CommandField::Loops, 1);
    made.Set(CommandField::Time, 0.1);
    return made;
}

/// A command may change an actor at its birth or later. At the next visit, the scene must play as at the
/// first one. The test covers all commands in the table of kinds, so also new ones.
TEST_F(Playing, AScenePlaysTheSameAtEachVisit) {
    InitialiseControls(); // buttons need the pictures of the controls
    const WString picture = SaveAnimation(0), other = SaveAnimation(90);
    fixture::Presentation show;
    show.variables = {{u"Number", u"37"}, {u"Short", u"0.1"}};
    show.scenes = {{.name = u"A",
                    .actors = {At(fixture::Image(u"Picture", picture.Utf16Text()), 100, 100),
                               At(fixture::Text(u"Title", u"|F'Tahoma'20:Hello"), 300, 100),
                               At(fixture::Button(u"Button", u"Go"), 500, 100),
                               At(fixture::Control(fixture::Actor::CheckType, u"Check"), 100, 300),
                               At(fixture::Text(u"Clock", u"."), 500, 400)},
                    .programs = {{fixture::Birth, {fixture::Trigger(1), fixture::Trigger(2)}},
                                 {fixture::TriggerEvent(2),
                                  {fixture::Wait(u"Clock", 0.15), fixture::Wait(u"Clock", 0.3),
                                   fixture::Trigger(3), fixture::Scene(0)}}},
                    .endRule = 1},
                   {.name = u"B", .programs = {{fixture::Birth, {fixture::Scene(1)}}}, .endRule = 1}};
    const auto seen = [this] {
        for (GObject* object : std::vector(GObject::All()))
            if (object->GetType() == ObjectType::Cursor) object->Hide(); // hide the blinking cursor
        screen->ClearToBackground();
        screen->InvalidateTree();
        vscreen.Draw();
        Bitmap& frame = *vscreen.GetScreenBitmap();
        const BitmapLock lock(frame);
        const auto* from = reinterpret_cast<const char*>(frame.GetPixelAddress(0, 0));
        const auto* to = reinterpret_cast<const char*>(frame.GetPixelAddress(0, frame.GetHeight() - 1));
        return std::hash<std::string_view>()({from, to});
    };
    const auto saved = [this] {
        const WString file = MakeTempFileName();
        vision.Save(file);
        std::ifstream in(NativePath(file), std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {});
    };
    std::set<size_t> different;
    for (const CommandKind& kind : CommandKinds()) {
        if (kind.code.commandClass != command::ActorClass) continue;
        for (const bool atBirth : {true, false}) {
            std::vector<std::vector<size_t>> visits;
            noted = [&](int64_t trigger) {
                if (trigger == 1) visits.emplace_back();
                visits.back().push_back(seen());
                if (trigger == 3 && visits.size() == 3) PlayState::Current().events |= play::Stop;
            };
            Load(show);
            Program& program = vision.Scenes()[0]->programs.GetProgram(atBirth ? uint32_t{event::Birth}
                                                                               : fixture::TriggerEvent(2));
            for (const fixture::Actor& actor : show.scenes[0].actors) {
                if (actor.name != u"Clock" && Command(kind).CanActOn(actor.type))
                    program.InsertCommand(1, CommandFor(actor.name, kind, other));
            }
            vision.Scenes()[0]->SetPurgeState(false); // adapts the paths to the size of the texts
            const std::string authored = saved();
            EXPECT_TRUE(vision.Play());
            EXPECT_EQ(saved(), authored) << kind.menuName.text << " changes the author's work";
            ASSERT_EQ(visits.size(), 3u) << kind.menuName.text;
            for (const int visit : {1, 2})
                EXPECT_EQ(visits[visit], visits[0]) << kind.menuName.text << (atBirth ? " at birth" : "");
            different.insert(visits[0].back());
        }
    }
    noted = nullptr;
    ShutDownControls();
    EXPECT_GT(different.size(), 9u) << "the commands did something";
    DeleteTempFiles();
}

TEST_F(Playing, PreparedChangesApplyBeforeTheStartActionsOfAScene) {
    const auto script = [](const std::u16string& name, const char16_t* text) {
        return std::pair(name, u"ABFunction " + name + u"\n" + text);
    };
    const auto text = [](const char16_t* actor) {
        return static_cast<TextActor*>(FindPlayingActor(actor))->GetTextObject()->GetText();
    };
    std::vector<WString> seen;
    noted = [&](int64_t) {
        seen.push_back(text(u"Title") + (FindPlayingActor(u"Sign")->IsHidden() ? u" without sign" : u""));
    };
    fixture::Presentation show;
    show.variables = {{u"Round", u"0"}};
    show.scripts = {
        script(u"\"A\".\"Birth\"", u"next()"),
        script(u"Prepare",
               u"\"B\".\"Title\".change(\"You won\")\n\"B\".\"Title\".dance()\n\"B\".\"Sign\".hide()"),
        script(u"\"B\".\"Birth\"", u"\"B\".\"Title\".change(\"Script\")"),
        script(u"\"B\".\"Title\".\"Birth\"", u"\"B\".\"Sign\".show()")};
    const auto roundIs = [](const char16_t* value) {
        return fixture::Condition{fixture::Condition::If, fixture::Condition::Expression, u"Round", 0, value};
    };
    fixture::Actor title = fixture::Text(u"Title", u"Hello");
    title.programs[fixture::Birth] = {fixture::Trigger(2), fixture::ChangeText(u"Title", u"Actor")};
    show.scenes = {
        {.name = u"A",
         .programs = {{fixture::Birth, {fixture::RunScript(u"Prepare").When(roundIs(u"0"))}}},
         .endRule = 1},
        {.name = u"B",
         .actors = {title, fixture::Text(u"Sign", u"!")},
         .programs = {{fixture::Birth, {fixture::Trigger(1), fixture::ChangeText(u"Title", u"Program")}},
                      {fixture::TriggerEvent(2),
                       {fixture::Trigger(3), fixture::Variable(1, u"Round", u"1"),
                        fixture::Scene(3).When(roundIs(u"1.000")), fixture::Scene(1).When(roundIs(u"2.000")),
                        fixture::EndPresentation().When(roundIs(u"3.000"))}}},
         .endRule = 1}};
    const int errors = ScriptHost::Get().ErrorCount();
    Play(show);
    noted = nullptr;
    EXPECT_EQ(ScriptHost::Get().ErrorCount(), errors + 2) << "each start of the scene reports the error once";
    EXPECT_THAT(seen, testing::ElementsAre(
                          // texts at the first visit of the scene, which the previous scene has changed
                          u"Script without sign", u"Program without sign", u"Actor",
                          // texts after the scene has restarted
                          u"You won without sign", u"Program without sign", u"Actor",
                          // texts at the second visit, without changes by the previous scene
                          u"Script", u"Program", u"Actor"));
}

TEST_F(Playing, ResultsOfScriptsAreStoredInVariables) {
    fixture::Presentation show;
    show.variables = {{u"Which", u"Sum"}};
    show.scripts = {{u"Sum", u"ABFunction \"Global\".\"Sum\"\nvar total = 40;\ntotal + 2"}};
    show.scenes = {
        {.name = u"A",
         .programs = {{fixture::Birth, {fixture::RunScript(u"", u"Which"), fixture::EndPresentation()}}}}};
    Play(show);
    EXPECT_EQ(Value(u"Which"), u"42");
    vision.variables.ResetVariables();
    EXPECT_EQ(Value(u"Which"), u"Sum") << "a restart restores the initial value";

    show.variables = {{u"Points", u"5.000"}, {u"Praise", u""}};
    show.scripts = {{u"Judge", u"ABFunction \"Global\".\"Judge\"\nargument + 1 > 5 ? \"Good\" : \"Bad\""}};
    show.scenes[0].programs[fixture::Birth] = {fixture::RunScript(u"Judge", u"", u"Points", u"Praise"),
                                               fixture::EndPresentation()};
    Play(show);
    EXPECT_EQ(Value(u"Praise"), u"Good");
    EXPECT_EQ(Value(u"Points"), u"5.000");

    for (const auto& [result, shown] : {std::pair(u"'1.500'", u"1.500"), std::pair(u"3 / 2", u"1.5"),
                                        std::pair(u"Number(String('3,40').replace(\",\", \".\"))", u"3.4")}) {
        show.scripts = {{u"Judge", u"ABFunction \"Global\".\"Judge\"\n" + std::u16string(result)}};
        Play(show);
        EXPECT_EQ(vision.variables.FindVariableByName(u"Praise")->ShownValue(), shown);
    }

    show.scripts = {{u"Judge", u"ABFunction \"Global\".\"Judge\"\nno.thing\n1"},
                    {u"Tell", u"ABFunction \"Global\".\"Tell\"\n\"<\" + argument + \">\""}};
    show.scenes[0].programs[fixture::Birth] = {fixture::RunScript(u"Judge", u"", u"Points", u"Praise"),
                                               fixture::RunScript(u"Tell", u"", u"", u"Points"),
                                               fixture::EndPresentation()};
    show.variables = {{u"Points", u"5.000"}, {u"Praise", u"None"}};
    Play(show);
    EXPECT_EQ(Value(u"Praise"), u"None") << "a script that fails has no result";
    EXPECT_EQ(Value(u"Points"), u"<>") << "the script must not get the argument of the previous one";
}

TEST_F(Playing, AllListedScriptFunctionsExist) {
    const std::map<std::string_view, std::vector<const char*>> receivers = {
        {"Presentations", {"pres."}},
        {"Scenes", {"\"Scene\".", ""}},
        {"Actors",
         {"\"Picture\".", "\"Title\".", "\"Go\".", "\"Film\".", "\"Model\".", "\"Scene\".\"Hum\"."}},
        {"Image Actor", {"\"Picture\"."}},
        {"Text Actor", {"\"Title\"."}},
        {"Button Actor", {"\"Go\"."}},
        {"Media Actor", {"\"Film\"."}},
        {"3D Actor", {"\"Model\"."}}};
    const ScriptHost& host = ScriptHost::Get();
    const auto fails = [&](const WString& statement) {
        const int errors = host.ErrorCount();
        vision.scripts.Set(u"x", ScriptText::Store(u"x", statement));
        vision.RunScript(u"x");
        PlayState::Current().events = 0;
        return host.ErrorCount() != errors;
    };
    checks[1] = [&] {
        for (const ScriptReceiverCalls& kind : ScriptCalls()) {
            for (const char* receiver : receivers.at(kind.title)) {
                for (const ScriptCall& call : kind.calls) {
                    // Replace the names of the arguments, e.g. (x,y,z), by values.
                    const std::string arguments =
                        std::regex_replace(call.arguments, std::regex("\\w+"), "'1'");
                    const WString statement = WString(receiver) + call.name + arguments.c_str();
                    EXPECT_FALSE(fails(statement)) << statement;
                }
                EXPECT_TRUE(fails(WString(receiver) + "dance()"));
            }
        }
    };
    Play({fixture::Image(u"Picture", u"@Template"), fixture::Text(u"Title", u"Hello"),
          fixture::Button(u"Go", u"Go"), fixture::Media(u"Film", u"no.avi"),
          fixture::Threed(u"Model", u"no.lwo"), fixture::Sound(u"Hum", u"no.wav")},
         {fixture::Trigger(1)});
}

TEST_F(Playing, ScriptsCanOpenScenesByName) {
    const auto scene = [](const char16_t* name) {
        return fixture::SceneRecord{
            .name = name,
            .programs = {{fixture::Birth, {fixture::Variable(1, u"Way", name), fixture::RunScript(name)}}},
            .endRule = 1};
    };
    fixture::Presentation show;
    show.variables = {{u"Way", u"> "}};
    show.scenes = {scene(u"A"), scene(u"B"), scene(u"C"), scene(u"D")};
    const auto script = [](const char16_t* text) {
        return std::u16string(u"ABFunction \"Global\".\"x\"\n") + text;
    };
    show.scripts = {
        {u"A", script(u"jumpTo(\"C\")")},
        {u"C", script(u"\"A\".goSub(\"B\")")},
        {u"B", script(u"n = typeof n == 'undefined' ? 1 : 2; if (n == 1) return(); else \"D\".jumpTo()")},
        {u"D", script(u"pres.stop()")}};
    Play(show);
    EXPECT_EQ(Value(u"Way"), u"> ACBCBD");
}

TEST(SystemVariables, ShowTheTimeInAReadableForm) {
    struct Case {
        int hour;
        const char16_t* time;
        const char16_t* shortTime;
    };
    for (const Case& c : {Case{0, u"12:05:09 am\n", u"0:05:09"},
                          {9, u"9:05:09 am\n", u"9:05:09"},
                          {12, u"12:05:09 pm\n", u"12:05:09"},
                          {23, u"11:05:09 pm\n", u"23:05:09"}}) {
        std::tm time{};
        time.tm_hour = c.hour, time.tm_min = 5, time.tm_sec = 9;
        EXPECT_EQ(TimeText(time), c.time);
        EXPECT_EQ(ShortTimeText(time), c.shortTime);
    }
    for (int i = 0; i < BuiltInVariableCount(); i++)
        EXPECT_FALSE(ReadSystemVariable(i).IsEmpty()) << BuiltInVariableName(i);
}

} // namespace
