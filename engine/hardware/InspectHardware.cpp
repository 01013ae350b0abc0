#include "engine/hardware/InspectHardware.h"

#include "engine/display/PixelFormat.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/hardware/MemoryTiming.h"
#include "engine/host/log/CallTrace.h"
#include "engine/host/log/RunReport.h"
#include "platform/Machine.h"

#include <thread>

namespace ambrel {

namespace {

int MemoryInMegabytes() {
    constexpr int64_t Megabyte = 1 << 20;
    return static_cast<int>((platform::PhysicalMemory().total + Megabyte - 1) / Megabyte);
}

void ReportMachine(const HardwareProgress& progress) {
    HardwareLogPrintf("Inspecting Hardware...\n");
    HardwareLogPrintf("Computer Name : %hs", platform::ComputerName());
    HardwareLogPrintf("OS : %hs", platform::SystemName());
    HardwareLogPrintf("\nNumber of Processors : %u", std::thread::hardware_concurrency());
    HardwareLogPrintf("Processor Type : %hs", platform::ProcessorName());
    progress(0, 20);
    HardwareLogPrintf("CPU Speed : %d MHz", MeasureCPUSpeed());
    progress(0, 50);
    HardwareLogPrintf("Total Physical Memory : %d Megabytes\n", MemoryInMegabytes());
}

void ReportModes(const DisplayDeviceInfo& device) {
    if (const std::optional<DisplayMode> mode = QueryDisplayMode()) {
        const PixelFormat& format = PixelFormat::StandardFormatForBits(mode->bitsPerPixel);
        HardwareLogPrintf("\n     Monitors Current DeskTop mode: %dx%d, %d bit (%d:%d:%d:%d)", mode->width,
                          mode->height, mode->bitsPerPixel, format.redBits, format.greenBits, format.blueBits,
                          format.alphaBits);
    }
    HardwareLogPrintf("\n     Supported Resolutions:\n     ----------------------\n\n");
    for (const DisplayMode& mode : device.modes)
        HardwareLogPrintf("           width:%d, height:%d, bpp:%d", mode.width, mode.height,
                          mode.bitsPerPixel);
}

const char* MemoryVerdict(int megabytes) {
    if (megabytes < 63)
        return "The amount of memory on this machine may severely impair the performance of Ambrel Media.\n"
               "Adding more memory should help";
    if (megabytes < 96)
        return "The amount of memory on this machine is the minimum Ambrel Media needs to run sufficiently.\n"
               "Adding more memory would help";
    if (megabytes <= 128) return "The amount of memory on this machine should be fine to run Ambrel Media";
    return "The amount of memory on this machine is more than enough to run Ambrel Media";
}

void ReportConclusion(const MemoryTimes& times) {
    HardwareLogPrintf("#Conclusion");
    HardwareLogPrintf("Ambrel Media Hardware Evaluation.\n");
    HardwareLogPrintf("OS: %hs", platform::SystemName());
    HardwareLogPrintf("Processor: %hs, %d MHz", platform::ProcessorName(), MeasureCPUSpeed());
    HardwareLogPrintf("Memory: %d megabytes\n", MemoryInMegabytes());
    HardwareLogPrintf("%hs", MemoryVerdict(MemoryInMegabytes()));
    const std::string card = platform::GraphicsCardName();
    HardwareLogPrintf("\nThe preferred graphics device for this machine is the \"%s\"",
                      card.empty() ? DisplayDevices[1].description : WString::FromUtf8(card));
    if (times.read == 0 || times.write == 0 || times.blit == 0) return; // the memory was not measured
    const int read = SpeedRating(times.read, 1), write = SpeedRating(times.write, 1);
    HardwareLogPrintf("\nMemory Speed Ratings:\n    System Memory : %d%%, (%d read, %d write)",
                      (read + write) / 2, read, write);
    HardwareLogPrintf("\nBlit Speed Ratings:\n    System To System : %d%%", SpeedRating(times.blit, 0.5));
}

} // namespace

bool InspectHardware(bool measureMemory, const HardwareProgress& progress) {
    const CallTrace trace("InspectHardware()");
    const HardwareProgress tell = progress ? progress : [](int, int) {};
    tell(0, 0);
    ReportMachine(tell);
    if (!detectscreens()) return false;
    tell(0, 100);

    const int count = static_cast<int>(DisplayDevices.size()) - 1;
    HardwareLogPrintf("Number of Graphics Devices :%d\n", count);
    for (int i = 1; i <= count; ++i) {
        HardwareLogPrintf("Monitor %d : %s", i, DisplayDevices[i].description);
        ReportModes(DisplayDevices[i]);
        HardwareLogPrintf(" ");
        tell(i * 100 / count, 50);
    }
    const MemoryTimes times = measureMemory ? RunBlitTimingTests() : MemoryTimes{};
    tell(100, 100);
    ReportConclusion(times);
    return true;
}

} // namespace ambrel
