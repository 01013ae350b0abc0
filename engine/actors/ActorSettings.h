#pragma once

#include "engine/host/Geometry.h"

#include <cstdint>

namespace ambrel {

// What the author sets for an actor's whole path. Copies, undo and the property bars take these structs as a
// whole: a new member needs no mention there.

/// The part of a picture that is seen.
struct PictureCrop {
    bool on = false;
    /// Fractions of the picture: x left, y top, width right, height bottom.
    Rect edges{0, 0, 1, 1};

    friend bool operator==(const PictureCrop&, const PictureCrop&) = default;
};

struct ImageSettings {
    PictureCrop crop{};
    bool greyScale = false;
    uint32_t transparentTolerance = 0;
    bool flipX = false;
    bool flipY = false;

    // The animation of a bank. Frames count from 0; an end or repeat frame of 0 means the last one.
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
    /// Cut-in and cut-out in units of 100 nanoseconds.
    int64_t rangeStart = 0;
    int64_t rangeEnd = 0;

    friend bool operator==(const MediaSettings&, const MediaSettings&) = default;
};

struct SoundSettings {
    bool loop = false;

    friend bool operator==(const SoundSettings&, const SoundSettings&) = default;
};

} // namespace ambrel
