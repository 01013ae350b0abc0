#include "engine/presentation/tests/PublishTest.h"
#include "engine/actors/SoundChannels.h"
#include "engine/actors/TextActor.h"
#include "engine/host/files/BackgroundUnpacking.h"
#include "engine/host/files/FileSearch.h"
#include "engine/presentation/publishing/MentionedFonts.h"
#include "engine/presentation/publishing/PublishedFolder.h"
#include "engine/presentation/publishing/PublishedProgram.h"
#include "platform/FontFaces.h"
#include "tests/support/Sounds.h"

using namespace ambrel;
using namespace std::literals;

TEST_F(PublishTest, APackedFileContainsAllFilesOfThePresentation) {
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    const Bytes first = Read("out/show.vzp");
    presentation.Save(Name("before.vzn"));
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    EXPECT_EQ(Read("out/show.vzp"), first) << "publishing the same presentation again gives the same bytes";
    presentation.Save(Name("after.vzn"));
    EXPECT_EQ(Read("before.vzn"), Read("after.vzn"));
    EXPECT_THAT(FilesIn("out"), ElementsAre("show.vzp"));
    ExpectCompletePackage("out/show.vzp");
}

/// The temporary folders for packing and unpacking have longer paths than the author's folder.
TEST_F(PublishTest, FilesWithLongNamesCanBePacked) {
    const std::string name = std::string(LongestFileName - Name(".png").Length(), 'x') + ".png";
    SavePicture(name, Colour(0, 0, 255));
    presentation.Scenes()[0]->GetActor(0)->SetFileName(Name(name));
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    std::filesystem::remove(native + "/" + name);
    Vision published;
    published.Load(Name("out/show.vzp"));
    EXPECT_EQ(MiddleOf(published.Scenes()[0]->GetActor(0)->GetFileName()), Colour(0, 0, 255));
}

TEST_F(PublishTest, TheAuthorIsToldWhichOtherPresentationsMustBeCopied) {
    using namespace fixture;
    SceneRecord scene{.name = u"A"};
    scene.programs[Birth] = {PlayPresentation(Path("a/lake.vzn")), PlayPresentation(Path("a/lake.vzn"))};
    const fixture::Presentation menu{.scenes = {scene},
                                     .variables = {{u"Bird", u"b/lake.vzn"}, {u"Next", Path("b/lake.vzn")}}};
    Write("b/lake.vzn", fixture::Presentation{.scenes = {SceneRecord{.name = u"B"}}});
    presentation.Load(Write("menu.vzn", menu));
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/menu.vzp"), PublishResult::Done);
    EXPECT_THAT(told,
                ElementsAre("Publish|This presentation plays other ones. Publish each of them as a Single "
                            "File, and put these files into the folder\n" +
                            native + "/out:\na/lake.vzp\nb/lake.vzp"));
    Vision published;
    published.Load(Name("out/menu.vzp"));
    EXPECT_EQ(published.variables.FindVariableByName("Next")->InitialValue(), "b/lake.vzn");
    EXPECT_TRUE(published.files.originalNames.IsEmpty());
    EXPECT_FALSE(DirExists(published.files.Folder() + "Other"));
    told.clear();
    ASSERT_EQ(Publish(PublishType::Template, "out/menu.vzn"), PublishResult::Done);
    EXPECT_THAT(told, testing::IsEmpty());
}

TEST_F(PublishTest, ARenamedPackageCanStillPlayItself) {
    using namespace fixture;
    SceneRecord scene{.name = u"A"};
    scene.programs[Birth] = {PlayPresentation(Path("quiz.vzn"))};
    presentation.Load(Write("quiz.vzn", fixture::Presentation{.scenes = {scene}}));
    for (const auto& [type, file] : {std::pair{PublishType::SingleFile, "out/first.vzp"},
                                     {PublishType::ExeFile, "out/program"},
                                     {PublishType::MultiFile, "out/folder.vzn"}}) {
        told.clear();
        ASSERT_EQ(Publish(type, file), PublishResult::Done) << file;
        EXPECT_THAT(told, testing::IsEmpty()) << "no other presentation has to be copied";
        const std::string now = type == PublishType::MultiFile ? file : "out/renamed";
        std::filesystem::rename(native + "/" + file, native + "/" + now);
        Vision published;
        published.Load(Name(now));
        const ambrel::Command& play = *published.Scenes()[0]->programs.FindProgram(Birth)->GetCommandPtr(0);
        EXPECT_EQ(published.files.FindPresentation(play.Text(CommandField::FileName)), Name(now));
    }
}

/// A menu must show the results of the pupils, not those that the teacher got while testing.
TEST_F(PublishTest, FilesSavedByOtherPresentationsAreNotPublished) {
    using namespace fixture;
    const auto saving = [this](const char* file, const Str& name, const Str& next, int passwordMode) {
        SceneRecord scene{.name = u"A"};
        scene.programs[Birth] = {fixture::Variable(5, u"Points", u"", u"(From TextBox)", name),
                                 PlayPresentation(next)};
        const fixture::Presentation lesson{.passwordMode = passwordMode, .scenes = {scene}};
        Write(file, lesson);
    };
    // The presentations play each other in a circle. One is damaged, one has a password, and one is packed.
    saving("a/lesson.vzn", u"points.txt", u"../b/lesson.vzn", 0);
    saving("b/lesson.vzn", Path("table.txt"), u"../menu.vzn", 2);
    saving("last.vzn", u"last.txt", u"a/lesson.vzn", 0);
    Write("broken.vzn", Bytes{'V', 'I', 'S', '2', 9});
    presentation.Load(Name("last.vzn"));
    ASSERT_EQ(Publish(PublishType::SingleFile, "last.vzp"), PublishResult::Done);
    std::filesystem::remove(native + "/last.vzn");

    SceneRecord scene{.name = u"Menu"};
    fixture::Program& birth = scene.programs[Birth];
    for (const char* file : {"a/points.txt", "table.txt", "last.txt", "names.txt"}) Write(file, Bytes{'1'});
    for (const Str& file : {Str(u"a/points.txt"), Path("table.txt"), Str(u"last.txt"), Str(u"names.txt")})
        birth.push_back(fixture::Variable(6, u"Points", u"", u"(From TextBox)", file));
    for (const char16_t* file : {u"a/lesson.vzn", u"last.vzn", u"broken.vzn"})
        birth.push_back(PlayPresentation(file));
    presentation.Load(Write("menu.vzn", fixture::Presentation{.scenes = {scene}}));
    ProgramFolders().searchFolders.push_back(Name("a/"));
    const std::vector<WString> folders = ProgramFolders().searchFolders;
    const WString current = CurrentFolder();
    told.clear(), asked.clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/menu.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Other/names.txt", "menu.vzn"));
    ASSERT_EQ(told.size(), 1u);
    EXPECT_THAT(told[0],
                testing::EndsWith("\n\nThese files are not published:\n" + native + "/a/points.txt\n" +
                                  native + "/table.txt\n" + native + "/last.txt"));
    EXPECT_EQ(asked, "");
    EXPECT_EQ(ProgramFolders().searchFolders, folders);
    EXPECT_EQ(CurrentFolder(), current);
    Vision published;
    published.Load(Name("out/menu.vzn"));
    const ambrel::Program& reading = *published.Scenes()[0]->programs.FindProgram(Birth);
    EXPECT_EQ(reading.GetCommandPtr(0)->Text(CommandField::FileName), "a/points.txt");
    EXPECT_EQ(reading.GetCommandPtr(1)->Text(CommandField::FileName), "table.txt");
}

TEST_F(PublishTest, TheAuthorIsToldWhichDataFilesAreMissing) {
    using namespace fixture;
    SceneRecord scene{.name = u"A"};
    for (const Str& file : {Str(u"D:\\DATA\\PRICES.TXT"), Path("results.txt"), Str(u"best.txt")})
        scene.programs[Birth].push_back(fixture::Variable(6, u"Price", u"", u"(From TextBox)", file));
    presentation.Load(Write("shop.vzn", fixture::Presentation{.scenes = {scene}}));
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/shop.vzp"), PublishResult::Done);
    EXPECT_THAT(told, ElementsAre(testing::EndsWith("in the actions:\nD:\\DATA\\PRICES.TXT")));
}

TEST_F(PublishTest, TheAuthorIsToldWhichGuestBooksAreNotIncluded) {
    using namespace fixture;
    fixture::Program birth;
    const auto save = [&birth](const Str& file, bool overwrites) {
        birth.push_back(fixture::Variable(5, u"Line", u"", u"(From TextBox)", file, 0xFFFF, overwrites));
    };
    save(u"guests.txt", false);
    save(u"new.txt", false);
    save(u"log.txt", false); // the presentation never loads this file
    save(u"best.txt", true);
    save(u"best.txt", false); // the name of the winner is saved after his score
    for (const Str& file : {Str(u"guests.txt"), Str(u"new.txt"), Str(u"best.txt"), Str(u"prices.txt")})
        birth.push_back(fixture::Variable(6, u"Line", u"", u"(From TextBox)", file));
    presentation.Load(
        Write("party.vzn", fixture::Presentation{.scenes = {{.name = u"A", .programs = {{Birth, birth}}}}}));
    for (const char* file : {"guests.txt", "log.txt", "best.txt", "prices.txt"}) Write(file, Bytes{'1'});
    Write("new.txt", Bytes());
    ASSERT_EQ(Publish(PublishType::Template, "out/new/party.vzn"), PublishResult::Done);
    EXPECT_THAT(told, testing::IsEmpty());
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/party.vzn"), PublishResult::Done);
    EXPECT_THAT(told, ElementsAre(testing::EndsWith("in the folder data):\nguests.txt")));
}

/// The author may have chosen the files with a file dialog, which returns absolute paths.
TEST_F(PublishTest, APublishedLessonStillSharesDataFilesWithItsMenu) {
    using namespace fixture;
    const auto with = [](int subKind, const Str& file) {
        return fixture::Variable(subKind, u"Points", u"", u"(From TextBox)", file);
    };
    SceneRecord menu{.name = u"Menu"}, lesson{.name = u"Lesson"};
    menu.programs[Birth] = {with(5, u"name.txt")};
    lesson.programs[Birth] = {with(5, Path("a/points.txt")), with(5, Path("table.txt")),
                              with(6, Path("name.txt")), with(6, u"..\\name.txt"), with(6, u"..\\words.txt")};
    Write("menu.vzn", fixture::Presentation{.scenes = {menu}});
    presentation.Load(Write("a/lesson.vzn", fixture::Presentation{.scenes = {lesson}}));
    for (const char* file : {"a/points.txt", "table.txt", "name.txt", "words.txt"}) Write(file, Bytes{'1'});
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/lesson/lesson.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("lesson/Other/words.txt", "lesson/lesson.vzn"));
    EXPECT_THAT(told, ElementsAre("Publish|These files are not published:\n" + native + "/name.txt"));
    presentation.Save(Name("a/lesson.vzn"));
    for (const auto& [file, words] :
         {std::pair{"out/lesson/lesson.vzn", "Other\\words.txt"}, {"a/lesson.vzn", "..\\words.txt"}}) {
        Vision saved;
        saved.Load(Name(file));
        std::vector<WString> names;
        for (const ambrel::Command& command : *saved.Scenes()[0]->programs.FindProgram(Birth))
            names.push_back(WithBackslashes(command.Text(CommandField::FileName)));
        EXPECT_THAT(names, ElementsAre("points.txt", "..\\table.txt", "..\\name.txt", "..\\name.txt", words))
            << file;
    }
}

TEST_F(PublishTest, FilesSavedByAMenuInTheSameFolderAreNotPublished) {
    using namespace fixture;
    const auto with = [](int subKind, const Str& file) {
        return fixture::Variable(subKind, u"Name", u"", u"(From TextBox)", file);
    };
    const auto show = [](const fixture::Program& birth) {
        return fixture::Presentation{.scenes = {{.name = u"A", .programs = {{Birth, birth}}}}};
    };
    std::filesystem::create_directories(native + "/de");
    Write("menu.vzn", show({with(5, u"name.txt"), PlayPresentation(u"de\\park.vzn")}));
    Write("de/park.vzn", show({with(5, u"..\\language.txt"), PlayPresentation(u"..\\quiz.vzn")}));
    // The quiz does not play this presentation, and is not played by it.
    Write("teacher.vzn", show({with(5, u"words.txt")}));
    presentation.Load(
        Write("quiz.vzn", show({with(6, u"name.txt"), with(6, u"language.txt"), with(6, u"words.txt")})));
    for (const char* file : {"name.txt", "language.txt", "words.txt"}) Write(file, Bytes{'1'});
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/quiz.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Other/words.txt", "quiz.vzn"));
}

TEST_F(PublishTest, TheAuthorIsToldWhichFontsDrawUncommonLetters) {
    const auto fontsFor = [this](const char16_t* text) {
        const fixture::SceneRecord scene{.name = u"A", .actors = {fixture::Text(u"Title", text)}};
        presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
        return FindUncommonFonts(presentation);
    };
    EXPECT_THAT(
        fontsFor(u"|F'Arial'20:Gr\u00F6\u00DFe d\u00E9j\u00E0\n\u017C\u00F3\u0142\u0107 \u03B1\u03CE "
                 u"\u011F\u0131\u015F\t\u0416\u044F|F'Times'9: \u2192 \u2022 \u20AC \u201C\u201D \u2713"),
        ElementsAre());
    // This computer may have a font with Japanese letters or not.
    std::vector<WString> fonts;
    for (const std::string& font : platform::FontsOfUncommonCharacters("Times", {u'\u65E5'}))
        fonts.emplace_back(font);
    EXPECT_EQ(fontsFor(u"|F'Arial'20:Japan|F'Times'9:\u65E5"), fonts);
}

TEST_F(PublishTest, TheAuthorIsWarnedAboutActionsWithMissingTargets) {
    using namespace fixture;
    SceneRecord menu{.name = u"Menu",
                     .actors = {Image(u"Button", Path("a/lake.bmp")), Image(u"Map", Path("a/lake.bmp"))}};
    menu.actors[0].programs[Mouse(3)] = {fixture::Scene(2, u"Gone"), fixture::Scene(2, u"Quiz"),
                                         Hide(u"Nobody")};
    menu.actors[1].persistence = 1;
    SceneRecord quiz{.name = u"Quiz",
                     .programs = {{Birth, {RunScript(u"Lost"), Hide(u"Map"), Hide(u"Button")}}}};
    presentation.Load(Write("menu.vzn", fixture::Presentation{.scenes = {menu, quiz}}));
    answer = 0;
    EXPECT_EQ(Publish(PublishType::SingleFile, "out/menu.vzp"), PublishResult::Cancelled);
    EXPECT_EQ(asked,
              "Some actions use scenes, actors or files that do not exist:\nthe scene \"Gone\", from "
              "\"Menu\".\"Button\"\nthe actor \"Nobody\", from \"Menu\".\"Button\"\nthe script \"Lost\", "
              "from \"Quiz\"\nthe actor \"Button\", from \"Quiz\"\n\nPublish the presentation as it is?");
    EXPECT_THAT(FilesIn("out"), ElementsAre());
    answer = 1;
    EXPECT_EQ(Publish(PublishType::SingleFile, "out/menu.vzp"), PublishResult::Done);
}

TEST_F(PublishTest, APublishedProgramIsExecutableAndContainsThePackage) {
    ASSERT_EQ(Publish(PublishType::ExeFile, "out/Version 1.5"), PublishResult::Done);
    Vision published;
    published.Load(Name("out/Version 1.5"));
    EXPECT_EQ(published.files.title, "Version 1.5");
    const mode_t mask = umask(077);
    ASSERT_EQ(Publish(PublishType::ExeFile, "out/show.exe"), PublishResult::Done);
    umask(mask);
    const Bytes program = Read("out/show.exe");
    EXPECT_EQ(program[4], 1);
    EXPECT_EQ(std::string(program.end() - 4, program.end()), "FCBA");
    EXPECT_EQ(std::filesystem::status(native + "/out/show.exe").permissions(),
              std::filesystem::perms::owner_all)
        << "other users cannot read the program, so they must not start it";
    EXPECT_NEAR(EstimateCompressedSize(Name("out/show.exe")), program.size(), 20)
        << "the player in this test is tiny";
    std::filesystem::rename(native + "/out/show.exe", native + "/out/renamed");
    ExpectCompletePackage("out/renamed");

    Bytes damaged = program;
    damaged[damaged.size() - 5] = 0x7F; // damages the length of the packed presentation
    EXPECT_THROW(presentation.Load(Write("damaged.exe", damaged)), veltroFileException);
}

TEST_F(PublishTest, TheAuthorIsToldIfThePlayerNeedsInstalledLibraries) {
    const std::string player = "data/" + WString(platform::ModuleFileName(u"SoloRunner.exe")).ToUtf8();
    std::ofstream(native + "/" + player, std::ios::app) << "libSDL2-2.0.so.0";
    const struct {
        PublishType type;
        const char* file;
        bool hasPlayer;
    } cases[] = {{PublishType::ExeFile, "out/show.exe", true},
                 {PublishType::CdMenu, "out/disc/menu.vzn", true},
                 {PublishType::SingleFile, "out/show.vzp", false},
                 {PublishType::MultiFile, "out/show/show.vzn", false}};
    for (const auto& [type, file, hasPlayer] : cases) {
        told.clear();
        ASSERT_EQ(Publish(type, file), PublishResult::Done) << file;
        if (hasPlayer)
            EXPECT_THAT(told,
                        ElementsAre(HasSubstr("only where SDL 2, FFmpeg and fontconfig are installed")));
        else
            EXPECT_THAT(told, testing::IsEmpty()) << file;
    }
}

TEST_F(PublishTest, ATemplateIsPublishedAsAFolderWithAllFiles) {
    struct Thumbnail : SceneThumbnail {
        std::unique_ptr<SceneThumbnail> CopyThumbnailFor(VisionChapter&) const override { return nullptr; }
        void SetTitle(const WString&) override {}
        std::vector<uint8_t> GetPixels() override { return std::vector<uint8_t>(Width * Height * 3, 9); }
    };
    presentation.Scenes()[0]->thumbnail = std::make_unique<Thumbnail>();
    PublishSettings settings{
        .type = PublishType::Template, .fileName = Name("out/new/card.vzn"), .password = "Secret"};
    settings.passworded = true;
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("new/Effects/water (2).png", "new/Images/lake.bmp",
                                            "new/Images/lake.png", "new/Sfx/hum.wav", "new/card.vzn"));
    EXPECT_FALSE(std::filesystem::exists(native + "/out/new/.card.vzn.published"))
        << "a template has no list of published files";
    EXPECT_GT(Read("out/new/card.vzn").size(), 32400u)
        << "the template contains a preview picture of its scene";
    std::filesystem::rename(native + "/out/new", native + "/out/moved");
    ExpectCompletePackage("out/moved/card.vzn");
    Vision card;
    card.Load(Name("out/moved/card.vzn"));
    EXPECT_EQ(card.password.mode, PasswordMode::None);
}

TEST_F(PublishTest, APackageSavesFilesBesideItself) {
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    Vision packed;
    packed.Load(Name("out/show.vzp"));
    const WString scores = Name("out/scores.txt");
    EXPECT_EQ(packed.files.PathToWrite("scores.txt"), scores);
    EXPECT_EQ(packed.files.Find("scores.txt"), "scores.txt");
    Write("out/scores.txt", Bytes{'1'});
    EXPECT_EQ(packed.files.Find("scores.txt"), scores);
}

/// The owner of a published program changes its prices in a spreadsheet.
TEST_F(PublishTest, APackageReadsTheTablesBesideIt) {
    using namespace fixture;
    const auto load = [](const Str& file) {
        return fixture::Variable(6, u"Price", u"", u"(From TextBox)", file);
    };
    const auto write = [this](const std::string& file, const std::string& text) {
        std::filesystem::create_directories(
            (native + "/" + file).substr(0, (native + "/" + file).rfind('/')));
        Write(file, Bytes(text.begin(), text.end()));
    };
    // Returns the contents of the file that the action with this number uses.
    const auto read = [this](const std::string& package, int action) {
        Vision published;
        published.Load(Name(package));
        const ambrel::Command& command =
            *published.Scenes()[0]->programs.FindProgram(Birth)->GetCommandPtr(action);
        const WString file = command.Is(command::Load)
                                 ? published.files.FindTable(command.Text(CommandField::FileName))
                                 : published.files.Find(command.Text(CommandField::Path));
        std::ifstream in(NativePath(file));
        return std::string(std::istreambuf_iterator<char>(in), {});
    };
    for (const auto& [type, file] :
         {std::pair{PublishType::SingleFile, "shop.vzp"}, {PublishType::ExeFile, "shop"}}) {
        SCOPED_TRACE(file);
        const std::string beside = "one/"s + file, elsewhere = "out/"s + file;
        write("one/menu.csv", "Tea;3,40");
        write("one/manual.txt", "Manual");
        SceneRecord scene{.name = u"A"};
        scene.programs[Birth] = {load(u"menu.csv"), Execute(u"manual.txt")};
        presentation.Load(Write("one/shop.vzn", fixture::Presentation{.scenes = {scene}}));
        told.clear();
        ASSERT_EQ(Publish(type, elsewhere), PublishResult::Done);
        EXPECT_THAT(told, testing::IsEmpty());
        ASSERT_EQ(Publish(type, beside), PublishResult::Done);
        EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr("/one/menu.csv\n"), HasSubstr("next time"))));
        write("one/menu.csv", "Tea;3,60");
        write("one/manual.txt", "Another manual");
        EXPECT_EQ(read(beside, 0), "Tea;3,60");
        EXPECT_EQ(read(beside, 1), "Manual");
        EXPECT_EQ(read(elsewhere, 0), "Tea;3,40");
        write("one/Other/menu.csv", "Tea;3,80");
        EXPECT_EQ(read(beside, 0), "Tea;3,80");
        ASSERT_EQ(Publish(type, beside), PublishResult::Done);
        EXPECT_THAT(told.back(), HasSubstr("/one/Other/menu.csv\n"));
        write("one/Other/menu.csv", "Tea;4,00");
        EXPECT_EQ(read(beside, 0), "Tea;4,00") << "the next edition reads the same table";

        // The presentation uses several tables with the same name.
        write("one/old/menu.csv", "Tea;2,00");
        scene.programs[Birth] = {load(u"old/menu.csv"), load(u"menu.csv"), load(u"Other/menu.csv"),
                                 load(u"menu.csv")};
        presentation.Load(Write("one/shop.vzn", fixture::Presentation{.scenes = {scene}}));
        // The author has just chosen the table in a file dialog, which returns the complete path.
        presentation.Scenes()[0]->programs.FindProgram(Birth)->GetCommandPtr(3)->Set(CommandField::FileName,
                                                                                     Name("one/menu.csv"));
        ASSERT_EQ(Publish(type, beside), PublishResult::Done);
        EXPECT_THAT(told.back(), HasSubstr("/one/Other/menu.csv\n" + native + "/one/menu.csv\n\n"));
        write("one/menu.csv", "Tea;3,70");
        write("one/Other/menu.csv", "Tea;4,10");
        EXPECT_EQ(read(beside, 0), "Tea;2,00");
        EXPECT_EQ(read(beside, 1), "Tea;3,70");
        EXPECT_EQ(read(beside, 2), "Tea;4,10");
        EXPECT_EQ(read(beside, 3), "Tea;3,70");
        std::filesystem::remove_all(native + "/one");
    }
}

TEST_F(PublishTest, APackageOpensBeforeItsLongSoundsAreUnpacked) {
    const std::vector<uint8_t> wave = fixture::Wave(2500);
    Write("a/hum.wav", wave);
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    for (const bool waits : {true, false}) {
        Vision packed;
        packed.Load(Name("out/show.vzp"));
        const Program& birth = *packed.Scenes().at(0)->programs.FindProgram(event::Birth);
        const WString file = birth.GetCommandPtr(0)->Text(CommandField::FileName);
        const std::shared_ptr<Sample> sample = Sample::CacheSample(file);
        ASSERT_TRUE(sample);
        EXPECT_DOUBLE_EQ(sample->Length(), 2500);
        if (!waits) continue; // the presentation may also be closed before the sound is unpacked
        BackgroundUnpacking::WaitUntilUnpacked(NativePath(file));
        EXPECT_EQ(GetFileSize64(file), wave.size());
    }
}

TEST_F(PublishTest, EachMissingFileIsNamedOnce) {
    const std::string file = native + "/b/Größe.png";
    for (const int user : {1, 2})
        presentation.Scenes()[0]->GetActor(user)->SetFileName(platform::StoredPath(file));
    EXPECT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Reported);
    EXPECT_THAT(told, ElementsAre(testing::EndsWith("These files are missing:\n" + file +
                                                    ", from \"A\".\"Blue again\"")));
}

TEST_F(PublishTest, CancelInAQuestionAboutAMissingFileStopsPublishing) {
    SetHostProfile(EditorProfile);
    for (const char* folder : {"a", "b"}) std::filesystem::remove_all(native + "/" + folder);
    answer = Notifier::Cancelled;
    for (const PublishType type : {PublishType::SingleFile, PublishType::MultiFile}) {
        EXPECT_EQ(Publish(type, "out/show"), PublishResult::Cancelled);
        EXPECT_THAT(asked, HasSubstr("a/lake.bmp")) << "only the first missing file is requested";
    }
    EXPECT_THAT(told, testing::IsEmpty());
    EXPECT_THAT(FilesIn("out"), testing::IsEmpty());
}

/// Root may write to all files. As long as this object exists, access() reports the rights of an ordinary
/// user.
class RightsOfOthers {
public:
    RightsOfOthers() {
        constexpr uid_t Somebody = 12345;
        if (user_ == 0) setresuid(Somebody, Same, Same);
    }
    ~RightsOfOthers() {
        if (user_ == 0) setresuid(user_, Same, Same);
    }

private:
    static constexpr uid_t Same = -1;
    const uid_t user_ = getuid();
};

TEST_F(PublishTest, ResultsAreFoundByThePresentationWhereverItIsPlayed) {
    // Returns where a published disc saves its results. Most discs have the same title and the same folder.
    const auto place = [this](const char* edition, const char* folder) {
        Vision disc;
        disc.Load(Name(edition));
        disc.files.SetPresentationFolder(WString("c:\\") + folder + "\\");
        CreateFolderPath(disc.files.OpenedFolder());
        using std::filesystem::perms;
        std::filesystem::permissions(NativePath(disc.files.OpenedFolder()),
                                     perms::owner_read | perms::owner_exec);
        const RightsOfOthers takesNoFiles;
        return disc.files.PathToWrite("scores.txt");
    };
    presentation.files.title = "menu";
    presentation.Save(Name("data/menu.vzn")); // older presentations have no identity
    const WString former = place("data/menu.vzn", "disc");
    ASSERT_TRUE(CreateFolderPath(GetPathFolder(former)));
    std::ofstream(NativePath(former)) << "7";

    ASSERT_EQ(Publish(PublishType::CdMenu, "out/menu.vzn"), PublishResult::Done);
    const WString first = place("out/menu.vzn", "disc");
    EXPECT_TRUE(first.StartsWith(u"c:\\menu ")) << first;
    EXPECT_TRUE(FileExists(first)) << "results that were saved before publishing are still used";
    EXPECT_FALSE(FileExists(former));
    EXPECT_EQ(place("out/menu.vzn", "stick"), first);
    Vision copy;
    copy.Load(Name("out/menu.vzn"));
    EXPECT_EQ(copy.files.Find("scores.txt"), first)
        << "saved results are found even if the presentation's own folder is writable";
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/quiz.vzp"), PublishResult::Done);
    Vision quiz;
    quiz.Load(Name("out/quiz.vzp"));
    EXPECT_EQ(quiz.files.DataFolder(), GetPathFolder(first)) << "published again under another name";

    presentation.files.SetPresentationId(PresentationFiles::MakePresentationId());
    ASSERT_EQ(Publish(PublishType::CdMenu, "b/menu.vzn"), PublishResult::Done);
    EXPECT_NE(place("b/menu.vzn", "disc"), first);
    EXPECT_FALSE(FileExists(place("b/menu.vzn", "disc")));
    ASSERT_EQ(Publish(PublishType::Template, "out/card.vzn"), PublishResult::Done);
    Vision card;
    card.Load(Name("out/card.vzn"));
    EXPECT_TRUE(card.files.PresentationId().IsEmpty())
        << "presentations made from a template get their own identities";
}

/// In a shared folder, a file that one user has created may not be writable for others.
TEST_F(PublishTest, UsersOfASharedFolderHaveSeparateResults) {
    presentation.files.SetPresentationId(PresentationFiles::MakePresentationId());
    Write("scores.txt", Bytes{'1'});
    EXPECT_EQ(presentation.files.PathToWrite("scores.txt"), Name("scores.txt"));
    using std::filesystem::perms;
    std::filesystem::permissions(native, perms::all);
    std::filesystem::permissions(native + "/scores.txt", perms::owner_read);
    const RightsOfOthers others;
    EXPECT_EQ(presentation.files.PathToWrite("scores.txt"), presentation.files.DataFolder() + "scores.txt");
    EXPECT_EQ(presentation.files.PathToWrite("names.txt"), Name("names.txt"));
    EXPECT_EQ(presentation.files.PathToWrite("new\\names.txt"), Name("new/names.txt"));
}

TEST_F(PublishTest, APresentationMadeFromATemplateFindsItsFilesFromAnyFolder) {
    ASSERT_EQ(Publish(PublishType::Template, "out/card.vzn"), PublishResult::Done);
    Vision card;
    card.Load(Name("out/card.vzn"));
    std::filesystem::create_directory(native + "/mine");
    card.Save(Name("mine/card.vzn"));
    ExpectCompletePackage("mine/card.vzn");
}

TEST_F(PublishTest, APresentationMadeFromATemplateShowsNoPicturesOfAnotherAuthor) {
    PublishSettings settings{.type = PublishType::Template, .fileName = "c:\\templates\\card.vzn"};
    const std::string own = NativePath("c:\\templates");
    std::filesystem::create_directory(own);
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);
    Vision card;
    card.Load(settings.fileName);
    card.Save(Name("out/card.vzn"));
    // On another author's computer, the same path leads to a folder with other files.
    std::filesystem::remove_all(own);
    std::filesystem::create_directory(own);
    SavePicture("b/lake.png", Colour(255, 0, 0));
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);
    card.Load(Name("out/card.vzn"));
    const VisionChapter& scene = *card.Scenes()[0];
    EXPECT_EQ(MiddleOf(scene.GetActor(0)->GetFileName()), Colour(0, 0, 255))
        << "both authors have this picture";
    EXPECT_FALSE(FileExists(scene.GetActor(2)->GetFileName()));
}

TEST_F(PublishTest, ATemplateCanBeOpenedByARelativePath) {
    ASSERT_EQ(Publish(PublishType::Template, "out/show.vzn"), PublishResult::Done);
    std::filesystem::current_path(native);
    Vision published;
    published.Load("out\\show.vzn");
    EXPECT_EQ(MiddleOf(published.Scenes().at(0)->GetActor(0)->GetFileName()), Colour(0, 0, 255));
}

TEST_F(PublishTest, TheAuthorIsToldWhyNothingCanBeWritten) {
    for (const PublishType type : {PublishType::SingleFile, PublishType::MultiFile, PublishType::ExeFile}) {
        EXPECT_EQ(Publish(type, "a/hum.wav/show"), PublishResult::Reported);
        EXPECT_THAT(told.back(), AllOf(HasSubstr("a/hum.wav/show"), HasSubstr("Not a directory")));
    }
    // The system cannot even check whether this folder exists, because its name is too long.
    EXPECT_THROW(
        PublishedFolder(WString(platform::StoredPath(native + "/" + std::string(300, 'a') + "/Index.htm"))),
        veltroFileException);
}

TEST_F(PublishTest, VeryLargeActorsArePublishedAndShown) {
    using namespace fixture;
    const Str large = u"|F'Arial'60:", letters(1000, u'W');
    Str lines = large;
    for (int line = 0; line < 400; ++line) lines += u"Line\n";
    SceneRecord scene{.name = u"Large"};
    scene.actors = {Text(u"Wide", large + letters),
                    Text(u"High", lines),
                    Image(u"Picture", Path("a/lake.bmp")),
                    Image(u"Template", u"@Template"),
                    Media(u"Film", u"@Template"),
                    Threed(u"Model", u"@Template"),
                    Button(u"Button", letters),
                    LastScene(u"Last"),
                    Control(fixture::Actor::WindowType, u"Window"),
                    Control(fixture::Actor::CheckType, u"Check")};
    for (fixture::Actor& actor : scene.actors)
        for (Point& point : actor.path.points) point.width = point.height = 50000;

    const auto shownActors = [](VisionChapter& shown) {
        shown.SetPurgeState(false);
        shown.ResetAllActorObjectPositions();
        std::vector<std::string> names;
        for (const ambrel::Actor* actor : shown.Actors())
            if (actor->FirstObject()) names.push_back(actor->Name().ToUtf8());
        return names;
    };
    std::vector<std::string> all;
    for (const fixture::Actor& actor : scene.actors) all.push_back(WString(actor.name).ToUtf8());
    presentation.Load(Write("large.vzn", Presentation{.scenes = {scene}}));
    VisionChapter& original = *presentation.Scenes()[0];
    EXPECT_EQ(shownActors(original), all);
    presentation.AttachChapter(std::make_unique<VisionChapter>(original), 1);
    presentation.Save(Name("saved.vzn"));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/large.vzn"), PublishResult::Done);
    for (const char* file : {"saved.vzn", "out/large.vzn"}) {
        Vision again;
        again.Load(Name(file));
        for (const auto& loaded : again.Scenes()) {
            EXPECT_EQ(shownActors(*loaded), all) << file;
            for (const ambrel::Actor* actor : loaded->Actors())
                for (const auto& step : actor->Steps()) step->SetObject(nullptr);
            loaded->SetPurgeState(true);
            EXPECT_FALSE(static_cast<TextActor*>(loaded->GetActor(0))->GetTextObject());
            EXPECT_EQ(shownActors(*loaded), all) << "unloaded and loaded again";
        }
    }
}

TEST_F(PublishTest, UnpackedFilesAreDeletedWhenThePresentationIsClosed) {
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    Vision published;
    published.Load(Name("out/show.vzp"));
    const WString first = published.files.Folder();
    EXPECT_TRUE(DirExists(first));
    published.Load(Name("out/show.vzp"));
    EXPECT_FALSE(DirExists(first));
    const WString second = published.files.Folder();
    published.Reset();
    EXPECT_FALSE(DirExists(second));
    EXPECT_FALSE(CurrentFolder().IsEmpty());
}

TEST_F(PublishTest, FailedPublishingNamesTheFilesAndKeepsTheOldPublication) {
    const std::string picture = native + "/b/lake.png";
    std::filesystem::resize_file(picture, std::filesystem::file_size(picture) / 2);
    for (const char* problem :
         {"These files cannot be shown or played where they are used:", "These files are missing:"}) {
        for (const auto& [type, file] :
             {std::pair{PublishType::SingleFile, "out/show.vzp"}, {PublishType::MultiFile, "out/show.vzn"}}) {
            Write(file, Bytes{1, 2, 3});
            told.clear();
            EXPECT_EQ(Publish(type, file), PublishResult::Reported);
            EXPECT_THAT(told, ElementsAre(testing::HasSubstr(problem + "\n"s + picture))) << file;
            EXPECT_EQ(Read(file), (Bytes{1, 2, 3}));
        }
        std::filesystem::remove(picture);
    }
    answer = 0;
    EXPECT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Cancelled);
    EXPECT_EQ(Publish(PublishType::SingleFile, "out"), PublishResult::UnusableName);
}

TEST_F(PublishTest, APasswordProtectsEditingAndOptionallyPlaying) {
    struct Program : PlaybackHost {
        Program() { Install(this); }
        ~Program() override { Install(nullptr); }
        bool AsksPassword(PasswordMode mode) const override {
            return mode == PasswordMode::ToPlay || (isEditor && mode == PasswordMode::ToEdit);
        }
        WString AskPassword() override {
            ++asked;
            return answers.empty() ? WString()
                                   : std::exchange(answers, {answers.begin() + 1, answers.end()})[0];
        }
        void OnPasswordRefused(Vision&) override { refused = true; }
        bool isEditor = true;
        std::vector<WString> answers;
        int asked = 0;
        bool refused = false;
    } program;
    const auto load = [&](const char* file, std::vector<WString> answers) {
        program.answers = std::move(answers);
        program.asked = 0;
        program.refused = false;
        Vision published;
        published.Load(Name(file));
        Settle();
        // A presentation that is saved again keeps its password.
        published.Save(Name("again.vzn"));
        return program.refused;
    };
    PublishSettings settings{
        .type = PublishType::MultiFile, .fileName = Name("out/show.vzn"), .password = "Secret"};
    settings.passworded = true;
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);
    EXPECT_FALSE(load("out/show.vzn", {"secret", "Secret"}));
    EXPECT_EQ(program.asked, 2);
    EXPECT_TRUE(load("again.vzn", {"a", "b", "c"}));
    EXPECT_EQ(program.asked, 3);
    EXPECT_TRUE(load("out/show.vzn", {}));
    program.isEditor = false;
    EXPECT_FALSE(load("out/show.vzn", {}));
    EXPECT_EQ(program.asked, 0);
    for (const auto& [type, locks, name] : {std::tuple{PublishType::MultiFile, true, "out/show.vzn"},
                                            {PublishType::ExeFile, false, "out/show"}}) {
        settings.type = type;
        settings.lockPlay = locks;
        settings.fileName = Name(name);
        ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);
        EXPECT_TRUE(load(name, {})) << name << ": the player asks for the password, too";
    }
}

TEST_F(PublishTest, TheWatermarkIsShownInTheCornerWhileThePresentationPlays) {
    SavePicture("mark.png", Colour(255, 255, 0));
    PublishSettings settings{.type = PublishType::SingleFile, .fileName = Name("out/show.vzp")};
    settings.customWatermark = true;
    settings.watermarkName = Name("mark.png");
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);

    struct Program : ClientHandler {
        bool RunMainLoopPass() override {
            DeleteQueuedObjects();
            if (++passes == 10) seen[0] = pixel(480 - 15);
            // Scroll the view, so that less of the canvas is visible.
            if (passes == 10) vscreen.viewY = 420 - vscreen.canvasHeight;
            if (passes == 20) seen[1] = pixel(420 - 15);
            return passes < 20;
        }
        std::function<uint32_t(int y)> pixel;
        int passes = 0;
        uint32_t seen[2] = {};
    } program;
    program.pixel = [this](int y) { return PixelAt(20, y); };
    Vision published;
    published.Load(Name("out/show.vzp"));
    AppActive = true;
    SetClientHandler(&program);
    published.Play();
    SetClientHandler(nullptr);
    vscreen.viewY = 0;
    for (const uint32_t seen : program.seen) {
        EXPECT_NE(seen >> 16 & 0xFF, 0u);
        EXPECT_EQ(seen & 0xFF, 0u);
    }

    // The presentation must also play if the picture of the watermark is missing.
    DeleteFileForced(published.files.Folder() + "mark.png");
    program.passes = 0;
    SetClientHandler(&program);
    EXPECT_TRUE(published.Play());
    SetClientHandler(nullptr);
    vscreen.viewY = 0;
}
