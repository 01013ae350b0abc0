#include "engine/host/files/ZipArchive.h"
#include "fuzz/UnpackCheck.h"

#include <fstream>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static ambrel::UnpackCheck check;
    std::ofstream(check.ArchiveFile(), std::ios::binary).write(reinterpret_cast<const char*>(data), size);
    ambrel::ExtractZipToFolder(ambrel::StoredPath(check.ArchiveFile()), check.Destination());
    check.CheckUnpackedFiles();
    return 0;
}
