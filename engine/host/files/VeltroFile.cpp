#include "engine/host/files/VeltroFile.h"

#include "platform/Machine.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace ambrel {

namespace {

constexpr uint32_t knownChunks[] = {
    ChunkId("TRAN"), ChunkId("FPTH"), ChunkId("FPT2"), ChunkId("ACTR"), ChunkId("CHAP"),
    ChunkId("SPAT"), ChunkId("PRGM"), ChunkId("PGMM"), ChunkId("STEP"), ChunkId("VISN"),
    ChunkId("VIS2"), ChunkId("USER"), ChunkId("PEVT"), ChunkId("ACPR"),
};

/// Size of three additional numbers that follow the header of some chunks. They are included in the size of
/// the chunk.
constexpr uint64_t longHeaderWords = 3 * sizeof(uint32_t);

} // namespace

bool IsKnownChunkId(uint32_t id) {
    return std::ranges::find(knownChunks, id) != std::end(knownChunks);
}

uint64_t VeltroFile::RemainingBytes() const {
    const uint64_t size = GetSize();
    return size - std::min(size, Tell());
}

void VeltroFile::ReadExact(void* buffer, size_t count) {
    if (ReadBytes(buffer, count) != count) throw veltroFileException("failed to ReadBytes");
}

void VeltroFile::WriteExact(const void* buffer, size_t count) {
    if (WriteBytes(buffer, count) != count) throw veltroFileException("Failed to WriteBytes : ");
}

uint32_t VeltroFile::ReadCount(size_t leastBytesPerItem) {
    const uint32_t count = Read<uint32_t>();
    if (uint64_t{count} * std::max<size_t>(leastBytesPerItem, 1) > RemainingBytes())
        throw veltroFileException("invalid count");
    return count;
}

WString VeltroFile::ReadString() {
    const uint32_t count = Read<uint32_t>();
    if (count > LongestString) throw veltroFileException("invalid string size");
    std::u16string units(count, u'\0');
    ReadExact(units.data(), count * sizeof(char16_t));
    units.resize(std::min(units.find(u'\0'), units.size()));
    return units;
}

void VeltroFile::WriteString(const WString& text) {
    if (text.Length() > LongestString) {
        if (!context.cutsLongTexts) throw veltroFileTextException();
        context.hasCutText = true;
        return WriteString(text.Substring(0, LongestString));
    }
    Write(static_cast<uint32_t>(text.Length()));
    WriteExact(text.Text(), text.Length() * sizeof(char16_t));
}

std::vector<uint8_t> VeltroFile::ReadBlock(uint64_t count) {
    if (count > RemainingBytes()) throw veltroFileException("failed to ReadBytes");
    // If a block is larger than this, check first whether there is enough free memory. Linux allows
    // allocating more memory than there is, and later ends the program that uses it.
    constexpr uint64_t Large = uint64_t{1} << 30;
    if (count > Large && count > static_cast<uint64_t>(platform::PhysicalMemory().available))
        throw std::bad_alloc();
    std::vector<uint8_t> bytes(count);
    ReadExact(bytes.data(), count);
    return bytes;
}

void VeltroFile::StartNewChunk(uint32_t id, uint32_t flags) {
    Write(id);
    const uint64_t sizeField = Tell();
    Write(uint64_t{0});
    if (context.longChunkHeaders) {
        Write(uint32_t{0});
        Write(flags);
        Write(uint32_t{0});
    }
    openChunks_.push_back(sizeField);
}

void VeltroFile::EndChunk() {
    if (openChunks_.empty()) throw veltroFileException("no chunk is open");
    const uint64_t sizeField = openChunks_.back();
    openChunks_.pop_back();
    const uint64_t end = Tell();
    Seek(sizeField, FromStart);
    Write(end - sizeField - sizeof(uint64_t));
    Seek(end, FromStart);
}

bool VeltroFile::ReadChunkHeader(ChunkHeader& header, bool skipUnknown) {
    for (;;) {
        header = {};
        if (RemainingBytes() == 0) return false;
        Read(header.id);
        Read(header.size);
        if (context.longChunkHeaders) {
            Read<uint32_t>();
            Read(header.flags);
            Read<uint32_t>();
        }
        if (IsKnownChunkId(header.id)) return true;
        if (!skipUnknown || !(header.flags & ChunkHeader::Skippable)) return false;
        SkipBody(header);
    }
}

void VeltroFile::ExpectChunk(uint32_t id, const char* message) {
    ChunkHeader header;
    ReadChunkHeader(header, true);
    if (header.id != id) throw veltroFileException(message);
}

void VeltroFile::SkipChunk() {
    ChunkHeader header;
    ReadChunkHeader(header, true);
    if (header.id != 0) SkipBody(header);
}

void VeltroFile::SkipBody(const ChunkHeader& header) {
    const uint64_t words = context.longChunkHeaders ? longHeaderWords : 0;
    if (header.size < words || header.size - words > RemainingBytes())
        throw veltroFileException("invalid chunk size");
    Seek(header.size - words, FromHere);
}

bool VeltroFile::PeekChunkId(uint32_t id) {
    if (RemainingBytes() < sizeof(id)) return false;
    const uint32_t next = Read<uint32_t>();
    Seek(-static_cast<int64_t>(sizeof(id)), FromHere);
    return next == id;
}

} // namespace ambrel
