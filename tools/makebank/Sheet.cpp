#include "tools/makebank/Sheet.h"

#include "tools/makebank/Drawing.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int SheetWidth = 1080;
constexpr int Gap = 4;

struct Item {
    int row, column, x, y, width, height;
};

std::vector<Item> FindItems(Picture& bank) {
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
        for (int x = 0; x + 1 < bank.Width() && bank.At(x + 1, y) != Black;) {
            const Item item{row, column++, x + 1, y + 1, run(x + 1, y, 1, 0), run(x, y + 1, 0, 1)};
            items.push_back(item);
            if (x == 0) height = item.height + 2;
            x += item.width + 2;
        }
        y += height;
    }
    return items;
}

void ShowGround(Picture& bank) {
    const uint32_t panel = ParseColour(Palette().panel);
    for (int y = 0; y < bank.Height(); ++y)
        for (int x = 0; x < bank.Width(); ++x)
            if (bank.At(x, y) == Magenta) bank.At(x, y) = panel;
}

/// Arranges pictures in lines. A new row of the picture bank starts a new line.
class Lines {
public:
    explicit Lines(int top) : y_(top) {}

    std::pair<int, int> Place(const Item& item, int width, int height) {
        if (item.row != row_ || x_ + width > SheetWidth) {
            x_ = Gap;
            y_ += lineHeight_;
            lineHeight_ = 0;
            row_ = item.row;
        }
        const std::pair place(x_, y_);
        x_ += width + Gap;
        lineHeight_ = std::max(lineHeight_, height + Gap);
        return place;
    }
    int Bottom() const { return y_ + lineHeight_; }

private:
    int x_ = 0, y_, lineHeight_ = 0, row_ = -1;
};

class Sheet {
public:
    Sheet(const Picture& bank, int height)
        : bank_(bank), picture_(SheetWidth, std::max(height, 1)), context_(cairo_create(picture_.Surface())) {
        cairo_set_source_rgb(context_.get(), 0.08, 0.12, 0.2);
        cairo_paint(context_.get());
        cairo_set_font_size(context_.get(), 10);
    }

    void Write(const std::string& text, int x, int y) {
        cairo_set_source_rgb(context_.get(), 0.7, 0.8, 0.95);
        cairo_move_to(context_.get(), x, y);
        cairo_show_text(context_.get(), text.c_str());
    }
    void Show(const Item& item, int x, int y, int scale) {
        cairo_save(context_.get());
        cairo_rectangle(context_.get(), x, y, item.width * scale, item.height * scale);
        cairo_clip(context_.get());
        cairo_translate(context_.get(), x - item.x * scale, y - item.y * scale);
        cairo_scale(context_.get(), scale, scale);
        cairo_set_source_surface(context_.get(), bank_.Surface(), 0, 0);
        cairo_pattern_set_filter(cairo_get_source(context_.get()), CAIRO_FILTER_NEAREST);
        cairo_paint(context_.get());
        cairo_restore(context_.get());
    }
    void Save(const std::string& file) { picture_.Save(file); }

private:
    const Picture& bank_;
    Picture picture_;
    std::unique_ptr<cairo_t, Picture::Destroy> context_;
};

} // namespace

void PrintContactSheet(const std::string& bankFile, const std::string& sheetFile) {
    constexpr int label = 12;
    Picture bank = Picture::Load(bankFile);
    std::vector<Item> items = FindItems(bank);
    std::erase_if(items, [](const Item& item) { return item.width <= 1; }); // cells that only fill gaps
    ShowGround(bank);

    // Draw the sheet twice. The first pass only calculates this height.
    int height = 0;
    for (const bool last : {false, true}) {
        Sheet sheet(bank, height);
        Lines large(Gap);
        for (const Item& item : items) {
            const int scale = item.width <= 24 ? 4 : item.width <= 64 ? 3 : item.width <= 300 ? 2 : 1;
            const auto [x, y] = large.Place(item, item.width * scale, item.height * scale + label);
            sheet.Write(std::to_string(item.row) + "," + std::to_string(item.column), x, y + label - 3);
            sheet.Show(item, x, y + label, scale);
        }
        Lines real(large.Bottom() + 2 * Gap);
        for (const Item& item : items) {
            const auto [x, y] = real.Place(item, item.width, item.height);
            sheet.Show(item, x, y, 1);
        }
        height = real.Bottom();
        if (last) sheet.Save(sheetFile);
    }
}
