#pragma once

#include "engine/display/metafile/MetafileCanvas.h"

#include <cstring>

namespace ambrel {

/// The bytes of one drawing command in a metafile. Reading beyond their end returns 0.
class MetafileRecord {
public:
    explicit MetafileRecord(std::span<const uint8_t> bytes) : bytes_(bytes) {}

    template <typename T>
    T At(size_t offset) const {
        T value = 0;
        if (offset <= bytes_.size() && sizeof(T) <= bytes_.size() - offset)
            std::memcpy(&value, bytes_.data() + offset, sizeof(T));
        return value;
    }
    std::span<const uint8_t> Part(size_t offset, size_t size) const {
        if (offset > bytes_.size()) return {};
        return bytes_.subspan(offset, std::min(size, bytes_.size() - offset));
    }
    size_t Size() const { return bytes_.size(); }

    /// Reads a colour. Its first byte is red.
    Colour ReadColourAt(size_t offset) const {
        return Colour(At<uint8_t>(offset), At<uint8_t>(offset + 1), At<uint8_t>(offset + 2));
    }

private:
    std::span<const uint8_t> bytes_;
};

// Functions for pens, brushes and shapes that are used by both metafile formats.
MetafilePen MakePen(uint32_t style, double width, const Colour& colour);
MetafileBrush MakeBrush(uint32_t style, const Colour& colour, int hatch);
Shape RectangleShape(const Rect& area);
Shape EllipseShape(const Rect& area);
Shape RoundRectShape(const Rect& area, double cornerWidth, double cornerHeight);

enum class ArcEnds { Open, Chord, Pie };
/// Returns a part of the ellipse that fills `area`. The part runs anticlockwise. It begins in the direction
/// of `start` and ends in the direction of `end`, as seen from the centre.
Shape ArcShape(const Rect& area, ShapePoint start, ShapePoint end, ArcEnds ends);

void PlayWindowsMetafile(std::span<const uint8_t> records, MetafileCanvas& canvas);
void PlayEnhancedMetafile(std::span<const uint8_t> records, MetafileCanvas& canvas);

} // namespace ambrel
