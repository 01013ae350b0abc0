#pragma once

#include "engine/display/PixelFilter.h"
#include "engine/display/PixelRect.h"
#include "engine/host/Geometry.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace ambrel {

class Bitmap;

/// What is shown of a picture, and how large.
struct PictureView {
    Rect whole; ///< what belongs together: all of the picture, or an item of a bank
    Rect area;  ///< the part that is shown
    int width;  ///< of that part on the screen
    int height;
    PixelFilter filter;
    bool flipX = false; ///< the whole is turned round first
    bool flipY = false;

    /// The part that is shown, as it lies in the picture before that is turned round.
    Rect AreaInPicture() const;
    /// Whether the picture itself can be shown.
    bool IsPlain() const;
    friend bool operator==(const PictureView&, const PictureView&) = default;
};

/// The view, reduced as sharp as it can be, but not turned. Null without memory. It is also made ahead, on
/// another thread.
std::unique_ptr<Bitmap> ReducePicture(const Bitmap& picture, const PictureView& view);

/// A picture as it is shown now. Its pixels flow into each other where they are larger than those of the
/// screen, and none is left out where they are smaller.
///
/// While the view changes all frames are made in one quick way; once it stands still, the sharpest one is.
class ScaledPicture {
public:
    ScaledPicture();
    ~ScaledPicture();

    /// The time is that of the frame, in milliseconds. `seen` is the part of the view that is on the screen.
    /// The bitmap holds at least that, and stays until the next call. Null without memory.
    const Bitmap* Show(const Bitmap& picture, const PictureView& view, const PixelRect& seen, int64_t time);
    /// Where it lies in the view.
    const PixelRect& Part() const { return part_; }
    /// Whether the next frames would be the same.
    bool IsSettled() const { return isSettled_; }
    /// The picture has other pixels now.
    void Forget();
    /// What ReducePicture has made of it before.
    void Give(std::unique_ptr<Bitmap> reduced, const PictureView& view);

private:
    /// Half as large as the one before, and multiplied by the coverage.
    struct Level {
        int width;
        int height;
        std::vector<uint32_t> pixels;
    };
    class Rows;

    void AddLevel(const Bitmap& picture, const PictureView& view);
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
