#pragma once

#include "engine/host/WString.h"

#include <concepts>
#include <initializer_list>
#include <variant>

namespace ambrel {

/// One of the values that Format() inserts in a text. It stores its type, so a wrong placeholder cannot read
/// invalid memory.
class FormatValue {
public:
    template <std::integral T>
    FormatValue(T value) : value_(static_cast<int64_t>(value)), size_(sizeof(T)) {}
    template <std::floating_point T>
    FormatValue(T value) : value_(static_cast<double>(value)) {}
    FormatValue(const WString& text) : value_(text.View()) {}
    FormatValue(const char16_t* text) : value_(std::u16string_view(text ? text : u"")) {}
    FormatValue(const char* text) : value_(std::string_view(text ? text : "")) {}
    FormatValue(const std::string& text) : value_(std::string_view(text)) {}
    FormatValue(const void* address)
        : value_(static_cast<int64_t>(reinterpret_cast<intptr_t>(address))), size_(sizeof(address)) {}

private:
    friend class Formatter;
    std::variant<int64_t, double, std::u16string_view, std::string_view> value_;
    int size_ = 8;
};

WString FormatValues(std::string_view format, std::initializer_list<FormatValue> values);

/// Formats a text as printf does, with these differences: "%s" and "%hs" accept any text (8-bit text is
/// UTF-8), and "%I64d" equals "%d".
template <typename... Values>
WString Format(std::string_view format, const Values&... values) {
    return FormatValues(format, {FormatValue(values)...});
}

} // namespace ambrel
