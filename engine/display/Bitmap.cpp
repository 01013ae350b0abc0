#include "engine/display/Bitmap.h"

#include "engine/display/Bank.h"
#include "engine/display/PixelRows.h"
#include "engine/host/DrawnPixel.h"
#include "engine/host/log/CriticalError.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace ambrel {

namespace {

constexpr uint64_t PlacementFlags = BITMAP_VIDEO | BITMAP_AGP | BITMAP_SYSTEM;

SurfacePool ChooseSurfaceMemory(uint64_t flags) {
    if (flags & BITMAP_PRIMARY) return SurfacePool::Video;
    // Use main memory for 3D models, because the processor draws them and would access video memory more
    // slowly.
    if (flags & (BITMAP_3DTARGET | BITMAP_SYSTEM)) return SurfacePool::System;
    if (flags & BITMAP_VIDEO) return SurfacePool::Video;
    return flags & BITMAP_AGP ? SurfacePool::Agp : SurfacePool::System;
}

uint64_t FlagOf(SurfacePool pool) {
    return pool == SurfacePool::Video ? BITMAP_VIDEO : pool == SurfacePool::Agp ? BITMAP_AGP : BITMAP_SYSTEM;
}

} // namespace

bool Bitmap::Create(const BitmapSettings& settings) {
    Uninitialise();
    followsDisplay_ = settings.depth == 0;
    format_ = followsDisplay_ ? DisplayFormat() : PixelFormat::StandardFormatForBits(settings.depth);
    flags_ = settings.flags;
    bufferCount_ = std::max(1, settings.bufferCount);
    fileName_ = settings.fileName;
    bank_ = settings.bank;
    bankRow_ = settings.bankRow;
    bankColumn_ = settings.bankColumn;
    SetLargestDisplaySize(settings.largestWidth, settings.largestHeight);

    int defaultWidth = 16;
    int defaultHeight = 16;
    if (bank_ && !bank_->GetDimensions(bankRow_, bankColumn_, defaultWidth, defaultHeight)) {
        LogPrintfLn("failed to get Bank Dimensions");
        return false;
    }
    if (!CreateSurface(settings.width > 0 ? settings.width : defaultWidth,
                       settings.height > 0 ? settings.height : defaultHeight))
        return false;

    if (!fileName_.IsEmpty()) {
        if (Load(fileName_, settings.width <= 0 && settings.height <= 0)) return true;
        LogPrintfLn("failed to load image");
        return false;
    }
    if (bank_ && !LoadFromBank(*bank_, bankRow_, bankColumn_)) {
        LogPrintfLn("failed to load bank");
        return false;
    }
    return true;
}

bool Bitmap::CloneFrom(const Bitmap& source) {
    if (&source == this) return true;
    Uninitialise();
    followsDisplay_ = source.followsDisplay_;
    format_ = source.format_;
    flags_ = source.flags_;
    bufferCount_ = source.bufferCount_;
    fileName_ = source.fileName_;
    bank_ = source.bank_;
    bankRow_ = source.bankRow_;
    bankColumn_ = source.bankColumn_;
    SetLargestDisplaySize(source.largestWidth_, source.largestHeight_);
    reduction_ = source.reduction_;
    if (!source.HasSurface() || !CreateSurface(source.width_, source.height_)) return false;
    SetPixelOpacityEnabled(source.HasPixelOpacity());
    Blit(source);
    clip_ = source.clip_;
    return true;
}

void Bitmap::Uninitialise() {
    lockCount_ = 0;
    pixels_ = nullptr;
    buffers_.clear();
    coverage_.reset();
    reduced_.reset();
    currentBuffer_ = 0;
    width_ = height_ = 0;
    purged_ = false;
    reduction_ = 1;
    SetLargestDisplaySize(0, 0);
    clipStack_.clear();
    clip_ = Rect();
    fileName_.Clear();
    bank_ = nullptr;
}

/// Allocates the pixels. If there is not enough video memory, uses system memory. If the bitmap is that of
/// the screen, ends the program instead.
bool Bitmap::CreateSurface(int width, int height) {
    if (followsDisplay_) format_ = DisplayFormat();
    SurfacePool pool = ChooseSurfaceMemory(flags_);
    std::vector<std::unique_ptr<Surface>> buffers;
    while (static_cast<int>(buffers.size()) < bufferCount_) {
        Surface::Failure failure;
        auto surface = Surface::Create(width, height, format_, pool, followsDisplay_, failure);
        if (!surface && failure == Surface::Failure::OutOfVideoMemory) {
            if (flags_ & BITMAP_PRIMARY)
                CriticalAbort("Not enough Video Memory to open Primary Screen.\n"
                              "Try closing other programs and/or reducing screen resolution.");
            LogPrintfLn("not enough video memory to create surface, trying in system memory....");
            pool = SurfacePool::System;
            surface = Surface::Create(width, height, format_, pool, followsDisplay_, failure);
        }
        if (!surface) {
            LogPrintfLn("failed all attempts to allocate bitmaps surface");
            return false;
        }
        buffers.push_back(std::move(surface));
    }
    flags_ = (flags_ & ~PlacementFlags) | FlagOf(pool);
    buffers_ = std::move(buffers);
    coverage_.reset();
    currentBuffer_ = 0;
    width_ = width;
    height_ = height;
    pixels_ = lockCount_ > 0 ? DrawingBuffer().Row(0) : nullptr;
    ResetClip();
    return true;
}

void Bitmap::ResetClip() {
    clipStack_.clear();
    clip_ = Rect(0, 0, width_, height_);
}

bool Bitmap::SetSize(int width, int height) {
    if (width == width_ && height == height_) return true;
    width = std::max(1, width);
    height = std::max(1, height);
    if (HasSurface() && width <= DrawingBuffer().width && height <= DrawingBuffer().height) {
        width_ = width;
        height_ = height;
        ResetClip();
        return true;
    }
    if (lockCount_ > 0) LogPrintfLn("Can't change size of locked bitmap!");
    return CreateSurface(width, height);
}

void Bitmap::DestroySurfaces() {
    if (purged_ || flags_ & BITMAP_PERSISTENT) return;
    buffers_.clear();
    coverage_.reset();
    lockCount_ = 0;
    pixels_ = nullptr;
}

bool Bitmap::RestoreSurfaces() {
    const auto old = std::move(buffers_);
    auto oldCoverage = std::move(coverage_);
    const size_t oldTarget = old.empty() ? 0 : (currentBuffer_ + 1) % old.size();
    buffers_.clear();
    lockCount_ = 0;
    const int width = std::max(1, width_);
    const int height = std::max(1, height_);
    if (!CreateSurface(width, height)) {
        LogError("failed to create surfaces");
        return false;
    }
    if (!old.empty() && flags_ & BITMAP_PERSISTENT) {
        const Surface& picture = *old[oldTarget];
        const PixelRect whole = {0, 0, width, height};
        ConvertArea(DrawingBuffer(), whole, whole, picture, whole, false);
        coverage_ = std::move(oldCoverage);
    }
    return true;
}

void Bitmap::SetPurgeState(bool purge) {
    if (purge) {
        DestroySurfaces();
        purged_ = true;
        return;
    }
    if (!purged_ && !HasLostPixels()) return;
    if (!RestoreSurfaces()) {
        LogError("failed to create surfaces in SetPurgeState");
        throw std::bad_alloc();
    }
    purged_ = false;
    Reload();
}

bool Bitmap::HasLostPixels() const {
    return !HasSurface() || DrawingBuffer().HasLostPixels();
}

bool Bitmap::Reload() {
    if (!fileName_.IsEmpty()) return Load(fileName_, false);
    return bank_ && LoadFromBank(*bank_, bankRow_, bankColumn_);
}

void Bitmap::Flip() {
    if (buffers_.size() < 2) return;
    currentBuffer_ = (currentBuffer_ + 1) % buffers_.size();
    if (pixels_) pixels_ = DrawingBuffer().Row(0);
}

int Bitmap::Lock() {
    if (!HasSurface()) return 0;
    if (DrawingBuffer().HasLostPixels()) {
        LogPrintfLn("surface lost in Lock");
        LogPrintfLn("Exception caught in bitmap Lock()");
        lockCount_ = 0;
        pixels_ = nullptr;
        return 0;
    }
    pixels_ = DrawingBuffer().Row(0);
    return ++lockCount_;
}

int Bitmap::Unlock() {
    if (lockCount_ > 0) --lockCount_;
    if (lockCount_ == 0) pixels_ = nullptr;
    return lockCount_;
}

uint8_t* Bitmap::GetPixelAddress(int x, int y) const {
    return pixels_ ? pixels_ + static_cast<ptrdiff_t>(GetPitch()) * y + GetBytesPerPixel() * x : nullptr;
}

int Bitmap::ReductionFactorForSize(int width, int height) const {
    constexpr int Most = 8; // largest factor by which the JPEG library can reduce a picture
    int reduction = 1;
    while (largestWidth_ > 0 && largestHeight_ > 0 && reduction < Most &&
           width / (2 * reduction) >= largestWidth_ && height / (2 * reduction) >= largestHeight_)
        reduction *= 2;
    return reduction;
}

int Bitmap::CalcMemUsage() const {
    constexpr int Record = 288;
    return HasSurface() ? width_ * height_ * (GetBytesPerPixel() + HasPixelOpacity()) + Record : Record;
}

uint32_t Bitmap::GetPixel(int x, int y) const {
    if (!pixels_ || x < 0 || y < 0 || x >= width_ || y >= height_) return 0;
    const uint8_t* at = GetPixelAddress(x, y);
    switch (GetBytesPerPixel()) {
    case 2: return at[0] | at[1] << 8;
    case 3:
    case 4: return at[0] | at[1] << 8 | at[2] << 16;
    default: return 0;
    }
}

Colour Bitmap::GetPixelColour(int x, int y) const {
    if (GetBytesPerPixel() == 1 || x < 0 || y < 0 || x >= width_ || y >= height_) return Colour();
    return PixelToColour(GetPixel(x, y));
}

void Bitmap::SetPixelOpacityEnabled(bool on) {
    if (on == HasPixelOpacity()) return;
    Surface::Failure failure;
    coverage_ = on && HasSurface() ? Surface::Create(DrawingBuffer().width, DrawingBuffer().height,
                                                     PixelFormat::StandardFormatForBits(8),
                                                     SurfacePool::System, false, failure)
                                   : nullptr;
}

bool Bitmap::IsPixelOpaque(int x, int y) const {
    constexpr int Half = 128;
    const bool inside = x >= 0 && y >= 0 && x < width_ && y < height_;
    return !coverage_ || (inside && coverage_->Row(y)[x] >= Half);
}

void Bitmap::DrawWithTransparency(const std::function<void()>& draw) {
    SetPixelOpacityEnabled(false);
    const Rect whole(0, 0, width_, height_);
    FillRect(whole, Colour(0, 0, 0));
    draw();
    Bitmap onBlack;
    if (!onBlack.CloneFrom(*this)) return;
    FillRect(whole, Colour(255, 255, 255));
    draw();
    SetPixelOpacityEnabled(true);
    if (!coverage_) return;
    std::vector<uint32_t> black(width_), white(width_);
    bool isOpaque = true;
    for (int y = 0; y < height_; ++y) {
        onBlack.ReadRow(y, black.data());
        ReadRow(y, white.data());
        uint8_t* coverage = coverage_->Row(y);
        for (int x = 0; x < width_; ++x) {
            const int seen = static_cast<int>(white[x] >> 8 & 0xFF) - static_cast<int>(black[x] >> 8 & 0xFF);
            const uint32_t covered = std::clamp(255 - seen, 0, 255);
            coverage[x] = static_cast<uint8_t>(covered);
            isOpaque = isOpaque && covered == 255;
            const auto ink = [&](int shift) {
                return std::min((black[x] >> shift & 0xFF) * 255 / std::max(covered, 1u), 255u) << shift;
            };
            black[x] = AvoidTransparentBlack(ink(16) | ink(8) | ink(0), covered);
        }
        WriteRow(format_, DrawingBuffer().Row(y), black.data(), width_);
    }
    if (isOpaque) SetPixelOpacityEnabled(false);
}

void Bitmap::ReadRow(int y, uint32_t* rgb) const {
    ambrel::ReadRow(format_, DrawingBuffer().Row(y), rgb, width_);
}

void Bitmap::SetPixel(int x, int y, uint32_t pixel) {
    if (!pixels_ || x < 0 || y < 0 || x >= width_ || y >= height_) return;
    uint8_t* at = GetPixelAddress(x, y);
    for (int i = 0; i < GetBytesPerPixel(); ++i) at[i] = static_cast<uint8_t>(pixel >> (8 * i));
}

} // namespace ambrel
