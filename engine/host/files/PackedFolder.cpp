#include "engine/host/files/PackedFolder.h"

#include "engine/host/files/BackgroundUnpacking.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/TemporaryFolder.h"
#include "engine/host/files/UnpackTarget.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/files/ZipArchive.h"
#include "engine/host/log/Log.h"
#include "platform/media/WaveFile.h"

#include <algorithm>
#include <unistd.h>
#include <zlib.h>

namespace ambrel {

namespace {

constexpr uint32_t signature = ChunkId("ABCP");
constexpr uint32_t zipSignature = 0x04034B50;
constexpr uint16_t formatVersion = 1;
constexpr uint16_t endMark = 0;
constexpr size_t pieceSize = 256 * 1024;
/// Deflate, the compression method, cannot reduce data by more than this factor. If an entry claims more, it
/// is damaged.
constexpr uint64_t bestCompression = 1032;

struct EntryHeader {
    WString name;
    uint64_t size = 0;
    /// Size of the data in the archive. If it equals `size`, the data is not compressed. Otherwise it is a
    /// zlib stream.
    uint64_t storedSize = 0;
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

// --- Packing ---

uint32_t Check(uint32_t check, std::span<const uint8_t> bytes) {
    return crc32_z(check, bytes.data(), bytes.size());
}

/// Writes files into an archive. Works in blocks, so memory use does not depend on the size of the files.
class Packer {
public:
    Packer(VeltroFile& archive, const std::function<bool()>& step) : archive_(archive), step_(step) {}
    ~Packer() { deflateEnd(&stream_); }
    Packer(const Packer&) = delete;
    Packer& operator=(const Packer&) = delete;

    /// Adds a file to the archive. Returns false if the file is empty or cannot be opened, or if packing was
    /// cancelled.
    bool Add(const WString& path, const WString& name) {
        const auto file = OpenFileByName(path, VeltroFile::Reading);
        if (!file || file->GetSize() == 0) return false;
        EntryHeader header{.name = name, .size = file->GetSize()};
        const auto start = static_cast<int64_t>(archive_.Tell());
        header.Write(archive_);
        const auto data = static_cast<int64_t>(archive_.Tell());
        const int level = FindLevel(*file);
        if (level == Z_NO_COMPRESSION || !Deflate(*file, level, header)) {
            file->Seek(0, VeltroFile::FromStart);
            archive_.Seek(data, VeltroFile::FromStart);
            Store(*file, header);
        }
        if (ended_) return false;
        archive_.Seek(start, VeltroFile::FromStart);
        header.Write(archive_);
        archive_.Seek(data + static_cast<int64_t>(header.storedSize), VeltroFile::FromStart);
        return true;
    }
    bool HasEnded() const { return ended_; }

private:
    /// Returns the compression level for a file. Compresses three samples of the file first. If they hardly
    /// become shorter, e.g. in films and photographs, the level is 0: no compression. Very long files get the
    /// fastest compression.
    int FindLevel(VeltroFile& file) {
        constexpr uint64_t Short = 4 * pieceSize, Long = 256 * pieceSize;
        const uint64_t size = file.GetSize();
        if (size < Short) return Z_BEST_COMPRESSION;
        uint64_t packed = 0, whole = 0;
        for (const uint64_t part : {1, 2, 3}) {
            file.Seek(static_cast<int64_t>(size / 4 * part), VeltroFile::FromStart);
            const std::span<const uint8_t> piece = ReadPiece(file);
            uLongf length = out_.size();
            compress2(out_.data(), &length, piece.data(), piece.size(), Z_BEST_SPEED);
            packed += length;
            whole += piece.size();
        }
        file.Seek(0, VeltroFile::FromStart);
        return packed > whole / 100 * 97 ? Z_NO_COMPRESSION : size < Long ? Z_BEST_COMPRESSION : Z_BEST_SPEED;
    }

    /// Writes the compressed file into the archive. Returns false if it is not shorter than the original. The
    /// caller must then overwrite it with the uncompressed data.
    bool Deflate(VeltroFile& file, int level, EntryHeader& header) {
        deflateEnd(&stream_);
        stream_ = {};
        if (deflateInit(&stream_, level) != Z_OK) return false;
        header.storedSize = 0;
        header.check = 0;
        for (uint64_t left = header.size; left > 0;) {
            const std::span<const uint8_t> piece = ReadPiece(file);
            left -= std::min<uint64_t>(left, piece.size());
            stream_.next_in = const_cast<uint8_t*>(piece.data());
            stream_.avail_in = piece.size();
            do {
                stream_.next_out = out_.data();
                stream_.avail_out = out_.size();
                deflate(&stream_, left > 0 ? Z_NO_FLUSH : Z_FINISH);
                const std::span<const uint8_t> bytes(out_.data(), out_.size() - stream_.avail_out);
                if (header.storedSize + bytes.size() >= header.size) return false;
                Write(bytes, header);
            } while (stream_.avail_out == 0);
            if (!GoesOn()) return true;
        }
        return true;
    }

    void Store(VeltroFile& file, EntryHeader& header) {
        header.storedSize = 0;
        header.check = 0;
        while (header.storedSize < header.size && GoesOn()) Write(ReadPiece(file), header);
    }

    /// Reads the next block of a file. Throws if the file has become shorter.
    std::span<const uint8_t> ReadPiece(VeltroFile& file) {
        const std::span<uint8_t> piece(in_.data(), std::min<uint64_t>(file.RemainingBytes(), in_.size()));
        if (piece.empty()) throw veltroFileException("\"" + file.name.ToUtf8() + "\" has changed meanwhile");
        file.ReadExact(piece.data(), piece.size());
        return piece;
    }

    void Write(std::span<const uint8_t> bytes, EntryHeader& header) {
        archive_.WriteExact(bytes.data(), bytes.size());
        header.check = Check(header.check, bytes);
        header.storedSize += bytes.size();
    }

    bool GoesOn() {
        ended_ = ended_ || (step_ && !step_());
        return !ended_;
    }

    VeltroFile& archive_;
    const std::function<bool()>& step_;
    bool ended_ = false;
    z_stream stream_{};
    std::vector<uint8_t> in_ = std::vector<uint8_t>(pieceSize);
    std::vector<uint8_t> out_ = std::vector<uint8_t>(compressBound(pieceSize));
};

// --- Unpacking ---

/// Unpacks one entry into a file. Works in blocks, so memory use does not depend on the size that the archive
/// claims.
class Expander {
public:
    /// If `limit` is less than the size of the entry, only its beginning is written.
    Expander(const EntryHeader& header, platform::NewFile* file, uint64_t limit = UINT64_MAX)
        : file_(file), left_(std::min(header.size, limit)), raw_(header.storedSize == header.size),
          isPart_(left_ < header.size) {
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

    bool WantsMore() const { return valid_ && left_ > 0; }
    bool Finish() { return valid_ && left_ == 0 && (raw_ || ended_ || isPart_) && file_->Commit(); }

private:
    void Write(std::span<const uint8_t> bytes) {
        if (isPart_) bytes = bytes.first(std::min<uint64_t>(bytes.size(), left_));
        valid_ = valid_ && bytes.size() <= left_ && file_->Write(bytes.data(), bytes.size());
        if (valid_) left_ -= bytes.size();
    }

    platform::NewFile* file_;
    uint64_t left_;
    bool raw_;
    bool isPart_;
    bool valid_;
    bool ended_ = false;
    z_stream stream_{};
    std::vector<uint8_t> out_ = std::vector<uint8_t>(pieceSize);
};

/// Unpacks an entry and returns the checksum of the compressed data. Stops early if `goesOn` returns false.
uint32_t Expand(VeltroFile& archive, const EntryHeader& header, Expander& expander,
                const std::function<bool()>& goesOn) {
    std::vector<uint8_t> piece;
    uint32_t check = 0;
    for (uint64_t left = header.storedSize; left > 0 && goesOn(); left -= piece.size()) {
        piece.resize(std::min<uint64_t>(left, pieceSize));
        archive.ReadExact(piece.data(), piece.size());
        check = Check(check, piece);
        expander.Add(piece);
    }
    return check;
}

using EntryFilter = bool (*)(const WString& entryName);

struct Following {
    BackgroundUnpacking& files;
    EntryFilter mayFollow;
    /// The archive. It stays open while files are unpacked in the background, so that it can still be read if
    /// another program replaces or deletes it.
    std::shared_ptr<DiskFile> archive;
};

/// If the entry is a long sound, unpacks only its beginning now, so that the sound can start at once. The
/// complete file replaces it later, in the background. Returns false if the caller must unpack the whole
/// entry now.
bool LetFollow(VeltroFile& archive, const EntryHeader& header, UnpackTarget& target,
               const Following& following) {
    // Sounds of at least `Long` bytes are unpacked in the background. Only the first `Beginning` bytes, about
    // ten seconds of music, are unpacked at once.
    constexpr uint64_t Long = 16 << 20, Beginning = 2 << 20;
    if (header.size < Long || !following.mayFollow(header.name)) return false;
    const auto start = static_cast<int64_t>(archive.Tell());
    const auto file = target.Create(header.name);
    Expander beginning(header, file.get(), Beginning);
    Expand(archive, header, beginning, [&beginning] { return beginning.WantsMore(); });
    if (!beginning.Finish() || !platform::IsPlainWave(file->Path())) {
        archive.Seek(start, VeltroFile::FromStart);
        return false;
    }
    archive.Seek(start + static_cast<int64_t>(header.storedSize), VeltroFile::FromStart);
    following.files.Add(file->Path(), [=, kept = following.archive,
                                       path = file->Path()](const std::function<bool()>& goesOn) {
        try {
            kept->Seek(start, VeltroFile::FromStart);
            platform::NewFile whole(path, false);
            Expander expander(header, &whole);
            const uint32_t check = Expand(*kept, header, expander, goesOn);
            if (!goesOn()) return false;
            if (check == header.check && expander.Finish()) return true;
        } catch (const std::exception&) {
            // If the archive can no longer be read, delete the incomplete file.
        }
        unlink(path.c_str());
        return true;
    });
    return true;
}

bool UnpackEntry(VeltroFile& archive, UnpackTarget& target, const Following* following,
                 EntryFilter isWanted) {
    EntryHeader header;
    header.Read(archive);
    if (header.storedSize > archive.RemainingBytes())
        throw veltroFileException("an entry is longer than its archive");
    if (isWanted && !isWanted(header.name)) {
        archive.Seek(static_cast<int64_t>(header.storedSize), VeltroFile::FromHere);
        return true;
    }
    if (following && LetFollow(archive, header, target, *following)) return true;
    const auto file = target.Create(header.name);
    Expander expander(header, file.get());
    if (Expand(archive, header, expander, [] { return true; }) != header.check) {
        LogPrintfLn("CRC error - contents of compressed file is corrupt");
        return false;
    }
    if (expander.Finish()) return true;
    if (file) target.ThrowIfDiskFull(file->Error());
    LogPrintfLn("\"%s\" could not be unpacked", header.name);
    return false;
}

/// Returns the total size of the unpacked files. If the archive is damaged, only counts the files before the
/// damaged place.
uint64_t TotalSize(VeltroFile& archive, EntryFilter isWanted) {
    const uint64_t start = archive.Tell();
    uint64_t total = 0;
    try {
        while (archive.Read<uint16_t>() != endMark) {
            EntryHeader header;
            header.Read(archive);
            if (header.storedSize > archive.RemainingBytes()) break;
            if (header.IsPossible() && (!isWanted || isWanted(header.name))) total += header.size;
            archive.Seek(static_cast<int64_t>(header.storedSize), VeltroFile::FromHere);
        }
    } catch (const veltroFileException&) {
        // Ignore this error. Unpacking fails at the same place and reports it.
    }
    archive.Seek(static_cast<int64_t>(start), VeltroFile::FromStart);
    return total;
}

bool UnpackFolder(VeltroFile& archive, const WString& destination, const Following* following,
                  EntryFilter isWanted) {
    bool complete = true;
    try {
        archive.Read<uint32_t>();
        archive.Read<uint16_t>();
        UnpackTarget target(destination, TotalSize(archive, isWanted));
        while (archive.Read<uint16_t>() != endMark)
            complete = UnpackEntry(archive, target, following, isWanted) && complete;
    } catch (const veltroNoRoomException&) {
        throw;
    } catch (const veltroFileException& error) {
        LogPrintfLn("\"%s\" is damaged: %hs", PathOrNameForDisplay(archive.name), error.what());
        return false;
    }
    return complete;
}

} // namespace

bool PackFolder(const WString& folder, VeltroFile& archive, const std::function<bool(size_t pieces)>& step) {
    const CallTrace trace("PackFolder()");
    WString base = folder;
    base.AddBackslash();
    const std::vector<FolderEntry> files = FilesInFolderTree(base, UnreadableFileThrower(base));
    size_t pieces = 0;
    for (const FolderEntry& file : files) pieces += file.size / pieceSize + 1;
    archive.Write(signature);
    archive.Write(formatVersion);
    const std::function<bool()> goOn = [&] { return !step || step(pieces); };
    Packer packer(archive, goOn);
    bool complete = true;
    for (const FolderEntry& file : files) {
        if (packer.Add(file.name, file.name.Substring(base.Length()))) continue;
        if (packer.HasEnded()) return false;
        LogPrintfLn("\"%s\" is empty or cannot be read, and was not packed", PathOrNameForDisplay(file.name));
        complete = false;
    }
    archive.Write(endMark);
    return complete;
}

bool PackFolder(const WString& folder, const WString& archiveName) {
    const auto archive = OpenFileByName(archiveName, VeltroFile::Writing);
    if (!archive) return false;
    try {
        const bool complete = PackFolder(folder, *archive);
        archive->Close();
        return complete;
    } catch (const veltroFileException& error) {
        LogPrintfLn("\"%s\" could not be written: %hs", PathOrNameForDisplay(archiveName), error.what());
        return false;
    }
}

bool IsPackedFolder(VeltroFile& file) {
    return file.PeekChunkId(zipSignature) || file.PeekChunkId(signature);
}

bool ExtractPackedFolder(const WString& archiveName, const WString& destination,
                         const UnpackOptions& options) {
    const CallTrace trace("ExtractPackedFolder()");
    const auto archive = OpenFileByName(archiveName, VeltroFile::Reading);
    if (!archive) return false;
    archive->Seek(static_cast<int64_t>(options.start), VeltroFile::FromStart);
    if (archive->PeekChunkId(zipSignature)) return ExtractZipToFolder(archiveName, destination);
    if (!archive->PeekChunkId(signature)) return true;
    if (!options.following) return UnpackFolder(*archive, destination, nullptr, options.isWanted);
    const Following following{*options.following, options.mayFollow,
                              std::make_shared<DiskFile>(archiveName, VeltroFile::Reading)};
    return UnpackFolder(*archive, destination, &following, options.isWanted);
}

} // namespace ambrel
