#pragma once

#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"

#include "platform/files/FolderInUse.h"

#include <memory>

namespace ambrel {

/// Thrown if there is not enough space on the disk to unpack a file.
class veltroNoRoomException : public veltroFileException {
public:
    explicit veltroNoRoomException(const WString& folder);
};

/// A temporary folder that is deleted with this object. It is protected from programs that clean up old
/// temporary files.
class TemporaryFolder {
public:
    /// Throws veltroNoRoomException if the folder cannot be created.
    TemporaryFolder();
    /// Creates the folder in `within`, which must end in a backslash. Throws veltroFileException with the
    /// reason if this fails.
    explicit TemporaryFolder(const WString& within);
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const WString& Path() const { return path_; }

private:
    WString path_;
    std::unique_ptr<platform::FolderInUse> inUse_;
};

/// Throws veltroNoRoomException if the disk does not have this much free space, plus a small reserve.
void RequireFreeSpace(const WString& folder, uint64_t bytes);

} // namespace ambrel
