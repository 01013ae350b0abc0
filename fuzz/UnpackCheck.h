#pragma once

#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"

#include <cstdlib>
#include <filesystem>

namespace ambrel {

/// A folder with the destination for unpacked files. Aborts if an archive has written anything outside the
/// destination.
class UnpackCheck {
public:
    UnpackCheck() {
        LoggingEnabled = false;
        char name[] = "/tmp/fuzzXXXXXX";
        path_ = mkdtemp(name);
        Reset();
    }
    ~UnpackCheck() { std::filesystem::remove_all(path_); }

    WString Destination() const { return StoredPath(path_) + "\\out"; }
    std::string ArchiveFile() const { return path_ + "/archive"; }

    void CheckUnpackedFiles() {
        for (const auto& entry : std::filesystem::directory_iterator(path_))
            if (entry.path() != path_ + "/out" && entry.path() != ArchiveFile()) std::abort();
        if (!std::filesystem::is_empty(path_ + "/out/link/")) std::abort();
        Reset();
    }

private:
    void Reset() const {
        std::filesystem::remove_all(path_ + "/out");
        std::filesystem::create_directories(path_ + "/out");
        std::filesystem::create_directories("/tmp/fuzz-empty");
        std::filesystem::create_directory_symlink("/tmp/fuzz-empty", path_ + "/out/link");
    }

    std::string path_;
};

} // namespace ambrel
