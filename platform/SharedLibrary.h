#pragma once

#include <string>
#include <string_view>

namespace ambrel::platform {

/// A library opened while the program runs; closed with this object.
class SharedLibrary {
public:
    SharedLibrary() = default;
    /// Takes a stored name; the module's name may carry the suffix of any platform.
    explicit SharedLibrary(std::u16string_view name);
    ~SharedLibrary() { Close(); }
    SharedLibrary(SharedLibrary&& other) noexcept;
    SharedLibrary& operator=(SharedLibrary&& other) noexcept;

    explicit operator bool() const { return handle_ != nullptr; }
    /// Why it could not be opened.
    const std::string& Error() const { return error_; }
    void* Find(const char* symbol) const;
    void Close();

private:
    void* handle_ = nullptr;
    std::string error_;
};

} // namespace ambrel::platform
