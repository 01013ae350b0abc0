#pragma once

#include <string>

namespace ambrel::platform {

/// A file that appears under its name complete or not at all: it is written beside the old one, which stays
/// untouched until Commit. Without Commit nothing remains.
class NewFile {
public:
    /// A durable file is on the disk, not only on its way there, when Commit answers.
    explicit NewFile(std::string nativePath, bool durable = true);
    ~NewFile();
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    /// For writing; -1 when the file cannot be made.
    int Descriptor() const { return descriptor_; }
    /// What went wrong last, as an error number of the system.
    int Error() const { return error_; }

    bool Write(const void* bytes, size_t count);
    bool Commit();

private:
    void Open();
    bool Fail();

    std::string path_;
    std::string temporary_; ///< empty for a device, which is written directly
    bool durable_;
    int descriptor_ = -1;
    int error_ = 0;
};

} // namespace ambrel::platform
