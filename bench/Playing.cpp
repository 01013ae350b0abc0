// Measures how much of a frame at 60 Hz a player needs for a lively scene of the size of the screen.

#include "bench/Player.h"

namespace ambrel {

namespace {

/// Plays a presentation and measures its frames, except the first ones.
void MeasureFrames(benchmark::State& state, const WString& file) {
    Player player(file);
    if (!player.Start()) return state.SkipWithError("the player does not start");
    player.PlayFrames(5);
    constexpr int Frames = 60;
    const FrameCount frames(state);
    while (state.KeepRunningBatch(Frames)) player.PlayFrames(Frames);
}

void Play(benchmark::State& state) {
    const int width = static_cast<int>(state.range(0)), height = static_cast<int>(state.range(1));
    const Stage stage(width, height);
    MeasureFrames(state, SaveLivelyScene(width, height));
}
BENCHMARK(Play)->Args({800, 600})->Args({1280, 1024})->Args({1920, 1080})->Unit(benchmark::kMillisecond);

/// Measures a page that waits for a click. Almost no time should be needed, whatever its size.
void StillPage(benchmark::State& state) {
    const int width = static_cast<int>(state.range(0)), height = static_cast<int>(state.range(1));
    const Stage stage(width, height);
    MeasureFrames(state, SaveLivelyScene(width, height, true));
}
BENCHMARK(StillPage)->Args({800, 600})->Args({1920, 1080})->Unit(benchmark::kMillisecond);

/// Measures actors that count and search for other actors in each pass of the main loop. The time should grow
/// at most linearly with the number of actors.
void LoopingPrograms(benchmark::State& state) {
    using namespace fixture;
    const Stage stage(800, 600);
    SceneRecord scene{.name = u"Scene", .endRule = 1};
    for (int i = 0; i < state.range(0); ++i) {
        const Str number = WString(i).Utf16Text();
        const Condition forEver{Condition::Until, Condition::Expression, u"Count" + number, 0, u"-1"};
        scene.actors.push_back(Text(u"Actor" + number, u"x"));
        scene.actors.back().programs[Birth] = {
            i % 2 ? Show(u"Actor" + number).When(forEver)
                  : fixture::Variable(1, u"Count" + number, u"1").When(forEver)};
    }
    Home::Folder();
    fixture::Presentation{.scenes = {scene}}.Save(Home::Folder() + "/loops.vzn");
    MeasureFrames(state, platform::StoredPath(Home::Folder() + "/loops.vzn"));
}
BENCHMARK(LoopingPrograms)->Arg(250)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);

/// Measures an enlarged text of 60 lines that moves up by about two pixels in each frame.
void ScrollText(benchmark::State& state) {
    using namespace fixture;
    constexpr int Width = 1920, Height = 1080, TextWidth = 1600, TextHeight = 5400;
    const Stage stage(Width, Height);
    Str lines = u"|F'Arial'24:|jC";
    for (int i = 0; i < 60; ++i) lines += u"Somebody who has helped to make this film\n";
    fixture::Actor text = Text(u"Credits", lines);
    for (Point& point : text.path.points) {
        constexpr uint32_t hasOwnSize = 4; // otherwise, the text would get the size of its letters
        point = {.x = Width / 2.0,
                 .y = TextHeight / 2.0,
                 .width = TextWidth,
                 .height = TextHeight,
                 .seconds = 2,
                 .properties = hasOwnSize};
    }
    text.path.points[2].y -= 240;
    Home::Folder();
    fixture::Presentation show{.width = Width, .height = Height};
    show.scenes = {{.name = u"Scene", .actors = {text}, .endRule = 1}};
    show.Save(Home::Folder() + "/credits.vzn");
    MeasureFrames(state, platform::StoredPath(Home::Folder() + "/credits.vzn"));
}
BENCHMARK(ScrollText)->Unit(benchmark::kMillisecond);

/// Measures the time from opening the file to the first frame of a scene with many actors.
void OpenLargeScene(benchmark::State& state) {
    using namespace fixture;
    const Stage stage(1024, 768);
    SceneRecord scene{.name = u"Scene", .endRule = 1};
    for (int i = 0; i < state.range(0); ++i) {
        const Str name = u"Actor" + WString(i).Utf16Text();
        scene.actors.push_back(i % 3 == 0   ? Text(name, u"|F'Arial'12:Some words")
                               : i % 3 == 1 ? Button(name, u"Go on")
                                            : Image(name, u"@Template"));
        for (Point& point : scene.actors.back().path.points) {
            point.x = 20 + i % 40 * 25;
            point.y = 20 + i / 40 * 8 % 700;
            point.width = 60;
            point.height = 20;
        }
    }
    Home::Folder();
    fixture::Presentation{.scenes = {scene}}.Save(Home::Folder() + "/large.vzn");
    for (auto _ : state) {
        Player player(platform::StoredPath(Home::Folder() + "/large.vzn"));
        if (!player.Start()) return state.SkipWithError("the player does not start");
        player.PlayFrames(1);
    }
}
BENCHMARK(OpenLargeScene)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace ambrel
