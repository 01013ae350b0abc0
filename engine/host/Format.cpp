#include "engine/host/Format.h"

#include "platform/Unicode.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

namespace ambrel {

/// Replaces the placeholders of a format with the values, from left to right.
class Formatter {
public:
    Formatter(std::string_view format, std::initializer_list<FormatValue> values)
        : format_(format), next_(values.begin()), end_(values.end()) {}

    WString Run() {
        while (!format_.empty()) {
            const size_t percent = format_.find('%');
            out_ += platform::ToUtf16(format_.substr(0, percent));
            if (percent == format_.npos) break;
            format_.remove_prefix(percent + 1);
            WriteValue();
        }
        return std::move(out_);
    }

private:
    struct Field {
        bool left = false;
        bool zeros = false;
        bool plus = false;
        bool blank = false;
        int width = 0;
        int precision = -1;
    };

    char Take() {
        if (format_.empty()) return '\0';
        const char c = format_.front();
        format_.remove_prefix(1);
        return c;
    }

    int64_t TakeInteger() {
        if (next_ == end_) return 0;
        const FormatValue& value = *next_++;
        if (const double* real = std::get_if<double>(&value.value_)) {
            return std::fabs(*real) < 9e18 ? static_cast<int64_t>(*real) : 0;
        }
        const int64_t* whole = std::get_if<int64_t>(&value.value_);
        size_ = value.size_;
        return whole ? *whole : 0;
    }

    int TakeNumber() {
        if (!format_.empty() && format_.front() == '*') {
            Take();
            return static_cast<int>(std::clamp<int64_t>(TakeInteger(), -largestField, largestField));
        }
        int number = 0;
        while (!format_.empty() && format_.front() >= '0' && format_.front() <= '9')
            number = std::min(number * 10 + (Take() - '0'), largestField);
        return number;
    }

    Field TakeField() {
        Field field;
        for (; !format_.empty(); Take()) {
            const char flag = format_.front();
            if (flag == '-')
                field.left = true;
            else if (flag == '0')
                field.zeros = true;
            else if (flag == '+')
                field.plus = true;
            else if (flag == ' ')
                field.blank = true;
            else
                break;
        }
        field.width = TakeNumber();
        if (field.width < 0) {
            field.left = true;
            field.width = -field.width;
        }
        if (!format_.empty() && format_.front() == '.') {
            Take();
            field.precision = TakeNumber();
        }
        // Ignore the size of the value, e.g. "I64" in "%I64d", because each value knows its own type.
        if (format_.starts_with("I64") || format_.starts_with("I32")) format_.remove_prefix(3);
        while (!format_.empty() &&
               std::string_view("hlwLzjt").find(format_.front()) != std::string_view::npos)
            Take();
        return field;
    }

    void WriteValue() {
        const Field field = TakeField();
        switch (const char kind = Take()) {
        case '%': out_ += u'%'; break;
        case 'c':
        case 'C': Pad(field, std::u16string(1, static_cast<char16_t>(TakeInteger()))); break;
        case 's':
        case 'S': WriteText(field); break;
        case 'd':
        case 'i': WriteInteger(field, 10, true, false); break;
        case 'u': WriteInteger(field, 10, false, false); break;
        case 'x': WriteInteger(field, 16, false, false); break;
        case 'X':
        case 'p': WriteInteger(field, 16, false, true); break;
        case 'f':
        case 'g':
        case 'e': WriteReal(field, kind); break;
        default: break;
        }
    }

    void WriteText(const Field& field) {
        if (next_ == end_) return Pad(field, {});
        const FormatValue& value = *next_++;
        std::u16string text;
        if (const auto* wide = std::get_if<std::u16string_view>(&value.value_))
            text = *wide;
        else if (const auto* narrow = std::get_if<std::string_view>(&value.value_))
            text = platform::ToUtf16(*narrow);
        else if (const auto* real = std::get_if<double>(&value.value_))
            text = WString(*real).Utf16Text();
        else
            text = WString(std::get<int64_t>(value.value_)).Utf16Text();
        if (field.precision >= 0 && text.size() > static_cast<size_t>(field.precision))
            text.resize(field.precision);
        Pad(field, text);
    }

    void WriteInteger(const Field& field, int base, bool isSigned, bool upper) {
        const int64_t value = TakeInteger();
        const bool negative = isSigned && (size_ < 8 ? static_cast<int32_t>(value) : value) < 0;
        uint64_t magnitude = value;
        if (negative) magnitude = -magnitude;
        if (size_ < 8) magnitude &= 0xFFFFFFFF;
        std::array<char, 24> digits;
        const auto end = std::to_chars(digits.data(), digits.data() + digits.size(), magnitude, base).ptr;
        std::string text(digits.data(), end);
        if (upper)
            for (char& c : text)
                if (c >= 'a') c += 'A' - 'a';
        if (field.precision > static_cast<int>(text.size()))
            text.insert(0, field.precision - text.size(), '0');
        WriteNumber(field, negative, text);
    }

    void WriteReal(const Field& field, char kind) {
        double value = 0;
        if (next_ != end_ && std::holds_alternative<double>(next_->value_))
            value = std::get<double>((next_++)->value_);
        else
            value = static_cast<double>(TakeInteger());
        const auto form = kind == 'f'   ? std::chars_format::fixed
                          : kind == 'e' ? std::chars_format::scientific
                                        : std::chars_format::general;
        const int precision = field.precision < 0 ? 6 : field.precision;
        std::string digits(precision + 330, '\0');
        const auto end =
            std::to_chars(digits.data(), digits.data() + digits.size(), std::fabs(value), form, precision)
                .ptr;
        digits.resize(end - digits.data());
        WriteNumber(field, std::signbit(value), digits);
    }

    void WriteNumber(const Field& field, bool negative, std::string_view digits) {
        std::u16string text = negative ? u"-" : field.plus ? u"+" : field.blank ? u" " : u"";
        const size_t length = text.size() + digits.size();
        if (field.zeros && !field.left && length < static_cast<size_t>(field.width))
            text.append(field.width - length, u'0');
        text.append(digits.begin(), digits.end());
        Pad(field, text);
    }

    void Pad(const Field& field, const std::u16string& text) {
        const size_t width = field.width;
        const std::u16string blanks(text.size() < width ? width - text.size() : 0, u' ');
        out_ += field.left ? text + blanks : blanks + text;
    }

    static constexpr int largestField = 4096;

    std::string_view format_;
    const FormatValue* next_;
    const FormatValue* end_;
    int size_ = 8;
    WString out_;
};

WString FormatValues(std::string_view format, std::initializer_list<FormatValue> values) {
    return Formatter(format, values).Run();
}

} // namespace ambrel
