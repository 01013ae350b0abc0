#pragma once

#include "engine/host/Format.h"

#include <optional>
#include <vector>

namespace ambrel {

struct DisplayMode {
    int width = 0;
    int height = 0;
    int bitsPerPixel = 0;
    int64_t Bytes() const { return int64_t{width} * height * bitsPerPixel / 8; }
    friend bool operator==(const DisplayMode&, const DisplayMode&) = default;
};
/// Returns a display mode as text, e.g. "1024x768x16" for width, height and bits per pixel.
WString DisplayModeText(const DisplayMode& mode);
/// Resolution in a new settings file. It means that the user has not chosen a resolution yet, so the editor's
/// full screen uses the monitor's current resolution.
constexpr char UnchosenResolution[] = "800x600x16";

struct DisplayDeviceInfo {
    WString description;
    int monitor = 0;
    /// Resolutions available for the full screen, each with 16, 24 and 32 bits per pixel.
    std::vector<DisplayMode> modes;
};

/// List of monitors. Entry 0 stands for the main monitor. The entries from 1 are all monitors, so the main
/// monitor is in the list twice. DisplayDeviceCount is the number of entries, or 1 if there is only one
/// monitor.
extern std::vector<DisplayDeviceInfo>& DisplayDevices;
extern int& DisplayDeviceCount;

/// Updates the list of monitors. Returns false if there is no monitor.
bool detectscreens();
/// Returns the number of the monitor in an entry of DisplayDevices. Returns 0, the main monitor, if there is
/// no such entry.
int MonitorForSettingsEntry(int device);

/// Returns the index of a display mode in `modes`, or -1 if it is not there. Returns 0 if the size is below
/// 640 x 480, or if `bitsPerPixel` is not from 16 to 32.
int FindDisplayMode(const std::vector<DisplayMode>& modes, int width, int height, int bitsPerPixel);
/// Returns the current display mode of the monitor that shows the main screen.
std::optional<DisplayMode> QueryDisplayMode();

/// Sets the file into which the report about the hardware is written. An existing file is replaced. An empty
/// file path disables the report.
void SetHardwareLogFile(const WString& path);
void WriteHardwareLog(const WString& line);
template <typename... Values>
void HardwareLogPrintf(std::string_view format, const Values&... values) {
    WriteHardwareLog(Format(format, values...));
}

} // namespace ambrel
