#include "tools/makebank/Sheet.h"

#include "tools/makebank/Picture.h"

#include <algorithm>
#include <vector>

namespace {

struct Item {
    int row, column, x, y, width, height;
};

std::vector<Item> FindItems(Picture& bank) {
    constexpr uint32_t black = 0xFF000000;
    std::vector<Item> items;
    const auto run = [&](int x, int y, int dx, int dy) {
        const uint32_t marker = bank.At(x, y);
        int length = 0;
        for (; x < bank.Width() && y < bank.Height() && bank.At(x, y) == marker; x += dx, y += dy) ++length;
        return length;
    };
    int row = 0;
    for (int y = 0; y + 1 < bank.Height(); ++row) {
        int height = 1;
        int column = 0;
        for (int x = 0; x + 1 < bank.Width() && bank.At(x + 1, y) != black;) {
            const Item item{row, column++, x + 1, y + 1, run(x + 1, y, 1, 0), run(x, y + 1, 0, 1)};
            items.push_back(item);
            if (x == 0) height = item.height + 2;
            x += item.width + 2;
        }
        y += height;
    }
    return items;
}

} // namespace

void PrintContactSheet(const std::string& bankFile, const std::string& sheetFile) {
    constexpr int scale = 3;
    constexpr int label = 14;
    constexpr int sheetWidth = 1400;
    Picture bank = Picture::Load(bankFile);
    const std::vector<Item> items = FindItems(bank);

    // Two passes over the same placing: the first finds the height of the sheet.
    int sheetHeight = 0;
    for (const bool draw : {false, true}) {
        Picture sheet(sheetWidth, std::max(sheetHeight, 1));
        const std::unique_ptr<cairo_t, Picture::Destroy> context(cairo_create(sheet.Surface()));
        cairo_set_source_rgb(context.get(), 0.08, 0.12, 0.2);
        cairo_paint(context.get());
        int x = 4;
        int y = 4;
        int lineHeight = 0;
        int row = -1;
        for (const Item& item : items) {
            const int width = std::max(item.width * scale, 34);
            const int height = item.height * scale + label;
            if (item.row != row || x + width > sheetWidth) {
                x = 4;
                y += lineHeight;
                lineHeight = 0;
                row = item.row;
            }
            if (draw) {
                cairo_save(context.get());
                cairo_set_source_rgb(context.get(), 0.7, 0.8, 0.95);
                cairo_move_to(context.get(), x, y + 10);
                cairo_set_font_size(context.get(), 10);
                cairo_show_text(context.get(),
                                (std::to_string(item.row) + "," + std::to_string(item.column)).c_str());
                cairo_rectangle(context.get(), x, y + label, item.width * scale, item.height * scale);
                cairo_clip(context.get());
                cairo_translate(context.get(), x - item.x * scale, y + label - item.y * scale);
                cairo_scale(context.get(), scale, scale);
                cairo_set_source_surface(context.get(), bank.Surface(), 0, 0);
                cairo_pattern_set_filter(cairo_get_source(context.get()), CAIRO_FILTER_NEAREST);
                cairo_paint(context.get());
                cairo_restore(context.get());
            }
            x += width + 6;
            lineHeight = std::max(lineHeight, height + 6);
        }
        sheetHeight = y + lineHeight;
        if (draw) sheet.Save(sheetFile);
    }
}
