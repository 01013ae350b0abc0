#pragma once

#include "engine/display/PixelFilter.h"
#include "engine/display/PixelRect.h"
#include "engine/host/Geometry.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace ambrel {

class Bitmap;

/// Which part of a picture is shown on the screen, and at which size.
struct PictureView {
    Rect whole; ///< area of the whole picture, or of one item in a picture bank
    Rect area;  ///< the visible part of `whole`
    int width;  ///< width of `area` on the screen
    int height;
    PixelFilter filter;
    /// True if the picture is mirrored horizontally; `area` refers to the mirrored picture.
    bool flipX = false;
    bool flipY = false;

    /// Returns the position of the visible part in the original picture, which is not mirrored.
    Rect VisiblePictureArea() const;
    /// True if the picture can be drawn without scaling, mirroring and colour changes.
    bool CanDrawPictureUnchanged() const;
    friend bool operator==(const PictureView&, const PictureView&) = default;
};

/// Returns a sharp, reduced copy of the visible part. The copy is not mirrored. Returns null if there is not
/// enough memory. Can be called on a background thread before the picture is shown.
std::unique_ptr<Bitmap> ReducePicture(const Bitmap& picture, const PictureView& view);

/// A picture scaled to its present size on the screen.
///
/// While the size or the visible part changes, a fast scaling method is used in each frame. When the changes
/// stop, a reduced picture is scaled once more with the sharpest method.
class ScaledPicture {
public:
    ScaledPicture();
    ~ScaledPicture();

    /// Returns a bitmap with the scaled picture. It contains at least the visible part `seen`. `time` is the
    /// time of the frame in milliseconds. The bitmap is valid until the next call. Returns null if there is
    /// not enough memory.
    const Bitmap* Show(const Bitmap& picture, const PictureView& view, const PixelRect& seen, int64_t time);
    /// Returns the part of the scaled picture that the last bitmap returned by Show contains.
    const PixelRect& Part() const { return part_; }
    /// True if the next frames will be identical, unless the picture or its size changes.
    bool IsScalingFinished() const { return isSettled_; }
    /// Must be called when the pixels of the picture have changed.
    void ResetAfterPictureChange();
    /// Uses a copy that ReducePicture has calculated in advance, so that Show need not calculate it.
    void SetReducedCopy(std::unique_ptr<Bitmap> reduced, const PictureView& view);

private:
    /// A copy of the picture in half the size of the previous copy in the list. Its colours are multiplied by
    /// the opacity.
    struct Level {
        int width;
        int height;
        std::vector<uint32_t> pixels;
    };
    class Rows;

    void AddHalfSizeCopy(const Bitmap& picture, const PictureView& view);
    bool Stretch(const Bitmap& picture, const PictureView& view, const PixelRect& part);

    std::unique_ptr<Bitmap> shown_;
    PixelRect part_;
    PictureView view_{};
    bool isSettled_ = false;
    int64_t changed_ = 0;
    std::vector<Level> levels_;
    std::unique_ptr<Bitmap> reduced_;
    PictureView reducedView_{};
};

} // namespace ambrel
