#pragma once

#include "engine/display/PixelFormat.h"

#include <cstddef>
#include <cstdint>
#include <memory>

namespace ambrel {

/// The kind of memory in which a bitmap is stored. In fact, this is always main memory. Video and Agp only
/// simulate the limited memory of a graphics card.
enum class SurfacePool { System, Video, Agp };

/// The pixels of a bitmap and their format. All pixels are initially 0.
class Surface {
public:
    static constexpr int MaxSize = 32767;

    enum class Failure { None, OutOfVideoMemory, OutOfMemory, BadSize };

    /// Allocates memory for pixels. If `followsDisplay` is true, the surface becomes invalid when the pixel
    /// format of the screen changes. If allocation fails, returns null and sets `failure` to the reason.
    static std::unique_ptr<Surface> Create(int width, int height, const PixelFormat& format, SurfacePool pool,
                                           bool followsDisplay, Failure& failure);
    ~Surface();
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    uint8_t* Row(int y) { return pixels_.get() + static_cast<ptrdiff_t>(y) * pitch; }
    const uint8_t* Row(int y) const { return pixels_.get() + static_cast<ptrdiff_t>(y) * pitch; }
    size_t Size() const { return static_cast<size_t>(pitch) * height; }
    bool HasLostPixels() const;
    /// True if the computer has enough memory for a picture of this size.
    static bool HasMemoryForPicture(int width, int height);

    const int width;
    const int height;
    /// Number of bytes per row, a multiple of 16.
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

/// Returns the pixel format of the main screen, which is also the default format of bitmaps.
const PixelFormat& DisplayFormat();
void SetDisplayFormat(const PixelFormat& format);

/// Sets a function that frees unneeded pictures. The calling thread uses it whenever all pictures together
/// would exceed half of the computer's memory.
void SetLowMemoryHandler(void (*rescue)());

/// Simulates a graphics card whose memory has a limited size.
namespace VideoMemory {
int64_t Total(SurfacePool pool);
int64_t AvailableMemory(SurfacePool pool);
void SetTotalMemory(SurfacePool pool, int64_t bytes);
/// Makes the pixels of all surfaces outside system memory invalid, as if another program had changed the
/// display mode.
void MarkSurfacesLost();
} // namespace VideoMemory

} // namespace ambrel
