#include "engine/display/files/Inflater.h"

#include "engine/display/files/GraphicsException.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace ambrel {

namespace {

using Entry = HuffmanTable::Entry;

constexpr int LiteralSymbols = 288;
constexpr int DistanceSymbols = 32;

constexpr auto LiteralMeanings = [] {
    constexpr uint16_t bases[] = {3,  4,  5,  6,  7,  8,  9,  10, 11,  13,  15,  17,  19,  23, 27,
                                  31, 35, 43, 51, 59, 67, 83, 99, 115, 131, 163, 195, 227, 258};
    constexpr uint8_t extra[] = {0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2,
                                 2, 3, 3, 3, 3, 4, 4, 4, 4, 5, 5, 5, 5, 0};
    std::array<Entry, LiteralSymbols> entries;
    entries.fill(HuffmanTable::None);
    for (int i = 0; i < 256; ++i) entries[i] = HuffmanTable::MakeEntry(i, 0, HuffmanTable::Literal);
    entries[256] = HuffmanTable::MakeEntry(0, 0, HuffmanTable::Special | HuffmanTable::End);
    for (int i = 0; i < 29; ++i) entries[257 + i] = HuffmanTable::MakeEntry(bases[i], extra[i]);
    return entries;
}();

constexpr auto DistanceMeanings = [] {
    std::array<Entry, DistanceSymbols> entries;
    entries.fill(HuffmanTable::None);
    for (uint32_t i = 0; i < 30; ++i) {
        const uint32_t extra = i < 4 ? 0 : i / 2 - 1;
        entries[i] = HuffmanTable::MakeEntry(i < 4 ? i + 1 : ((2 + (i & 1)) << extra) + 1, extra);
    }
    return entries;
}();

constexpr auto LengthMeanings = [] {
    std::array<Entry, 19> entries{};
    for (int i = 0; i < 19; ++i) entries[i] = HuffmanTable::MakeEntry(i, 0, HuffmanTable::Literal);
    return entries;
}();

uint64_t Load64(const uint8_t* at) {
    static_assert(std::endian::native == std::endian::little);
    uint64_t word;
    std::memcpy(&word, at, sizeof(word));
    return word;
}

/// Copies `length` bytes of the earlier output to `out`. They begin `distance` bytes before `out`. Copies
/// whole words, so it may write more bytes than requested.
void CopyMatch(uint8_t* out, uint32_t distance, uint32_t length) {
    const uint8_t* from = out - distance;
    uint8_t* const end = out + length;
    if (distance >= 16) {
        do {
            std::memcpy(out, from, 16);
            out += 16;
            from += 16;
        } while (out < end);
        return;
    }
    if (distance >= 8) {
        do {
            std::memcpy(out, from, 8);
            out += 8;
            from += 8;
        } while (out < end);
        return;
    }
    // In pictures, a pattern of 1 to 7 bytes is often repeated, because a pixel has 3 or 4 bytes. Multiplying
    // the pattern by one of these numbers fills a word with it.
    static constexpr uint64_t Repeat[] = {0,
                                          0x0101010101010101,
                                          0x0001000100010001,
                                          0x0001000001000001,
                                          0x0000000100000001,
                                          0x0000010000000001,
                                          0x0001000000000001,
                                          0x0100000000000001};
    static constexpr uint8_t Step[] = {0, 8, 8, 6, 8, 5, 6, 7};
    const uint64_t pattern = (Load64(from) & ((uint64_t(1) << (8 * distance)) - 1)) * Repeat[distance];
    do {
        std::memcpy(out, &pattern, 8);
        out += Step[distance];
    } while (out < end);
}

} // namespace

Inflater::Inflater(std::span<const uint8_t> input, const char* earlyEnd)
    : next_(input.data()), end_(next_ + input.size()), earlyEnd_(earlyEnd) {
    const uint32_t method = Take(8);
    const uint32_t flags = Take(8);
    if ((method & 15) != 8) Fail("Invalid Compression Method - Not (8) Deflate");
    if ((method * 256 + flags) % 31 != 0) Fail("Invalid IDAT flags");
    if (method >> 4 > 7) Fail("Invalid Compression Window");
    if (flags & 0x20) Fail("Preset dictionary flag set");
}

void Inflater::Fail(const char* text) const {
    // If the input ends too early, the bytes after its end look like an invalid code. Report the missing end
    // in this case.
    throw EPngError(next_ > end_ && bitCount_ < size_t(next_ - end_) * 8 ? earlyEnd_ : text);
}

/// Fills the bit buffer with at least 56 bits. They may include bytes after the end of the input; Fail and
/// VerifyChecksum detect this later.
void Inflater::FillBitBuffer() {
    bits_ |= Load64(next_) << bitCount_;
    next_ += (63 - bitCount_) >> 3;
    bitCount_ |= 56;
}

uint32_t Inflater::Take(int count) {
    if (next_ > end_ + 8) Fail(earlyEnd_);
    FillBitBuffer();
    const uint32_t value = bits_ & ((uint64_t(1) << count) - 1);
    bits_ >>= count;
    bitCount_ -= count;
    return value;
}

void Inflater::AlignToByte() {
    const uint32_t odd = bitCount_ & 7;
    bits_ >>= odd;
    bitCount_ -= odd;
}

void Inflater::StartBlock() {
    finalBlock_ = Take(1) != 0;
    const uint32_t type = Take(2);
    stored_ = type == 0;
    if (stored_) {
        AlignToByte();
        storedLeft_ = Take(16);
        if ((storedLeft_ ^ Take(16)) != 0xFFFF) Fail("Invalid Literal Count");
        block_ = Block::Stored;
        return;
    }
    block_ = Block::Packed;
    if (type == 3) Fail("Invalid Compression Type");
    if (type == 2) return ReadHuffmanCodes();
    std::array<uint8_t, LiteralSymbols> lengths;
    std::fill(lengths.begin(), lengths.begin() + 144, 8);
    std::fill(lengths.begin() + 144, lengths.begin() + 256, 9);
    std::fill(lengths.begin() + 256, lengths.begin() + 280, 7);
    std::fill(lengths.begin() + 280, lengths.end(), 8);
    literals_.Build(lengths, LiteralMeanings);
    std::fill_n(lengths.begin(), DistanceSymbols, 5);
    distances_.Build(std::span(lengths).first(DistanceSymbols), DistanceMeanings);
}

void Inflater::ReadHuffmanCodes() {
    const uint32_t literals = Take(5) + 257;
    const uint32_t distances = Take(5) + 1;
    const uint32_t lengthCodes = Take(4) + 4;
    static constexpr uint8_t Order[] = {16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15};
    std::array<uint8_t, 19> codeLengths = {};
    for (uint32_t i = 0; i < lengthCodes; ++i) codeLengths[Order[i]] = static_cast<uint8_t>(Take(3));
    // The code lengths that follow are themselves compressed. First build the table for decompressing them.
    // Use distances_ for it, because it is not needed for anything else yet.
    if (!distances_.Build(codeLengths, LengthMeanings)) Fail("Bad Code");

    // The code lengths of literals and distances are stored as a single list. A repeated value may belong to
    // both parts, so read the whole list first and split it afterwards.
    std::array<uint8_t, LiteralSymbols + DistanceSymbols + 138> lengths;
    const uint32_t total = literals + distances;
    for (uint32_t i = 0; i < total;) {
        Take(0);
        const Entry entry = distances_.Find(bits_);
        if (!entry.IsOfKind(HuffmanTable::Literal)) Fail("Bad Code");
        Take(entry.Size());
        if (entry.Value() < 16) {
            lengths[i++] = static_cast<uint8_t>(entry.Value());
            continue;
        }
        if (entry.Value() == 16 && i == 0) Fail("Length Command Without Length");
        const uint8_t repeated = entry.Value() == 16 ? lengths[i - 1] : 0;
        const uint32_t count = entry.Value() == 16   ? 3 + Take(2)
                               : entry.Value() == 17 ? 3 + Take(3)
                                                     : 11 + Take(7);
        if (i + count > total) Fail("Length Command Out of Range");
        std::fill_n(lengths.begin() + i, count, repeated);
        i += count;
    }
    if (literals > LiteralSymbols || !literals_.Build(std::span(lengths).first(literals), LiteralMeanings) ||
        !distances_.Build(std::span(lengths).subspan(literals, distances), DistanceMeanings))
        Fail("Bad Huffman Code Length");
}

uint8_t* Inflater::Run(const uint8_t* history, uint8_t* out, const uint8_t* limit) {
    uint8_t* const start = out;
    while (out < limit && !finished_) {
        if (block_ == Block::None) StartBlock();
        out = block_ == Block::Stored ? CopyUncompressedBytes(out, limit)
                                      : DecompressBytes(history, out, limit);
        if (block_ == Block::None) finished_ = finalBlock_;
    }
    sum_ = Adler32Update(sum_, {start, out});
    return out;
}

uint8_t* Inflater::CopyUncompressedBytes(uint8_t* out, const uint8_t* limit) {
    // The bit buffer contains bytes that were read too early. Go back to the first of them.
    const uint8_t* from = next_ - bitCount_ / 8;
    bits_ = 0;
    bitCount_ = 0;
    const size_t count = std::min<size_t>(storedLeft_, limit - out);
    if (from > end_ || count > static_cast<size_t>(end_ - from)) throw EPngError(earlyEnd_);
    std::memcpy(out, from, count);
    next_ = from + count;
    storedLeft_ -= static_cast<uint32_t>(count);
    if (storedLeft_ == 0) block_ = Block::None;
    return out + count;
}

uint8_t* Inflater::DecompressBytes(const uint8_t* history, uint8_t* out, const uint8_t* limit) {
    const auto take = [this](Entry entry) {
        bits_ >>= entry.Size();
        bitCount_ -= entry.Size();
    };
    const auto valueOf = [](Entry entry, uint64_t bits) {
        const uint32_t extra = entry.Size() - entry.HuffmanCodeLength();
        return entry.Value() +
               static_cast<uint32_t>(bits >> entry.HuffmanCodeLength() & ((uint64_t(1) << extra) - 1));
    };
    while (out < limit) {
        if (next_ > end_ + 8) Fail(earlyEnd_);
        FillBitBuffer();
        Entry entry = literals_.FindHuffmanEntry(bits_);
        // Decode up to two literals without refilling the bit buffer. It contains at least 56 bits, which is
        // enough for them and a following length.
        for (int i = 0; i < 2 && entry.IsOfKind(HuffmanTable::Literal); ++i) {
            *out++ = static_cast<uint8_t>(entry.Value());
            take(entry);
            entry = literals_.FindHuffmanEntry(bits_);
        }
        if (entry.IsOfKind(HuffmanTable::Next)) entry = literals_.Continue(entry, bits_);
        if (entry.IsOfKind(HuffmanTable::Literal)) {
            *out++ = static_cast<uint8_t>(entry.Value());
            take(entry);
            continue;
        }
        if (entry.IsOfKind(HuffmanTable::Special)) {
            if (!entry.IsOfKind(HuffmanTable::End))
                Fail(entry.HuffmanCodeLength() ? "Invalid Huffman Literal Value" : "Bad Huffman Code Length");
            take(entry);
            block_ = Block::None;
            return out;
        }
        const uint32_t length = valueOf(entry, bits_);
        take(entry);
        FillBitBuffer();
        const Entry place = distances_.Find(bits_);
        if (place.IsOfKind(HuffmanTable::Special))
            Fail(place.HuffmanCodeLength() ? "Invalid Huffman Distance Value" : "Bad Huffman Code Length");
        const uint32_t distance = valueOf(place, bits_);
        take(place);
        if (distance > static_cast<size_t>(out - history)) Fail("Invalid Huffman Distance Value");
        CopyMatch(out, distance, length);
        out += length;
    }
    return out;
}

void Inflater::VerifyChecksum() {
    AlignToByte();
    uint32_t stored = 0;
    for (int i = 0; i < 4; ++i) stored = stored << 8 | Take(8);
    if (stored != sum_ || next_ - bitCount_ / 8 > end_) Fail("Stream Adler 32 Checksum error");
}

/// Updates an Adler-32 checksum. It consists of two sums: all bytes, and all bytes multiplied by their
/// position, counted from the end. For speed, the bytes are first added up in 16 columns, and the columns are
/// multiplied afterwards.
uint32_t Adler32Update(uint32_t sum, std::span<const uint8_t> bytes) {
    constexpr uint32_t Modulus = 65521;
    constexpr uint32_t Columns = 16;
    constexpr size_t MostRows = 23; // with more rows, the sum of a column would exceed 16 bits
    using Row = uint8_t __attribute__((vector_size(Columns)));
    using Half = uint16_t __attribute__((vector_size(Columns)));
    uint32_t low = sum & 0xFFFF;
    uint32_t high = sum >> 16;
    const uint8_t* at = bytes.data();
    size_t left = bytes.size();
    while (left >= Columns) {
        const size_t rows = std::min(left / Columns, MostRows);
        Half columns[2] = {};
        Half totals[2] = {};
        for (size_t i = 0; i < rows; ++i, at += Columns) {
            Row row;
            std::memcpy(&row, at, sizeof(row));
            totals[0] += columns[0];
            totals[1] += columns[1];
            columns[0] += reinterpret_cast<Half>(
                __builtin_shufflevector(row, Row{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
            columns[1] += reinterpret_cast<Half>(__builtin_shufflevector(row, Row{}, 8, 16, 9, 17, 10, 18, 11,
                                                                         19, 12, 20, 13, 21, 14, 22, 15, 23));
        }
        uint16_t column[Columns];
        uint16_t total[Columns];
        std::memcpy(column, columns, sizeof(column));
        std::memcpy(total, totals, sizeof(total));
        high += static_cast<uint32_t>(rows) * Columns * low;
        for (uint32_t i = 0; i < Columns; ++i) {
            high += Columns * total[i] + (Columns - i) * column[i];
            low += column[i];
        }
        left -= rows * Columns;
        low %= Modulus;
        high %= Modulus;
    }
    for (; left > 0; --left) {
        low += *at++;
        high += low;
    }
    return high % Modulus << 16 | low % Modulus;
}

} // namespace ambrel
