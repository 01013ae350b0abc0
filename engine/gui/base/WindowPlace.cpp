#include "engine/gui/base/WindowPlace.h"

#include "engine/gui/base/screen/Screen.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <cstdlib>

namespace ambrel {

namespace {

// Size in pixels of the part of a title bar that must be visible, so that the user can move the window.
constexpr int Grip = 40;

/// True if the user can see and move a window at this position. After a change of monitors, a saved position
/// may be outside of the screen.
bool IsInReach(const platform::Area& client) {
    const platform::Area title{client.x, client.y, client.width, Grip};
    return std::ranges::any_of(
        platform::Desktop::Current().Monitors(), [&](const platform::Monitor& monitor) {
            const platform::Area& whole = monitor.area;
            const platform::Area grip = title.Intersected(whole), seen = client.Intersected(whole);
            return grip.width >= Grip && grip.height >= Grip / 2 &&
                   seen.width >= std::min(client.width, whole.width) / 2 &&
                   seen.height >= std::min(client.height, whole.height) / 2;
        });
}

} // namespace

WindowPlace WindowPlace::LoadSavedPlace() {
    WindowPlace place;
    const char* prefix = Host().windowSettings;
    if (!prefix || !OpenRegistryRoot(0, MakerKey)) return place;
    const struct {
        const char* name;
        std::optional<int>& value;
    } values[] = {{"X", place.x}, {"Y", place.y}, {"Width", place.width}, {"Height", place.height}};
    WString text;
    for (const auto& [name, value] : values)
        if (GetRegistryValue(WString(prefix) + name, text)) value = text.ToInt();
    place.maximised = GetRegistryValue(WString(prefix) + "Maximised", text) && text.ToBool();
    if (GetRegistryValue(WString(prefix) + "FullScreen", text)) place.fullScreen = text.ToBool();

    if (place.width.value_or(0) <= 0 || place.height.value_or(0) <= 0)
        place.width = place.height = std::nullopt;
    platform::Area area{place.x.value_or(0), place.y.value_or(0), place.width.value_or(Screen::LeastWidth),
                        place.height.value_or(Screen::LeastHeight)};
    if (!place.x || !place.y || !IsInReach(area)) {
        place.x = place.y = std::nullopt;
        area.x = area.y = 0;
    }
    // `room` is the available area of the monitor. The window must be slightly smaller, because some desktops
    // treat a window of the same size as a full screen.
    const platform::Area room = platform::Desktop::Current().MonitorOf(area).room;
    if (place.width) {
        place.width = std::min(*place.width, room.width - 1);
        place.height = std::min(*place.height, room.height - 1 - roomBelow);
    }
    return place;
}

void WindowPlace::SaveFullScreenMode(bool fullScreen) {
    if (const char* prefix = Host().windowSettings)
        SetRegistryValue(WString(prefix) + "FullScreen", fullScreen ? "true" : "false");
}

platform::Size WindowPlace::SavedWindowSizeOr(platform::Size unset) const {
    return {width ? *width : unset.width, height ? *height + roomBelow : unset.height};
}

void WindowPlace::Remember(const Screen& screen) {
    const char* prefix = Host().windowSettings;
    if (!prefix || !screen.Window() || screen.Mode() != ScreenMode::Windowed) return;
    const platform::Window& window = *screen.Window();
    SetRegistryValue(WString(prefix) + "Maximised", window.IsMaximised() ? "true" : "false");
    if (window.IsMaximised()) return;
    const platform::Area client = window.Framed();
    const bool isItsPlace = window.IsWindowPositionKnown() && !screen.IsWindowPositionUnsaved();
    const struct {
        const char* name;
        int value;
        int above;
    } values[] = {
        {"X", client.x, isItsPlace ? Grip - client.width : client.x},
        {"Y", client.y, isItsPlace ? Grip - client.height : client.y},
        {"Width", client.width, 100},
        {"Height", client.height - roomBelow, 50},
    };
    for (const auto& [name, value, above] : values)
        if (value > above) SetRegistryValue(WString(prefix) + name, WString(value));
}

namespace {

/// Width of the window's frame, which the desktop draws.
struct Frame {
    int left, top, right, bottom;
};

Frame FrameOf(const platform::Window& window) {
    if (window.IsFullScreen()) return {};
    const platform::Area outer = window.OuterArea(), client = window.ClientArea();
    return {client.x - outer.x, client.y - outer.y, outer.Right() - client.Right(),
            outer.Bottom() - client.Bottom()};
}

} // namespace

platform::Point FindFreeWindowPosition(const platform::Area& wanted) {
    platform::Desktop& desktop = platform::Desktop::Current();
    const platform::Area room = desktop.MonitorOf(wanted).room;
    // Distance between the corners of two windows, so that the title bar of the window behind stays visible.
    constexpr int Step = 32;
    const std::vector<platform::Point> others = desktop.AllWindowPositions();
    const auto isHidden = [](const platform::Area& place) {
        return [&place](platform::Point other) {
            return std::abs(other.x - place.x) < Step && std::abs(other.y - place.y) < Step;
        };
    };
    for (platform::Area place = wanted; place.Right() <= room.Right() && place.Bottom() <= room.Bottom();
         place.x += Step, place.y += Step)
        if (std::ranges::none_of(others, isHidden(place))) return {place.x, place.y};
    return {wanted.x, wanted.y};
}

platform::Size LargestWindowSize(const platform::Window& window) {
    const platform::Area room = platform::Desktop::Current().MonitorOf(window.OuterArea()).room;
    const Frame frame = FrameOf(window);
    return {room.width - frame.left - frame.right, room.height - frame.top - frame.bottom};
}

void ResizeWindowWithinMonitor(platform::Window& window, platform::Size size, bool centred) {
    if (window.IsMaximised() || window.IsFullScreen()) return;
    const platform::Size most = LargestWindowSize(window);
    size = {std::min(size.width, most.width), std::min(size.height, most.height)};
    // Use the size that the window should have. The present size may be wrong: after leaving the full screen,
    // the desktop needs some time to restore the window.
    const platform::Area client = window.Framed();
    const bool isSized = size != platform::Size{client.width, client.height};
    if (isSized) window.SetSize(size);
    if (!centred && !isSized && IsInReach(client)) return;

    platform::Desktop& desktop = platform::Desktop::Current();
    const platform::Monitor monitor =
        centred ? desktop.Monitors().front() : desktop.MonitorOf(window.OuterArea());
    const platform::Area &area = monitor.area, &room = monitor.room;
    const Frame frame = FrameOf(window);
    const int x = centred ? area.x + (area.width - size.width) / 2 : client.x;
    const int y = centred ? area.y + (area.height - size.height) / 2 : client.y;
    // Limits a position, so that the window stays on the monitor. If the window is too large, its upper left
    // corner is visible, because it contains the title bar.
    const auto kept = [](int place, int least, int most) { return std::max(std::min(place, most), least); };
    window.MoveTo({kept(x, room.x + frame.left, room.Right() - size.width - frame.right),
                   kept(y, room.y + frame.top, room.Bottom() - size.height - frame.bottom)});
}

} // namespace ambrel
