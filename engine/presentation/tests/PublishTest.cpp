#include "engine/presentation/Publish.h"

#include "engine/actors/SoundChannels.h"
#include "engine/actors/TextActor.h"
#include "engine/display/Bank.h"
#include "engine/gui/base/BitmapCache.h"
#include "engine/gui/base/ScreenEffects.h"
#include "engine/host/ArrivingFiles.h"
#include "engine/host/FileSearch.h"
#include "engine/host/Folders.h"
#include "engine/host/Notifier.h"
#include "engine/presentation/PackageFiles.h"
#include "engine/presentation/PublishedFolder.h"
#include "engine/presentation/tests/PresentationTest.h"
#include "platform/MediaDecoder.h"
#include "platform/MidiMusic.h"
#include "tests/support/Room.h"
#include "tests/support/Sounds.h"

using namespace ambrel;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class PublishTest : public PresentationTest, protected Notifier {
protected:
    PublishTest() {
        Notifier::Use(this);
        for (const char* folder : {"a", "b", "out", "data"})
            std::filesystem::create_directory(native + "/" + folder);
        SavePicture("a/lake.bmp", Colour(0, 0, 255));
        SavePicture("b/lake.png", Colour(0, 255, 0));
        SavePicture("b/water (2).png", Colour(128, 128, 128));
        std::string wave(
            "RIFF\x24\x0A\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1F\0\0\x40\x1F\0\0\1\0\x08\0data\0\x0A\0\0", 44);
        wave.append(0xA00, 'x');
        Write("a/hum.wav", Bytes(wave.begin(), wave.end()));
        Write("data/" + WString(platform::ModuleFileName(u"SoloRunner.exe")).ToUtf8(),
              Bytes{0x7F, 'E', 'L', 'F', 1});
        runPath_ = std::exchange(ProgramFolders().runPath, Name(""));

        using namespace fixture;
        SceneRecord scene{.name = u"A", .effect = u"Displace(" + Path("b/water (2).png") + u")"};
        scene.actors = {Image(u"Blue", Path("a/lake.bmp")), Image(u"Blue again", Path("a/lake.bmp")),
                        Image(u"Green", Path("b/lake.png")), Image(u"None", u"@Template")};
        scene.programs[Birth] = {Sound(0, Path("a/hum.wav")), ChangeImage(u"Blue", Path("b/lake.png"))};
        presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    }
    ~PublishTest() override {
        ProgramFolders().runPath = runPath_;
        Notifier::Use(nullptr);
    }

    fixture::Str Path(const std::string& file) const { return Name(file).Units(); }
    void SavePicture(const std::string& file, const Colour& colour) const {
        Bitmap picture;
        picture.Create({.width = 20, .height = 10, .depth = 24});
        picture.FillRect({0, 0, 20, 10}, colour);
        WString name = Name("picture.png");
        ASSERT_TRUE(picture.Save(name));
        // Readers go by the contents, so this stands for any kind of picture.
        std::filesystem::rename(native + "/picture.png", native + "/" + file);
    }
    PublishResult Publish(PublishType type, const std::string& file) {
        PublishSettings settings{.type = type, .fileName = Name(file)};
        return CreatePackage(settings, presentation);
    }
    /// But for the lists of editions.
    std::vector<std::string> FilesIn(const std::string& folder) const {
        std::vector<std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(native + "/" + folder)) {
            if (entry.is_regular_file() && entry.path().extension() != ".published")
                files.push_back(std::filesystem::relative(entry.path(), native + "/" + folder).string());
        }
        std::sort(files.begin(), files.end());
        return files;
    }
    /// Loads the package with the author's files gone.
    void ExpectCompletePackage(const std::string& file) {
        for (const char* folder : {"a", "b"}) std::filesystem::remove_all(native + "/" + folder);
        Vision published;
        published.Load(Name(file));
        const VisionChapter& scene = *published.Scenes().at(0);
        EXPECT_EQ(MiddleOf(scene.GetActor(0)->GetFileName()), Colour(0, 0, 255));
        EXPECT_EQ(scene.GetActor(1)->GetFileName(), scene.GetActor(0)->GetFileName());
        EXPECT_EQ(MiddleOf(scene.GetActor(2)->GetFileName()), Colour(0, 255, 0));
        EXPECT_EQ(scene.GetActor(3)->GetFileName(), "@Template");
        const Program& birth = *scene.programs.FindProgram(event::Birth);
        EXPECT_TRUE(FileExists(birth.GetCommandPtr(0)->Text(CommandField::FileName)));
        EXPECT_EQ(MiddleOf(GetEffectFile(scene.backgroundEffect)), Colour(128, 128, 128));
    }
    static Colour MiddleOf(const WString& name) {
        Bitmap picture;
        if (!picture.Load(name, true)) return Colour(1, 2, 3);
        const BitmapLock lock(picture);
        return picture.GetPixelColour(10, 5);
    }

    void Tell(const WString& title, const WString& text) override {
        told.push_back((title + "|" + text).ToUtf8());
    }
    int Ask(const WString&, const WString& text, const std::vector<WString>&) override {
        asked = text.ToUtf8();
        return answer;
    }

    Vision presentation;
    std::vector<std::string> told;
    std::string asked;
    int answer = 1; // overwrite

private:
    WString runPath_;
};

} // namespace

TEST_F(PublishTest, APackedFileNeedsNothingElse) {
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    const Bytes first = Read("out/show.vzp");
    presentation.Save(Name("before.vzn"));
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    EXPECT_EQ(Read("out/show.vzp"), first) << "the same presentation gives the same bytes";
    presentation.Save(Name("after.vzn"));
    EXPECT_EQ(Read("before.vzn"), Read("after.vzn"));
    EXPECT_THAT(FilesIn("out"), ElementsAre("show.vzp"));
    ExpectCompletePackage("out/show.vzp");
}

TEST_F(PublishTest, TheAuthorHearsWhichPresentationsBelongBesideThisOne) {
    using namespace fixture;
    SceneRecord scene{.name = u"A"};
    scene.programs[Birth] = {PlayPresentation(Path("a/lake.vzn")), PlayPresentation(Path("a/lake.vzn"))};
    presentation.Load(Write("menu.vzn", fixture::Presentation{.scenes = {scene}}));
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/menu.vzp"), PublishResult::Done);
    EXPECT_THAT(told,
                ElementsAre("Publish|These presentations are played from this one. Put them beside it:\n"
                            "lake.vzn"));
    told.clear();
    ASSERT_EQ(Publish(PublishType::Template, "out/menu.vzn"), PublishResult::Done);
    EXPECT_THAT(told, testing::IsEmpty());
}

TEST_F(PublishTest, AProgramCarriesThePackageAndCanRun) {
    ASSERT_EQ(Publish(PublishType::ExeFile, "out/show.exe"), PublishResult::Done);
    const Bytes program = Read("out/show.exe");
    EXPECT_EQ(program[4], 1);
    EXPECT_EQ(std::string(program.end() - 4, program.end()), "FCBA");
    EXPECT_EQ(access((native + "/out/show.exe").c_str(), X_OK), 0);
    std::filesystem::rename(native + "/out/show.exe", native + "/out/renamed");
    ExpectCompletePackage("out/renamed");

    Bytes damaged = program;
    damaged[damaged.size() - 5] = 0x7F; // the length
    EXPECT_THROW(presentation.Load(Write("damaged.exe", damaged)), veltroFileException);
}

TEST_F(PublishTest, TheAuthorHearsThatPlayersNeedTheLibrariesOfThisComputer) {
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

/// One file, shown as a picture here and played as a film there.
TEST_F(PublishTest, AnimatedPicturesGoOnPlaying) {
    struct ThreeFrames : MediaPicture {
        ThreeFrames() { bitmap.Create({.width = 20, .height = 10}); }
        Bitmap* NextFrame() override {
            bitmap.FillRect({0, 0, 20, 10}, Colour(0, 0, 50 * ++count));
            return count <= 3 ? &bitmap : nullptr;
        }
        bool IsAnimation() const override { return true; }
        Bitmap bitmap;
        int count = 0;
    };
    SetMediaPictureOpener(
        [](const WString&) -> std::unique_ptr<MediaPicture> { return std::make_unique<ThreeFrames>(); });
    // One white pixel, as the film library reads it.
    Write("a/walk.gif", Bytes{'G', 'I', 'F', '8', '9', 'a', 1, 0, 1, 0, 0x80, 0, 0, 0xFF, 0xFF, 0xFF, 0,  0,
                              0,   ',', 0,   0,   0,   0,   1, 0, 1, 0, 0,    2, 2, 0x44, 1,    0,    ';'});
    using namespace fixture;
    const SceneRecord scene{
        .name = u"A", .actors = {Image(u"Walk", Path("a/walk.gif")), Media(u"Film", Path("a/walk.gif"))}};
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    ASSERT_EQ(Publish(PublishType::CdMenu, "out/menu.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Images/walk.bnk.png", "Media/walk.gif", "menu.vzn"));
    EXPECT_EQ(Read("out/Media/walk.gif"), Read("a/walk.gif"));
    Vision published;
    published.Load(Name("out/menu.vzn"));
    Bank bank;
    ASSERT_TRUE(bank.Load(published.Scenes()[0]->GetActor(0)->GetFileName()));
    EXPECT_EQ(bank.GetItemWidth(2, 0), 20);
    EXPECT_TRUE(published.Scenes()[0]->GetActor(1)->GetFileName().EndsWith(u"walk.gif"));
    SetMediaPictureOpener(nullptr);
}

TEST_F(PublishTest, AFolderKeepsFilesOfOneNameApart) {
    SavePicture("a/lake.png", Colour(255, 0, 0));
    presentation.Scenes()[0]->GetActor(1)->SetFileName(Name("a/lake.png"));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Effects/water__2_.png", "Images/0lake.png", "Images/lake.bmp",
                                            "Images/lake.png", "Sfx/hum.wav", "show.vzn"));
}

/// Sticks, discs and archives leave out or rename what others are called.
TEST_F(PublishTest, FilesInFoldersGetNamesThatLastEverywhere) {
    const std::string tooLong(120, 'a'), cut(96, 'a');
    const std::pair<std::string, std::string> names[] = {
        {"Was ist das?.png", "Was_ist_das_.png"}, {"12:30 \"Uhr\".png", "12_30__Uhr_.png"},
        {"Gr\u00fc\u00dfe.png", "Gr__e.png"},     {"a\\b.png", "a_b.png"},
        {".hidden.png", "_hidden.png"},           {"plain-1_A.png", "plain-1_A.png"},
        {"PLAIN-1_a.png", "0PLAIN-1_a.png"},      {"Gr\u00f6\u00dfe.png", "Gr__e_ee71c312.png"},
        {tooLong + "1.png", cut + ".png"},        {tooLong + "2.png", cut + "_db10c3ab.png"}};
    fixture::SceneRecord scene{.name = u"A"};
    std::vector<std::string> expected{"menu.vzn"};
    int green = 0;
    for (const auto& [name, plain] : names) {
        SavePicture(name, Colour(0, green += 10, 0));
        scene.actors.push_back(fixture::Image(u"Picture", Path(name)));
        expected.push_back("Images/" + plain);
    }
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    presentation.fileName = "My guests";
    for (const PublishType type : {PublishType::CdMenu, PublishType::MultiFile}) {
        ASSERT_EQ(Publish(type, "out/menu.vzn"), PublishResult::Done);
        EXPECT_THAT(FilesIn("out"), testing::UnorderedElementsAreArray(expected));
        Vision published;
        published.Load(Name("out/menu.vzn"));
        EXPECT_EQ(published.fileName, type == PublishType::CdMenu ? "My guests" : "menu") << "its title";
        green = 0;
        for (const Actor* actor : published.Scenes().at(0)->Actors())
            EXPECT_EQ(MiddleOf(actor->GetFileName()), Colour(0, green += 10, 0)) << actor->GetFileName();
        // Scripts may put their names together.
        for (const auto& [name, shade] :
             {std::pair{u"Gr\u00fc\u00dfe.png", 30}, {u"gr\u00f6\u00dfe.png", 80}}) {
            WString composed = name;
            EXPECT_TRUE(SearchForFile(composed, false)) << composed;
            EXPECT_EQ(MiddleOf(composed), Colour(0, shade, 0)) << composed;
        }
    }
}

TEST_F(PublishTest, MidiMusicPlaysWhereNoSynthesiserIs) {
    // A note of a second.
    const std::string song(
        "MThd\0\0\0\6\0\0\0\1\0\x60MTrk\0\0\0\x0d\0\x90\x40\x7f\x81\x40\x80\x40\0\0\xff\x2f\0", 35);
    Write("a/song.mid", Bytes(song.begin(), song.end()));
    std::string error;
    const bool isPlayedHere = platform::MediaDecoder::Open(native + "/a/song.mid", error) != nullptr;
    using namespace fixture;
    SceneRecord scene{.name = u"A", .actors = {Media(u"Film", Path("a/song.mid"))}};
    scene.programs[Birth] = {Sound(0, Path("a/song.mid"))};
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Media/song.mid", "Sfx/song.mid", "show.vzn"))
        << "to be worked on";
    if (!isPlayedHere) {
        EXPECT_EQ(Publish(PublishType::CdMenu, "out/show.vzn"), PublishResult::Reported);
        EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr("song.mid"), HasSubstr("Install"))));
        return;
    }
    {
        const fixture::Room room(2000);
        EXPECT_EQ(Publish(PublishType::CdMenu, "out/show.vzn"), PublishResult::Reported);
    }
    EXPECT_THAT(told, testing::Contains(HasSubstr("no room for this music")));
    ASSERT_EQ(Publish(PublishType::CdMenu, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Media/song.ogg", "Sfx/song.ogg", "show.vzn"));
    Vision published;
    published.Load(Name("out/show.vzn"));
    const std::string sound = NativePath(published.Scenes()[0]->GetActor(0)->GetFileName());
    const auto decoder = platform::MediaDecoder::Open(sound, error);
    ASSERT_TRUE(decoder) << error;
    EXPECT_FALSE(platform::MidiMusic::IsMidi(sound));
    size_t length = 0;
    int loudest = 0;
    for (platform::MediaSound piece; decoder->NextSound(piece); length += piece.samples.size())
        for (const platform::SoundSample& sample : piece.samples) loudest = std::max<int>(loudest, sample[0]);
    EXPECT_NEAR(static_cast<double>(length) / decoder->Info().sampleRate, 1, 0.01);
    EXPECT_GT(loudest, 1000);
}

TEST_F(PublishTest, ATemplateIsAFolderThatOthersFill) {
    struct Thumbnail : SceneThumbnail {
        std::unique_ptr<SceneThumbnail> CopyFor(VisionChapter&) const override { return nullptr; }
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
    EXPECT_FALSE(std::filesystem::exists(native + "/out/new/.card.vzn.published")) << "it is no edition";
    EXPECT_GT(Read("out/new/card.vzn").size(), 32400u) << "its scene has a picture to choose it by";
    std::filesystem::rename(native + "/out/new", native + "/out/moved");
    ExpectCompletePackage("out/moved/card.vzn");
    Vision card;
    card.Load(Name("out/moved/card.vzn"));
    EXPECT_EQ(card.password.mode, PasswordMode::None);
}

TEST_F(PublishTest, APackageKeepsItsOwnFilesBesideItself) {
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    Vision packed;
    packed.Load(Name("out/show.vzp"));
    const WString scores = Name("out/scores.txt");
    EXPECT_EQ(packed.OwnFile("scores.txt"), scores);
    EXPECT_EQ(packed.FindFile("scores.txt"), "scores.txt");
    Write("out/scores.txt", Bytes{'1'});
    EXPECT_EQ(packed.FindFile("scores.txt"), scores);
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
        if (!waits) continue; // it may also be closed before
        ArrivingFiles::Await(NativePath(file));
        EXPECT_EQ(GetFileSize64(file), wave.size());
    }
}

TEST_F(PublishTest, ResultsAreFoundByThePresentationWhereverItIsPlayed) {
    // As discs are all called and mounted.
    const auto place = [this](const char* edition, const char* folder) {
        Vision disc;
        disc.Load(Name(edition));
        disc.SetFolder(WString("c:\\") + folder + "\\"); // it is not there, so it takes no files
        return disc.OwnFile("scores.txt");
    };
    presentation.fileName = "menu";
    presentation.Save(Name("data/menu.vzn")); // from before presentations had identities
    const WString former = place("data/menu.vzn", "disc");
    ASSERT_TRUE(CreateFolderPath(GetPathFolder(former)));
    std::ofstream(NativePath(former)) << "7";

    ASSERT_EQ(Publish(PublishType::CdMenu, "out/menu.vzn"), PublishResult::Done);
    const WString first = place("out/menu.vzn", "disc");
    EXPECT_TRUE(first.StartsWith(u"c:\\menu ")) << first;
    EXPECT_TRUE(FileExists(first)) << "it takes over what there is";
    EXPECT_FALSE(FileExists(former));
    EXPECT_EQ(place("out/menu.vzn", "stick"), first);
    Vision copy;
    copy.Load(Name("out/menu.vzn"));
    EXPECT_EQ(copy.FindFile("scores.txt"), first) << "where new ones can lie beside it";
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/quiz.vzp"), PublishResult::Done);
    Vision quiz;
    quiz.Load(Name("out/quiz.vzp"));
    EXPECT_EQ(quiz.OwnPlace(), GetPathFolder(first)) << "an edition of another name";

    presentation.SetIdentity(Vision::MakeIdentity());
    ASSERT_EQ(Publish(PublishType::CdMenu, "b/menu.vzn"), PublishResult::Done);
    EXPECT_NE(place("b/menu.vzn", "disc"), first);
    EXPECT_FALSE(FileExists(place("b/menu.vzn", "disc")));
    ASSERT_EQ(Publish(PublishType::Template, "out/card.vzn"), PublishResult::Done);
    Vision card;
    card.Load(Name("out/card.vzn"));
    EXPECT_TRUE(card.Identity().IsEmpty()) << "it becomes others' presentations";
}

/// In a folder for all, the first user's file is his.
TEST_F(PublishTest, EachUserOfAFolderHasHisResults) {
    presentation.SetIdentity(Vision::MakeIdentity());
    Write("scores.txt", Bytes{'1'});
    EXPECT_EQ(presentation.OwnFile("scores.txt"), Name("scores.txt"));
    using std::filesystem::perms;
    std::filesystem::permissions(native, perms::all);
    std::filesystem::permissions(native + "/scores.txt", perms::owner_read);
    constexpr uid_t Somebody = 12345, Same = -1;
    const uid_t user = getuid(); // root may write everywhere
    if (user == 0) setresuid(Somebody, Same, Same);
    EXPECT_EQ(presentation.OwnFile("scores.txt"), presentation.OwnPlace() + "scores.txt");
    EXPECT_EQ(presentation.OwnFile("names.txt"), Name("names.txt"));
    EXPECT_EQ(presentation.OwnFile("new\\names.txt"), Name("new/names.txt"));
    if (user == 0) setresuid(user, Same, Same);
}

TEST_F(PublishTest, WhatIsMadeOfATemplateFindsItsFilesFromAnywhere) {
    ASSERT_EQ(Publish(PublishType::Template, "out/card.vzn"), PublishResult::Done);
    Vision card;
    card.Load(Name("out/card.vzn"));
    std::filesystem::create_directory(native + "/mine");
    card.Save(Name("mine/card.vzn"));
    ExpectCompletePackage("mine/card.vzn");
}

TEST_F(PublishTest, WhatIsMadeOfATemplateShowsNoPictureOfAnotherAuthors) {
    PublishSettings settings{.type = PublishType::Template, .fileName = "c:\\templates\\card.vzn"};
    const std::string own = NativePath("c:\\templates");
    std::filesystem::create_directory(own);
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);
    Vision card;
    card.Load(settings.fileName);
    card.Save(Name("out/card.vzn"));
    // On the other author's machine, that is the name of his own folder.
    std::filesystem::remove_all(own);
    std::filesystem::create_directory(own);
    SavePicture("b/lake.png", Colour(255, 0, 0));
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);
    card.Load(Name("out/card.vzn"));
    const VisionChapter& scene = *card.Scenes()[0];
    EXPECT_EQ(MiddleOf(scene.GetActor(0)->GetFileName()), Colour(0, 0, 255)) << "both have it";
    EXPECT_FALSE(FileExists(scene.GetActor(2)->GetFileName()));
}

TEST_F(PublishTest, ATemplateOpensByARelativeName) {
    ASSERT_EQ(Publish(PublishType::Template, "out/show.vzn"), PublishResult::Done);
    std::filesystem::current_path(native);
    Vision published;
    published.Load("out\\show.vzn");
    EXPECT_EQ(MiddleOf(published.Scenes().at(0)->GetActor(0)->GetFileName()), Colour(0, 0, 255));
}

TEST_F(PublishTest, TextsTakeTheirPicturesAlong) {
    SavePicture("lake.png", Colour(255, 0, 0));
    const WString inner = Name("b/lake.png");
    const WString outer = Name("lake.png");
    // Relative to the presentation, one name ends like the other.
    const WString markup = u"|F'Tahoma'20:|X\"b\\lake.png\":1:1A|X\"lake.png\":1:1B";
    fixture::SceneRecord scene{.name = u"A", .actors = {fixture::Text(u"Title", markup.Units())}};
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    for (const WString& gone : {inner, outer}) DeleteFileForced(gone);
    Vision published;
    published.Load(Name("out/show.vzp"));
    published.Scenes()[0]->SetPurgeState(false);
    std::set<int> greens;
    const auto& text = static_cast<const TextActor&>(*published.Scenes()[0]->GetActor(0));
    for (const ActorFile& file : text.GetFiles()) greens.insert(MiddleOf(file.name).Green());
    EXPECT_THAT(greens, ElementsAre(0, 255));

    presentation.Load(Name("show.vzn"));
    EXPECT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Reported);
    EXPECT_THAT(
        told, ElementsAre(AllOf(HasSubstr(ShownPath(inner).ToUtf8()), HasSubstr(ShownPath(outer).ToUtf8()))));
}

TEST_F(PublishTest, EachModelHasItsOwnFolder) {
    for (const char* folder : {"car", "house"}) {
        const std::string place = folder;
        std::filesystem::create_directory(native + "/" + place);
        Write(place + "/model.lwo", Bytes{1, 2, 3});
        Write(place + "/0model.lwo", Bytes{1, 2, 3});
    }
    SavePicture("car/skin.png", Colour(255, 0, 0));
    SavePicture("house/skin.png", Colour(0, 0, 255));
    SavePicture("wood.png", Colour(0, 255, 0));
    for (const bool again : {false, true}) {
        PackageFiles files(Name("out") + "\\");
        files.Add(Name("wood.png"), "Images");
        files.AddWithOwnFolder(Name("car/model.lwo"), {Name("car/skin.png"), Name("wood.png")},
                               "Threed\\lwo\\model");
        files.AddWithOwnFolder(Name("house/model.lwo"), {Name("house/skin.png"), Name("wood.png")},
                               "Threed\\lwo\\model");
        files.AddWithOwnFolder(Name("car/0model.lwo"), {}, "Threed\\lwo\\0model");
        EXPECT_THAT(files.Failed(), ElementsAre());
        EXPECT_EQ(files.Names().at(Name("house/model.lwo")), "Threed\\lwo\\0model\\model.lwo") << again;
        EXPECT_THAT(FilesIn("out"), ElementsAre("Images/wood.png", "Threed/lwo/00model/0model.lwo",
                                                "Threed/lwo/0model/model.lwo", "Threed/lwo/0model/skin.png",
                                                "Threed/lwo/0model/wood.png", "Threed/lwo/model/model.lwo",
                                                "Threed/lwo/model/skin.png", "Threed/lwo/model/wood.png"));
        EXPECT_EQ(MiddleOf(Name("out/Threed/lwo/0model/skin.png")), Colour(0, 0, 255));
    }
}

TEST_F(PublishTest, TexturesOfOneNameKeepTheirFolders) {
    for (const char* folder : {"car/maps", "car/maps2", "art"})
        std::filesystem::create_directories(native + "/" + folder);
    Write("car/model.lwo", Bytes{1, 2, 3});
    int green = 0;
    for (const char* name :
         {"car/hull.png", "car/maps/sub.png", "car/maps2/sub.png", "sub.png", "art/sub.png"})
        SavePicture(name, Colour(0, green += 40, 0));
    PackageFiles files(Name("out") + "\\");
    const WString outside = Name("car") + "\\..\\sub.png";
    files.AddWithOwnFolder(Name("car/model.lwo"),
                           {Name("car/hull.png"), Name("car/gone.png"), Name("car/maps/sub.png"),
                            Name("car/maps2/sub.png"), outside, Name("art/sub.png")},
                           "Threed\\lwo\\model");
    EXPECT_THAT(FilesIn("out"), ElementsAre("Threed/lwo/model/hull.png", "Threed/lwo/model/maps/sub.png",
                                            "Threed/lwo/model/maps2/sub.png", "Threed/lwo/model/model.lwo",
                                            "Threed/lwo/model/sub.png"));
    EXPECT_EQ(MiddleOf(Name("out/Threed/lwo/model/sub.png")), Colour(0, 160, 0)) << "the first one";
    EXPECT_THAT(files.MissingCompanions(), ElementsAre(Name("car/gone.png")));
    EXPECT_THAT(files.Replaced(), ElementsAre(Name("art/sub.png")));
    EXPECT_THAT(files.Missing(), ElementsAre());
    EXPECT_EQ(asked, "") << "nobody has to look for what a model can do without";
    EXPECT_EQ(files.Names().at(Name("car/model.lwo")), "Threed\\lwo\\model\\model.lwo");
}

TEST_F(PublishTest, OnlyMediaAreTakenAlong) {
    // As a presentation of somebody else may name them.
    const std::string secret = "-----BEGIN KEY-----\n" + std::string(2000, 'k');
    const Bytes bytes(secret.begin(), secret.end());
    using namespace fixture;
    SceneRecord scene{.name = u"A"};
    for (const char* name : {"id_rsa", "notes.txt", "empty.png"})
        scene.actors.push_back(Image(u"Hidden", Write(name, name[0] == 'e' ? Bytes() : bytes).Units()));
    const Bytes drawing = {1, 0, 9, 0, 0, 3, 12, 0, 0, 0, 0, 0, 3, 0, 0, 0, 0, 0, 3, 0, 0, 0, 0, 0};
    scene.actors.push_back(Image(u"Drawing", Write("drawing.wmf", drawing).Units()));
    scene.programs[Birth] = {Sound(0, Path("notes.txt")), ChangeImage(u"Hidden", Path("a/hum.wav"))};
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    EXPECT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Reported);
    EXPECT_THAT(FilesIn("out"), ElementsAre()) << "and what is unfinished goes";
    ASSERT_EQ(told.size(), 1u);
    const std::string& report = told[0];
    const size_t empty = report.find("These files are empty:"), failed = report.find("cannot be shown");
    EXPECT_LT(empty, report.find("empty.png"));
    EXPECT_LT(report.find("empty.png"), failed);
    for (const char* name : {"id_rsa", "notes.txt", "hum.wav"}) EXPECT_GT(report.find(name), failed) << name;
}

/// What a program opens and reads, and pictures that stand somewhere in a text.
TEST_F(PublishTest, FilesComeAlongThatCommandsAndScriptsName) {
    std::filesystem::create_directories(native + "/texts");
    std::filesystem::create_directories(native + "/.keys");
    for (const char* name : {"quiz.txt", "texts/answers.txt", "manual.pdf", "scores.txt", ".keys/id"})
        Write(name, Bytes{'"', 'x', '"'});
    SavePicture("wood.png", Colour(0, 50, 0));
    SavePicture("leaf.png", Colour(0, 90, 0));
    SavePicture("h\u00FCtte1.png", Colour(0, 95, 0));
    SavePicture("a/moon.png", Colour(0, 0, 50));
    SavePicture("b/moon.png", Colour(0, 0, 100));
    using namespace fixture;
    SceneRecord scene{.name = u"A", .actors = {Image(u"Picture", Path("b/lake.png"))}};
    scene.programs[Birth] = {
        fixture::Variable(6, u"question", u"", u"(From TextBox)", u"quiz.txt"),
        fixture::Variable(6, u"answer", u"", u"(From TextBox)", u"\"" + Path("texts/answers.txt") + u"\""),
        fixture::Variable(5, u"score", u"", u"(From TextBox)", u"scores.txt"),
        fixture::Variable(6, u"score", u"", u"(From TextBox)", u"scores.txt"),
        Execute(Path("manual.pdf")),
        Execute(Path(".keys/id")),
        ChangeText(u"Title", u"|X\"" + Path("wood.png") + u"\":1:1Wood")};
    fixture::Presentation record{.scenes = {scene}};
    presentation.Load(Write("show.vzn", record));
    presentation.scripts.Set(
        "Moon", ScriptText::Store(
                    "Moon", "\"Picture\".change(\"" + Name("a/moon.png") + "\"); x = '" + Name("b/moon.png") +
                                u"'; y = \"leaf.png wood.png h\u00FCtte1.png\"; z = \"b/\" + n"));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"),
                ElementsAre("Images/0moon.png", "Images/h_tte1.png", "Images/lake.png", "Images/leaf.png",
                            "Images/moon.png", "Images/wood.png", "Other/answers.txt", "Other/manual.pdf",
                            "Other/quiz.txt", "show.vzn"));
    EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr("stay behind"), HasSubstr("id"))));

    std::filesystem::rename(native + "/out", native + "/elsewhere");
    for (const char* gone : {"a", "b", "texts", "quiz.txt", "manual.pdf", "wood.png"})
        std::filesystem::remove_all(native + "/" + gone);
    Vision published;
    published.Load(Name("elsewhere/show.vzn"));
    const ambrel::Program& birth = *published.Scenes()[0]->programs.FindProgram(event::Birth);
    for (const int command : {0, 1})
        EXPECT_TRUE(FileExists(
            published.FindFile(WithoutQuotes(birth.GetCommandPtr(command)->Text(CommandField::FileName)))));
    EXPECT_EQ(birth.GetCommandPtr(2)->Text(CommandField::FileName), "scores.txt");
    EXPECT_TRUE(FileExists(published.FindFile(birth.GetCommandPtr(4)->Text(CommandField::Path))));
    EXPECT_EQ(birth.GetCommandPtr(6)->Text(CommandField::NewText), "|X\"Images/wood.png\":1:1Wood");
    EXPECT_EQ(ScriptText::Read(*published.scripts.Find("Moon")).body,
              "\"Picture\".change(\"Images/moon.png\"); x = 'Images/0moon.png'; y = \"leaf.png wood.png "
              "Images/h_tte1.png\"; z = \"b/\" + n");
    WString composed = u"h\u00FCtte" + WString(1) + u".png";
    EXPECT_TRUE(SearchForFile(composed, false)) << "a script puts its name together";
}

TEST_F(PublishTest, ANewEditionReplacesTheLastOne) {
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    Write("out/Images/guest.png", Bytes{1});
    Write("out/notes.txt", Bytes{1});
    SavePicture("a/lake.bmp", Colour(9, 9, 9)); // the same file, touched up
    SavePicture("b/sea.png", Colour(0, 9, 0));
    presentation.Scenes()[0]->GetActor(2)->SetFileName(Name("b/sea.png"));
    presentation.Scenes()[0]->programs.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    const std::vector<std::string> files = FilesIn("out");
    EXPECT_THAT(files, ElementsAre("Effects/water__2_.png", "Images/guest.png", "Images/lake.bmp",
                                   "Images/sea.png", "notes.txt", "show.vzn"));
    EXPECT_EQ(Read("out/Images/lake.bmp"), Read("a/lake.bmp"));
    EXPECT_FALSE(std::filesystem::exists(native + "/out/Sfx"));

    const Bytes last = Read("out/show.vzn");
    presentation.Scenes()[0]->GetActor(1)->SetFileName(Name("b/gone.png"));
    EXPECT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Reported);
    EXPECT_EQ(Publish(PublishType::MultiFile, "new/folder/show.vzn"), PublishResult::Reported);
    EXPECT_EQ(FilesIn("out"), files);
    EXPECT_EQ(Read("out/show.vzn"), last);
    EXPECT_FALSE(std::filesystem::exists(native + "/new"));
}

TEST_F(PublishTest, WhatOthersMadeOrChangedStays) {
    std::filesystem::create_directories(native + "/out/Images");
    SavePicture("out/Images/guest.png", Colour(1, 1, 1));
    presentation.scripts.Set("Guest", ScriptText::Store("Guest", "x = \"guest.png\""));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    SavePicture("out/Images/lake.png", Colour(2, 2, 2)); // touched up where it lies
    const Bytes touched = Read("out/Images/lake.png");
    presentation.Scenes()[0]->programs.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(asked, HasSubstr("already a presentation"));
    const std::vector<std::string> files = FilesIn("out");
    EXPECT_THAT(files, ElementsAre("Effects/water__2_.png", "Images/0lake.png", "Images/guest.png",
                                   "Images/lake.bmp", "Images/lake.png", "show.vzn"));
    EXPECT_EQ(Read("out/Images/lake.png"), touched);

    presentation.Save(Name("out/show.vzn")); // somebody works on the edition
    answer = 0;
    EXPECT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Cancelled);
    EXPECT_THAT(asked, HasSubstr("changed since"));
    answer = 1;
    std::filesystem::remove(native + "/out/.show.vzn.published");
    presentation.Scenes()[0]->backgroundEffect.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_EQ(FilesIn("out"), files) << "nobody knows whose they are";

    // A list may come from anywhere.
    Write("precious", Bytes{});
    const std::string list = "0 0 0 ../precious\n0 0 0 " + native + "/precious\n";
    Write("out/.show.vzn.published", Bytes(list.begin(), list.end()));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_TRUE(std::filesystem::exists(native + "/precious"));
}

TEST_F(PublishTest, NewEditionsReadTheDataThatOthersChangedThere) {
    const auto write = [this](const char* file, std::string_view text) {
        Write(file, Bytes(text.begin(), text.end()));
    };
    using namespace fixture;
    SceneRecord scene{.name = u"A"};
    scene.programs[Birth] = {fixture::Variable(6, u"price", u"", u"(From TextBox)", u"prices.txt")};
    write("prices.txt", "149.90");
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    for (const char* price : {"155", "159.90"}) {
        write("out/Other/prices.txt", price);
        ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
        EXPECT_THAT(FilesIn("out"), ElementsAre("Other/prices.txt", "show.vzn"));
        const Bytes kept = Read("out/Other/prices.txt");
        EXPECT_EQ(std::string(kept.begin(), kept.end()), price);
    }
    // The author takes the changes over, and others go on there.
    write("prices.txt", "159.90");
    for (const char* price : {"159.90", "165"}) {
        write("out/Other/prices.txt", price);
        ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
        EXPECT_THAT(FilesIn("out"), ElementsAre("Other/prices.txt", "show.vzn")) << price;
    }
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/board.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Other/prices.txt", "board.vzn", "show.vzn"))
        << "another work reads them, too";
    EXPECT_THAT(told, ElementsAre());

    write("prices.txt", "139.90 79.50"); // the author's are new, too
    for (int edition = 0; edition < 2; ++edition) {
        ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
        EXPECT_THAT(FilesIn("out"),
                    ElementsAre("Other/0prices.txt", "Other/prices.txt", "board.vzn", "show.vzn"));
        EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr("does without"), HasSubstr("prices.txt"))));
    }
}

/// Somebody opened the edition and saved his own work beside it.
TEST_F(PublishTest, WhatAWorkBesideTheEditionShowsStays) {
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    Vision work;
    work.Load(Name("out/show.vzn"));
    work.Scenes()[0]->GetActor(2)->SetFileName("@Template");
    work.Scenes()[0]->programs.Clear();
    work.Save(Name("out/work.vzn"));
    for (const int actor : {0, 1, 2}) presentation.Scenes()[0]->GetActor(actor)->SetFileName("@Template");
    presentation.Scenes()[0]->programs.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"),
                ElementsAre("Effects/water__2_.png", "Images/lake.bmp", "show.vzn", "work.vzn"));
}

/// Its names may be spelled otherwise, and models bring their pictures along without naming them here.
TEST_F(PublishTest, NewEditionsLeaveTheFilesOfWorksBesideThem) {
    const auto publish = [this](std::initializer_list<const char*> files) {
        PublishedFolder folder(Name("out/show.vzn"));
        for (const char* name : files) {
            const std::filesystem::path file = NativePath(folder.BuildFolder()) + name;
            std::filesystem::create_directories(file.parent_path());
            std::ofstream(file) << name;
        }
        folder.MoveIn();
    };
    publish({"show.vzn", "Images/Lake.png", "Images/sea.png", "Threed/lwo/car/car.lwo",
             "Threed/lwo/car/maps/skin.png"});
    using namespace fixture;
    const SceneRecord scene{.name = u"A",
                            .actors = {Image(u"Lake", u"images\\LAKE.png"),
                                       Image(u"Elsewhere", u"photos\\Images\\sea.png"),
                                       Threed(u"Car", u"Threed\\lwo\\car\\car.lwo")}};
    Write("out/work.vzn", fixture::Presentation{.scenes = {scene}});
    {
        const PublishedFolder next(Name("out/show.vzn"));
        EXPECT_TRUE(next.IsTaken("Images\\Lake.png", Name("a/lake.bmp"))) << "another picture of this name";
        EXPECT_FALSE(next.IsTaken("Images\\sea.png", Name("a/lake.bmp")));
    }
    publish({"show.vzn"});
    EXPECT_THAT(FilesIn("out"), ElementsAre("Images/Lake.png", "Threed/lwo/car/car.lwo",
                                            "Threed/lwo/car/maps/skin.png", "show.vzn", "work.vzn"));

    publish({"show.vzn", "Images/far.png", "Images/sea.png"});
    Write("out/work.vzn",
          fixture::Presentation{
              .scenes = {{.name = u"A", .actors = {Image(u"Far", Path("out/Images/far.png"))}}}});
    publish({"show.vzn", "Images/sea.png"});
    EXPECT_TRUE(FileExists(Name("out/Images/far.png"))) << "the work was moved there";
    // Longer than it is, as one that another program is writing anew.
    std::filesystem::create_symlink("/sys/kernel/mm/transparent_hugepage/enabled",
                                    native + "/out/locked.vzn");
    publish({"show.vzn"});
    EXPECT_TRUE(FileExists(Name("out/Images/sea.png"))) << "it may belong to one that cannot be read now";
}

/// As the name goes that is offered first: the author's own media lie in the same folder.
TEST_F(PublishTest, WhatTheAuthorHasInTheFolderStaysHis) {
    const Bytes work = Read("show.vzn");
    presentation.fileName = "show";
    Write("out/show", Bytes{1});
    answer = 2; // rename
    desktop.fileAnswers = {{{native + "/show.vzn"}, 0}, {{native + "/out/new show"}, 0}};
    ASSERT_EQ(Publish(PublishType::ExeFile, "out/show"), PublishResult::Done);
    EXPECT_THAT(told, testing::Contains(HasSubstr("must not replace the presentation")));
    EXPECT_EQ(Read("show.vzn"), work);
    EXPECT_THAT(FilesIn("out"), ElementsAre("new show", "show"));
    answer = 1;

    std::filesystem::create_directories(native + "/Images");
    SavePicture("Images/lake.png", Colour(1, 1, 1));
    const Bytes own = Read("Images/lake.png");
    Actor& actor = *presentation.Scenes()[0]->GetActor(2);
    actor.SetFileName(Name("Images/lake.png"));
    ASSERT_EQ(Publish(PublishType::MultiFile, "show published.vzn"), PublishResult::Done);
    actor.SetFileName(Name("b/lake.png"));
    ASSERT_EQ(Publish(PublishType::MultiFile, "show published.vzn"), PublishResult::Done);
    EXPECT_EQ(Read("Images/lake.png"), own);
    // Two presentations may share the folder, and what is the same in both.
    const size_t files = FilesIn("Images").size();
    ASSERT_EQ(Publish(PublishType::MultiFile, "second.vzn"), PublishResult::Done);
    EXPECT_EQ(FilesIn("Images").size(), files);
    actor.SetFileName("@Template");
    presentation.Scenes()[0]->programs.Clear();
    ASSERT_EQ(Publish(PublishType::MultiFile, "second.vzn"), PublishResult::Done);
    EXPECT_EQ(FilesIn("Images").size(), files);
    ExpectCompletePackage("show published.vzn");
}

TEST_F(PublishTest, TheAuthorHearsWhyNothingCanBeWritten) {
    for (const PublishType type : {PublishType::SingleFile, PublishType::MultiFile, PublishType::ExeFile}) {
        EXPECT_EQ(Publish(type, "a/hum.wav/show"), PublishResult::Reported);
        EXPECT_THAT(told.back(), AllOf(HasSubstr("a/hum.wav/show"), HasSubstr("Not a directory")));
    }
    // Nobody can even look there.
    EXPECT_THROW(
        PublishedFolder(WString(platform::StoredPath(native + "/" + std::string(300, 'a') + "/Index.htm"))),
        veltroFileException);
}

TEST_F(PublishTest, WhatADiscNoLongerGivesIsNotTheSameFile) {
    const auto name = [this](const char* file) { return WString(platform::StoredPath(native + file)); };
    for (const char* file : {"/one.txt", "/other.txt"})
        std::filesystem::create_symlink("/proc/self/mem", native + file); // its start can never be read
    EXPECT_FALSE(HaveSameContents(name("/one.txt"), name("/other.txt"), {}));
}

TEST_F(PublishTest, ActorsStayHoweverLargeTheyAre) {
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
            EXPECT_EQ(shownActors(*loaded), all) << "let go and loaded again";
        }
    }
}

TEST_F(PublishTest, AnUnpackedPresentationLeavesNothingBehind) {
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    Vision published;
    published.Load(Name("out/show.vzp"));
    const WString first = published.GetFolder();
    EXPECT_TRUE(DirExists(first));
    published.Load(Name("out/show.vzp"));
    EXPECT_FALSE(DirExists(first));
    const WString second = published.GetFolder();
    published.Reset();
    EXPECT_FALSE(DirExists(second));
    EXPECT_FALSE(CurrentFolder().IsEmpty());
}

TEST_F(PublishTest, AMissingFileIsNamedAndTheOldPublicationStays) {
    Write("out/show.vzp", Bytes{1, 2, 3});
    std::filesystem::remove(native + "/b/lake.png");
    EXPECT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Reported);
    EXPECT_THAT(told, ElementsAre(HasSubstr("lake.png")));
    EXPECT_EQ(Read("out/show.vzp"), (Bytes{1, 2, 3}));
    answer = 0;
    EXPECT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Cancelled);
    EXPECT_EQ(Publish(PublishType::SingleFile, "out"), PublishResult::UnusableName);
}

TEST_F(PublishTest, APasswordGuardsTheEditorAndIfWantedThePlayers) {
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
        void PasswordRefused(Vision&) override { refused = true; }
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
        // Saved again, it still knows its password.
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
        EXPECT_TRUE(load(name, {})) << name << ": players ask, too";
    }
}

TEST_F(PublishTest, TheWatermarkStandsInTheCornerWhileThePresentationPlays) {
    SavePicture("mark.png", Colour(255, 255, 0));
    PublishSettings settings{.type = PublishType::SingleFile, .fileName = Name("out/show.vzp")};
    settings.customWatermark = true;
    settings.watermarkName = Name("mark.png");
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);

    struct Program : ClientHandler {
        bool ClientPass() override {
            DeleteQueuedObjects();
            if (++passes == 10) seen[0] = pixel(480 - 15);
            if (passes == 10) vscreen.viewY = 420 - vscreen.canvasHeight; // less is seen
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

    // It may be lost on the way.
    DeleteFileForced(published.GetFolder() + "mark.png");
    program.passes = 0;
    SetClientHandler(&program);
    EXPECT_TRUE(published.Play());
    SetClientHandler(nullptr);
    vscreen.viewY = 0;
}
