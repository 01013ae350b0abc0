#pragma once

#include <string>
#include <string_view>

namespace ambrel::platform {

/// A dynamically loaded library. Closed when this object is destroyed.
class SharedLibrary {
public:
    SharedLibrary() = default;
    /// Opens a library by its stored name, e.g. "Ambrel3d.dll".
    explicit SharedLibrary(std::u16string_view name);
    ~SharedLibrary() { Close(); }
    SharedLibrary(SharedLibrary&& other) noexcept;
    SharedLibrary& operator=(SharedLibrary&& other) noexcept;

    explicit operator bool() const { return handle_ != nullptr; }
    /// Returns the reason why the library could not be opened.
    const std::string& Error() const { return error_; }
    void* Find(const char* symbol) const;
    void Close();

private:
    void* handle_ = nullptr;
    std::string error_;
};

} // namespace ambrel::platform
