#pragma once

#include "platform/Geometry.h"

#include <SDL.h>

#include <optional>
#include <string>
#include <utility>
#include <vector>

// What SDL does not tell of an X11 desktop. Xlib's macros would break the names of our other headers.

namespace ambrel::platform {

/// How many window units an X11 desktop wants for each logical pixel.
double ScaleOfX11(SDL_Window* window);
/// Ends the program in order when the X server goes away, goes on when it refuses something, and has SDL tell
/// of what it would keep to itself.
void WatchX11(SDL_Window* window);
/// The modifiers that are held now, whoever has the keyboard.
int HeldModifiersOfX11(SDL_Window* window);
/// A bare X server, as in a kiosk: windows must place themselves.
bool IsWithoutWindowManager(SDL_Window* window);
/// The window whose program offers what was copied last; 0 where there is none, and on other desktops.
unsigned long ClipboardOwnerOnX11();
/// Asks that program. A long text comes in pieces, of which SDL would take none.
std::string ClipboardTextOnX11();
bool HasClipboardTextOnX11();
/// What other programs know the window by; empty where that is not so simple.
std::string SharedNameOf(SDL_Window* window);

/// Name and place of each monitor, the main one first; none where there is no X11. `room` is what the
/// desktop's bars leave to windows.
std::vector<std::pair<std::string, Area>> MonitorsOfX11(Area& room);

struct StateOnDesktop {
    bool fullScreen = false;
    bool maximised = false;
    friend bool operator==(const StateOnDesktop&, const StateOnDesktop&) = default;
};
/// The event that comes when the state of some window has changed.
constexpr Uint32 StateChanged = SDL_USEREVENT;
/// Nothing for a window of another kind of desktop.
std::optional<StateOnDesktop> StateOnX11(SDL_Window* window);
/// Asks the window manager, which answers in its own time. False for a window of another kind of desktop.
bool SetFullScreenOnX11(SDL_Window* window, bool fullScreen);
/// Where the client areas of all windows begin; none on other desktops.
std::vector<Point> WindowCornersOnX11();
/// Before the window is first shown: its places are those of its picture, and whoever draws a frame draws it
/// around that.
void StandByPictureOnX11(SDL_Window* window);
/// Asks the window manager to put the picture of a window that is shown there. False where nobody can be
/// asked.
bool PlaceOnX11(SDL_Window* window, const Area& place);
/// Keeps the window of a program that this one is waiting for above `owner`, a window by its shared name, and
/// makes it fit on the screen. Returns false while there is no such window.
bool AttachToOwnerOnX11(const std::string& owner);
/// Shows the window. SDL asks for it once and waits for ever where a window manager that is just starting has
/// missed that.
void MapOnX11(SDL_Window* window);

} // namespace ambrel::platform
