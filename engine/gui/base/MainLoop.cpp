#include "engine/gui/base/MainLoop.h"

#include "engine/gui/base/GObject.h"
#include "engine/gui/base/GuiState.h"
#include "engine/gui/base/MessageQueue.h"
#include "engine/gui/base/Timers.h"
#include "engine/gui/base/VeltroGUI.h"
#include "engine/gui/base/input/Pointers.h"
#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/log/CallTrace.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <unordered_set>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

using namespace std::chrono_literals;
using Duration = platform::Clock::Duration;

constexpr Duration FrameTime = Duration(1s) / 60;
/// Longest time for which the main loop waits for events. Some changes cause no event, e.g. the end of a
/// sound. Programs check for them in each pass of the main loop.
constexpr Duration LongestWait = 100ms;
constexpr Duration LongestInactiveWait = 500ms;

ClientHandler* clientHandler = nullptr;
bool (*deferredCallsBlocked)() = nullptr;

/// An object that was queued for deletion. `depth` is the number of nested main loops at that time. An inner
/// main loop must not delete the object, because functions that called the inner loop may still use it.
struct QueuedObject {
    /// Null if the object was deleted meanwhile.
    GObject* object;
    int depth;
    /// Number of calls of DeleteQueuedObjects() since the object was queued. Calls in inner main loops do not
    /// count.
    int calls;
};
std::vector<QueuedObject> deletions;

/// Returns the set of all objects that are queued for deletion. Used to find an object quickly.
std::unordered_set<const GObject*>& Doomed() {
    // This set is never destroyed, because objects in global variables may use it until the program ends.
    static auto& objects = *new std::unordered_set<const GObject*>;
    return objects;
}

int passDepth = 0;
// Number of nested loops that call MainLoopPass(). 1 means that only the program's main loop is running.
int loopDepth = 1;

bool AreDeferredCallsBlocked() {
    // While a presentation plays, message boxes that open by themselves have to wait. So they must not delay
    // the deferred calls.
    return playback.playing == 0 && deferredCallsBlocked && deferredCallsBlocked();
}

bool IsAnythingWaiting() {
    return gui.passWanted || !ProgramRunning || WaitCursorCount() > 0 || HasPostedMessages() ||
           (HasDeferredCalls() && !AreDeferredCallsBlocked()) ||
           std::ranges::any_of(deletions, [](const QueuedObject& queued) {
               return queued.object && queued.depth >= passDepth;
           });
}

bool IsMoving() {
    return playback.playing > 0 || playback.recording;
}

/// Returns how long to wait before drawing the next frame. If displaying a frame already waits for the
/// monitor, a short pause is enough. It is needed because some graphics drivers do not really wait.
Duration TimeToNextFrame() {
    const Screen* screen = vscreen.GetScreen();
    const Duration shown = screen ? screen->LastFrameTime() : Duration{};
    const bool paced = screen && screen->WaitsForMonitorRefresh();
    const Duration due = paced && shown >= gui.lastPass ? shown + FrameTime / 4
                         : IsMoving()                   ? gui.lastPass + FrameTime
                                                        : shown + FrameTime;
    return std::clamp(due - platform::Clock::Current().Now(), Duration{}, FrameTime);
}

/// Waits before a pass of the main loop. If something is moving, waits until the next frame, otherwise until
/// there is something to do.
void Rest() {
    if (WaitCursorCount() > 0) return;
    const Screen* screen = vscreen.GetScreen();
    if (IsMoving() || (screen && screen->NeedsRedraw() && !screen->IsMinimised())) {
        platform::Clock::Current().Sleep(TimeToNextFrame());
    } else if (!IsAnythingWaiting()) {
        const Duration rest = std::min(LongestWait, VeltroTimer::TimeToNextTimerHook().value_or(LongestWait));
        platform::Desktop::Current().WaitForEvent(std::chrono::ceil<std::chrono::milliseconds>(rest));
    }
}

/// Returns the start time of this pass of the main loop. Sleep() often waits slightly too long. These delays
/// are ignored, because they would add up.
Duration PassTime() {
    const Duration now = platform::Clock::Current().Now(), due = gui.lastPass + FrameTime;
    const Screen* screen = vscreen.GetScreen();
    const bool paced = screen && screen->WaitsForMonitorRefresh();
    return !paced && now > due && now - due < FrameTime / 4 ? due : now;
}

/// True if a frame should be drawn in this pass of the main loop. Long operations call the main loop very
/// often to show their progress. Drawing a frame each time would slow them down. While another program is
/// active, they draw no frames at all.
bool IsFrameDue() {
    return WaitCursorCount() == 0 || (AppActive && TimeToNextFrame() == Duration{});
}

void KeepScreenAwake() {
    const bool wanted = playback.playing > 0 && !playback.paused;
    if (wanted != std::exchange(gui.keptAwake, wanted)) platform::Desktop::Current().KeepScreenOn(wanted);
}

} // namespace

void SetClientHandler(ClientHandler* handler) {
    // The deferred calls belong to the previous handler, so remove them.
    if (!handler) gui.deferredCalls.clear();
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
        // Timers must not make up for calls missed while the window was inactive.
        ResetTimerTicks();
    }
    gui.passWanted = gui.skipsPicture = false;
    gui.lastPass = PassTime();
    FrameStartTime = platform::Clock::Current().CurrentMilliseconds();
    KeepScreenAwake();

    if (!clientHandler) {
        DeleteQueuedObjects();
        RunDeferredCalls();
    } else if (!clientHandler->RunMainLoopPass()) {
        ProgramRunning = false;
    }
    if (!gui.skipsPicture && IsFrameDue()) vscreen.Draw();
    PumpMessages();
}

ModalLoop::ModalLoop() : outerDepth_(std::exchange(loopDepth, passDepth + 1)) {}
ModalLoop::~ModalLoop() {
    loopDepth = outerDepth_;
}

void RequestMainLoopPass() {
    gui.passWanted = true;
}

void SkipDisplayingFrame() {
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

void SetDeferredCallBlocker(bool (*blocked)()) {
    deferredCallsBlocked = blocked;
}

void QueueObjectForDeletion(GObject* object) {
    if (!object || !Doomed().insert(object).second) return;
    deletions.push_back({object, loopDepth, 0});
}

void RemoveFromDeletionQueue(const GObject* object) {
    if (Doomed().erase(object)) std::ranges::find(deletions, object, &QueuedObject::object)->object = nullptr;
}

namespace {

/// Deletes queued objects for which `isDue` returns true, starting with the newest. Their destructors may
/// queue or delete other objects.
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
