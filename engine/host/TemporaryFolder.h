#pragma once

#include "engine/host/Files.h"
#include "engine/host/VeltroFile.h"

#include "platform/FolderInUse.h"

#include <memory>

namespace ambrel {

/// What a packed file holds does not fit on the disk.
class veltroNoRoomException : public veltroFileException {
public:
    explicit veltroNoRoomException(const WString& folder);
};

/// A folder for as long as this object lives, however long that is.
class TemporaryFolder {
public:
    /// Throws a veltroNoRoomException when none can be made.
    TemporaryFolder();
    /// In a folder that ends in a backslash. Throws a veltroFileException that says why it takes none.
    explicit TemporaryFolder(const WString& within);
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const WString& Path() const { return path_; }

private:
    WString path_;
    std::unique_ptr<platform::FolderInUse> inUse_;
};

/// Throws a veltroNoRoomException unless files of this size fit into the folder, and a little more.
void RequireRoom(const WString& folder, uint64_t bytes);

} // namespace ambrel
