#pragma once

#include "engine/display/HuffmanTable.h"

#include <cstddef>
#include <cstdint>
#include <span>

namespace ambrel {

/// Unpacks a zlib stream that lies in memory as a whole. Throws EPngError.
class Inflater {
public:
    /// How many bytes behind the input must be readable.
    static constexpr size_t InputSlack = 64;
    /// How many bytes behind the limit may be written, also by one more Run for a single byte.
    static constexpr size_t OutputSlack = 1024;
    /// How far back of the output later output may refer.
    static constexpr size_t HistorySize = 32768;

    /// The input starts with the stream's header. `earlyEnd` is the error for input that ends too soon.
    Inflater(std::span<const uint8_t> input, const char* earlyEnd);

    /// Writes from `out` on until the limit is reached or passed, or the stream ends; answers where it
    /// stopped. `history` is the oldest byte that still stands before `out`.
    uint8_t* Run(const uint8_t* history, uint8_t* out, const uint8_t* limit);
    /// Whether the last bytes came from a block that was not packed.
    bool WasStored() const { return stored_; }
    /// Compares the sum behind the stream with that of all bytes that Run has written.
    void CheckSum();

private:
    enum class Block { None, Stored, Packed };

    [[noreturn]] void Fail(const char* text) const;
    void Refill();
    uint32_t Take(int count);
    void AlignToByte();
    void StartBlock();
    void ReadCodes();
    uint8_t* CopyStored(uint8_t* out, const uint8_t* limit);
    uint8_t* Unpack(const uint8_t* history, uint8_t* out, const uint8_t* limit);

    const uint8_t* next_;
    const uint8_t* const end_;
    const char* const earlyEnd_;
    uint64_t bits_ = 0;
    uint32_t bitCount_ = 0;
    Block block_ = Block::None;
    bool finalBlock_ = false;
    bool stored_ = false;
    bool finished_ = false;
    uint32_t storedLeft_ = 0;
    uint32_t sum_ = 1;
    HuffmanTable literals_{11};
    HuffmanTable distances_{9};
};

uint32_t Adler32Update(uint32_t sum, std::span<const uint8_t> bytes);

} // namespace ambrel
