#include "engine/display/Bitmap.h"

namespace ambrel {

namespace {

/// Draws a line of dashes and gaps of equal length. `phase` is the point of the pattern at which the line
/// begins. By changing it, the dashes can be made to move. If the second colour is black, the gaps are not
/// drawn.
class DashPen {
public:
    DashPen(Bitmap& bitmap, int dashLength, int phase, const Colour& first, const Colour& second)
        : bitmap_(bitmap), length_(std::max(1, dashLength)),
          counter_(((phase % length_) + length_) % length_),
          inDash_(((phase % (2 * length_)) + 2 * length_) % (2 * length_) < length_),
          first_(bitmap.ColourToPixel(first)), second_(bitmap.ColourToPixel(second)) {}

    void Draw(int x, int y) {
        if (inDash_)
            bitmap_.SetPixel(x, y, first_);
        else if (second_ != 0)
            bitmap_.SetPixel(x, y, second_);
        if (++counter_ == length_) {
            counter_ = 0;
            inDash_ = !inDash_;
        }
    }
    int Phase() const { return (inDash_ ? 0 : length_) + counter_; }

private:
    Bitmap& bitmap_;
    const int length_;
    int counter_;
    bool inDash_;
    const uint32_t first_;
    const uint32_t second_;
};

} // namespace

int Bitmap::DrawDashedHLine(const Rect& line, int dashLength, int phase, const Colour& first,
                            const Colour& second) {
    Rect cut = line;
    if (RoundCoordinate(cut.width) < 0) {
        cut.x += cut.width;
        cut.width = -cut.width;
    }
    if (GetBytesPerPixel() < 2 || !ClipRect(cut)) return -1;
    BitmapLock lock(*this);
    DashPen pen(*this, dashLength, phase, first, second);
    const int x = static_cast<int>(cut.x);
    for (int i = 0; i < static_cast<int>(cut.width); ++i) pen.Draw(x + i, static_cast<int>(cut.y));
    return pen.Phase();
}

int Bitmap::DrawDashedVLine(const Rect& line, int dashLength, int phase, const Colour& first,
                            const Colour& second) {
    Rect cut = line;
    if (RoundCoordinate(cut.height) < 0) {
        cut.y += cut.height;
        cut.height = -cut.height;
    }
    if (GetBytesPerPixel() < 2 || !ClipRect(cut)) return -1;
    BitmapLock lock(*this);
    DashPen pen(*this, dashLength, phase, first, second);
    const int y = static_cast<int>(cut.y);
    for (int i = 0; i < static_cast<int>(cut.height); ++i) pen.Draw(static_cast<int>(cut.x), y + i);
    return pen.Phase();
}

/// The top and right lines are drawn clockwise. The bottom and left lines are drawn in the opposite
/// direction, with the mirrored phase. So if `phase` changes, all dashes move around the rectangle in one
/// direction.
int Bitmap::DrawDashedRect(const Rect& area, int dashLength, int phase, const Colour& first,
                           const Colour& second, int skip) {
    BitmapLock lock(*this);
    const auto next = [phase](int end) { return end < 0 ? phase : end; };
    int current = phase;
    if (!(skip & 1))
        current = next(DrawDashedHLine({area.x, area.y, area.width, 1}, dashLength, current, first, second));
    if (!(skip & 2))
        current =
            next(DrawDashedVLine({area.Right(), area.y, 1, area.height}, dashLength, current, first, second));
    current = 2 * dashLength - current;
    if (!(skip & 4))
        current =
            next(DrawDashedHLine({area.x, area.Bottom(), area.width, 1}, dashLength, current, first, second));
    if (!(skip & 8))
        current = next(DrawDashedVLine({area.x, area.y, 1, area.height}, dashLength, current, first, second));
    return current;
}

} // namespace ambrel
