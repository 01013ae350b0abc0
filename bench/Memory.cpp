// What the works of large presentations take, in megabytes: scenes that nobody sees should need little.

#include "bench/Player.h"
#include "editor/scene/Storyboard.h"
#include "editor/tests/ScriptedEditor.h"
#include "tests/support/PeakMemory.h"

namespace ambrel {

namespace {

/// Each scene has a page of text, and goes on by itself at once.
WString SavePages(int64_t count) {
    fixture::Str page = u"|F'Arial'16:";
    for (int line = 0; line < 28; ++line)
        page += u"So a line of a page reads, with as many letters as the canvas takes beside each other.\n";
    fixture::Presentation show{.width = 1024, .height = 768};
    for (int64_t scene = 0; scene < count; ++scene) {
        fixture::SceneRecord record{.name = u"Page " + WString(scene).Units(), .endRule = 0};
        record.actors = {fixture::Text(u"Heading", u"|F'Arial'60:" + record.name),
                         fixture::Text(u"Text", page)};
        for (fixture::Actor& actor : record.actors) {
            const bool isPage = actor.name == u"Text";
            for (fixture::Point& point : actor.path.points) {
                point = {.x = 512, .y = isPage ? 430. : 50., .width = 900, .height = isPage ? 640. : 90.};
                point.seconds = 0.02;
                point.look = {.flags = 0x10};
            }
        }
        show.scenes.push_back(std::move(record));
    }
    const std::string path = Home::Folder() + "/pages.vzn";
    show.Save(path);
    return platform::StoredPath(path);
}

void Tell(benchmark::State& state, const fixture::PeakMemory& memory) {
    state.counters["MB"] = static_cast<double>(memory.Taken()) / (1 << 20);
}

void ShowStoryboard(benchmark::State& state) {
    const WString file = SavePages(state.range(0));
    platform::Clock& machine = platform::Clock::Current();
    ScriptedEditor author({1280, 1024});
    ProgramFolders().pluginFolder = platform::StoredPath(AMBREL_SUITE "/PlugIns/");
    Home::Folder();
    author.Start();
    author.Pass(10);
    const platform::ClockInUse real(machine); // each pass makes only the pictures for which it has time
    const fixture::PeakMemory memory;
    for (auto _ : state) {
        author.editor().requests.load = file;
        author.Pass(2);
        const auto& scenes = author.editor().presentation->Scenes();
        const auto hasPicture = [&](const auto& scene) {
            return author.editor().storyboard->ThumbOf(scene.get())->IsMade();
        };
        while (!std::ranges::all_of(scenes, hasPicture)) author.Pass(1);
    }
    Tell(state, memory);
    author.app.reset();
    ProgramRunning = true;
}

void PlayPages(benchmark::State& state) {
    const WString file = SavePages(state.range(0));
    const Stage stage(1024, 768);
    Player player(file);
    if (!player.Start()) return state.SkipWithError("the player does not start");
    const fixture::PeakMemory memory;
    for (auto _ : state) player.PlayFrames(static_cast<int>(state.range(0)) * 4);
    Tell(state, memory);
}

void Scenes(benchmark::internal::Benchmark* bench) {
    bench->Arg(10)->Arg(100)->Arg(600)->Iterations(1)->Unit(benchmark::kMillisecond);
}
BENCHMARK(PlayPages)->Apply(Scenes);
BENCHMARK(ShowStoryboard)->Apply(Scenes);

} // namespace

} // namespace ambrel
