#pragma once

#include "engine/display/Bitmap.h"

#include <memory>
#include <vector>

namespace ambrel {

/// A picture bank: one large picture that contains many small pictures (items) in rows and columns.
///
/// Coloured lines along the top and the left side of each item show its width and height. One pixel of
/// another colour separates each line from that of the next item. A black pixel to the right of an item's top
/// left corner ends the row.
class Bank {
public:
    Bank();
    ~Bank();
    Bank(const Bank&) = delete;
    Bank& operator=(const Bank&) = delete;

    /// Returns all picture banks in memory. Needed to load their pixels again after the pixels were lost.
    static const std::vector<Bank*>& All();

    bool Load(const WString& name);
    /// Uses `bitmap` as the picture of the bank instead of loading a file. Other objects may use the same
    /// bitmap.
    void SetBitmap(std::shared_ptr<Bitmap> bitmap);
    void CreateLookUpTable();

    const WString& GetName() const { return name_; }
    Bitmap* GetBitmap() const { return bitmap_.get(); }
    int GetRowCount() const { return static_cast<int>(rows_.size()); }

    /// Sets `out` to the area of an item in the picture of the bank, or to the size 0 x 0 if there is no such
    /// item. Returns false only if `row` or `column` is negative.
    bool GetItemRect(Rect& out, int row, int column) const;
    bool GetItemRect(PixelRect& out, int row, int column) const;
    bool GetDimensions(int row, int column, int& width, int& height) const;
    int GetItemWidth(int row, int column) const;
    int GetItemHeight(int row, int column) const;

    /// Copies an item into an area of `dest` and scales it to the size of that area. The pixel formats may
    /// differ.
    bool CopyItem(Bitmap& dest, int row, int column, const Rect& destArea = {}) const;
    /// Draws an item. If `width` or `height` is 0, the size of the item is used.
    bool BlitItem(Bitmap& dest, int row, int column, double x, double y, double width = 0, double height = 0,
                  uint32_t mode = BLIT_COPY, const BlitParams& params = {}) const;
    bool TileItem(Bitmap& dest, int row, int column, const Rect& area) const;
    /// Sets `x` and `y` to the position of an item in the picture. Finds the item by the coloured lines
    /// around it. Returns false if it does not exist.
    bool CountColumns(int row, int column, int& x, int& y) const;

private:
    std::shared_ptr<Bitmap> bitmap_;
    std::vector<std::vector<PixelRect>> rows_;
    WString name_;
};

/// True if the file name marks a picture bank, i.e. a picture that contains several small ones, e.g.
/// "walk.bnk.png".
bool IsPictureBankFileName(WString fileName);

/// Returns the picture bank with this file name. The first call loads the file. Returns null if loading
/// fails.
Bank* LoadBank(const WString& name);

} // namespace ambrel
