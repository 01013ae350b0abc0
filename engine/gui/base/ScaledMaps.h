#pragma once

namespace ambrel {

class Bitmap;

/// An alpha map of a cross-fade in the size that an object needs: the map itself where it fits, else a copy
/// that is kept until EmptyBlitCache.
const Bitmap* ScaledAlphaMap(const Bitmap& map, int width, int height);

/// When the display was remade or a presentation is emptied.
void EmptyBlitCache();

} // namespace ambrel
