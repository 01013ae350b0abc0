#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ambrel {

/// A file that holds other files, its streams, in chains of sectors.
class CompoundDocumentReader {
public:
    /// Throws veltroFileException for bytes that are no such file.
    explicit CompoundDocumentReader(std::vector<uint8_t> bytes);

    /// Empty when there is no stream of that name. Throws for a damaged one.
    std::vector<uint8_t> ReadStream(std::u16string_view name) const;

private:
    struct Entry {
        std::u16string name;
        uint32_t firstSector;
        uint32_t size;
    };
    /// A table that gives each sector's successor, over the sectors themselves.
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
    Chains miniSectors_; ///< for small streams; they lie in a stream of their own
    std::vector<uint8_t> miniStream_;
    std::vector<Entry> entries_;
    uint32_t smallestOrdinary_ = 0; ///< streams below this size are small
};

} // namespace ambrel
