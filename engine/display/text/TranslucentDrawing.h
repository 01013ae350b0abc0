#pragma once

#include "engine/display/Bitmap.h"

namespace ambrel {

/// Whatever is drawn into an area while this object lives shows through as one whole at its end: letters,
/// outlines and shadows that cover each other fade together.
class TranslucentDrawing {
public:
    TranslucentDrawing(Bitmap& bitmap, const Rect& area, int alpha);
    ~TranslucentDrawing();
    TranslucentDrawing(const TranslucentDrawing&) = delete;
    TranslucentDrawing& operator=(const TranslucentDrawing&) = delete;

private:
    Bitmap& bitmap_;
    PixelRect area_;
    int alpha_;
    Bitmap before_;
};

} // namespace ambrel
