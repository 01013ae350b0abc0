#pragma once

#include "engine/host/WString.h"

#include "platform/files/NewFile.h"

#include <memory>
#include <unordered_map>

namespace ambrel {

/// The destination folder for unpacking untrusted archives. Neither entry names nor symbolic links in the
/// folder can lead to files outside of it.
class UnpackTarget {
public:
    /// `size` is the total size of the files. All functions of this class throw veltroNoRoomException if the
    /// disk is full.
    UnpackTarget(const WString& folder, uint64_t size);

    /// Creates the file for an entry. Returns null if the name is not allowed or the file cannot be created.
    std::unique_ptr<platform::NewFile> Create(const WString& entryName);
    bool CreateFolder(const WString& entryName);
    /// Throws if `error`, an errno value, means that the disk is full. Ignores all other errors, because they
    /// only concern a single file.
    void ThrowIfDiskFull(int error) const;

private:
    /// Creates a folder and returns its native path, ending in "/". Empty if the name is not allowed.
    const std::string& MakeFolder(std::u16string_view path);

    /// The folder that contains the destination folder. Used to find the disk and in error messages.
    WString place_;
    /// Native paths of the folders created so far. The keys are their names in lower case.
    std::unordered_map<std::u16string, std::string> folders_;
};

} // namespace ambrel
