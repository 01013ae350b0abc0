#pragma once

#include "engine/display/files/HuffmanTable.h"

#include <cstddef>
#include <cstdint>
#include <span>

namespace ambrel {

/// Decompresses a zlib stream in memory. Throws EPngError if it is invalid.
class Inflater {
public:
    /// Number of bytes after the end of the compressed data that must be readable memory.
    static constexpr size_t InputSlack = 64;
    /// Run may overwrite this number of bytes after `limit`, so the output buffer must be larger by this
    /// number.
    static constexpr size_t OutputSlack = 1024;
    /// Later parts of the stream refer to earlier output. So the caller must keep this number of output bytes
    /// in memory.
    static constexpr size_t HistorySize = 32768;

    /// `input` contains the whole stream with its header. `earlyEnd` is the error message for a stream that
    /// ends too early.
    Inflater(std::span<const uint8_t> input, const char* earlyEnd);

    /// Decompresses the next part of the stream to `out`. Stops at the end of the stream, or when the output
    /// has reached `limit`. Returns the end of the output. The memory from `history` to `out` must still
    /// contain the earlier output.
    uint8_t* Run(const uint8_t* history, uint8_t* out, const uint8_t* limit);
    /// True if the last decompressed bytes were stored uncompressed in the stream.
    bool WasStoredUncompressed() const { return stored_; }
    /// Compares the checksum at the end of the stream with that of all decompressed bytes. Throws EPngError
    /// if they differ.
    void VerifyChecksum();

private:
    enum class Block { None, Stored, Packed };

    [[noreturn]] void Fail(const char* text) const;
    void FillBitBuffer();
    uint32_t Take(int count);
    void AlignToByte();
    void StartBlock();
    void ReadHuffmanCodes();
    uint8_t* CopyUncompressedBytes(uint8_t* out, const uint8_t* limit);
    uint8_t* DecompressBytes(const uint8_t* history, uint8_t* out, const uint8_t* limit);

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
