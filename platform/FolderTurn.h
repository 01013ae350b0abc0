#pragma once

#include <chrono>
#include <string>

namespace ambrel::platform {

/// Lets programs that read a file of a folder, and replace it by what they make of that, do so one after the
/// other, from whatever machine. A file that is replaced cannot be locked itself: while this lives, another
/// one stands beside it. One for the whole folder leaves nobody waiting who has a part of what another one
/// needs.
class FolderTurn {
public:
    FolderTurn(const std::string& nativeFolder, std::chrono::milliseconds patience);
    ~FolderTurn();
    FolderTurn(const FolderTurn&) = delete;
    FolderTurn& operator=(const FolderTurn&) = delete;

    /// Somebody else has kept the turn for all the time that this one would wait.
    bool IsWithOther() const;

private:
    const std::string path_;
    const int lock_; ///< or a negative error number, as where nobody may write
};

} // namespace ambrel::platform
