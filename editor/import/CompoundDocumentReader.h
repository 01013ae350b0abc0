#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ambrel {

/// Reads a file that contains several streams of data. Each stream is stored in a chain of sectors.
class CompoundDocumentReader {
public:
    /// Throws veltroFileException if the file has another format.
    explicit CompoundDocumentReader(std::vector<uint8_t> bytes);

    /// Returns the contents of the stream with this name, or an empty vector if there is none. Throws an
    /// exception if the stream is damaged.
    std::vector<uint8_t> ReadStream(std::u16string_view name) const;

private:
    struct Entry {
        std::u16string name;
        uint32_t firstSector;
        uint32_t size;
    };
    /// Sectors of a file. For each sector, `next` contains the number of the sector in which its stream
    /// continues.
    struct Chains {
        std::vector<uint32_t> next;
        std::span<const uint8_t> data;
        size_t sectorSize;
    };

    void ReadAllocationTable();
    void ReadDirectory();
    static std::vector<uint8_t> ReadSectorChain(const Chains& chains, uint32_t first);

    std::vector<uint8_t> bytes_;
    Chains sectors_;
    /// Short streams are stored in smaller sectors. These sectors are part of another stream, `miniStream_`.
    Chains miniSectors_;
    std::vector<uint8_t> miniStream_;
    std::vector<Entry> entries_;
    /// Size in bytes from which a stream is stored in normal sectors. Shorter streams are stored in
    /// `miniStream_`.
    uint32_t smallestOrdinary_ = 0;
};

} // namespace ambrel
