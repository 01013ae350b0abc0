#pragma once

#include "platform/Clock.h"
#include "platform/desktop/Desktop.h"

#include <deque>
#include <map>

namespace ambrel::platform {

/// The visible contents of a simulated window. Pixels are 0x00RRGGBB.
struct Snapshot {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels;
    uint32_t At(int x, int y) const { return pixels.at(static_cast<size_t>(y) * width + x); }
    friend bool operator==(const Snapshot&, const Snapshot&) = default;
};

/// A desktop for tests without a display: events come from a list, questions are answered from lists, and
/// window contents can be read as snapshots. Waiting for events advances the clock.
class ScriptedDesktop : public Desktop {
public:
    ScriptedDesktop();
    ~ScriptedDesktop() override;

    /// Adds events to the queue. An event without a window goes to the first open window.
    void Script(Event event);
    void Script(const std::vector<Event>& events);
    /// Adds an event that arrives when the clock has reached `moment`.
    void ScriptAt(Clock::Duration moment, Event event);
    void MovePointer(Point position) { pointer_ = position; }
    void SetKeyDown(int key, bool down);

    /// Simulated monitors. If `room` of a monitor is empty, windows can use the whole monitor.
    std::vector<Monitor> monitors;
    std::deque<int> answers; ///< answers that Ask returns; after the last one, it returns Cancelled
    std::deque<FileAnswer> fileAnswers; ///< answers that AskFile returns
    std::vector<Question> questions;    ///< all questions asked so far
    std::vector<FileQuestion> fileQuestions;
    std::string clipboardText;
    Area textArea; ///< area in which text is being entered; empty for none
    bool keptAwake = false;
    int fineness = 1;                ///< real pixels along each side of a logical pixel
    std::vector<Point> otherWindows; ///< upper left corners of other programs' windows

    void UseDialogs(std::unique_ptr<Dialogs> dialogs) { dialogs_ = std::move(dialogs); }

    Window* FindWindow(uint32_t id) const;
    /// The window that was opened first.
    Window* MainWindow() const;
    const Snapshot& PictureOf(const Window& window) const;
    int ShownFrameCount(const Window& window) const;
    /// Toggles full screen, as the desktop's own shortcut would do. The program is informed by an event.
    static void PressFullScreenKey(Window& window);
    PointerShape CurrentMousePointer() const { return shape_; }

    std::vector<Monitor> Monitors() override;
    std::unique_ptr<Window> OpenWindow(const WindowOptions& options) override;
    std::vector<Point> AllWindowPositions() override { return otherWindows; }
    bool NextEvent(Event& event) override;
    bool WaitForEvent(std::chrono::milliseconds atMost) override;
    Point PointerPosition() override { return pointer_; }
    bool IsKeyDown(int key) override;
    void SetPointer(PointerShape shape) override;
    void SetPointer(int, const Frame&, Point, uint32_t) override {}
    void KeepScreenOn(bool awake) override { keptAwake = awake; }
    Clipboard& GetClipboard() override { return *clipboard_; }
    Dialogs& GetDialogs() override { return *dialogs_; }
    std::string Name() const override { return "scripted"; }

private:
    friend class ScriptedWindow;

    std::vector<class ScriptedWindow*> windows_; ///< all windows, in the order in which they were opened
    std::deque<Event> events_;
    std::multimap<Clock::Duration, Event> timed_;
    std::map<int, bool> keys_;
    Point pointer_;
    PointerShape shape_ = PointerShape::Arrow;
    bool everShown_ = false;
    uint32_t nextId_ = 1;
    std::unique_ptr<Clipboard> clipboard_;
    std::unique_ptr<Dialogs> dialogs_;
};

} // namespace ambrel::platform
