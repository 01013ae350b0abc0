#pragma once

#include <string>

namespace ambrel::platform {

/// What the system says of an error number, in words that a user can act upon.
std::string ErrorText(int error);

/// Whether the disk itself did not answer, as one of another machine may for a while. Then nobody knows
/// whether the file is there, or who may write it.
bool IsDiskAway(int error);

/// Makes a folder where it is missing, with those around it. Whoever may write into the one around a new
/// folder may write into that, too.
void MakeSharedFolder(const std::string& nativePath);
/// The same for a group whose members may replace each other's files around it, and for nobody else: programs
/// may start from there.
void MakeGroupFolder(const std::string& nativePath);

/// A file that appears under its name complete or not at all: it is written beside the old one, which stays
/// untouched until Commit. Without Commit nothing remains.
///
/// What the old file had besides its contents stays: owner, group, rights, further names. Where a new file
/// cannot have these, or the folder takes none, Commit writes into the old one.
class NewFile {
public:
    /// A durable file is on the disk, not only on its way there, when Commit answers.
    explicit NewFile(std::string nativePath, bool durable = true);
    ~NewFile();
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    const std::string& Path() const { return path_; }
    /// For writing; -1 when the file cannot be made.
    int Descriptor() const { return descriptor_; }
    /// What went wrong last, as an error number of the system.
    int Error() const { return error_; }
    std::string Reason() const { return ErrorText(error_); }

    /// Whoever may write into the folder may write a file that was not there before.
    void ShareAsFolder();
    /// The same for a group that may read it, where its members may replace each other's files anyway, and
    /// for nobody else.
    void ShareWithGroup();
    bool Write(const void* bytes, size_t count);
    bool Commit();
    /// The same for a file that shall replace none: one that has come meanwhile stays, and the error is
    /// EEXIST.
    bool CommitUnlessThere();

private:
    bool Finish();
    void Open();
    bool MakeTemporary(const std::string& folder, unsigned mode);
    bool WriteIntoOld();
    bool Fail();

    std::string path_;
    std::string temporary_;   ///< empty for a device, which is written directly
    bool isFirst_ = false;    ///< of its name
    bool replacesOld_ = true; ///< otherwise the new contents go into the old file
    bool durable_;
    int descriptor_ = -1;
    int error_ = 0;
};

} // namespace ambrel::platform
