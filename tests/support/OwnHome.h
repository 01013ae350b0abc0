#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <system_error>

namespace ambrel {

/// Gives this program a temporary home folder and a fixed set of fonts until it ends. So tests do not depend
/// on settings and fonts of the user, and leave no files behind.
class OwnHome {
public:
    OwnHome() {
        if (!mkdtemp(folder_.data())) throw std::system_error(errno, std::generic_category(), folder_);
        setenv("HOME", folder_.c_str(), 1);
        for (const char* variable : {"XDG_DATA_HOME", "XDG_CONFIG_HOME"}) unsetenv(variable);
        const std::string fonts = folder_ + "/fonts.conf";
        std::ofstream(fonts) << Fonts;
        setenv("FONTCONFIG_FILE", fonts.c_str(), 1);
    }
    ~OwnHome() {
        std::error_code ignored;
        std::filesystem::remove_all(folder_, ignored);
    }
    OwnHome(const OwnHome&) = delete;
    OwnHome& operator=(const OwnHome&) = delete;

    const std::string& Folder() const { return folder_; }

private:
    /// Uses only the fonts from packages.txt. Helvetica is not installed, so another font replaces it.
    static constexpr const char* Fonts = R"(<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig>
    <dir>/usr/share/fonts/truetype/dejavu</dir>
    <cachedir>/var/cache/fontconfig</cachedir>
    <cachedir prefix="xdg">fontconfig</cachedir>
    <alias binding="same"><family>Helvetica</family><accept><family>DejaVu Serif</family></accept></alias>
</fontconfig>
)";

    std::string folder_ = std::filesystem::temp_directory_path() / "ambrel-home-XXXXXX";
};

} // namespace ambrel
