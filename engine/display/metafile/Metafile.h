#pragma once

#include "engine/display/Bitmap.h"

#include <memory>
#include <vector>

namespace ambrel {

/// A picture made of drawing commands, in one of the three forms of Windows metafiles.
class Metafile {
public:
    /// Null when the bytes hold none.
    static std::unique_ptr<Metafile> Read(std::vector<uint8_t> bytes);

    /// Hundredths of a millimetre.
    int Width() const { return width_; }
    int Height() const { return height_; }

    /// Draws the picture stretched over the area.
    void Play(Bitmap& bitmap, const Rect& area) const;

private:
    Metafile() = default;
    bool ReadEnhanced();
    bool ReadPlain(size_t start);
    bool ReadPlaceable();

    std::vector<uint8_t> bytes_;
    bool enhanced_ = false;
    size_t records_ = 0; ///< where they start
    int width_ = 1000;
    int height_ = 1000;
    /// What fills the area: device pixels of enhanced metafiles, logical units of the others.
    Rect frame_{0, 0, 1000, 1000};
};

/// Null when the file cannot be opened or is no metafile.
std::unique_ptr<Metafile> LoadMetafile(const WString& name);

} // namespace ambrel
