/*
 * Publishes small presentations and checks which files come out, what they contain and what the
 * user is told. A test usually saves some files, writes a fixture presentation that names them,
 * loads it, calls Publish and compares the complete list of files in the output folder. Many tests
 * then delete originals and load the result, to see whether it can live from its own copies.
 * Messages collect in told during a test. Two tests about models do without a presentation and
 * call PackageFiles directly.
 */
#include "engine/presentation/publishing/PackageFiles.h"

#include "engine/actors/TextActor.h"
#include "engine/commands/data/TableText.h"
#include "engine/display/Bank.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/host/files/FileSearch.h"
#include "engine/presentation/tests/PublishTest.h"
#include "platform/media/MediaDecoder.h"
#include "platform/media/MidiMusic.h"
#include "tests/support/Room.h"

using namespace ambrel;

namespace {

/// Tests which files are published with a presentation, and under which names.
class PackageFilesTest : public PublishTest {};

} // namespace

/// The same file is used by a picture actor and by a film actor.
TEST_F(PackageFilesTest, PublishedAnimationsStillPlay) {
    // Acts as a film of three pictures, 20 by 10 pixels, with the blue values 50, 100 and 150.
    // NextFrame draws them all into the same bitmap, so a returned pointer shows a picture only
    // until the following call. The fourth call raises count to 4 and returns null, which marks
    // the end.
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
    // A GIF file with one white pixel, for the library that reads films.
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
    // 20 is the width of the ThreeFrames bitmap, while the GIF file has only one pixel. Item 2,
    // counted from 0, is the third frame, so the bank must hold the whole film and not just its
    // first picture.
    EXPECT_EQ(bank.GetItemWidth(2, 0), 20);
    EXPECT_TRUE(published.Scenes()[0]->GetActor(1)->GetFileName().EndsWith(u"walk.gif"));
    // The opener was set through a free function and does not belong to the test object, so it
    // would stay in place for later tests in the same process.
    SetMediaPictureOpener(nullptr);
}

TEST_F(PackageFilesTest, FilesWithTheSameNameGetDifferentPublishedNames) {
    SavePicture("a/lake.png", Colour(255, 0, 0));
    presentation.Scenes()[0]->GetActor(1)->SetFileName(Name("a/lake.png"));
    // Publishing twice into the same folder must give the same names. If files left by the first
    // run counted as taken, the second run would have to choose something other than 0lake.png.
    // lake.bmp needs no prefix because its extension differs.
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Effects/water__2_.png", "Images/0lake.png", "Images/lake.bmp",
                                            "Images/lake.png", "Sfx/hum.wav", "show.vzn"));
}

/// Memory sticks, discs and archives may drop or rename files with special characters in their names.
TEST_F(PackageFilesTest, PublishedFileNamesContainOnlyPlainCharacters) {
    // Names are cut to 96 characters before the extension. The two long names differ only in their
    // 121st character, so the cut makes them equal and the second one needs a suffix.
    const std::string tooLong(120, 'a'), cut(96, 'a');
    // The order matters, because the first file to claim a name keeps it. plain-1_A.png and
    // PLAIN-1_a.png clash, since case is ignored, and the later one gets a leading 0. The eighth
    // name turns into Gr__e.png like the third, but as its characters had to be changed, it gets a
    // suffix instead. Each special letter becomes one underscore, however many bytes it takes in
    // UTF-8.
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
        // Every picture gets its own shade of green, from 10 to 100 in steps of 10, so that the
        // colour tells later which source a published file came from.
        SavePicture(name, Colour(0, green += 10, 0));
        scene.actors.push_back(fixture::Image(u"Picture", Path(name)));
        expected.push_back("Images/" + plain);
    }
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    presentation.files.title = "My guests";
    for (const PublishType type : {PublishType::CdMenu, PublishType::MultiFile}) {
        ASSERT_EQ(Publish(type, "out/menu.vzn"), PublishResult::Done);
        EXPECT_THAT(FilesIn("out"), testing::UnorderedElementsAreArray(expected));
        Vision published;
        published.Load(Name("out/menu.vzn"));
        // Only the disc menu keeps the title that was set above. With the other type, the title is
        // the name of the published file without its extension.
        EXPECT_EQ(published.files.title, type == PublishType::CdMenu ? "My guests" : "menu")
            << "title of the presentation";
        green = 0;
        for (const Actor* actor : published.Scenes().at(0)->Actors())
            EXPECT_EQ(MiddleOf(actor->GetFileName()), Colour(0, green += 10, 0)) << actor->GetFileName();
        // Scripts may put the names of pictures together from parts.
        for (const auto& [name, shade] :
             {std::pair{u"Gr\u00fc\u00dfe.png", 30}, {u"gr\u00f6\u00dfe.png", 80}}) {
            // Both files were published under changed names, so the search has to start from the
            // original ones. The second is written with a small g here, as case must not matter.
            // The shades follow from the places in the list: third gives 30, eighth gives 80.
            WString composed = name;
            EXPECT_TRUE(SearchForFile(composed, false)) << composed;
            EXPECT_EQ(MiddleOf(composed), Colour(0, shade, 0)) << composed;
        }
    }
}

/// Publishing renames pictures, but scripts may put the original names together from parts.
TEST_F(PackageFilesTest, PublishedScriptsFindPicturesByTheirOriginalNames) {
    std::filesystem::create_directories(native + "/images");
    const std::pair<std::string, int> pictures[] = {{"a/1.png", 10},        {"1.png", 20},
                                                    {"b/2 \u00fc.png", 30}, {"images/3.png", 40},
                                                    {"a/3.png", 50},        {"b/4.png", 60}};
    using namespace fixture;
    // Publishing adds a/3.png before images/3.png, but the name "3.png" must still mean images/3.png.
    SceneRecord scene{.name = u"A", .actors = {Image(u"First", Path("a/3.png"))}};
    for (const auto& [file, shade] : pictures) {
        SavePicture(file, Colour(0, shade, 0));
        scene.actors.push_back(Image(u"Picture", Path(file)));
    }
    // What each name must find: 1.png is the file beside the presentation (20) and not a/1.png
    // (10), 3.png is the one in images (40), and 4.png is found in b because no other folder has
    // one.
    const std::pair<const char*, int> names[] = {{"1.png", 20}, {"a/1.png", 10},      {"2 \u00fc.png", 30},
                                                 {"3.png", 40}, {"images/3.png", 40}, {"a/3.png", 50},
                                                 {"4.png", 60}, {"b/4.png", 60}};
    const auto expectNames = [&names](const char* place) {
        for (const auto& [name, shade] : names) {
            WString composed = WString::FromUtf8(name);
            EXPECT_TRUE(SearchForFile(composed, false)) << place << ": " << name;
            EXPECT_EQ(MiddleOf(composed), Colour(0, shade, 0)) << place << ": " << name;
        }
    };
    const std::pair<PublishType, const char*> forms[] = {{PublishType::MultiFile, "out/multi.vzn"},
                                                         {PublishType::SingleFile, "out/single.vzp"},
                                                         {PublishType::CdMenu, "out/disc/menu.vzn"}};
    const WString home = Write("show.vzn", fixture::Presentation{.scenes = {scene}});
    presentation.Load(home);
    expectNames("at home");
    for (const auto& [type, name] : forms) ASSERT_EQ(Publish(type, name), PublishResult::Done) << name;
    // All three forms have to be published before this point, because their sources are deleted
    // here. The names must then be found among the published files.
    for (const char* gone : {"a", "b", "images", "1.png"}) std::filesystem::remove_all(native + "/" + gone);
    for (const auto& [type, name] : forms) {
        presentation.Load(Name(name));
        expectNames(name);
    }

    // A published presentation can be edited and published again, and its scenes can be added to others.
    std::filesystem::create_directories(native + "/again");
    // Saving and loading a published presentation must keep the original names, or the next
    // publishing could not pass them on.
    presentation.Load(Name("out/multi.vzn"));
    presentation.Save(Name("out/saved.vzn"));
    presentation.Load(Name("out/saved.vzn"));
    ASSERT_EQ(Publish(PublishType::MultiFile, "again/multi.vzn"), PublishResult::Done);
    presentation.Load(Name("again/multi.vzn"));
    expectNames("published again");
    presentation.Reset();
    presentation.Load(Write("other.vzn", fixture::Presentation{.scenes = {{.name = u"Other"}}}));
    // Merge adds the scenes of a published presentation to one that knows none of these pictures,
    // so the original names must come along with the scenes.
    presentation.Merge(Name("out/multi.vzn"));
    expectNames("joined");
    ASSERT_EQ(Publish(PublishType::MultiFile, "again/joined.vzn"), PublishResult::Done);
    std::filesystem::remove_all(native + "/out");
    presentation.Load(Name("again/joined.vzn"));
    expectNames("joined and published");
}

TEST_F(PackageFilesTest, MidiMusicOnPublishedDiscsIsConvertedToSound) {
    // A MIDI file with one note that lasts one second.
    const std::string song(
        "MThd\0\0\0\6\0\0\0\1\0\x60MTrk\0\0\0\x0d\0\x90\x40\x7f\x81\x40\x80\x40\0\0\xff\x2f\0", 35);
    // song is built with an explicit length, because the zero bytes in the literal would otherwise
    // end the string early.
    Write("a/song.mid", Bytes(song.begin(), song.end()));
    std::string error;
    // Not every machine can play MIDI files. The result decides how the test goes on: without a
    // decoder, publishing a disc must end with a message about installing something, and the test
    // stops there.
    const bool isPlayedHere = platform::MediaDecoder::Open(native + "/a/song.mid", error) != nullptr;
    using namespace fixture;
    SceneRecord scene{.name = u"A", .actors = {Media(u"Film", Path("a/song.mid"))}};
    scene.programs[Birth] = {Sound(0, Path("a/song.mid"))};
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Media/song.mid", "Sfx/song.mid", "show.vzn"))
        << "MIDI files stay as they are if the presentation can be edited";
    if (!isPlayedHere) {
        EXPECT_EQ(Publish(PublishType::CdMenu, "out/show.vzn"), PublishResult::Reported);
        EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr("song.mid"), HasSubstr("Install"))));
        return;
    }
    {
        // The block limits the effect of Room to one publishing. It must end before the next one,
        // which converts the same song and has to succeed.
        const fixture::Room room(2000);
        EXPECT_EQ(Publish(PublishType::CdMenu, "out/show.vzn"), PublishResult::Reported);
    }
    EXPECT_THAT(told, testing::Contains(HasSubstr("not enough space to convert this music")));
    ASSERT_EQ(Publish(PublishType::CdMenu, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"), ElementsAre("Media/song.ogg", "Sfx/song.ogg", "show.vzn"));
    Vision published;
    published.Load(Name("out/show.vzn"));
    const std::string sound = NativePath(published.Scenes()[0]->GetActor(0)->GetFileName());
    const auto decoder = platform::MediaDecoder::Open(sound, error);
    ASSERT_TRUE(decoder) << error;
    // This point is reached only where MIDI files can be played, so the decoder would also open a
    // song that was merely renamed to .ogg. Opening it does not prove a conversion, hence this
    // check.
    EXPECT_FALSE(platform::MidiMusic::IsMidi(sound));
    size_t length = 0;
    int loudest = 0;
    // Decodes piece by piece until no sound is left. The size of a piece is added to the length
    // after the inner loop has searched it for the highest value of the first channel.
    for (platform::MediaSound piece; decoder->DecodeNextSound(piece); length += piece.samples.size())
        for (const platform::SoundSample& sample : piece.samples) loudest = std::max<int>(loudest, sample[0]);
    // Samples divided by the rate give seconds. At 44100 samples per second, for example, lengths
    // from 43659 to 44541 are accepted.
    EXPECT_NEAR(static_cast<double>(length) / decoder->Info().sampleRate, 1, 0.01);
    EXPECT_GT(loudest, 1000);
}

TEST_F(PackageFilesTest, PicturesInTextsArePublished) {
    SavePicture("lake.png", Colour(255, 0, 0));
    const WString inner = Name("b/lake.png");
    const WString outer = Name("lake.png");
    // One of the file names is the end of the other.
    const WString markup = u"|F'Tahoma'20:|X\"b\\lake.png\":1:1A|X\"lake.png\":1:1B";
    // Replacing the text lake.png wherever it occurs would also change the end of b\lake.png, so
    // publishing must treat each name as a whole.
    fixture::SceneRecord scene{.name = u"A", .actors = {fixture::Text(u"Title", markup.Utf16Text())}};
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    ASSERT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Done);
    for (const WString& gone : {inner, outer}) DeleteFileForced(gone);
    Vision published;
    published.Load(Name("out/show.vzp"));
    published.Scenes()[0]->SetPurgeState(false);
    // lake.png was saved in red, so its green is 0, and 255 belongs to b/lake.png. A set drops
    // duplicates: if both names led to the same picture, only one number would be left.
    std::set<int> greens;
    const auto& text = static_cast<const TextActor&>(*published.Scenes()[0]->GetActor(0));
    for (const ActorFile& file : text.GetFiles()) greens.insert(MiddleOf(file.name).Green());
    EXPECT_THAT(greens, ElementsAre(0, 255));

    presentation.Load(Name("show.vzn"));
    EXPECT_EQ(Publish(PublishType::SingleFile, "out/show.vzp"), PublishResult::Reported);
    EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr(PathForDisplay(inner).ToUtf8()),
                                        HasSubstr(PathForDisplay(outer).ToUtf8()))));
}

TEST_F(PackageFilesTest, EachModelHasItsOwnFolder) {
    for (const char* folder : {"car", "house"}) {
        const std::string place = folder;
        std::filesystem::create_directory(native + "/" + place);
        Write(place + "/model.lwo", Bytes{1, 2, 3});
        Write(place + "/0model.lwo", Bytes{1, 2, 3});
    }
    SavePicture("car/skin.png", Colour(255, 0, 0));
    SavePicture("house/skin.png", Colour(0, 0, 255));
    SavePicture("wood.png", Colour(0, 255, 0));
    // The second round packs into the folder that the first one filled. A new PackageFiles must
    // arrive at the same names, so files that are already there must not count as clashes.
    for (const bool again : {false, true}) {
        PackageFiles files(Name("out") + "\\");
        files.Add(Name("wood.png"), "Images");
        // Companions are stored beside their model, so wood.png is copied into both model folders
        // although Images has it already.
        files.AddFileWithCompanions(Name("car/model.lwo"), {Name("car/skin.png"), Name("wood.png")},
                                    "Threed\\lwo\\model");
        files.AddFileWithCompanions(Name("house/model.lwo"), {Name("house/skin.png"), Name("wood.png")},
                                    "Threed\\lwo\\model");
        // The model of the house had to leave the folder model to that of the car and took 0model.
        // This model, added last, therefore finds its preferred folder 0model taken and gets
        // 00model.
        files.AddFileWithCompanions(Name("car/0model.lwo"), {}, "Threed\\lwo\\0model");
        EXPECT_THAT(files.Failed(), ElementsAre());
        EXPECT_EQ(files.PublishedNameByFile().at(Name("house/model.lwo")), "Threed\\lwo\\0model\\model.lwo")
            << again;
        EXPECT_THAT(FilesIn("out"), ElementsAre("Images/wood.png", "Threed/lwo/00model/0model.lwo",
                                                "Threed/lwo/0model/model.lwo", "Threed/lwo/0model/skin.png",
                                                "Threed/lwo/0model/wood.png", "Threed/lwo/model/model.lwo",
                                                "Threed/lwo/model/skin.png", "Threed/lwo/model/wood.png"));
        EXPECT_EQ(MiddleOf(Name("out/Threed/lwo/0model/skin.png")), Colour(0, 0, 255));
    }
}

TEST_F(PackageFilesTest, TexturesWithTheSameNameKeepTheirFolders) {
    for (const char* folder : {"car/maps", "car/maps2", "art"})
        std::filesystem::create_directories(native + "/" + folder);
    Write("car/model.lwo", Bytes{1, 2, 3});
    int green = 0;
    for (const char* name :
         {"car/hull.png", "car/maps/sub.png", "car/maps2/sub.png", "sub.png", "art/sub.png"})
        SavePicture(name, Colour(0, green += 40, 0));
    PackageFiles files(Name("out") + "\\");
    const WString outside = Name("car") + "\\..\\sub.png";
    // Textures below the folder of the model keep their subfolders, which keeps maps/sub.png and
    // maps2/sub.png apart. Textures from elsewhere go directly beside the model. That gives
    // sub.png and art/sub.png the same target, and only the first is copied: it was the fourth
    // picture saved, so its shade is 4 * 40 = 160.
    files.AddFileWithCompanions(Name("car/model.lwo"),
                                {Name("car/hull.png"), Name("car/gone.png"), Name("car/maps/sub.png"),
                                 Name("car/maps2/sub.png"), outside, Name("art/sub.png")},
                                "Threed\\lwo\\model");
    EXPECT_THAT(FilesIn("out"), ElementsAre("Threed/lwo/model/hull.png", "Threed/lwo/model/maps/sub.png",
                                            "Threed/lwo/model/maps2/sub.png", "Threed/lwo/model/model.lwo",
                                            "Threed/lwo/model/sub.png"));
    EXPECT_EQ(MiddleOf(Name("out/Threed/lwo/model/sub.png")), Colour(0, 160, 0))
        << "the first of two textures with the same name";
    // Problems with companions have lists of their own: gone.png does not exist, and art/sub.png
    // lost its place to another file. Missing() stays empty, because the model itself exists.
    EXPECT_THAT(files.MissingCompanionFiles(), ElementsAre(Name("car/gone.png")));
    EXPECT_THAT(files.OmittedCompanionFiles(), ElementsAre(Name("art/sub.png")));
    EXPECT_THAT(files.Missing(), ElementsAre());
    EXPECT_EQ(asked, "") << "the user is not asked for missing textures";
    EXPECT_EQ(files.PublishedNameByFile().at(Name("car/model.lwo")), "Threed\\lwo\\model\\model.lwo");
}

TEST_F(PackageFilesTest, OnlyMediaFilesArePublishedForActors) {
    // A presentation by another author may name private files like these.
    const std::string secret = "-----BEGIN KEY-----\n" + std::string(2000, 'k');
    const Bytes bytes(secret.begin(), secret.end());
    using namespace fixture;
    SceneRecord scene{.name = u"A"};
    // The first two files carry the key text, and empty.png has the extension of a picture but no
    // bytes. Being named by a picture actor must not be enough to get any of them published.
    for (const char* name : {"id_rsa", "notes.txt", "empty.png"})
        scene.actors.push_back(Image(u"Hidden", Write(name, name[0] == 'e' ? Bytes() : bytes).Utf16Text()));
    const Bytes drawing = {1, 0, 9, 0, 0, 3, 12, 0, 0, 0, 0, 0, 3, 0, 0, 0, 0, 0, 3, 0, 0, 0, 0, 0};
    scene.actors.push_back(Image(u"Drawing", Write("drawing.wmf", drawing).Utf16Text()));
    // The command has to fit the file as well: hum.wav is a sound, so a command that changes a
    // picture must not publish it.
    scene.programs[Birth] = {Sound(0, Path("notes.txt")), ChangeImage(u"Hidden", Path("a/hum.wav"))};
    presentation.Load(Write("show.vzn", fixture::Presentation{.scenes = {scene}}));
    EXPECT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Reported);
    EXPECT_THAT(FilesIn("out"), ElementsAre()) << "unfinished files are deleted";
    ASSERT_EQ(told.size(), 1u);
    const std::string& report = told[0];
    const size_t empty = report.find("These files are empty:"), failed = report.find("cannot be shown");
    EXPECT_LT(empty, report.find("empty.png"));
    EXPECT_LT(report.find("empty.png"), failed);
    for (const char* name : {"id_rsa", "notes.txt", "hum.wav"}) EXPECT_GT(report.find(name), failed) << name;
}

/// Tests documents that commands open, and pictures that are named in texts.
TEST_F(PackageFilesTest, FilesNamedInCommandsAndScriptsArePublished) {
    std::filesystem::create_directories(native + "/texts");
    std::filesystem::create_directories(native + "/.keys");
    for (const char* name : {"quiz.txt", "texts/answers.txt", "manual.pdf", "scores.txt", ".keys/id"})
        Write(name, Bytes{'"', 'x', '"'});
    SavePicture("wood.png", Colour(0, 50, 0));
    SavePicture("leaf.png", Colour(0, 90, 0));
    SavePicture("Anna's | cat.png", Colour(0, 80, 0));
    SavePicture("h\u00FCtte1.png", Colour(0, 95, 0));
    SavePicture("a/moon.png", Colour(0, 0, 50));
    SavePicture("b/moon.png", Colour(0, 0, 100));
    using namespace fixture;
    SceneRecord scene{.name = u"A", .actors = {Image(u"Picture", Path("b/lake.png"))}};
    // The positions of these commands serve as indexes below. Files named with the first number 6
    // are published, but scores.txt is not, because another command names it with 5.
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
        "Moon",
        ScriptText::Store(
            "Moon",
            "\"Picture\".change(\"" + Name("a/moon.png") + "\"); x = '" + Name("b/moon.png") +
                u"'; y = \"leaf.png wood.png h\u00FCtte1.png\"; z = \"b/\" + n; a = \"Anna's | cat.png\""));
    // One string of the script lists three files separated by spaces, while another is a single
    // name with spaces in it. Both forms have to be recognised, although neither contains an
    // absolute path. The two moons share a name, so the second becomes 0moon.png.
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    EXPECT_THAT(FilesIn("out"),
                ElementsAre("Images/0moon.png", "Images/Anna_s___cat.png", "Images/h_tte1.png",
                            "Images/lake.png", "Images/leaf.png", "Images/moon.png", "Images/wood.png",
                            "Other/answers.txt", "Other/manual.pdf", "Other/quiz.txt", "show.vzn"));
    EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr("not published"), HasSubstr("id"))));

    // The move makes paths that contain the folder out useless, so the stored names must be
    // relative to the presentation.
    std::filesystem::rename(native + "/out", native + "/elsewhere");
    for (const char* gone : {"a", "b", "texts", "quiz.txt", "manual.pdf", "wood.png"})
        std::filesystem::remove_all(native + "/" + gone);
    Vision published;
    published.Load(Name("elsewhere/show.vzn"));
    const ambrel::Program& birth = *published.Scenes()[0]->programs.FindProgram(event::Birth);
    for (const int command : {0, 1})
        EXPECT_TRUE(FileExists(
            published.files.Find(WithoutQuotes(birth.GetCommandPtr(command)->Text(CommandField::FileName)))));
    EXPECT_EQ(birth.GetCommandPtr(2)->Text(CommandField::FileName), "scores.txt");
    EXPECT_TRUE(FileExists(published.files.Find(birth.GetCommandPtr(4)->Text(CommandField::Path))));
    EXPECT_EQ(birth.GetCommandPtr(6)->Text(CommandField::NewText), "|X\"Images/wood.png\":1:1Wood");
    EXPECT_EQ(ScriptText::Read(*published.scripts.Find("Moon")).body.ToUtf8(),
              "\"Picture\".change(\"Images/moon.png\"); x = 'Images/0moon.png'; y = \"leaf.png wood.png "
              "h\u00FCtte1.png\"; z = \"b/\" + n; a = \"Anna's | cat.png\"")
        << "only absolute paths are replaced in scripts";
    WString composed = u"h\u00FCtte" + WString(1) + u".png";
    EXPECT_TRUE(SearchForFile(composed, false)) << "a name that a script puts together";
}

TEST_F(PackageFilesTest, MediaFilesNamedInLoadedTablesArePublished) {
    // Two cells are quoted because of the semicolon or comma inside them. The letter in the name
    // of the sound is the single byte 0xFC and not UTF-8, so it must be converted before the file
    // can be found. The last three rows name a text file, two files with media extensions that
    // hold plain text, and a picture that does not exist. None of these may be published.
    const std::string table =
        "word;picture\r\nbicycle;bike.png\r\n\"sea; lake\";\"pictures/sea, lake.png\"\r\n"
        "song;h\xFCtte.wav\r\nletter;letter.txt\r\nkey;key.png;key.mp3\r\nnone;none.png\r\n";
    std::filesystem::create_directory(native + "/pictures");
    for (const char* picture : {"bike.png", "pictures/sea, lake.png", "guest.png"})
        SavePicture(picture, Colour(0, 50, 0));
    std::filesystem::copy(native + "/a/hum.wav", native + "/h\u00FCtte.wav");
    for (const char* secret : {"letter.txt", "key.png", "key.mp3"})
        Write(secret, Bytes{'s', 'e', 'c', 'r', 'e', 't'});
    const std::string guests = "\"guest.png\"\r\n";
    Write("guests.csv", Bytes(guests.begin(), guests.end()));
    Write("words.csv", Bytes(table.begin(), table.end()));
    using namespace fixture;
    // In the first round, the command names the table file itself. In the second, it names the
    // variable Table, whose value is words.csv. Both ways must publish the same files.
    for (const bool inVariable : {false, true}) {
        std::filesystem::remove_all(native + "/out");
        SceneRecord scene{.name = u"A"};
        scene.programs[Birth] = {fixture::Variable(6, u"Row", u"", inVariable ? u"Table" : u"(From TextBox)",
                                                   inVariable ? u"(No File)" : u"words.csv",
                                                   inVariable ? TableText::None : TableText::LineEnd),
                                 fixture::Variable(6, u"Guest", u"", u"(From TextBox)", u"guests.csv"),
                                 fixture::Variable(5, u"Guest", u"", u"(From TextBox)", u"guests.csv")};
        presentation.Load(Write(
            "words.vzn", fixture::Presentation{.scenes = {scene}, .variables = {{u"Table", u"words.csv"}}}));
        // guests.csv is named with 6 and also with 5, so it is not published, and neither is
        // guest.png, the picture in its only cell.
        ASSERT_EQ(Publish(PublishType::MultiFile, "out/words.vzn"), PublishResult::Done);
        EXPECT_THAT(FilesIn("out"), ElementsAre("Images/bike.png", "Images/sea__lake.png", "Media/h_tte.wav",
                                                "Other/words.csv", "words.vzn"))
            << inVariable;
        EXPECT_THAT(told, ElementsAre(testing::EndsWith("in the folder data):\nguests.csv")));
        // The messages of both rounds would otherwise add up, while ElementsAre expects exactly
        // one.
        told.clear();
    }
    for (const char* original : {"bike.png", "pictures", "h\u00FCtte.wav"})
        std::filesystem::remove_all(native + "/" + original);
    Vision published;
    published.Load(Name("out/words.vzn"));
    for (const char16_t* cell : {u"bike.png", u"pictures/sea, lake.png", u"h\u00FCtte.wav"}) {
        WString found = cell;
        EXPECT_TRUE(SearchForFile(found, false)) << found;
    }
}

TEST_F(PackageFilesTest, FoldersBesideThePresentationArePublishedWithTheirFiles) {
    for (const char* file : {"work/Photos/lake 1.jpg", "work/Photos/2024/sea.jpg", "work/Photos/.keys",
                             "far/a.txt", "disk/trip/hut.jpg", "work/draft.txt"}) {
        std::filesystem::create_directories(
            (native + "/" + file).substr(0, (native + "/" + file).rfind('/')));
        Write(file, Bytes{1});
    }
    // The links are created relative to work/Photos. trip leads to a folder elsewhere, and the
    // link made inside that folder leads back to its parent, disk. all leads to work, which
    // contains Photos itself, so following either of these two would go round in circles. 0 newest
    // leads to a folder that is published anyway, and the target of lost.jpg does not exist.
    const std::pair<const char*, const char*> links[] = {{"trip", "/disk/trip"},
                                                         {"../../disk/trip/disk", "/disk"},
                                                         {"0 newest", "/work/Photos/2024"},
                                                         {"all", "/work"},
                                                         {"lost.jpg", "/none"}};
    for (const auto& [link, target] : links)
        std::filesystem::create_symlink(native + target, native + "/work/Photos/" + link);
    std::filesystem::create_directory(native + "/work/empty");
    Write("work/Photos/nothing.txt", Bytes());
    using namespace fixture;
    SceneRecord scene{.name = u"A"};
    // The presentation lies in work. The commands name a folder beside it, a folder inside that
    // one, a folder outside work, a word that is no file, the root of a drive, work itself and an
    // empty folder.
    scene.programs[Birth] = {Execute(u"Photos"),   Execute(Path("work/Photos/2024")),
                             Execute(Path("far")), Execute(u"browser"),
                             Execute(u"C:\\"),     Execute(u"."),
                             Execute(u"empty")};
    presentation.Load(Write("work/show.vzn", fixture::Presentation{.scenes = {scene}}));
    // The author types the complete path of a folder.
    presentation.Scenes()[0]->programs.FindProgram(Birth)->GetCommandPtr(1)->Set(
        CommandField::Path, WString::FromUtf8(native + "/work/Photos/2024"));
    ASSERT_EQ(Publish(PublishType::MultiFile, "out/show.vzn"), PublishResult::Done);
    // sea.jpg appears once, although Photos and Photos/2024 are both named and 0 newest leads
    // there again. Of the links, only trip is followed.
    EXPECT_THAT(FilesIn("out"),
                ElementsAre("Photos/2024/sea.jpg", "Photos/lake 1.jpg", "Photos/trip/hut.jpg", "show.vzn"));
    EXPECT_THAT(told, ElementsAre(AllOf(HasSubstr("not published"), HasSubstr("/far"), HasSubstr(".keys"),
                                        HasSubstr("/work/empty"), HasSubstr("nothing.txt"),
                                        Not(HasSubstr("browser")), Not(HasSubstr("C:")))));
    // Each link must be the end of a line. The added line break lets the last line of the message
    // match too, and it keeps a longer path from passing as a shorter one.
    for (const char* link : {"trip/disk", "0 newest", "all", "lost.jpg"})
        EXPECT_THAT(told.at(0) + "\n", HasSubstr("/work/Photos/" + std::string(link) + "\n"));
    // Command 1 held an absolute path into work, so after this deletion it can lead to a folder
    // only if publishing has replaced the path.
    std::filesystem::remove_all(native + "/work");
    Vision published;
    published.Load(Name("out/show.vzn"));
    const ambrel::Program& birth = *published.Scenes()[0]->programs.FindProgram(event::Birth);
    for (const int command : {0, 1})
        EXPECT_TRUE(DirExists(published.files.Find(birth.GetCommandPtr(command)->Text(CommandField::Path))));
}
