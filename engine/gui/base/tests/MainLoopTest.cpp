#include "engine/gui/base/tests/GuiTest.h"

#include "engine/gui/base/ObjectTimer.h"
#include "engine/gui/base/input/Pointers.h"

using namespace ambrel;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

class MainLoopTest : public GuiTest {};

struct Handler : ClientHandler {
    Handler() { SetClientHandler(this); }
    ~Handler() override { SetClientHandler(nullptr); }
    bool RunMainLoopPass() override {
        ++passes;
        DeleteQueuedObjects();
        if (work) work();
        RunDeferredCalls();
        return !ends;
    }
    int passes = 0;
    bool ends = false;
    std::function<void()> work;
};

} // namespace

TEST_F(MainLoopTest, AStillScreenMakesAFewPassesASecondAndNoFrames) {
    Handler handler;
    Settle();
    handler.passes = 0;
    const int shown = Shown();
    for (const auto end = clock.Now() + 10s; clock.Now() < end;) MainLoopPass();
    EXPECT_LE(handler.passes, 110);
    EXPECT_EQ(Shown(), shown);
}

TEST_F(MainLoopTest, AnEventWakesTheWaitingLoop) {
    TestBox box;
    box.Create(screen, {tag::X(0), tag::Y(0), tag::Width(100), tag::Height(100)});
    Settle();
    const auto start = clock.Now();
    desktop.ScriptAt(start + 7ms, Event::Pointer(EventKind::PointerMove, {10, 10}));
    MainLoopPass();
    EXPECT_EQ(clock.Now() - start, 7ms);
    EXPECT_THAT(box.heard, ElementsAre(MSG_MOUSEENTER, MSG_MOUSEMOVE));
}

TEST_F(MainLoopTest, APlayingPresentationIsPacedToSixtyPassesASecond) {
    Handler handler;
    TestBox box;
    box.Create(screen, {tag::Width(10), tag::Height(10)});
    handler.work = [&] { box.Invalidate(); };
    Settle();
    playback.playing = 1;
    handler.passes = 0;
    const int shown = Shown();
    for (const auto end = clock.Now() + 10s; clock.Now() < end;) MainLoopPass();
    EXPECT_NEAR(handler.passes, 600, 2);
    EXPECT_NEAR(Shown() - shown, 600, 2);
}

TEST_F(MainLoopTest, LongWorkIsNotSlowedByItsProgressBar) {
    TestBox box;
    box.Create(screen, {tag::Width(10), tag::Height(10)});
    Settle();
    const WaitCursorGuard busy;
    for (const bool active : {true, false}) {
        AppActive = active;
        const auto start = clock.Now();
        const int shown = Shown();
        for (int i = 0; i < 1000; ++i) {
            clock.Advance(1ms);
            box.Invalidate();
            MainLoopPass();
        }
        EXPECT_EQ(clock.Now() - start, 1s);
        EXPECT_NEAR(Shown() - shown, active ? 60 : 0, 2);
    }
}

TEST_F(MainLoopTest, TimersWakeTheLoopAndKeepTheirRate) {
    TestBox box;
    box.Create(screen, {tag::Width(10), tag::Height(10)});
    box.GetOrCreateTimer().Start(100);
    for (const auto end = clock.Now() + 5s; clock.Now() < end;) MainLoopPass();
    // Timers run at 62.5 ticks a second, but rates are based on 60, so there are 52 instead of 50 ticks.
    EXPECT_NEAR(box.ticks, 52, 1);
}

TEST_F(MainLoopTest, AnInactiveProgramWaitsAndSkipsMissedTicks) {
    TestBox box;
    box.Create(screen, {tag::Width(10), tag::Height(10)});
    box.GetOrCreateTimer().Start(100);
    Event leave;
    leave.kind = EventKind::Activate;
    Play({leave});
    EXPECT_FALSE(AppActive);
    const int ticks = box.ticks;
    for (const auto end = clock.Now() + 60s; clock.Now() < end;) MainLoopPass();
    EXPECT_LE(box.ticks, ticks + 1);
    const int shown = Shown();
    box.Invalidate();
    MainLoopPass();
    EXPECT_EQ(Shown(), shown + 1) << "changes are also visible while another program is active";
    leave.active = true;
    Play({leave});
    EXPECT_LE(box.ticks, ticks + 2);
}

TEST_F(MainLoopTest, AHandlerThatEndsTheProgramStillGetsItsPass) {
    Handler handler;
    handler.ends = true;
    TestBox box;
    box.Create(screen, {tag::Width(10), tag::Height(10)});
    PostGUIMessage(&box, nullptr, MSG_USER);
    MainLoopPass();
    EXPECT_FALSE(ProgramRunning);
    EXPECT_THAT(box.heard, ElementsAre(MSG_USER));
}

TEST_F(MainLoopTest, DeferredCallsRunInOrderAndOnceAPass) {
    Handler handler;
    std::string order;
    std::function<void()> again = [&] {
        order += 'a';
        QueueDeferredCall(again);
    };
    QueueDeferredCall(again);
    QueueDeferredCall([&] { order += 'b'; });
    MainLoopPass();
    EXPECT_EQ(order, "ab");
    static bool blocked;
    blocked = true;
    SetDeferredCallBlocker([] { return blocked; });
    MainLoopPass();
    EXPECT_EQ(order, "ab");
    // Deferred calls are not blocked while a presentation plays.
    playback.playing = 1;
    MainLoopPass();
    EXPECT_EQ(order, "aba");
    SetDeferredCallBlocker(nullptr);
    again = [] {};
    MainLoopPass();
}

TEST_F(MainLoopTest, ObjectsOutliveTheHandlersThatUseThem) {
    Handler handler;
    struct Mortal : TestBox {
        explicit Mortal(bool& alive) : alive(alive) { alive = true; }
        ~Mortal() override { alive = false; }
        bool& alive;
    };
    bool first, second;
    auto* queued = new Mortal(first);
    queued->Create(screen, {tag::Width(10), tag::Height(10)});
    queued->onMessage = [&](int message) {
        if (message != MSG_USER) return;
        QueueObjectForDeletion(queued);
        QueueObjectForDeletion(queued);
        // Simulates a message box that is open during several passes.
        const ModalLoop loop;
        auto* own = new Mortal(second);
        own->Create(screen);
        QueueObjectForDeletion(own);
        for (int i = 0; i < 5; ++i) MainLoopPass();
        EXPECT_TRUE(first);
        EXPECT_FALSE(second);
    };
    PostGUIMessage(queued, nullptr, MSG_USER);
    MainLoopPass();
    EXPECT_TRUE(first);
    MainLoopPass();
    EXPECT_TRUE(first);
    MainLoopPass();
    EXPECT_FALSE(first);
}

TEST_F(MainLoopTest, AQueuedObjectThatIsDestroyedDirectlyDiesOnce) {
    struct CountedBox : TestBox {
        explicit CountedBox(int& deaths) : deaths(deaths) {}
        ~CountedBox() override { ++deaths; }
        int& deaths;
    };
    int deaths = 0;
    auto* box = new CountedBox(deaths);
    box->Create(screen);
    QueueObjectForDeletion(box);
    delete box;
    Settle();
    EXPECT_EQ(deaths, 1);
}

TEST_F(MainLoopTest, AHookMayRemoveItselfAndOthersWhileItIsCalled) {
    static TimerHook* hooks[3];
    static std::string calls;
    calls.clear();
    const auto call = [](intptr_t number, intptr_t, intptr_t) {
        calls += static_cast<char>('0' + number);
        if (number == 0) VeltroTimer::RemoveTimerHook(hooks[0]), VeltroTimer::RemoveTimerHook(hooks[1]);
    };
    for (int i = 0; i < 3; ++i)
        hooks[i] = VeltroTimer::AttachTimerHook(60, i == 2 ? TimerHook::OncePerPass : 0, call, i);
    clock.Advance(5 * 16ms);
    UpdateTimerHookTicks();
    EXPECT_EQ(calls, "02");
    clock.Advance(16ms);
    UpdateTimerHookTicks();
    EXPECT_EQ(calls, "022");
    VeltroTimer::SetTimerHookFrquency(hooks[2], 120);
    clock.Advance(32ms);
    UpdateTimerHookTicks();
    EXPECT_EQ(calls, "0222") << "surplus calls are dropped";
    VeltroTimer::RemoveTimerHook(hooks[2]);
}
