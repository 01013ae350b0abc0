#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace ambrel {

/// Decodes a Huffman code, in which frequent symbols have short codes. Looks up the next bits of the stream
/// in a table.
///
/// Each entry contains the length of the code, the number of extra bits that follow, and the symbol. For a
/// long code, the entry refers to a second table.
class HuffmanTable {
public:
    enum Kind : uint32_t { Literal = 0x8000, Special = 0x4000, Next = 0x2000, End = 0x1000 };

    /// An entry of the table. Size() is the number of bits of the code and its extra bits together.
    struct Entry {
        uint32_t bits;

        uint32_t Size() const { return bits & 0x3F; }
        uint32_t HuffmanCodeLength() const { return bits >> 8 & 0xF; }
        uint32_t Value() const { return bits >> 16; }
        bool IsOfKind(Kind kind) const { return bits & kind; }
    };
    static constexpr Entry MakeEntry(uint32_t value, uint32_t extraBits, uint32_t kind = 0) {
        return {value << 16 | kind | extraBits};
    }

    /// Entry for bits that are not a valid code.
    static constexpr Entry None = {Special};

    static constexpr int MaxCodeSize = 15;

    explicit HuffmanTable(int firstBits) : firstBits_(firstBits) {}

    /// Creates the table. `lengths` contains the code length of each symbol, and `meanings` its table entry
    /// without the code length. Returns false if the lengths are invalid.
    bool Build(std::span<const uint8_t> lengths, std::span<const Entry> meanings);

    /// Returns the table entry for the code at the start of `bits`, or None if the code is invalid.
    Entry Find(uint64_t bits) const {
        const Entry entry = entries_[bits & ((1u << firstBits_) - 1)];
        return entry.IsOfKind(Next) ? Continue(entry, bits) : entry;
    }
    Entry FindHuffmanEntry(uint64_t bits) const { return entries_[bits & ((1u << firstBits_) - 1)]; }
    Entry Continue(Entry entry, uint64_t bits) const {
        return entries_[entry.Value() + (bits >> firstBits_ & ((1u << (MaxCodeSize - firstBits_)) - 1))];
    }

private:
    static constexpr int MaxSymbols = 288;

    const int firstBits_;
    /// The first table, followed by the second tables for long codes. Long codes that begin with the same
    /// bits share a second table.
    std::array<Entry, (1 << 11) + MaxSymbols * 16> entries_;
};

} // namespace ambrel
