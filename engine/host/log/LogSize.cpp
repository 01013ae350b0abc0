#include "engine/host/log/LogSize.h"

#include <cstdint>
#include <filesystem>

namespace ambrel {

void RotateLog(const std::string& nativePath) {
    constexpr std::uintmax_t longest = 16 << 20;
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(nativePath, error);
    if (!error && size > longest) std::filesystem::rename(nativePath, nativePath + "0", error);
}

} // namespace ambrel
