#pragma once

#include <filesystem>
#include <utility>
#include <vector>

namespace ambrel {

/// Deletes `folder` if it is empty, then its parents while they are empty. Stops before `last`.
void RemoveEmptyFolders(std::filesystem::path folder, const std::filesystem::path& last);

/// Changes several files of a folder, either all or none. After the last change, call Keep(). Otherwise, the
/// destructor restores the old files. Throws veltroFileException if a file cannot be changed.
class FolderChanges {
public:
    /// `aside` is an empty folder on the same disk. It stores the old files until this object is destroyed.
    /// The caller can delete it afterwards.
    FolderChanges(std::filesystem::path folder, std::filesystem::path aside)
        : folder_(std::move(folder)), aside_(std::move(aside)) {}
    ~FolderChanges();
    FolderChanges(const FolderChanges&) = delete;
    FolderChanges& operator=(const FolderChanges&) = delete;

    /// Replaces `file` by renaming `newFile`, so that other programs always find a file with this name.
    /// `file` need not exist. Throws if it is a folder.
    void ReplaceFile(const std::filesystem::path& file, const std::filesystem::path& newFile);
    void Remove(const std::filesystem::path& file);
    void Keep();

private:
    enum class Old { Stays, Goes };
    void MoveToBackup(const std::filesystem::path& file, Old old);

    struct Change {
        std::filesystem::path file;
        /// Path to which the old file was moved. Empty if there was no old file.
        std::filesystem::path old;
    };

    const std::filesystem::path folder_;
    const std::filesystem::path aside_;
    std::vector<Change> done_;
};

} // namespace ambrel
