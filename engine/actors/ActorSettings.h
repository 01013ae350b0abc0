#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

// Settings that apply to the whole path of an actor. Copying, undo and the property pages use these
// structures as a whole, so they also work for new members.

/// The part of a picture that is visible.
struct PictureCrop {
    bool on = false;
    /// Positions of the left, top, right and bottom edge as fractions of the picture's size. `width` contains
    /// the position of the right edge, `height` that of the bottom edge.
    Rect edges{0, 0, 1, 1};

    friend bool operator==(const PictureCrop&, const PictureCrop&) = default;
};

struct ImageSettings {
    PictureCrop crop{};
    bool greyScale = false;
    uint32_t transparentTolerance = 0;
    bool flipX = false;
    bool flipY = false;

    // Settings for pictures with several frames, which are played as an animation. Frames are counted from 0.
    // In `endFrame` and `repeatFrame`, 0 means the last frame.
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
    /// Start and end of the played part of the film or sound, in units of 100 nanoseconds.
    int64_t rangeStart = 0;
    int64_t rangeEnd = 0;

    friend bool operator==(const MediaSettings&, const MediaSettings&) = default;
};

struct SoundSettings {
    bool loop = false;

    friend bool operator==(const SoundSettings&, const SoundSettings&) = default;
};

} // namespace ambrel
