#pragma once

#include "engine/host/WString.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace ambrel {

class VeltroFile;

/// Converts the colours of a picture file to those of the screen (sRGB).
class ColourProfile {
public:
    ColourProfile() = default;
    /// Creates the conversion for an ICC colour profile. If the profile differs from sRGB,
    /// HasDifferentFileColours returns true for the file `picture` from then on.
    ColourProfile(std::span<const uint8_t> icc, const WString& picture);
    /// True if the Exif data mark the picture as Adobe RGB. Cameras do this instead of storing a profile.
    static bool IsAdobeRgb(std::span<const uint8_t> exif);
    static ColourProfile AdobeRgbColourProfile(const WString& picture);
    /// Returns the colour profile that is embedded in the file; see ReadProfile.
    static ColourProfile ReadProfileOfPicture(VeltroFile& file, const WString& picture);
    /// Returns the conversion for pictures with the printing colours CMYK. Usually, `inverted` is true: 255
    /// means no ink.
    static ColourProfile CmykProfileForPicture(std::span<const uint8_t> icc, bool inverted,
                                               const WString& picture);

    bool HasNoEffect() const { return !transform_; }
    /// Converts pixels of the form 0xAARRGGBB and does not change AA. Does nothing if no conversion is
    /// needed.
    void Convert(uint32_t* pixels, int count) const;

private:
    ColourProfile(void* profile, uint32_t colourSpace, uint32_t pixels, const WString& picture);

    std::shared_ptr<void> transform_;
};

/// Returns the ICC colour profile that is embedded in an RGB picture (TIFF, WebP, Photoshop or JPEG 2000).
/// Empty if there is none.
std::vector<uint8_t> ReadProfile(VeltroFile& file);

/// While this object exists, pictures loaded on this thread keep the colours stored in the file. Needed if
/// one colour is transparent: after a conversion to the colours of the screen, it would no longer be
/// recognised.
class UseFileColours {
public:
    explicit UseFileColours(bool on);
    ~UseFileColours();
    UseFileColours(const UseFileColours&) = delete;
    UseFileColours& operator=(const UseFileColours&) = delete;

private:
    const bool before_;
};

/// True if the colours on the screen differ from those stored in this picture file, because the file contains
/// a colour profile. Only known after the picture was loaded.
bool HasDifferentFileColours(const WString& picture);

} // namespace ambrel
