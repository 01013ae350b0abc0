#pragma once

#include "engine/host/WString.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace ambrel {

class VeltroFile;

/// Turns the colours that a picture file means into those of the screen, which are sRGB.
class ColourProfile {
public:
    ColourProfile() = default;
    /// Of an ICC profile; the picture's name is remembered where its colours are others.
    ColourProfile(std::span<const uint8_t> icc, const WString& picture);
    /// Cameras write no profile for Adobe RGB, but a note among their Exif data.
    static bool IsAdobeRgb(std::span<const uint8_t> exif);
    static ColourProfile AdobeRgb(const WString& picture);
    /// Of what ReadProfile finds.
    static ColourProfile OfFile(VeltroFile& file, const WString& picture);
    /// For pixels that are four inks instead, cyan first. Mostly they are `inverted`: 255 is no ink at all.
    static ColourProfile OfInks(std::span<const uint8_t> icc, bool inverted, const WString& picture);

    bool IsNone() const { return !transform_; }
    /// Pixels are 0xAARRGGBB; the highest byte stays. Does nothing where the colours are the same.
    void Convert(uint32_t* pixels, int count) const;

private:
    ColourProfile(void* profile, uint32_t colourSpace, uint32_t pixels, const WString& picture);

    std::shared_ptr<void> transform_;
};

/// The ICC profile of a TIFF, WebP, Photoshop or JPEG 2000 file in red, green and blue. Empty for any other
/// file.
std::vector<uint8_t> ReadProfile(VeltroFile& file);

/// While one lives, its thread reads the colours as they are in the files: colour keys are compared with
/// them.
class KeepOwnColours {
public:
    explicit KeepOwnColours(bool on);
    ~KeepOwnColours();
    KeepOwnColours(const KeepOwnColours&) = delete;
    KeepOwnColours& operator=(const KeepOwnColours&) = delete;

private:
    const bool before_;
};

/// Whether a picture that has been read has other colours in its file than on the screen.
bool HasOwnColours(const WString& picture);

} // namespace ambrel
