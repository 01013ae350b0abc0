#pragma once

#include "engine/host/WString.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <span>
#include <stdexcept>

namespace ambrel {

/// A model cannot be loaded; the text says why, as the end of a sentence.
class ModelError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

/// Reads the values of a model file, or of one chunk of it. Nothing can be read beyond the end.
class ModelBytes {
public:
    ModelBytes(std::span<const uint8_t> bytes, std::endian order) : bytes_(bytes), order_(order) {}

    size_t Remaining() const { return bytes_.size() - at_; }
    bool IsAtEnd() const { return Remaining() == 0; }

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
    /// Four letters, the first one in the highest byte.
    uint32_t ReadTag();
    /// Up to a zero byte.
    WString ReadText();
    /// Up to a zero byte, and one byte more where that leaves an odd position.
    WString ReadPaddedText();
    void Skip(size_t count) { Next(count); }
    /// The next bytes as a reader of their own; this one goes on behind them.
    ModelBytes Take(size_t count);
    /// Throws when the rest cannot hold that many items.
    void CheckCount(uint64_t count, size_t leastBytesPerItem) const;

private:
    std::span<const uint8_t> Next(size_t count);

    std::span<const uint8_t> bytes_;
    std::endian order_;
    size_t at_ = 0;
    size_t start_ = 0; ///< of these bytes in the file
};

/// Four letters as ReadTag gives them.
consteval uint32_t ModelTag(const char (&name)[5]) {
    return uint32_t(name[0]) << 24 | uint32_t(name[1]) << 16 | uint32_t(name[2]) << 8 | uint32_t(name[3]);
}

} // namespace ambrel
