// Measures how long a show in full HD stands still when something large appears. A result of 1 means the
// duration of a frame at 60 Hz. It should be at most 2, because viewers notice longer stops. Includes
// everything that the main thread does between two waits, e.g. loading. Other threads may work in parallel,
// as in a real show.

#include "bench/Photograph.h"
#include "bench/Player.h"
#include "engine/actors/ImageActor.h"
#include "engine/actors/SoundChannels.h"
#include "tests/support/Sounds.h"

#include <fstream>
#include <thread>

namespace ambrel {

namespace {

constexpr int Width = 1920, Height = 1080;

/// The machine's clock. Also records how long the program works between two waits.
class WorkClock : public platform::Clock {
public:
    Duration Now() const override { return std::chrono::steady_clock::now().time_since_epoch(); }
    void Sleep(Duration duration) override {
        // Work lasts from the end of one sleep to the start of the next, so both records are
        // updated before the thread sleeps.
        longest = std::max(longest, Now() - woke_);
        mostWork = std::max(mostWork, Worked() - workedBefore_);
        std::this_thread::sleep_for(duration);
        // The next stretch starts only here, because otherwise the sleep itself would count as a
        // stop.
        woke_ = Now();
        workedBefore_ = Worked();
    }
    // Clears the two maxima only. The stretch that is under way keeps its start and counts in full
    // at the next Sleep.
    void Forget() { longest = mostWork = {}; }

    Duration longest{};
    Duration mostWork{}; ///< longest CPU time of this thread between two waits

private:
    // Returns the CPU time of the calling thread, so work on other threads and time spent blocked
    // do not count. Values are comparable only within one thread, so the clock must be created on
    // the thread that sleeps.
    static Duration Worked() {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
    }

    Duration woke_ = Now();
    Duration workedBefore_ = Worked();
};

class TimedPlayer : public Player {
public:
    using Player::Player;
    // Replaces the settings of every image actor. Needs a loaded presentation, so LongestFrame
    // calls it after Start.
    void FilterPictures(const ImageSettings& settings) {
        for (const auto& scene : presentation_->Scenes())
            for (Actor* actor : scene->Actors())
                if (actor->TypeCode() == ActorTypeCode::Image)
                    static_cast<ImageActor*>(actor)->settings = settings;
    }
    /// Plays all frames. Ignores the first frame, which contains the start of the presentation.
    void PlayAll(WorkClock& clock) {
        // Arms the reset: the first ShowPlayTime of this run clears the records, and later ones
        // leave them alone.
        clock_ = &clock;
        PlayFrames(AllFrames);
    }

protected:
    void ShowPlayTime(double time) override {
        // The exchange empties clock_ before Forget runs, so the records are cleared once per
        // PlayAll. While the pointer is null, nothing is cleared.
        if (clock_) std::exchange(clock_, nullptr)->Forget();
        Player::ShowPlayTime(time);
    }

private:
    static constexpr int AllFrames = 1000;

    WorkClock* clock_ = nullptr;
};

constexpr const char16_t* Photos[] = {u"photo1.jpg", u"photo2.jpg", u"photo3.jpg", u"photo4.jpg"};

void SavePhotos() {
    for (const char16_t* name : Photos) SavePhotograph(name);
}

fixture::Actor Photo(const char16_t* file, double seconds) {
    fixture::Actor photo = fixture::Image(u"Photo", file);
    for (fixture::Point& point : photo.path.points) {
        point.x = Width / 2.0, point.y = Height / 2.0;
        // Full height at a ratio of 4:3, which gives 1440 by 1080.
        point.width = Height * 4 / 3.0, point.height = Height;
        point.seconds = seconds;
    }
    return photo;
}

using Scenes = std::vector<fixture::SceneRecord>;

Scenes NewScenes() {
    SavePhotos();
    Scenes scenes;
    for (const char16_t* file : Photos)
        scenes.push_back({.name = file, .actors = {Photo(file, 1)}, .endRule = 0});
    return scenes;
}

/// Returns scenes with photographs in which a colour key makes the sky transparent.
Scenes KeyedScenes() {
    Scenes scenes = NewScenes();
    // Sets only the key. The tolerance comes from the ImageSettings that the benchmark passes to
    // FilterPictures.
    for (fixture::SceneRecord& scene : scenes)
        for (fixture::Point& point : scene.actors[0].path.points)
            point.look.flags = 0x10, point.look.keyColour = 0x202020;
    return scenes;
}

Scenes GrowingPhoto() {
    SavePhotos();
    fixture::Actor photo = Photo(Photos[0], 3);
    // Points 0 and 1 shrink to 480 by 360, while any later point keeps 1440 by 1080, the size to
    // which the photo grows.
    for (const size_t point : {0, 1})
        photo.path.points[point].width /= 3, photo.path.points[point].height /= 3;
    return {{.name = u"Scene", .actors = {photo}, .endRule = 0}};
}

/// Returns scenes with nine photographs each.
Scenes PagesOfPhotos() {
    SavePhotos();
    constexpr int Pages = 3, Across = 3, Seconds = 3;
    Scenes scenes;
    for (int page = 0; page < Pages; ++page) {
        fixture::SceneRecord scene{.name = {char16_t(u'A' + page)}, .endRule = 0};
        for (int i = 0; i < Across * Across; ++i) {
            // Each picture gets a file of its own, from photo00.jpg to photo28.jpg, so no page can
            // reuse a picture of another page.
            const WString file = "photo" + WString(page) + WString(i) + ".jpg";
            SavePhotograph(file);
            fixture::Actor photo = fixture::Image(file.Utf16Text(), file.Utf16Text());
            for (fixture::Point& point : photo.path.points) {
                point.width = 440, point.height = 330, point.seconds = Seconds;
                // Centres each picture in a cell of 640 by 360. Picture 4 is in column 1 and row
                // 1, so it lies at x = 960, y = 540.
                point.x = Width * (i % Across + 0.5) / Across;
                point.y = Height * (i / Across + 0.5) / Across;
            }
            scene.actors.push_back(photo);
        }
        scenes.push_back(scene);
    }
    return scenes;
}

/// Returns a scene that executes the commands, with a pause of one second before and after each command.
Scenes SceneWith(fixture::Actor shown, const fixture::Program& commands) {
    fixture::Program program;
    for (const fixture::Command& command : commands) {
        program.push_back(fixture::Wait(u"Clock", 1));
        program.push_back(command);
    }
    fixture::Actor clock = fixture::Text(u"Clock", u"");
    clock.path.points[1].seconds = 1;
    // The shown actor must outlast the program. Four commands need four waits of one second and
    // one more second after the last, so it stays for 5 seconds.
    shown.path.points[1].seconds = static_cast<double>(commands.size()) + 1;
    return {
        {.name = u"Scene", .actors = {shown, clock}, .programs = {{fixture::Birth, program}}, .endRule = 0}};
}

Scenes ChangeImage() {
    SavePhotos();
    fixture::Program changes;
    // Starts with photo 1, because photo 0 is already shown, and returns to photo 0 at the end, so
    // every command changes the picture.
    for (const int photo : {1, 2, 3, 0}) changes.push_back(fixture::ChangeImage(u"Photo", Photos[photo]));
    return SceneWith(Photo(Photos[0], 1), changes);
}

void SaveMusic(double seconds) {
    const std::vector<uint8_t> music = fixture::Wave(seconds, 16, 2, 44100);
    // The temporary stream closes at the end of the statement, so the file is complete before a
    // scene uses it.
    std::ofstream(Home::Folder() + "/music.wav", std::ios::binary)
        .write(reinterpret_cast<const char*>(music.data()), static_cast<std::streamsize>(music.size()));
}

Scenes PlaySound() {
    SaveMusic(60);
    return SceneWith(fixture::Text(u"Title", u"Music"),
                     {fixture::Sound(0, u"music.wav"), fixture::Sound(0, u"music.wav")});
}

Scenes SceneWithMusic() {
    SaveMusic(300);
    const fixture::Actor title = fixture::Text(u"Title", u"Music");
    // The music belongs to the second scene, because its start would otherwise fall into the first
    // frame, which PlayAll ignores.
    return {{.name = u"Before", .actors = {title}, .endRule = 0},
            {.name = u"Scene", .actors = {title, fixture::Sound(u"Music", u"music.wav")}, .endRule = 0}};
}

Scenes CrossFade() {
    SavePhotos();
    // The effect finds its actor by name, so it can refer to the ground, which joins the scene
    // only below.
    Scenes scenes = SceneWith(Photo(Photos[0], 1), {fixture::Effect{.actor = u"Ground"}});
    SavePicture("ground.png", Width, Height);
    fixture::Actor ground = Photo(u"ground.png", 1);
    ground.name = u"Ground";
    for (fixture::Point& point : ground.path.points) point.width = Width, point.z = 1;
    scenes[0].actors.push_back(ground);
    return scenes;
}

void LongestFrame(benchmark::State& state, Scenes (*makeScenes)(), const ImageSettings& settings = {}) {
    const Stage stage(Width, Height);
    WorkClock clock;
    // Replace the clock before the player exists, so that its waits reach WorkClock::Sleep.
    const platform::ClockInUse clockInUse(clock);
    const std::string file = Home::Folder() + "/show.vzn";
    fixture::Presentation{.width = Width, .height = Height, .scenes = makeScenes()}.Save(file);
    TimedPlayer player(platform::StoredPath(file));
    if (!player.Start()) return state.SkipWithError("the player does not start");
    player.FilterPictures(settings);
    setenv("SDL_AUDIODRIVER", "dummy", 1); // use a sound device that plays nothing
    OpenSoundDevice();
    // Use the best of several runs, because other programs may disturb single runs.
    auto longest = WorkClock::Duration::max(), work = longest;
    // The two minima are taken independently, so they may come from different runs. PlayAll clears
    // the records each time, so a slow run does not spoil the next.
    for (auto _ : state) {
        player.PlayAll(clock);
        longest = std::min(longest, clock.longest);
        work = std::min(work, clock.mostWork);
    }
    const auto inFrames = [](WorkClock::Duration time) {
        // A stop of 0.05 seconds gives 3 frames.
        return std::chrono::duration<double>(time).count() * 60;
    };
    state.counters["longest_frame"] = inFrames(longest);
    state.counters["most_work"] = inFrames(work);
}
BENCHMARK_CAPTURE(LongestFrame, NewScenes, NewScenes)->Iterations(3)->Unit(benchmark::kSecond);
// Plays the same scenes as NewScenes, so the difference between the two results shows the cost of
// the grey filter.
BENCHMARK_CAPTURE(LongestFrame, GreyPhotos, NewScenes, ImageSettings{.greyScale = true})
    ->Iterations(3)
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(LongestFrame, KeyedPhotos, KeyedScenes, ImageSettings{.transparentTolerance = 10})
    ->Iterations(3)
    ->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(LongestFrame, GrowingPhoto, GrowingPhoto)->Iterations(3)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(LongestFrame, PagesOfPhotos, PagesOfPhotos)->Iterations(3)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(LongestFrame, ChangeImage, ChangeImage)->Iterations(3)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(LongestFrame, PlaySound, PlaySound)->Iterations(3)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(LongestFrame, SceneWithMusic, SceneWithMusic)->Iterations(3)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(LongestFrame, CrossFade, CrossFade)->Iterations(3)->Unit(benchmark::kSecond);

} // namespace

} // namespace ambrel
