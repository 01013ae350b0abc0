// Xlib's macros would break the names of our own headers, so this file sees next to none of them.
#include "platform/Processes.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <X11/Xatom.h>
#include <X11/Xlib.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <sstream>
#include <string>
#include <utility>

namespace ambrel::platform {

namespace {

/// SDL has loaded the library wherever there are windows of X11.
template <typename Function>
Function* Find(const char* name) {
    static void* const library = dlopen("libX11.so.6", RTLD_NOW);
    return library ? reinterpret_cast<Function*>(dlsym(library, name)) : nullptr;
}
#define X11(function) Find<decltype(function)>(#function)

/// False where it is no window of X11.
bool GetInfo(SDL_Window* window, SDL_SysWMinfo& info) {
    SDL_VERSION(&info.version);
    return window && SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11;
}

Display* DisplayOf(SDL_Window* window) {
    SDL_SysWMinfo info;
    return GetInfo(window, info) ? info.info.x11.display : nullptr;
}

} // namespace

std::string SharedNameOf(SDL_Window* window) {
    SDL_SysWMinfo info;
    if (!GetInfo(window, info)) return {};
    std::ostringstream name;
    name << "x11:" << std::hex << info.info.x11.window;
    return name.str();
}

namespace {

int HandleLostDisplay(Display*) {
    std::fputs("The display has gone.\n", stderr);
    EndSuddenly(EXIT_FAILURE);
}

} // namespace

void WatchX11() {
    X11(XSetIOErrorHandler)(HandleLostDisplay);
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

double ScaleOfX11(SDL_Window* window) {
    if (const char* scale = std::getenv("GDK_SCALE")) return std::clamp(std::atoi(scale), 1, 4);
    Display* display = DisplayOf(window);
    const char* resources = display ? X11(XResourceManagerString)(display) : nullptr;
    const char* dpi = resources ? std::strstr(resources, "Xft.dpi:") : nullptr;
    // Only whole multiples: pixels that are one and a half wide look worse than small ones.
    return dpi ? std::clamp(std::floor(std::atof(dpi + 8) / 96 + 0.25), 1.0, 4.0) : 1;
}

bool IsWithoutWindowManager(SDL_Window* window) {
    Display* display = DisplayOf(window);
    if (!display) return false;
    Atom type;
    int format;
    unsigned long count = 0, rest;
    unsigned char* manager = nullptr;
    X11(XGetWindowProperty)
    (display, DefaultRootWindow(display), X11(XInternAtom)(display, "_NET_SUPPORTING_WM_CHECK", False), 0, 1,
     False, XA_WINDOW, &type, &format, &count, &rest, &manager);
    if (manager) X11(XFree)(manager);
    return count == 0;
}

} // namespace ambrel::platform
