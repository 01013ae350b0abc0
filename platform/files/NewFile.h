#pragma once

#include <string>

namespace ambrel::platform {

/// Returns the system's error message for an errno value, with clearer texts for missing disks.
std::string ErrorText(int error);
/// Like ErrorText, but for a file or folder that cannot be created or written. If the disk does not allow its
/// name, the text says which characters cause this.
std::string WriteErrorText(int error);

/// True if the errno value means that the disk does not respond, e.g. a network disk. It is then unknown
/// whether the file exists.
bool IsDiskUnavailable(int error);

/// Creates a folder and its missing parent folders. Everyone who may write into the existing parent may write
/// into the new folders.
void MakeSharedFolder(const std::string& nativePath);
/// Creates a folder and its missing parent folders. At most the members of the folder's group can write into
/// the new folders, never all users, because programs may be started from there.
void MakeGroupFolder(const std::string& nativePath);
/// Like NewFile::ShareWithGroup(), but for a complete file that will be moved to `folder`.
void ShareWithGroup(const std::string& file, const std::string& folder);

/// Writes a file that gets its name only when it is complete. The new contents are written to a temporary
/// file, and Commit replaces the old file by it. Without Commit, the old file stays unchanged.
///
/// Owner, group, permissions and hard links of the old file are kept. If this is impossible for a new file,
/// or the folder is read-only, Commit writes into the old file instead. Only a running program gets a new
/// owner.
class NewFile {
public:
    /// If `durable` is true, Commit returns only when the file has reached the disk.
    explicit NewFile(std::string nativePath, bool durable = true);
    ~NewFile();
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    const std::string& Path() const { return path_; }
    /// Returns the file descriptor, for callers that write without Write(). -1 if the file cannot be created.
    int FileDescriptor() const { return descriptor_; }
    /// Returns the errno value of the last error, 0 for none.
    int Error() const { return error_; }
    std::string FailureReason() const { return WriteErrorText(error_); }

    /// If the file is new, lets everyone write to it who may write into its folder.
    void ShareWithFolderWriters();
    /// If the file is new, lets the members of its group write to it. Does nothing if the group may not read
    /// the file, or if its members may not replace each other's files in this folder.
    void ShareWithGroup();
    bool Write(const void* bytes, size_t count);
    bool Commit();
    /// Gives the complete file its name, but never replaces an existing file. If there is one, fails with
    /// EEXIST.
    bool CommitWithoutReplacing();

private:
    bool Finish();
    void Open();
    bool CreateTemporaryFile(const std::string& folder, unsigned mode);
    bool OverwriteOldFile();
    bool ReplaceRunningProgram();
    bool StoreSystemError();

    std::string path_;
    std::string temporary_;   ///< path of the temporary file; empty for a device, which is written directly
    bool isFirst_ = false;    ///< true if there was no file of this name before
    bool replacesOld_ = true; ///< if false, the new contents are written into the old file
    bool durable_;
    int descriptor_ = -1;
    int error_ = 0;
};

} // namespace ambrel::platform
