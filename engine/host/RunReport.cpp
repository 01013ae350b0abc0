#include "engine/host/RunReport.h"

#include "engine/host/CycleStopwatch.h"
#include "engine/host/Files.h"
#include "engine/host/HostProfile.h"
#include "engine/host/Log.h"
#include "engine/host/Numbers.h"

#include "platform/Paths.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <ctime>
#include <fstream>
#include <sys/stat.h>
#include <unistd.h>

namespace ambrel {

namespace {

using Clock = std::chrono::steady_clock;

const std::string rule = "----------------------------------------------------------\n";

// The program's start, as near as it can be told.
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

int64_t MemoryValue(const std::string& name) {
    std::ifstream file("/proc/meminfo");
    std::string key;
    int64_t kilobytes = 0;
    while (file >> key >> kilobytes) {
        if (key == name + ':') return kilobytes * 1024;
        file.ignore(256, '\n');
    }
    return 0;
}

void LogMemory() {
    const struct {
        const char* label;
        const char* key;
    } rows[] = {
        {"Total Physical memory   ", "MemTotal"},
        {"Avail Physical memory   ", "MemAvailable"},
        {"Total Page File         ", "SwapTotal"},
        {"Avail Page File         ", "SwapFree"},
    };
    LogPrintf("\nMemory:\n");
    for (const auto& row : rows)
        LogPrintf("      %hs: %s\n", row.label, FormatQuantity(MemoryValue(row.key), Quantity::Bytes, 2));
    const double total = static_cast<double>(MemoryValue("MemTotal"));
    const double free = static_cast<double>(MemoryValue("MemAvailable"));
    LogPrintf("      Memory Load             : %d%%\n",
              total > 0 ? static_cast<int>(100 * (1 - free / total)) : 0);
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
        return samples[samples.size() / 2]; // an interruption spoils one, not the middle one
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
    std::array<char, 256> machine{};
    gethostname(machine.data(), machine.size() - 1);
    LogPrintf("#machine\n   Machine   : %hs\n", machine.data());
    LogDateAndTime();
    LogPrintf("   CPU speed : %d mhz\n", MeasureCPUSpeed());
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
