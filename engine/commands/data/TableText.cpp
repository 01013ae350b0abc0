#include "engine/commands/data/TableText.h"

#include "engine/host/Files.h"

#include <algorithm>

namespace ambrel {

namespace {

constexpr std::string_view EmptyRow = "\"\"\r\n";

/// Returns how a quote inside a value is saved. Without a delimiter, two quotes in a row end one value and
/// begin the next, so an invisible character separates them.
std::string_view QuoteInside(uint16_t delimiter) {
    return delimiter == TableText::None ? "\"\u2060\"" : "\"\"";
}

bool IsOneOf(std::string_view letters, const std::string& bytes, size_t position) {
    return position < bytes.size() && letters.find(bytes[position]) != letters.npos;
}

/// Returns the end of a cell when whole rows are read, i.e. the next tab or line end outside of quotes.
/// Quotes are also recognised if commas or semicolons separate the columns.
size_t EndOfRowCell(const std::string& bytes, size_t position) {
    for (; position < bytes.size() && !IsOneOf("\t\n", bytes, position); ++position) {
        if (!IsOneOf(",;", bytes, position) || !IsOneOf("\"", bytes, position + 1)) continue;
        size_t quote = bytes.find('"', position + 2);
        while (quote != bytes.npos && IsOneOf("\"", bytes, quote + 1)) quote = bytes.find('"', quote + 2);
        if (quote == bytes.npos) continue;
        // A quote ends the cell only if a separator follows. Other quotes belong to the text, e.g. around
        // spoken words.
        if (quote + 1 == bytes.size() || IsOneOf(",;\t\r\n", bytes, quote + 1)) position = quote;
    }
    return position;
}

/// True for a number such as 3,40 or -0,5.
bool HasDecimalComma(std::string_view text) {
    if (text.starts_with('-')) text.remove_prefix(1);
    constexpr std::string_view Digits = "0123456789";
    const size_t comma = text.find_first_not_of(Digits);
    return comma != 0 && comma + 1 < text.size() && text[comma] == ',' &&
           text.find_first_not_of(Digits, comma + 1) == text.npos;
}

/// Returns the cell at `position`, and sets `position` to the character that ends the cell.
std::string ReadCell(const std::string& bytes, size_t& position, uint16_t delimiter) {
    const std::string_view quoteInside = QuoteInside(delimiter);
    std::string value;
    const size_t start = position;
    bool quoted = IsOneOf("\"", bytes, position);
    if (quoted) {
        // Read up to the closing quote. A delimiter inside the quotes belongs to the value.
        while (++position < bytes.size()) {
            if (bytes.compare(position, quoteInside.size(), quoteInside) == 0)
                position += quoteInside.size() - 1;
            else if (bytes[position] == '"')
                break;
            value += bytes[position];
        }
        position = std::min(position + 1, bytes.size());
        // True if the quotes enclose only the first column, not the whole row. Then a separator follows them.
        const bool isColumn = IsOneOf(",;", bytes, position) ||
                              (IsOneOf(" .:-_/\\|", bytes, position) && IsOneOf("\"", bytes, position + 1));
        if (delimiter == TableText::LineEnd && isColumn) quoted = false;
    }
    // `ends` contains the characters that end the cell. A line end always ends the last cell of its row.
    const std::string ends = delimiter == TableText::None ? "\"" : TableText::Separator(delimiter) + '\n';
    const size_t end = delimiter == TableText::LineEnd
                           ? EndOfRowCell(bytes, position)
                           : std::min(bytes.find_first_of(ends, position), bytes.size());
    if (!quoted) {
        value = bytes.substr(start, end - start);
        while (value.ends_with('\r') || value.ends_with('\n')) value.pop_back();
        // In countries that write 3,40 instead of 3.40, office programs separate the cells by semicolons.
        // Actions can only calculate with a decimal point.
        if (HasDecimalComma(value) && bytes.find(';') != bytes.npos) value[value.find(',')] = '.';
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
    const size_t text = std::min(bytes_.find_first_not_of("\r\n", position_), bytes_.size());
    if (delimiter == None || text == position_) return position_;
    // When whole rows are read, skip empty lines only at the end of the text.
    if (delimiter == LineEnd) return text == bytes_.size() ? text : position_;
    const bool beginsRow = position_ > 0 && bytes_[position_ - 1] == '\n';
    return beginsRow && LastRowHasSeveralCells(delimiter) ? text : position_;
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
    // In a table from another program, a row has several cells. Join them with tabs.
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
