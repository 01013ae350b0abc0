#include "engine/host/files/VeltroFile.h"
#include "engine/path/StepPath.h"
#include "engine/presentation/Vision.h"
#include "platform/desktop/ScriptedDesktop.h"
#include "tests/support/PresentationWriter.h"

#include <benchmark/benchmark.h>

namespace ambrel {

namespace {

/// Returns a file with this number of scenes. Each contains 20 actors of all kinds that need no files.
std::vector<uint8_t> Scenes(int64_t count) {
    fixture::Presentation show;
    for (int64_t scene = 0; scene < count; ++scene) {
        fixture::SceneRecord record{.name = u"Scene " + WString(scene).Utf16Text()};
        for (int actor = 0; actor < 20; ++actor) {
            const fixture::Str name = u"Actor " + WString(actor).Utf16Text();
            record.actors.push_back(actor % 4 == 0   ? fixture::Button(name, u"Go on")
                                    : actor % 4 == 1 ? fixture::Text(name, u"Some words")
                                                     : fixture::Image(name, u"@Template"));
            record.actors.back().programs[fixture::Mouse(3)] = {fixture::Hide(name), fixture::Scene(0)};
        }
        show.scenes.push_back(std::move(record));
    }
    return show.Write();
}

/// Reports the time per scene, which must not grow with the number of scenes.
void PerScene(benchmark::State& state, int64_t scenes) {
    state.counters["per scene"] =
        benchmark::Counter(static_cast<double>(scenes),
                           benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

/// Measures loading a thousand scenes, e.g. ten times a file with 100 scenes. All runs load the same number
/// of scenes, so they need the same memory.
void Load(benchmark::State& state) {
    constexpr int64_t Total = 1000;
    platform::ScriptedDesktop desktop;
    const platform::DesktopInUse inUse(desktop);
    const std::vector<uint8_t> bytes = Scenes(state.range(0));
    const MemoryBlock file(bytes);
    for (auto _ : state) {
        std::vector<std::unique_ptr<Vision>> presentations;
        for (int64_t scenes = 0; scenes < Total; scenes += state.range(0)) {
            presentations.push_back(std::make_unique<Vision>());
            presentations.back()->Load(file.Name());
        }
    }
    PerScene(state, Total);
}
BENCHMARK(Load)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond)->MinWarmUpTime(0.5);

void Save(benchmark::State& state) {
    platform::ScriptedDesktop desktop;
    const platform::DesktopInUse inUse(desktop);
    const std::vector<uint8_t> bytes = Scenes(state.range(0));
    const MemoryBlock file(bytes);
    Vision presentation;
    presentation.Load(file.Name());
    for (auto _ : state) presentation.Save("c:\\bench.vzn");
    PerScene(state, state.range(0));
}
BENCHMARK(Save)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

/// Measures calculating the positions of a thousand moving actors. A frame at 60 Hz has 16,667 us.
void MovingActors(benchmark::State& state) {
    constexpr int Dimensions = 12;
    std::vector<StepPath> paths(1000, StepPath(Dimensions));
    for (StepPath& path : paths) {
        for (int point = 0; point < 6; ++point) path.AppendPoint();
        for (int point = 0; point < path.PointCount(); ++point)
            path.SetPosition(point, {point * 50.0, point % 3 * 40.0, 0});
        path.SetPathTime(10);
    }
    double time = 0;
    for (auto _ : state) {
        time = time > 10 ? 0 : time + 1.0 / 60;
        for (const StepPath& path : paths) {
            double place[Dimensions];
            path.GetValuesAt(time, place);
            benchmark::DoNotOptimize(place);
        }
    }
}
BENCHMARK(MovingActors)->Unit(benchmark::kMicrosecond);

} // namespace

} // namespace ambrel
