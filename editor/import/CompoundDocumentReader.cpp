#include "editor/import/CompoundDocumentReader.h"

#include "engine/host/files/VeltroFile.h"

#include <algorithm>
#include <cstring>

namespace ambrel {

namespace {

constexpr uint8_t Signature[] = {0xD0, 0xCF, 0x11, 0xE0, 0xA1, 0xB1, 0x1A, 0xE1};
constexpr size_t HeaderSize = 512;
/// Highest sector number. Higher numbers mark the end of a chain of sectors.
constexpr uint32_t LastSector = 0xFFFFFFFA;

namespace header {
constexpr size_t SectorShift = 30, MiniSectorShift = 32, TableSectorCount = 44, FirstDirectorySector = 48,
                 SmallestOrdinary = 56, FirstMiniTableSector = 60, FirstListSector = 68, TableSectors = 76;
constexpr size_t ListedTableSectors = 109;
} // namespace header

namespace entry {
constexpr size_t Size = 128, NameLength = 64, FirstSector = 116, StreamSize = 120;
}

template <class T>
T Get(std::span<const uint8_t> bytes, size_t at) {
    if (at > bytes.size() || bytes.size() - at < sizeof(T))
        throw veltroFileException("the document ends too early");
    T value;
    std::memcpy(&value, bytes.data() + at, sizeof(T));
    return value;
}

std::vector<uint32_t> AsNumbers(const std::vector<uint8_t>& bytes) {
    std::vector<uint32_t> numbers(bytes.size() / sizeof(uint32_t));
    if (!numbers.empty()) std::memcpy(numbers.data(), bytes.data(), numbers.size() * sizeof(uint32_t));
    return numbers;
}

} // namespace

CompoundDocumentReader::CompoundDocumentReader(std::vector<uint8_t> bytes) : bytes_(std::move(bytes)) {
    if (bytes_.size() < HeaderSize || !std::ranges::equal(Signature, std::span(bytes_).first(8)))
        throw veltroFileException("the file is not in the format of PowerPoint 97 to 2003");
    const int shift = Get<uint16_t>(bytes_, header::SectorShift);
    const int miniShift = Get<uint16_t>(bytes_, header::MiniSectorShift);
    if (shift < 9 || shift > 12 || miniShift < 4 || miniShift > shift)
        throw veltroFileException("the document has an unknown layout");
    smallestOrdinary_ = Get<uint32_t>(bytes_, header::SmallestOrdinary);
    sectors_.sectorSize = size_t{1} << shift;
    miniSectors_.sectorSize = size_t{1} << miniShift;
    // The first sector of the file contains the header. Sector 0 follows it.
    if (bytes_.size() > sectors_.sectorSize) sectors_.data = std::span(bytes_).subspan(sectors_.sectorSize);
    ReadAllocationTable();
    ReadDirectory();
}

void CompoundDocumentReader::ReadAllocationTable() {
    const size_t numbersPerSector = sectors_.sectorSize / sizeof(uint32_t);
    const uint32_t count = Get<uint32_t>(bytes_, header::TableSectorCount);
    if (count > sectors_.data.size() / sectors_.sectorSize + 1)
        throw veltroFileException("the document is damaged");
    uint32_t listSector = Get<uint32_t>(bytes_, header::FirstListSector);
    for (uint32_t i = 0; i < count; ++i) {
        uint32_t sector;
        if (i < header::ListedTableSectors) {
            sector = Get<uint32_t>(bytes_, header::TableSectors + i * sizeof(uint32_t));
        } else {
            // The file header only has room for the first sector numbers. The other numbers are stored in
            // separate sectors, and `place` is the index in such a sector. The last entry of each of these
            // sectors is the number of the next one.
            const size_t place = (i - header::ListedTableSectors) % (numbersPerSector - 1);
            const size_t list = size_t{listSector} * sectors_.sectorSize;
            sector = Get<uint32_t>(sectors_.data, list + place * sizeof(uint32_t));
            if (place == numbersPerSector - 2)
                listSector = Get<uint32_t>(sectors_.data, list + (place + 1) * sizeof(uint32_t));
        }
        for (size_t k = 0; k < numbersPerSector; ++k) {
            const size_t at = size_t{sector} * sectors_.sectorSize + k * sizeof(uint32_t);
            sectors_.next.push_back(Get<uint32_t>(sectors_.data, at));
        }
    }
}

void CompoundDocumentReader::ReadDirectory() {
    const std::vector<uint8_t> directory =
        ReadSectorChain(sectors_, Get<uint32_t>(bytes_, header::FirstDirectorySector));
    for (size_t at = 0; at + entry::Size <= directory.size(); at += entry::Size) {
        std::u16string name;
        const size_t length = std::min<size_t>(Get<uint16_t>(directory, at + entry::NameLength) / 2, 32);
        for (size_t i = 0; i + 1 < length; ++i) name += Get<char16_t>(directory, at + i * 2);
        entries_.push_back({name, Get<uint32_t>(directory, at + entry::FirstSector),
                            Get<uint32_t>(directory, at + entry::StreamSize)});
    }
    if (entries_.empty()) throw veltroFileException("the document is empty");
    // Read the small sectors, which contain the short streams. They are stored in the stream of the first
    // directory entry.
    if (entries_[0].size > 0) miniStream_ = ReadSectorChain(sectors_, entries_[0].firstSector);
    miniSectors_.data = miniStream_;
    miniSectors_.next =
        AsNumbers(ReadSectorChain(sectors_, Get<uint32_t>(bytes_, header::FirstMiniTableSector)));
}

std::vector<uint8_t> CompoundDocumentReader::ReadSectorChain(const Chains& chains, uint32_t first) {
    std::vector<uint8_t> result;
    for (uint32_t sector = first; sector <= LastSector; sector = chains.next[sector]) {
        const size_t at = size_t{sector} * chains.sectorSize;
        const bool isLoop = result.size() > chains.data.size();
        if (sector >= chains.next.size() || at >= chains.data.size() || isLoop)
            throw veltroFileException("the document is damaged");
        const auto part = chains.data.subspan(at, std::min(chains.sectorSize, chains.data.size() - at));
        result.insert(result.end(), part.begin(), part.end());
    }
    return result;
}

std::vector<uint8_t> CompoundDocumentReader::ReadStream(std::u16string_view name) const {
    const auto found = std::ranges::find(entries_, name, &Entry::name);
    if (found == entries_.end() || found->size == 0) return {};
    const bool isSmall = found->size < smallestOrdinary_;
    std::vector<uint8_t> stream = ReadSectorChain(isSmall ? miniSectors_ : sectors_, found->firstSector);
    if (stream.size() < found->size) throw veltroFileException("the document ends too early");
    stream.resize(found->size);
    return stream;
}

} // namespace ambrel
