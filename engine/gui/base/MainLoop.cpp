#include "engine/gui/base/MainLoop.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/Pointers.h"
#include "engine/gui/base/Screen.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/host/CallTrace.h"
#include "platform/Desktop.h"

#include <algorithm>
#include <unordered_set>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

using namespace std::chrono_literals;
using Duration = platform::Clock::Duration;

constexpr Duration FrameTime = Duration(1s) / 60;
/// No event tells of what client handlers look at in each pass: the end of a sound, the time for the next
/// automatic saving.
constexpr Duration LongestWait = 100ms;
constexpr Duration LongestInactiveWait = 500ms;

ClientHandler* clientHandler = nullptr;
bool (*deferredCallsBlocked)() = nullptr;

/// Objects remember the loop that queued them: passes nested in it must not destroy what its handlers still
/// use.
struct QueuedObject {
    GObject* object; ///< null once it is gone
    int depth;
    int calls; ///< of DeleteQueuedObjects that have seen it
};
std::vector<QueuedObject> deletions;

/// The objects in that list.
std::unordered_set<const GObject*>& Doomed() {
    static auto& objects = *new std::unordered_set<const GObject*>; // outlives every object
    return objects;
}

int passDepth = 0;
int loopDepth = 1; // the program's own loop

bool AreDeferredCallsBlocked() {
    // A note that nobody can see while a presentation plays must not stall what the presentation asked for.
    return playback.playing == 0 && deferredCallsBlocked && deferredCallsBlocked();
}

bool IsAnythingWaiting() {
    return gui.passWanted || !ProgramRunning || BusyCount() > 0 || HasPostedMessages() ||
           (HasDeferredCalls() && !AreDeferredCallsBlocked()) ||
           std::ranges::any_of(deletions, [](const QueuedObject& queued) {
               return queued.object && queued.depth >= passDepth;
           });
}

bool IsMoving() {
    return playback.playing > 0 || playback.recording;
}

/// How long until the next frame is due. Showing a frame on a display that sets the pace has taken its time
/// already; the quarter is for drivers that only pretend to wait.
Duration TimeToNextFrame() {
    const Screen* screen = vscreen.GetScreen();
    const Duration shown = screen ? screen->LastShown() : Duration{};
    const bool paced = screen && screen->IsPacedByDisplay();
    const Duration due = paced && shown >= gui.lastPass ? shown + FrameTime / 4
                         : IsMoving()                   ? gui.lastPass + FrameTime
                                                        : shown + FrameTime;
    return std::clamp(due - platform::Clock::Current().Now(), Duration{}, FrameTime);
}

/// Before a pass: while things move, until the next frame; otherwise until there is something to do.
void Rest() {
    if (BusyCount() > 0) return;
    const Screen* screen = vscreen.GetScreen();
    if (IsMoving() || (screen && screen->NeedsRedraw() && !screen->IsMinimised())) {
        platform::Clock::Current().Sleep(TimeToNextFrame());
    } else if (!IsAnythingWaiting()) {
        const Duration rest = std::min(LongestWait, VeltroTimer::TimeToNextHook().value_or(LongestWait));
        platform::Desktop::Current().WaitForEvent(std::chrono::ceil<std::chrono::milliseconds>(rest));
    }
}

/// When this pass counts as begun. Sleeping ends a little late, which must not add up where only the clock
/// keeps the pace.
Duration PassTime() {
    const Duration now = platform::Clock::Current().Now(), due = gui.lastPass + FrameTime;
    const Screen* screen = vscreen.GetScreen();
    const bool paced = screen && screen->IsPacedByDisplay();
    return !paced && now > due && now - due < FrameTime / 4 ? due : now;
}

/// Long work makes passes to show how far it is. It should not wait for the display each time.
bool IsFrameDue() {
    return BusyCount() == 0 || TimeToNextFrame() == Duration{};
}

void KeepScreenAwake() {
    const bool wanted = playback.playing > 0 && !playback.paused;
    if (wanted != std::exchange(gui.keptAwake, wanted)) platform::Desktop::Current().KeepAwake(wanted);
}

} // namespace

void SetClientHandler(ClientHandler* handler) {
    if (!handler) gui.deferredCalls.clear(); // the program that wanted them is gone
    clientHandler = handler;
}

void MainLoopPass() {
    const CallTrace trace("MainLoopPass()");
    struct Depth {
        Depth() : outerLoop(std::exchange(loopDepth, ++passDepth)) {}
        ~Depth() {
            --passDepth;
            loopDepth = outerLoop;
        }
        int outerLoop;
    } depth;

    if (AppActive) {
        Rest();
        UpdateTimerHookTicks();
    } else {
        UpdateTimerHookTicks();
        if (!IsAnythingWaiting())
            platform::Desktop::Current().WaitForEvent(
                std::chrono::duration_cast<std::chrono::milliseconds>(LongestInactiveWait));
        // Nobody wants the time spent in the background made up in a burst.
        ResetTimerTicks();
    }
    gui.passWanted = gui.skipsPicture = false;
    gui.lastPass = PassTime();
    FrameStartTime = platform::Clock::Current().Milliseconds();
    KeepScreenAwake();

    if (!clientHandler) {
        DeleteQueuedObjects();
        RunDeferredCalls();
    } else if (!clientHandler->ClientPass()) {
        ProgramRunning = false;
    }
    if ((AppActive || DrawWhenInactive) && !gui.skipsPicture && IsFrameDue()) vscreen.Draw();
    PumpMessages();
}

ModalLoop::ModalLoop() : outerDepth_(std::exchange(loopDepth, passDepth + 1)) {}
ModalLoop::~ModalLoop() {
    loopDepth = outerDepth_;
}

void WantPass() {
    gui.passWanted = true;
}

void SkipPicture() {
    gui.skipsPicture = true;
}

void QueueDeferredCall(std::function<void()> call) {
    gui.deferredCalls.push_back(std::move(call));
}

bool HasDeferredCalls() {
    return !gui.deferredCalls.empty();
}

void RunDeferredCalls() {
    const CallTrace trace("RunDeferredCalls()");
    if (AreDeferredCallsBlocked()) return;
    for (const auto& call : std::exchange(gui.deferredCalls, {})) call();
}

void SetDeferredCallsBlocked(bool (*blocked)()) {
    deferredCallsBlocked = blocked;
}

void QueueObjectForDeletion(GObject* object) {
    if (!object || !Doomed().insert(object).second) return;
    deletions.push_back({object, loopDepth, 0});
}

void ForgetQueuedObject(const GObject* object) {
    if (Doomed().erase(object)) std::ranges::find(deletions, object, &QueuedObject::object)->object = nullptr;
}

namespace {

/// The newest first. A destructor may queue others, and delete some.
template <class IsDue>
void DeleteWhere(IsDue isDue) {
    for (size_t i = deletions.size(); i-- > 0;) {
        if (i >= deletions.size() || !deletions[i].object || !isDue(deletions[i])) continue;
        GObject* object = std::exchange(deletions[i].object, nullptr);
        Doomed().erase(object);
        delete object;
    }
    std::erase_if(deletions, [](const QueuedObject& queued) { return !queued.object; });
}

} // namespace

void DeleteQueuedObjects() {
    for (QueuedObject& queued : deletions)
        if (queued.depth >= passDepth) ++queued.calls;
    DeleteWhere([](const QueuedObject& queued) { return queued.calls >= 2; });
}

void DeleteAllQueuedObjects() {
    while (!deletions.empty()) DeleteWhere([](const QueuedObject&) { return true; });
}

} // namespace ambrel
