#pragma once

#include <compare>
#include <cstdint>
#include <ostream>
#include <string>
#include <string_view>

namespace ambrel {

/// The text of the whole system: names, paths, settings, messages and every string of a presentation file.
///
/// It holds 16-bit units and gives them no meaning of its own. 8-bit text is taken byte by byte and
/// sign-extended, as stored files and password keys rely on; text that comes from or goes to the
/// machine (file names, clipboard, fonts) passes through FromUtf8 and ToUtf8 instead.
class WString {
public:
    static constexpr size_t npos = std::u16string::npos;

    /// Digits after the point in every conversion of a float or double into text.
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
    const std::u16string& Units() const { return units_; }
    /// The unit at the index; 0 past the end.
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
    /// Replaces every occurrence.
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

    /// The leading decimal number of the text, 0 where there is none.
    int32_t ToInt() const;
    double ToDouble() const;
    /// True for "true", "yes", "on", "1", "ok" and "o.k." in any letter case.
    bool ToBool() const;
    /// Lower-cases A to Z, nothing else.
    void ToLower();
    WString Lowered() const;
    /// 8-bit text in one of 16 buffers used in turn, valid for the next 15 calls. Not the inverse of the
    /// constructor above 0x7F, and never meant for file names: see ToUtf8.
    const char* ToNarrow() const;

    // Parts of a stored path. Only the backslash and the drive colon separate here; names of files on
    // this machine are Paths' business.
    bool AddBackslash();
    /// `extension` is given in lower case and without its dot.
    bool HasExtension(const WString& extension) const;
    void RemoveExtension();
    bool GetExtension(WString& out) const;
    bool GetDrive(WString& out) const;
    bool GetFolder(WString& out) const;
    bool GetFileName(WString& out) const;
    /// A copy for display that leaves out folders in the middle.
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
