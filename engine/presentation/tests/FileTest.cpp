#include "engine/actors/TextActor.h"
#include "engine/gui/base/screen/ScreenEffects.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Folders.h"
#include "engine/presentation/publishing/MentionedFiles.h"
#include "engine/presentation/tests/PresentationTest.h"

using namespace ambrel;
using testing::HasSubstr;

namespace {

class FileTest : public PresentationTest {};

Bytes Hex(std::string_view text) {
    Bytes bytes;
    for (size_t at = 0; at + 1 < text.size(); ++at) {
        if (!isxdigit(text[at])) continue;
        bytes.push_back(static_cast<uint8_t>(std::stoi(std::string(text.substr(at++, 2)), nullptr, 16)));
    }
    return bytes;
}

Bytes EmptyPresentation() {
    Bytes bytes =
        Hex("32534956 A700000000000000 00000000 00000000 00000000 00000000 03000000"
            "416D6272656C2070726573656E746174696F6E206B65792E"
            "52455355 3400000000000000 000000000000000000000000 00000000 00000000 00000000 20030000 58020000"
            "0100000000 0000 00000000 00 0000000000000000"
            "0000000000000000 0000000000000000 0000 00"
            "4D4D4750 1000000000000000 000000000000000000000000 00000000"
            "00000000 00000000 00000000");
    std::memcpy(&bytes[24], &fixture::NewestVersion, sizeof(float));
    return bytes;
}

/// Returns a presentation that uses every part of the file format.
fixture::Presentation Rich(float version = fixture::NewestVersion) {
    using namespace fixture;
    Presentation show{.version = version, .fileName = u"show.vzn", .author = u"Ann", .comment = u"Note"};
    show.company = u"Brock";
    show.width = 640;
    show.height = 480;
    show.ignoreSpaceBar = true;
    show.programs[Key('a')] = {Scene(0)};
    show.scripts[u"\"Presentation\".\"Birth\""] = u"ABFunction\ntime = 1";
    SceneRecord intro{.name = u"Intro", .endRule = 3, .comment = u"First", .colour = 0x102030};
    intro.actors = {Button(u"Go", u"Go on"), Sound(u"Hum", u"c:\\hum.wav"), Image(u"Lake", u"c:\\lake.png")};
    intro.actors[0].programs[Mouse(3)] = {Scene(2, u"End"), Trigger(5)};
    intro.actors[2].path.points[1].look = {.flags = 4, .alpha = 100};
    intro.programs[Birth] = {Hide(u"Lake"), Wait(u"Lake", 2)};
    show.scenes = {intro, {.name = u"End"}};
    show.variables = {{u"Score", u"12"}};
    return show;
}

std::string ReasonFor(Vision& presentation, const WString& name) {
    try {
        presentation.Load(name);
        return "loaded";
    } catch (const std::exception& error) {
        return error.what();
    }
}

} // namespace

TEST_F(FileTest, TheSmallestFilesLoadAndComeBackByteForByte) {
    const Bytes bytes = EmptyPresentation();
    ASSERT_EQ(bytes.size(), 179u);
    Vision presentation;
    presentation.Load(Write("a.vzn", bytes));
    EXPECT_EQ(presentation.properties.canvasWidth, 800);
    EXPECT_TRUE(presentation.properties.maintainAspect);
    presentation.Save(Name("b.vzn"));
    EXPECT_EQ(Read("b.vzn"), bytes);

    presentation.Load(Write("oldest.vzn", Hex("4E534956 1800000000000000 00000000 00000000 00000000 0000803F"
                                              "00000000 00000000")));
    EXPECT_EQ(presentation.GetChapterCount(), 0);
}

TEST_F(FileTest, EveryVersionLoads) {
    for (float version : {1.0f, 1.02f, 1.03f, 1.05f, 1.06f, 1.07f, 1.08f, 1.1f, 1.108f, 1.13f, 1.5f,
                          1.9f, 1.95f, 1.98f, 2.0f,  2.01f, 2.03f, 2.05f, 2.1f, 2.12f,  2.14f, 2.15f}) {
        SCOPED_TRACE(version);
        Vision presentation;
        ASSERT_EQ(ReasonFor(presentation, Write("v.vzn", Rich(version))), "loaded");
        ASSERT_EQ(presentation.GetChapterCount(), 2);
        const VisionChapter& intro = *presentation.Scenes()[0];
        EXPECT_EQ(intro.GetName(), "Intro");
        EXPECT_EQ(intro.GetActorCount(), 3);
        EXPECT_EQ(intro.FindActorByName("Lake")->FirstPath()->GetTotalTime(), 1.0);
        EXPECT_EQ(intro.comment, version >= 1.06f ? "First" : "");
        EXPECT_EQ(intro.endRule, version >= 2.01f ? EndRule::KeyPressed : EndRule::AtOnce);
        EXPECT_EQ(presentation.properties.canvasWidth, version >= 1.04f ? 640 : 800);
        EXPECT_EQ(presentation.properties.ignoreSpaceBar, version >= 1.08f);
        const Variable* score = presentation.variables.FindVariableByName("Score");
        const bool hasVariables = version < 1.12f || version >= 1.95f;
        ASSERT_EQ(score != nullptr, hasVariables);
        if (score) {
            EXPECT_EQ(score->GetValue().ToDouble(), 12.0);
        }
    }
}

TEST_F(FileTest, SavingWhatWasLoadedChangesNothing) {
    Vision presentation;
    presentation.Load(Write("a.vzn", Rich()));
    presentation.Save(Name("b.vzn"));
    Vision again;
    again.Load(Name("b.vzn"));
    again.Save(Name("c.vzn"));
    EXPECT_EQ(Read("b.vzn"), Read("c.vzn"));
    EXPECT_NE(again.scripts.Find("\"Presentation\".\"Birth\""), nullptr);
    EXPECT_EQ(again.Scenes()[0]->FindActorByName("Lake")->FirstStep()->GetPointEvent(1)->states[0].alpha,
              100);
}

TEST_F(FileTest, ADamagedFileIsReportedAndDoesNotChangeTheOpenPresentation) {
    Vision presentation;
    presentation.Load(Write("good.vzn", Rich()));
    const WString folder = CurrentFolder();
    fixture::Presentation show = Rich();
    show.scenes[0].actors = {fixture::Image(u"Lake", u"@Template")};
    const Bytes whole = show.Write();
    const size_t variables = 4 + (4 + 10) + (4 + 4);
    for (size_t length = 0; length < whole.size(); ++length) {
        // Only the number of variables may be missing at the end.
        if (length == whole.size() - variables) continue;
        const MemoryBlock cut({whole.data(), length});
        ASSERT_NE(ReasonFor(presentation, cut.Name()), "loaded") << length;
    }
    EXPECT_EQ(presentation.GetChapterCount(), 2);
    EXPECT_EQ(presentation.properties.company, "Brock");
    EXPECT_EQ(CurrentFolder(), folder);

    Bytes newer = whole;
    const float version = fixture::NewestVersion + 0.01f;
    const size_t versionAt = 12 + (4 + 16) + (4 + 6) + (4 + 8);
    std::memcpy(&newer[versionAt], &version, sizeof(version));
    EXPECT_THAT(ReasonFor(presentation, Write("newer.vzn", newer)), HasSubstr("later version"));
    EXPECT_THAT(ReasonFor(presentation, Write("text.vzn", Hex("48656C6C6F20776F726C6421"))),
                HasSubstr("not a presentation"));
    EXPECT_THAT(ReasonFor(presentation, Name("missing.vzn")), HasSubstr("failed to open"));
}

TEST_F(FileTest, TheCountOfVariablesMayBeMissing) {
    Bytes bytes = EmptyPresentation();
    bytes.resize(bytes.size() - 4);
    Vision presentation;
    EXPECT_EQ(ReasonFor(presentation, Write("a.vzn", bytes)), "loaded");
}

TEST_F(FileTest, AFailedSaveLeavesTheOldFile) {
    Vision presentation;
    presentation.Load(Write("a.vzn", Rich()));
    EXPECT_THROW(presentation.Save(Name("no such folder/a.vzn")), veltroFileException);

    const WString tooLong = std::u16string(20000, u'x');
    VisionChapter& scene = *presentation.Scenes()[0];
    const auto addAction = [&](ProgramMap& programs) {
        Program& program = programs.GetProgram(event::Birth);
        program.GetCommandPtr(program.AddCommand(command::Set))->Set(CommandField::ValueText, tooLong);
    };
    const WString inScene = "the scene " + scene.GetName();
    const std::pair<WString, std::function<void()>> places[] = {
        // each place comes before the previous ones in the file
        {"The variable Long",
         [&] {
             const int index = presentation.variables.AddVariable(u"Long", true);
             presentation.variables[index].SetInitialValue(tooLong);
         }},
        {"An action of " + inScene, [&] { addAction(scene.programs); }},
        {scene.Actors()[0]->Name() + " in " + inScene, [&] { scene.Actors()[0]->comment = tooLong; }},
        {"The comment of " + inScene, [&] { scene.comment = tooLong; }},
        {"The script Judge",
         [&] { presentation.scripts.Set("Judge", "ABFunction \"Global\".\"Judge\"\n" + tooLong); }},
        {"An action of the presentation", [&] { addAction(presentation.programs); }},
        {"The comment of the presentation", [&] { presentation.properties.comment = tooLong; }}};
    for (const auto& [place, lengthen] : places) {
        lengthen();
        EXPECT_EQ(presentation.SaveRescueCopy(Name("copy.vzn")), place);
        try {
            presentation.Save(Name("a.vzn"));
            ADD_FAILURE();
        } catch (const veltroFileException& error) {
            EXPECT_EQ(error.what(), place.ToUtf8() + ": a text is longer than 18000 characters");
        }
    }
    EXPECT_EQ(Read("a.vzn"), Rich().Write());
}

TEST_F(FileTest, ReportsShowMarkupInTheAuthorsTextsLiterally) {
    Vision presentation;
    presentation.Load(Write("a.vzn", Rich()));
    VisionChapter& scene = *presentation.Scenes()[0];
    PresentationProperties& properties = presentation.properties;
    for (WString* text : {&properties.author, &properties.company, &properties.comment, &scene.comment,
                          &scene.Actors()[0]->comment})
        *text = "A|Bcde";
    const WString report = presentation.CreateReport(1, [] { return true; });
    for (const char* line : {"Author: ", "Company: ", "\tComment: ", "\t\tComment: ", "\t\t\tComment: "})
        EXPECT_THAT(report.ToUtf8(), HasSubstr(std::string(line) + "A||Bcde\n"));
}

TEST_F(FileTest, OneSceneIsSavedWithTheVariablesItUses) {
    fixture::Presentation show = Rich();
    show.variables = {{u"Score", u"1"}, {u"Lives", u"3"}};
    show.scenes[1].programs[fixture::Birth] = {fixture::Variable(0, u"Lives", u"2")};
    Vision presentation;
    presentation.Load(Write("a.vzn", show));
    presentation.SaveScene(Name("scene.vzn"), 1);
    Vision scene;
    scene.Load(Name("scene.vzn"));
    EXPECT_EQ(scene.GetChapterCount(), 1);
    EXPECT_EQ(scene.Scenes()[0]->GetName(), "End");
    EXPECT_NE(scene.variables.FindVariableByName("Lives"), nullptr);
    EXPECT_EQ(scene.variables.FindVariableByName("Score"), nullptr);
}

TEST_F(FileTest, MergedScenesAreInsertedAfterTheChosenSceneWithUniqueNames) {
    struct Editor : PlaybackHost {
        Editor() { Install(this); }
        ~Editor() override { Install(nullptr); }
        bool MakesSceneNamesUnique() const override { return true; }
    } editor;
    Vision presentation;
    for (const char* name : {"One", "Two", "End"}) presentation.AddChapter(name);
    presentation.properties.author = "Ann";
    presentation.properties.canvasWidth = 1000;
    const PresentationProperties properties = presentation.properties;
    const WString file = Write("a.vzn", Rich());
    EXPECT_EQ(presentation.Merge(file, presentation.Scenes()[0].get()), 1);
    std::vector<std::string> names;
    for (const auto& scene : presentation.Scenes()) names.push_back(scene->GetName().ToUtf8());
    EXPECT_THAT(names, testing::ElementsAre("One", "Intro", "End01", "Two", "End"));
    EXPECT_EQ(presentation.properties, properties);
    EXPECT_EQ(presentation.Merge(file), 5);
    EXPECT_EQ(&presentation.Scenes()[5]->GetActor(0)->Host(), &presentation);
}

TEST_F(FileTest, NewScenesAndActorsDoNotBecomeTargetsOfOldActions) {
    using namespace fixture;
    SceneRecord first{.name = u"Scene 01", .actors = {Image(u"Lake", u"@Template")}};
    first.programs[Birth] = {fixture::Scene(2, u"Scene 02"), fixture::Scene(2, u"Scene 04"),
                             ChangeImage(u"Text", u"@Template"), ChangeImage(u"Lake01", u"@Template")};
    Vision presentation;
    presentation.Load(Write("a.vzn", fixture::Presentation{.scenes = {first, {.name = u"Other"}}}));
    EXPECT_EQ(presentation.UnusedSceneName("Scene 01", true), "Scene 03");
    EXPECT_EQ(presentation.UnusedSceneName("Scene 02", true), "Scene 03");
    EXPECT_EQ(presentation.UnusedSceneName("Scene 02"), "Scene 02")
        << "a scene that was cut keeps its name when it is pasted";
    const VisionChapter &scene = *presentation.Scenes()[0], &other = *presentation.Scenes()[1];
    EXPECT_EQ(scene.UnusedActorName("Text", true), "Text01");
    EXPECT_EQ(scene.UnusedActorName("Text"), "Text");
    EXPECT_EQ(scene.UnusedActorName("Lake"), "Lake02");
    EXPECT_EQ(other.UnusedActorName("Text", true), "Text") << "no action of this scene uses the name";

    Vision copy;
    for (const char* name : {"Scene 01", "Scene 02"}) copy.AddChapter(name);
    copy.RenameDuplicateScenes(&presentation);
    EXPECT_EQ(copy.Scenes()[0]->GetName(), "Scene 03");
    EXPECT_EQ(copy.Scenes()[1]->GetName(), "Scene 02");
}

TEST_F(FileTest, MergingKeepsTheSearchFolders) {
    for (const char* folder : {"shown", "new"}) std::filesystem::create_directory(native + "/" + folder);
    for (const char* file : {"shown/1.png", "new/2.png", "new/3.png"}) Write(file, Bytes{'x'});
    Vision presentation;
    presentation.Load(Write("a.vzn", Rich()));
    ProgramFolders().searchFolders.push_back(Name("shown") + "\\");
    using namespace fixture;
    presentation.Merge(Write(
        "new/b.vzn",
        Presentation{
            .scenes = {{.name = u"New", .actors = {Image(u"Picture", Name("new/2.png").Utf16Text())}}}}));
    for (const char* name : {"1.png", "3.png"}) {
        WString found = name;
        EXPECT_TRUE(SearchForFile(found, false)) << name;
    }
}

TEST_F(FileTest, MergingKeepsTheAuthorsScriptsAndAddsThoseOfTheNewScenes) {
    using namespace fixture;
    const std::u16string birth = u"\"Presentation\".\"Birth\"", start = u"\"Intro\".\"Birth\"";
    Vision presentation;
    for (const char* name : {"Intro", "Other"}) presentation.AddChapter(name);
    presentation.scripts.Set(start, u"ABFunction\nmine");

    fixture::Presentation show = Rich();
    show.scenes.push_back({.name = u"Intro"});
    show.scenes[1].programs[Birth] = {Scene(2, u"Intro")};
    show.scripts = {{birth, u"ABFunction\ntheirs"},
                    {start, u"ABFunction\n\"Intro\".next()"},
                    {u"\"Other\".\"Birth\"", u"ABFunction\ntheirs"}};
    presentation.Merge(Write("a.vzn", show));

    ASSERT_EQ(presentation.GetChapterCount(), 5);
    EXPECT_EQ(presentation.Scenes()[2]->GetName(), "Intro01");
    EXPECT_EQ(presentation.Scenes()[4]->GetName(), "Intro02");
    EXPECT_EQ(presentation.Scenes()[3]->programs.FindProgram(Birth)->GetCommandPtr(0)->Text(
                  CommandField::SceneName),
              "Intro01");
    std::map<std::string, WString> scripts;
    for (const auto& [name, text] : presentation.scripts) scripts[name.ToUtf8()] = text;
    EXPECT_THAT(scripts, testing::UnorderedElementsAre(
                             testing::Pair("\"Presentation\".\"Birth\"", "ABFunction\ntheirs"),
                             testing::Pair("\"Intro\".\"Birth\"", "ABFunction\nmine"),
                             testing::Pair("\"Intro01\".\"Birth\"", testing::Truly([](const WString& text) {
                                               return text.Find(u"\"Intro01\".next()") != WString::npos;
                                           }))));
}

TEST_F(FileTest, AMovedPresentationUsesTheFilesThatWereMovedWithIt) {
    using namespace fixture;
    const std::set<std::string> files{"button.png",  "clip.avi",  "ground.png", "info.html",  "lake.png",
                                      "letters.png", "names.txt", "next.vzn",   "script.png", "tune.wav",
                                      "pics/b.png",  "wipe.png",  "value.txt"};
    const auto addFiles = [&](const std::string& folder) {
        std::filesystem::create_directories(native + "/" + folder + "/pics");
        for (const std::string& file : files) Write(folder + "/" + file, Bytes{'x'});
    };
    addFiles("old");
    std::filesystem::create_directory(native + "/other");
    const Str outside = Write("outside.png", Bytes{'x'}).Utf16Text();
    const auto whole = [&](const char* file) { return Name("old/" + std::string(file)).Utf16Text(); };

    // Some names of files are absolute, as if the author had just chosen the files.
    SceneRecord scene{.name = u"A", .effect = u"Displace(" + whole("ground.png") + u")"};
    scene.actors = {Image(u"Lake", u"lake.png"), Image(u"B", whole("pics/b.png")), Image(u"Out", outside),
                    Media(u"Clip", whole("clip.avi")), Text(u"Title", u"|X\"letters.png\":1:0Hello")};
    scene.programs[Birth] = {Sound(0, whole("tune.wav")),
                             Effect{.actor = u"Lake", .mapFile = u"wipe.png"},
                             ChangeImage(u"Lake", whole("button.png")),
                             PlayPresentation(whole("next.vzn")),
                             Execute(whole("info.html")),
                             fixture::Variable(6, u"Name", u"", u"(From TextBox)", whole("names.txt")),
                             fixture::Variable(5, u"Score", u"", u"(From TextBox)", whole("scores.txt")),
                             RunScript(u"Draw")};
    std::string script = native + "/old/script.png";
    const fixture::Presentation show{
        .scripts = {{u"Draw", u"ABFunction\nshow(\"" + WString::FromUtf8(script).Utf16Text() + u"\")"}},
        .scenes = {scene},
        .variables = {{u"List", whole("value.txt")}}};
    Vision presentation;
    presentation.Load(Write("old/show.vzn", show));
    presentation.Save(Name("old/show.vzn"));

    const auto filesOf = [&](const Vision& presentation) {
        std::set<WString> found;
        for (const auto& scene : presentation.Scenes()) {
            found.insert(GetEffectPictureFile(scene->backgroundEffect));
            for (const ambrel::Actor* actor : scene->Actors())
                for (const ActorFile& file : actor->GetFiles()) found.insert(file.name);
        }
        for (const MentionedFile& file : FindMentionedFiles(presentation))
            found.insert(WithBackslashes(file.path));
        return found;
    };
    std::filesystem::rename(native + "/old", native + "/new");
    addFiles("old"); // files in the old folder must not be used any more
    std::set<WString> own{Name("outside.png")};
    for (const std::string& file : files) own.insert(Name("new/" + file));
    Vision moved;
    moved.Load(Name("new/show.vzn"));
    EXPECT_EQ(filesOf(moved), own);

    // If the scenes of this presentation are added to another one, they still find their files, but save
    // results beside the other presentation.
    Vision joined;
    joined.files.SetPresentationFolder(Name("other/"));
    const WString folder = CurrentFolder();
    joined.Merge(Name("new/show.vzn"));
    EXPECT_EQ(CurrentFolder(), folder);
    joined.Save(Name("other/joined.vzn"));
    joined.Load(Name("other/joined.vzn"));
    EXPECT_EQ(filesOf(joined), own);
    EXPECT_EQ(joined.Scenes()[0]->programs.FindProgram(Birth)->GetCommandPtr(6)->Text(CommandField::FileName),
              "scores.txt");

    moved.SaveScene(Name("other/scene.vzn"), 0);
    Vision alone;
    alone.Load(Name("other/scene.vzn"));
    own.erase(Name("new/value.txt")); // the scene does not use the variable with this file name
    EXPECT_EQ(filesOf(alone), own);
}

TEST_F(FileTest, PresentationsThatPlayEachOtherCanBeMovedTogether) {
    using namespace fixture;
    for (const char* folder : {"far", "far/old/birds", "far/old/feathers", "stick"})
        std::filesystem::create_directories(native + "/" + folder);
    const fixture::Presentation lesson{.scenes = {{.name = u"A"}}};
    for (const char* file : {"far/old/menu.vzn", "far/old/feathers/lesson.vzn", "far/away.vzn"})
        Write(file, lesson);
    fixture::Presentation show = lesson;
    for (const char* file :
         {"far/old/menu.vzn", "far/old/feathers/lesson.vzn", "far/old/birds/gone.vzn", "far/away.vzn"})
        show.scenes[0].programs[Birth].push_back(PlayPresentation(Name(file).Utf16Text()));
    const auto played = [](const Vision& presentation) {
        std::vector<WString> names;
        for (const ambrel::Command& command : *presentation.Scenes()[0]->programs.FindProgram(Birth))
            names.push_back(command.Text(CommandField::FileName));
        return names;
    };
    Vision birds;
    birds.Load(Write("far/old/birds/lesson.vzn", show));
    birds.Save(Name("far/old/birds/lesson.vzn"));
    std::filesystem::rename(native + "/far/old", native + "/stick/new");
    std::filesystem::remove_all(native + "/stick/new/feathers");
    birds.Load(Name("stick/new/birds/lesson.vzn"));
    EXPECT_THAT(played(birds), testing::ElementsAre(Name("stick/new/menu.vzn"), "..\\feathers\\lesson.vzn",
                                                    "gone.vzn", Name("far/away.vzn")))
        << "a missing presentation must not be confused with this one, which has the same file name";
    birds.Save(Name("stick/new/birds/lesson.vzn"));
    std::filesystem::create_directory(native + "/stick/new/feathers");
    const WString feathers = Write("stick/new/feathers/lesson.vzn", lesson);
    birds.Load(Name("stick/new/birds/lesson.vzn"));
    EXPECT_EQ(played(birds)[1], feathers);
}

TEST_F(FileTest, ALessonMergedIntoItsMenuStillUsesTheSharedTable) {
    using namespace fixture;
    std::filesystem::create_directories(native + "/school/heart");
    SceneRecord scene{.name = u"Heart"};
    for (const auto& [subKind, file] :
         {std::pair{5, u"..\\table.txt"}, {6, u"..\\table.txt"}, {5, u"own.txt"}})
        scene.programs[Birth].push_back(fixture::Variable(subKind, u"Points", u"", u"(From TextBox)", file));
    const WString lesson = Write("school/heart/lesson.vzn", fixture::Presentation{.scenes = {scene}});
    Vision menu;
    menu.files.SetPresentationFolder(Name("school/"));
    menu.Merge(lesson);
    menu.Save(Name("school/menu.vzn"));
    menu.Load(Name("school/menu.vzn"));
    std::vector<WString> names;
    for (const ambrel::Command& command : *menu.Scenes()[0]->programs.FindProgram(Birth))
        names.push_back(command.Text(CommandField::FileName));
    EXPECT_THAT(names, testing::ElementsAre("table.txt", "table.txt", "own.txt"));
}

TEST_F(FileTest, SharedTablesInNearbyFoldersAreSavedWithRelativePaths) {
    using namespace fixture;
    for (const char* folder : {"school/heart", "school/results", "school/birds"})
        std::filesystem::create_directories(native + "/" + folder);
    Write("school/birds/lesson.vzn", Presentation{});
    const struct {
        const char* chosen;
        WString stored;
    } tables[] = {
        {"school/table.txt", "..\\table.txt"},
        {"school/results/table.txt", "..\\results\\table.txt"},
        {"school/birds/table.txt", Name("school/birds/table.txt")},
        {"table.txt", Name("table.txt")},
    };
    for (const auto& [chosen, stored] : tables) {
        const auto save = fixture::Variable(5, u"Points", u"", u"(From TextBox)", Name(chosen).Utf16Text());
        Vision lesson;
        lesson.Load(Write("school/heart/lesson.vzn",
                          Presentation{.scenes = {{.name = u"Heart", .programs = {{Birth, {save}}}}}}));
        lesson.Save(Name("school/heart/lesson.vzn"));
        lesson.Load(Name("school/heart/lesson.vzn"));
        const ambrel::Program& birth = *lesson.Scenes()[0]->programs.FindProgram(Birth);
        EXPECT_EQ(birth.GetCommandPtr(0)->Text(CommandField::FileName), stored);
    }
}

TEST_F(FileTest, ASceneSavedAloneReadsResultsFromTheFolderInWhichItPlays) {
    using namespace fixture;
    const auto load = [](const Str& file) {
        return fixture::Variable(6, u"Best", u"", u"(From TextBox)", file);
    };
    const auto save = fixture::Variable(5, u"Best", u"", u"(From TextBox)", u"best.txt");
    for (const char* folder : {"quiz", "away", "new"})
        std::filesystem::create_directory(native + "/" + folder);
    for (const char* file : {"quiz/best.txt", "quiz/questions.txt"}) Write(file, Bytes{'1'});
    Vision quiz;
    quiz.Load(Write(
        "quiz/quiz.vzn",
        Presentation{.scenes = {{.name = u"End", .programs = {{Birth, {save}}}},
                                {.name = u"List",
                                 .programs = {{Birth, {load(u"best.txt"), load(u"questions.txt")}}}}}}));
    for (const char* file : {"quiz/list.vzn", "away/list.vzn"}) {
        quiz.SaveScene(Name(file), 1);
        Vision alone, joined;
        joined.files.SetPresentationFolder(Name("new/"));
        joined.Merge(Name(file));
        alone.Load(Name(file));
        for (const Vision* show : {&alone, &joined}) {
            const ambrel::Program& birth = *show->Scenes()[0]->programs.FindProgram(Birth);
            EXPECT_EQ(birth.GetCommandPtr(0)->Text(CommandField::FileName), "best.txt") << file;
        }
        EXPECT_EQ(
            joined.Scenes()[0]->programs.FindProgram(Birth)->GetCommandPtr(1)->Text(CommandField::FileName),
            WithSlashes(Name("quiz/questions.txt")))
            << file;
    }
}

TEST_F(FileTest, MergedScriptsGetFreeNamesAndUnusedEventScriptsAreLeftOut) {
    using namespace fixture;
    const auto global = [](const char16_t* text) {
        return std::u16string(u"ABFunction \"Global\".\"x\"\n") + text;
    };
    const std::u16string birth = u"\"Presentation\".\"Birth\"", gone = u"\"Gone\".\"Box\".\"Birth\"";
    Vision presentation;
    presentation.AddChapter("Intro");
    presentation.scripts.Set("Check", global(u"mine"));
    presentation.scripts.Set("Same", global(u"same"));
    presentation.scripts.Set(birth, global(u"mine"));

    fixture::Presentation show;
    show.scripts = {{birth, global(u"theirs")},
                    {u"Check", global(u"theirs")},
                    {u"Same", global(u"same")},
                    {gone, global(u"left over")},
                    {u"\"Gone\".\"Birth\"", global(u"waits")},
                    {u"Unused", global(u"unused")}};
    show.scenes = {{.name = u"Intro",
                    .programs = {{Birth, {RunScript(u"Check"), RunScript(u"Same"), RunScript(gone)}}}}};
    const WString file = Write("a.vzn", show);
    Vision other;
    other.Load(file);
    other.SaveScene(Name("scene.vzn"), 0);
    Vision scene;
    scene.Load(Name("scene.vzn"));
    std::vector<std::string> saved, joined, run;
    for (const auto& [name, text] : scene.scripts) saved.push_back(name.ToUtf8());
    EXPECT_THAT(saved, testing::ElementsAre(WString(gone).ToUtf8(), "Check", "Same"));

    presentation.Merge(file);
    for (const auto& [name, text] : presentation.scripts)
        joined.push_back(name.ToUtf8() + ": " + ScriptText::Read(text).body.ToUtf8());
    EXPECT_THAT(joined, testing::ElementsAre("\"Presentation\".\"Birth\": mine\n\ntheirs", "Check: mine",
                                             "Check01: theirs", "Gone Box Birth: left over", "Same: same",
                                             "Unused: unused"));
    const ambrel::Program& program = *presentation.Scenes()[1]->programs.FindProgram(Birth);
    for (const ambrel::Command& command : program)
        run.push_back(command.Text(CommandField::ScriptName).ToUtf8());
    EXPECT_THAT(run, testing::ElementsAre("Check01", "Same", "Gone Box Birth"));
}

TEST_F(FileTest, MergedScenesAreFittedToTheCanvas) {
    fixture::Presentation show = Rich();
    show.scenes[0].actors.push_back(fixture::Text(u"Sign", u"|F'Arial'40:Open"));
    show.scenes[0].actors.push_back(fixture::Text(u"News", u"|F'Arial'40:None"));
    show.scenes[0].actors.push_back(fixture::Text(u"Answer", u"|F'Arial'40:"));
    show.scenes[0].programs[fixture::Key('n')] = {
        fixture::ChangeText(u"News", u"|F'Arial'30:Open on Sunday")
            .When({fixture::Condition::If, fixture::Condition::Expression, u"MouseX", 0, u"100"})};
    const WString file = Write("a.vzn", show);
    using enum Vision::Origin;
    const struct {
        int width;
        Vision::Origin origin;
        double factor;
        bool isEmpty = false;
        int canvas = 0; ///< expected width of the canvas, if it changes
    } cases[] = {
        {640, AnotherWork, 1},
        {320, AnotherWork, 0.5},
        {1280, AnotherWork, 2},
        {320, ThisWork, 0.5},
        {1280, ThisWork, 1}, // enlarging the canvas does not scale the presentation's scenes
        {1280, AnotherWork, 2, true},
        {1280, Template, 2, true},
        {800, AnotherWork, 1, true, 640}, // the default size, which the author has not chosen
        {800, Template, 1, true, 640},
        {800, AnotherWork, 1.25},
    };
    for (const auto& [width, origin, factor, isEmpty, canvas] : cases) {
        Vision presentation;
        if (!isEmpty) presentation.AddChapter("Own");
        presentation.properties.canvasWidth = width;
        presentation.properties.canvasHeight = width * 3 / 4;
        presentation.Merge(file, nullptr, origin);
        const auto place = [](const Vision& of, int scene) {
            return of.Scenes()[scene]->FindActorByName("Lake")->FirstPath()->GetPosition(1).x;
        };
        Vision alone;
        alone.Load(file);
        const VisionChapter& scene = *presentation.Scenes()[isEmpty ? 0 : 1];
        EXPECT_NEAR(place(presentation, isEmpty ? 0 : 1), place(alone, 0) * factor, 0.01) << width;
        EXPECT_THAT(static_cast<TextActor*>(scene.FindActorByName("Sign"))->GetText().ToUtf8(),
                    HasSubstr("'Arial'" + std::to_string(int(40 * factor)) + ":"));
        EXPECT_THAT(static_cast<TextActor*>(scene.FindActorByName("News"))->GetText().ToUtf8(),
                    HasSubstr("'Arial'40:"))
            << "scaled as a picture, because an action gives it another font size";
        EXPECT_EQ(static_cast<TextActor*>(scene.FindActorByName("Answer"))->GetText(), u"|F'Arial'40:")
            << "an empty text keeps its font";
        const ambrel::Program& program = *scene.programs.FindProgram(fixture::Key('n'));
        EXPECT_EQ(program.GetCommandPtr(0)->expression.right, WString(int(100 * factor)));
        EXPECT_EQ(presentation.properties.canvasWidth, canvas ? canvas : width);
    }
}

TEST_F(FileTest, RenamingAnActorUpdatesActionsOfLaterScenesInWhichItStays) {
    using namespace fixture;
    fixture::Presentation show;
    show.programs[Key('a')] = {Hide(u"Guide")};
    show.scripts = {{u"\"B\".\"Birth\"", u"ABFunction \"B\".\"Birth\"\n\"Guide\".hide()"},
                    {u"Tool", u"ABFunction \"Global\".\"Tool\"\n\"Guide\".hide(); \"Guide\".show()"}};
    for (const char16_t* name : {u"A", u"B"})
        show.scenes.push_back({.name = name, .programs = {{Birth, {Hide(u"Guide")}}}});
    show.scenes[0].actors = {Button(u"Guide", u"?")};
    show.scenes[0].actors[0].persistence = 1;
    for (const bool otherHasOne : {false, true}) {
        if (otherHasOne) show.scenes[1].actors = {Button(u"Guide", u"!")};
        Vision presentation;
        presentation.Load(Write("a.vzn", show));
        const std::vector<WString> unclear =
            presentation.RenameActor(*presentation.Scenes()[0], "Guide", "Guru");
        EXPECT_EQ(unclear, otherHasOne ? std::vector<WString>{"Tool"} : std::vector<WString>{});
        const auto target = [](const ProgramMap& programs, EventCode code) {
            return programs.FindProgram(code)->GetCommandPtr(0)->Text(CommandField::ActorName);
        };
        const WString other = otherHasOne ? "Guide" : "Guru";
        EXPECT_EQ(target(presentation.Scenes()[0]->programs, Birth), "Guru");
        EXPECT_EQ(target(presentation.Scenes()[1]->programs, Birth), other);
        EXPECT_EQ(target(presentation.programs, Key('a')), other);
        EXPECT_NE(presentation.scripts.Find("\"B\".\"Birth\"")->Find((u"\"" + other + u"\".hide").View()),
                  WString::npos);
    }
}

TEST_F(FileTest, RelativeMediaNamesAreResolvedInTheFolderOfTheFile) {
    fixture::Presentation show = Rich();
    show.scenes[0].actors = {fixture::Image(u"A", u"pics\\a.png"), fixture::Image(u"B", u"c:\\a.png"),
                             fixture::Image(u"C", u""), fixture::Image(u"D", u"@Template")};
    Vision presentation;
    presentation.Load(Write("a.vzn", show));
    const VisionChapter& scene = *presentation.Scenes()[0];
    EXPECT_EQ(scene.GetActor(0)->GetFileName(), Name("pics/a.png"));
    EXPECT_EQ(scene.GetActor(1)->GetFileName(), "c:\\a.png");
    EXPECT_EQ(scene.GetActor(2)->GetFileName(), "");
    EXPECT_EQ(scene.GetActor(3)->GetFileName(), "@Template");
}
