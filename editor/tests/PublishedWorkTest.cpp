// Tests that a published presentation with all features looks the same on a simulated machine without fonts
// and libraries.

#include "editor/publish/DiscLayout.h"
#include "editor/tests/EditorTest.h"
#include "engine/actors/ImageActor.h"
#include "engine/display/tests/TestProfile.h"
#include "engine/gui/base/looks/BitmapCache.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/presentation/publishing/Publish.h"
#include "tests/support/ModelFiles.h"
#include "tests/support/PictureFiles.h"
#include "tests/support/TestFilm.h"

#include <algorithm>
#include <dlfcn.h>

namespace ambrel {
namespace {

namespace fs = std::filesystem;

/// Each actor has its own cell on the canvas.
constexpr int Columns = 9, CellWidth = 80, CellHeight = 60, CanvasWidth = Columns * CellWidth,
              CanvasHeight = 5 * CellHeight;

/// Picture formats that the editor supports.
constexpr const char* Kinds[] = {"bmp", "gif", "jpg", "pcx", "png", "ppm", "ras", "tga", "tif", "webp"};

/// Tells a command to use the value from its text field.
const fixture::Str box = u"(From TextBox)";

// Replays one presentation in several published forms and compares it with the unpublished
// original, cell by cell. MakeWork gives each feature its own cell on the canvas, Play runs a
// player and reduces its last visible frame to one average colour per cell, and ExpectAlike
// compares two such lists. A cell's number is the index of its actor, so actors, expected colours
// and measured colours must keep the same order.
class PublishedWorkTest : public EditorTest {
protected:
    // The run path is shared by the whole process. The member initialiser saves it before the body
    // replaces it, and the destructor puts it back, so later tests see the former value.
    PublishedWorkTest() : runPath_(ProgramFolders().runPath) {
        ProgramFolders().runPath = StoredPath(AMBREL_SUITE "/");
    }
    ~PublishedWorkTest() override { ProgramFolders().runPath = runPath_; }

    // The first entries of pictures belong to the actors with the same index, so model equals
    // pictures.size(). Cells from texts to the end hold only texts, which are compared less
    // strictly.
    struct Work {
        fixture::SceneRecord scene{};
        /// Script that runs when the presentation starts.
        WString script{};
        /// Colours of the actors' pictures.
        std::vector<Colour> pictures{};
        /// Index of the 3D model among the actors.
        size_t model = 0;
        /// Index of the first text.
        size_t texts = 0;

        // Compares as many cells as shown has, so expected must be at least as long. An empty
        // shown would pass, which is why callers check the sizes first.
        void ExpectAlike(const std::vector<Colour>& shown, const std::vector<Colour>& expected) const;
    };
    Work MakeWork() const;

    // Writes a 40 x 30 picture of a single colour. The extension in the name selects the format,
    // and the full path is returned for use in a scene record.
    fixture::Str MakeColour(const std::string& file, const Colour& colour) const {
        Bitmap picture;
        picture.Create({.width = 40, .height = 30, .depth = 24});
        picture.FillRect({0, 0, 40, 30}, colour);
        WString name = folder + WString::FromUtf8(file);
        // A failed save is reported but does not stop the test, because the ASSERT macros cannot
        // be used in a function that returns a value.
        EXPECT_TRUE(picture.Save(name)) << file;
        return name.Utf16Text();
    }
    // Binary mode keeps the bytes unchanged. The temporary stream closes at the end of the
    // statement, so the file is complete when the method returns.
    void Put(const std::string& file, const std::string& bytes) const {
        std::ofstream(native + "/" + file, std::ios::binary) << bytes;
    }
    /// Creates an animation whose last frame has the given colour. Returns an empty name if the format does
    /// not store exact colours.
    fixture::Str MakeAnimation(const std::string& extension, int red) const {
        if (extension == "gif") {
            Put("walk.gif", fixture::AnimatedGif(40, 30, {{0, 255, 0}, {red, 0, 200}}));
            return Path("walk.gif");
        }
        if (extension == "jpg" || extension == "webp") return {};
        // Other formats store the frames below each other in one picture, each in a cell of 42 x
        // 32 pixels: the 40 x 30 frame and one pixel of border on each side.
        constexpr int width = 40, height = 30, cell = height + 2;
        Bitmap bank;
        bank.Create({.width = width + 2, .height = 2 * cell, .depth = 24});
        // The red rectangle starts one pixel left of and above the frame, and the frame then
        // covers the rest of it, so red lines remain only at the top and left. The second frame
        // starts at row 33, since its cell starts at 32.
        for (int i = 0; i < 2; ++i) {
            const double y = i * cell;
            bank.FillRect({0, y, width + 1, cell - 1}, Colour(255, 0, 0));
            bank.FillRect({1, y + 1, width, height}, i == 0 ? Colour(0, 255, 0) : Colour(red, 0, 200));
        }
        WString name = folder + WString::FromUtf8("walk.bnk." + extension);
        EXPECT_TRUE(bank.Save(name)) << extension;
        return name.Utf16Text();
    }
    fixture::Str Path(const std::string& file) const {
        return (folder + WString::FromUtf8(file)).Utf16Text();
    }

    // Places an actor in the next free cell and adds it. All points of its path get the same
    // position, so it stays there. For example, index 10 is in column 1 of row 1, with its centre
    // at (120, 90). The five rows have 45 cells and MakeWork fills 44 of them, so more than one
    // further actor needs a higher canvas.
    static void Add(fixture::SceneRecord& scene, fixture::Actor actor) {
        // Must be read before the actor is added, so that the first one gets cell 0.
        const int cell = static_cast<int>(scene.actors.size());
        for (fixture::Point& point : actor.path.points) {
            point.x = (cell % Columns + 0.5) * CellWidth;
            point.y = (cell / Columns + 0.5) * CellHeight;
            point.width = CellWidth - 10;
            point.height = CellHeight - 10;
            // The scene takes three seconds, because slow machines load textures and films late.
            point.seconds = 3;
        }
        scene.actors.push_back(std::move(actor));
    }

    /// Plays a presentation and returns the average colour of each cell in the last frame.
    std::vector<Colour> Play(const std::string& command, const std::string& environment, size_t cells) const {
        // Frames are saved in the player's current folder. For packed presentations, this is the temporary
        // folder, which is deleted at the end, so copy them from there.
        const std::string line =
            "cd '" + native + "' && mkdir -p unpacked frames && { timeout 100 env -i HOME='" + native +
            "/guest' TMPDIR='" + native + "/unpacked' AMBREL_UNATTENDED=1 SDL_AUDIODRIVER=dummy " +
            "SDL_VIDEODRIVER=dummy DISPLAY=:none SDL_VIDEO_DUMMY_SAVE_FRAMES=1 " + environment + ' ' +
            command +
            " & while kill -0 $! 2>/dev/null; do sleep 0.05; "
            "find unpacked -name 'SDL_window*' -exec ln -f -t frames {} + 2>/dev/null; done; wait $!; }";
        // The group ends with the exit status of the player, or of timeout if it took longer than
        // 100 seconds, so both a crash and a hang fail here. The variables are set by env for the
        // player alone, so find and ln still work when libraries are hidden from it. The links are
        // hard links, which keep a frame's data after the temporary folder is gone.
        EXPECT_EQ(std::system(line.c_str()), 0) << line;
        // Sorted by name, which must also be the order in time, because the search below starts at
        // the end. A frame found in two folders counts once.
        std::map<std::string, fs::path> frames;
        for (const auto& entry : fs::recursive_directory_iterator(native)) {
            const std::string name = entry.path().filename();
            if (name.starts_with("SDL_window")) frames[name] = entry.path();
        }
        // Ignore the last frames, which are black.
        std::vector<Colour> colours;
        Bitmap picture;
        // One pixel is enough: (1, 1) lies in the margin outside the first actor, where a drawn
        // scene shows its white background. The lock ends before the next picture is loaded.
        const auto isBlack = [&picture] {
            const BitmapLock lock(picture);
            return picture.GetPixelColour(1, 1) == Colour();
        };
        auto last = frames.rbegin();
        while (last != frames.rend() && picture.Load(StoredPath(last->second.string()), true) && isBlack())
            ++last;
        // Otherwise the next run could find these frames and take them for its own.
        for (const auto& [name, frame] : frames) fs::remove(frame);
        // Without a usable frame the list is empty, which callers notice by its size.
        if (last == frames.rend()) return colours;
        const BitmapLock lock(picture);
        while (colours.size() < cells) colours.push_back(Average(picture, static_cast<int>(colours.size())));
        return colours;
    }

    /// Hides fonts and all libraries except the C library, by placing empty files first in the search path.
    std::string BareMachine() const {
        // Finds the folder of the system's libraries by asking which file the C library's getpid
        // was loaded from. Libraries in other folders are not hidden.
        Dl_info library;
        dladdr(dlsym(RTLD_DEFAULT, "getpid"), &library);
        const std::string hidden = native + "/hidden";
        fs::create_directory(hidden);
        for (const auto& entry : fs::directory_iterator(fs::path(library.dli_fname).parent_path())) {
            const std::string name = entry.path().filename();
            // The dots matter: "libc." matches libc.so.6 but not libcurl or libcrypto, which have
            // to be hidden.
            const bool isOfC =
                std::ranges::any_of(std::initializer_list<const char*>{"libc.", "libm.", "ld-"},
                                    [&name](const char* start) { return name.starts_with(start); });
            // The dynamic loader searches LD_LIBRARY_PATH first and fails on an empty file of the
            // right name, so a program that needs this library from the system cannot start or
            // load it.
            if (name.find(".so") != name.npos && !isOfC) std::ofstream(hidden + "/" + name);
        }
        // A configuration without font folders leaves Fontconfig with no fonts to offer.
        std::ofstream(hidden + "/fonts.conf") << "<fontconfig/>";
        return "PATH=/none LD_LIBRARY_PATH='" + hidden + "' FONTCONFIG_FILE='" + hidden + "/fonts.conf'";
    }

private:
    // Averages the inner 60 x 40 pixels of a cell. The picture must be locked by the caller.
    static Colour Average(const Bitmap& picture, int cell) {
        // Actors end 5 pixels before the border of their cell, so an edge of 10 also skips their
        // outer pixels, which may be blended with the background.
        constexpr int Edge = 10;
        int red = 0, green = 0, blue = 0, count = 0;
        for (int y = Edge; y < CellHeight - Edge; ++y)
            for (int x = Edge; x < CellWidth - Edge; ++x, ++count) {
                const Colour colour =
                    picture.GetPixelColour(cell % Columns * CellWidth + x, cell / Columns * CellHeight + y);
                red += colour.Red(), green += colour.Green(), blue += colour.Blue();
            }
        return Colour(red / count, green / count, blue / count);
    }

    const WString runPath_;
};

/// Creates a model: a square with a picture as texture.
std::string TexturedModel(const std::string& picture) {
    using fixture::Big;
    // The square reaches from -1 to 1, so a texture size of 2 covers it exactly once. Sub-chunks
    // of a surface have 16-bit lengths, unlike the chunks of the file itself.
    const std::string texture = Big()
                                    .Chunk<uint16_t>("CTEX", Big().Padded("Planar Image Map"))
                                    .Chunk<uint16_t>("TFLG", Big().Add<uint16_t>(4))
                                    .Chunk<uint16_t>("TSIZ", Big().Add<float>({2, 2, 2}))
                                    .Chunk<uint16_t>("TIMG", Big().Padded(picture));
    // The surface is white, so a missing texture shows as a high green value in the test. Its name
    // must be the one listed in SRFS.
    const std::string surface =
        Big().Padded("Wood").Chunk<uint16_t>("COLR", Big().Add<uint8_t>({255, 255, 255, 0})) + texture;
    std::string points;
    // Each side has its own points, because they are lit separately.
    for (int side = 0; side < 2; ++side) points += Big().Add<float>({-1, -1, 0, 1, -1, 0, 1, 1, 0, -1, 1, 0});
    // Each polygon consists of its number of points, their indices and the surface, counted from
    // 1. The second one lists points 4 to 7 backwards, so it faces the other way and the square is
    // visible from both sides.
    return fixture::LightWave("LWOB",
                              Big()
                                  .Chunk("PNTS", points)
                                  .Chunk("SRFS", Big().Padded("Wood"))
                                  .Chunk("POLS", Big().Add<uint16_t>({4, 0, 1, 2, 3, 1, 4, 7, 6, 5, 4, 1}))
                                  .Chunk("SURF", surface));
}

/// Creates a presentation with pictures in all formats, a model, a film and texts, and the files for its
/// commands.
PublishedWorkTest::Work PublishedWorkTest::MakeWork() const {
    using namespace fixture;
    Work work{.scene = {.name = u"All", .endRule = 0, .colour = 0xFFFFFF}};
    SceneRecord& scene = work.scene;
    int shade = 0;
    // Adds actor and expected colour together, which keeps their indices equal. Actors without an
    // expected picture colour must therefore come after all calls of this function.
    const auto add = [&](const Str& actor, const Str& file, const Colour& colour) {
        Add(scene, fixture::Image(actor, file));
        work.pictures.push_back(colour);
    };
    for (const std::string extension : Kinds) {
        shade += 20;
        // The shades run from 20 to 200. For bmp, colour is (20, 0, 200) and other is (200, 0,
        // 20). Green stays 0, because it marks the wrong frames of animations.
        const Colour colour(shade, 0, 220 - shade), other(220 - shade, 0, shade);
        add(u"Picture", MakeColour("F\u00fcr? " + extension + "." + extension, colour), colour);
        if (const Str animation = MakeAnimation(extension, shade); !animation.empty())
            add(u"Animation", animation, Colour(shade, 0, 200));
        // When published, some of these pictures would get the same file name.
        MakeColour("2." + extension, other);
        // Starts with the bmp picture, but is expected to show the colour of the file that the
        // script loads.
        const Str actor = u"By script " + WString::FromUtf8(extension).Utf16Text();
        add(actor, Path("F\u00fcr? bmp.bmp"), other);
        // The script builds the name while it runs, such as 2 + ".bmp". The complete name appears
        // only in the text assigned to the variable pictures.
        work.script << "pictures = \"2." << extension << "\"\n\"" << WString(actor) << "\".change(n + \"."
                    << extension << "\")\n";
    }
    // Unlike the animations above, the expected colour here is that of the first frame, and green
    // comes last.
    Put("02_s\u00e9a 1.gif", AnimatedGif(40, 30, {{100, 0, 50}, {0, 255, 0}}));
    add(u"Sea", Path("F\u00fcr? bmp.bmp"), Colour(100, 0, 50));
    // The value of n has to be set before the lines that use it.
    work.script = "n = 2\n" + work.script +
                  u"pictures = \"02_s\u00e9a 1.gif\"\n\"Sea\".change(\"02_s\u00e9a \" + 1 + \".gif\")\n";
    work.model = scene.actors.size();
    // The model refers to its texture by name only, so both files are in the same folder.
    MakeColour("wood.tga", Colour(200, 0, 0));
    Put("model.lwo", TexturedModel("wood.tga"));
    Add(scene, Threed(u"Model", Path("model.lwo")));
    TestFilm::Write(native + "/film.mpg", {.pictures = 75, .soundRate = 0, .oneGroup = true});
    Add(scene, Media(u"Film", Path("film.mpg")));
    work.texts = scene.actors.size();
    for (const char16_t* font : {u"DejaVu Sans", u"DejaVu Serif", u"DejaVu Sans Mono"})
        Add(scene, fixture::Text(u"Text", Str(u"|F'") + font + u"'30:WWW"));
    for (const std::string extension : Kinds)
        Add(scene, fixture::Text(u"Textured",
                                 u"|F'DejaVu Sans'30:|X\"" +
                                     MakeColour("wood " + extension + "." + extension, Colour(250, 0, 250)) +
                                     u"\":1:1WWW"));
    // Files for the commands below, whose results are tested.
    Put("music.mid",
        std::string("MThd\0\0\0\6\0\0\0\1\0\x60MTrk\0\0\0\x0c\0\x90\x40\x40\x10\x80\x40\0\0\xff\x2f\0", 34));
    // The quotes are part of the file, and the test expects to find them in answer.txt again.
    Put("quiz.txt", "\"42\"");
    // The order counts: the first Variable command takes the value from quiz.txt, the second one
    // writes it to answer.txt. Finding 42 there shows that both worked, as the variable starts
    // with another value.
    scene.programs[Birth] = {fixture::Sound(0, Path("music.mid")),
                             fixture::Variable(6, u"Answer", u"", box, u"quiz.txt"),
                             fixture::Variable(5, u"Answer", u"", box, u"answer.txt")};
    return work;
}

void PublishedWorkTest::Work::ExpectAlike(const std::vector<Colour>& shown,
                                          const std::vector<Colour>& expected) const {
    // Cells before texts contain pictures, the model and the film, which may differ by 3 per
    // colour channel; texts may differ by 40.
    for (size_t cell = 0; cell < shown.size(); ++cell) {
        // Texts have the same position, but may have another font.
        const int tolerance = cell < texts ? 3 : 40;
        EXPECT_NEAR(shown[cell].Red(), expected[cell].Red(), tolerance) << cell;
        EXPECT_NEAR(shown[cell].Green(), expected[cell].Green(), tolerance) << cell;
        EXPECT_NEAR(shown[cell].Blue(), expected[cell].Blue(), tolerance) << cell;
        // A sum of 0 means that the cell is black.
        EXPECT_GT(shown[cell].Red() + shown[cell].Green() + shown[cell].Blue(), 0) << cell;
        // Both an empty white cell and an animation that is still at its first, green frame have a
        // green value of 255.
        EXPECT_LT(shown[cell].Green(), 250) << cell;
    }
}

// Plays the original for reference, publishes it in each form, removes the sources and then plays
// every form on the bare machine.
TEST_F(PublishedWorkTest, LooksTheSameWithoutFontsAndLibraries) {
    // Reading the first character fails for a missing file as well as for an empty one.
    if (std::ifstream(AMBREL_SUITE "/../archives/players.link").peek() == EOF)
        GTEST_SKIP() << "published programs carry no libraries";
    Start();
    using namespace fixture;
    const Work everything = MakeWork();
    const SceneRecord& scene = everything.scene;
    // The copy is made before any commands are added, so both scenes start out empty and then get
    // their own program.
    SceneRecord second{.name = u"Second", .endRule = 0}, first = second;
    second.programs[Birth] = {fixture::Variable(5, u"Answer", u"", box, u"second.txt")};
    // The first scene starts the other presentation, whose only command writes second.txt. That
    // file later proves that the published copy was found and played.
    first.programs[Birth] = {PlayPresentation(Path("second.vzn"))};
    const std::vector<std::pair<Str, Str>> variables{{u"Answer", u"none"}};
    const WString other = Save({.scenes = {second}, .variables = variables}, "second.vzn");
    const WString work = Save(
        {.width = CanvasWidth, .height = CanvasHeight, .scenes = {first, scene}, .variables = variables});

    // The record is loaded and saved again, because the script, the loop setting and the distance
    // of the model are set on the loaded objects.
    Vision presentation, another;
    presentation.Load(work);
    another.Load(other);
    presentation.scripts.Set("\"All\".\"Birth\"", ScriptText::Store("\"All\".\"Birth\"", everything.script));
    // Without loops, animations stop at their last frame. Otherwise the colour would depend on the
    // moment at which the player ends.
    for (Actor* actor : presentation.Scenes()[1]->Actors())
        if (auto* image = dynamic_cast<ImageActor*>(actor)) image->settings.loop = false;
    presentation.Scenes()[1]->SetPurgeState(false);
    Actor& actor = *presentation.Scenes()[1]->FindActorByName("Model");
    // The distance depends on the size of the loaded model. It is applied to all points of the
    // path, so the model fills its cell for the whole scene.
    const double nearby =
        static_cast<ThreeDeeObject*>(actor.FirstObject())->DistanceToFitModel(CellWidth, CellHeight);
    StepPath& path = *actor.FirstPath();
    path.SetLocalPositionRange(0, path.GetLastPointIndex(), {0, 0, nearby});
    presentation.Save(work);

    const size_t cells = scene.actors.size();
    const std::vector<Colour> atHome =
        Play("'" AMBREL_SUITE "/AmbrelPlay' '" + native + "/show.vzn'", "", cells);
    // Also catches a run without usable frames, before the cells are accessed by index.
    ASSERT_EQ(atHome.size(), cells);
    // Checks that the reference itself is right, since two equally wrong runs would look alike.
    // The tolerance allows for formats that lose some precision.
    for (size_t cell = 0; cell < everything.pictures.size(); ++cell) {
        const Colour &shown = atHome[cell], &meant = everything.pictures[cell];
        EXPECT_NEAR(shown.Red(), meant.Red(), 5) << cell;
        EXPECT_NEAR(shown.Blue(), meant.Blue(), 5) << cell;
    }
    // The texture is (200, 0, 0), and light may darken it, so only a clear red is required.
    EXPECT_GT(atHome[everything.model].Red(), 100);
    EXPECT_LT(atHome[everything.model].Green(), 20) << "the model has its texture";

    PublishSettings settings{.type = PublishType::CdMenu, .fileName = folder + "disc\\data\\menu.vzn"};
    PublishSettings beside{.type = PublishType::SingleFile, .fileName = folder + "disc\\data\\second.vzp"};
    DiscLayout disc(presentation, settings);
    // Closes the message about the second presentation on the disc.
    Answer(platform::key::Enter);
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);
    ASSERT_EQ(CreatePackage(beside, another), PublishResult::Done);
    Answer(platform::key::Enter);
    disc.Write();
    // All forms in which a presentation can be published.
    const std::tuple<PublishType, const char*, std::string> forms[] = {
        {PublishType::CdMenu, "", "AmbrelPlay'"},
        {PublishType::MultiFile, "multi.vzn", "AmbrelPlay' 'stick/data/multi.vzn'"},
        {PublishType::SingleFile, "single.vzp", "AmbrelPlay' 'stick/data/single.vzp'"},
        {PublishType::ExeFile, "program", "data/program'"}};
    for (const auto& [type, name, command] : forms) {
        // The disc with the menu has already been created above.
        if (type == PublishType::CdMenu) continue;
        PublishSettings other{.type = type, .fileName = folder + "disc\\data\\" + name};
        Answer(platform::key::Enter);
        ASSERT_EQ(CreatePackage(other, presentation), PublishResult::Done) << name;
    }
    // Removes the source files and renames the folder, so a published presentation that still
    // refers to a picture, film or absolute path of the original cannot find it.
    for (const auto& entry : fs::directory_iterator(native))
        if (entry.is_regular_file()) fs::remove(entry);
    fs::rename(native + "/disc", native + "/stick");

    for (const auto& [type, name, command] : forms) {
        SCOPED_TRACE(command);
        // The opening quote is added here; the commands in the table contain only the closing one.
        std::vector<Colour> elsewhere = Play("'" + native + "/stick/" + command, BareMachine(), cells);
        ASSERT_EQ(elsewhere.size(), atHome.size());
        // Published programs do not support 3D models.
        if (type == PublishType::ExeFile) elsewhere[everything.model] = atHome[everything.model];
        everything.ExpectAlike(elsewhere, atHome);
        // The results must be next to the presentation, not in the player's current folder. They
        // are deleted after each form, so the next one has to write them itself.
        for (const auto& [result, value] : {std::pair{"answer.txt", "\"42\""}, {"second.txt", "\""}}) {
            EXPECT_THAT(Read(std::string("stick/data/") + result), testing::HasSubstr(value)) << result;
            fs::remove(native + "/stick/data/" + result);
        }
    }
    // The MIDI file was converted when the presentation was published.
    EXPECT_TRUE(fs::exists(native + "/stick/data/Sfx/music.ogg"));
}

/// Colour keys and alpha maps need the colour values that are stored in a file, without the changes of its
/// colour profile.
TEST_F(PublishedWorkTest, ConvertedPicturesKeepTheColoursOfTheirFiles) {
    Start();
    using namespace fixture;
    // The profile must change this colour visibly, or the comparisons below could not tell stored
    // colours from converted ones.
    constexpr Rgb stored{120, 150, 80};
    Put("photo.tif", TiffWithProfile(40, 30, stored, AdobeRgbProfile()));
    Put("walk.gif", AnimatedGif(40, 30, {{90, 90, 90}, {0, 0, 200}}));
    std::vector<WString> maps{Path("photo.tif"), Path("walk.gif")};
    for (const std::string extension : Kinds)
        maps.push_back(MakeColour("map " + extension + "." + extension, Colour(60, 60, 60)));
    SceneRecord scene{.name = u"All", .actors = {fixture::Image(u"Photo", Path("photo.tif"))}};
    // One effect per map, in the same order, so that command i of the published scene belongs to
    // maps[i].
    for (const WString& map : maps)
        scene.programs[Birth].push_back(Effect{.actor = u"Photo", .mapFile = map.Utf16Text()});
    Vision presentation, published;
    presentation.Load(Save({.scenes = {scene}}));
    PublishSettings settings{.type = PublishType::SingleFile, .fileName = folder + "show.vzp"};
    ASSERT_EQ(CreatePackage(settings, presentation), PublishResult::Done);
    published.Load(settings.fileName);

    // The pictures have a single colour, so one pixel represents them. The pointer must not be
    // null.
    const auto colourOf = [](const std::shared_ptr<Bitmap>& picture) {
        const BitmapLock lock(*picture);
        return picture->GetPixelColour(1, 1);
    };
    const WString photo = published.Scenes()[0]->GetActor(0)->GetFileName();
    // With own set, the values stored in the file are returned; without it, the colour profile is
    // applied. The published picture has to match in both cases, so it needs the original values
    // and the profile.
    for (const bool own : {true, false})
        EXPECT_EQ(colourOf(VeltroGUI::loadBitmap(photo, false, {}, own)),
                  colourOf(VeltroGUI::loadBitmap(maps[0], false, {}, own)));
    // These two checks make sure that the flag has an effect on this picture. Without them, the
    // loop above would also pass if both ways of loading gave the same colour.
    EXPECT_EQ(colourOf(VeltroGUI::loadBitmap(photo, false, {}, true)), Colour(120, 150, 80));
    EXPECT_NE(colourOf(VeltroGUI::loadBitmap(photo, false)), Colour(120, 150, 80));
    const ambrel::Program& birth = *published.Scenes()[0]->programs.FindProgram(event::Birth);
    // Compares the map made from the source file with the one made from the file name in the
    // published command, at both ends and along two edges of the 40 x 30 picture.
    for (size_t i = 0; i < maps.size(); ++i) {
        const auto before = VeltroGUI::loadAlphaMap(maps[i]);
        const auto now = VeltroGUI::loadAlphaMap(
            birth.GetCommandPtr(static_cast<int>(i))->Text(CommandField::AlphaMapFile));
        // Stops before a map that could not be loaded is dereferenced.
        ASSERT_TRUE(before && now) << maps[i];
        const BitmapLock lock(*before), second(*now);
        for (const auto& [x, y] : {std::pair{0, 0}, {38, 28}, {20, 0}, {0, 15}})
            EXPECT_EQ(now->GetPixel(x, y), before->GetPixel(x, y)) << maps[i];
    }
}

} // namespace
} // namespace ambrel
