#include "engine/host/files/ZipArchive.h"

#include "engine/host/files/Files.h"
#include "engine/host/files/UnpackTarget.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <minizip/unzip.h>
#include <vector>

namespace ambrel {

namespace {

constexpr size_t pieceSize = 256 * 1024;
/// Deflate, the compression method, cannot reduce data by more than this factor. If an archive seems to
/// contain more, several entries use the same data. Such archives are made on purpose to fill the disk.
constexpr uint64_t bestCompression = 1032;

class Archive {
public:
    explicit Archive(const std::string& path) : file(unzOpen64(path.c_str())) {}
    ~Archive() {
        if (file) unzClose(file);
    }
    Archive(const Archive&) = delete;
    Archive& operator=(const Archive&) = delete;

    const unzFile file;
};

/// Returns the total size of the unpacked entries, as stated in the archive's directory.
uint64_t TotalSize(unzFile archive) {
    uint64_t total = 0;
    for (int next = unzGoToFirstFile(archive); next == UNZ_OK; next = unzGoToNextFile(archive)) {
        unz_file_info64 info;
        if (unzGetCurrentFileInfo64(archive, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) break;
        total += std::min<uint64_t>(info.uncompressed_size, UINT64_MAX - total);
    }
    return total;
}

/// Unpacks the current entry. Stops if it contains more data than the archive's directory says.
bool ExtractZipEntry(unzFile archive, UnpackTarget& target) {
    unz_file_info64 info;
    if (unzGetCurrentFileInfo64(archive, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK) return false;
    std::string bytes(info.size_filename, '\0');
    if (unzGetCurrentFileInfo64(archive, &info, bytes.data(), bytes.size(), nullptr, 0, nullptr, 0) != UNZ_OK)
        return false;
    const WString name = DecodeText(bytes);
    if (GetPathFileName(name).IsEmpty()) return target.CreateFolder(name);

    const auto file = target.Create(name);
    if (!file || unzOpenCurrentFile(archive) != UNZ_OK) return false;
    std::vector<char> piece(pieceSize);
    uint64_t left = info.uncompressed_size;
    int count = 0;
    while ((count = unzReadCurrentFile(archive, piece.data(), piece.size())) > 0) {
        if (static_cast<uint64_t>(count) > left || !file->Write(piece.data(), count)) break;
        left -= count;
    }
    // Closing the entry also verifies its checksum.
    const bool done = unzCloseCurrentFile(archive) == UNZ_OK && count == 0 && file->Commit();
    target.ThrowIfDiskFull(file->Error());
    return done;
}

} // namespace

bool ExtractZipToFolder(const WString& archiveName, const WString& destination) {
    const Archive archive(NativePath(archiveName));
    if (!archive.file) return false;
    const uint64_t size = TotalSize(archive.file);
    if (size / bestCompression > static_cast<uint64_t>(GetFileSize64(archiveName))) {
        LogPrintfLn("\"%s\" promises more than it can hold", PathOrNameForDisplay(archiveName));
        return false;
    }
    UnpackTarget target(destination, size);
    bool complete = true;
    int next = unzGoToFirstFile(archive.file);
    for (; next == UNZ_OK; next = unzGoToNextFile(archive.file)) {
        if (ExtractZipEntry(archive.file, target)) continue;
        LogPrintfLn("an entry of \"%s\" could not be unpacked", PathOrNameForDisplay(archiveName));
        complete = false;
    }
    return complete && next == UNZ_END_OF_LIST_OF_FILE;
}

} // namespace ambrel
