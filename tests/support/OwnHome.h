#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>
#include <system_error>

namespace ambrel {

/// A home folder for this program alone, until it ends. What the person who runs it has set, or another
/// program has left, changes nothing that it sees, and it leaves nothing behind.
class OwnHome {
public:
    OwnHome() {
        if (!mkdtemp(folder_.data())) throw std::system_error(errno, std::generic_category(), folder_);
        setenv("HOME", folder_.c_str(), 1);
        for (const char* variable : {"XDG_DATA_HOME", "XDG_CONFIG_HOME"}) unsetenv(variable);
    }
    ~OwnHome() {
        std::error_code ignored;
        std::filesystem::remove_all(folder_, ignored);
    }
    OwnHome(const OwnHome&) = delete;
    OwnHome& operator=(const OwnHome&) = delete;

    const std::string& Folder() const { return folder_; }

private:
    std::string folder_ = std::filesystem::temp_directory_path() / "ambrel-home-XXXXXX";
};

} // namespace ambrel
