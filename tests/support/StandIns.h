#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <utility>
#include <vector>

namespace ambrel {

/// Programs of the desktop (browser, mail, printer), replaced by shell scripts that come first in PATH. While
/// they are there, so is somebody for whom they may start.
class StandIns {
public:
    /// The scripts go into the folder, which is made when it is missing.
    explicit StandIns(std::filesystem::path folder) : folder_(std::move(folder)) {
        std::filesystem::create_directories(folder_);
        Set("PATH", (folder_.string() + ":" + std::getenv("PATH")).c_str());
        Set("DISPLAY", ":stand-in");
        Set("CI", "");
        Set("AMBREL_UNATTENDED", "");
    }
    ~StandIns() {
        for (const auto& [variable, value] : before_) setenv(variable, value.c_str(), 1);
    }
    StandIns(const StandIns&) = delete;
    StandIns& operator=(const StandIns&) = delete;

    /// Newer versions of SDL ask the program for its version before they use it.
    void Add(const std::string& name, const std::string& script) const {
        std::ofstream(folder_ / name) << "#!/bin/sh\n[ \"$1\" != --version ] || exec echo 4.0.0\n"
                                      << script << "\n";
        std::filesystem::permissions(folder_ / name, std::filesystem::perms::owner_all);
    }

private:
    void Set(const char* variable, const char* value) {
        const char* before = std::getenv(variable);
        before_.emplace_back(variable, before ? before : "");
        setenv(variable, value, 1);
    }

    const std::filesystem::path folder_;
    std::vector<std::pair<const char*, std::string>> before_;
};

} // namespace ambrel
