#pragma once

#include "platform/Clock.h"
#include "platform/Desktop.h"

#include <deque>
#include <map>

namespace ambrel::platform {

/// A picture that a scripted window shows, one 0x00RRGGBB value a pixel.
struct Snapshot {
    int width = 0;
    int height = 0;
    std::vector<uint32_t> pixels;
    uint32_t At(int x, int y) const { return pixels.at(static_cast<size_t>(y) * width + x); }
    friend bool operator==(const Snapshot&, const Snapshot&) = default;
};

/// A desktop without a display: events come from a list, boxes are answered from lists, windows show their
/// pictures as snapshots. Waiting moves the clock.
class ScriptedDesktop : public Desktop {
public:
    ScriptedDesktop();
    ~ScriptedDesktop() override;

    /// Events arrive in this order; the window of an event without one is the first that is open.
    void Script(Event event);
    void Script(const std::vector<Event>& events);
    /// Arrives once the clock has reached the moment.
    void ScriptAt(Clock::Duration moment, Event event);
    void MovePointer(Point position) { pointer_ = position; }
    void SetKeyDown(int key, bool down);

    std::vector<Monitor> monitors;      ///< without a room of its own, all of one is free
    std::deque<int> answers;            ///< for Ask; Cancelled once they are used up
    std::deque<FileAnswer> fileAnswers; ///< for AskFile
    std::vector<Question> questions;    ///< what was asked
    std::vector<FileQuestion> fileQuestions;
    std::string clipboardText;
    Area textArea; ///< where input methods are on
    bool keptAwake = false;
    int fineness = 1;                ///< real pixels along each logical one
    std::vector<Point> otherWindows; ///< where client areas of other programs begin

    void UseDialogs(std::unique_ptr<Dialogs> dialogs) { dialogs_ = std::move(dialogs); }

    Window* FindWindow(uint32_t id) const;
    /// The first window that is open.
    Window* MainWindow() const;
    Snapshot PictureOf(const Window& window) const;
    int PresentCount(const Window& window) const;
    /// The desktop's own key: the program hears of it afterwards.
    static void PressFullScreenKey(Window& window);
    PointerShape CurrentPointer() const { return shape_; }

    std::vector<Monitor> Monitors() override;
    std::unique_ptr<Window> OpenWindow(const WindowOptions& options) override;
    std::vector<Point> WindowCorners() override { return otherWindows; }
    bool NextEvent(Event& event) override;
    bool WaitForEvent(std::chrono::milliseconds atMost) override;
    Point PointerPosition() override { return pointer_; }
    bool IsKeyDown(int key) override;
    void SetPointer(PointerShape shape) override;
    void SetPointer(int, const Frame&, Point, uint32_t) override {}
    void KeepAwake(bool awake) override { keptAwake = awake; }
    Clipboard& GetClipboard() override { return *clipboard_; }
    Dialogs& GetDialogs() override { return *dialogs_; }
    std::string Name() const override { return "scripted"; }

private:
    friend class ScriptedWindow;

    std::vector<class ScriptedWindow*> windows_; ///< in order of opening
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
