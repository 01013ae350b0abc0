#include "engine/host/ZipArchive.h"

#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/UnpackTarget.h"

#include <minizip/unzip.h>
#include <vector>

namespace ambrel {

namespace {

constexpr size_t pieceSize = 256 * 1024;
/// No deflated stream expands further. An archive that promises more lets its entries share their bytes.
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

/// Writes the current entry, as long as it stays within the space that is left for the whole archive.
bool ExtractZipEntry(unzFile archive, UnpackTarget& target, uint64_t& space) {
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
    int count = 0;
    while ((count = unzReadCurrentFile(archive, piece.data(), piece.size())) > 0) {
        if (static_cast<uint64_t>(count) > space || !file->Write(piece.data(), count)) break;
        space -= count;
    }
    // Closing compares the check value of what was read.
    return unzCloseCurrentFile(archive) == UNZ_OK && count == 0 && file->Commit();
}

} // namespace

bool ExtractZipToFolder(const WString& archiveName, const WString& destination) {
    const Archive archive(NativePath(archiveName));
    if (!archive.file) return false;
    UnpackTarget target(destination);
    uint64_t space = GetFileSize64(archiveName) * bestCompression;
    bool complete = true;
    int next = unzGoToFirstFile(archive.file);
    for (; next == UNZ_OK; next = unzGoToNextFile(archive.file)) {
        if (ExtractZipEntry(archive.file, target, space)) continue;
        LogPrintfLn("an entry of \"%s\" could not be unpacked", archiveName);
        complete = false;
    }
    return complete && next == UNZ_END_OF_LIST_OF_FILE;
}

} // namespace ambrel
