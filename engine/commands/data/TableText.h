#pragma once

#include "engine/host/WString.h"

#include <string>

namespace ambrel {

/// Reads the text of a data file field by field.
///
/// A saved field is the value in double quotes, with quotes inside it doubled, followed by the delimiter.
/// Other programs write one row of cells per line and quote only the cells that need it.
class TableText {
public:
    /// Special delimiters: the end of a line, and no delimiter.
    static constexpr uint16_t LineEnd = 0xFFFF, None = 0;

    /// Returns `value` in the form in which it is saved, with the delimiter at its end.
    static std::string Field(const WString& value, uint16_t delimiter);
    static std::string Separator(uint16_t delimiter);

    TableText() = default;
    /// `bytes` are the contents of a file in UTF-8, UTF-16 or an 8-bit encoding.
    explicit TableText(std::string bytes);

    bool IsEmpty() const { return bytes_.empty(); }
    bool HasField(uint16_t delimiter) const { return FindNextFieldPosition(delimiter) < bytes_.size(); }
    /// Returns the next field. If the delimiter is LineEnd, returns the rest of the row.
    WString ReadField(uint16_t delimiter);
    /// Returns the number of fields in the whole text.
    int CountFields(uint16_t delimiter) const;

    /// True if the next row contains only an empty value in quotes.
    bool IsAtEmptyRow() const;
    void RemoveEmptyRow();

private:
    /// Returns the position of the next field, or the end of the text. If a table with several columns is
    /// read cell by cell, blank lines are skipped. In a list with one value per line, a blank line is an
    /// empty value.
    size_t FindNextFieldPosition(uint16_t delimiter) const;
    bool LastRowHasSeveralCells(uint16_t delimiter) const;

    std::string bytes_;
    size_t position_ = 0;
    size_t lastRow_ = 0; ///< start of the row that was read last
};

} // namespace ambrel
