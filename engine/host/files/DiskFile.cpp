#include "engine/host/files/BackgroundUnpacking.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/host/log/Log.h"

#include "platform/files/NewFile.h"
#include "platform/files/Paths.h"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <optional>
#include <sys/stat.h>
#include <unistd.h>

namespace ambrel {

namespace {

[[noreturn]] void Throw(int error) {
    throw veltroFileException(platform::ErrorText(error));
}

} // namespace

struct DiskFile::Stream {
    std::FILE* file = nullptr;
    std::optional<platform::NewFile> replacement;
    /// Size of a file that is being read. Stored here, because asking the system for it whenever a value is
    /// read would be slow.
    std::optional<uint64_t> size;
    bool failed = false;

    ~Stream() {
        if (file) std::fclose(file);
    }
};

DiskFile::DiskFile(const WString& fileName, int mode) : stream_(std::make_unique<Stream>()) {
    name = fileName;
    if (fileName.Length() > LongestFileName)
        throw veltroFileException("The name of a file, with all its folders, may have " +
                                  std::to_string(LongestFileName) + " letters; this one has " +
                                  std::to_string(fileName.Length()) + ".");
    const std::string path = platform::NativePath(fileName.View());
    int descriptor = -1;
    if (mode & Reading) {
        BackgroundUnpacking::WaitUntilUnpacked(path);
        // Without O_NONBLOCK, opening a pipe would block until another program writes to it.
        descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    } else if (!(mode & Writing)) {
        errno = EINVAL;
    } else {
        auto& replacement = stream_->replacement.emplace(path);
        if (replacement.Error()) throw veltroFileException(replacement.FailureReason());
        replacement.ShareWithGroup();
        descriptor = fcntl(replacement.FileDescriptor(), F_DUPFD_CLOEXEC, 0);
    }
    struct stat status;
    if (descriptor >= 0 && fstat(descriptor, &status) == 0) {
        const bool isFolder = S_ISDIR(status.st_mode);
        if (isFolder || (mode & Reading && !S_ISREG(status.st_mode))) {
            close(descriptor);
            Throw(isFolder ? EISDIR : EINVAL);
        }
        if (mode & Reading) stream_->size = status.st_size;
    }
    // Open a new file only for writing. If it could also be read, the C library would read from it after each
    // seek, and some network shares then refuse to write.
    if (descriptor >= 0) stream_->file = fdopen(descriptor, mode & Reading ? "rb" : "wb");
    if (!stream_->file) Throw(errno);
}

DiskFile::~DiskFile() {
    if (stream_ && stream_->replacement)
        LogPrintfLn("\"%s\" was not written to its end", PathForDisplay(name));
}

DiskFile::Stream& DiskFile::Checked() const {
    if (!stream_) throw veltroFileException("Invalid File Handle");
    return *stream_;
}

void DiskFile::Close() {
    Checked();
    const std::unique_ptr<Stream> stream = std::move(stream_);
    const bool flushed = std::fflush(stream->file) == 0;
    if (!flushed) Throw(errno);
    if (!stream->replacement) return;
    if (stream->failed) throw veltroFileException("the file is incomplete");
    if (!stream->replacement->Commit()) throw veltroFileException(stream->replacement->FailureReason());
}

size_t DiskFile::ReadBytes(void* buffer, size_t count) {
    Stream& stream = Checked();
    const size_t done = std::fread(buffer, 1, count, stream.file);
    if (done < count && std::ferror(stream.file)) throw veltroFileException("failed to ReadBytes");
    return done;
}

size_t DiskFile::WriteBytes(const void* buffer, size_t count) {
    Stream& stream = Checked();
    const size_t done = std::fwrite(buffer, 1, count, stream.file);
    if (done < count) {
        stream.failed = true;
        Throw(errno);
    }
    return done;
}

uint64_t DiskFile::GetSize() const {
    const Stream& stream = Checked();
    if (stream.size) return *stream.size;
    std::fflush(stream.file);
    struct stat status;
    return fstat(fileno(stream.file), &status) == 0 ? status.st_size : 0;
}

bool DiskFile::Seek(int64_t offset, int origin) {
    constexpr int origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
    if (origin < FromStart || origin > FromEnd || fseeko(Checked().file, offset, origins[origin]) != 0)
        Throw(errno);
    return true;
}

uint64_t DiskFile::Tell() const {
    return ftello(Checked().file);
}

} // namespace ambrel
