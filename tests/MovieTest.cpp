#include "engine/commands/run/CommandEffects.h"
#include "engine/gui/base/input/KeyFocus.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/GuiSettings.h"
#include "engine/gui/controls/view/ViewObject.h"
#include "engine/gui/controls/view/WriteMovie.h"
#include "engine/presentation/playing/PlayHooks.h"
#include "engine/presentation/playing/PlaySession.h"
#include "engine/presentation/playing/PlaybackHost.h"
#include "platform/files/Paths.h"
#include "tests/support/DecodedMovie.h"
#include "tests/support/PresentationWriter.h"
#include "tests/support/TestFilm.h"

#include <filesystem>
#include <fstream>
#include <thread>

using namespace ambrel;
using namespace std::chrono_literals;
using platform::PointerButton;

namespace {

/// Records a sample presentation as a movie.
class MovieTest : public GuiTest, private PlaybackHost, private ClientHandler {
protected:
    MovieTest() {
        std::filesystem::create_directories(folder);
        RegisterCommandHandlers();
        InitialiseControls();
        PlaybackHost::Install(this);
        SetClientHandler(this);
        screen->AddMessHandler(PlayMessageHook);
        screen->SetFlags(FLAG_TAKESKEYS);
        AddKeyHandler(screen);
        presentation.Load(WString(platform::StoredPath(AMBREL_SUITE "/samples/lake.vzn")));
        const double width = presentation.properties.canvasWidth,
                     height = presentation.properties.canvasHeight;
        vscreen.canvasWidth = presentation.properties.canvasWidth;
        vscreen.canvasHeight = presentation.properties.canvasHeight;
        screen->Resize({0, 0, width, height});
        view = NewObject<ViewObject>(
            screen, {tag::X(0), tag::Y(0), tag::Width(width), tag::Height(height), tag::Z(10)});
        view->CenterView();
        Settle();
        settings.fileName = WString(platform::StoredPath(file));
    }
    ~MovieTest() override {
        presentation.Reset();
        view.reset();
        ShutDownControls();
        SetClientHandler(nullptr);
        PlaybackHost::Install(nullptr);
        std::filesystem::remove_all(folder);
    }

    GObject* View() override { return view.get(); }
    bool RunMainLoopPass() override {
        DeleteQueuedObjects();
        RunDeferredCalls();
        std::this_thread::sleep_for(slowness);
        if (end_ && platform::Clock::Current().Now() >= *end_ && playback.playing > 0) {
            lastScene = PlaySession::Current()->CurrentScene()->GetName();
            PlaySession::Current()->state.events |= play::Stop;
            end_.reset();
        }
        return true;
    }

    /// Ends the presentation after this time of the movie.
    void EndAfter(std::chrono::milliseconds time) { end_ = clock.Now() + time; }
    /// Error code and message. If the movie is complete, they are 0 and empty.
    struct Outcome {
        uint32_t error;
        std::string text;
    };
    Outcome Record() {
        WriteMovie movie(settings, 3, [] { PlayState::Current().events |= play::NextScene; });
        presentation.Play();
        EXPECT_EQ(movie.FinishMovieFile(), movie.ErrorCode() == 0);
        return {movie.ErrorCode(), movie.ErrorText().ToUtf8()};
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("ambrel-lake-" + std::to_string(getpid()));
    const std::string file = folder / "lake.movie";
    MovieSettings settings{.format = platform::MovieKind::Avi,
                           .width = 200,
                           .height = 150,
                           .aviRate = 25.9,
                           .quickTimeRate = 25};
    Vision presentation;
    GuiPtr<ViewObject> view;
    std::chrono::milliseconds slowness{};
    WString lastScene;

private:
    std::optional<platform::Clock::Duration> end_;
};

} // namespace

TEST_F(MovieTest, EveryFrameTakesItsTimeOnAnyMachine) {
    std::vector<std::vector<uint8_t>> first;
    for (const platform::MovieKind format : {platform::MovieKind::Avi, platform::MovieKind::QuickTime}) {
        settings.format = format;
        EndAfter(3s);
        // Keys must not affect a presentation while it is recorded.
        for (const int key : {platform::key::Right, platform::key::Space}) {
            desktop.ScriptAt(clock.Now() + 1s, Event::Key(EventKind::KeyDown, key));
            desktop.ScriptAt(clock.Now() + 1s, Event::Key(EventKind::KeyUp, key));
        }
        desktop.ScriptAt(clock.Now() + 2s, Event::Text(u'q'));
        ASSERT_EQ(Record().text, "");
        const fixture::DecodedMovie movie(file);
        EXPECT_EQ(movie.errors, "");
        EXPECT_EQ(movie.rate.num, 25);
        EXPECT_EQ(movie.pictures.size(), 76u);
        for (size_t i = 0; i < movie.times.size(); ++i) EXPECT_NEAR(movie.times[i], i, 1e-6);
        EXPECT_NE(movie.pictures.front(), movie.pictures.back());
        if (first.empty())
            first = movie.pictures;
        else
            EXPECT_TRUE(first == movie.pictures) << "the movie must not depend on the speed of the machine";
        slowness = 20ms;
    }
}

TEST_F(MovieTest, FilmsGoOnPictureByPicture) {
    settings.aviRate = 30;
    settings.width = 300; // a wider aspect ratio than that of the scene
    const std::string film = folder / "film.mkv";
    fixture::TestFilm::Write(film, {.rate = 30});
    fixture::Actor actor = fixture::Media(u"Film", WString(platform::StoredPath(film)).Utf16Text());
    for (fixture::Point& point : actor.path.points) point = {.x = 400, .y = 300, .width = 320, .height = 160};
    fixture::Presentation show;
    show.scenes = {{.name = u"Cinema", .actors = {actor}, .endRule = 1, .colour = 0xFFFFFF}};
    const std::string name = folder / "show.vzn";
    show.Save(name);
    presentation.Load(WString(platform::StoredPath(name)));

    slowness = 5ms;
    ASSERT_EQ(Record().text, "");
    const fixture::DecodedMovie movie(file);
    ASSERT_GE(movie.pictures.size(), 25u);
    for (int i = 0; i < 25; ++i) EXPECT_EQ(movie.Middle(i), fixture::TestFilm::GreyOf(i) * 0x010101u) << i;
    for (const int x : {2, 100, 198, 297}) // white areas beside the film, which keeps its aspect ratio
        EXPECT_EQ(movie.At(20, x, 75), 0xFFFFFFu) << x;
}

/// The mouse pointer rests on an actor. Its actions must not make the movie longer.
TEST_F(MovieTest, AMovieIsAsLongAsItsScenes) {
    fixture::Actor moving = fixture::Text(u"Moving", u"text");
    for (fixture::Point& point : moving.path.points)
        point = {.x = 400, .y = 300, .width = 320, .height = 160};
    moving.programs[event::MouseEnter] = {fixture::Wait(u"Moving", 5)};
    desktop.Script(Event::Pointer(EventKind::PointerMove, {400, 300}));
    Settle();
    fixture::Presentation show;
    show.scenes = {
        {.name = u"A", .actors = {moving}}, {.name = u"Still"}, {.name = u"B", .actors = {moving}}};
    const std::string name = folder / "show.vzn";
    show.Save(name);
    presentation.Load(WString(platform::StoredPath(name)));
    ASSERT_EQ(Record().text, "");
    EXPECT_EQ(fixture::DecodedMovie(file).pictures.size(), 25u + 1 + 25);
}

TEST_F(MovieTest, EndlessMovementsDoNotMakeAMovieEndless) {
    using fixture::Condition;
    const auto ifLeft = [](int op) {
        return Condition{
            .mode = Condition::If, .kind = Condition::Expression, .left = u"Left", .op = op, .right = u"0"};
    };
    constexpr int Equal = 0, Greater = 2;
    const fixture::Command restartA = fixture::ActorCommand(3, u"A"),
                           restartB = fixture::ActorCommand(3, u"B");
    const fixture::Command subtract = fixture::Variable(2, u"Left", u"1"), next = fixture::Scene(0);
    /// The actions at the end of the actor's path, which takes one second, and those at the start of the
    /// scene.
    const struct {
        const char* what;
        fixture::Program atEnd, birth;
        double otherPath; ///< duration of the path of another actor; 0 if there is none
        int seconds;
    } cases[] = {
        {"endless", {restartA}, {}, 0, 1},
        {"beside a path", {restartA}, {}, 3, 3},
        {"two endless ones", {restartA, restartB}, {}, 1, 1},
        {"one after the other", {restartB}, {}, 1, 2},
        {"once", {}, {fixture::Wait(u"A", 1), restartA}, 0, 2},
        {"countdown", {subtract, restartA, next.When(ifLeft(Equal))}, {}, 0, 5},
        {"countdown with a condition", {subtract, restartA.When(ifLeft(Greater))}, {}, 0, 5},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        fixture::Actor a = fixture::Text(u"A", u"text"), b = fixture::Text(u"B", u"text");
        a.path.points[2].program = each.atEnd;
        b.path.points[1].seconds = each.otherPath;
        fixture::SceneRecord scene{.name = u"Scene", .actors = {a}};
        if (each.otherPath > 0) scene.actors.push_back(b);
        scene.programs[event::Birth] = each.birth;
        scene.programs[event::Birth].push_back(fixture::Variable(0, u"Left", u"5"));
        fixture::Presentation show;
        show.scenes = {scene};
        const std::string name = folder / "show.vzn";
        show.Save(name);
        presentation.Load(WString(platform::StoredPath(name)));
        EndAfter(10s);
        ASSERT_EQ(Record().text, "");
        EXPECT_NEAR(fixture::DecodedMovie(file).pictures.size(), 25 * each.seconds, 1);
    }
}

TEST_F(MovieTest, CancellingAsksWhatToDoWithTheMovie) {
    guiSettings.attended = true;
    const struct {
        char16_t answer;
        uint32_t error;
        size_t pictures; ///< number of pictures in the movie; 0 if the old file must remain
    } cases[] = {{u'd', 42, 0}, {u'k', 0, 25}, {u'n', 0, 76}, {u'g', 0, 76}};
    std::ofstream(file) << "old";
    const WString first = presentation.Scenes()[0]->GetName();
    for (const auto& [answer, error, pictures] : cases) {
        SCOPED_TRACE(char(answer));
        desktop.ScriptAt(clock.Now() + 1s, Event::Key(EventKind::KeyUp, platform::key::Escape));
        desktop.ScriptAt(clock.Now() + 1s, Event::Text(answer));
        if (pictures == 76) EndAfter(3s);
        EXPECT_EQ(Record().error, error);
        if (pictures == 0) {
            std::string text;
            std::ifstream(file) >> text;
            EXPECT_EQ(text, "old");
            continue;
        }
        const fixture::DecodedMovie movie(file);
        EXPECT_EQ(movie.errors, "");
        EXPECT_NEAR(movie.pictures.size(), pictures, 2);
        EXPECT_TRUE(pictures != 76 || (lastScene == first) == (answer == u'g'));
    }
    // After recording, presentations follow the real time again.
    const auto before = clock.Now();
    MainLoopPass();
    EXPECT_EQ(FrameStartTime, clock.CurrentMilliseconds());
    EXPECT_LE(clock.Now() - before, 100ms);
}

TEST_F(MovieTest, AFullDiskEndsTheShowAndSaysWhy) {
    settings.fileName = u"\\dev\\full";
    const Outcome outcome = Record();
    EXPECT_EQ(outcome.error, 0x8004406E);
    EXPECT_EQ(outcome.text, "AVIERR_FILEWRITE::\nNo space left on device");
}
