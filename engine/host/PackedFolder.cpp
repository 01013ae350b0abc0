#include "engine/host/PackedFolder.h"

#include "engine/host/Files.h"
#include "engine/host/Log.h"
#include "engine/host/TemporaryFolder.h"
#include "engine/host/UnpackTarget.h"
#include "engine/host/VeltroFile.h"
#include "engine/host/ZipArchive.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <zlib.h>

namespace ambrel {

namespace {

constexpr uint32_t signature = ChunkId("ABCP");
constexpr uint32_t zipSignature = 0x04034B50;
constexpr uint16_t formatVersion = 1;
constexpr uint16_t endMark = 0;
constexpr size_t pieceSize = 256 * 1024;
/// No deflated stream expands further.
constexpr uint64_t bestCompression = 1032;

struct EntryHeader {
    WString name;
    uint64_t size = 0;
    uint64_t storedSize = 0; ///< equal to the size: the bytes stand as they are; else they are a zlib stream
    uint32_t check = 0;

    bool IsPossible() const { return size / bestCompression <= storedSize; }
    void Write(VeltroFile& file) const {
        file.Write(static_cast<uint16_t>(name.Length() * sizeof(char16_t)));
        file.WriteString(name);
        file.Write(size);
        file.Write(storedSize);
        file.Write(check);
    }
    void Read(VeltroFile& file) {
        name = file.ReadString();
        file.Read(size);
        file.Read(storedSize);
        file.Read(check);
    }
};

// Packing

/// Every file below the folder, by its name in the archive. Folders that a link leads back into are taken
/// once.
void ListFiles(const WString& folder, std::set<std::string>& seen, std::vector<WString>& files) {
    std::error_code error;
    if (!seen.insert(std::filesystem::canonical(NativePath(folder), error).string()).second || error) return;
    for (const FolderEntry& entry : FolderScan(folder + "*.*")) {
        if (entry.isFolder)
            ListFiles(folder + entry.name + "\\", seen, files);
        else
            files.push_back(folder + entry.name);
    }
}

/// Empty when the file cannot be read.
std::vector<uint8_t> ReadWholeFile(const WString& path) {
    try {
        const auto file = OpenFileByName(path, VeltroFile::Reading);
        if (file) return file->ReadBlock(file->GetSize());
    } catch (const veltroFileException& error) {
        LogPrintfLn("\"%s\": %hs", path, error.what());
    }
    return {};
}

/// Answers the stored bytes: compressed into `buffer`, or as they are when that is not shorter.
std::span<const uint8_t> Compress(std::span<const uint8_t> bytes, std::vector<uint8_t>& buffer) {
    buffer.resize(std::max(buffer.size(), compressBound(bytes.size())));
    uLongf size = buffer.size();
    const int result = compress2(buffer.data(), &size, bytes.data(), bytes.size(), Z_BEST_COMPRESSION);
    return result == Z_OK && size < bytes.size() ? std::span(buffer).first(size) : bytes;
}

uint32_t Check(uint32_t check, std::span<const uint8_t> bytes) {
    return crc32_z(check, bytes.data(), bytes.size());
}

/// False when the file is empty or cannot be read.
bool PackFile(const WString& path, const WString& base, VeltroFile& archive, std::vector<uint8_t>& buffer) {
    const std::vector<uint8_t> bytes = ReadWholeFile(path);
    if (bytes.empty()) return false;
    const std::span<const uint8_t> stored = Compress(bytes, buffer);
    EntryHeader{path.Substring(base.Length()), bytes.size(), stored.size(), Check(0, stored)}.Write(archive);
    archive.WriteExact(stored.data(), stored.size());
    return true;
}

// Unpacking

/// Expands the bytes of one entry into a file, piece by piece, so that memory does not depend on what the
/// archive claims.
class Expander {
public:
    Expander(const EntryHeader& header, platform::NewFile* file)
        : file_(file), left_(header.size), raw_(header.storedSize == header.size) {
        valid_ = file && header.IsPossible() && inflateInit(&stream_) == Z_OK;
    }
    ~Expander() { inflateEnd(&stream_); }
    Expander(const Expander&) = delete;
    Expander& operator=(const Expander&) = delete;

    void Add(std::span<const uint8_t> bytes) {
        if (!valid_ || raw_) return Write(bytes);
        stream_.next_in = const_cast<uint8_t*>(bytes.data());
        stream_.avail_in = bytes.size();
        while (valid_ && !ended_ && (stream_.avail_in > 0 || stream_.avail_out == 0)) {
            stream_.next_out = out_.data();
            stream_.avail_out = out_.size();
            const int result = inflate(&stream_, Z_NO_FLUSH);
            ended_ = result == Z_STREAM_END;
            valid_ = ended_ || result == Z_OK || result == Z_BUF_ERROR;
            Write(std::span(out_).first(out_.size() - stream_.avail_out));
        }
    }

    bool Finish() { return valid_ && left_ == 0 && (raw_ || ended_) && file_->Commit(); }

private:
    void Write(std::span<const uint8_t> bytes) {
        valid_ = valid_ && bytes.size() <= left_ && file_->Write(bytes.data(), bytes.size());
        if (valid_) left_ -= bytes.size();
    }

    platform::NewFile* file_;
    uint64_t left_;
    bool raw_;
    bool valid_;
    bool ended_ = false;
    z_stream stream_{};
    std::vector<uint8_t> out_ = std::vector<uint8_t>(pieceSize);
};

bool UnpackEntry(VeltroFile& archive, UnpackTarget& target) {
    EntryHeader header;
    header.Read(archive);
    if (header.storedSize > archive.Remaining())
        throw veltroFileException("an entry is longer than its archive");
    const auto file = target.Create(header.name);
    Expander expander(header, file.get());
    std::vector<uint8_t> piece;
    uint32_t check = 0;
    for (uint64_t left = header.storedSize; left > 0; left -= piece.size()) {
        piece.resize(std::min<uint64_t>(left, pieceSize));
        archive.ReadExact(piece.data(), piece.size());
        check = Check(check, piece);
        expander.Add(piece);
    }
    if (check != header.check) {
        LogPrintfLn("CRC error - contents of compressed file is corrupt");
        return false;
    }
    if (expander.Finish()) return true;
    if (file) target.ThrowIfFull(file->Error());
    LogPrintfLn("\"%s\" could not be unpacked", header.name);
    return false;
}

/// What the files take together, as far as the archive can be read.
uint64_t TotalSize(VeltroFile& archive) {
    const uint64_t start = archive.Tell();
    uint64_t total = 0;
    try {
        while (archive.Read<uint16_t>() != endMark) {
            EntryHeader header;
            header.Read(archive);
            if (header.storedSize > archive.Remaining()) break;
            if (header.IsPossible()) total += header.size;
            archive.Seek(static_cast<int64_t>(header.storedSize), VeltroFile::FromHere);
        }
    } catch (const veltroFileException&) {
        // Unpacking comes to the same place, and reports it.
    }
    archive.Seek(static_cast<int64_t>(start), VeltroFile::FromStart);
    return total;
}

bool UnpackFolder(VeltroFile& archive, const WString& destination) {
    bool complete = true;
    try {
        archive.Read<uint32_t>();
        archive.Read<uint16_t>();
        UnpackTarget target(destination, TotalSize(archive));
        while (archive.Read<uint16_t>() != endMark) complete = UnpackEntry(archive, target) && complete;
    } catch (const veltroNoRoomException&) {
        throw;
    } catch (const veltroFileException& error) {
        LogPrintfLn("\"%s\" is damaged: %hs", archive.name, error.what());
        return false;
    }
    return complete;
}

} // namespace

bool PackFolder(const WString& folder, const WString& archiveName,
                const std::function<bool(size_t files)>& step) {
    const CallTrace trace("PackFolder()");
    WString base = folder;
    base.AddBackslash();
    std::set<std::string> seen;
    std::vector<WString> files;
    ListFiles(base, seen, files);
    const auto archive = OpenFileByName(archiveName, VeltroFile::Writing);
    if (!archive) return false;
    try {
        archive->Write(signature);
        archive->Write(formatVersion);
        bool complete = true;
        std::vector<uint8_t> buffer;
        for (const WString& file : files) {
            if (step && !step(files.size())) return false;
            if (PackFile(file, base, *archive, buffer)) continue;
            LogPrintfLn("\"%s\" is empty or cannot be read, and was not packed", file);
            complete = false;
        }
        archive->Write(endMark);
        archive->Close();
        return complete;
    } catch (const veltroFileException& error) {
        LogPrintfLn("\"%s\" could not be written: %hs", archiveName, error.what());
        return false;
    }
}

bool ExtractPackedFolder(const WString& archiveName, const WString& destination) {
    const CallTrace trace("ExtractPackedFolder()");
    const auto archive = OpenFileByName(archiveName, VeltroFile::Reading);
    if (!archive) return false;
    if (archive->PeekChunkId(zipSignature)) return ExtractZipToFolder(archiveName, destination);
    return !archive->PeekChunkId(signature) || UnpackFolder(*archive, destination);
}

} // namespace ambrel
