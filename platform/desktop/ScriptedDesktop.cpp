#include "platform/desktop/ScriptedDesktop.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace ambrel::platform {

class ScriptedWindow : public Window {
public:
    ScriptedWindow(ScriptedDesktop& desktop, uint32_t id, const WindowOptions& options)
        : options(options), desktop_(desktop),
          id_(id), client_{options.position.x, options.position.y, options.size.width, options.size.height} {
        desktop_.windows_.push_back(this);
        if (!options.hidden) Show();
    }
    ~ScriptedWindow() override { std::erase(desktop_.windows_, this); }

    uint32_t Id() const override { return id_; }
    Area ClientArea() const override {
        return picture_ ? Area{0, 0, picture_->width, picture_->height} : Place();
    }
    Area OuterArea() const override {
        if (fullScreen_ || !options.framed) return Place();
        return {client_.x - 1, client_.y - 24, client_.width + 2, client_.height + 25};
    }
    Area Framed() const override { return maximised_ ? restored_ : client_; }
    void MoveTo(Point position) override { client_.x = position.x, client_.y = position.y; }
    void SetSize(Size size) override {
        if (size == Size{client_.width, client_.height}) return;
        client_.width = size.width, client_.height = size.height;
        if (!fullScreen_) PostResizeEvent();
    }
    void TakeSize(Size size) {
        if (!fullScreen_ && !picture_) client_.width = size.width, client_.height = size.height;
    }
    void SetMinimumSize(Size) override {}
    void Show() override {
        if (shown_) return;
        shown_ = true;
        if (!desktop_.everShown_) {
            Event event;
            event.kind = EventKind::Activate;
            event.active = true;
            Send(event);
            desktop_.everShown_ = true;
        }
        Invalidate({0, 0, ClientArea().width, ClientArea().height});
    }
    void Hide() override { shown_ = false; }
    void BringWindowToFront() override { minimised_ = false; }
    void Minimise() override { minimised_ = true; }
    bool IsMinimised() const override { return minimised_; }
    void Maximise(bool maximised) override {
        if (maximised == maximised_) return;
        maximised_ = maximised;
        if (maximised) restored_ = client_;
        client_ = maximised ? desktop_.MonitorOf(client_).area : restored_;
        PostResizeEvent();
    }
    bool IsMaximised() const override { return maximised_; }
    void SetTitle(const std::string& title) override { options.title = title; }
    void SetIcon(const Frame&) override {}
    void SetWindowFrameVisible(bool framed) override { options.framed = framed; }
    void SetTopmost(bool topmost) override { options.topmost = topmost; }
    void EnterFullScreen(Size size) override {
        picture_ = size;
        Cover(true);
    }
    void LeaveFullScreen() override {
        picture_.reset();
        Cover(false);
    }
    void Cover(bool fullScreen) {
        if (std::exchange(fullScreen_, fullScreen) != fullScreen) PostResizeEvent();
    }
    bool IsFullScreen() const override { return fullScreen_; }
    void SetPointerPosition(Point position) override { desktop_.pointer_ = position; }
    void SetTextInputArea(const Area& area) override { desktop_.textArea = area; }
    void Invalidate(const Area& area) override { damage = damage.United(area); }
    bool ShowFrameArea(const Frame& frame, const Area& source, Point target) override {
        return Show(frame, source, target, {ClientArea().width, ClientArea().height});
    }
    Size SizeInRealPixels() const override {
        return {ClientArea().width * desktop_.fineness, ClientArea().height * desktop_.fineness};
    }
    Size MonitorResolution() const override {
        const Area monitor = desktop_.MonitorOf(client_).area;
        return {monitor.width * desktop_.fineness, monitor.height * desktop_.fineness};
    }
    bool ShowFullResolutionPicture(const Frame& whole) override {
        return Show(whole, {0, 0, whole.width, whole.height}, {}, {whole.width, whole.height});
    }
    bool Show(const Frame& frame, const Area& source, Point target, Size size) {
        if (picture.width != size.width || picture.height != size.height) {
            picture.width = size.width;
            picture.height = size.height;
            picture.pixels.assign(static_cast<size_t>(size.width) * size.height, 0);
        }
        const Area from = source.Intersected({0, 0, frame.width, frame.height});
        const Area to =
            Area{target.x + from.x - source.x, target.y + from.y - source.y, from.width, from.height}
                .Intersected({0, 0, size.width, size.height});
        for (int y = 0; y < to.height; ++y)
            ReadPixels(frame, source.x + to.x - target.x, source.y + to.y - target.y + y, to.width,
                       &picture.pixels[static_cast<size_t>(to.y + y) * size.width + to.x]);
        ++presentCount;
        return true;
    }
    bool WaitsForMonitorRefresh() const override { return false; }

    WindowOptions options;
    Area damage;
    Snapshot picture;
    int presentCount = 0;

private:
    Area Place() const { return fullScreen_ ? desktop_.MonitorOf(client_).area : client_; }
    void Send(Event event) {
        event.window = id_;
        desktop_.events_.push_back(std::move(event));
    }
    void PostResizeEvent() {
        Event event;
        event.kind = EventKind::Resize;
        event.area = {0, 0, ClientArea().width, ClientArea().height};
        Send(event);
    }

    ScriptedDesktop& desktop_;
    const uint32_t id_;
    Area client_;
    Area restored_;
    std::optional<Size> picture_;
    bool maximised_ = false;
    bool minimised_ = false;
    bool fullScreen_ = false;
    bool shown_ = false;
};

namespace {

class ScriptedClipboard : public Clipboard {
public:
    explicit ScriptedClipboard(std::string& text) : text_(text) {}
    bool SetText(const std::string& text) override {
        text_ = text;
        return true;
    }
    std::string Text() const override { return text_; }
    bool HasClipboardText() const override { return !text_.empty(); }

private:
    std::string& text_;
};

class ScriptedDialogs : public Dialogs {
public:
    explicit ScriptedDialogs(ScriptedDesktop& desktop) : desktop_(desktop) {}
    int Ask(const Question& question) override {
        desktop_.questions.push_back(question);
        return Take(desktop_.answers, int{Cancelled});
    }
    FileAnswer AskFile(const FileQuestion& question) override {
        desktop_.fileQuestions.push_back(question);
        return Take(desktop_.fileAnswers, FileAnswer{});
    }

private:
    template <class T>
    static T Take(std::deque<T>& answers, T otherwise) {
        if (answers.empty()) return otherwise;
        T answer = std::move(answers.front());
        answers.pop_front();
        return answer;
    }

    ScriptedDesktop& desktop_;
};

} // namespace

ScriptedDesktop::ScriptedDesktop()
    : monitors{{"Scripted",
                {0, 0, 1920, 1080},
                {},
                {{1920, 1080}, {1280, 1024}, {1024, 768}, {800, 600}, {640, 480}}}},
      clipboard_(std::make_unique<ScriptedClipboard>(clipboardText)),
      dialogs_(std::make_unique<ScriptedDialogs>(*this)) {}

ScriptedDesktop::~ScriptedDesktop() = default;

void ScriptedDesktop::Script(Event event) {
    events_.push_back(std::move(event));
}

void ScriptedDesktop::Script(const std::vector<Event>& events) {
    events_.insert(events_.end(), events.begin(), events.end());
}

void ScriptedDesktop::ScriptAt(Clock::Duration moment, Event event) {
    timed_.emplace(moment, std::move(event));
}

void ScriptedDesktop::SetKeyDown(int key, bool down) {
    keys_[key] = down;
}

Window* ScriptedDesktop::FindWindow(uint32_t id) const {
    for (ScriptedWindow* window : windows_)
        if (window->Id() == id) return window;
    return nullptr;
}

Window* ScriptedDesktop::MainWindow() const {
    return windows_.empty() ? nullptr : windows_.front();
}

const Snapshot& ScriptedDesktop::PictureOf(const Window& window) const {
    return static_cast<const ScriptedWindow&>(window).picture;
}

void ScriptedDesktop::PressFullScreenKey(Window& window) {
    static_cast<ScriptedWindow&>(window).Cover(!window.IsFullScreen());
}

int ScriptedDesktop::ShownFrameCount(const Window& window) const {
    return static_cast<const ScriptedWindow&>(window).presentCount;
}

std::vector<Monitor> ScriptedDesktop::Monitors() {
    std::vector<Monitor> all = monitors;
    for (Monitor& monitor : all)
        if (monitor.room.IsEmpty()) monitor.room = monitor.area;
    return all;
}

std::unique_ptr<Window> ScriptedDesktop::OpenWindow(const WindowOptions& options) {
    return std::make_unique<ScriptedWindow>(*this, nextId_++, options);
}

bool ScriptedDesktop::NextEvent(Event& event) {
    while (!timed_.empty() && timed_.begin()->first <= Clock::Current().Now()) {
        events_.push_back(std::move(timed_.begin()->second));
        events_.back().time =
            std::chrono::duration_cast<std::chrono::milliseconds>(timed_.begin()->first).count();
        timed_.erase(timed_.begin());
    }
    if (!events_.empty()) {
        event = std::move(events_.front());
        events_.pop_front();
        if (event.time == 0) event.time = Clock::Current().CurrentMilliseconds();
        if (event.window == 0 && !windows_.empty()) event.window = windows_.front()->Id();
        switch (event.kind) {
        case EventKind::PointerMove:
        case EventKind::PointerDown:
        case EventKind::PointerUp:
        case EventKind::DoubleClick: {
            const Window* window = FindWindow(event.window);
            const Area client = window ? window->ClientArea() : Area{};
            pointer_ = {client.x + event.position.x, client.y + event.position.y};
            break;
        }
        case EventKind::Resize:
            // The user has resized the window: its size changes before the program receives the event.
            for (ScriptedWindow* window : windows_)
                if (window->Id() == event.window) window->TakeSize({event.area.width, event.area.height});
            break;
        case EventKind::KeyDown:
        case EventKind::SystemKeyDown: keys_[event.key] = true; break;
        case EventKind::KeyUp:
        case EventKind::SystemKeyUp: keys_[event.key] = false; break;
        default: break;
        }
        return true;
    }
    for (ScriptedWindow* window : windows_) {
        if (window->damage.IsEmpty()) continue;
        event = {};
        event.kind = EventKind::Paint;
        event.window = window->Id();
        event.area = std::exchange(window->damage, {});
        return true;
    }
    return false;
}

bool ScriptedDesktop::WaitForEvent(std::chrono::milliseconds atMost) {
    const auto isThere = [&] {
        return !events_.empty() || std::ranges::any_of(windows_, [](const ScriptedWindow* window) {
            return !window->damage.IsEmpty();
        });
    };
    if (isThere()) return true;
    Clock& clock = Clock::Current();
    Clock::Duration wait = atMost;
    if (!timed_.empty())
        wait = std::min(wait, std::max(timed_.begin()->first - clock.Now(), Clock::Duration{}));
    clock.Sleep(wait);
    return !timed_.empty() && timed_.begin()->first <= clock.Now();
}

bool ScriptedDesktop::IsKeyDown(int key) {
    const auto found = keys_.find(key);
    return found != keys_.end() && found->second;
}

void ScriptedDesktop::SetPointer(PointerShape shape) {
    shape_ = shape;
}

} // namespace ambrel::platform
