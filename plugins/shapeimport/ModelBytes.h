#pragma once

#include "engine/host/WString.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <span>
#include <stdexcept>

namespace ambrel {

/// Thrown if a model cannot be loaded. The text completes the sentence "The model ...".
class ModelError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Reads values from a model file or from one of its chunks. Throws ModelError at the end of the data.
class ModelBytes {
public:
    ModelBytes(std::span<const uint8_t> bytes, std::endian order) : bytes_(bytes), order_(order) {}

    size_t RemainingBytes() const { return bytes_.size() - at_; }
    bool IsAtEnd() const { return RemainingBytes() == 0; }

    template <typename T>
    T Read() {
        std::array<uint8_t, sizeof(T)> raw;
        std::memcpy(raw.data(), Next(sizeof(T)).data(), sizeof(T));
        if (order_ != std::endian::native) std::ranges::reverse(raw);
        return std::bit_cast<T>(raw);
    }
    template <typename... T>
    void Read(T&... values) {
        ((values = Read<T>()), ...);
    }
    /// Reads four letters. The first one is in the highest byte.
    uint32_t ReadTag();
    /// Reads a text that ends with a zero byte.
    WString ReadText();
    /// Reads a text that ends with a zero byte. A second zero byte follows if the next position in the file
    /// would be odd.
    WString ReadPaddedText();
    void Skip(size_t count) { Next(count); }
    /// Returns a reader for the next `count` bytes and skips them.
    ModelBytes Take(size_t count);
    /// Throws if the remaining data are too short for `count` items.
    void ThrowIfTooFewBytes(uint64_t count, size_t leastBytesPerItem) const;

private:
    std::span<const uint8_t> Next(size_t count);

    std::span<const uint8_t> bytes_;
    std::endian order_;
    size_t at_ = 0;
    size_t start_ = 0; ///< position in the file at which the data begin
};

/// Converts four letters into the value that ReadTag returns.
consteval uint32_t ModelTag(const char (&name)[5]) {
    return uint32_t(name[0]) << 24 | uint32_t(name[1]) << 16 | uint32_t(name[2]) << 8 | uint32_t(name[3]);
}

} // namespace ambrel
