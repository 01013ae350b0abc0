#pragma once

#include "platform/Geometry.h"

#include <SDL.h>

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// X11 functions that SDL lacks. They are separate from the other files, because the macros of X11 would
// change names in our headers.

namespace ambrel::platform {

/// Returns how many window units an X11 desktop uses for each logical pixel. InstallX11Handlers() must be
/// called first.
double UnitsPerPixelOnX11(SDL_Window* window);
/// Returns the scaling of windows in the settings that a desktop publishes for GTK programs. 0 if it is
/// missing.
int ScalingInSettings(std::string_view settings);
/// Rounds the scaling that the user has chosen for the desktop, e.g. 1.5 for 150 %, to a whole number. Half a
/// step is only rounded up if all monitors are large enough for it. `monitors` are their sizes in real
/// pixels.
int WholeScaling(double scaling, const std::vector<Size>& monitors);
/// Installs handlers: if the connection to the X server is lost, the program ends safely; errors of single
/// requests are logged. Also adds events that SDL does not report.
void InstallX11Handlers(SDL_Window* window);
/// Returns the modifier keys pressed now, also if another program has the focus.
int HeldModifiersOfX11(SDL_Window* window);
/// True if no window manager is running, as in some kiosks. Windows must then position themselves.
bool IsWithoutWindowManager(SDL_Window* window);
/// Returns the window that owns the clipboard. 0 if there is none, or without X11.
unsigned long ClipboardOwnerOnX11();
/// Requests the text from the program that owns the clipboard. Unlike SDL, also supports long texts, which
/// are sent in pieces.
std::string ClipboardTextOnX11();
bool HasClipboardTextOnX11();
/// Allows the screen saver again after SDL has stopped it.
void AllowScreenSaverOnX11();
/// Returns the name by which other programs can refer to the window, e.g. "x11:2a00007". Empty without X11.
std::string GlobalWindowName(SDL_Window* window);

/// Returns name and area of each monitor, the main one first. Empty without X11. Sets `room` to the area that
/// the panels of the desktop leave free.
std::vector<std::pair<std::string, Area>> MonitorsOfX11(Area& room);

struct StateOnDesktop {
    bool fullScreen = false;
    bool maximised = false;
    friend bool operator==(const StateOnDesktop&, const StateOnDesktop&) = default;
};
/// SDL event sent when the window manager has changed the state of a window.
constexpr Uint32 StateChanged = SDL_USEREVENT;
/// Returns the state of the window on the desktop, e.g. maximised. Returns nothing without X11.
std::optional<StateOnDesktop> StateOnX11(SDL_Window* window);
/// Asks the window manager to enter or leave full screen, which happens later. Returns false without X11.
bool SetFullScreenOnX11(SDL_Window* window, bool fullScreen);
/// Returns the upper left corners of all windows on the desktop, without their frames. Empty without X11.
std::vector<Point> AllWindowPositionsOnX11();
/// Makes positions refer to the client area instead of the frame that the window manager draws around it.
/// Call this before the window is first shown.
void UseClientPositionsOnX11(SDL_Window* window);
/// Asks the window manager to move and resize the client area of a visible window. Returns false without a
/// window manager.
bool MoveWindowOnX11(SDL_Window* window, const Area& place);
/// Puts the window of another program, for which this program is waiting, above the window `owner`, and makes
/// it fit on the screen. `owner` is a name from GlobalWindowName. Returns false while the other program has
/// no window.
bool AttachToOwnerOnX11(const std::string& owner);
/// Shows the window. Repeats the request until the window is visible, because a window manager that is just
/// starting may miss it. SDL sends the request only once and would wait forever.
void ShowWindowOnX11(SDL_Window* window);

} // namespace ambrel::platform
