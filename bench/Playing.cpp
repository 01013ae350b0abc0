// How much of a frame at 60 hertz a player needs for a lively scene as large as the screen: a picture behind
// everything, forty others on their ways, some of them half transparent, and texts.

#include "bench/Home.h"
#include "engine/display/Bitmap.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/host/Folders.h"
#include "engine/presentation/PlaySession.h"
#include "platform/Paths.h"
#include "platform/ScriptedDesktop.h"
#include "players/common/PlayerApp.h"
#include "tests/support/PresentationWriter.h"

#include <cmath>

namespace ambrel {

namespace {

void SavePicture(const char* name, int width, int height) {
    Bitmap picture;
    picture.Create({.width = width, .height = height, .depth = 32});
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            picture.SetPixelColour(x, y, {x * 255 / width, y * 255 / height, (x ^ y) & 255});
    WString file = platform::StoredPath(Home::Folder() + "/" + name);
    picture.Save(file);
}

WString SaveScene(int width, int height) {
    SavePicture("ground.png", width, height);
    SavePicture("picture.png", 150, 150);
    fixture::SceneRecord scene{.name = u"Scene", .endRule = 1};
    const auto add = [&](fixture::Actor actor, double actorWidth, double actorHeight, int alpha) {
        const double start = static_cast<double>(scene.actors.size()) * 37;
        int point = 0;
        for (fixture::Point& at : actor.path.points) {
            const bool moves = actorWidth < width;
            at.x = moves ? std::fmod(start * 7 + point * 300, width) : width / 2.0;
            at.y = moves ? std::fmod(start * 5 + point * 200, height) : height / 2.0;
            at.width = actorWidth;
            at.height = actorHeight;
            at.seconds = 10;
            at.look.alpha = alpha;
            ++point;
        }
        scene.actors.push_back(std::move(actor));
    };
    add(fixture::Image(u"Ground", u"ground.png"), width, height, 0);
    for (int i = 0; i < 40; ++i)
        add(fixture::Image(u"Picture " + WString(i).Units(), u"picture.png"), 150, 150, i % 4 ? 0 : 128);
    for (int i = 0; i < 5; ++i)
        add(fixture::Text(u"Text " + WString(i).Units(), u"|F'Arial'40:Words that wander over the scene"),
            700, 60, 0);
    fixture::Presentation show{.width = width, .height = height, .scenes = {scene}};
    show.Save(Home::Folder() + "/show.vzn");
    return platform::StoredPath(Home::Folder() + "/show.vzn");
}

/// Stops after some frames.
class Player : public PlayerApp {
public:
    explicit Player(const WString& file) : PlayerApp(SmallPlayerProfile), file_(file) {}
    void PlayFrames(int count) {
        left_ = count;
        PlayPresentation();
    }

protected:
    bool Begin() override { return LoadFile(file_); }
    void ShowPlayTime(double) override {
        if (--left_ < 0) PlaySession::Current()->state.events |= play::Stop;
    }

private:
    const WString file_;
    int left_ = 0;
};

void Play(benchmark::State& state) {
    const int width = static_cast<int>(state.range(0)), height = static_cast<int>(state.range(1));
    platform::ManualClock clock;
    const platform::ClockInUse clockInUse(clock);
    platform::ScriptedDesktop desktop;
    const platform::DesktopInUse desktopInUse(desktop);
    desktop.monitors.front().area = {0, 0, width, height};
    ProgramFolders().pluginFolder = platform::StoredPath(AMBREL_SUITE "/PlugIns/");
    Player player(SaveScene(width, height));
    if (!player.Start()) return state.SkipWithError("the player does not start");
    player.PlayFrames(5);
    constexpr int Frames = 60;
    const FrameCount frames(state);
    while (state.KeepRunningBatch(Frames)) player.PlayFrames(Frames);
}
BENCHMARK(Play)->Args({800, 600})->Args({1280, 1024})->Args({1920, 1080})->Unit(benchmark::kMillisecond);

} // namespace

} // namespace ambrel
