#pragma once

#include <array>
#include <cstdint>
#include <span>

namespace ambrel {

/// Decodes one prefix code by looking up several bits at once.
///
/// An entry holds all that follows from a code: how many bits the code takes, how many extra bits come after
/// it, and what it stands for. Codes longer than the first look-up go on in a second table.
class HuffmanTable {
public:
    enum Kind : uint32_t { Literal = 0x8000, Special = 0x4000, Next = 0x2000, End = 0x1000 };

    /// `size` is the number of bits of the code and the extra bits together.
    struct Entry {
        uint32_t bits;

        uint32_t Size() const { return bits & 0x3F; }
        uint32_t CodeSize() const { return bits >> 8 & 0xF; }
        uint32_t Value() const { return bits >> 16; }
        bool Is(Kind kind) const { return bits & kind; }
    };
    static constexpr Entry MakeEntry(uint32_t value, uint32_t extraBits, uint32_t kind = 0) {
        return {value << 16 | kind | extraBits};
    }

    /// What no code leads to.
    static constexpr Entry None = {Special};

    static constexpr int MaxCodeSize = 15;

    explicit HuffmanTable(int firstBits) : firstBits_(firstBits) {}

    /// False when the lengths promise more codes than there are. `meanings` has an entry without its code's
    /// size for each symbol.
    bool Build(std::span<const uint8_t> lengths, std::span<const Entry> meanings);

    /// The entry for the code at the start of the bits; Special alone when there is none.
    Entry Find(uint64_t bits) const {
        const Entry entry = entries_[bits & ((1u << firstBits_) - 1)];
        return entry.Is(Next) ? Continue(entry, bits) : entry;
    }
    Entry FindFirst(uint64_t bits) const { return entries_[bits & ((1u << firstBits_) - 1)]; }
    Entry Continue(Entry entry, uint64_t bits) const {
        return entries_[entry.Value() + (bits >> firstBits_ & ((1u << (MaxCodeSize - firstBits_)) - 1))];
    }

private:
    static constexpr int MaxSymbols = 288;

    const int firstBits_;
    /// Long codes share a second table when their first bits are the same.
    std::array<Entry, (1 << 11) + MaxSymbols * 16> entries_;
};

} // namespace ambrel
