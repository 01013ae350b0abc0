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
    explicit UnpackTarget(const WString& folder);

    /// A new file for an entry; null when the name is refused or the file cannot be made.
    std::unique_ptr<platform::NewFile> Create(const WString& entryName);
    bool CreateFolder(const WString& entryName);

private:
    /// The folder on this machine with a "/" at its end; empty when it is refused.
    const std::string& MakeFolder(std::u16string_view path);

    std::unordered_map<std::u16string, std::string> folders_; ///< by their names in lower case
};

} // namespace ambrel
