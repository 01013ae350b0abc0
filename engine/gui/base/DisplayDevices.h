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
/// "1024x768x16"
WString DisplayModeText(const DisplayMode& mode);
/// What every new settings file says. Nobody has chosen it, so a full screen has the monitor's own size.
constexpr char UnchosenResolution[] = "800x600x16";

struct DisplayDeviceInfo {
    WString description;
    int monitor = 0;
    /// The sizes that a full screen may have on it, each in 16, 24 and 32 bits.
    std::vector<DisplayMode> modes;
};

/// Entry 0 is the main monitor; the entries that a user can choose begin at 1. A single monitor stands in
/// both, and counts once.
extern std::vector<DisplayDeviceInfo>& DisplayDevices;
extern int& DisplayDeviceCount;

/// Finds the monitors; false when there is none.
bool detectscreens();
/// The monitor behind an entry number from the settings; the main one for a number without an entry.
int MonitorOfDevice(int device);

/// -1 when the list does not hold it. A request that no list could hold counts as present.
int FindDisplayMode(const std::vector<DisplayMode>& modes, int width, int height, int bitsPerPixel);
/// What the monitor of the main screen shows now.
std::optional<DisplayMode> QueryDisplayMode();

/// The report on the machine. Its first line in a run replaces the file; without a name it goes nowhere.
void SetHardwareLogFile(const WString& path);
void WriteHardwareLog(const WString& line);
template <typename... Values>
void HardwareLogPrintf(std::string_view format, const Values&... values) {
    WriteHardwareLog(Format(format, values...));
}

} // namespace ambrel
