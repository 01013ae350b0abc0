#include "engine/display/Bank.h"

#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <map>

namespace ambrel {

namespace {

std::vector<Bank*>& Registry() {
    static auto& banks = *new std::vector<Bank*>;
    return banks;
}

} // namespace

Bank::Bank() {
    Registry().push_back(this);
}

Bank::~Bank() {
    std::erase(Registry(), this);
}

const std::vector<Bank*>& Bank::All() {
    return Registry();
}

bool Bank::Load(const WString& name) {
    const CallTrace trace("Bank::Load()", this);
    WString found = name;
    if (!SearchForFile(found, true)) {
        LogPrintfLn("could not find file bank \"%s\"", PathOrNameForDisplay(name));
        return false;
    }
    auto bitmap = std::make_unique<Bitmap>();
    if (!bitmap->Create({.fileName = found})) {
        LogPrintfLn("could not create bank bitmap");
        return false;
    }
    SetBitmap(std::move(bitmap));
    name_ = found;
    return true;
}

void Bank::SetBitmap(std::shared_ptr<Bitmap> bitmap) {
    bitmap_ = std::move(bitmap);
    CreateLookUpTable();
}

void Bank::CreateLookUpTable() {
    rows_.clear();
    if (!bitmap_) return;
    BitmapLock lock(*bitmap_);
    if (!lock) return;
    const int width = bitmap_->GetWidth();
    const int height = bitmap_->GetHeight();
    const auto pixel = [&](int x, int y) { return bitmap_->GetPixel(x, y); };

    for (int y = 0; y < height;) {
        std::vector<PixelRect>& row = rows_.emplace_back();
        int bandHeight = 1;
        for (int x = 0; x < width;) {
            const uint32_t marker = pixel(x + 1, y);
            if (marker == 0) break;
            int right = x + 1;
            while (right < width && pixel(right, y) == marker) ++right;
            int bottom = y + 1;
            while (bottom < height && pixel(x, bottom) == marker) ++bottom;
            if (x == 0) bandHeight = bottom - y + 1;
            if (right > x + 1 && bottom > y + 1) row.push_back({x + 1, y + 1, right, bottom});
            x = right + 1;
        }
        y += bandHeight;
    }
}

bool Bank::GetItemRect(PixelRect& out, int row, int column) const {
    if (row < 0 || column < 0) {
        LogPrintfLn("bank item out of bounds: row %d, column %d of \"%s\"", row, column, name_);
        return false;
    }
    const bool held = row < GetRowCount() && column < static_cast<int>(rows_[row].size());
    out = held ? rows_[row][column] : PixelRect();
    return true;
}

bool Bank::GetItemRect(Rect& out, int row, int column) const {
    PixelRect item;
    if (!GetItemRect(item, row, column)) return false;
    out.Set(item.left, item.top, item.Width(), item.Height());
    return true;
}

bool Bank::GetDimensions(int row, int column, int& width, int& height) const {
    PixelRect item;
    if (!GetItemRect(item, row, column)) return false;
    width = item.Width();
    height = item.Height();
    return true;
}

int Bank::GetItemWidth(int row, int column) const {
    int width = 0;
    int height = 0;
    GetDimensions(row, column, width, height);
    return width;
}

int Bank::GetItemHeight(int row, int column) const {
    int width = 0;
    int height = 0;
    GetDimensions(row, column, width, height);
    return height;
}

bool Bank::CopyItem(Bitmap& dest, int row, int column, const Rect& destArea) const {
    Rect item;
    if (!bitmap_ || !dest.HasSurface() || !GetItemRect(item, row, column)) return false;
    if (item.width > 0 && item.height > 0) dest.CopyConverted(*bitmap_, item, destArea);
    return true;
}

bool Bank::BlitItem(Bitmap& dest, int row, int column, double x, double y, double width, double height,
                    uint32_t mode, const BlitParams& params) const {
    Rect item;
    if (!bitmap_ || !bitmap_->HasSurface() || !dest.HasSurface() || !GetItemRect(item, row, column))
        return false;
    if (item.width > 0 && item.height > 0)
        dest.Blit(*bitmap_, item,
                  Rect(x, y, width == 0 ? item.width : width, height == 0 ? item.height : height), mode,
                  params);
    return true;
}

bool Bank::TileItem(Bitmap& dest, int row, int column, const Rect& area) const {
    Rect item;
    if (!bitmap_ || !GetItemRect(item, row, column) || item.width < 1 || item.height < 1) return false;
    return dest.TileRect(*bitmap_, item, area);
}

bool Bank::CountColumns(int row, int column, int& outX, int& outY) const {
    if (!bitmap_) return false;
    BitmapLock lock(*bitmap_);
    if (!lock) return false;
    const int width = bitmap_->GetWidth();
    const int height = bitmap_->GetHeight();
    int x = 0;
    int y = 0;
    const uint32_t key = bitmap_->GetPixel(0, 0);
    for (; row > 0; --row) {
        while (y < height && bitmap_->GetPixel(x, y) == key) ++y;
        if (y++ >= height) return false;
    }
    for (; column > 0; --column) {
        if (x >= width) return false;
        const uint32_t marker = bitmap_->GetPixel(x + 1, y);
        while (x < width && bitmap_->GetPixel(x, y) == marker) ++x;
        if (x++ >= width) return false;
    }
    outX = x + 1;
    outY = y + 1;
    return true;
}

bool IsPictureBankFileName(WString fileName) {
    fileName.RemoveExtension();
    return fileName.HasExtension("bnk");
}

Bank* LoadBank(const WString& name) {
    static auto& banks = *new std::map<WString, std::unique_ptr<Bank>>;
    const auto known = banks.find(name);
    if (known != banks.end()) return known->second.get();
    auto bank = std::make_unique<Bank>();
    if (!bank->Load(name)) {
        LogPrintfLn("failed to load bank \"%s\"", PathOrNameForDisplay(name));
        return nullptr;
    }
    return (banks[name] = std::move(bank)).get();
}

} // namespace ambrel
