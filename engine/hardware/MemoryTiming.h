#pragma once

namespace ambrel {

/// Kinds of memory that pictures can lie in. No picture of this system lies in AGP memory; the report says so
/// where it names it.
enum PictureMemory { VideoMemoryKind, AgpMemoryKind, SystemMemoryKind, PictureMemoryKinds };

/// Processor cycles for each pixel; 0 where nothing was measured.
struct MemoryTimes {
    double blit[PictureMemoryKinds][PictureMemoryKinds]{}; ///< from, to
    double read[PictureMemoryKinds]{};
    double write[PictureMemoryKinds]{};
};

/// Measures how fast pictures are copied and filled, and writes each figure to the hardware log.
MemoryTimes RunBlitTimingTests();

/// 100 is as good as it gets, 1 the slowest.
int SpeedRating(double cyclesPerPixel, double weight);

} // namespace ambrel
