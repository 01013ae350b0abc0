#pragma once

#include "engine/host/RecordContext.h"
#include "engine/host/WString.h"

#include <bit>
#include <cstddef>
#include <memory>
#include <span>
#include <stdexcept>
#include <type_traits>
#include <vector>

namespace ambrel {

/// A file could not be read or written, or does not hold what it should.
class veltroFileException : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

/// No reader would take so long a text back.
class veltroFileTextException : public veltroFileException {
public:
    veltroFileTextException() : veltroFileException("a text is longer than 18000 characters") {}
};

/// The file comes from a newer version.
class veltroFileVersionException : public veltroFileException {
public:
    using veltroFileException::veltroFileException;
};

/// The user gave up a load.
class veltroCancelException : public veltroFileException {
public:
    veltroCancelException() : veltroFileException("the load was cancelled") {}
};

/// Chunk ids are spelled with their first letter in the highest byte.
consteval uint32_t ChunkId(const char (&id)[5]) {
    return uint32_t(id[0]) << 24 | uint32_t(id[1]) << 16 | uint32_t(id[2]) << 8 | uint32_t(id[3]);
}
bool IsKnownChunkId(uint32_t id);

struct ChunkHeader {
    uint32_t id = 0;
    uint64_t size = 0; ///< of all that follows the size in the file
    uint32_t flags = 0;

    static constexpr uint32_t Skippable = 1;
};

/// Values that a record holds as their own bytes, lowest byte first.
template <typename T>
concept RecordValue = std::is_arithmetic_v<T> || std::is_enum_v<T>;

/// A stream of bytes with a position, and on top of it the values, texts and chunks that records are made
/// of. Reads of records are exact: what is missing throws.
class VeltroFile {
public:
    enum Mode : int { Reading = 4, Writing = 8 };
    enum Origin : int { FromStart, FromHere, FromEnd };

    virtual ~VeltroFile() = default;

    WString name;
    RecordContext context;

    /// Finishes the file. What was written stands under its name only now, and what went wrong on the way
    /// throws here at the latest; so a writer always calls it.
    virtual void Close() = 0;
    virtual bool IsEOF() const = 0;
    /// Answers how many bytes there were.
    virtual size_t ReadBytes(void* buffer, size_t count) = 0;
    virtual size_t WriteBytes(const void* buffer, size_t count) = 0;
    virtual uint64_t GetSize() const = 0;
    virtual bool Seek(int64_t offset, int origin) = 0;
    virtual uint64_t Tell() const = 0;

    uint64_t Remaining() const;
    void ReadExact(void* buffer, size_t count);
    void WriteExact(const void* buffer, size_t count);

    template <RecordValue T>
    T Read() {
        static_assert(std::endian::native == std::endian::little);
        if constexpr (std::is_same_v<T, bool>) {
            return Read<uint8_t>() != 0;
        } else {
            T value;
            ReadExact(&value, sizeof(value));
            return value;
        }
    }
    template <RecordValue T>
    void Read(T& value) {
        value = Read<T>();
    }
    template <RecordValue T>
    void Write(T value) {
        WriteExact(&value, sizeof(value));
    }

    /// A 32-bit number of items that follow; throws when the rest of the file cannot hold that many.
    uint32_t ReadCount(size_t leastBytesPerItem);
    /// A 32-bit length and the units; ends at the first zero unit.
    WString ReadString();
    void WriteString(const WString& text);
    std::vector<uint8_t> ReadBlock(uint64_t count);

    void StartNewChunk(uint32_t id, uint32_t flags = 0);
    /// Closes the innermost open chunk.
    void EndChunk();
    /// True for a known id. At the end of the file the header stays empty. With skipUnknown, chunks that
    /// say so themselves are passed over when their id is unknown.
    bool ReadChunkHeader(ChunkHeader& header, bool skipUnknown);
    void SkipChunk();
    /// Whether a chunk with this id comes next; the position stays.
    bool PeekChunkId(uint32_t id);

    static constexpr uint32_t LongestString = 18000;

private:
    void SkipBody(const ChunkHeader& header);

    std::vector<uint64_t> openChunks_; ///< positions of their size fields
};

/// A file on disk. When it is written anew, the old file stays untouched until Close has put a complete new
/// one in its place; after a failed write, or without Close, it stays for good.
class DiskFile : public VeltroFile {
public:
    /// Throws a veltroFileException that names the file and the reason.
    DiskFile(const WString& name, int mode);
    ~DiskFile() override;

    void Close() override;
    bool IsEOF() const override { return false; }
    size_t ReadBytes(void* buffer, size_t count) override;
    size_t WriteBytes(const void* buffer, size_t count) override;
    uint64_t GetSize() const override;
    bool Seek(int64_t offset, int origin) override;
    uint64_t Tell() const override;

private:
    struct Stream;
    Stream& Checked() const;
    std::unique_ptr<Stream> stream_;
};

/// Bytes that somebody else owns, for reading.
class MemoryFile : public VeltroFile {
public:
    explicit MemoryFile(std::span<const uint8_t> bytes) : bytes_(bytes) {}

    void Close() override { bytes_ = {}; }
    bool IsEOF() const override { return atEnd_; }
    size_t ReadBytes(void* buffer, size_t count) override;
    size_t WriteBytes(const void*, size_t) override { return 0; }
    uint64_t GetSize() const override { return bytes_.size(); }
    bool Seek(int64_t offset, int origin) override;
    uint64_t Tell() const override { return position_; }

private:
    std::span<const uint8_t> bytes_;
    uint64_t position_ = 0;
    bool atEnd_ = false;
};

/// Bytes of its own that grow as they are written.
class BufferFile : public VeltroFile {
public:
    BufferFile() = default;
    explicit BufferFile(std::vector<uint8_t> bytes) : bytes_(std::move(bytes)) {}
    const std::vector<uint8_t>& Bytes() const { return bytes_; }

    void Close() override {}
    bool IsEOF() const override { return position_ >= bytes_.size(); }
    size_t ReadBytes(void* buffer, size_t count) override;
    size_t WriteBytes(const void* buffer, size_t count) override;
    uint64_t GetSize() const override { return bytes_.size(); }
    bool Seek(int64_t offset, int origin) override;
    uint64_t Tell() const override { return position_; }

private:
    std::vector<uint8_t> bytes_;
    uint64_t position_ = 0;
};

/// Opens a disk file, or what a prefix of the name says: "::RESOURCE:5" data built into the program,
/// "::MEMORY:3" a block that a MemoryBlock names. Null when it cannot be opened; the log says why.
std::unique_ptr<VeltroFile> OpenFileByName(const WString& name, int mode);

/// Gives a block of memory a name for OpenFileByName, for as long as this object lives.
class MemoryBlock {
public:
    explicit MemoryBlock(std::span<const uint8_t> bytes);
    ~MemoryBlock();
    MemoryBlock(const MemoryBlock&) = delete;
    MemoryBlock& operator=(const MemoryBlock&) = delete;
    WString Name() const;

private:
    uint32_t number_;
};

/// Data built into the program. The bytes must stay for the whole run.
void AddResource(uint16_t number, std::span<const uint8_t> bytes);
bool HasResource(uint16_t number);

} // namespace ambrel
