#include "platform/SharedLibrary.h"

#include "platform/files/Paths.h"

#include <dlfcn.h>
#include <utility>

namespace ambrel::platform {

SharedLibrary::SharedLibrary(std::u16string_view name) {
    std::string path = NativePath(ModuleFileName(name));
    // Without a slash in the path, dlopen would search the system's library folders instead of the current
    // folder.
    if (path.find('/') == path.npos) path.insert(0, "./");
    handle_ = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!handle_) error_ = dlerror();
}

SharedLibrary::SharedLibrary(SharedLibrary&& other) noexcept
    : handle_(std::exchange(other.handle_, nullptr)), error_(std::move(other.error_)) {}

SharedLibrary& SharedLibrary::operator=(SharedLibrary&& other) noexcept {
    std::swap(handle_, other.handle_);
    std::swap(error_, other.error_);
    return *this;
}

void* SharedLibrary::Find(const char* symbol) const {
    return handle_ ? dlsym(handle_, symbol) : nullptr;
}

void SharedLibrary::Close() {
    if (handle_) dlclose(std::exchange(handle_, nullptr));
}

} // namespace ambrel::platform
