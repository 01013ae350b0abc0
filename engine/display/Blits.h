#pragma once

#include "engine/display/PixelRect.h"
#include "engine/display/Surface.h"

#include <cstdint>

/// What Bitmap::Blit and the fills do to pixels once all areas are clipped and whole. An area of the source
/// that differs in size from the destination's is stretched to it, picking the nearest pixel. Sources have
/// the destination's layout. Areas lie within their surfaces.
namespace ambrel {

struct BlitAreas {
    PixelRect dest;
    PixelRect source;
};

void FillArea(Surface& dest, const PixelRect& area, uint32_t pixel);
void BlendFill(Surface& dest, const PixelRect& area, uint32_t pixel, int alpha);
void ReplacePixels(Surface& dest, const PixelRect& area, uint32_t oldPixel, uint32_t newPixel);

void BlitCopy(Surface& dest, const Surface& source, const BlitAreas& areas);
void BlitSrcKey(Surface& dest, const Surface& source, const BlitAreas& areas, uint32_t key);
/// Without a key all pixels are blended.
void BlitAlpha(Surface& dest, const Surface& source, const BlitAreas& areas, int alpha,
               const uint32_t* key = nullptr);
void BlitShadowSrcKey(Surface& dest, const Surface& source, const BlitAreas& areas, uint32_t key,
                      uint32_t shadow);
void BlitShadowSrcKeyAlpha(Surface& dest, const Surface& source, const BlitAreas& areas, int alpha,
                           uint32_t key, uint32_t shadow);

/// Lays the source over the destination as far as each of its pixels covers it, by `coverage` (8 bits a
/// pixel, at the source's place) and by the opacity of the whole. With `shadow`, all of it has that one
/// colour.
void BlitCovered(Surface& dest, const Surface& source, const Surface& coverage, const BlitAreas& areas,
                 int alpha, const uint32_t* key, const uint32_t* shadow);

/// Shows the source where the map is above the level, and `hidden` elsewhere. With `keepVisible`, shown
/// pixels are never the value 0, so that it can serve as the transparent colour of a later blit. Source, map
/// and destination are read and written at the same place.
void BlitAlphaMapThreshold(Surface& dest, const Surface& source, const Surface& map, const PixelRect& area,
                           int level, uint32_t hidden, bool keepVisible);
/// Mixes the source with the backdrop by the map, which the level (-255 to 255) brightens or darkens first.
/// Source and map are read at the destination's place, the backdrop at that of areas.source. A source pixel
/// of the key shows the backdrop, and so does what the source's coverage leaves open.
void BlitAlphaMapBackdrop(Surface& dest, const Surface& source, const Surface* coverage,
                          const Surface& backdrop, const Surface& map, const BlitAreas& areas, int level,
                          const uint32_t* key);

} // namespace ambrel
