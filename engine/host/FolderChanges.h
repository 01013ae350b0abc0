#pragma once

#include <filesystem>
#include <utility>
#include <vector>

namespace ambrel {

/// Takes folders away that hold nothing, from the inner ones outwards, but not the last one.
void RemoveEmptyFolders(std::filesystem::path folder, const std::filesystem::path& last);

/// Changes several files of a folder, or none: all goes back to what it was unless it is told to stay. What
/// cannot be changed throws a veltroFileException.
class FolderChanges {
public:
    /// The old files lie in `aside` until then, on the same disk. It holds nothing else, and is no longer
    /// needed afterwards.
    FolderChanges(std::filesystem::path folder, std::filesystem::path aside)
        : folder_(std::move(folder)), aside_(std::move(aside)) {}
    ~FolderChanges();
    FolderChanges(const FolderChanges&) = delete;
    FolderChanges& operator=(const FolderChanges&) = delete;

    /// Moves the new file into the place of the old one, if there is one. At no time is there none. What is
    /// no file, such as a folder of that name, cannot be replaced.
    void Replace(const std::filesystem::path& file, const std::filesystem::path& newFile);
    void Remove(const std::filesystem::path& file);
    void Keep();

private:
    enum class Old { Stays, Goes };
    void SetAside(const std::filesystem::path& file, Old old);

    struct Change {
        std::filesystem::path file;
        std::filesystem::path old; ///< empty when there was none
    };

    const std::filesystem::path folder_;
    const std::filesystem::path aside_;
    std::vector<Change> done_;
};

} // namespace ambrel
