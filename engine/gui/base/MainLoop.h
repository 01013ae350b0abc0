#pragma once

#include <cstdint>
#include <functional>

namespace ambrel {

class GObject;

/// The program's own work in each pass of the main loop. RunMainLoopPass() can be called again while an
/// earlier call is still running, e.g. while that call waits for the user.
class ClientHandler {
public:
    virtual ~ClientHandler() = default;
    /// Does the work of one pass. Returns false to end the program after this pass.
    virtual bool RunMainLoopPass() = 0;
};

void SetClientHandler(ClientHandler* handler);

/// The main loop continues while this is true.
extern bool& ProgramRunning;
/// True if the program's window is active. Stays true while a presentation plays or is being recorded.
extern bool& AppActive;
/// Time in milliseconds at which the last pass of the main loop started. Use it for animations, because
/// passes start at regular intervals, while the duration of drawing varies.
extern int64_t& FrameStartTime;

/// Tells whether a presentation is playing, paused or being recorded. Used by code that has no access to the
/// presentations themselves.
struct Playback {
    /// Number of presentations that are playing. A presentation may start another one.
    int playing = 0;
    bool paused = false;
    /// True while a movie is being recorded. Time then advances by exactly one frame per pass of the main
    /// loop.
    bool recording = false;
    /// True if the movie file cannot be written, or if the user has stopped recording. The presentation must
    /// then end.
    bool recordingStopped = false;
    /// True if the next frame must show the whole window, not only the canvas.
    bool wholeWindow = false;
};
extern Playback& playback;

/// Performs one pass of the main loop: timers, the program's own work, drawing, posted messages and window
/// events. If nothing moves, it first waits for an event or timer, unless the busy pointer is shown. Code
/// that waits for the user calls this function in a loop, too.
void MainLoopPass();

/// Duration of a frame in seconds.
inline constexpr double PictureTime = 1.0 / 60;

/// Makes the next pass of the main loop start without waiting.
void RequestMainLoopPass();

/// Does not display the frame of this pass of the main loop. Useful if the next pass draws another frame
/// immediately.
void SkipDisplayingFrame();

/// Create an object of this class before a loop that calls MainLoopPass(). It makes sure that objects deleted
/// in the loop are destroyed during the loop, not only after its end.
class ModalLoop {
public:
    ModalLoop();
    ~ModalLoop();
    ModalLoop(const ModalLoop&) = delete;
    ModalLoop& operator=(const ModalLoop&) = delete;

private:
    int outerDepth_;
};

/// Calls a function later, at the end of the current or the next ClientHandler::RunMainLoopPass(). Message
/// handlers use this for work that must wait until they have returned.
void QueueDeferredCall(std::function<void()> call);
bool HasDeferredCalls();
void RunDeferredCalls();
/// Sets a function that can delay the calls queued with QueueDeferredCall(). No call is made while `blocked`
/// returns true, unless a presentation is playing. Used for message boxes that open by themselves: the calls
/// wait until the user has closed them.
void SetDeferredCallBlocker(bool (*blocked)());

/// Deletes an object when no code in the main loop can be using it any more. Can be called twice for the same
/// object.
void QueueObjectForDeletion(GObject* object);
/// Removes an object from the list of objects to delete. Called by the destructor of GObject, because a
/// queued object can also be deleted directly.
void RemoveFromDeletionQueue(const GObject* object);
/// Deletes objects queued with QueueObjectForDeletion(). Each ClientHandler::RunMainLoopPass() must call this
/// function, and at its end RunDeferredCalls().
void DeleteQueuedObjects();
/// Deletes all objects queued for deletion. Called at the end of the program.
void DeleteAllQueuedObjects();

} // namespace ambrel
