#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

// Settings that apply to the whole path of an actor. Copying, undo and the property pages handle complete
// structures, so they also work for members that are added later.

/// The part of a picture that is visible.
struct PictureCrop {
    bool on = false;
    /// Position of the visible part, as fractions of the picture's size. Unlike in other rectangles, `width`
    /// is the position of the right edge, and `height` that of the bottom edge.
    Rect edges{0, 0, 1, 1};

    friend bool operator==(const PictureCrop&, const PictureCrop&) = default;
};

struct ImageSettings {
    PictureCrop crop{};
    bool greyScale = false;
    uint32_t transparentTolerance = 0;
    bool flipX = false;
    bool flipY = false;

    // Settings for pictures with several frames, which are played as an animation. The first frame has the
    // number 0. If `endFrame` or `repeatFrame` is 0, it means the last frame.
    bool loop = true;
    bool pingPong = false;
    uint32_t startFrame = 0;
    uint32_t repeatFrame = 0;
    uint32_t endFrame = 0;

    friend bool operator==(const ImageSettings&, const ImageSettings&) = default;
};

struct MediaSettings {
    PictureCrop crop{};
    bool loop = true;
    /// The part of the film or sound that is played. Times are in units of 100 nanoseconds.
    int64_t rangeStart = 0;
    int64_t rangeEnd = 0;

    friend bool operator==(const MediaSettings&, const MediaSettings&) = default;
};

struct SoundSettings {
    bool loop = false;

    friend bool operator==(const SoundSettings&, const SoundSettings&) = default;
};

} // namespace ambrel
