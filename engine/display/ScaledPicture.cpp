#include "engine/display/ScaledPicture.h"

#include "engine/display/Bitmap.h"
#include "engine/display/PixelOps.h"
#include "engine/display/PixelRows.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace ambrel {

namespace {

/// Milliseconds without a change after which the sharpest scaling method is used. A single unchanged frame is
/// not enough, because a slowly moving picture may stay at the same pixels for several frames.
constexpr int64_t SettlingTime = 400;
/// If the scaled picture has more pixels than this, only its visible part is calculated.
constexpr int64_t MostKept = 8 << 20;

/// Reads `count` pixels of a row, starting at column `x`, and applies the colour changes chosen by the
/// author.
void ReadFiltered(const Bitmap& picture, int x, int y, int count, const PixelFilter& filter, uint32_t* out) {
    static thread_local std::vector<uint32_t> row;
    row.resize(picture.GetWidth());
    picture.ReadRow(y, row.data());
    const uint32_t* pixels = row.data() + x;
    if (const uint8_t* coverage = picture.GetPixelOpacityRow(y)) {
        for (int i = 0; i < count; ++i) out[i] = pixels[i] | uint32_t{coverage[x + i]} << 24;
    } else {
        for (int i = 0; i < count; ++i) out[i] = pixels[i] | 0xFF000000;
    }
    filter.Apply(out, count);
}

/// Halves the size of a picture: calculates four pixels from eight pixels of one row and eight of the row
/// below.
void HalveBlocks(uint32_t* out, const uint32_t* above, const uint32_t* below) {
    const Block a = LoadBlock(above), b = LoadBlock(above + 4), c = LoadBlock(below),
                d = LoadBlock(below + 4);
    const auto halved = [](Block left, Block right) {
        return (__builtin_shufflevector(left, right, 0, 1, 4, 5, 8, 9, 12, 13) +
                __builtin_shufflevector(left, right, 2, 3, 6, 7, 10, 11, 14, 15) + 2) >>
               2;
    };
    const Block low = halved((a & 0xFF) + (c & 0xFF), (b & 0xFF) + (d & 0xFF));
    const Block high = halved((a >> 8) + (c >> 8), (b >> 8) + (d >> 8));
    StoreBlock(out, low | high << 8);
}

/// Writes a row of pixels into the bitmap. If an opaque pixel has exactly the transparent colour, it is
/// changed slightly, so that it stays visible.
void WritePixels(Bitmap& bitmap, int y, uint32_t* row, const PixelFilter& filter) {
    const int width = bitmap.GetWidth();
    if (uint8_t* coverage = bitmap.GetPixelOpacityRow(y)) {
        // Smallest change of a colour that is visible in every pixel format.
        constexpr uint32_t NextShade = 0x000008;
        for (int x = 0; x < width; ++x) {
            coverage[x] = static_cast<uint8_t>(row[x] >> 24);
            if (filter.keyReach > 0 && (row[x] & 0xFFFFFF) == filter.key) row[x] ^= NextShade;
        }
    }
    WriteRow(bitmap.GetPixelFormat(), bitmap.GetPixelAddress(0, y), row, width);
}

/// Creates the bitmap or changes its size. Returns false if there is not enough memory.
bool MakeRoom(std::unique_ptr<Bitmap>& bitmap, int width, int height) {
    if (!bitmap || bitmap->HasLostPixels()) {
        bitmap = std::make_unique<Bitmap>();
        if (!bitmap->Create({.width = width, .height = height})) bitmap.reset();
    } else if (!bitmap->SetSize(width, height)) {
        bitmap.reset();
    }
    return bitmap != nullptr;
}

/// Tells how one pixel of the scaled picture is mixed in one direction: from up to three neighbouring source
/// pixels.
struct CoveredPixels {
    int pixels[3];
    uint8_t second; ///< weight of the second pixel when it is mixed with the first, out of 256
    uint8_t third;  ///< weight of the third pixel when it is mixed with the result, out of 256
};

/// Calculates for one direction (horizontal or vertical) which source pixels belong to each pixel of the
/// scaled picture. The source is the original picture or a reduced copy.
struct PixelLine {
    /// Position in the source at which the scaled picture begins. `step` is the number of source pixels for
    /// each pixel of the scaled picture.
    double start;
    double step;
    int length; ///< number of pixels of the scaled picture
    bool isFlipped;
    int count; ///< number of source pixels

    CoveredPixels At(int at) const {
        if (isFlipped) at = length - 1 - at;
        const double middle = start + (at + 0.5) * step;
        const double half = std::clamp(step, 1.0, 2.0) / 2, least = 1.0 / 256;
        // Pixels beside a cropped area must not be mixed into its edges.
        const double begin = std::clamp(start, 0.0, count - least),
                     end = std::min(start + length * step, double(count));
        const double from = std::clamp(middle - half, begin, std::max(begin, end - least));
        const double to = std::clamp(middle + half, from + least, std::max(end, from + least));
        const int first = static_cast<int>(from);
        const double next = std::clamp(to - first - 1, 0.0, 1.0), last = std::max(to - first - 2, 0.0);
        const auto weight = [](double part) { return static_cast<uint8_t>(std::min(part * 256, 255.0)); };
        return {{first, std::min(first + 1, count - 1), std::min(first + 2, count - 1)},
                weight(next / (to - from - last)),
                weight(last / (to - from))};
    }
};

/// Scales a row of source pixels horizontally. The result begins at column `left` of the scaled picture.
class RowMixer {
public:
    RowMixer(const PixelLine& line, int left, int width) : columns_(width), seconds_(width), thirds_(width) {
        for (int i = 0; i < width; ++i) {
            columns_[i] = line.At(left + i);
            seconds_[i] = columns_[i].second;
            thirds_[i] = columns_[i].third;
        }
        hasThirds_ = std::ranges::any_of(thirds_, [](uint8_t weight) { return weight > 0; });
        first = std::min(columns_.front().pixels[0], columns_.back().pixels[0]);
        count = std::max(columns_.front().pixels[2], columns_.back().pixels[2]) + 1 - first;
    }

    /// Calculates one row. `row` contains the source pixels from number `first` on. `picked` is memory for
    /// temporary values.
    void Mix(const uint32_t* row, std::vector<uint32_t>& mixed, std::vector<uint32_t>& picked) const {
        const auto pick = [&](std::vector<uint32_t>& to, int pixel) {
            for (size_t i = 0; i < columns_.size(); ++i) to[i] = row[columns_[i].pixels[pixel] - first];
        };
        const auto add = [&](int pixel, const std::vector<uint8_t>& weights) {
            pick(picked, pixel);
            MixRow(ByteChannels<uint32_t>(), mixed.data(), picked.data(), mixed.data(), weights.data(),
                   static_cast<int>(columns_.size()));
        };
        pick(mixed, 0);
        add(1, seconds_);
        if (hasThirds_) add(2, thirds_);
    }

    int first; ///< number of the first source pixel that is mixed
    int count;

private:
    std::vector<CoveredPixels> columns_;
    std::vector<uint8_t> seconds_, thirds_;
    bool hasThirds_;
};

} // namespace

Rect PictureView::VisiblePictureArea() const {
    Rect place = area;
    if (flipX) place.x = 2 * whole.x + whole.width - area.x - area.width;
    if (flipY) place.y = 2 * whole.y + whole.height - area.y - area.height;
    return place;
}

bool PictureView::CanDrawPictureUnchanged() const {
    // Drawing functions can treat one colour as transparent. This is enough if `keyReach` is 0 or 1. With
    // larger values, several colours are transparent, so a scaled copy is needed.
    return !filter.greyScale && filter.keyReach <= 1 && !flipX && !flipY && NearlyEqual(area.width, width) &&
           NearlyEqual(area.height, height);
}

std::unique_ptr<Bitmap> ReducePicture(const Bitmap& picture, const PictureView& view) {
    const Rect area = view.VisiblePictureArea();
    const int x = static_cast<int>(area.x), y = static_cast<int>(area.y);
    const int fromWidth = std::min(std::max(static_cast<int>(area.width), 1), picture.GetWidth() - x);
    const int fromHeight = std::min(std::max(static_cast<int>(area.height), 1), picture.GetHeight() - y);
    const int width = std::min(view.width, fromWidth), height = std::min(view.height, fromHeight);
    if (width < 1 || height < 1) return nullptr;
    const PixelFilter& filter = view.filter;
    std::unique_ptr<Bitmap> reduced;
    if (filter.keyReach == 0) {
        reduced = picture.CreateReducedCopy(area, width, height);
        if (!reduced || filter.HasNoEffect()) return reduced;
        const BitmapLock lock(*reduced);
        std::vector<uint32_t> row(width);
        for (int line = 0; lock && line < height; ++line) {
            ReadFiltered(*reduced, 0, line, width, filter, row.data());
            WritePixels(*reduced, line, row.data(), filter);
        }
        return reduced;
    }
    reduced = std::make_unique<Bitmap>();
    if (!reduced->Create({.width = width, .height = height})) return nullptr;
    reduced->SetPixelOpacityEnabled(true);
    const BitmapLock lock(*reduced);
    if (!lock || !reduced->HasPixelOpacity()) return nullptr;
    AverageRows(
        {fromWidth, fromHeight, width, height, {0, 0, width, height}, true},
        [&](int line, uint32_t* row) { ReadFiltered(picture, x, y + line, fromWidth, filter, row); },
        [&](int line, const uint32_t* row) {
            std::vector<uint32_t> own(row, row + width);
            WritePixels(*reduced, line, own.data(), filter);
        });
    return reduced;
}

/// Reads rows of the original picture or of a reduced copy.
class ScaledPicture::Rows {
public:
    Rows(const Bitmap& picture, const PictureView& view, const Level* level)
        : picture_(picture), filter_(view.filter), x_(static_cast<int>(view.whole.x)),
          y_(static_cast<int>(view.whole.y)), level_(level) {
        width = level ? level->width : std::min(static_cast<int>(view.whole.width), picture.GetWidth() - x_);
        height =
            level ? level->height : std::min(static_cast<int>(view.whole.height), picture.GetHeight() - y_);
    }

    /// Returns a row of pixels. The pointer is valid until two other rows have been requested.
    const uint32_t* At(int y) {
        if (level_) return &level_->pixels[size_t(y) * width];
        for (const Row& row : read_)
            if (row.y == y) return row.pixels.data();
        Row& row = read_[oldest_];
        oldest_ = (oldest_ + 1) % std::size(read_);
        row.y = y;
        row.pixels.resize(width);
        ReadFiltered(picture_, x_, y_ + y, width, filter_, row.pixels.data());
        if (picture_.HasPixelOpacity() || filter_.keyReach > 0)
            MultiplyColoursByOpacity(row.pixels.data(), width);
        return row.pixels.data();
    }

    int width;
    int height;

private:
    struct Row {
        int y = -1;
        std::vector<uint32_t> pixels;
    };

    const Bitmap& picture_;
    const PixelFilter filter_;
    const int x_;
    const int y_;
    const Level* level_;
    Row read_[3];
    size_t oldest_ = 0;
};

ScaledPicture::ScaledPicture() = default;
ScaledPicture::~ScaledPicture() = default;

void ScaledPicture::AddHalfSizeCopy(const Bitmap& picture, const PictureView& view) {
    const Level* larger = levels_.empty() ? nullptr : &levels_.back();
    const Rows size(picture, view, larger);
    Level level{(size.width + 1) / 2, (size.height + 1) / 2, {}};
    level.pixels.resize(size_t(level.width) * level.height);
    const auto make = [&](const PixelRect& part) {
        Rows rows(picture, view, larger);
        for (int y = part.top; y < part.bottom; ++y) {
            const uint32_t* above = rows.At(2 * y);
            const uint32_t* below = rows.At(std::min(2 * y + 1, rows.height - 1));
            uint32_t* out = &level.pixels[size_t(y) * level.width];
            int x = 0;
            for (; x + 4 <= rows.width / 2; x += 4) HalveBlocks(out + x, above + 2 * x, below + 2 * x);
            for (; x < level.width; ++x) {
                const int second = std::min(2 * x + 1, rows.width - 1);
                const uint32_t left[] = {above[2 * x], above[second], 0, 0, 0, 0, 0, 0};
                const uint32_t right[] = {below[2 * x], below[second], 0, 0, 0, 0, 0, 0};
                uint32_t four[4];
                HalveBlocks(four, left, right);
                out[x] = four[0];
            }
        }
    };
    ProcessRowsInParallel({0, 0, level.width, level.height}, int64_t{size.width} * size.height, make);
    levels_.push_back(std::move(level));
}

/// Calculates a part of the scaled picture. If the picture is reduced, starts from a copy that is at most
/// twice as large as the result.
bool ScaledPicture::Stretch(const Bitmap& picture, const PictureView& view, const PixelRect& part) {
    const Rect area = view.VisiblePictureArea();
    const double stepX = area.width / view.width, stepY = area.height / view.height;
    const auto levelFor = [](double step) { return step < 2 ? 0 : std::ilogb(step); };
    // Number of times the picture is halved before it is scaled. It depends on the direction in which the
    // picture is reduced most, but is at most one more than the other direction needs. Otherwise, the picture
    // would be blurred in the other direction.
    const int wanted = std::min(levelFor(std::max(stepX, stepY)), levelFor(std::min(stepX, stepY)) + 1);
    while (static_cast<int>(levels_.size()) < wanted) AddHalfSizeCopy(picture, view);
    const Level* level = wanted > 0 ? &levels_[wanted - 1] : nullptr;
    const Rows size(picture, view, level);

    const int width = part.Width();
    if (!MakeRoom(shown_, width, part.Height())) return false;
    const bool isSeeThrough = picture.HasPixelOpacity() || view.filter.keyReach > 0;
    shown_->SetPixelOpacityEnabled(isSeeThrough);
    const BitmapLock lock(*shown_);
    if (!lock || shown_->HasPixelOpacity() != isSeeThrough) return false;

    const double scale = std::ldexp(1, wanted);
    const PixelLine across{(area.x - view.whole.x) / scale, stepX / scale, view.width, view.flipX,
                           size.width};
    const PixelLine down{(area.y - view.whole.y) / scale, stepY / scale, view.height, view.flipY,
                         size.height};
    const RowMixer mixer(across, part.left, width);
    const auto make = [&](const PixelRect& piece) {
        Rows rows(picture, view, level);
        std::vector<uint32_t> line(mixer.count), mixed(width), picked(width);
        std::vector<uint8_t> weights(mixer.count);
        for (int y = piece.top; y < piece.bottom; ++y) {
            const CoveredPixels covered = down.At(y);
            const uint32_t* row = rows.At(covered.pixels[0]) + mixer.first;
            const auto add = [&](int pixel, uint8_t weight) {
                if (weight == 0) return;
                std::ranges::fill(weights, weight);
                MixRow(ByteChannels<uint32_t>(), line.data(), rows.At(pixel) + mixer.first, row,
                       weights.data(), mixer.count);
                row = line.data();
            };
            add(covered.pixels[1], covered.second);
            add(covered.pixels[2], covered.third);
            mixer.Mix(row, mixed, picked);
            if (isSeeThrough) DivideColoursByOpacity(mixed.data(), width);
            WritePixels(*shown_, y - part.top, mixed.data(), view.filter);
        }
    };
    ProcessRowsInParallel(part, int64_t{part.Width()} * part.Height() * 2, make);
    return true;
}

const Bitmap* ScaledPicture::Show(const Bitmap& picture, const PictureView& view, const PixelRect& seen,
                                  int64_t time) {
    const bool isSame = shown_ && !shown_->HasLostPixels() && view == view_;
    const bool isHere = isSame && seen.Intersected(part_) == seen;
    if (isHere && isSettled_) return shown_.get();
    if (!isSame) {
        // Remember the time of the change, because a fast scaling method is used for a moment after it. Do
        // not do this when the picture appears for the first time, so that it is sharp at once.
        if (shown_) changed_ = time;
        if (view.whole != view_.whole || view.filter != view_.filter) levels_.clear();
        view_ = view;
    }
    const bool isMoving = changed_ != 0 && time - changed_ < SettlingTime;
    if (isHere && isMoving) return shown_.get();

    const PixelRect all{0, 0, view.width, view.height};
    const bool isKept = int64_t{view.width} * view.height <= MostKept;
    part_ = isMoving || !isKept ? seen.Intersected(all) : all;
    // An enlarged picture is finished at once, because there is no sharper method for it.
    const bool isEnlarged = view.width >= view.area.width && view.height >= view.area.height;
    isSettled_ = !isMoving || isEnlarged;
    if (part_.IsEmpty()) return nullptr;
    if (isMoving || !isKept || isEnlarged) return Stretch(picture, view, part_) ? shown_.get() : nullptr;

    levels_.clear();
    std::unique_ptr<Bitmap> reduced =
        reduced_ && reducedView_ == view ? std::move(reduced_) : ReducePicture(picture, view);
    reduced_.reset();
    if (!reduced) return nullptr;
    const int width = reduced->GetWidth(), height = reduced->GetHeight();
    if (!view.flipX && !view.flipY && width == view.width && height == view.height) {
        shown_ = std::move(reduced);
        return shown_.get();
    }
    const Rect whole(0, 0, width, height);
    PictureView rest{whole, whole, view.width, view.height, {}, view.flipX, view.flipY};
    const bool isMade = Stretch(*reduced, rest, part_);
    levels_.clear();
    return isMade ? shown_.get() : nullptr;
}

void ScaledPicture::ResetAfterPictureChange() {
    levels_.clear();
    reduced_.reset();
    view_ = {};
}

void ScaledPicture::SetReducedCopy(std::unique_ptr<Bitmap> reduced, const PictureView& view) {
    reduced_ = std::move(reduced);
    reducedView_ = view;
}

} // namespace ambrel
