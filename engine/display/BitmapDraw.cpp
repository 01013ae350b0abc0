#include "engine/display/Bitmap.h"
#include "engine/display/Blits.h"

#include <cmath>
#include <cstdlib>
#include <utility>

namespace ambrel {

namespace {

/// Limits a line to the clip rectangle, including its right and bottom edge. May swap the two points. Returns
/// false if no part of the line is inside.
bool ClipLine(const Rect& clip, int& x1, int& y1, int& x2, int& y2) {
    const int left = static_cast<int>(clip.x);
    const int top = static_cast<int>(clip.y);
    const int right = static_cast<int>(clip.x + clip.width);
    const int bottom = static_cast<int>(clip.y + clip.height);
    const auto cross = [](int from, double span, int distance, int length) {
        return from + span * distance / length;
    };
    if (x1 > x2) {
        std::swap(x1, x2);
        std::swap(y1, y2);
    }
    if (x1 < left) {
        if (x2 < left) return false;
        y1 = static_cast<int>(cross(y1, double(y2) - y1, left - x1, x2 - x1));
        x1 = left;
    }
    if (x2 > right) {
        if (x1 > right) return false;
        y2 = static_cast<int>(std::ceil(cross(y1, double(y2) - y1, right - x1, x2 - x1)));
        x2 = right;
    }
    if (y1 > y2) {
        std::swap(x1, x2);
        std::swap(y1, y2);
    }
    if (y1 < top) {
        if (y2 < top) return false;
        x1 = static_cast<int>(cross(x1, double(x2) - x1, top - y1, y2 - y1));
        y1 = top;
    }
    if (y2 > bottom) {
        if (y1 > bottom) return false;
        x2 = static_cast<int>(cross(x1, double(x2) - x1, bottom - y1, y2 - y1));
        y2 = bottom;
    }
    return true;
}

bool Beyond(double a, double b) {
    return a > b && !NearlyEqual(a, b);
}

} // namespace

bool ClipRectToRect(Rect& area, const Rect& clip) {
    if (Beyond(area.x, clip.Right()) || Beyond(clip.x, area.Right()) || Beyond(area.y, clip.Bottom()) ||
        Beyond(clip.y, area.Bottom()))
        return false;
    if (Beyond(clip.x, area.x)) {
        area.width -= clip.x - area.x;
        area.x = clip.x;
    }
    if (Beyond(area.Right(), clip.Right())) area.width -= area.Right() - clip.Right();
    if (Beyond(clip.y, area.y)) {
        area.height -= clip.y - area.y;
        area.y = clip.y;
    }
    if (Beyond(area.Bottom(), clip.Bottom())) area.height -= area.Bottom() - clip.Bottom();
    return true;
}

const Rect& Bitmap::PushClip(const Rect& area) {
    Rect clip = area;
    if (RoundCoordinate(clip.x) < 0) {
        clip.width += clip.x;
        clip.x = 0;
    }
    if (RoundCoordinate(clip.Right()) > width_ - 1) clip.SetRight(width_ - 1);
    if (RoundCoordinate(clip.y) < 0) {
        clip.height += clip.y;
        clip.y = 0;
    }
    if (RoundCoordinate(clip.Bottom()) > height_ - 1) clip.SetBottom(height_ - 1);
    clipStack_.push_back(clip_);
    return clip_ = clip;
}

void Bitmap::PopClip() {
    if (clipStack_.empty()) {
        clip_ = Rect(0, 0, width_, height_);
        return;
    }
    clip_ = clipStack_.back();
    clipStack_.pop_back();
}

ClipGuard::ClipGuard(Bitmap& bitmap, const Rect& area) : bitmap_(bitmap) {
    const Rect& present = bitmap.GetClipRectangle();
    Rect both = area;
    if (!bitmap.ClipRect(both)) both = {present.x, present.y, 0, 0};
    bitmap.PushClip(both);
}

PixelRect Bitmap::GetClipPixels() const {
    return PixelRect{static_cast<int>(clip_.x), static_cast<int>(clip_.y),
                     static_cast<int>(clip_.x + clip_.width), static_cast<int>(clip_.y + clip_.height)}
        .Intersected({0, 0, width_, height_});
}

bool Bitmap::ClipRect(Rect& area) const {
    return ClipRectToRect(area, clip_);
}

void Bitmap::DrawLine(double fromX, double fromY, double toX, double toY, const Colour& colour) {
    int x = static_cast<int>(fromX);
    int y = static_cast<int>(fromY);
    int endX = static_cast<int>(toX);
    int endY = static_cast<int>(toY);
    if (!ClipLine(clip_, x, y, endX, endY)) return;
    BitmapLock lock(*this);
    if (!lock) return;

    const PixelRect clip = GetClipPixels();
    const uint32_t pixel = ColourToPixel(colour);
    const auto set = [&] {
        if (x >= clip.left && x < clip.right && y >= clip.top && y < clip.bottom) SetPixel(x, y, pixel);
    };
    if (x == endX && y == endY) {
        set();
        return;
    }
    const int width = std::abs(endX - x);
    const int height = std::abs(endY - y);
    const int stepX = x < endX ? 1 : -1;
    const int stepY = y < endY ? 1 : -1;
    int error = width - height;
    while (x != endX || y != endY) {
        set();
        const int twice = 2 * error;
        if (twice > -height) {
            error -= height;
            x += stepX;
        }
        if (twice < width) {
            error += width;
            y += stepY;
        }
    }
}

void Bitmap::FillSpanX(const Rect& area, const Colour& colour) {
    Rect span = area;
    if (RoundCoordinate(span.width) < 0) {
        span.x += span.width;
        span.width = -span.width;
    }
    FillRect(span, colour);
}

void Bitmap::FillSpanY(const Rect& area, const Colour& colour) {
    Rect span = area;
    if (RoundCoordinate(span.height) < 0) {
        span.y += span.height;
        span.height = -span.height;
    }
    FillRect(span, colour);
}

void Bitmap::FillRect(const Rect& area, const Colour& colour, uint32_t mode, const BlitParams& params) {
    Rect cut = area;
    if (!ClipRect(cut) || RoundCoordinate(cut.width) < 1 || RoundCoordinate(cut.height) < 1) return;
    BitmapLock lock(*this);
    if (!lock) return;
    const int x = static_cast<int>(cut.x);
    const int y = static_cast<int>(cut.y);
    const PixelRect pixels =
        PixelRect{x, y, x + static_cast<int>(cut.width), y + static_cast<int>(cut.height)}.Intersected(
            GetClipPixels());
    const uint32_t pixel = ColourToPixel(colour);
    if (mode & BLIT_ALPHA && GetBytesPerPixel() > 1)
        FillWithOpacity(DrawingBuffer(), pixels, pixel, params.alpha);
    else
        FillArea(DrawingBuffer(), pixels, pixel);
    if (coverage_ && !(mode & BLIT_ALPHA) && !pixels.IsEmpty()) FillArea(*coverage_, pixels, 255);
}

void Bitmap::ReplacePixelValue(const Rect& area, uint32_t oldPixel, uint32_t& newPixel) {
    if (GetBytesPerPixel() < 2) return;
    if (newPixel == oldPixel) newPixel ^= GetBytesPerPixel() == 2 ? 7 : 1;
    BitmapLock lock(*this);
    if (!lock) return;
    const int x = static_cast<int>(area.x);
    const int y = static_cast<int>(area.y);
    ReplacePixels(
        DrawingBuffer(),
        PixelRect{x, y, x + static_cast<int>(area.width), y + static_cast<int>(area.height)}.Intersected(
            {0, 0, width_, height_}),
        oldPixel, newPixel);
}

} // namespace ambrel
