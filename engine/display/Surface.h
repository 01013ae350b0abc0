#pragma once

#include "engine/display/PixelFormat.h"

#include <cstddef>
#include <cstdint>
#include <memory>

namespace ambrel {

/// Which budget a surface is counted against. All of them are ordinary memory.
enum class SurfacePool { System, Video, Agp };

/// The pixels of a bitmap: plain zeroed memory that owns its format.
class Surface {
public:
    static constexpr int MaxSize = 32767;

    enum class Failure { None, OutOfVideoMemory, OutOfMemory, BadSize };

    /// A surface that follows the display is lost when the display's format changes.
    static std::unique_ptr<Surface> Create(int width, int height, const PixelFormat& format, SurfacePool pool,
                                           bool followsDisplay, Failure& failure);
    ~Surface();
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    uint8_t* Row(int y) { return pixels_.get() + static_cast<ptrdiff_t>(y) * pitch; }
    const uint8_t* Row(int y) const { return pixels_.get() + static_cast<ptrdiff_t>(y) * pitch; }
    size_t Size() const { return static_cast<size_t>(pitch) * height; }
    bool IsLost() const;
    /// Whether the machine has room for a picture of that size.
    static bool HasRoomFor(int width, int height);

    const int width;
    const int height;
    /// Bytes from one row to the next, a multiple of 16.
    const int pitch;
    const PixelFormat format;
    const SurfacePool pool;

private:
    struct Free {
        void operator()(uint8_t* memory) const;
    };

    Surface(int width, int height, int pitch, const PixelFormat& format, SurfacePool pool,
            bool followsDisplay, uint8_t* pixels);

    std::unique_ptr<uint8_t, Free> pixels_;
    const bool followsDisplay_;
    const unsigned displayGeneration_;
    const unsigned videoGeneration_;
};

/// The format that bitmaps take when they name none: that of the main screen.
const PixelFormat& DisplayFormat();
void SetDisplayFormat(const PixelFormat& format);

/// Called when all pictures together would take more than half of the machine's memory, to give back what
/// nobody needs now; on this thread alone.
void SetMemoryRescue(void (*rescue)());

/// Budgets that stand in for the memory of a graphics card.
namespace VideoMemory {
int64_t Total(SurfacePool pool);
int64_t Available(SurfacePool pool);
void SetTotal(SurfacePool pool, int64_t bytes);
/// What a change of the display mode by another program used to do: all surfaces outside system memory
/// must be restored.
void LoseSurfaces();
} // namespace VideoMemory

} // namespace ambrel
