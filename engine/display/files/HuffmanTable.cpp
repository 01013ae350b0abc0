#include "engine/display/files/HuffmanTable.h"

#include <algorithm>

namespace ambrel {

namespace {

uint32_t Reversed(uint32_t code, int size) {
    code = (code & 0x5555) << 1 | (code >> 1 & 0x5555);
    code = (code & 0x3333) << 2 | (code >> 2 & 0x3333);
    code = (code & 0x0F0F) << 4 | (code >> 4 & 0x0F0F);
    code = (code & 0x00FF) << 8 | code >> 8;
    return code >> (16 - size);
}

} // namespace

bool HuffmanTable::Build(std::span<const uint8_t> lengths, std::span<const Entry> meanings) {
    std::array<int, MaxCodeSize + 1> counts = {};
    for (const uint8_t length : lengths) ++counts[length];
    counts[0] = 0;

    std::array<uint32_t, MaxCodeSize + 1> next = {};
    uint32_t code = 0;
    for (int size = 1; size <= MaxCodeSize; ++size) {
        code = (code + counts[size - 1]) << 1;
        next[size] = code;
        if (code + counts[size] > 1u << size) return false;
    }

    const uint32_t firstSize = 1u << firstBits_;
    const uint32_t secondSize = 1u << (MaxCodeSize - firstBits_);
    const bool complete = next[MaxCodeSize] + counts[MaxCodeSize] == 1u << MaxCodeSize;
    uint32_t used = firstSize;
    const bool hasLong =
        std::any_of(counts.begin() + firstBits_ + 1, counts.end(), [](int count) { return count > 0; });
    // Mark all entries of the table as invalid first. This is not necessary if every entry will be filled,
    // i.e. if the code is complete and has no long codes.
    if (!complete || hasLong) std::fill_n(entries_.begin(), firstSize, None);

    for (size_t symbol = 0; symbol < lengths.size(); ++symbol) {
        const int size = lengths[symbol];
        if (size == 0) continue;
        const uint32_t reversed = Reversed(next[size]++, size);
        const Entry entry = {meanings[symbol].bits + size + (size << 8)};
        if (size <= firstBits_) {
            for (uint32_t at = reversed; at < firstSize; at += 1u << size) entries_[at] = entry;
            continue;
        }
        Entry& first = entries_[reversed & (firstSize - 1)];
        if (!first.IsOfKind(Next)) {
            first = MakeEntry(used, 0, Next);
            std::fill_n(entries_.begin() + used, secondSize, None);
            used += secondSize;
        }
        for (uint32_t at = reversed >> firstBits_; at < secondSize; at += 1u << (size - firstBits_))
            entries_[first.Value() + at] = entry;
    }
    return true;
}

} // namespace ambrel
