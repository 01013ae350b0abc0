// How much of a frame at 60 hertz a player needs for a lively scene as large as the screen.

#include "bench/LivelyScene.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/host/Folders.h"
#include "engine/presentation/PlaySession.h"
#include "platform/Paths.h"
#include "platform/ScriptedDesktop.h"
#include "players/common/PlayerApp.h"

namespace ambrel {

namespace {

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
    Player player(SaveLivelyScene(width, height));
    if (!player.Start()) return state.SkipWithError("the player does not start");
    player.PlayFrames(5);
    constexpr int Frames = 60;
    const FrameCount frames(state);
    while (state.KeepRunningBatch(Frames)) player.PlayFrames(Frames);
}
BENCHMARK(Play)->Args({800, 600})->Args({1280, 1024})->Args({1920, 1080})->Unit(benchmark::kMillisecond);

} // namespace

} // namespace ambrel
