#pragma once

#include <compare>
#include <cstdint>
#include <ostream>
#include <string>
#include <string_view>

namespace ambrel {

/// The text class of the whole system, with 16 bits per character.
///
/// Constructors from 8-bit text convert each byte separately, because stored files and password keys rely on
/// this. For text from outside, such as file names or the clipboard, use FromUtf8 and ToUtf8.
class WString {
public:
    static constexpr size_t npos = std::u16string::npos;

    /// Number of decimals when a float or double is converted to text.
    static int FloatPrecision;

    WString() = default;
    WString(const char* text);
    WString(const std::string& text) : WString(text.c_str()) {}
    WString(const char16_t* text) : units_(text ? text : u"") {}
    WString(std::u16string text) : units_(std::move(text)) {}
    WString(std::u16string_view text) : units_(text) {}
    explicit WString(char16_t unit) : units_(1, unit) {}
    explicit WString(int32_t value);
    explicit WString(uint32_t value) : WString(static_cast<int32_t>(value)) {}
    explicit WString(bool value) : units_(value ? u"1" : u"0") {}
    explicit WString(int64_t value);
    explicit WString(double value);
    explicit WString(float value) : WString(static_cast<double>(value)) {}

    static WString FromUtf8(std::string_view text);
    std::string ToUtf8() const;

    size_t Length() const { return units_.size(); }
    bool IsEmpty() const { return units_.empty(); }
    void Clear() { units_.clear(); }
    const char16_t* Text() const { return units_.c_str(); }
    std::u16string_view View() const { return units_; }
    const std::u16string& Utf16Text() const { return units_; }
    /// Returns the character at `index`, or 0 if the text is shorter.
    char16_t operator[](size_t index) const { return index < units_.size() ? units_[index] : u'\0'; }
    void SetAt(size_t index, char16_t unit) { units_.at(index) = unit; }

    WString Substring(size_t start, size_t count = npos) const;
    size_t Find(std::u16string_view part, size_t from = 0) const { return units_.find(part, from); }
    size_t Find(char16_t unit, size_t from = 0) const { return units_.find(unit, from); }
    size_t FindLast(std::u16string_view part) const { return units_.rfind(part); }
    size_t FindLast(char16_t unit) const { return units_.rfind(unit); }
    bool StartsWith(std::u16string_view part) const { return units_.starts_with(part); }
    bool EndsWith(std::u16string_view part) const { return units_.ends_with(part); }
    void Erase(size_t start, size_t count = npos);
    void Insert(size_t at, std::u16string_view text);
    /// Replaces all occurrences.
    void ReplaceAll(std::u16string_view from, std::u16string_view to);

    WString& operator<<(const WString& text) { return Append(text.units_); }
    WString& operator<<(const char* text) { return *this << WString(text); }
    WString& operator<<(const char16_t* text) { return *this << WString(text); }
    WString& operator<<(char unit) { return Append(static_cast<char16_t>(static_cast<signed char>(unit))); }
    WString& operator<<(unsigned char unit) { return Append(static_cast<char16_t>(unit)); }
    WString& operator<<(char16_t unit) { return Append(unit); }
    WString& operator<<(int32_t value) { return *this << WString(value); }
    WString& operator<<(uint32_t value) { return *this << WString(value); }
    WString& operator<<(double value) { return *this << WString(value); }
    WString& operator+=(const WString& text) { return Append(text.units_); }
    WString& operator+=(char16_t unit) { return Append(unit); }

    friend WString operator+(WString left, const WString& right) { return left += right; }
    friend bool operator==(const WString&, const WString&) = default;
    friend std::strong_ordering operator<=>(const WString&, const WString&) = default;

    /// Converts the number at the start of the text. Returns 0 if there is none.
    int32_t ToInt() const;
    double ToDouble() const;
    /// True for "true", "yes", "on", "1", "ok" and "o.k." in any letter case.
    bool ToBool() const;
    /// Converts only the letters A to Z.
    void ToLower();
    WString Lowered() const;
    /// Returns the text without the characters `blanks` at its start and end.
    WString Trimmed(std::u16string_view blanks = u" ") const;
    /// Returns the text with 8 bits per character. Characters that need more than 8 bits are changed, so use
    /// ToUtf8 for file names. The result is overwritten by the 16th call after this one.
    const char* ToNarrow() const;

    // Functions for paths as presentations store them. Parts of a path are separated by backslashes or
    // colons. For paths of this machine, see Paths.h.
    bool AddBackslash();
    /// True if the path ends with this extension, in any letter case. `extension` must be lower-case, without
    /// the dot.
    bool HasExtension(const WString& extension) const;
    void RemoveExtension();
    bool GetExtension(WString& out) const;
    bool GetDrive(WString& out) const;
    bool GetFolder(WString& out) const;
    bool GetFileName(WString& out) const;
    /// Returns a copy shortened for display by leaving out folders in the middle.
    WString AbbreviatePath(int32_t maxLength) const;

private:
    WString& Append(std::u16string_view text);
    WString& Append(char16_t unit);

    std::u16string units_;
};

std::ostream& operator<<(std::ostream& out, const WString& text);

} // namespace ambrel

template <>
struct std::hash<ambrel::WString> {
    size_t operator()(const ambrel::WString& text) const noexcept {
        return std::hash<std::u16string_view>()(text.View());
    }
};
