#include "engine/hardware/MemoryTiming.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/DisplayDevices.h"
#include "engine/host/CycleStopwatch.h"
#include "engine/host/RunReport.h"

#include <algorithm>
#include <array>

namespace ambrel {

namespace {

constexpr int Side = 100;
constexpr const char* Names[] = {"Video", "AGP", "System"};

/// An interruption spoils single samples, not the middle one.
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

/// Two pictures in each kind of memory, so that a copy within one kind has somewhere to go.
class TestPictures {
public:
    TestPictures() {
        constexpr uint64_t Flags[] = {BITMAP_VIDEO, BITMAP_AGP, BITMAP_SYSTEM};
        for (const int kind : {VideoMemoryKind, SystemMemoryKind})
            for (Bitmap& picture : pictures_[kind])
                if (!picture.Create({.width = Side, .height = Side, .flags = Flags[kind]}))
                    HardwareLogPrintf("failed to create DD %hs surface", Names[kind]);
    }
    Bitmap* Source(int kind) { return Existing(pictures_[kind][0]); }
    Bitmap* Target(int from, int to) { return Existing(pictures_[to][from == to]); }

private:
    static Bitmap* Existing(Bitmap& picture) { return picture.HasSurface() ? &picture : nullptr; }
    Bitmap pictures_[PictureMemoryKinds][2];
};

double Report(const std::string& name, uint64_t cycles) {
    const double perPixel = static_cast<double>(cycles) / (Side * Side);
    HardwareLogPrintf("    %-20hs: %0.4f cycles (%0.2f nanoseconds) per pixel (%d total cycles)", name,
                      perPixel, perPixel * 1000 / MeasureCPUSpeed(), cycles);
    return perPixel;
}

/// `work` takes the source and the target.
template <typename Work>
void TimePairs(const char* heading, TestPictures& pictures, double (*times)[PictureMemoryKinds], Work work) {
    constexpr int V = VideoMemoryKind, A = AgpMemoryKind, S = SystemMemoryKind;
    constexpr int Order[][2] = {{V, V}, {V, A}, {V, S}, {A, A}, {A, V}, {A, S}, {S, S}, {S, A}, {S, V}};
    HardwareLogPrintf("%hs", heading);
    for (const auto& [from, to] : Order) {
        const std::string name = std::string(Names[from]) + " to " + Names[to];
        Bitmap* source = pictures.Source(from);
        Bitmap* target = pictures.Target(from, to);
        if (source && target)
            times[from][to] = Report(name, MedianCycles([&] { work(*source, *target); }));
        else
            HardwareLogPrintf("    %-20hs: N/A", name);
    }
}

template <typename Work>
void TimeEach(const char* heading, TestPictures& pictures, double* times, Work work) {
    HardwareLogPrintf("%hs", heading);
    for (int kind = 0; kind < PictureMemoryKinds; ++kind) {
        if (Bitmap* picture = pictures.Source(kind))
            times[kind] = Report(Names[kind], MedianCycles([&] { work(*picture); }));
        else
            HardwareLogPrintf("    %-20hs: N/A", Names[kind]);
    }
}

/// 32-bit words that the compiler may not skip.
using Word = volatile uint32_t;

Word* Row(Bitmap& picture, int y) {
    return reinterpret_cast<Word*>(picture.GetPixelAddress(0, y));
}
int WordsInRow(const Bitmap& picture) {
    return picture.GetBytesPerPixel() * Side / 4;
}

void ReadWords(Bitmap& picture) {
    const BitmapLock lock(picture, true);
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

void CopyWords(Bitmap& source, Bitmap& target) {
    const BitmapLock from(source, true), to(target);
    const int words = WordsInRow(target);
    for (int y = 0; from && to && y < Side; ++y) {
        const Word* row = Row(source, y);
        Word* out = Row(target, y);
        for (int i = 0; i < words; ++i) out[i] = row[i];
    }
}

} // namespace

MemoryTimes RunBlitTimingTests() {
    const Rect all(0, 0, Side, Side), corner(0, 0, Side / 2, Side / 2);
    const BlitParams blackIsClear;
    MemoryTimes times;
    double unrated[PictureMemoryKinds][PictureMemoryKinds];
    TestPictures pictures;
    HardwareLogPrintf("\nUnoptimised Blit Timing Tests\n");
    TimePairs("Solid Blits:", pictures, unrated, [&](Bitmap& from, Bitmap& to) { to.Blit(from, all, all); });
    TimePairs("Transparent Blits:", pictures, unrated,
              [&](Bitmap& from, Bitmap& to) { to.Blit(from, all, all, BLIT_SRCKEY, blackIsClear); });
    TimePairs("Solid Stretch Blits:", pictures, unrated,
              [&](Bitmap& from, Bitmap& to) { to.Blit(from, corner, all); });
    TimePairs("Transparent Stretch Blits:", pictures, times.blit,
              [&](Bitmap& from, Bitmap& to) { to.Blit(from, corner, all, BLIT_SRCKEY, blackIsClear); });
    TimeEach("Fill Blits:", pictures, unrated[0],
             [&](Bitmap& picture) { picture.FillRect(all, Colour(0, 255, 255)); });
    TimeEach("Software Reads (32bit):", pictures, times.read, ReadWords);
    TimeEach("Software Writes (32bit):", pictures, times.write, WriteWords);
    TimePairs("Software Copies (32bit):", pictures, unrated, CopyWords);
    HardwareLogPrintf("\ndone.\n");
    return times;
}

int SpeedRating(double cyclesPerPixel, double weight) {
    return static_cast<int>(std::clamp(100 - cyclesPerPixel * weight, 1.0, 100.0));
}

} // namespace ambrel
