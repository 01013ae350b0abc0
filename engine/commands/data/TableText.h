#pragma once

#include "engine/host/WString.h"

#include <string>

namespace ambrel {

/// Reads the values in a data file one after another.
///
/// The file was saved by a presentation or by another program, e.g. a spreadsheet. Presentations save each
/// value in quotes, and a delimiter after it, e.g. a comma. Other programs save tables, and use quotes only
/// where they are necessary.
class TableText {
public:
    /// Two special delimiters. LineEnd means that each value is in a separate line. None means that there is
    /// nothing between the values.
    static constexpr uint16_t LineEnd = 0xFFFF, None = 0;

    /// Returns the value as it is saved in the file: in quotes and with the delimiter after it.
    static std::string Field(const WString& value, uint16_t delimiter);
    static std::string Separator(uint16_t delimiter);

    TableText() = default;
    /// `bytes` is the contents of the file. The text may have any usual encoding, e.g. UTF-8 or UTF-16.
    explicit TableText(std::string bytes);

    bool IsEmpty() const { return bytes_.empty(); }
    bool HasField(uint16_t delimiter) const { return FindNextFieldPosition(delimiter) < bytes_.size(); }
    /// Returns the next value. If the delimiter is LineEnd, this is the rest of the row.
    WString ReadField(uint16_t delimiter);
    /// Returns the number of values in the whole text.
    int CountFields(uint16_t delimiter) const;

    /// True if the next row contains only an empty value in quotes.
    bool IsAtEmptyRow() const;
    void RemoveEmptyRow();

private:
    /// Returns the position of the next value, or the end of the text if there is none. Skips empty lines in
    /// a table with several columns. In a list with one value in each line, an empty line is an empty value.
    size_t FindNextFieldPosition(uint16_t delimiter) const;
    bool LastRowHasSeveralCells(uint16_t delimiter) const;

    std::string bytes_;
    size_t position_ = 0;
    size_t lastRow_ = 0; ///< start of the row that was read last
};

} // namespace ambrel
