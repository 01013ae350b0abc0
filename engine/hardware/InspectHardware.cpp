#include "engine/hardware/InspectHardware.h"

#include "engine/display/PixelFormat.h"
#include "engine/gui/base/DisplayDevices.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/gui/graphic/ThreeDeeObject.h"
#include "engine/hardware/DisplayAbilities.h"
#include "engine/hardware/MemoryTiming.h"
#include "engine/host/CallTrace.h"
#include "engine/host/RunReport.h"
#include "engine/host/Veltro3D.h"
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
    HardwareLogPrintf("DirectX version : %hs", GetDirectXVersion());
    HardwareLogPrintf("DirectMedia version : %hs", GetDirectMediaVersion());
    HardwareLogPrintf("\nNumber of Processors : %u", std::thread::hardware_concurrency());
    HardwareLogPrintf("Processor Type : %hs", platform::ProcessorName());
    progress(0, 20);
    HardwareLogPrintf("CPU Speed : %d mhz", MeasureCPUSpeed());
    progress(0, 50);
    HardwareLogPrintf("Total Physical Memory : %d Megabytes\n", MemoryInMegabytes());
}

void ReportVideoMemory() {
    const uint32_t total = vscreen.GetTotalVidMem(), free = vscreen.GetFreeVidMem();
    if (total > 0)
        HardwareLogPrintf("     Local Video Mem : Total - %d bytes , Free - %d bytes ", total, free);
    else
        HardwareLogPrintf("     Local Video Mem : Total - N/A , Free - N/A");
    HardwareLogPrintf("     NonLocal Video Mem : Total - N/A , Free - N/A");
}

/// Models are drawn with a depth for each pixel, by the processor as well.
void ReportDepthBuffer() {
    if (!veltro3D) {
        HardwareLogPrintf("failed to obtain a D3D7 interface");
        return;
    }
    HardwareLogPrintf("  surface type is a ZBuffer");
    HardwareLogPrintf("   ZBUFFER Bit Count:   %d", 32);
}

void ReportModes(const DisplayDeviceInfo& device) {
    if (const std::optional<DisplayMode> mode = QueryDisplayMode()) {
        const PixelFormat& format = PixelFormat::OfDepth(mode->bitsPerPixel);
        HardwareLogPrintf("\n     Monitors Current DeskTop mode: %dx%d, %d bit (%d:%d:%d:%d)", mode->width,
                          mode->height, mode->bitsPerPixel, format.redBits, format.greenBits, format.blueBits,
                          format.alphaBits);
        HardwareLogPrintf("       Pixel Shifts: %d:%d:%d:%d", format.redShift, format.greenShift,
                          format.blueShift, format.alphaShift);
        HardwareLogPrintf("       BitMasks: %08X:%08X:%08X:%08X", format.redMask, format.greenMask,
                          format.blueMask, format.alphaMask);
    }
    ReportDisplayAbilities();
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

/// What was not measured has no rating.
void Conclude(const MemoryTimes& times) {
    const struct {
        const char* heading;
        int kind;
        double weight;
    } memories[] = {
        {"System", SystemMemoryKind, 1.0}, {"Video ", VideoMemoryKind, 0.2}, {"AGP   ", AgpMemoryKind, 0}};
    HardwareLogPrintf("\nMemory Speed Ratings:");
    for (const auto& [heading, kind, weight] : memories) {
        if (times.read[kind] == 0 || times.write[kind] == 0) {
            HardwareLogPrintf("    %hs Memory : N/A", heading);
            continue;
        }
        const int read = SpeedRating(times.read[kind], weight),
                  write = SpeedRating(times.write[kind], weight);
        HardwareLogPrintf("    %hs Memory : %d%%, (%d read, %d write)", heading, (read + write) / 2, read,
                          write);
    }
    HardwareLogPrintf("\nBlit Speed Ratings:");
    constexpr const char* Names[] = {"Video", "AGP", "System"};
    for (int from = 0; from < PictureMemoryKinds; ++from)
        for (int to = 0; to < PictureMemoryKinds; ++to) {
            const std::string name = std::string(Names[from]) + " To " + Names[to];
            const double cycles = times.blit[from][to];
            const WString rating = cycles > 0 ? Format("%d%%", SpeedRating(cycles, 0.5)) : WString("N/A");
            HardwareLogPrintf("    %-16hs : %s", name, rating);
        }
}

void ReportConclusion(const MemoryTimes& times) {
    HardwareLogPrintf("#Conclusion");
    HardwareLogPrintf("Ambrel Media Hardware Evaluation.\n");
    HardwareLogPrintf("OS        : %hs", platform::SystemName());
    HardwareLogPrintf("Processor : %hs, %d mhz", platform::ProcessorName(), MeasureCPUSpeed());
    HardwareLogPrintf("Memory    : %d megabytes\n", MemoryInMegabytes());
    HardwareLogPrintf("DirectX        : %hs", GetDirectXVersion());
    HardwareLogPrintf("DirectMedia : %hs", GetDirectMediaVersion());
    HardwareLogPrintf("%hs", MemoryVerdict(MemoryInMegabytes()));
    const std::string card = platform::GraphicsCardName();
    HardwareLogPrintf("\nThe preferred graphics device for this machine is the \"%s\"",
                      card.empty() ? DisplayDevices[1].description : WString::FromUtf8(card));
    Conclude(times);
    HardwareLogPrintf(" ");
    HardwareLogPrintf(
        "Your Graphics card and/or OS doesn't support Hardware acceleration, using Software Mode");
    HardwareLogPrintf(
        "Your Graphics card and/or OS doesn't support 3D Hardware acceleration, using 3D Software Mode");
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
    MemoryTimes times;
    for (int i = 1; i <= count; ++i) {
        const int overall = i * 100 / count;
        tell(overall, 0);
        HardwareLogPrintf("Monitor %d : GUID %x - %s", i, 0, DisplayDevices[i].description);
        ReportVideoMemory();
        ReportDepthBuffer();
        tell(overall, 50);
        ReportModes(DisplayDevices[i]);
        ReportBlitAbilities();
        tell(overall, 80);
        // All displays show pictures from the same memory.
        if (measureMemory && i == 1) times = RunBlitTimingTests();
        tell(overall, 100);
        HardwareLogPrintf(" ");
    }
    ReportConclusion(times);
    return true;
}

} // namespace ambrel
