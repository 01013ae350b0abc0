#pragma once

#include <cstdint>
#include <functional>

namespace ambrel {

class GObject;

/// What a program does in every pass of the main loop. Passes run inside one another, so the handler must
/// tolerate being called while an outer call of it is still running.
class ClientHandler {
public:
    virtual ~ClientHandler() = default;
    /// False ends the program after this pass.
    virtual bool ClientPass() = 0;
};

void SetClientHandler(ClientHandler* handler);

/// The program repeats MainLoopPass while this is true.
extern bool& ProgramRunning;
/// The user is working with this program, not with another one.
extern bool& AppActive;
/// Draw in every pass even while the program is inactive; players set it.
extern bool& DrawWhenInactive;
/// The moment the last pass began, in milliseconds of the current clock. Passes begin at the display's pace,
/// while drawing takes longer one time than another.
extern int64_t& FrameStartTime;

/// What is going on, for everybody below the presentation.
struct Playback {
    /// Presentations that are playing; one may start another.
    int playing = 0;
    bool paused = false;
    /// Frames go into a movie, which is the clock.
    bool recording = false;
    /// The movie cannot go on: whatever plays for it ends.
    bool recordingFailed = false;
    /// The next frame shows the whole window again, not only the canvas.
    bool wholeWindow = false;
};
extern Playback& playback;

/// One pass: timers, client handler, drawing, posted messages, events of the window. While nothing moves it
/// first waits for an event or the next timer; a program that shows the wait pointer is at work and never
/// waits. Every modal loop calls it too.
void MainLoopPass();

/// Seconds between two pictures, on the screen and for what a show does with each of them.
inline constexpr double PictureTime = 1.0 / 60;

/// The next pass begins without waiting.
void WantPass();

/// The pass at work shows no picture, since it would be gone with the next one.
void SkipPicture();

/// Held by code that calls MainLoopPass in a loop of its own: objects that the loop itself retires die while
/// it runs, not only after it.
class ModalLoop {
public:
    ModalLoop();
    ~ModalLoop();
    ModalLoop(const ModalLoop&) = delete;
    ModalLoop& operator=(const ModalLoop&) = delete;

private:
    int outerDepth_;
};

/// Runs the call at the end of a client pass, when no message or hook is in progress any more.
void QueueDeferredCall(std::function<void()> call);
bool HasDeferredCalls();
void RunDeferredCalls();
/// While it answers true, deferred calls wait. Requesters hold them back until their notes were shown.
void SetDeferredCallsBlocked(bool (*blocked)());

/// Destroys the object once no pass that may still use it is running. Queueing it twice does no harm.
void QueueObjectForDeletion(GObject* object);
/// For an object that somebody destroys directly.
void ForgetQueuedObject(const GObject* object);
/// The client handler calls this once in every pass, and RunDeferredCalls at its end.
void DeleteQueuedObjects();
/// Everything that is queued, at the program's end.
void DeleteAllQueuedObjects();

} // namespace ambrel
