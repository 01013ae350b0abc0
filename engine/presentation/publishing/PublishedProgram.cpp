#include "engine/presentation/publishing/PublishedProgram.h"

#include "engine/host/files/FileContents.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/PackedFolder.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <unistd.h>
#include <zlib.h>

namespace ambrel {

namespace {

constexpr uint32_t Tag = ChunkId("ABCF");
constexpr uint64_t TrailerSize = sizeof(uint64_t) + sizeof(Tag);

std::unique_ptr<VeltroFile> Open(const WString& name, int mode) {
    auto file = OpenFileByName(name, mode);
    if (!file) {
        throw veltroFileException("cannot open " + name.ToUtf8());
    }
    return file;
}

} // namespace

bool IsProgramFile(const WString& name) {
    if (name.HasExtension("exe")) {
        return true;
    }
    constexpr uint32_t Elf = 0x464C457F;
    const auto file = OpenFileByName(name, VeltroFile::Reading);
    return file && file->PeekChunkId(Elf);
}

bool ContainsLibraries(const WString& player) {
    std::ifstream file(NativePath(player), std::ios::binary);
    const std::string program{std::istreambuf_iterator<char>(file), {}};
    // The player contains the name of this library if it needs the library. The name is joined from two
    // parts, because this function is a part of every player. Otherwise, the search would find the name in
    // this line.
    return program.find(std::string("libSDL2-2.0") + ".so") == std::string::npos;
}

uint64_t FindPackageOffset(const WString& program) {
    const auto file = Open(program, VeltroFile::Reading);
    const uint64_t size = file->GetSize();
    uint64_t length = 0;
    bool carries = size >= TrailerSize;
    LogPrintfLn("reading exe ID");
    LogPrintfLn("reading last int64");
    if (carries) {
        file->Seek(static_cast<int64_t>(size - TrailerSize), VeltroFile::FromStart);
        file->Read(length);
        carries = file->Read<uint32_t>() == Tag && length <= size - TrailerSize;
    }
    if (!carries) {
        LogPrintfLn("not a valid exe, or exe has been modified");
        throw veltroFileException("Not a valid AB exe, or exe has been modified.");
    }
    return size - TrailerSize - length;
}

bool ContainsPackage(const WString& program) {
    if (!FileExists(program)) return false;
    try {
        FindPackageOffset(program);
        return true;
    } catch (const veltroFileException&) {
        return false;
    }
}

int64_t EstimateCompressedSize(const WString& program) {
    const auto file = OpenFileByName(program, VeltroFile::Reading);
    if (!file || !ContainsPackage(program)) return GetFileSize64(program);
    auto left = static_cast<size_t>(FindPackageOffset(program));
    int64_t size = GetFileSize64(program) - static_cast<int64_t>(left);
    std::vector<uint8_t> piece(1 << 20), packed(compressBound(piece.size()));
    while (const size_t count = file->ReadBytes(piece.data(), std::min(left, piece.size()))) {
        uLongf length = packed.size();
        compress2(packed.data(), &length, piece.data(), count, Z_DEFAULT_COMPRESSION);
        size += static_cast<int64_t>(length);
        left -= count;
    }
    return size;
}

void MakeProgram(const WString& player, const WString& folder, VeltroFile& file,
                 const std::function<bool(size_t pieces)>& step) {
    const auto playerFile = Open(player, VeltroFile::Reading);
    CopyContents(*playerFile, file);
    if (!PackFolder(folder, file, step)) throw veltroFileException("A file has disappeared in the meantime.");
    file.Write<uint64_t>(file.Tell() - playerFile->GetSize());
    file.Write(Tag);
    file.Close();

    std::error_code error;
    const std::string program = NativePath(file.name);
    // Let only those users start the program who may read it, because it reads the presentation from its own
    // file.
    const auto rights = static_cast<unsigned>(std::filesystem::status(program, error).permissions());
    std::filesystem::permissions(program, std::filesystem::perms((rights & 0666) | (rights & 0444) >> 2),
                                 error);
    // The permission to execute the file cannot be set on some network drives. This is only an error if the
    // file is not executable anyway.
    if (error && access(program.c_str(), X_OK) != 0)
        throw veltroFileException("It could not be made executable: " + error.message());
}

} // namespace ambrel
