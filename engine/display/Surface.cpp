#include "engine/display/Surface.h"

#include "platform/Machine.h"

#include <array>
#include <atomic>
#include <cstdlib>
#include <new>
#include <sys/mman.h>

namespace ambrel {

namespace {

struct Budget {
    std::atomic<int64_t> total;
    std::atomic<int64_t> used;
};

// Size of each kind of memory in bytes (see SurfacePool), and how much of it is used.
std::array<Budget, 3> budgets = {{{0, 0}, {256 << 20, 0}, {0, 0}}};
/// Function that frees unneeded pictures. Each thread has its own function, because a thread may only free
/// its own pictures.
thread_local void (*memoryRescue)() = nullptr;

PixelFormat displayFormat(32, 0xFF0000, 0x00FF00, 0x0000FF);
unsigned displayGeneration = 0;
unsigned videoGeneration = 0;

Budget& BudgetOf(SurfacePool pool) {
    return budgets[static_cast<size_t>(pool)];
}

/// True if there is enough memory for another picture. All pictures together may use half of the computer's
/// memory. Small pictures may exceed this limit a little, because the user interface needs them.
bool FitsIntoMachine(int64_t size) {
    static const int64_t physical = platform::PhysicalMemory().total;
    // Only set by tests, to simulate a computer with less memory.
    const int64_t given = BudgetOf(SurfacePool::System).total;
    const int64_t machine = given > 0 ? given : physical;
    constexpr int64_t Small = 16 << 20;
    const int64_t most = machine / 2 + (size < Small ? machine / 8 : 0);
    const auto fits = [&] { return machine <= 0 || BudgetOf(SurfacePool::System).used + size <= most; };
    if (!fits() && memoryRescue) memoryRescue();
    return fits();
}

/// Allocates memory filled with zeros. If there is not enough memory, calls the function set with
/// std::set_new_handler, which may free some, and tries again.
void* Allocate(int64_t size) {
    try {
        for (;;) {
            void* memory = std::calloc(size, 1);
            const std::new_handler makeRoom = memory ? nullptr : std::get_new_handler();
            if (!makeRoom) return memory;
            makeRoom();
        }
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}

/// Makes the system use memory pages of 2 MB. Otherwise, freeing the thousands of small pages of a photograph
/// would take longer than a frame.
void UseHugePages(uint8_t* memory, int64_t size) {
    constexpr uintptr_t HugePage = 2 << 20;
    const auto begin = reinterpret_cast<uintptr_t>(memory);
    const uintptr_t first = (begin + HugePage - 1) & -HugePage, end = (begin + size) & -HugePage;
    if (first < end) madvise(reinterpret_cast<void*>(first), end - first, MADV_HUGEPAGE);
}

} // namespace

void SetLowMemoryHandler(void (*rescue)()) {
    memoryRescue = rescue;
}

void Surface::Free::operator()(uint8_t* memory) const {
    std::free(memory);
}

std::unique_ptr<Surface> Surface::Create(int width, int height, const PixelFormat& format, SurfacePool pool,
                                         bool followsDisplay, Failure& failure) {
    failure = Failure::BadSize;
    // Largest height of a bitmap. It is large, because all frames of an animation are stored in one bitmap,
    // one below the other.
    constexpr int MostRows = 1 << 17;
    if (width < 1 || height < 1 || width > MaxSize || height > MostRows) return nullptr;
    const int pitch = (width * format.bytesPerPixel + 15) & ~15;
    const int64_t size = static_cast<int64_t>(pitch) * height;
    if (size > INT32_MAX) return nullptr;
    failure = Failure::OutOfVideoMemory;
    if (pool != SurfacePool::System && size > VideoMemory::AvailableMemory(pool)) return nullptr;
    failure = Failure::OutOfMemory;
    if (!FitsIntoMachine(size)) return nullptr;
    // Allocate() uses calloc. This is fast, because new memory from the system is already filled with zeros.
    auto* pixels = static_cast<uint8_t*>(Allocate(size));
    if (pixels) UseHugePages(pixels, size);
    failure = pixels ? Failure::None : Failure::OutOfMemory;
    if (!pixels) return nullptr;
    return std::unique_ptr<Surface>(new Surface(width, height, pitch, format, pool, followsDisplay, pixels));
}

Surface::Surface(int width, int height, int pitch, const PixelFormat& format, SurfacePool pool,
                 bool followsDisplay, uint8_t* pixels)
    : width(width), height(height), pitch(pitch), format(format), pool(pool), pixels_(pixels),
      followsDisplay_(followsDisplay), displayGeneration_(ambrel::displayGeneration),
      videoGeneration_(ambrel::videoGeneration) {
    BudgetOf(pool).used += Size();
}

Surface::~Surface() {
    BudgetOf(pool).used -= Size();
}

bool Surface::HasMemoryForPicture(int width, int height) {
    return FitsIntoMachine(int64_t{width} * displayFormat.bytesPerPixel * height);
}

bool Surface::HasLostPixels() const {
    return (followsDisplay_ && displayGeneration_ != ambrel::displayGeneration) ||
           (pool != SurfacePool::System && videoGeneration_ != ambrel::videoGeneration);
}

const PixelFormat& DisplayFormat() {
    return displayFormat;
}

void SetDisplayFormat(const PixelFormat& format) {
    if (format == displayFormat) return;
    displayFormat = format;
    ++displayGeneration;
}

int64_t VideoMemory::Total(SurfacePool pool) {
    return BudgetOf(pool).total;
}

int64_t VideoMemory::AvailableMemory(SurfacePool pool) {
    return std::max<int64_t>(0, BudgetOf(pool).total - BudgetOf(pool).used);
}

void VideoMemory::SetTotalMemory(SurfacePool pool, int64_t bytes) {
    BudgetOf(pool).total = bytes;
}

void VideoMemory::MarkSurfacesLost() {
    ++videoGeneration;
}

} // namespace ambrel
