#include "engine/host/files/PackedFolder.h"
#include "engine/host/files/VeltroFile.h"
#include "fuzz/UnpackCheck.h"

#include <zlib.h>

using namespace ambrel;

namespace {

/// Corrects the checksum of each entry in the packed folder. Otherwise, nearly every input would be rejected
/// because of a wrong checksum.
std::vector<uint8_t> WithRightChecks(std::span<const uint8_t> block) {
    BufferFile file(std::vector<uint8_t>(block.begin(), block.end()));
    try {
        file.Seek(6, VeltroFile::FromStart);
        while (file.Read<uint16_t>() != 0) {
            file.ReadString();
            file.Read<uint64_t>();
            const auto storedSize = file.Read<uint64_t>();
            const uint64_t check = file.Tell();
            file.Read<uint32_t>();
            const std::vector<uint8_t> stored = file.ReadBlock(storedSize);
            const uint64_t next = file.Tell();
            file.Seek(check, VeltroFile::FromStart);
            file.Write(static_cast<uint32_t>(crc32_z(0, stored.data(), stored.size())));
            file.Seek(next, VeltroFile::FromStart);
        }
    } catch (const veltroFileException&) {
    }
    return file.Bytes();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static UnpackCheck check;
    const std::vector<uint8_t> block = WithRightChecks({data, size});
    const MemoryBlock archive(block);
    ExtractPackedFolder(archive.Name(), check.Destination());
    check.CheckUnpackedFiles();
    return 0;
}
