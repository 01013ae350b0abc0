#include "engine/host/files/FolderChanges.h"

#include "engine/host/files/VeltroFile.h"
#include "platform/files/NewFile.h"

#include <unistd.h>

namespace ambrel {

namespace fs = std::filesystem;

static void ThrowIf(const std::error_code& error) {
    if (error) throw veltroFileException(platform::WriteErrorText(error.value()));
}

void RemoveEmptyFolders(fs::path folder, const fs::path& last) {
    // Unlike fs::remove(), rmdir() keeps symbolic links to folders.
    while (folder != last && folder.has_relative_path() && rmdir(folder.c_str()) == 0)
        folder = folder.parent_path();
}

FolderChanges::~FolderChanges() {
    std::error_code ignored;
    for (auto change = done_.rbegin(); change != done_.rend(); ++change) {
        fs::create_directories(change->file.parent_path(), ignored);
        if (change->old.empty())
            fs::remove(change->file, ignored);
        else
            fs::rename(change->old, change->file, ignored);
        RemoveEmptyFolders(change->file.parent_path(), folder_);
    }
}

void FolderChanges::ReplaceFile(const fs::path& file, const fs::path& newFile) {
    std::error_code error;
    platform::MakeGroupFolder(file.parent_path());
    fs::create_directories(file.parent_path(), error);
    ThrowIf(error);
    platform::ShareWithGroup(newFile, file.parent_path());
    MoveToBackup(file, Old::Stays);
    fs::rename(newFile, file, error);
    ThrowIf(error);
}

void FolderChanges::Remove(const fs::path& file) {
    MoveToBackup(file, Old::Goes);
}

void FolderChanges::Keep() {
    for (const Change& change : done_) RemoveEmptyFolders(change.file.parent_path(), folder_);
    done_.clear();
}

void FolderChanges::MoveToBackup(const fs::path& file, Old old) {
    std::error_code error;
    const fs::file_type type = fs::symlink_status(file, error).type();
    if (type == fs::file_type::not_found) {
        done_.push_back({file, {}});
        return;
    }
    if (!error && fs::exists(file, error) && !fs::is_regular_file(file, error))
        error = std::make_error_code(std::errc::file_exists);
    ThrowIf(error);
    const fs::path aside = aside_ / std::to_string(done_.size());
    if (old == Old::Stays) fs::create_hard_link(file, aside, error);
    // Move the file into the backup folder if the caller wants to delete it, or if no hard link could be
    // created.
    if (old == Old::Goes || error) fs::rename(file, aside, error);
    ThrowIf(error);
    done_.push_back({file, aside});
}

} // namespace ambrel
