#include "engine/display/Bitmap.h"
#include "engine/display/Blits.h"
#include "engine/display/PixelRows.h"

#include <algorithm>

namespace ambrel {

namespace {

/// Returns the area in whole pixels. The position of each edge is rounded down.
PixelRect Edges(const Rect& area) {
    return {static_cast<int>(area.x), static_cast<int>(area.y), static_cast<int>(area.x + area.width),
            static_cast<int>(area.y + area.height)};
}

/// Returns the area in whole pixels, like Edges(). But if the area ends within the first row or column of the
/// bitmap, this row or column is included.
PixelRect Touched(const Rect& area) {
    return {static_cast<int>(area.x), static_cast<int>(area.y), static_cast<int>(area.Right()) + 1,
            static_cast<int>(area.Bottom()) + 1};
}

/// Returns the area in whole pixels. Its position and its size are rounded down.
PixelRect Sized(const Rect& area) {
    const int x = static_cast<int>(area.x);
    const int y = static_cast<int>(area.y);
    return {x, y, x + static_cast<int>(area.width), y + static_cast<int>(area.height)};
}

/// Returns the function that rounds areas to whole pixels. Each drawing mode rounds differently. This must
/// not change, because existing presentations rely on it.
auto RoundingOf(uint32_t mode) -> PixelRect (*)(const Rect&) {
    switch (mode) {
    case BLIT_ALPHA:
    case BLIT_SHADOW | BLIT_SRCKEY: return Sized;
    case BLIT_SRCKEY | BLIT_ALPHA:
    case BLIT_SHADOW | BLIT_SRCKEY | BLIT_ALPHA: return Touched;
    default: return Edges;
    }
}

/// Replaces missing values of `area` by those of the whole bitmap. If width and height are 0, `area` becomes
/// the whole bitmap.
void Complete(Rect& area, double width, double height) {
    if (NearlyEqual(area.width, 0) && NearlyEqual(area.height, 0)) area = Rect(0, 0, width, height);
    if (IsUnset(area.x)) area.x = 0;
    if (IsUnset(area.y)) area.y = 0;
    if (IsUnset(area.width)) area.width = width;
    if (IsUnset(area.height)) area.height = height;
}

/// Reduces the two areas of a copy, so that each of them lies within its bitmap. If a part of one area is cut
/// off, the same part of the other area is cut off, too.
BlitAreas CutTogether(const PixelRect& dest, int sourceX, int sourceY, const PixelRect& destBounds,
                      const PixelRect& sourceBounds) {
    const int dx = sourceX - dest.left;
    const int dy = sourceY - dest.top;
    const PixelRect reachable = {sourceBounds.left - dx, sourceBounds.top - dy, sourceBounds.right - dx,
                                 sourceBounds.bottom - dy};
    const PixelRect cut = dest.Intersected(destBounds).Intersected(reachable);
    return {cut, {cut.left + dx, cut.top + dy, cut.right + dx, cut.bottom + dy}};
}

bool IsReadable(const Bitmap& bitmap) {
    return bitmap.HasSurface() && !bitmap.HasLostPixels();
}

PixelRect Bounds(const Bitmap& bitmap) {
    return {0, 0, bitmap.GetWidth(), bitmap.GetHeight()};
}

} // namespace

/// Performs a single call of Bitmap::Blit. Prepare() limits the areas to the clip rectangle, and Run() draws.
class BitmapBlit {
public:
    BitmapBlit(Bitmap& dest, const Bitmap& source, const BlitParams& params)
        : dest_(dest), source_(source), params_(params), clip_(dest.GetClipPixels()) {}

    bool Prepare(const Rect& sourceArea, const Rect& destArea);
    void Run(uint32_t mode);

private:
    uint32_t PruneOpacity(uint32_t mode, bool& visible) const;
    BlitAreas Areas(const PixelRect& dest) const;
    void Copy(const BlitAreas& areas);
    void Threshold(bool keyed);
    void Backdrop(bool keyed);

    Surface& To() { return dest_.DrawingBuffer(); }
    const Surface& From() const { return source_.DrawingBuffer(); }
    uint32_t Key() const { return dest_.ColourToPixel(params_.srcKey); }

    Bitmap& dest_;
    const Bitmap& source_;
    const BlitParams& params_;
    const PixelRect clip_;
    Rect from_;
    Rect to_;
    bool scaled_ = false;
};

bool BitmapBlit::Prepare(const Rect& sourceArea, const Rect& destArea) {
    from_ = sourceArea;
    Rect whole = destArea;
    Complete(from_, source_.GetWidth(), source_.GetHeight());
    Complete(whole, dest_.GetWidth(), dest_.GetHeight());
    scaled_ = !NearlyEqual(whole.width, from_.width) || !NearlyEqual(whole.height, from_.height);
    const double scaleX = scaled_ ? static_cast<float>(whole.width / from_.width) : 1;
    const double scaleY = scaled_ ? static_cast<float>(whole.height / from_.height) : 1;

    Rect clip = dest_.GetClipRectangle();
    ClipRectToRect(clip, Rect(0, 0, dest_.GetWidth(), dest_.GetHeight()));
    to_ = whole;
    if (!ClipRectToRect(to_, clip)) return false;
    from_.x += (to_.x - whole.x) / scaleX;
    from_.y += (to_.y - whole.y) / scaleY;
    from_.width += (to_.width - whole.width) / scaleX;
    from_.height += (to_.height - whole.height) / scaleY;
    return RoundCoordinate(to_.width) >= 1 && RoundCoordinate(to_.height) >= 1;
}

uint32_t BitmapBlit::PruneOpacity(uint32_t mode, bool& visible) const {
    const int opacity = mode & BLIT_SHADOW ? params_.shadowAlpha : params_.alpha;
    visible = !(mode & BLIT_ALPHA) || opacity != 0;
    return opacity == 255 ? mode & ~BLIT_ALPHA : mode;
}

BlitAreas BitmapBlit::Areas(const PixelRect& dest) const {
    if (!scaled_)
        return CutTogether(dest, static_cast<int>(from_.x), static_cast<int>(from_.y), clip_,
                           Bounds(source_));
    PixelRect source = Edges(from_);
    source.right = std::max(source.right, source.left + 1);
    source.bottom = std::max(source.bottom, source.top + 1);
    return {dest.Intersected(clip_), source.Intersected(Bounds(source_))};
}

void BitmapBlit::Run(uint32_t mode) {
    bool visible;
    mode = PruneOpacity(mode, visible);
    if (!visible) return;
    if (mode & BLIT_ALPHAMAP && !(mode & BLIT_SHADOW)) {
        const bool keyed = mode & BLIT_SRCKEY;
        mode& BLIT_BACKDROP ? Backdrop(keyed) : Threshold(keyed);
        return;
    }
    const Surface* coverage = source_.coverage_.get();
    // The source has no transparent pixels, so its shadow is a black rectangle.
    if (!coverage && mode == BLIT_SHADOW) return FillArea(To(), Touched(to_).Intersected(clip_), 0);
    if (!coverage && mode == (BLIT_SHADOW | BLIT_ALPHA))
        return FillWithOpacity(To(), Touched(to_).Intersected(clip_), 0, params_.shadowAlpha);

    if (mode & BLIT_ALPHA && !(mode & BLIT_SHADOW) && params_.alpha <= 1) return;
    const BlitAreas areas = Areas(RoundingOf(mode)(to_));
    if (areas.dest.IsEmpty() || areas.source.IsEmpty()) return;

    const uint32_t key = Key();
    const uint32_t shadow = dest_.ColourToPixel(params_.shadowColour);
    if (coverage && !(mode == BLIT_COPY && dest_.HasPixelOpacity())) {
        const int opacity = mode & BLIT_SHADOW ? params_.shadowAlpha : params_.alpha;
        return BlitWithOpacity(To(), From(), *coverage, areas, mode & BLIT_ALPHA ? opacity : 255,
                               mode & BLIT_SRCKEY ? &key : nullptr, mode & BLIT_SHADOW ? &shadow : nullptr);
    }
    switch (mode) {
    case BLIT_SRCKEY: return BlitSrcKey(To(), From(), areas, key);
    case BLIT_ALPHA: return BlitAlpha(To(), From(), areas, params_.alpha);
    case BLIT_SRCKEY | BLIT_ALPHA: return BlitAlpha(To(), From(), areas, params_.alpha, &key);
    case BLIT_SHADOW | BLIT_SRCKEY: return BlitShadowSrcKey(To(), From(), areas, key, shadow);
    case BLIT_SHADOW | BLIT_SRCKEY | BLIT_ALPHA:
        return BlitShadowSrcKeyAlpha(To(), From(), areas, params_.shadowAlpha, key, shadow);
    default: return Copy(areas);
    }
}

void BitmapBlit::Copy(const BlitAreas& areas) {
    BlitCopy(To(), From(), areas);
    if (!dest_.HasPixelOpacity()) return;
    if (source_.HasPixelOpacity())
        BlitCopy(*dest_.coverage_, *source_.coverage_, areas);
    else
        FillArea(*dest_.coverage_, areas.dest, 255);
}

/// Draws a transition: shows the source only where the grey picture `alphaMap` is brighter than a limit,
/// which depends on the progress of the transition. Source, map and destination use the same coordinates.
void BitmapBlit::Threshold(bool keyed) {
    if (!params_.alphaMap || !IsReadable(*params_.alphaMap) || params_.alphaMap->GetBytesPerPixel() != 1)
        return;
    const PixelRect area =
        Touched(from_).Intersected(clip_).Intersected(Bounds(source_)).Intersected(Bounds(*params_.alphaMap));
    if (area.IsEmpty()) return;
    BlitAlphaMapThreshold(To(), From(), params_.alphaMap->DrawingBuffer(), area,
                          static_cast<int>(params_.fadePosition * 255), keyed ? Key() : 0, !keyed);
    if (source_.HasPixelOpacity() && dest_.HasPixelOpacity())
        BlitCopy(*dest_.coverage_, *source_.coverage_, {area, area});
}

/// Draws a transition from the source to another picture, the backdrop. The grey picture `alphaMap`
/// determines the opacity of each pixel. The backdrop is never scaled.
void BitmapBlit::Backdrop(bool keyed) {
    const Bitmap* map = params_.alphaMap;
    const Bitmap* backdrop = params_.backdrop;
    if (!map || !backdrop || !IsReadable(*map) || !IsReadable(*backdrop) || map->GetBytesPerPixel() != 1 ||
        !backdrop->GetPixelFormat().HasSameLayout(dest_.GetPixelFormat()))
        return;

    Rect from = from_;
    Rect to = to_;
    from.x += params_.backdropOffsetX;
    from.y += params_.backdropOffsetY;
    const Rect& limit = backdrop->GetClipRectangle();
    const bool stays = scaled_ && keyed;
    const auto cutStart = [stays](double& start, double& size, double& target, double least) {
        if (start >= least || NearlyEqual(start, least)) return;
        size -= least - start;
        if (!stays) target += least - start;
        start = least;
    };
    cutStart(from.x, from.width, to.x, stays ? 0 : limit.x);
    cutStart(from.y, from.height, to.y, stays ? 0 : limit.y);
    if (from.Right() > limit.Right() && !NearlyEqual(from.Right(), limit.Right()))
        from.SetRight(limit.Right());
    if (from.Bottom() > limit.Bottom() && !NearlyEqual(from.Bottom(), limit.Bottom()))
        from.SetBottom(limit.Bottom());
    if (RoundCoordinate(from.width) <= 0 || RoundCoordinate(from.height) <= 0) return;
    to.width = from.width;
    to.height = from.height;

    const PixelRect bounds = clip_.Intersected(Bounds(source_)).Intersected(Bounds(*map));
    const BlitAreas areas = CutTogether(Touched(to), static_cast<int>(from.x), static_cast<int>(from.y),
                                        bounds, Bounds(*backdrop));
    if (areas.dest.IsEmpty()) return;
    const int level = std::clamp(static_cast<int>((1 - params_.fadePosition) * 512 - 255), -255, 255);
    const uint32_t key = Key();
    BlitAlphaMapBackdrop(To(), From(), source_.coverage_.get(), backdrop->DrawingBuffer(),
                         map->DrawingBuffer(), areas, level, keyed ? &key : nullptr);
}

void Bitmap::Blit(const Bitmap& source, const Rect& sourceArea, const Rect& destArea, uint32_t mode,
                  const BlitParams& params) {
    if (!IsReadable(*this) || !IsReadable(source) || !format_.HasSameLayout(source.format_)) return;
    BitmapBlit blit(*this, source, params);
    if (blit.Prepare(sourceArea, destArea)) blit.Run(mode);
}

bool Bitmap::CopyConverted(const Bitmap& source, const Rect& sourceArea, const Rect& destArea, bool smooth) {
    if (!IsReadable(*this) || !IsReadable(source)) return false;
    Rect from = sourceArea;
    Rect to = destArea;
    Complete(from, source.width_, source.height_);
    Complete(to, width_, height_);
    const PixelRect fromPixels = Edges(from).Intersected(Bounds(source));
    if (fromPixels.IsEmpty()) return false;
    const bool scaled = !NearlyEqual(from.width, to.width) || !NearlyEqual(from.height, to.height);
    const bool sameLayout = format_.HasSameLayout(source.format_);
    if (sameLayout && !(smooth && scaled)) {
        Blit(source, from, to);
        return true;
    }
    if (source.HasPixelOpacity() && !HasPixelOpacity()) {
        // The source has transparent pixels, so it must be blended into this bitmap. To do this, first make a
        // copy of the source in the final size and pixel format.
        Bitmap picture;
        if (!picture.Create({.width = Edges(to).Width(),
                             .height = Edges(to).Height(),
                             .depth = followsDisplay_ ? 0 : format_.bitsPerPixel}))
            return false;
        picture.SetPixelOpacityEnabled(true);
        picture.CopyConverted(source, from, {}, smooth);
        Blit(picture, {}, to);
        return true;
    }
    Coverages coverages;
    if (source.HasPixelOpacity()) coverages = {coverage_.get(), source.coverage_.get()};
    ConvertArea(DrawingBuffer(), Edges(to), GetClipPixels(), source.DrawingBuffer(), fromPixels, smooth,
                coverages);
    if (HasPixelOpacity() && !source.HasPixelOpacity())
        FillArea(*coverage_, Edges(to).Intersected(GetClipPixels()), 255);
    return true;
}

std::unique_ptr<Bitmap> Bitmap::CreateReducedCopy(const Rect& area, int width, int height) const {
    if (reduced_ && !reduced_->HasLostPixels() && reduced_->width_ == width && reduced_->height_ == height &&
        area == Rect(0, 0, width_, height_))
        return std::move(reduced_);
    auto reduced = std::make_unique<Bitmap>();
    if (!reduced->Create({.width = width, .height = height})) return nullptr;
    reduced->SetPixelOpacityEnabled(HasPixelOpacity());
    reduced->CopyConverted(*this, area, {}, true);
    return reduced;
}

void Bitmap::PrepareReducedCopy(int width, int height) {
    if (width > 0 && height > 0 && (width < width_ || height < height_))
        reduced_ = CreateReducedCopy(Rect(0, 0, width_, height_), width, height);
}

namespace {

/// Positions at which a picture is drawn repeatedly to fill an area. They are multiples of the picture's
/// size.
struct Grid {
    Grid(double start, double length, double tile) : step(static_cast<int>(tile)) {
        if (step < 1) return;
        first = static_cast<int>(start - static_cast<int>(start) % step);
        end = first + (static_cast<int>(length / tile) + 2) * step;
    }
    int step;
    int first = 0;
    int end = 0;
};

} // namespace

bool Bitmap::TileRect(const Bitmap& source, const Rect& sourceArea, const Rect& area) {
    const ClipGuard clip(*this, area);
    const Grid across(area.x, area.width, sourceArea.width);
    const Grid down(area.y, area.height, sourceArea.height);
    for (int y = down.first; y < down.end; y += down.step)
        for (int x = across.first; x < across.end; x += across.step)
            Blit(source, sourceArea, Rect(x, y, sourceArea.width, sourceArea.height));
    return true;
}

bool Bitmap::TileColumns(const Bitmap& source, const Rect& sourceArea, const Rect& area) {
    const ClipGuard clip(*this, area);
    const Grid across(area.x, area.width, sourceArea.width);
    for (int x = across.first; x < across.end; x += across.step)
        Blit(source, sourceArea, Rect(x, 0, sourceArea.width, height_));
    return true;
}

bool Bitmap::TileRows(const Bitmap& source, const Rect& sourceArea, const Rect& area) {
    const ClipGuard clip(*this, area);
    const Grid down(area.y, area.height, sourceArea.height);
    for (int y = down.first; y < down.end; y += down.step)
        Blit(source, sourceArea, Rect(0, y, width_, sourceArea.height));
    return true;
}

} // namespace ambrel
