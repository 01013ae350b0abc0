#include "engine/commands/run/CommandEffects.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/gui/controls/ViewObject.h"
#include "engine/gui/controls/WriteMovie.h"
#include "engine/presentation/PlayHooks.h"
#include "engine/presentation/PlaybackHost.h"
#include "engine/presentation/Vision.h"
#include "platform/Paths.h"
#include "tests/support/DecodedMovie.h"

#include <filesystem>
#include <thread>

using namespace ambrel;
using namespace std::chrono_literals;

namespace {

/// Plays a sample into a movie.
class MovieTest : public GuiTest, private PlaybackHost, private ClientHandler {
protected:
    MovieTest() {
        std::filesystem::create_directories(folder);
        InstallCommands();
        PlaybackHost::Install(this);
        SetClientHandler(this);
        screen->AddMessHandler(PlayMessageHook);
        presentation.Load(WString(platform::StoredPath(AMBREL_SUITE "/samples/lake.vzn")));
        const double width = presentation.properties.canvasWidth, height = presentation.properties.canvasHeight;
        vscreen.canvasWidth = presentation.properties.canvasWidth;
        vscreen.canvasHeight = presentation.properties.canvasHeight;
        screen->Resize({0, 0, width, height});
        view = NewObject<ViewObject>(screen,
                                     {tag::X(0), tag::Y(0), tag::Width(width), tag::Height(height), tag::Z(10)});
        view->CenterView();
        Settle();
        settings.fileName = WString(platform::StoredPath(file));
    }
    ~MovieTest() override {
        presentation.Reset();
        view.reset();
        SetClientHandler(nullptr);
        PlaybackHost::Install(nullptr);
        std::filesystem::remove_all(folder);
    }

    GObject* View() override { return view.get(); }
    bool ClientPass() override {
        DeleteQueuedObjects();
        RunDeferredCalls();
        std::this_thread::sleep_for(slowness);
        return true;
    }

    /// Ends the show after some time of the movie.
    void EndAfter(std::chrono::milliseconds time) {
        desktop.ScriptAt(clock.Now() + time, Event::Text(u'q'));
    }
    bool Record(uint32_t& error, WString& text) {
        WriteMovie movie(settings, 3);
        presentation.Play();
        const bool done = movie.Finish();
        error = movie.ErrorCode();
        text = movie.ErrorText();
        return done;
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("ambrel-lake-" + std::to_string(getpid()));
    const std::string file = folder / "lake.movie";
    MovieSettings settings{.width = 200, .height = 150, .aviRate = 25.9, .quickTimeRate = 25};
    Vision presentation;
    GuiPtr<ViewObject> view;
    std::chrono::milliseconds slowness{};
};

} // namespace

TEST_F(MovieTest, EveryFrameTakesItsTimeOnAnyMachine) {
    std::vector<std::vector<uint8_t>> first;
    for (const platform::MovieKind format : {platform::MovieKind::Avi, platform::MovieKind::QuickTime}) {
        settings.format = format;
        EndAfter(3s);
        uint32_t error;
        WString text;
        ASSERT_TRUE(Record(error, text)) << text.ToUtf8();
        const fixture::DecodedMovie movie(file);
        EXPECT_EQ(movie.errors, "");
        EXPECT_EQ(movie.rate.num, 25);
        EXPECT_EQ(movie.pictures.size(), 76u);
        for (size_t i = 0; i < movie.times.size(); ++i) EXPECT_NEAR(movie.times[i], i, 1e-6);
        EXPECT_NE(movie.pictures.front(), movie.pictures.back());
        if (first.empty())
            first = movie.pictures;
        else
            EXPECT_TRUE(first == movie.pictures) << "a slower machine makes another movie";
        slowness = 20ms;
    }
}
