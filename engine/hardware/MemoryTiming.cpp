#include "engine/hardware/MemoryTiming.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/screen/DisplayDevices.h"
#include "engine/host/CycleStopwatch.h"
#include "engine/host/log/RunReport.h"

#include <algorithm>
#include <array>

namespace ambrel {

namespace {

constexpr int Side = 100;

/// Returns how many processor cycles `work` takes. This is the median of several measurements, because other
/// programs may interrupt a single one.
template <typename Work>
uint64_t MedianCycles(Work work) {
    std::array<uint64_t, 10> samples;
    for (uint64_t& sample : samples) {
        CycleStopwatch watch;
        watch.Start();
        work();
        sample = watch.Elapsed();
    }
    std::ranges::sort(samples);
    return samples[samples.size() / 2];
}

template <typename Work>
double Time(const char* name, Work work) {
    const uint64_t cycles = MedianCycles(work);
    const double perPixel = static_cast<double>(cycles) / (Side * Side);
    HardwareLogPrintf("    %-26hs: %0.4f cycles (%0.2f nanoseconds) per pixel", name, perPixel,
                      perPixel * 1000 / MeasureCPUSpeed());
    return perPixel;
}

/// `volatile` prevents the compiler from removing these memory accesses.
using Word = volatile uint32_t;

Word* Row(Bitmap& picture, int y) {
    return reinterpret_cast<Word*>(picture.GetPixelAddress(0, y));
}
int WordsInRow(const Bitmap& picture) {
    return picture.GetBytesPerPixel() * Side / 4;
}

void ReadWords(Bitmap& picture) {
    const BitmapLock lock(picture);
    const int words = WordsInRow(picture);
    for (int y = 0; lock && y < Side; ++y) {
        const Word* row = Row(picture, y);
        for (int i = 0; i < words; ++i) static_cast<void>(uint32_t{row[i]});
    }
}

void WriteWords(Bitmap& picture) {
    const BitmapLock lock(picture);
    const int words = WordsInRow(picture);
    for (int y = 0; lock && y < Side; ++y) {
        Word* row = Row(picture, y);
        for (int i = 0; i < words; ++i) row[i] = 42;
    }
}

} // namespace

MemoryTimes RunBlitTimingTests() {
    const Rect all(0, 0, Side, Side), corner(0, 0, Side / 2, Side / 2);
    const BlitParams blackIsClear;
    Bitmap from, to;
    if (!from.Create({.width = Side, .height = Side}) || !to.Create({.width = Side, .height = Side}))
        return {};
    HardwareLogPrintf("\nBlit Timing Tests\n");
    Time("Solid Blits", [&] { to.Blit(from, all, all); });
    Time("Transparent Blits", [&] { to.Blit(from, all, all, BLIT_SRCKEY, blackIsClear); });
    Time("Solid Stretch Blits", [&] { to.Blit(from, corner, all); });
    Time("Fill Blits", [&] { to.FillRect(all, Colour(0, 255, 255)); });
    // The rating uses the time for scaled, transparent copies, because they are the slowest.
    return {.blit = Time("Transparent Stretch Blits",
                         [&] { to.Blit(from, corner, all, BLIT_SRCKEY, blackIsClear); }),
            .read = Time("Software Reads (32bit)", [&] { ReadWords(from); }),
            .write = Time("Software Writes (32bit)", [&] { WriteWords(to); })};
}

int SpeedRating(double cyclesPerPixel, double weight) {
    return static_cast<int>(std::clamp(100 - cyclesPerPixel * weight, 1.0, 100.0));
}

} // namespace ambrel
