#pragma once

namespace ambrel {

/// Processor cycles for each pixel; 0 where nothing was measured.
struct MemoryTimes {
    double blit = 0;
    double read = 0;
    double write = 0;
};

/// Measures how fast pictures are copied and filled, and writes each figure to the hardware log.
MemoryTimes RunBlitTimingTests();

/// 100 is as good as it gets, 1 the slowest.
int SpeedRating(double cyclesPerPixel, double weight);

} // namespace ambrel
