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

/// Thrown if a file cannot be read or written, or its contents are invalid.
class veltroFileException : public std::logic_error {
public:
    using std::logic_error::logic_error;
};

/// Thrown when writing a text that is too long to be read again.
class veltroFileTextException : public veltroFileException {
public:
    veltroFileTextException() : veltroFileException("a text is longer than 18000 characters") {}
};

/// Thrown if the file was made by a newer version.
class veltroFileVersionException : public veltroFileException {
public:
    using veltroFileException::veltroFileException;
};

/// Thrown if the user cancels an operation, e.g. loading or publishing.
class veltroCancelException : public veltroFileException {
public:
    veltroCancelException() : veltroFileException("the load was cancelled") {}
};

/// Converts the four letters of a chunk id to a number. The first letter is the highest byte.
consteval uint32_t ChunkId(const char (&id)[5]) {
    return uint32_t(id[0]) << 24 | uint32_t(id[1]) << 16 | uint32_t(id[2]) << 8 | uint32_t(id[3]);
}
bool IsKnownChunkId(uint32_t id);

struct ChunkHeader {
    uint32_t id = 0;
    /// Number of bytes in the chunk after this field.
    uint64_t size = 0;
    uint32_t flags = 0;

    static constexpr uint32_t Skippable = 1;
};

/// Types that can be read and written as a single value: numbers and enumerations. The lowest byte is stored
/// first.
template <typename T>
concept RecordValue = std::is_arithmetic_v<T> || std::is_enum_v<T>;

/// A stream of bytes with a position. Adds functions to read and write the values, texts and chunks of a
/// presentation file. Reading values beyond the end throws.
class VeltroFile {
public:
    enum Mode : int { Reading = 4, Writing = 8 };
    enum Origin : int { FromStart, FromHere, FromEnd };

    virtual ~VeltroFile() = default;

    WString name;
    RecordContext context;

    /// Completes the file. Must always be called after writing, because it throws if anything could not be
    /// written. A file on disk gets its name only at this moment.
    virtual void Close() = 0;
    virtual bool IsEOF() const = 0;
    /// Returns the number of bytes read.
    virtual size_t ReadBytes(void* buffer, size_t count) = 0;
    virtual size_t WriteBytes(const void* buffer, size_t count) = 0;
    virtual uint64_t GetSize() const = 0;
    virtual bool Seek(int64_t offset, int origin) = 0;
    virtual uint64_t Tell() const = 0;

    uint64_t RemainingBytes() const;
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

    /// Reads the number of items that follow. Throws if the file is damaged, i.e. too short for so many items
    /// of at least `leastBytesPerItem` bytes.
    uint32_t ReadCount(size_t leastBytesPerItem);
    /// Reads a text: a 32-bit length and the characters. If the characters contain a zero, the text ends
    /// there.
    WString ReadString();
    void WriteString(const WString& text);
    std::vector<uint8_t> ReadBlock(uint64_t count);

    void StartNewChunk(uint32_t id, uint32_t flags = 0);
    /// Closes the innermost open chunk.
    void EndChunk();
    /// Reads the header of the next chunk. Returns true if the program knows this kind of chunk. If
    /// `skipUnknown` is true, skips unknown chunks that are marked as skippable. At the end of the file,
    /// `header` stays empty.
    bool ReadChunkHeader(ChunkHeader& header, bool skipUnknown);
    /// Reads the header of the next known chunk. If the chunk has another id, throws veltroFileException with
    /// `message`.
    void ExpectChunk(uint32_t id, const char* message);
    void SkipChunk();
    /// True if the next chunk has this id. The position does not change.
    bool PeekChunkId(uint32_t id);

    static constexpr uint32_t LongestString = 18000;

private:
    void SkipBody(const ChunkHeader& header);

    /// For each open chunk, the position in the file where its size must be written.
    std::vector<uint64_t> openChunks_;
};

/// A file on disk. When writing, the old file stays unchanged until Close() replaces it with the complete new
/// one. If a write fails or Close() is not called, the old file stays.
class DiskFile : public VeltroFile {
public:
    /// Opens the file. If this fails, throws veltroFileException with the reason.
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

/// Reads a file from existing memory, which must stay valid.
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

/// A file in memory that can be read and written. The memory grows as needed.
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

/// Opens a file for reading or writing. A name like "::RESOURCE:5" means data built into the program, and
/// "::MEMORY:3" means a MemoryBlock. If the file cannot be opened, returns null and writes the reason to the
/// log.
std::unique_ptr<VeltroFile> OpenFileByName(const WString& name, int mode);

/// Makes a block of memory available to OpenFileByName while this object exists.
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

/// Registers data built into the program. The memory must stay valid until the program ends.
void AddResource(uint16_t number, std::span<const uint8_t> bytes);
bool HasResource(uint16_t number);

} // namespace ambrel
