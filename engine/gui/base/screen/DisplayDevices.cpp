#include "engine/gui/base/screen/DisplayDevices.h"

#include "engine/gui/base/screen/Screen.h"
#include "engine/gui/base/screen/VirtualScreen.h"
#include "engine/host/log/Log.h"
#include "platform/desktop/Desktop.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <cstdio>
#include <memory>

namespace ambrel {

namespace {

constexpr size_t MostDevices = 16;
constexpr int LeastWidth = 640, LeastHeight = 480;

WString hardwareLog;
bool hardwareLogWritten = false;

DisplayDeviceInfo Describe(const platform::Monitor& monitor, int number) {
    DisplayDeviceInfo device;
    device.description = WString::FromUtf8(monitor.name);
    device.monitor = number;
    for (const platform::Size size : monitor.sizes)
        if (size.width >= LeastWidth && size.height >= LeastHeight)
            for (const int depth : {16, 24, 32}) device.modes.push_back({size.width, size.height, depth});
    return device;
}

} // namespace

WString DisplayModeText(const DisplayMode& mode) {
    return Format("%dx%dx%d", mode.width, mode.height, mode.bitsPerPixel);
}

bool detectscreens() {
    CallTrace trace("detectscreens()");
    std::vector<platform::Monitor> monitors = platform::Desktop::Current().Monitors();
    monitors.resize(std::min(monitors.size(), MostDevices - 1));
    DisplayDevices.clear();
    DisplayDeviceCount = 0;
    if (monitors.empty()) {
        LogPrintfLn("\n!!! failed to enumerate the Hardware Devices on this computer ");
        return false;
    }
    DisplayDevices.push_back(Describe(monitors.front(), 0));
    for (size_t i = 0; i < monitors.size(); ++i)
        DisplayDevices.push_back(Describe(monitors[i], static_cast<int>(i)));
    DisplayDeviceCount = monitors.size() == 1 ? 1 : static_cast<int>(DisplayDevices.size());
    return true;
}

int MonitorForSettingsEntry(int device) {
    if (DisplayDevices.empty()) detectscreens();
    return device >= 0 && device < static_cast<int>(DisplayDevices.size()) ? DisplayDevices[device].monitor
                                                                           : 0;
}

int FindDisplayMode(const std::vector<DisplayMode>& modes, int width, int height, int bitsPerPixel) {
    if (width < LeastWidth || height < LeastHeight || bitsPerPixel < 16 || bitsPerPixel > 32) return 0;
    const auto found = std::ranges::find(modes, DisplayMode{width, height, bitsPerPixel});
    return found == modes.end() ? -1 : static_cast<int>(found - modes.begin());
}

std::optional<DisplayMode> QueryDisplayMode() {
    const Screen* screen = vscreen.GetScreen();
    if (!screen) return std::nullopt;
    const platform::Area area = platform::Desktop::Current().MonitorOf(screen->Window()->OuterArea()).area;
    return DisplayMode{area.width, area.height, 32};
}

void SetHardwareLogFile(const WString& path) {
    hardwareLog = path;
}

void WriteHardwareLog(const WString& line) {
    if (hardwareLog.IsEmpty()) return;
    const std::string path = platform::NativePath(hardwareLog.View());
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(
        std::fopen(path.c_str(), hardwareLogWritten ? "a" : "w"), std::fclose);
    if (!file) return;
    hardwareLogWritten = true;
    std::fputs((line.ToUtf8() + "\n").c_str(), file.get());
}

} // namespace ambrel
