#include "engine/host/WString.h"

#include "platform/Unicode.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdio>
#include <cstdlib>

namespace ambrel {

int WString::FloatPrecision = 3;

namespace {

constexpr std::u16string_view separators = u"\\:";

std::u16string Widen(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (char c : text) units.push_back(static_cast<char16_t>(static_cast<signed char>(c)));
    return units;
}

char NarrowUnit(char16_t unit) {
    if (unit < 0x8000) return static_cast<char>(unit & 0xFF);
    return static_cast<char>(255 - ((unit & 0xF0) | ((unit >> 8) & 0x0F)));
}

/// Returns the beginning of the text for reading a number. It ends at the first character that is not ASCII.
/// NarrowUnit() would turn some of them into digits.
std::string NumberStart(std::u16string_view text) {
    const auto end = std::ranges::find_if(text, [](char16_t unit) { return unit > 0x7F; });
    return {text.begin(), end};
}

} // namespace

WString::WString(const char* text) : units_(text ? Widen(text) : std::u16string()) {}

WString::WString(int32_t value) : WString(static_cast<int64_t>(value)) {}

WString::WString(int64_t value) : units_(Widen(std::to_string(value))) {}

WString::WString(double value) {
    // Use to_chars, because printf writes a decimal comma in some languages.
    std::array<char, 400> digits;
    auto [end, error] = std::to_chars(digits.data(), digits.data() + digits.size(), value,
                                      std::chars_format::fixed, FloatPrecision);
    if (error == std::errc()) units_ = Widen(std::string_view(digits.data(), end - digits.data()));
}

WString WString::FromUtf8(std::string_view text) {
    return platform::ToUtf16(text);
}

std::string WString::ToUtf8() const {
    return platform::ToUtf8(units_);
}

WString WString::Substring(size_t start, size_t count) const {
    return start < units_.size() ? WString(units_.substr(start, count)) : WString();
}

void WString::Erase(size_t start, size_t count) {
    if (start < units_.size()) units_.erase(start, count);
}

void WString::Insert(size_t at, std::u16string_view text) {
    units_.insert(std::min(at, units_.size()), text);
}

void WString::ReplaceAll(std::u16string_view from, std::u16string_view to) {
    if (from.empty()) return;
    for (size_t at = units_.find(from); at != npos; at = units_.find(from, at + to.size()))
        units_.replace(at, from.size(), to);
}

WString& WString::Append(std::u16string_view text) {
    units_.append(text);
    return *this;
}

WString& WString::Append(char16_t unit) {
    units_.push_back(unit);
    return *this;
}

int32_t WString::ToInt() const {
    return static_cast<int32_t>(std::strtol(NumberStart(units_).c_str(), nullptr, 10));
}

double WString::ToDouble() const {
    const std::string start = NumberStart(units_);
    const char* text = start.c_str();
    while (*text == ' ' || (*text >= '\t' && *text <= '\r')) ++text;
    if (*text == '+') ++text;
    double value = 0;
    std::from_chars(text, text + std::char_traits<char>::length(text), value);
    return value;
}

bool WString::ToBool() const {
    const WString word = Lowered();
    for (const char16_t* yes : {u"true", u"yes", u"on", u"1", u"ok", u"o.k."})
        if (word == yes) return true;
    return false;
}

void WString::ToLower() {
    for (char16_t& unit : units_)
        if (unit >= u'A' && unit <= u'Z') unit += u'a' - u'A';
}

WString WString::Lowered() const {
    WString copy = *this;
    copy.ToLower();
    return copy;
}

WString WString::Trimmed(std::u16string_view blanks) const {
    const size_t start = std::min(units_.find_first_not_of(blanks), units_.size());
    return Substring(start, units_.find_last_not_of(blanks) + 1 - start);
}

const char* WString::ToNarrow() const {
    static std::array<std::string, 16> ring;
    static size_t index = 0;
    index = (index + 1) % ring.size();
    std::string& buffer = ring[index];
    buffer.resize(units_.size());
    for (size_t i = 0; i < units_.size(); ++i) buffer[i] = NarrowUnit(units_[i]);
    return buffer.c_str();
}

bool WString::AddBackslash() {
    if (units_.empty() || units_.back() == u'\\' || units_.back() == u':') return false;
    units_.push_back(u'\\');
    return true;
}

bool WString::HasExtension(const WString& extension) const {
    WString own;
    GetExtension(own);
    return own.Lowered() == extension;
}

void WString::RemoveExtension() {
    const size_t dot = units_.rfind(u'.');
    if (dot != npos) units_.resize(dot);
}

bool WString::GetExtension(WString& out) const {
    const size_t dot = units_.rfind(u'.');
    if (dot == npos) return false;
    out = Substring(dot + 1);
    return true;
}

bool WString::GetDrive(WString& out) const {
    if (units_.size() < 2 || units_[1] != u':') return false;
    out = WString(units_[0]);
    return true;
}

bool WString::GetFolder(WString& out) const {
    const size_t end = units_.find_last_of(separators);
    if (end == npos) return false;
    out = Substring(0, end + 1);
    return true;
}

bool WString::GetFileName(WString& out) const {
    if (units_.empty() || separators.find(units_.back()) != npos) return false;
    const size_t end = units_.find_last_of(separators);
    out = end == npos ? *this : Substring(end + 1);
    return true;
}

WString WString::AbbreviatePath(int32_t maxLength) const {
    const size_t length = units_.size();
    const size_t most = maxLength > 0 ? maxLength : 0;
    if (length < most) return *this;
    // The characters that separate folders in a path. Users may type either of them.
    constexpr char16_t slashes[] = u"\\/";
    const size_t last = units_.find_last_of(slashes);
    if (last == npos) return Substring(0, most);
    const size_t tail = length - last;
    if (tail + 3 >= most) return Substring(last + 1);
    size_t kept = units_.find_first_of(slashes);
    if (kept == last) return Substring(length - most);
    for (size_t next = units_.find_first_of(slashes, kept + 1); next != npos && next + tail + 3 <= most;
         next = units_.find_first_of(slashes, next + 1))
        kept = next;
    return Substring(0, kept + 1) + u"..." + Substring(last);
}

std::ostream& operator<<(std::ostream& out, const WString& text) {
    return out << text.ToUtf8();
}

} // namespace ambrel
