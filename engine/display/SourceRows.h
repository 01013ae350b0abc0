#pragma once

#include "engine/display/Blits.h"

#include <vector>

namespace ambrel {

/// Reads the rows of a source area from top to bottom. They are scaled to the width and height of the
/// destination area.
template <typename Pixel>
class SourceRows {
public:
    /// `endToEnd` is true for opaque copies of pictures with a transparent colour. The first and last pixels
    /// of the source are then also the first and last pixels of the destination.
    SourceRows(const Surface& surface, const BlitAreas& areas, bool endToEnd = false)
        : surface_(surface), source_(areas.source), row_(areas.source.top) {
        const int columns = areas.dest.Width();
        const int rows = areas.dest.Height();
        if (columns == source_.Width() && rows == source_.Height()) return;
        stepY_ = Step(source_.Height() - endToEnd, rows - endToEnd);
        const int64_t step = Step(source_.Width() - endToEnd, columns - endToEnd);
        columns_.resize(columns);
        for (int i = 0; i < columns; ++i)
            columns_[i] =
                source_.left + static_cast<int>(std::min<int64_t>(i * step >> 16, source_.Width() - 1));
        stretched_.resize(columns);
    }

    const Pixel* Next() {
        const auto* pixels = reinterpret_cast<const Pixel*>(surface_.Row(std::min(row_, source_.bottom - 1)));
        if (columns_.empty()) {
            ++row_;
            return pixels + source_.left;
        }
        if (row_ != stretchedRow_) {
            for (size_t i = 0; i < columns_.size(); ++i) stretched_[i] = pixels[columns_[i]];
            stretchedRow_ = row_;
        }
        // The unit of `stepY_` is 1/65536 of a row, but 65535 units count as a row here. Existing
        // presentations rely on this way of rounding.
        errorY_ += stepY_;
        if (errorY_ > 65535) {
            const int64_t skipped = (errorY_ - 1) / 65535;
            row_ += static_cast<int>(skipped);
            errorY_ -= skipped * 65535;
        }
        return stretched_.data();
    }

private:
    static int64_t Step(int from, int to) {
        return to > 0 ? static_cast<int64_t>(static_cast<double>(from) / to * 65536) : 0;
    }

    const Surface& surface_;
    const PixelRect source_;
    int row_;
    int64_t stepY_ = 0;
    int64_t errorY_ = 0;
    int stretchedRow_ = -1;
    std::vector<int> columns_;
    std::vector<Pixel> stretched_;
};

} // namespace ambrel
