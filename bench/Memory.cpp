// Measures the memory used by large presentations in megabytes. Scenes that are not visible should need
// little.

#include "bench/Photograph.h"
#include "bench/Player.h"
#include "editor/scene/SceneActors.h"
#include "editor/scene/storyboard/Storyboard.h"
#include "editor/tests/ScriptedEditor.h"
#include "tests/support/PeakMemory.h"

namespace ambrel {

namespace {

/// Saves a presentation with this number of scenes. Each scene contains a page of text and ends immediately.
WString SavePages(int64_t count) {
    fixture::Str page = u"|F'Arial'16:";
    for (int line = 0; line < 28; ++line)
        page += u"So a line of a page reads, with as many letters as the canvas takes beside each other.\n";
    fixture::Presentation show{.width = 1024, .height = 768};
    for (int64_t scene = 0; scene < count; ++scene) {
        fixture::SceneRecord record{.name = u"Page " + WString(scene).Utf16Text(), .endRule = 0};
        record.actors = {fixture::Text(u"Heading", u"|F'Arial'60:" + record.name),
                         fixture::Text(u"Text", page)};
        for (fixture::Actor& actor : record.actors) {
            const bool isPage = actor.name == u"Text";
            for (fixture::Point& point : actor.path.points) {
                // Replaces the whole point, so the time and the look must be set afterwards.
                // Positions are centres: the heading reaches from y = 5 to 95 and the text from
                // 110 to 750, so they do not overlap.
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
    // Take the clock before the editor is created, because a simulated one is in use afterwards.
    platform::Clock& machine = platform::Clock::Current();
    ScriptedEditor author({1280, 1024});
    ProgramFolders().pluginFolder = platform::StoredPath(AMBREL_SUITE "/PlugIns/");
    Home::Folder();
    author.Start();
    author.Pass(10);
    // Use the real clock, because the editor measures how long it creates thumbnails in each pass of the main
    // loop. The simulated clock would stand still meanwhile.
    const platform::ClockInUse real(machine);
    const fixture::PeakMemory memory;
    for (auto _ : state) {
        // The main loop carries out the request, so the scenes must be read only after these
        // passes.
        author.editor().requests.load = file;
        author.Pass(2);
        const auto& scenes = author.editor().presentation->Scenes();
        // Asking for a thumbnail also creates it if the storyboard has none yet, so the loop below
        // also completes scenes that are not in view.
        const auto hasPicture = [&](const auto& scene) {
            return author.editor().storyboard->FindOrCreateThumbnail(scene.get())->IsPictureUpToDate();
        };
        while (!std::ranges::all_of(scenes, hasPicture)) author.Pass(1);
    }
    Tell(state, memory);
    // Destroy the program while the real clock is still in use, then set the global flag again for
    // the next benchmark in this process.
    author.app.reset();
    ProgramRunning = true;
}

constexpr int PhotosOfScene = 50;
constexpr Vector3 SmallPhoto{56, 42, COORD_UNSET};

/// Returns the position of a photograph. They are arranged in rows, like in an album.
Vector3 PlaceOfPhoto(int index) {
    // Ten photographs in each of five rows. Index 49 lies at x = 925, y = 660, and index 50 would
    // start again at 70, 80.
    return {70 + 95. * (index % 10), 80 + 145. * (index / 10 % 5), 0};
}

WString SaveAlbum(int pages) {
    fixture::Presentation show{.width = 1024, .height = 768};
    for (int page = 0; page < pages; ++page) {
        fixture::SceneRecord scene{.name = u"Page " + WString(page).Utf16Text()};
        for (int i = 0; i < PhotosOfScene; ++i) {
            // Numbers run on across the pages, so page 3 holds photo150.jpg to photo199.jpg and no
            // file is used twice.
            const WString file = "photo" + WString(page * PhotosOfScene + i) + ".jpg";
            SavePhotograph(file);
            fixture::Actor photo = fixture::Image(file.Utf16Text(), file.Utf16Text());
            const Vector3 place = PlaceOfPhoto(i);
            for (fixture::Point& point : photo.path.points)
                point = {.x = place.x, .y = place.y, .width = SmallPhoto.x, .height = SmallPhoto.y};
            scene.actors.push_back(photo);
        }
        show.scenes.push_back(scene);
    }
    const std::string path = Home::Folder() + "/album.vzn";
    show.Save(path);
    return platform::StoredPath(path);
}

/// Measures the memory used by the editor for four scenes with 50 photographs of 12 megapixels each, and the
/// longest time in which the editor does not react.
void EditAlbum(benchmark::State& state) {
    const WString file = SaveAlbum(4);
    platform::Clock& machine = platform::Clock::Current();
    ScriptedEditor author({1280, 1024});
    ProgramFolders().pluginFolder = platform::StoredPath(AMBREL_SUITE "/PlugIns/");
    author.Start();
    author.Pass(10);
    // Use the real clock, because other threads load the files, which takes real time.
    const platform::ClockInUse real(machine);
    fixture::PeakMemory memory;
    const auto tell = [&](const char* when) {
        state.counters[when] = static_cast<double>(memory.Taken()) / (1 << 20);
    };
    // Sets the size of every point of the path. The factor refers to SmallPhoto and not to the
    // current size: 16 gives 896 by 672, and 1 gives 56 by 42.
    const auto resize = [](const Actor& actor, double factor) {
        StepPath& path = *actor.FirstPath();
        path.SetSizeRange(0, path.GetLastPointIndex(),
                          {SmallPhoto.x * factor, SmallPhoto.y * factor, COORD_UNSET});
    };
    Editor& editor = author.editor();
    // Leaves the scene and runs ten passes before it forgets the peak, so the counter shows what
    // is still held and not what editing took at its height.
    const auto leave = [&](const char* when) {
        editor.scenes->EnterEditChapterView();
        author.Pass(10);
        memory.ForgetPeak();
        tell(when);
    };
    for (auto _ : state) {
        editor.requests.load = file;
        author.Pass(2);
        const auto& scenes = editor.presentation->Scenes();
        const auto hasPicture = [&](const auto& scene) {
            return editor.storyboard->FindOrCreateThumbnail(scene.get())->IsPictureUpToDate();
        };
        double longest = 0;
        // Times each pass, because the editor does not react during one. The passes that load the
        // file came before and are not included.
        while (!std::ranges::all_of(scenes, hasPicture)) {
            const auto start = std::chrono::steady_clock::now();
            author.Pass(1);
            const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
            longest = std::max(longest, taken.count());
        }
        state.counters["longest pass"] = longest;
        // Must come before leave(), which forgets the peak.
        tell("storyboard");
        leave("at rest");

        editor.scenes->EditChapter(scenes[0].get());
        author.Pass(10);
        tell("open");
        // The paths change first. RestoreActors and the passes after it let the editor act on the
        // new sizes before the memory is read.
        for (const Actor* actor : scenes[0]->Actors()) resize(*actor, 16);
        editor.scenes->RestoreActors();
        author.Pass(60);
        tell("16 times as large");
        leave("left");

        editor.scenes->EditChapter(scenes[1].get());
        for (int i = 0; i < PhotosOfScene; ++i) {
            const WString name = "more" + WString(i) + ".jpg";
            SavePhotograph(name);
            const Actor& photo = *editor.actors->AddActor(
                ActorTypeCode::Image, platform::StoredPath(Home::Folder() + "/" + name.ToUtf8()));
            const Vector3 place = PlaceOfPhoto(i);
            // Puts each new photograph below an old one and slightly to the right. The first lies
            // at 90, 130 and covers y = 109 to 151, while photo 0 ends at 101, so neither hides
            // the other.
            photo.FirstPath()->MovePathToPoint(1, {place.x + 20, place.y + 50, COORD_UNSET});
            resize(photo, 1);
            editor.scenes->RestoreActors();
            // One pass per photograph lets the editor work between the additions, as when an
            // author adds them one at a time.
            author.Pass(1);
        }
        author.Pass(10);
        tell("with 50 more");
    }
    author.app.reset();
    ProgramRunning = true;
}

void PlayPages(benchmark::State& state) {
    const WString file = SavePages(state.range(0));
    const Stage stage(1024, 768);
    Player player(file);
    if (!player.Start()) return state.SkipWithError("the player does not start");
    const fixture::PeakMemory memory;
    // Plays four frames for each page, so 100 pages take 400 frames.
    for (auto _ : state) player.PlayFrames(static_cast<int>(state.range(0)) * 4);
    Tell(state, memory);
}

// Runs a benchmark with 10, 100 and 600 pages, so that the growth of the memory with the number of
// pages becomes visible. One iteration is enough, because the peak matters here and not a mean
// time.
void Scenes(benchmark::internal::Benchmark* bench) {
    bench->Arg(10)->Arg(100)->Arg(600)->Iterations(1)->Unit(benchmark::kMillisecond);
}
BENCHMARK(PlayPages)->Apply(Scenes);
BENCHMARK(ShowStoryboard)->Apply(Scenes);
BENCHMARK(EditAlbum)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace

} // namespace ambrel
