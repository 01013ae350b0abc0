#include "engine/actors/tests/ActorTest.h"
#include "engine/gui/graphic/MediaObject.h"
#include "tests/support/TestFilm.h"

using namespace ambrel;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Records commands instead of executing them. While `holds` is true, commands do not end.
class TestRunner : public CommandRunner {
public:
    TestRunner() { Install(this); }
    ~TestRunner() override { Install(nullptr); }
    void Start(const Command& command) override {
        started.push_back(command.Text(CommandField::ActorName).ToUtf8());
    }
    bool Execute(const Command& command) override {
        if (effect) effect(command);
        return holds;
    }

    std::vector<std::string> started;
    bool holds = false;
    std::function<void(const Command&)> effect;
};

class ActorUpdateTest : private TestRunner, public ActorTest {
protected:
    using TestRunner::effect;
    using TestRunner::holds;
    using TestRunner::started;

    /// Returns an actor whose path has six control points, 100 pixels and one second apart. The first and the
    /// last one are never reached, so the path has three segments.
    static fixture::Actor Moving() {
        fixture::Actor actor{fixture::Actor::CheckType, u"Ball"};
        actor.path.points.assign(6, {});
        for (int i = 0; i < 6; ++i) {
            actor.path.points[i].x = 100 * i;
            actor.path.points[i].y = 200;
            actor.path.points[i].width = 20;
            actor.path.points[i].height = 20;
            actor.path.points[i].program = {fixture::Hide(u"point " + fixture::Str(1, char16_t('0' + i)))};
        }
        return actor;
    }
    double Centre(const Actor& actor) {
        return actor.FirstObject()->GetX() + actor.FirstObject()->GetWidth() / 2;
    }
    bool At(Actor& actor, double time) { return actor.UpdateToTime(time); }
};

TEST_F(ActorUpdateTest, MovesAlongItsPathAndEndsThere) {
    const auto actor = Read(Moving());
    StartScene(*actor);
    EXPECT_TRUE(At(*actor, 0.5));
    EXPECT_TRUE(At(*actor, 1.0));
    EXPECT_NEAR(Centre(*actor), 150, 1);
    EXPECT_TRUE(At(*actor, 2.5));
    EXPECT_NEAR(Centre(*actor), 300, 1);
    At(*actor, 9);
    EXPECT_FALSE(At(*actor, 9.1));
    EXPECT_TRUE(actor->pathEnded);
    EXPECT_NEAR(Centre(*actor), 400, 1);
}

TEST_F(ActorUpdateTest, GrowsAroundItsMiddleWhereItsPositionIsLocked) {
    fixture::Actor box = Moving();
    for (int i = 0; i < 6; ++i) {
        box.path.points[i].x = 300;
        box.path.points[i].width = 20 + 45 * i;
    }
    fixture::Actor text = fixture::Text(u"Title", u"Welcome");
    text.path = box.path;
    for (const fixture::Actor& description : {box, text}) {
        SCOPED_TRACE(description.type);
        const auto actor = Read(description);
        StartScene(*actor);
        At(*actor, 0);
        actor->positionLocked = true;
        for (int pass = 1; pass <= 300; ++pass) {
            At(*actor, pass * 0.01);
            ASSERT_NEAR(Centre(*actor), 300, 1) << "in pass " << pass;
        }
        EXPECT_EQ(actor->FirstObject()->GetWidth(), 200);
    }
}

TEST_F(ActorUpdateTest, ASlowPassStillRunsEveryPointOnTheWay) {
    const auto actor = Read(Moving());
    StartScene(*actor);
    At(*actor, 1);
    EXPECT_THAT(started, ElementsAre("point 1"));
    started.clear();
    actor->qualifiedName = "\"Scene\".\"Ball\"";
    At(*actor, 3.5);
    EXPECT_THAT(started, ElementsAre("point 2", "point 3"));
    EXPECT_THAT(scripts, ElementsAre("\"Scene\".\"Ball\".\"Control Point\".\"3\""));
}

TEST_F(ActorUpdateTest, WaitsAndPausesHoldThePathAndNothingIsLost) {
    const auto actor = Read(Moving());
    StartScene(*actor);
    const auto pause = [&](uint32_t mask, Actor::PauseMode mode) { actor->SetPaused(mask, mode); };
    const auto isAt = [&](double time, double seconds) {
        At(*actor, time);
        EXPECT_NEAR(Centre(*actor), 100 + 100 * seconds, 1) << "at " << time;
    };
    isAt(1, 0);
    isAt(1.5, 0.5);
    EXPECT_TRUE(Call(*actor, "wait", {"2"}));
    isAt(2.5, 0.5);
    isAt(4, 1);

    // Pausing the path must not stop the "wait" command.
    EXPECT_TRUE(Call(*actor, "wait", {"2"}));
    pause(Actor::CommandPause, Actor::PauseMode::Set);
    isAt(5, 1);
    EXPECT_TRUE(actor->IsWaiting());
    isAt(7, 1);
    EXPECT_FALSE(actor->IsWaiting());
    pause(Actor::CommandPause, Actor::PauseMode::Clear);
    isAt(7.5, 1.5);

    EXPECT_TRUE(Call(*actor, "wait", {"1"}));
    pause(Actor::PresentationPause, Actor::PauseMode::Set);
    isAt(20, 1.5);
    pause(Actor::PresentationPause, Actor::PauseMode::Clear);
    isAt(20.9, 1.5);
    EXPECT_TRUE(Call(*actor, "wait", {"-3"}));
    isAt(21.4, 2);
}

TEST_F(ActorUpdateTest, AWaitTakesItsTimeWhereTheActorStands) {
    const auto actor = Read(Moving());
    StartScene(*actor);
    for (const double time : {1.0, 9.0, 9.1}) At(*actor, time);
    actor->Wait(2);
    EXPECT_TRUE(At(*actor, 11.0));
    EXPECT_FALSE(At(*actor, 11.2));
}

TEST_F(ActorUpdateTest, ProgramsOfPointsRunToTheirEndsWhileTheActorMovesOn) {
    fixture::Actor description = Moving();
    description.path.points[2].program.push_back(fixture::Hide(u"end of 2"));
    const auto actor = Read(description);
    StartScene(*actor);
    At(*actor, 1);
    holds = true;
    At(*actor, 2.1);
    EXPECT_TRUE(At(*actor, 3.5));
    EXPECT_NEAR(Centre(*actor), 350, 1);
    holds = false;
    At(*actor, 3.6);
    EXPECT_EQ(started.back(), "end of 2");
}

TEST_F(ActorUpdateTest, EventsRunTheActorsProgramsOrGoToTheScene) {
    fixture::Actor description = Moving();
    description.programs[fixture::Mouse(0)] = {fixture::Hide(u"pressed")};
    const auto actor = Read(description);
    StartScene(*actor);
    EXPECT_EQ(watcher, actor.get());
    At(*actor, 1);
    started.clear();
    actor->qualifiedName = "\"S\".\"B\"";
    actor->pendingEvents = play::LeftDown | play::RightUp | play::WheelAway | play::MouseMoved;
    actor->FirePendingEvents();
    At(*actor, 1.1);
    EXPECT_THAT(started, ElementsAre("pressed"));
    EXPECT_EQ(state.events, play::RightUp | play::WheelAway | play::MouseMoved);
    EXPECT_EQ(actor->pendingEvents, 0u);
    EXPECT_THAT(scripts,
                ElementsAre("\"S\".\"B\".\"Mouse\".\"Button 1 Down\"",
                            "\"S\".\"B\".\"Mouse\".\"Button 2 Up\"", "\"S\".\"B\".\"Mouse\".\"Wheel Up\""));
}

TEST_F(ActorUpdateTest, AProgramThatHoldsKeepsTheSceneGoing) {
    fixture::Actor description = Moving();
    description.programs[fixture::Mouse(0)] = {fixture::Hide(u"long")};
    const auto actor = Read(description);
    StartScene(*actor);
    for (const double time : {1.0, 9.0, 9.1}) At(*actor, time);
    EXPECT_FALSE(At(*actor, 9.2));
    holds = true;
    actor->pendingEvents = play::LeftDown;
    actor->FirePendingEvents();
    EXPECT_TRUE(At(*actor, 9.3));
    EXPECT_TRUE(At(*actor, 9.4));
    holds = false;
    EXPECT_FALSE(At(*actor, 9.5));
}

TEST_F(ActorUpdateTest, LooksChangeBetweenThePoints) {
    struct Case {
        int from;
        int to;
        int halfway;
    };
    // Alpha 0 means opaque and counts as 256.
    for (const Case& each : {Case{0, 128, 192}, Case{0, 0, 0}, Case{100, 200, 150}, Case{128, 0, 192}}) {
        fixture::Actor description = Moving();
        for (int i = 0; i < 6; ++i) {
            description.path.points[i].look.alpha = i < 2 ? each.from : each.to;
            description.path.points[i].look.flags = 0x4;
            description.path.points[i].look.shadowColour = i < 2 ? 0x000000 : 0x640000;
        }
        const auto actor = Read(description);
        StartScene(*actor);
        At(*actor, 1);
        At(*actor, 1.5);
        const FX* look = actor->FirstObject()->FindFX(STATE_NORMAL);
        EXPECT_EQ(look->GetAlpha(), each.halfway) << each.from << " to " << each.to;
        EXPECT_EQ(look->GetShadowColour().Red(), 50);
    }
}

TEST_F(ActorUpdateTest, AFadeTakesItsOwnLengthWhereverTheActorStands) {
    const auto actor = Read(Moving());
    StartScene(*actor);
    for (const double time : {1.0, 9.0, 9.1}) At(*actor, time);
    const auto map = std::make_shared<Bitmap>();
    map->Create({.width = 256, .height = 1, .depth = 8});
    FX& look = *actor->FirstObject()->FindFX(STATE_NORMAL);
    look.SetFadeValueB(2000);
    look.SetFadeMode(1);
    look.SetAlphaMapBitmap(map);
    look.SetFadeEnabled(true);
    EXPECT_TRUE(At(*actor, 10.1)) << "the actor must not end before its fade";
    EXPECT_NEAR(look.GetFadePosition(), 0.5, 1e-6);
    EXPECT_FALSE(actor->IsHidden());
    double time = 10.1;
    for (const double length : {3.0, 1.0}) {
        actor->SetPaused(Actor::CommandPause, Actor::PauseMode::Set);
        At(*actor, time += length);
        actor->SetPaused(Actor::CommandPause, Actor::PauseMode::Clear);
        actor->SetPaused(Actor::CommandPause, Actor::PauseMode::Clear);
        At(*actor, time += 0.1);
    }
    EXPECT_NEAR(look.GetFadePosition(), 0.6, 1e-6);
    actor->SetTimeSinceUpdate(0.1); // the next scene begins
    At(*actor, 0.1);
    EXPECT_NEAR(look.GetFadePosition(), 0.7, 1e-6);
    actor->SetPaused(Actor::CommandPause, Actor::PauseMode::Set);
    At(*actor, 5);
    EXPECT_NEAR(look.GetFadePosition(), 0.7, 1e-6);
    actor->BeginFade(); // a fade that begins during a pause is not paused
    EXPECT_FALSE(At(*actor, 6));
    EXPECT_FALSE(look.GetFadeEnabled());
    EXPECT_TRUE(actor->IsHidden()) << "the actor has faded out";
}

TEST_F(ActorUpdateTest, APausedActorThatStaysOnHoldsTheSceneOnlyIfItIsVisible) {
    for (fixture::Actor description : {Moving(), fixture::Sound(u"Song", u"song.wav")}) {
        const bool isVisible = description.type != fixture::Actor::SoundType;
        description.path = Moving().path;
        description.persistence = static_cast<int>(Actor::Persistence::Always);
        const auto actor = Read(description);
        StartScene(*actor);
        EXPECT_FALSE(At(*actor, 0.5));
        actor->SetPaused(Actor::CommandPause, Actor::PauseMode::Set);
        EXPECT_EQ(At(*actor, 1), isVisible);
        actor->SetPaused(Actor::CommandPause, Actor::PauseMode::Clear);
        EXPECT_FALSE(At(*actor, 1.5));
    }
}

TEST_F(ActorUpdateTest, ASceneWaitsForTheActionsAtTheEndOfAFilm) {
    fixture::TestFilm::Write((folder / "film.mkv").string(), {}); // lasts a second
    const fixture::Actor film = fixture::Media(u"Film", FileName("film.mkv").Utf16Text());
    const fixture::Actor sound = fixture::Sound(u"Sound", MakeWave("sound.wav", 0.3).Utf16Text());
    enum AtEnd { Nothing, Actions, Script, StartsAgain };
    struct Case {
        const char* name;
        fixture::Actor actor;
        double path;
        AtEnd atEnd;
        double sceneEnd;
        bool staysOn = false;
        /// Called after 60 % of the path.
        void (*change)(Actor& actor) = nullptr;
    };
    // Simulates a busy computer, on which the film is late.
    constexpr auto delay = [](Actor& late) { static_cast<MediaObject*>(late.FirstObject())->Seek(0); };
    fixture::Actor slow = film;
    for (fixture::Point& point : slow.path.points) point.look.rate = 0.5;
    const Case cases[] = {
        {"as long as its path", film, 1, Actions, 1},
        {"a little longer", film, 0.8, Actions, 1},
        {"with a script", film, 0.8, Script, 1},
        {"without actions", film, 0.8, Nothing, 0.8},
        {"cut by its path", film, 0.4, Actions, 0.4},
        {"stays on", film, 0.8, Actions, 0, true},
        {"starts itself again", sound, 0.4, StartsAgain, 0.4},
        {"late", film, 1, Actions, 1.6, false, delay},
        {"late and cut by its path", film, 0.4, Actions, 0.4, false, delay},
        {"paused", film, 1, Actions, 1, false, [](Actor& paused) { paused.AnimPause(); }},
        {"slow", slow, 1, Actions, 1},
    };
    mode.recording = true; // a recorded film follows the time of the scene
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        fixture::Actor description = each.actor;
        description.loop = false;
        if (each.atEnd == Actions || each.atEnd == StartsAgain)
            description.programs[fixture::MediaFinished] = {fixture::Hide(u"end")};
        if (each.staysOn) description.persistence = static_cast<int>(Actor::Persistence::Always);
        const auto actor = Read(description);
        actor->FirstPath()->SetPathTime(each.path);
        actor->qualifiedName = u"\"Scene\".\"Film\"";
        existingScript = each.atEnd == Script ? u"\"Scene\".\"Film\".\"Media\".\"Finished\"" : u"";
        effect = [&](const Command&) {
            if (each.atEnd == StartsAgain) actor->AnimPlay();
        };
        StartScene(*actor);
        double time = 0;
        for (bool isChanged = !each.change; At(*actor, time) && time < 5; time += 0.01)
            if (time >= 0.6 * each.path && !std::exchange(isChanged, true)) each.change(*actor);
        EXPECT_NEAR(time, each.sceneEnd, 0.03);
    }
    effect = nullptr;
}

TEST_F(ActorUpdateTest, ARestartCountsFromWhenItIsAskedFor) {
    const auto actor = Read(Moving());
    StartScene(*actor);
    At(*actor, 1);
    At(*actor, 3);
    EXPECT_TRUE(Call(*actor, "restart"));
    EXPECT_NEAR(Centre(*actor), 300, 1);
    At(*actor, 4);
    EXPECT_NEAR(Centre(*actor), 200, 1);
    At(*actor, 4.5);
    EXPECT_NEAR(Centre(*actor), 250, 1);
}

TEST_F(ActorUpdateTest, WhatIsCommandedLastCounts) {
    for (const bool pausesLast : {true, false}) {
        const auto actor = Read(Moving());
        StartScene(*actor);
        At(*actor, 1);
        At(*actor, 3);
        const auto pause = [&] { actor->SetPaused(Actor::CommandPause, Actor::PauseMode::Set); };
        if (!pausesLast) pause();
        actor->Restart();
        if (pausesLast) pause();
        At(*actor, 3.5);
        At(*actor, 4);
        EXPECT_NEAR(Centre(*actor), pausesLast ? 100 : 200, 1)
            << "a pause only counts if it comes after the restart";
        actor->SetPaused(Actor::CommandPause, Actor::PauseMode::Clear);
        At(*actor, 4.5);
        EXPECT_NEAR(Centre(*actor), pausesLast ? 150 : 250, 1);
    }
}

TEST_F(ActorUpdateTest, AnEndlessOrbitIsOnTimeAfterAnHour) {
    fixture::Actor description = Moving();
    description.path.points[4].program = {fixture::Hide(u"again")};
    struct Case {
        const char* name;
        /// Times of the displayed pictures in seconds.
        std::vector<double> pictures;
        double end;
    };
    for (const Case& each : {Case{"play", {1 / 60.0, 0.05, 0.031}, 3600}, Case{"movie", {1 / 25.0}, 60}}) {
        SCOPED_TRACE(each.name);
        const auto actor = Read(description);
        actor->FirstPath()->SetEvenSpeed(true);
        actor->FirstPath()->SetPathTime(2);
        int rounds = 0;
        effect = [&](const Command& command) {
            if (command.Text(CommandField::ActorName) != WString("again")) return;
            ++rounds;
            actor->Restart();
        };
        StartScene(*actor);
        At(*actor, 1);
        double time = 0, farthest = 0;
        for (size_t i = 0; time < each.end - 0.001; ++i) {
            time += each.pictures[i % each.pictures.size()];
            EXPECT_TRUE(At(*actor, 1 + time));
            const double off = std::fabs(Centre(*actor) - (100 + 150 * std::fmod(time + 1e-6, 2)));
            farthest = std::max(farthest, off);
        }
        EXPECT_LT(farthest, 1.1) << "the actor is too far from its expected position";
        EXPECT_EQ(rounds, each.end / 2);
        effect = nullptr;
    }
}

TEST_F(ActorUpdateTest, ScriptsMoveSizeAndTurnTheWholePath) {
    const auto actor = Read(Moving());
    const StepPath& path = *actor->FirstPath();
    EXPECT_TRUE(Call(*actor, "move", {"10", "20", "-65000"}));
    EXPECT_DOUBLE_EQ(path.GetPosition(1).x, 10);
    EXPECT_DOUBLE_EQ(path.GetPosition(3).x, 210);
    EXPECT_DOUBLE_EQ(path.GetPosition(3).y, 20);
    EXPECT_DOUBLE_EQ(path.GetPosition(3).z, 0);
    EXPECT_TRUE(Call(*actor, "resize", {"40", "-65000", "-65000"}));
    EXPECT_DOUBLE_EQ(path.GetSize(4).x, 40);
    EXPECT_DOUBLE_EQ(path.GetSize(4).y, 20);
    EXPECT_TRUE(Call(*actor, "rotate", {"90", "0", "0"}));
    EXPECT_DOUBLE_EQ(path.GetRotation(2).x, 1.5707963705062866);

    EXPECT_FALSE(Call(*actor, "move", {"10", "20"}));
    EXPECT_FALSE(Call(*actor, "Move", {"1", "2", "3"}));
    EXPECT_DOUBLE_EQ(path.GetPosition(1).x, 10);
}

TEST_F(ActorUpdateTest, PathTimesCountTheWaits) {
    fixture::Actor description = Moving();
    description.programs[fixture::Mouse(0)] = {fixture::Wait(u"Ball", 2), fixture::Hide(u"Ball")};
    description.path.points[2].program = {fixture::Wait(u"Ball", 1)};
    const auto actor = Read(description);
    EXPECT_DOUBLE_EQ(actor->PathTime(), 6);
    EXPECT_DOUBLE_EQ(actor->PathTimeAtPoint(4), 6);
    EXPECT_DOUBLE_EQ(actor->PathTimeAtPoint(1), 2);
}

} // namespace
