#pragma once

#include "engine/display/Bitmap.h"

#include <memory>
#include <vector>

namespace ambrel {

/// A vector drawing in one of the three Windows metafile formats.
class Metafile {
public:
    /// Reads a vector drawing. Returns null if the data are not a metafile.
    static std::unique_ptr<Metafile> Read(std::vector<uint8_t> bytes);

    /// Width and height of the drawing, in hundredths of a millimetre.
    int Width() const { return width_; }
    int Height() const { return height_; }

    /// Draws the vector picture, stretched to `area`.
    void Play(Bitmap& bitmap, const Rect& area) const;

private:
    Metafile() = default;
    bool ReadEnhancedHeader();
    bool ReadStandardHeader(size_t start);
    bool ReadPlaceableHeader();

    std::vector<uint8_t> bytes_;
    bool enhanced_ = false;
    size_t records_ = 0; ///< position of the first drawing command in the file
    int width_ = 1000;
    int height_ = 1000;
    /// Part of the drawing that is shown: in device pixels for enhanced metafiles, in logical units for
    /// others.
    Rect frame_{0, 0, 1000, 1000};
};

/// Loads a vector drawing. Returns null if the file cannot be opened or is not a metafile.
std::unique_ptr<Metafile> LoadMetafile(const WString& name);

} // namespace ambrel
