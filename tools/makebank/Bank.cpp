#include "tools/makebank/Bank.h"

#include "tools/makebank/Drawing.h"

#include <algorithm>

namespace {

constexpr uint32_t Marker = 0xFFFF0000;

/// Position of each cell's upper left corner in the picture bank, and the size of the whole picture.
struct Layout {
    std::vector<std::pair<int, int>> corners;
    int width = 0;
    int height = 0;
};

Layout Arrange(const Manifest& manifest) {
    Layout layout;
    int x = 0;
    int y = 0;
    int row = 0;
    int rowHeight = 1; // a row without pictures is one pixel high
    for (const Cell& cell : manifest.cells) {
        for (; row < cell.row; ++row) {
            y += rowHeight;
            rowHeight = 1;
            x = 0;
        }
        layout.corners.emplace_back(x, y);
        if (cell.column == 0) rowHeight = cell.height + 2;
        x += cell.width + 2;
        layout.width = std::max(layout.width, x);
    }
    layout.height = y + rowHeight;
    // Make the picture one column wider if a single column of pixels is unused to the right of a short row.
    // Readers of the picture bank would mistake this column for the corner of another cell.
    for (const auto& corner : layout.corners) {
        const size_t index = &corner - layout.corners.data();
        if (corner.first + manifest.cells[index].width + 2 == layout.width - 1) ++layout.width;
    }
    return layout;
}

} // namespace

void DrawPictureBank(const std::string& drawings, const std::string& manifestFile,
                     const std::string& bankFile) {
    const Manifest manifest = Manifest::Read(manifestFile);
    const Layout layout = Arrange(manifest);
    Picture bank(layout.width, layout.height);
    for (int y = 0; y < layout.height; ++y)
        for (int x = 0; x < layout.width; ++x) bank.At(x, y) = Black;
    for (size_t i = 0; i < manifest.cells.size(); ++i) {
        const Cell& cell = manifest.cells[i];
        const auto [left, top] = layout.corners[i];
        for (int x = 0; x <= cell.width; ++x) bank.At(left + x, top) = Marker;
        for (int y = 0; y <= cell.height; ++y) bank.At(left, top + y) = Marker;
        Picture picture = Draw(drawings, cell);
        for (int y = 0; y < cell.height; ++y)
            for (int x = 0; x < cell.width; ++x)
                bank.At(left + 1 + x, top + 1 + y) = Finished(picture.At(x, y), cell);
    }
    bank.Save(bankFile);
}
