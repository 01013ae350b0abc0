#pragma once

#include "engine/display/PixelRect.h"
#include "engine/display/Surface.h"

#include <cstdint>

/// Functions that copy, blend and fill areas. Areas are in whole pixels and must lie within their surfaces.
/// If the source area has another size than the destination area, it is stretched without smoothing. Source
/// and destination must have the same pixel format.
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

/// Blends the source over the destination. `coverage` contains the opacity of each source pixel, which is
/// multiplied by `alpha`. If `shadow` is given, all pixels are drawn in that colour.
void BlitWithOpacity(Surface& dest, const Surface& source, const Surface& coverage, const BlitAreas& areas,
                     int alpha, const uint32_t* key, const uint32_t* shadow);

/// Draws the source where the grey picture `map` is brighter than `level`. All other pixels of the area get
/// the colour `hidden`. Source, map and destination use the same coordinates.
///
/// If `keepVisible` is true, source pixels with the value 0 are changed slightly. Otherwise, a later drawing
/// function could treat them as transparent.
void BlitAlphaMapThreshold(Surface& dest, const Surface& source, const Surface& map, const PixelRect& area,
                           int level, uint32_t hidden, bool keepVisible);
/// Blends the source with `backdrop`. The opacity of a source pixel is the brightness of `map` at this place
/// plus `level` (-255 to 255). Where the source is transparent, only the backdrop is drawn.
///
/// `areas.source` is the area in the backdrop. `areas.dest` is the area in all other pictures.
void BlitAlphaMapBackdrop(Surface& dest, const Surface& source, const Surface* coverage,
                          const Surface& backdrop, const Surface& map, const BlitAreas& areas, int level,
                          const uint32_t* key);

} // namespace ambrel
