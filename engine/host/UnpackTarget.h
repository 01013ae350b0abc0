#pragma once

#include "engine/host/WString.h"

#include "platform/NewFile.h"

#include <memory>
#include <unordered_map>

namespace ambrel {

/// The folder into which an archive from a stranger is unpacked. No name of an entry, and no link that lies
/// in the folder, leads out of it.
class UnpackTarget {
public:
    /// For files of that size together. Like everything here, it throws a veltroNoRoomException when the disk
    /// is too full.
    UnpackTarget(const WString& folder, uint64_t size);

    /// A new file for an entry; null when the name is refused or the file cannot be made.
    std::unique_ptr<platform::NewFile> Create(const WString& entryName);
    bool CreateFolder(const WString& entryName);
    /// Of all errors of the system, these concern the rest of the archive, too.
    void ThrowIfFull(int error) const;

private:
    /// The folder on this machine with a "/" at its end; empty when it is refused.
    const std::string& MakeFolder(std::u16string_view path);

    WString place_;                                           ///< around the folder
    std::unordered_map<std::u16string, std::string> folders_; ///< by their names in lower case
};

} // namespace ambrel
