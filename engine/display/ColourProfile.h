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
    /// Uses an ICC colour profile. `picture` is the name of the picture file. If the profile differs from
    /// sRGB, HasDifferentFileColours returns true for this name.
    ColourProfile(std::span<const uint8_t> icc, const WString& picture);
    /// True if the Exif data mark the picture as Adobe RGB. Cameras do this instead of storing a profile.
    static bool IsAdobeRgb(std::span<const uint8_t> exif);
    static ColourProfile AdobeRgbColourProfile(const WString& picture);
    /// Returns the colour profile that ReadProfile finds in the file.
    static ColourProfile ReadProfileOfPicture(VeltroFile& file, const WString& picture);
    /// Returns a profile for pictures in the printing colours CMYK. In most files, the values are inverted:
    /// 255 means no ink.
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

/// While this object exists, pictures loaded on this thread keep the colours stored in the file. Otherwise,
/// colours are converted to those of the screen. A picture with a transparent colour must not be converted,
/// because the transparent colour would no longer match.
class UseFileColours {
public:
    explicit UseFileColours(bool on);
    ~UseFileColours();
    UseFileColours(const UseFileColours&) = delete;
    UseFileColours& operator=(const UseFileColours&) = delete;

private:
    const bool before_;
};

/// True if the colours in the file of a loaded picture differ from those on the screen, because the file has
/// a colour profile.
bool HasDifferentFileColours(const WString& picture);

} // namespace ambrel
