#include "engine/host/log/RunReport.h"

#include "engine/host/CycleStopwatch.h"
#include "engine/host/Numbers.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/HostProfile.h"

#include "platform/Machine.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <ctime>
#include <sys/stat.h>
#include <utility>

namespace ambrel {

namespace {

using Clock = std::chrono::steady_clock;

const std::string rule = "----------------------------------------------------------\n";

// Value of the cycle counter when the program started.
const uint64_t startCycles = CycleCounter();
const Clock::time_point startTime = Clock::now();

std::string TimeText(const char* format, std::time_t time = std::time(nullptr)) {
    std::array<char, 64> text;
    std::tm local;
    localtime_r(&time, &local);
    return std::string(text.data(), std::strftime(text.data(), text.size(), format, &local));
}

void LogDateAndTime() {
    LogPrintf("   Date      : %hs\n", TimeText("%m/%d/%y"));
    LogPrintf("   Time      : %hs %hs %hs\n", TimeText("%I:%M:%S"), TimeText("%H") < "12" ? "am" : "pm",
              TimeText("%Z"));
}

void LogMemory() {
    const platform::Memory memory = platform::PhysicalMemory(), swap = platform::SwapMemory();
    const std::pair<const char*, int64_t> rows[] = {
        {"Total Physical memory   ", memory.total},
        {"Avail Physical memory   ", memory.available},
        {"Total Page File         ", swap.total},
        {"Avail Page File         ", swap.available},
        {"Total Virtual memory    ", memory.total + swap.total},
        {"Avail Virtual memory    ", memory.available + swap.available},
    };
    LogPrintf("\nMemory:\n");
    for (const auto& [label, bytes] : rows)
        LogPrintf("      %hs: %s\n", label, FormatQuantity(bytes, Quantity::Bytes, 2));
    LogPrintf("      Memory Load             : %d%%\n",
              memory.total > 0 ? static_cast<int>(100 - 100 * memory.available / memory.total) : 0);
}

int MeasureOnce() {
    const Clock::time_point start = Clock::now();
    CycleStopwatch watch;
    watch.Start();
    while (Clock::now() - start < std::chrono::milliseconds(1)) {
    }
    const uint64_t cycles = watch.Elapsed();
    const std::chrono::duration<double, std::micro> time = Clock::now() - start;
    return static_cast<int>(std::lround(static_cast<double>(cycles) / time.count()));
}

} // namespace

int MeasureCPUSpeed() {
    static const int speed = [] {
        std::array<int, 5> samples;
        std::ranges::generate(samples, MeasureOnce);
        std::ranges::sort(samples);
        // Return the middle one of the sorted values. If the program was interrupted during a measurement,
        // that value is wrong, but the others are not affected.
        return samples[samples.size() / 2];
    }();
    return speed;
}

void LogSystemHeaders() {
    struct stat program {};
    stat("/proc/self/exe", &program);
    const std::time_t built = program.st_mtime;
    LogPrintf("#version\n%hs (build %hs - %hs)\n#endversion\n", Host().versionText,
              TimeText("%b %e %Y", built), TimeText("%H:%M:%S", built));
    LogPrintf("\n%hs\n", rule);
    LogPrintf("#machine\n   Machine   : %hs\n", platform::ComputerName());
    LogDateAndTime();
    LogPrintf("   CPU speed : %d MHz\n", MeasureCPUSpeed());
    LogMemory();
    LogPrintf("#endmachine\n\n%hs\n", rule);
}

void WriteConclusionBlock() {
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(Clock::now() - startTime).count();
    const uint64_t cycles = CycleCounter();
    LogPrintf("\n Ambrel Media Conclusion\n%hs\n#conclusion\n", rule);
    LogDateAndTime();
    LogPrintf("   Elapsed   : %ld seconds (%d:%d:%d)\n", seconds, seconds / 3600, seconds / 60 % 60,
              seconds % 60);
    LogPrintf("   Cycles    : %s since powerup\n", FormatQuantity(cycles, Quantity::Cycles, 2));
    LogPrintf("             : %s since execution\n\n",
              FormatQuantity(cycles - startCycles, Quantity::Cycles, 2));
    LogMemory();
}

void KeepPreviousLog(const WString& path) {
    if (!FileExists(path)) return;
    WString copy = path + "0";
    for (int digit = 0; digit < 10; ++digit)
        if (!FileExists(path + WString(digit))) {
            copy = path + WString(digit);
            break;
        }
    CopyFileOverwrite(path, copy);
}

} // namespace ambrel
