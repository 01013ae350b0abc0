// Keep this file separate, because Xlib's macros would break names in our own headers.
#include "platform/desktop/SdlX11.h"
#include "platform/Processes.h"
#include "platform/Unicode.h"

#include <SDL_syswm.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/Xrandr.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <optional>
#include <sstream>
#include <string_view>
#include <sys/wait.h>

namespace ambrel::platform {

namespace {

/// Returns the handle of the X11 library. SDL has already loaded it if there are X11 windows.
void* Xlib() {
    static void* const library = dlopen("libX11.so.6", RTLD_NOW);
    return library;
}
/// Returns the handle of the library that lists the monitors, or null if it is not installed.
void* Xrandr() {
    static void* const library = dlopen("libXrandr.so.2", RTLD_NOW);
    return library;
}
/// Returns the handle of the library that controls screen savers, or null if it is not installed.
void* Xss() {
    static void* const library = dlopen("libXss.so.1", RTLD_NOW);
    return library;
}

template <typename Function>
Function* Find(void* library, const char* name) {
    return library ? reinterpret_cast<Function*>(dlsym(library, name)) : nullptr;
}
#define X11(function) Find<decltype(function)>(Xlib(), #function)
#define XRANDR(function) Find<decltype(function)>(Xrandr(), #function)

/// Returns false if this is not an X11 window.
bool GetInfo(SDL_Window* window, SDL_SysWMinfo& info) {
    SDL_VERSION(&info.version);
    return window && SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11;
}

Display* DisplayOf(SDL_Window* window) {
    SDL_SysWMinfo info;
    return GetInfo(window, info) ? info.info.x11.display : nullptr;
}

} // namespace

std::string GlobalWindowName(SDL_Window* window) {
    SDL_SysWMinfo info;
    if (!GetInfo(window, info)) return {};
    std::ostringstream name;
    name << "x11:" << std::hex << info.info.x11.window;
    return name.str();
}

namespace {

int HandleLostDisplay(Display*) {
    std::fputs("The connection to the display was lost.\n", stderr);
    ExitImmediately(EXIT_FAILURE);
}

/// Logs errors of the X server. By default, Xlib would end the program, even if the cause is only a window
/// that another program has closed.
int HandleDisplayError(Display*, XErrorEvent* error) {
    std::ostringstream text;
    text << "X11 refuses request " << int{error->request_code} << '.' << int{error->minor_code} << " for 0x"
         << std::hex << error->resourceid << std::dec << " with error " << int{error->error_code};
    ReportProblem(text.str());
    return 0;
}

Atom AtomOf(Display* display, const char* name) {
    return X11(XInternAtom)(display, name, False);
}

/// Reads a window property of any length, and deletes it if `deletes` is true.
std::string ReadProperty(Display* display, ::Window window, Atom property, Atom& type, Bool deletes = False) {
    constexpr long All = 0x1FFFFFFF;
    int format = 0;
    unsigned long count = 0, rest;
    unsigned char* data = nullptr;
    X11(XGetWindowProperty)
    (display, window, property, 0, All, deletes, AnyPropertyType, &type, &format, &count, &rest, &data);
    const size_t size = format == 32 ? sizeof(long) : static_cast<size_t>(format / 8);
    std::string bytes(reinterpret_cast<char*>(data), data ? count * size : 0);
    if (data) X11(XFree)(data);
    return bytes;
}

/// True if a local file was dropped.
bool HoldsFile(const XSelectionEvent& drop) {
    if (drop.target != AtomOf(drop.display, "text/uri-list") || drop.property == None) return false;
    Atom type;
    const std::string addresses = ReadProperty(drop.display, drop.requestor, drop.property, type);
    return addresses.starts_with("file:") || addresses.find("\nfile:") != addresses.npos;
}

/// Rejects drag and drop unless a file is dragged. SDL would accept everything. This function must run before
/// SDL handles the event, because the other program only uses the first answer.
void RefuseOtherThanFiles(const XEvent& raw) {
    static Window source = None;
    Display* display = raw.xany.display;
    if (raw.type == ClientMessage && raw.xclient.message_type == AtomOf(display, "XdndEnter"))
        source = static_cast<Window>(raw.xclient.data.l[0]);
    if (raw.type != SelectionNotify || raw.xselection.selection != AtomOf(display, "XdndSelection") ||
        HoldsFile(raw.xselection))
        return;
    XEvent answer{};
    answer.xclient.type = ClientMessage;
    answer.xclient.window = source;
    answer.xclient.message_type = AtomOf(display, "XdndFinished");
    answer.xclient.format = 32;
    answer.xclient.data.l[0] = static_cast<long>(raw.xselection.requestor);
    X11(XSendEvent)(display, source, False, NoEventMask, &answer);
}

/// Character typed by the key press that SDL reports next. 0 for a non-Latin character, which is then taken
/// from SDL's key code.
std::optional<char16_t> typed;
/// True if AltGr is held, and not Alt, during the key press that SDL reports next. SDL reports both as the
/// right Alt key.
bool isAltGrHeld = false;

void NoteTyped(XEvent& raw) {
    typed.reset();
    isAltGrHeld = raw.type == KeyPress && (raw.xkey.state & (Mod1Mask | Mod5Mask)) == Mod5Mask;
    if (raw.type != KeyPress || SDL_IsTextInputActive()) return;
    char text[8]{};
    KeySym symbol = NoSymbol;
    X11(XLookupString)(&raw.xkey, text, sizeof(text), &symbol, nullptr);
    const bool isAscii = !(*text & 0x80);
    typed = static_cast<char16_t>(symbol >= 0xA0 && symbol <= 0xFF ? symbol : isAscii ? *text : 0);
}

/// Adds a text event after a key event. SDL itself reports typed text only while an input method is active.
bool PostWithText(SDL_Event& press) {
    char16_t character = *std::exchange(typed, std::nullopt);
    // The key code of a non-Latin letter is the lower-case letter itself.
    const SDL_Keycode key = press.key.keysym.sym;
    if (character == 0 && key > 0xFF && key < 0xFFFF) character = static_cast<char16_t>(key);
    if (character < ' ' || character == 0x7F) return false;
    SDL_Event text{};
    text.type = SDL_TEXTINPUT;
    text.text.windowID = press.key.windowID;
    ToUtf8({&character, 1}).copy(text.text.text, sizeof(text.text.text) - 1);
    text.common.timestamp = press.common.timestamp;
    SDL_PeepEvents(&press, 1, SDL_ADDEVENT, 0, 0);
    SDL_PeepEvents(&text, 1, SDL_ADDEVENT, 0, 0);
    return true;
}

/// Milliseconds for which the last X11 event waited until the program read it. Needed to calculate when the
/// user acted, because SDL only stores the time of reading.
Uint32 delay = 0;

void NoteDelay(const XEvent& raw) {
    const Time time = raw.type == KeyPress ? raw.xkey.time : raw.type == ButtonPress ? raw.xbutton.time : 0;
    // X11 events contain the time on the clock of the X server. This is the clock of this machine if the name
    // of the display contains no host, e.g. ":0".
    const bool isClockShared = *DisplayString(raw.xany.display) == ':';
    const auto now = std::chrono::duration_cast<std::chrono::milliseconds>(
        std::chrono::steady_clock::now().time_since_epoch());
    const Uint32 passed = static_cast<Uint32>(now.count()) - static_cast<Uint32>(time);
    constexpr Uint32 longest = 60'000;
    delay = isClockShared && time != 0 && passed < longest ? passed : 0;
}

Display* connection = nullptr; ///< SDL's connection to the X server, null if there is none
int firstMonitorEvent = 0;

/// Sends events for changes that SDL does not report: another monitor size, and full screen by the window
/// manager.
void TellOfDesktop(const XEvent& raw) {
    const bool isMonitor = firstMonitorEvent > 0 && (raw.type == firstMonitorEvent + RRScreenChangeNotify ||
                                                     raw.type == firstMonitorEvent + RRNotify);
    const bool isState =
        raw.type == PropertyNotify && raw.xproperty.atom == AtomOf(connection, "_NET_WM_STATE");
    SDL_Event told{};
    told.type = isMonitor ? Uint32{SDL_DISPLAYEVENT} : StateChanged;
    if (isMonitor || isState) SDL_PushEvent(&told);
}

/// SDL calls this function for each event before it enters the queue, and for each event of the X server.
/// Adds typed text and exact times to SDL's events. Returns false to discard the event.
int HearEvent(void*, SDL_Event* event) {
    if (event->type == SDL_SYSWMEVENT) {
        XEvent& raw = event->syswm.msg->msg.x11.event;
        NoteTyped(raw);
        NoteDelay(raw);
        RefuseOtherThanFiles(raw);
        TellOfDesktop(raw);
        return false;
    }
    event->common.timestamp -= delay;
    if (event->type == SDL_KEYDOWN && std::exchange(isAltGrHeld, false)) event->key.keysym.mod |= KMOD_MODE;
    return !(event->type == SDL_KEYDOWN && typed && PostWithText(*event));
}

} // namespace

void InstallX11Handlers(SDL_Window* window) {
    X11(XSetIOErrorHandler)(HandleLostDisplay);
    X11(XSetErrorHandler)(HandleDisplayError);
    connection = DisplayOf(window);
    if (!connection) return;
    int firstError;
    if (const auto find = XRANDR(XRRQueryExtension);
        find && find(connection, &firstMonitorEvent, &firstError)) {
        const auto select = XRANDR(XRRSelectInput);
        const ::Window root = DefaultRootWindow(connection);
        // SDL has already selected some events of the monitors. The server ignores a second selection on the
        // same connection, so clear the first one. Then select all wanted events at once.
        select(connection, root, 0);
        select(connection, root,
               RRScreenChangeNotifyMask | RRCrtcChangeNotifyMask | RROutputChangeNotifyMask);
    }
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    SDL_SetEventFilter(HearEvent, nullptr);
}

int HeldModifiersOfX11(SDL_Window* window) {
    Display* display = DisplayOf(window);
    if (!display) return KMOD_NONE;
    Window root, child;
    int rootX, rootY, x, y;
    unsigned held = 0;
    X11(XQueryPointer)(display, DefaultRootWindow(display), &root, &child, &rootX, &rootY, &x, &y, &held);
    return (held & ShiftMask ? KMOD_LSHIFT : 0) | (held & ControlMask ? KMOD_LCTRL : 0) |
           (held & Mod1Mask ? KMOD_LALT : 0);
}

double UnitsPerPixelOnX11(SDL_Window* window) {
    if (const char* scale = std::getenv("GDK_SCALE")) return std::clamp(std::atoi(scale), 1, 4);
    Display* display = DisplayOf(window);
    if (!display) return 1;
    // Desktops such as XFCE publish their settings for GTK programs in a property of this window.
    const ::Window settings = X11(XGetSelectionOwner)(display, AtomOf(display, "_XSETTINGS_S0"));
    if (settings != None) {
        Atom type;
        const int scaling =
            ScalingInSettings(ReadProperty(display, settings, AtomOf(display, "_XSETTINGS_SETTINGS"), type));
        if (scaling > 1) return std::min(scaling, 4);
    }
    const char* resources = X11(XResourceManagerString)(display);
    const char* dpi = resources ? std::strstr(resources, "Xft.dpi:") : nullptr;
    if (!dpi) return 1;
    Area room;
    std::vector<Size> monitors;
    for (const auto& [name, area] : MonitorsOfX11(room)) monitors.push_back({area.width, area.height});
    return WholeScaling(std::atof(dpi + 8) / 96, monitors);
}

int ScalingInSettings(std::string_view settings) {
    // Each setting contains the length of its name, the name, a byte of padding, a serial number and the
    // value. Search for the length, too. Otherwise, the end of a longer name would also be found.
    using namespace std::string_view_literals;
    constexpr std::string_view Name = "\x17\0Gdk/WindowScalingFactor"sv;
    const size_t name = settings.find(Name), value = name + Name.size() + 1 + 4;
    int32_t scaling = 0;
    if (name != settings.npos && value + sizeof(scaling) <= settings.size())
        std::memcpy(&scaling, &settings[value], sizeof(scaling));
    return scaling;
}

int WholeScaling(double scaling, const std::vector<Size>& monitors) {
    // Smallest monitor, in logical pixels, on which the editor has enough room
    constexpr Size Least{1366, 768};
    const int up = static_cast<int>(scaling + 0.5);
    const bool isRoomy = !monitors.empty() && std::ranges::all_of(monitors, [&](Size monitor) {
        return monitor.width >= Least.width * up && monitor.height >= Least.height * up;
    });
    // Use a whole number of screen pixels for each logical pixel. Otherwise, some pixels would be larger than
    // others.
    return std::clamp(isRoomy ? up : static_cast<int>(scaling + 0.25), 1, 4);
}

namespace {

/// Returns all values of a window property, or none if it does not exist.
std::vector<unsigned long> Property(Display* display, Window window, const char* name, Atom type) {
    constexpr long MostValues = 1024;
    Atom realType;
    int format = 0;
    unsigned long count = 0, rest;
    unsigned char* data = nullptr;
    X11(XGetWindowProperty)
    (display, window, AtomOf(display, name), 0, MostValues, False, type, &realType, &format, &count, &rest,
     &data);
    std::vector<unsigned long> values;
    if (data && format == 32) {
        const auto* first = reinterpret_cast<unsigned long*>(data); // Xlib stores 32-bit values as long
        values.assign(first, first + count);
    }
    if (data) X11(XFree)(data);
    return values;
}

bool Await(::Window window, int type, XEvent& event) {
    constexpr int Patience = 1000; // milliseconds to wait for the event
    for (int waited = 0; waited < Patience; ++waited) {
        if (X11(XCheckTypedWindowEvent)(connection, window, type, &event)) return true;
        SDL_Delay(1);
    }
    return false;
}

/// Returns the clipboard contents in the format `target`. Empty if the owning program does not answer
/// completely.
std::string AskForClipboard(const char* target) {
    static const ::Window receiver =
        X11(XCreateSimpleWindow)(connection, DefaultRootWindow(connection), -1, -1, 1, 1, 0, 0, 0);
    X11(XSelectInput)(connection, receiver, PropertyChangeMask);
    const Atom property = AtomOf(connection, "CLIPBOARD_TEXT");
    X11(XConvertSelection)
    (connection, AtomOf(connection, "CLIPBOARD"), AtomOf(connection, target), property, receiver,
     CurrentTime);
    XEvent event;
    if (!Await(receiver, SelectionNotify, event) || event.xselection.property == None) return {};
    while (X11(XCheckTypedWindowEvent)(connection, receiver, PropertyNotify, &event)) {
    }
    Atom type;
    std::string all = ReadProperty(connection, receiver, property, type, True);
    if (type != AtomOf(connection, "INCR")) return all;
    // A long text arrives in pieces. The next piece is sent when the current piece has been deleted. An empty
    // piece marks the end.
    for (all.clear(); Await(receiver, PropertyNotify, event);) {
        if (event.xproperty.state != PropertyNewValue) continue;
        const std::string piece = ReadProperty(connection, receiver, property, type, True);
        if (piece.empty()) return all;
        all += piece;
    }
    return {};
}

void SendToWindowManager(Display* display, ::Window window, const char* message, std::array<long, 5> values) {
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = window;
    event.xclient.message_type = AtomOf(display, message);
    event.xclient.format = 32;
    std::ranges::copy(values, event.xclient.data.l);
    X11(XSendEvent)
    (display, DefaultRootWindow(display), False, SubstructureNotifyMask | SubstructureRedirectMask, &event);
    X11(XFlush)(display);
}

/// Moves and resizes a window. `gravity` says to which point of the window or its frame the position refers.
void MoveAndResize(Display* display, ::Window window, long gravity, const Area& place) {
    constexpr long WithAllFour = 0xF << 8, ByProgram = 1 << 12;
    SendToWindowManager(display, window, "_NET_MOVERESIZE_WINDOW",
                        {gravity | WithAllFour | ByProgram, place.x, place.y, place.width, place.height});
}

constexpr char WindowState[] = "_NET_WM_STATE";
constexpr char FullScreenState[] = "_NET_WM_STATE_FULLSCREEN";

} // namespace

unsigned long ClipboardOwnerOnX11() {
    return connection ? X11(XGetSelectionOwner)(connection, AtomOf(connection, "CLIPBOARD")) : None;
}

std::string ClipboardTextOnX11() {
    return AskForClipboard("UTF8_STRING");
}

bool HasClipboardTextOnX11() {
    const std::string bytes = AskForClipboard("TARGETS");
    std::vector<Atom> targets(bytes.size() / sizeof(Atom));
    std::memcpy(targets.data(), bytes.data(), targets.size() * sizeof(Atom));
    return std::ranges::find(targets, AtomOf(connection, "UTF8_STRING")) != targets.end();
}

bool IsWithoutWindowManager(SDL_Window* window) {
    Display* display = DisplayOf(window);
    if (!display) return false;
    ::Window root = DefaultRootWindow(display), parent, *windows = nullptr;
    unsigned count = 0;
    const std::vector<unsigned long> owner = Property(display, root, "_NET_SUPPORTING_WM_CHECK", XA_WINDOW);
    // This property contains the number of a window that belongs to the window manager. The property remains
    // after the window manager has ended, so check whether that window still exists.
    X11(XQueryTree)(display, root, &root, &parent, &windows, &count);
    const bool isRunning =
        !owner.empty() && std::find(windows, windows + count, owner.front()) != windows + count;
    if (windows) X11(XFree)(windows);
    return !isRunning;
}

std::optional<StateOnDesktop> StateOnX11(SDL_Window* window) {
    SDL_SysWMinfo info;
    if (!GetInfo(window, info)) return std::nullopt;
    Display* display = info.info.x11.display;
    const std::vector<unsigned long> states = Property(display, info.info.x11.window, WindowState, XA_ATOM);
    const auto has = [&](const char* state) {
        return std::ranges::find(states, AtomOf(display, state)) != states.end();
    };
    return StateOnDesktop{.fullScreen = has(FullScreenState),
                          .maximised =
                              has("_NET_WM_STATE_MAXIMIZED_VERT") && has("_NET_WM_STATE_MAXIMIZED_HORZ")};
}

bool SetFullScreenOnX11(SDL_Window* window, bool fullScreen) {
    SDL_SysWMinfo info;
    if (!GetInfo(window, info)) return false;
    Display* display = info.info.x11.display;
    Atom state = AtomOf(display, FullScreenState);
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_HIDDEN) {
        // The window is not visible yet. Store the state in this property, which the window manager reads
        // when the window appears.
        const Atom states = AtomOf(display, WindowState);
        X11(XChangeProperty)
        (display, info.info.x11.window, states, XA_ATOM, 32, fullScreen ? PropModeAppend : PropModeReplace,
         reinterpret_cast<unsigned char*>(&state), fullScreen ? 1 : 0);
        return true;
    }
    constexpr long ByProgram = 1;
    SendToWindowManager(display, info.info.x11.window, WindowState,
                        {fullScreen, static_cast<long>(state), 0, ByProgram});
    return true;
}

void UseClientPositionsOnX11(SDL_Window* window) {
    SDL_SysWMinfo info;
    if (!GetInfo(window, info)) return;
    XSizeHints hints{};
    long given;
    X11(XGetWMNormalHints)(info.info.x11.display, info.info.x11.window, &hints, &given);
    hints.flags |= PWinGravity;
    hints.win_gravity = StaticGravity;
    X11(XSetWMNormalHints)(info.info.x11.display, info.info.x11.window, &hints);
}

bool MoveWindowOnX11(SDL_Window* window, const Area& place) {
    SDL_SysWMinfo info;
    if (!GetInfo(window, info) || IsWithoutWindowManager(window)) return false;
    MoveAndResize(info.info.x11.display, info.info.x11.window, StaticGravity, place);
    return true;
}

void ShowWindowOnX11(SDL_Window* window) {
    SDL_SysWMinfo info;
    if (!GetInfo(window, info)) return;
    Display* display = info.info.x11.display;
    constexpr int Patience = 1000; // milliseconds until the request is repeated
    for (int waited = 0;; ++waited) {
        XWindowAttributes now{};
        X11(XGetWindowAttributes)(display, info.info.x11.window, &now);
        if (now.map_state != IsUnmapped) return;
        if (waited % Patience == 0) X11(XMapRaised)(display, info.info.x11.window);
        SDL_Delay(1);
    }
}

void AllowScreenSaverOnX11() {
    auto* const suspend = Find<void(Display*, Bool)>(Xss(), "XScreenSaverSuspend");
    int opcode, event, error;
    // If the server does not know this request, Xlib would print an error.
    if (connection && suspend &&
        X11(XQueryExtension)(connection, "MIT-SCREEN-SAVER", &opcode, &event, &error))
        suspend(connection, False);
}

std::vector<Point> AllWindowPositionsOnX11() {
    std::vector<Point> corners;
    if (!connection) return corners;
    const ::Window root = DefaultRootWindow(connection);
    for (const ::Window window : Property(connection, root, "_NET_CLIENT_LIST", XA_WINDOW)) {
        ::Window child;
        Point corner;
        if (X11(XTranslateCoordinates)(connection, window, root, 0, 0, &corner.x, &corner.y, &child))
            corners.push_back(corner);
    }
    return corners;
}

std::vector<std::pair<std::string, Area>> MonitorsOfX11(Area& room) {
    std::vector<std::pair<std::string, Area>> monitors;
    const auto getMonitors = XRANDR(XRRGetMonitors);
    if (!connection || firstMonitorEvent == 0 || !getMonitors) return monitors;
    const ::Window root = DefaultRootWindow(connection);
    int count = 0;
    XRRMonitorInfo* all = getMonitors(connection, root, True, &count);
    for (int i = 0; i < count; ++i) {
        char* name = X11(XGetAtomName)(connection, all[i].name);
        monitors.insert(all[i].primary ? monitors.begin() : monitors.end(),
                        {name ? name : "", {all[i].x, all[i].y, all[i].width, all[i].height}});
        if (name) X11(XFree)(name);
    }
    if (all) XRANDR(XRRFreeMonitors)(all);
    // Get the area that the panels of the desktop leave free. There is one for each virtual desktop. They
    // hardly ever differ, so use the first.
    const std::vector<unsigned long> free = Property(connection, root, "_NET_WORKAREA", XA_CARDINAL);
    if (free.size() >= 4)
        room = {static_cast<int>(free[0]), static_cast<int>(free[1]), static_cast<int>(free[2]),
                static_cast<int>(free[3])};
    return monitors;
}

namespace {

/// Returns the area that windows can use on the monitor that contains the point.
Area RoomAt(Point point) {
    Area room{0, 0, 65535, 65535};
    for (const auto& [name, area] : MonitorsOfX11(room))
        if (area.Contains(point)) return area.Intersected(room);
    return room;
}

/// Reduces a window that is larger than its screen, including its frame.
void FitOnScreen(::Window window) {
    XWindowAttributes now{};
    ::Window child;
    Point corner;
    if (!X11(XGetWindowAttributes)(connection, window, &now) ||
        !X11(XTranslateCoordinates)(connection, window, now.root, 0, 0, &corner.x, &corner.y, &child))
        return;
    std::vector<unsigned long> frame = Property(connection, window, "_NET_FRAME_EXTENTS", XA_CARDINAL);
    frame.resize(4); // widths of the frame: left, right, top, bottom
    const auto edges = [&frame](int first) { return static_cast<int>(frame[first] + frame[first + 1]); };
    const Area room = RoomAt({corner.x + now.width / 2, corner.y + now.height / 2});
    const int width = std::min(now.width, room.width - edges(0));
    const int height = std::min(now.height, room.height - edges(2));
    if (width == now.width && height == now.height) return;
    const int x = std::clamp(corner.x - static_cast<int>(frame[0]), room.x, room.Right() - width - edges(0));
    const int y =
        std::clamp(corner.y - static_cast<int>(frame[2]), room.y, room.Bottom() - height - edges(2));
    MoveAndResize(connection, window, NorthWestGravity, {x, y, width, height});
}

} // namespace

bool AttachToOwnerOnX11(const std::string& owner) {
    constexpr std::string_view OnX11 = "x11:";
    if (!connection || !owner.starts_with(OnX11)) return false;
    const ::Window root = DefaultRootWindow(connection);
    for (const ::Window window : Property(connection, root, "_NET_CLIENT_LIST", XA_WINDOW)) {
        const auto program = Property(connection, window, "_NET_WM_PID", XA_CARDINAL);
        siginfo_t state{};
        // Skip windows of programs that were not started by this program. For them, waitid fails.
        if (program.empty() ||
            waitid(P_PID, static_cast<id_t>(program.front()), &state, WEXITED | WNOHANG | WNOWAIT) != 0)
            continue;
        X11(XSetTransientForHint)(connection, window, std::stoul(owner.substr(OnX11.size()), nullptr, 16));
        FitOnScreen(window);
        X11(XFlush)(connection);
        return true;
    }
    return false;
}

} // namespace ambrel::platform
