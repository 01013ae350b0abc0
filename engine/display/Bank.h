#pragma once

#include "engine/display/Bitmap.h"

#include <memory>
#include <vector>

namespace ambrel {

/// One picture that holds many small ones, its items, addressed by row and column.
///
/// Every item has a corner pixel and, in one marker colour, a line along its top and one down its left side,
/// each as long as the item. One pixel of another colour ends the top line; the next item's corner follows.
/// The next row of items starts two pixels below the left line of the first item. Black right of a corner
/// ends a row.
class Bank {
public:
    Bank();
    ~Bank();
    Bank(const Bank&) = delete;
    Bank& operator=(const Bank&) = delete;

    /// All banks there are, for whoever must remake their surfaces.
    static const std::vector<Bank*>& All();

    bool Load(const WString& name);
    /// Shows a picture that is in memory, and perhaps others' too.
    void SetBitmap(std::shared_ptr<Bitmap> bitmap);
    void CreateLookUpTable();

    const WString& GetName() const { return name_; }
    Bitmap* GetBitmap() const { return bitmap_.get(); }
    int GetRowCount() const { return static_cast<int>(rows_.size()); }

    /// False for negative numbers only. An item that the picture does not hold is 0 x 0.
    bool GetItemRect(Rect& out, int row, int column) const;
    bool GetItemRect(PixelRect& out, int row, int column) const;
    bool GetDimensions(int row, int column, int& width, int& height) const;
    int GetItemWidth(int row, int column) const;
    int GetItemHeight(int row, int column) const;

    /// The whole item stretched over the area, whatever the two formats.
    bool CopyItem(Bitmap& dest, int row, int column, const Rect& destArea = {}) const;
    /// A width or height of 0 means the item's own.
    bool BlitItem(Bitmap& dest, int row, int column, double x, double y, double width = 0, double height = 0,
                  uint32_t mode = BLIT_COPY, const BlitParams& params = {}) const;
    bool TileItem(Bitmap& dest, int row, int column, const Rect& area) const;
    /// Finds an item by scanning the picture; false when the scan runs off it. Counts the frames of
    /// animation rows.
    bool CountColumns(int row, int column, int& x, int& y) const;

private:
    std::shared_ptr<Bitmap> bitmap_;
    std::vector<std::vector<PixelRect>> rows_;
    WString name_;
};

/// Whether the name of a picture says that it is one: "walk.bnk.png".
bool IsBankName(WString fileName);

/// The bank of that name, loaded once and kept; null when it cannot be loaded.
Bank* LoadBank(const WString& name);

} // namespace ambrel
