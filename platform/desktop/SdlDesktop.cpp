#include "platform/desktop/SdlDesktop.h"

#include "platform/Clock.h"
#include "platform/Processes.h"
#include "platform/Unicode.h"
#include "platform/desktop/BoxProcess.h"
#include "platform/desktop/FileChooser.h"
#include "platform/desktop/SdlWindow.h"

#include <algorithm>
#include <cmath>
#include <csignal>
#include <cstring>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <unistd.h>
#include <utility>

namespace ambrel::platform {

class SdlClipboard : public Clipboard {
public:
    bool SetText(const std::string& text) override {
        const bool set = SDL_SetClipboardText(text.c_str()) == 0;
        own_ = ClipboardOwnerOnX11();
        // Forget which program was last asked whether the clipboard contains text. Otherwise, the next owner
        // of the clipboard would not be asked if its window has the same number.
        asked_ = 0;
        return set;
    }
    std::string Text() const override {
        if (OtherOwnerOnX11()) return ClipboardTextOnX11();
        char* text = SDL_GetClipboardText();
        const std::string result = text ? text : "";
        SDL_free(text);
        return result;
    }
    /// Returns true if the clipboard contains text. Asks the program that owns the clipboard only once,
    /// because menus call this function repeatedly.
    bool HasClipboardText() const override {
        const unsigned long other = OtherOwnerOnX11();
        if (!other) return SDL_HasClipboardText() == SDL_TRUE;
        if (std::exchange(asked_, other) != other) othersHasText_ = HasClipboardTextOnX11();
        return othersHasText_;
    }
    /// Called when this program becomes active. The clipboard is then checked again, because the user may
    /// have copied something in another program.
    void ProgramActivated() { asked_ = 0; }

private:
    /// Returns the window that owns the clipboard if it belongs to another program, otherwise 0.
    unsigned long OtherOwnerOnX11() const {
        const unsigned long owner = ClipboardOwnerOnX11();
        return owner == own_ ? 0 : owner;
    }

    unsigned long own_ = 0;
    mutable unsigned long asked_ = 0;
    mutable bool othersHasText_ = false;
};

namespace {

class SdlDialogs : public Dialogs {
public:
    explicit SdlDialogs(SdlDesktop& desktop) : desktop_(desktop) {}

    int Ask(const Question& question) override {
        const std::optional<int> answer = ShowMessageBox(question, [this] { return StaysOpen(); });
        return answer ? *answer : MakeUnattendedDialogs()->Ask(question);
    }

    FileAnswer AskFile(const FileQuestion& question) override {
        return ChooseFile(question, GlobalWindowName(SDL_GetKeyboardFocus()), [this] { return StaysOpen(); });
    }

private:
    bool StaysOpen() {
        desktop_.RedrawWhileWaiting();
        return !desktop_.MustCloseMessageBox();
    }

    SdlDesktop& desktop_;
};

} // namespace

SdlDesktop::SdlDesktop()
    : clipboard_(std::make_unique<SdlClipboard>()),
      dialogs_(IsUserPresent() ? std::make_unique<SdlDialogs>(*this) : MakeUnattendedDialogs()) {
    // The desktop shows these texts in its list of programs that keep the screen on.
    SDL_SetHint(SDL_HINT_APP_NAME, "Ambrel");
    SDL_SetHint(SDL_HINT_SCREENSAVER_INHIBIT_ACTIVITY_NAME, "Playing a presentation");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    // With this setting, SDL shows pictures through shared memory if there is no graphics card. This is
    // faster than OpenGL in software.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    SDL_SetHint("SDL_MOUSE_DOUBLE_CLICK_RADIUS", "4");
    // TranslateFinger() creates the mouse events of a touch screen. SDL would only follow the first finger,
    // so that nothing would react while a hand rests on the screen.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
    // Report an error if SDL has selected its invisible driver. SDL does this silently if it cannot reach the
    // display.
    if (std::strcmp(SDL_GetCurrentVideoDriver(), "offscreen") == 0 && !SDL_GetHint(SDL_HINT_VIDEODRIVER)) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw std::runtime_error("the display cannot be reached");
    }
    if (std::strcmp(SDL_GetCurrentVideoDriver(), "x11") == 0) {
        if (SDL_Window* probe = SDL_CreateWindow("", 0, 0, 1, 1, SDL_WINDOW_HIDDEN)) {
            // Ask X11 which modifier keys are pressed now. SDL does not know keys that were already pressed
            // when the program started, until a window gets the focus.
            modifiers_ = heldModifiers_ = static_cast<SDL_Keymod>(HeldModifiersOfX11(probe));
            InstallX11Handlers(probe);
            unitsPerPixel_ = UnitsPerPixelOnX11(probe);
            SDL_DestroyWindow(probe);
        }
        // Assume that there is a graphics card if the user has chosen a renderer, so that this renderer is
        // used. Without a card, pictures would be shown through shared memory instead.
        isCardKnown_ = SDL_GetHint(SDL_HINT_RENDER_DRIVER) != nullptr;
        hasCard_ = isCardKnown_ || access("/dev/dri", F_OK) == 0 || access("/dev/nvidiactl", F_OK) == 0;
    }
    // If the terminal is closed, end the program as at the end of the session. Programs started with "nohup"
    // ignore this signal and continue.
    if (const auto before = std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }); before == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN);
    // If an ssh connection breaks, the display and the pipe behind stderr are lost together. Writing to this
    // pipe must not end the program before it has saved the user's work. SIG_IGN would also apply to programs
    // that this program starts.
    std::signal(SIGPIPE, [](int) {});
    WatchEndSignals();
    SDL_EventState(SDL_DROPFILE, SDL_ENABLE);
    UseInputMethod(false);
}

SdlDesktop::~SdlDesktop() {
    for (auto* cursors : {&shapes_, &pictures_})
        for (auto& [number, cursor] : *cursors) SDL_FreeCursor(cursor);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Clipboard& SdlDesktop::GetClipboard() {
    return *clipboard_;
}

std::string SdlDesktop::Name() const {
    return std::string("SDL2 on ") + SDL_GetCurrentVideoDriver();
}

std::vector<Monitor> SdlDesktop::Monitors() {
    Area room{0, 0, 65535, 65535};
    std::vector<std::pair<std::string, Area>> found = MonitorsOfX11(room);
    for (int i = 0; found.empty() && i < SDL_GetNumVideoDisplays(); ++i) {
        SDL_Rect area{};
        SDL_GetDisplayBounds(i, &area);
        const char* name = SDL_GetDisplayName(i);
        found.push_back({name ? name : "", {area.x, area.y, area.w, area.h}});
    }
    if (found.empty()) found.push_back({"", {0, 0, 1024, 768}}); // all monitors are switched off

    const auto logical = [this](const Area& units) {
        const auto pixels = [this](int value) { return static_cast<int>(value / unitsPerPixel_); };
        return Area{pixels(units.x), pixels(units.y), pixels(units.width), pixels(units.height)};
    };
    std::vector<Monitor> monitors;
    for (const auto& [name, area] : found) {
        Monitor monitor{.name = name, .area = logical(area), .room = logical(area.Intersected(room))};
        // While all monitors are switched off, and shortly afterwards, some window managers report a tiny
        // area for windows. So ignore an area without the middle of the monitor.
        if (!monitor.room.Contains(
                {monitor.area.x + monitor.area.width / 2, monitor.area.y + monitor.area.height / 2}))
            monitor.room = monitor.area;
        // Besides the monitor's own size, offer all smaller standard sizes. Pictures of these sizes are
        // enlarged to fill the monitor.
        monitor.sizes = {{monitor.area.width, monitor.area.height}};
        for (const Size size :
             {Size{1920, 1080}, {1600, 1200}, {1280, 1024}, {1280, 720}, {1024, 768}, {800, 600}, {640, 480}})
            if (size != monitor.sizes.front() && size.width <= monitor.area.width &&
                size.height <= monitor.area.height)
                monitor.sizes.push_back(size);
        monitors.push_back(std::move(monitor));
    }
    return monitors;
}

std::unique_ptr<Window> SdlDesktop::OpenWindow(const WindowOptions& options) {
    return std::make_unique<SdlWindow>(*this, options);
}

std::vector<Point> SdlDesktop::AllWindowPositions() {
    std::vector<Point> corners = AllWindowPositionsOnX11();
    for (Point& corner : corners)
        corner = {static_cast<int>(corner.x / unitsPerPixel_), static_cast<int>(corner.y / unitsPerPixel_)};
    return corners;
}

bool SdlDesktop::IsFastRenderer(SDL_Renderer* renderer) {
    if (std::exchange(isCardKnown_, true)) return hasCard_;
    SDL_RendererInfo info{};
    SDL_GetRendererInfo(renderer, &info);
    if (!std::string_view(info.name ? info.name : "").starts_with("opengl")) return true;
    using GetString = const char*(unsigned);
    constexpr unsigned NameOfRenderer = 0x1F01;
    const auto getString = reinterpret_cast<GetString*>(SDL_GL_GetProcAddress("glGetString"));
    const char* name = getString ? getString(NameOfRenderer) : nullptr;
    for (const char* software : {"llvmpipe", "softpipe", "swrast", "Software Rasterizer"})
        if (name && std::strstr(name, software)) hasCard_ = false;
    return hasCard_;
}

void SdlDesktop::Remove(SdlWindow* window) {
    std::erase(windows_, window);
    std::erase_if(events_,
                  [id = window->Id()](const Waiting& waiting) { return waiting.event.window == id; });
}

SdlWindow* SdlDesktop::Find(uint32_t id) const {
    for (SdlWindow* window : windows_)
        if (window->Id() == id) return window;
    return nullptr;
}

void SdlDesktop::MarkProgramActive(SdlWindow* window) {
    if (active_) return;
    active_ = true;
    Event event;
    event.kind = EventKind::Activate;
    event.window = window->Id();
    event.active = true;
    QueueEvent(std::move(event));
}

void SdlDesktop::RedrawWindows() {
    bool focusMoved = false;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (event.type == SDL_WINDOWEVENT && (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED ||
                                              event.window.event == SDL_WINDOWEVENT_FOCUS_LOST))
            focusMoved = true;
        Translate(event);
    }
    // If the program was asked to end (SIGTERM or SIGINT), report this once, as soon as there is a window
    // that can receive the event.
    if (IsEndRequested() && !windows_.empty() && !std::exchange(toldOfEnd_, true)) {
        Event end;
        end.kind = EventKind::EndOfSession;
        end.window = windows_.front()->Id();
        QueueEvent(std::move(end));
    }
    // If the focus moves from one of our windows to another, the program stays active.
    const bool active = SDL_GetKeyboardFocus() != nullptr;
    if (focusMoved && active) {
        modifiers_ = SDL_GetModState();
        clipboard_->ProgramActivated();
    }
    if (focusMoved && active != active_ && !windows_.empty()) {
        active_ = active;
        if (!active) ReleaseAllButtons();
        Event change;
        change.kind = EventKind::Activate;
        change.window = windows_.front()->Id();
        change.active = active;
        QueueEvent(std::move(change));
    }
}

bool SdlDesktop::NextEvent(Event& event) {
    if (events_.empty()) RedrawWindows();
    if (!events_.empty()) {
        event = std::move(events_.front().event);
        heldModifiers_ = events_.front().modifiers;
        events_.pop_front();
        return true;
    }
    for (SdlWindow* window : windows_) {
        const Area damage = window->FetchInvalidArea();
        if (damage.IsEmpty()) continue;
        event = {};
        event.kind = EventKind::Paint;
        event.window = window->Id();
        event.area = damage;
        return true;
    }
    return false;
}

bool SdlDesktop::WaitForEvent(std::chrono::milliseconds atMost) {
    if (!events_.empty()) return true;
    return SDL_WaitEventTimeout(nullptr, static_cast<int>(std::clamp<int64_t>(atMost.count(), 0, 60000))) !=
           0;
}

void SdlDesktop::RedrawWhileWaiting() {
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        // While a message box is open, the windows behind it still process size, close and focus events.
        // Mouse and keyboard input belongs to the message box.
        if (event.type == SDL_WINDOWEVENT) {
            if (event.window.event == SDL_WINDOWEVENT_EXPOSED) {
                if (SdlWindow* window = Find(event.window.windowID)) window->ShowStoredPicture();
            } else {
                TranslateWindowEvent(event.window);
            }
        } else if (event.type == SDL_DISPLAYEVENT || event.type == StateChanged || event.type == SDL_QUIT) {
            Translate(event);
        } else if (event.type == SDL_KEYDOWN || event.type == SDL_KEYUP) {
            modifiers_ = static_cast<SDL_Keymod>(event.key.keysym.mod);
        } else if (event.type == SDL_MOUSEBUTTONUP) {
            // Report the release of mouse buttons, because a button may have been pressed before the message
            // box opened.
            TranslateButton(event.button);
        } else if (event.type == SDL_FINGERUP) {
            TranslateFinger(event.tfinger);
        }
    }
}

bool SdlDesktop::MustCloseMessageBox() {
    const auto is = [](EventKind kind) {
        return [kind](const Waiting& waiting) { return waiting.event.kind == kind; };
    };
    return std::erase_if(events_, is(EventKind::CloseRequest)) > 0 || IsEndRequested();
}

void SdlDesktop::QueueEvent(Event event) {
    event.time = time_;
    events_.push_back({std::move(event), modifiers_});
}

void SdlDesktop::QueueReplacingLast(Event event) {
    if (!events_.empty() && events_.back().event.kind == event.kind &&
        events_.back().event.window == event.window)
        events_.pop_back();
    QueueEvent(std::move(event));
}

void SdlDesktop::Translate(const SDL_Event& event) {
    time_ = Clock::Current().CurrentMilliseconds() -
            static_cast<int32_t>(SDL_GetTicks() - event.common.timestamp);
    switch (event.type) {
    case SDL_WINDOWEVENT: TranslateWindowEvent(event.window); break;
    case SDL_MOUSEMOTION: TranslateMove(event.motion.windowID, event.motion.x, event.motion.y); break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: TranslateButton(event.button); break;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: TranslateFinger(event.tfinger); break;
    case SDL_MOUSEWHEEL: TranslateWheel(event.wheel); break;
    case SDL_KEYDOWN:
    case SDL_KEYUP: TranslateKey(event.key); break;
    case SDL_TEXTINPUT: TranslateText(event.text); break;
    case SDL_TEXTEDITING: TypeUnfinishedText(ToUtf16(event.edit.text), event.edit.windowID); break;
    case SDL_TEXTEDITING_EXT:
        TypeUnfinishedText(ToUtf16(event.editExt.text), event.editExt.windowID);
        SDL_free(event.editExt.text);
        break;
    case SDL_DROPBEGIN:
    case SDL_DROPFILE:
    case SDL_DROPTEXT:
    case SDL_DROPCOMPLETE: TranslateDrop(event.drop); break;
    case SDL_DISPLAYEVENT:
        for (SdlWindow* window : windows_) window->AdaptFullScreenToMonitor();
        if (!windows_.empty()) {
            Event change;
            change.kind = EventKind::DisplayChanged;
            change.window = windows_.front()->Id();
            QueueReplacingLast(std::move(change));
        }
        break;
    case StateChanged:
        for (SdlWindow* window : windows_)
            if (window->UpdateFromDesktop()) PostResizeEvent(*window);
        break;
    case SDL_QUIT:
        // SDL reports this event if the display is lost, but also after a signal. Only a lost display ends
        // the program at once. After a signal, it ends normally.
        if (!IsEndRequested()) ExitImmediately(EXIT_FAILURE);
        break;
    case SDL_RENDER_TARGETS_RESET:
    case SDL_RENDER_DEVICE_RESET:
        for (SdlWindow* window : windows_) window->RedrawLostPicture();
        break;
    default: break;
    }
}

void SdlDesktop::TranslateWindowEvent(const SDL_WindowEvent& event) {
    SdlWindow* window = Find(event.windowID);
    if (!window) return;
    Event change;
    change.window = event.windowID;
    switch (event.event) {
    case SDL_WINDOWEVENT_EXPOSED: window->ShowStoredPicture(); return;
    case SDL_WINDOWEVENT_MOVED: window->UpdateFromDesktop(); return;
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        window->UpdateFromDesktop();
        PostResizeEvent(*window);
        return;
    case SDL_WINDOWEVENT_ENTER: change.kind = EventKind::PointerEnter; break;
    case SDL_WINDOWEVENT_LEAVE: change.kind = EventKind::PointerLeave; break;
    case SDL_WINDOWEVENT_FOCUS_LOST: FinishText(); return;
    case SDL_WINDOWEVENT_CLOSE: change.kind = EventKind::CloseRequest; break;
    default: return;
    }
    QueueReplacingLast(std::move(change));
}

void SdlDesktop::PostResizeEvent(SdlWindow& window) {
    const Area client = window.ClientArea();
    window.Invalidate({0, 0, client.width, client.height});
    Event change;
    change.window = window.Id();
    change.kind = EventKind::Resize;
    change.area = {0, 0, client.width, client.height};
    // Discard older size events of this window that are still in the queue. Only the last size matters.
    std::erase_if(events_, [&](const Waiting& waiting) {
        return waiting.event.kind == EventKind::Resize && waiting.event.window == change.window;
    });
    QueueEvent(std::move(change));
}

void SdlDesktop::TranslateDrop(const SDL_DropEvent& event) {
    if (event.type == SDL_DROPFILE && event.file) dropped_.push_back(event.file);
    SDL_free(event.file);
    if (event.type != SDL_DROPCOMPLETE || dropped_.empty()) return;
    const SdlWindow* window = event.windowID     ? Find(event.windowID)
                              : windows_.empty() ? nullptr
                                                 : windows_.front();
    if (window) {
        Event drop;
        drop.kind = EventKind::Drop;
        drop.window = window->Id();
        int x, y, left, top;
        SDL_GetGlobalMouseState(&x, &y);
        SDL_GetWindowPosition(SDL_GetWindowFromID(window->Id()), &left, &top);
        drop.position = window->ToLogical(x - left, y - top);
        drop.names = std::move(dropped_);
        QueueEvent(std::move(drop));
    }
    dropped_.clear();
}

Point SdlDesktop::PointerPosition() {
    int x, y;
    SDL_GetGlobalMouseState(&x, &y);
    return {static_cast<int>(x / unitsPerPixel_), static_cast<int>(y / unitsPerPixel_)};
}

bool SdlDesktop::IsKeyDown(int number) {
    switch (number) {
    // For modifier keys, return the state at the time of the event that is being processed. If the program is
    // slow, the user may have released the key already.
    case key::Shift: return heldModifiers_ & KMOD_SHIFT;
    case key::Control: return heldModifiers_ & KMOD_CTRL;
    case key::Alt: return heldModifiers_ & KMOD_ALT;
    default: break;
    }
    const SDL_Scancode place = ScancodeOf(number);
    return place != SDL_SCANCODE_UNKNOWN && SDL_GetKeyboardState(nullptr)[place];
}

void SdlDesktop::SetPointer(PointerShape shape) {
    SDL_ShowCursor(shape == PointerShape::None ? SDL_DISABLE : SDL_ENABLE);
    if (shape == PointerShape::None) return;
    constexpr SDL_SystemCursor Shapes[] = {
        SDL_SYSTEM_CURSOR_ARROW,    SDL_SYSTEM_CURSOR_ARROW,    SDL_SYSTEM_CURSOR_WAIT,
        SDL_SYSTEM_CURSOR_IBEAM,    SDL_SYSTEM_CURSOR_SIZENS,   SDL_SYSTEM_CURSOR_SIZEWE,
        SDL_SYSTEM_CURSOR_SIZENWSE, SDL_SYSTEM_CURSOR_SIZENESW, SDL_SYSTEM_CURSOR_SIZEALL,
    };
    SDL_Cursor*& cursor = shapes_[static_cast<int>(shape)];
    if (!cursor) cursor = SDL_CreateSystemCursor(Shapes[static_cast<int>(shape)]);
    SDL_SetCursor(cursor);
}

void SdlDesktop::SetPointer(int number, const Frame& picture, Point hotSpot, uint32_t transparent) {
    SDL_ShowCursor(SDL_ENABLE);
    SDL_Cursor*& cursor = pictures_[number];
    if (!cursor) {
        const int scale = static_cast<int>(unitsPerPixel_);
        const int width = picture.width * scale, height = picture.height * scale;
        std::vector<uint32_t> row(picture.width), pixels(static_cast<size_t>(width) * height);
        for (int y = 0; y < height; ++y) {
            if (y % scale == 0) ReadPixels(picture, 0, y / scale, picture.width, row.data());
            for (int x = 0; x < width; ++x) {
                const uint32_t pixel = row[x / scale];
                pixels[static_cast<size_t>(y) * width + x] = pixel == transparent ? 0 : pixel | 0xFF000000;
            }
        }
        SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, width * 4,
                                                                  SDL_PIXELFORMAT_ARGB8888);
        cursor = SDL_CreateColorCursor(surface, hotSpot.x * scale, hotSpot.y * scale);
        SDL_FreeSurface(surface);
    }
    SDL_SetCursor(cursor);
}

void SdlDesktop::KeepScreenOn(bool awake) {
    if (awake) return SDL_DisableScreenSaver();
    SDL_EnableScreenSaver();
    // On desktops without a D-Bus service for screen savers, SDL stops them, but does not allow them again.
    AllowScreenSaverOnX11();
}

std::unique_ptr<Desktop> MakeSdlDesktop() {
    return std::make_unique<SdlDesktop>();
}

} // namespace ambrel::platform
