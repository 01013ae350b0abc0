/*
 * Checks the file format with randomly filled presentations. The generator fills a fixture
 * presentation from the top down: header, scripts and variables, then scenes with their actors,
 * path points and commands. One test writes it in the layout of an older file version, loads and
 * saves it, and compares the bytes with those that the fixture predicts. The other compares the
 * record of each loaded scene with that of a copy. All draws share one random state, so a draw
 * that is added or moved changes the values drawn after it for the same seed.
 */
#include "engine/presentation/tests/PresentationTest.h"

namespace fixture {
namespace {

/// Creates random presentations that use all features.
class Inventor {
public:
    Inventor(float version, uint32_t seed) : version_(version), random_(seed) {}

    Presentation Show() {
        Presentation show{.version = version_, .fileName = Word(), .author = Word(), .comment = Word()};
        show.company = Word();
        show.width = Number(1, 2000);
        show.height = Number(1, 2000);
        show.ignoreEscape = Chance();
        show.ignoreCursorKeys = Chance();
        show.ignoreSpaceBar = Chance();
        show.variety = Bits();
        show.programs = AnyPrograms();
        for (int i = Number(0, 3); i > 0; --i) show.scripts[u'"' + Word() + u'"'] = u"time = 1";
        // VariableName() picks from these three names, so commands refer only to variables that
        // the file declares.
        for (const Str name : {u"a", u"b", u"c"}) show.variables.push_back({name, u"2.375"});
        for (int i = Number(1, 3); i > 0; --i) {
            SceneRecord& scene = show.scenes.emplace_back();
            // Counting down keeps the names distinct: if i starts at 3, the scenes are called
            // Scene d, Scene c and Scene b.
            scene.name = u"Scene " + Str(1, u'a' + i);
            scene.comment = Word();
            scene.colour = Bits() & 0xFFFFFF;
            scene.endRule = Number(0, 3);
            scene.programs = AnyPrograms();
            for (int j = Number(0, 4); j > 0; --j) scene.actors.push_back(AnyActor());
        }
        return show;
    }

private:
    uint32_t Bits() { return static_cast<uint32_t>(random_()); }
    int Number(int from, int to) { return std::uniform_int_distribution(from, to)(random_); }
    bool Chance() { return Number(0, 1) == 1; }
    Str Word() {
        Str word;
        for (int i = Number(0, 8); i > 0; --i) word += static_cast<char16_t>(Number(u'a', u'z'));
        return word;
    }
    /// Returns the name of a file that does not exist, so it is stored unchanged.
    Str File(const char16_t* extension) { return u"x:\\no\\" + Word() + extension; }

    /// Returns false for file versions without variables. Their commands must not use any, because loading
    /// would create them.
    bool HasVariables() const { return version_ < 1.12f || version_ >= 1.95f; }
    // The limits are float literals like the versions in the test, so the comparison with 1.95 is
    // exact. Version 1.92 gets an empty name, 1.95 gets a, b or c.
    Str VariableName() { return HasVariables() ? Str(1, static_cast<char16_t>(Number(u'a', u'c'))) : Str(); }

    // Builds a whole list of candidates with random fields and then returns a copy of one of them.
    // There are 15 candidates before version 2.0 and 21 from then on.
    Command AnyCommand() {
        const Str actor = Word(), number = u"1.125";
        std::vector<Command> all{
            ActorCommand(Number(1, 5), actor),
            Wait(actor, Number(0, 9), VariableName()),
            Scene(Number(0, 5), Word()),
            EndPresentation(Number(0, 1)),
            Variable(Number(0, 4), VariableName(), number, VariableName(), Word(), Number(0, 99)),
            Sound(Number(0, 2), File(u".wav"), Number(0, 4) / 4., Chance()),
            DoNothing(),
            Execute(Word(), Word(), Number(0, 2), Number(0, 2)),
            PrintScreen(Chance()),
            RunScript(Word(), VariableName(), VariableName(), VariableName()),
            ChangeMouse(Number(0, 5)),
            ShowKeyboard(),
            HideKeyboard(),
            PlayPresentation(File(u".vzn"), Chance(), Chance()),
            Trigger(Number(0, 9)),
        };
        // Before version 2.0, these commands had other numbers.
        if (version_ >= 2.0f)
            all.insert(
                all.end(),
                {Effect{.actor = actor, .mapFile = File(u".png"), .caption = Word()},
                 ChangeText(actor, Word(), VariableName()), ChangeImage(actor, File(u".png")),
                 EditText(actor, VariableName(), Chance(), Number(0, 9), Number(0, 2)),
                 ChangePath(Number(10, 12), actor, VariableName(), VariableName(), VariableName(), Chance()),
                 ActorCommand(Number(13, 15), actor)});
        Command command = all[Number(0, static_cast<int>(all.size()) - 1)];
        command.condition = {.mode = Number(0, 3),
                             .kind = Number(0, 6),
                             .left = VariableName(),
                             .op = Number(0, 5),
                             .right = VariableName(),
                             .rightIsVariable = Chance()};
        return command;
    }
    Program AnyProgram() {
        Program program;
        for (int i = Number(0, 3); i > 0; --i) program.push_back(AnyCommand());
        return program;
    }
    Programs AnyPrograms() {
        Programs programs;
        // The key holds one number in its upper 16 bits and another in the lower ones: 3 and 2
        // give 3 * 65536 + 2 = 196610. A key that is drawn twice replaces the earlier program.
        for (int i = Number(0, 3); i > 0; --i) programs[Number(0, 7) << 16 | Number(0, 9)] = AnyProgram();
        return programs;
    }

    Actor AnyActor() {
        Actor actor;
        switch (Number(0, 8)) {
        case 0: actor = Image({}, File(u".png")); break;
        case 1: actor = Text({}, Word()); break;
        case 2: actor = Sound(Str(), File(u".wav")); break;
        case 3: actor = Media({}, File(u".avi")); break;
        case 4: actor = Threed({}, File(u".lwo")); break;
        case 5: actor = Button({}, Word()); break;
        case 6: actor = LastScene({}); break;
        case 7: actor = Control(Actor::WindowType, {}); break;
        default: actor = Control(Actor::CheckType, {}); break;
        }
        // These fields are set after the switch, because each case there assigns a whole new actor
        // and would discard them.
        actor.name = Word();
        actor.comment = Word();
        actor.persistence = Number(0, 4);
        actor.persistenceCount = Number(0, 9);
        actor.untilScene = Word();
        actor.loop = Chance();
        actor.programs = AnyPrograms();
        Path& path = actor.path;
        path.points.resize(Number(4, 7));
        // Drawn independently of the number of points, so -1 and numbers beyond the last point
        // occur, such as 9 with 4 points.
        path.endPoint = Number(-1, 9);
        for (Point& point : path.points) {
            // This replaces the whole point, so the other fields must be set after it. The factor
            // 1. turns the int into a double, because braces do not accept that conversion for a
            // value that is not constant.
            point = {.x = Number(0, 800) / 2., .y = 1. * Number(0, 600), .z = 1. * Number(0, 9)};
            point.width = Number(1, 500);
            point.height = Number(1, 500);
            point.seconds = Number(1, 40) / 4.;
            point.properties = Bits() & 0xFFFFF;
            // This resets all of look, so alpha and the fields below have to follow it.
            point.look = {.flags = Number(0, 255), .keyColour = Bits(), .shadowColour = Bits()};
            point.look.alpha = Number(0, 255);
            point.look.shadowAlpha = Number(0, 255);
            point.look.speed = Number(1, 60);
            point.look.volume = Number(0, 4) / 4.;
            point.look.rate = Number(1, 8) / 4.;
            point.program = AnyProgram();
        }
        return actor;
    }

    const float version_;
    std::minstd_rand random_;
};

} // namespace
} // namespace fixture

using namespace ambrel;

namespace {

class FormatTest : public PresentationTest {};

/// Everything that a file version supported must survive saving. Fields that it did not have get their
/// defaults.
TEST_F(FormatTest, EveryFieldOfEveryVersionComesOutOfASave) {
    for (const float version :
         {1.07f, 1.08f, 1.09f, 1.095f, 1.1f,  1.105f, 1.108f, 1.11f, 1.115f, 1.12f, 1.13f, 1.131f, 1.5f,
          1.9f,  1.91f, 1.92f, 1.95f,  1.96f, 1.97f,  1.98f,  1.99f, 2.0f,   2.01f, 2.02f, 2.03f,  2.04f,
          2.05f, 2.06f, 2.07f, 2.08f,  2.09f, 2.1f,   2.11f,  2.12f, 2.13f,  2.14f, 2.15f}) {
        // 37 versions with 12 seeds each make 444 round trips. The trace names the version and the
        // seed, from which the same build can create a failing presentation again.
        for (uint32_t seed = 1; seed <= 12; ++seed) {
            SCOPED_TRACE(testing::Message() << "version " << version << ", seed " << seed);
            const fixture::Presentation show = fixture::Inventor(version, seed).Show();
            Vision presentation;
            ASSERT_NO_THROW(presentation.Load(Write("old.vzn", show)));
            presentation.Save(Name("saved.vzn"));
            const Bytes saved = Read("saved.vzn"), expected = show.WriteLoadedAndSaved();
            // The sizes are compared first because std::ranges::mismatch stops at the end of the
            // shorter range. Without this check, extra bytes at the end of saved would go
            // unnoticed, as the offset would still equal the expected size.
            ASSERT_EQ(saved.size(), expected.size());
            ASSERT_EQ(std::ranges::mismatch(saved, expected).in1 - saved.begin(), std::ssize(expected))
                << "the first byte that differs";
        }
    }
}

// Writes a scene into memory, so that two scenes can be compared by their bytes. Both sides use
// the same header setting, so it cannot cause a difference.
Bytes RecordOf(const VisionChapter& scene) {
    BufferFile file;
    file.context.longChunkHeaders = true;
    scene.WriteChunk(file, false);
    return file.Bytes();
}

TEST_F(FormatTest, CopiesOfScenesHoldWhateverFilesHold) {
    for (uint32_t seed = 1; seed <= 40; ++seed) {
        Vision presentation;
        presentation.Load(Write("a.vzn", fixture::Inventor(CurrentFileVersion, seed).Show()));
        // The copy is judged by its record: a saved field that the copy constructor left out would
        // show up as different bytes.
        for (const auto& scene : presentation.Scenes())
            EXPECT_TRUE(RecordOf(VisionChapter(*scene)) == RecordOf(*scene)) << "seed " << seed;
    }
}

} // namespace
