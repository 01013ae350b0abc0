#include "engine/commands/data/TableText.h"

#include "engine/commands/data/Variables.h"
#include "engine/host/files/Files.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr std::string_view EmptyRow = "\"\"\r\n";

/// Returns the text that replaces a quote inside a saved value. Normally, the quote is doubled. If there is
/// no delimiter between values, two quotes already mean the end of one value and the beginning of the next.
/// Therefore, an invisible character is added between them.
std::string_view QuoteInside(uint16_t delimiter) {
    return delimiter == TableText::None ? "\"\u2060\"" : "\"\"";
}

bool IsOneOf(std::string_view letters, const std::string& bytes, size_t position) {
    return position < bytes.size() && letters.find(bytes[position]) != letters.npos;
}

/// Returns the end of the cell that begins at `position`, if whole rows are read. A cell ends at the next tab
/// or line end that is not inside quotes.
size_t EndOfRowCell(const std::string& bytes, size_t position) {
    for (; position < bytes.size() && !IsOneOf("\t\n", bytes, position); ++position) {
        if (!IsOneOf(",;", bytes, position) || !IsOneOf("\"", bytes, position + 1)) continue;
        size_t quote = bytes.find('"', position + 2);
        while (quote != bytes.npos && IsOneOf("\"", bytes, quote + 1)) quote = bytes.find('"', quote + 2);
        if (quote == bytes.npos) continue;
        // The quote ends a cell only if a separator follows. Other quotes are a part of the text.
        if (quote + 1 == bytes.size() || IsOneOf(",;\t\r\n", bytes, quote + 1)) position = quote;
    }
    return position;
}

/// Returns a number without the blanks around it. Returns other texts unchanged.
std::string WithoutBlanksAroundNumber(const std::string& cell) {
    const WString trimmed = WString::FromUtf8(cell).Trimmed();
    return variables::IsVariableNumber(variables::WithDecimalPoint(trimmed)) ? trimmed.ToUtf8() : cell;
}

/// Reads the cell that begins at `position`. Afterwards, `position` is the position of its end.
std::string ReadCell(const std::string& bytes, size_t& position, uint16_t delimiter) {
    const std::string_view quoteInside = QuoteInside(delimiter);
    std::string value;
    const size_t start = position;
    bool quoted = IsOneOf("\"", bytes, position);
    if (quoted) {
        // Read up to the closing quote. A separator inside the quotes is a part of the value.
        while (++position < bytes.size()) {
            if (bytes.compare(position, quoteInside.size(), quoteInside) == 0)
                position += quoteInside.size() - 1;
            else if (bytes[position] == '"')
                break;
            value += bytes[position];
        }
        position = std::min(position + 1, bytes.size());
        // True if the quotes only enclose the first cell of the row, so that further cells follow.
        const bool isColumn = IsOneOf(",;", bytes, position) ||
                              (IsOneOf(" .:-_/\\|", bytes, position) && IsOneOf("\"", bytes, position + 1));
        if (delimiter == TableText::LineEnd && isColumn) quoted = false;
    }
    // The characters that end the cell: the delimiter or a line break. If there is no delimiter, the cell
    // ends at the next quote.
    const std::string ends = delimiter == TableText::None ? "\"" : TableText::Separator(delimiter) + '\n';
    const size_t end = delimiter == TableText::LineEnd
                           ? EndOfRowCell(bytes, position)
                           : std::min(bytes.find_first_of(ends, position), bytes.size());
    if (!quoted) {
        value = bytes.substr(start, end - start);
        while (value.ends_with('\r') || value.ends_with('\n')) value.pop_back();
        value = WithoutBlanksAroundNumber(value);
    }
    position = end;
    return value;
}

std::string FromUtf16(std::string_view bytes, bool isBigEndian) {
    WString text;
    for (size_t i = 0; i + 1 < bytes.size(); i += 2) {
        const auto first = static_cast<uint8_t>(bytes[i]), second = static_cast<uint8_t>(bytes[i + 1]);
        text << static_cast<char16_t>(isBigEndian ? first << 8 | second : second << 8 | first);
    }
    return text.ToUtf8();
}

} // namespace

std::string TableText::Field(const WString& value, uint16_t delimiter) {
    std::string field = "\"";
    for (const char unit : value.ToUtf8()) {
        if (unit == '"')
            field += QuoteInside(delimiter);
        else
            field += unit;
    }
    return field + '"' + Separator(delimiter);
}

std::string TableText::Separator(uint16_t delimiter) {
    if (delimiter == LineEnd) return "\r\n";
    return delimiter == None ? "" : std::string(1, static_cast<char>(delimiter));
}

TableText::TableText(std::string bytes) : bytes_(std::move(bytes)) {
    if (bytes_.starts_with("\xFF\xFE") || bytes_.starts_with("\xFE\xFF"))
        bytes_ = FromUtf16(bytes_, bytes_.front() == '\xFE');
    if (constexpr std::string_view mark = "\xEF\xBB\xBF"; bytes_.starts_with(mark)) position_ = mark.size();
    lastRow_ = position_;
}

size_t TableText::FindNextFieldPosition(uint16_t delimiter) const {
    if (delimiter == None) return position_;
    const bool beginsRow = position_ > 0 && bytes_[position_ - 1] == '\n';
    // Lines that contain only blanks or tabs count as empty lines, too.
    size_t next =
        std::min(bytes_.find_first_not_of(beginsRow ? "\r\n\t " : "\r\n", position_), bytes_.size());
    if (beginsRow && next < bytes_.size()) next = bytes_.rfind('\n', next) + 1;
    if (next == position_) return position_;
    // When whole rows are read, an empty line is an empty value. Only empty lines at the end of the text are
    // skipped.
    if (delimiter == LineEnd) return next == bytes_.size() ? next : bytes_.find_first_of("\r\n", position_);
    return beginsRow && LastRowHasSeveralCells(delimiter) ? next : position_;
}

bool TableText::LastRowHasSeveralCells(uint16_t delimiter) const {
    size_t end = lastRow_;
    ReadCell(bytes_, end, delimiter);
    return !IsOneOf("\n", bytes_, end);
}

WString TableText::ReadField(uint16_t delimiter) {
    position_ = FindNextFieldPosition(delimiter);
    if (position_ > 0 && bytes_[position_ - 1] == '\n') lastRow_ = position_;
    std::string value = ReadCell(bytes_, position_, delimiter);
    // If the table comes from another program, a row may have several cells. Return the whole row, with tabs
    // between the cells.
    while (delimiter == LineEnd && IsOneOf("\t", bytes_, position_))
        value += '\t' + ReadCell(bytes_, ++position_, delimiter);
    if (delimiter != None && position_ < bytes_.size()) ++position_;
    return DecodeText(value);
}

int TableText::CountFields(uint16_t delimiter) const {
    int count = 0;
    for (TableText all(bytes_); all.HasField(delimiter); ++count) all.ReadField(delimiter);
    return count;
}

bool TableText::IsAtEmptyRow() const {
    return bytes_.compare(position_, EmptyRow.size(), EmptyRow) == 0;
}

void TableText::RemoveEmptyRow() {
    bytes_.erase(position_, EmptyRow.size());
}

} // namespace ambrel
