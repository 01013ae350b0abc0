#pragma once

namespace ambrel {

/// Measured times for copying pictures, reading and writing, in processor cycles per pixel. 0 if not
/// measured.
struct MemoryTimes {
    double blit = 0;
    double read = 0;
    double write = 0;
};

/// Measures how fast pictures are copied and filled, and writes the results to the hardware log.
MemoryTimes RunBlitTimingTests();

/// Converts processor cycles per pixel to a rating from 1 (slowest) to 100.
int SpeedRating(double cyclesPerPixel, double weight);

} // namespace ambrel
