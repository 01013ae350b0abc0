/*
 * Checks that films, sounds and picture animations react alike to commands and pauses, and that a
 * film keeps pace with its path. Tests read an actor from a fixture record, start the scene and
 * move time on with Pass, which steps the clock and the scene time together. Runs then tells
 * whether the content really moves. Two further fixtures install themselves as the command runner,
 * so that a program on the path calls back into the test.
 */
#include "engine/actors/ImageActor.h"
#include "engine/actors/MediaActor.h"
#include "engine/actors/SoundChannels.h"
#include "engine/actors/tests/ActorTest.h"
#include "engine/gui/base/looks/FX.h"
#include "engine/gui/graphic/MediaObject.h"
#include "tests/support/Await.h"
#include "tests/support/TestFilm.h"

using namespace ambrel;

namespace {

/// The state that an author expects after some commands.
struct Expected {
    // The defaults describe an actor whose scene has just started. The three values are
    // independent: the path of a stopped film can still be paused.
    enum { Stopped, Paused, Playing } media = Playing;
    bool pathPaused = false;
    bool scenePaused = false;
};

// Pairs a call on the real actor with its effect on the model, so that every sequence of steps
// yields both an outcome and a prediction.
struct Step {
    const char* name;
    void (*run)(Actor& actor);
    void (*expect)(Expected& expected);
};

// Sequences are built by index, so a new entry needs no other change, but their number grows with
// the cube: 8 steps make 512. Restart Path lifts a pause of the path and leaves a pause of the
// scene in force.
const Step steps[] = {
    {"Media Play", [](Actor& actor) { actor.AnimPlay(); },
     [](Expected& expected) { expected.media = Expected::Playing; }},
    {"Media Pause", [](Actor& actor) { actor.AnimPause(); },
     [](Expected& expected) {
         // Pause is a toggle, so pausing twice ends in Playing. A stopped medium stays stopped.
         if (expected.media == Expected::Stopped) return;
         expected.media = expected.media == Expected::Playing ? Expected::Paused : Expected::Playing;
     }},
    {"Media Stop", [](Actor& actor) { actor.AnimStop(); },
     [](Expected& expected) { expected.media = Expected::Stopped; }},
    {"Path Play", [](Actor& actor) { actor.SetPaused(Actor::CommandPause, Actor::PauseMode::Clear); },
     [](Expected& expected) { expected.pathPaused = false; }},
    {"Path Pause", [](Actor& actor) { actor.SetPaused(Actor::CommandPause, Actor::PauseMode::Set); },
     [](Expected& expected) { expected.pathPaused = true; }},
    {"Restart Path", [](Actor& actor) { actor.Restart(); },
     [](Expected& expected) { expected.pathPaused = false; }},
    {"pause the scene",
     [](Actor& actor) { actor.SetPaused(Actor::PresentationPause, Actor::PauseMode::Set); },
     [](Expected& expected) { expected.scenePaused = true; }},
    {"go on", [](Actor& actor) { actor.SetPaused(Actor::PresentationPause, Actor::PauseMode::Clear); },
     [](Expected& expected) { expected.scenePaused = false; }},
};

class AnimatedActorTest : public ActorTest {
protected:
    // The clock gets whole milliseconds, the scene time the exact value, so only steps such as
    // 0.01 (10 ms) keep both together.
    void Pass(Actor& actor, double seconds = 0.01) {
        clock.Advance(std::chrono::milliseconds(static_cast<int>(seconds * 1000)));
        SoundChannel::ReleaseFinishedChannels();
        actor.UpdateToTime(time += seconds);
    }

    /// Returns true if the film or animation is playing.
    bool Runs(Actor& actor) {
        // A film's play state answers without moving time. Other kinds are measured: they run if
        // they play now and have ended 2 seconds later. A held actor still counts as playing by
        // then, which gives false. This needs content that does not repeat.
        if (actor.TypeCode() == ActorTypeCode::Media) {
            const auto& film = *static_cast<MediaObject*>(actor.FirstObject());
            return film.GetPlayState() == MediaObject::PlayState::Playing;
        }
        constexpr double longerThanAll = 2;
        const bool played = actor.IsPlaying();
        Pass(actor, longerThanAll);
        return played && !actor.IsPlaying();
    }

    double time = 0;
};

TEST_F(AnimatedActorTest, AFilmThatIsHeldGoesOnWhenItPlays) {
    fixture::TestFilm::Write((folder / "film.mkv").string(), {});
    const auto actor = Read(fixture::Media(u"Film", FileName("film.mkv").Utf16Text()));
    const auto& film = *static_cast<MediaObject*>(actor->FirstObject());
    mode.recording = true; // a recorded film follows the time of the scene
    StartScene(*actor);
    // Moves the film off its start, because at position 0 going on and starting over would look
    // the same.
    for (int i = 0; i < 3; ++i) Pass(*actor, 0.1);
    const int64_t position = film.GetPosition();
    EXPECT_GT(position, 0);
    actor->AnimPause();
    actor->AnimPlay();
    EXPECT_EQ(film.GetPosition(), position);
    actor->AnimStop();
    actor->AnimPlay();
    EXPECT_EQ(film.GetPosition(), 0);
}

/// Executes every command by starting a long fade.
class Fader : public CommandRunner {
public:
    // The destructor takes the runner out again, as the pointer would otherwise outlive the
    // fixture.
    Fader() { Install(this); }
    ~Fader() override { Install(nullptr); }
    bool Execute(const Command&) override {
        look->SetFadeValueB(1e6);
        look->SetFadeMode(1);
        look->SetFadeEnabled(true);
        return false;
    }

    // Must be set before the path reaches a program, because Execute uses it unchecked.
    FX* look = nullptr;
};
// Fader is the first base, so it is constructed before the actor test and destroyed after it.
class FadingActorTest : public Fader, public AnimatedActorTest {};

TEST_F(FadingActorTest, AFilmAsLongAsItsPathKeepsItsLastPictureWhileItFadesOut) {
    fixture::TestFilm::Write((folder / "film.mkv").string(), {});
    fixture::Actor description = fixture::Media(u"Film", FileName("film.mkv").Utf16Text());
    // Execute ignores which command it gets. The effect serves only as a trigger at the third
    // point of the path.
    description.path.points[2].program = {fixture::Effect{.actor = u"Film"}};
    for (const bool recording : {true, false}) {
        SCOPED_TRACE(recording);
        const auto actor = Read(description);
        const auto& film = *static_cast<MediaObject*>(actor->FirstObject());
        look = film.FindFX(STATE_NORMAL);
        mode.recording = recording;
        time = 0;
        StartScene(*actor);
        // The position and the end of the path must hold in the same pass. Equal bounds demand an
        // exact position, and a lower bound of 1 rules out a film that rests at 0.
        const auto reaches = [&](int64_t from, int64_t to) {
            return fixture::Await([&] {
                Pass(*actor);
                MainLoopPass();
                return film.GetPosition() >= from && film.GetPosition() <= to && actor->pathEnded;
            });
        };
        EXPECT_TRUE(reaches(film.GetDuration(), film.GetDuration()));
        for (int i = 0; i < 50; ++i) Pass(*actor);
        EXPECT_EQ(film.GetPosition(), film.GetDuration());
        look->SetFadeEnabled(false);
        EXPECT_TRUE(reaches(1, film.GetDuration() / 2)) << "after the fade, the film repeats again";
        static_cast<MediaActor&>(*actor).settings.loop = false;
        StartScene(*actor);
        const auto ends = [&] {
            Pass(*actor);
            MainLoopPass();
            return !actor->IsPlaying();
        };
        EXPECT_TRUE(fixture::Await(ends)) << "a film that does not repeat reports its end";
    }
}

/// Executes every command by restarting the actor.
class Restarter : public CommandRunner {
public:
    Restarter() { Install(this); }
    ~Restarter() override { Install(nullptr); }
    bool Execute(const Command&) override {
        restarted->Restart();
        return false;
    }

    Actor* restarted = nullptr;
};
class RestartingActorTest : public Restarter, public AnimatedActorTest {};

TEST_F(RestartingActorTest, AFilmAsLongAsItsPathBeginsAnewWithEachRound) {
    fixture::TestFilm::Write((folder / "film.mkv").string(), {});
    fixture::Actor description = fixture::Media(u"Film", FileName("film.mkv").Utf16Text());
    description.path.points[2].program = {fixture::Hide(u"Film")};
    const auto actor = Read(description);
    restarted = actor.get();
    auto& film = static_cast<MediaActor&>(*actor);
    film.endsScene = true;
    mode.recording = true; // a recorded film follows the time of the scene
    StartScene(*actor);
    // 399 passes of 0.01 seconds make nearly 4 seconds, enough for several rounds.
    for (int pass = 1; pass < 400; ++pass) {
        Pass(*actor);
        const double position = MediaObject::MediaTimeToSeconds(film.GetMediaObject()->GetPosition());
        const double wanted = std::fmod(pass * 0.01, film.GetPlayedDuration()),
                     off = std::abs(position - wanted);
        // Measures the distance around the loop. With a film of 1 second, a position of 0.01 where
        // 0.99 is wanted is off by 0.02, not by 0.98.
        EXPECT_LT(std::min(off, film.GetPlayedDuration() - off), 0.06) << pass;
    }
}

TEST_F(AnimatedActorTest, CommandsAndPausesMeanTheSameForAllThatPlays) {
    fixture::TestFilm::Write((folder / "film.mkv").string(), {});
    fixture::Actor descriptions[] = {
        fixture::Media(u"Film", FileName("film.mkv").Utf16Text()),
        fixture::Sound(u"Sound", MakeWave("sound.wav", 1).Utf16Text()),
        fixture::Image(u"Animation", MakeBank("walk.bnk.png", 5, true).Utf16Text()),
    };
    constexpr size_t count = std::size(steps);
    for (fixture::Actor& description : descriptions) {
        description.loop = false;
        const auto actor = Read(description);
        if (auto* image = dynamic_cast<ImageActor*>(actor.get())) image->SetLoop(false);
        // The number is read as three digits in base 8: 83 is 1, 2, 3, hence Media Pause, Media
        // Stop, Path Play. One actor goes through all sequences, so StartScene must clear what the
        // previous one left behind.
        for (size_t number = 0; number < count * count * count; ++number) {
            StartScene(*actor);
            Pass(*actor);
            Expected expected;
            std::string story = WString(description.name).ToUtf8();
            for (const size_t step : {number / count / count, number / count % count, number % count}) {
                story += std::string(", ") + steps[step].name;
                steps[step].run(*actor);
                steps[step].expect(expected);
                if (!expected.scenePaused) Pass(*actor);
            }
            // IsPlaying must follow the media state alone, even if the path or the scene is held.
            // It is checked before Runs, which may move time on by 2 seconds.
            EXPECT_EQ(actor->IsPlaying(), expected.media == Expected::Playing) << story;
            const bool held = expected.pathPaused || expected.scenePaused;
            EXPECT_EQ(Runs(*actor), expected.media == Expected::Playing && !held) << story;
        }
    }
}

} // namespace
