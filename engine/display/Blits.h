#pragma once

#include "engine/display/PixelRect.h"
#include "engine/display/Surface.h"

#include <cstdint>

/// Loops over pixels that copy, blend and fill areas. Bitmap::Blit and the fill functions call them. Areas
/// are in whole pixels and lie within their surfaces. If the source area has another size than the
/// destination area, it is stretched without smoothing. Source and destination must have the same pixel
/// format.
namespace ambrel {

struct BlitAreas {
    PixelRect dest;
    PixelRect source;
};

void FillArea(Surface& dest, const PixelRect& area, uint32_t pixel);
void FillWithOpacity(Surface& dest, const PixelRect& area, uint32_t pixel, int alpha);
void ReplacePixels(Surface& dest, const PixelRect& area, uint32_t oldPixel, uint32_t newPixel);

void BlitCopy(Surface& dest, const Surface& source, const BlitAreas& areas);
void BlitSrcKey(Surface& dest, const Surface& source, const BlitAreas& areas, uint32_t key);
/// Blends the source over the destination with a constant opacity. Pixels of the colour `key` are
/// transparent. If `key` is null, all pixels are blended.
void BlitAlpha(Surface& dest, const Surface& source, const BlitAreas& areas, int alpha,
               const uint32_t* key = nullptr);
void BlitShadowSrcKey(Surface& dest, const Surface& source, const BlitAreas& areas, uint32_t key,
                      uint32_t shadow);
void BlitShadowSrcKeyAlpha(Surface& dest, const Surface& source, const BlitAreas& areas, int alpha,
                           uint32_t key, uint32_t shadow);

/// Blends the source over the destination. The opacity of each pixel is its value in `coverage` (8 bits, same
/// coordinates as the source) times `alpha`. If `shadow` is given, all pixels are drawn in that colour.
void BlitWithOpacity(Surface& dest, const Surface& source, const Surface& coverage, const BlitAreas& areas,
                     int alpha, const uint32_t* key, const uint32_t* shadow);

/// Draws the source where the grey picture `map` is brighter than `level`. All other pixels get the colour
/// `hidden`. With `keepVisible`, pixels of the source are never drawn with the value 0. A later drawing
/// function can then treat 0 as transparent. Source, map and destination use the same coordinates.
void BlitAlphaMapThreshold(Surface& dest, const Surface& source, const Surface& map, const PixelRect& area,
                           int level, uint32_t hidden, bool keepVisible);
/// Blends the source with `backdrop`. The brightness of `map` plus `level` (-255 to 255) is the opacity of
/// the source. Source and map use the coordinates of the destination, the backdrop uses those of
/// areas.source. Where the source is transparent, only the backdrop is drawn.
void BlitAlphaMapBackdrop(Surface& dest, const Surface& source, const Surface* coverage,
                          const Surface& backdrop, const Surface& map, const BlitAreas& areas, int level,
                          const uint32_t* key);

} // namespace ambrel
