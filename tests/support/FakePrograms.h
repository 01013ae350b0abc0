#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <utility>
#include <vector>

namespace ambrel {

/// Replaces programs of the desktop (browser, mail, printer) with shell scripts. While this object exists,
/// such programs may start as if a user were present.
class FakePrograms {
public:
    /// Stores the scripts in `folder`. Creates the folder if it does not exist.
    explicit FakePrograms(std::filesystem::path folder) : folder_(std::move(folder)) {
        std::filesystem::create_directories(folder_);
        Set("PATH", (folder_.string() + ":" + std::getenv("PATH")).c_str());
        Set("DISPLAY", ":stand-in");
        Set("CI", "");
        Set("AMBREL_UNATTENDED", "");
    }
    ~FakePrograms() {
        for (const auto& [variable, value] : before_) setenv(variable, value.c_str(), 1);
    }
    FakePrograms(const FakePrograms&) = delete;
    FakePrograms& operator=(const FakePrograms&) = delete;

    /// Adds a script for a program. The script also answers `--version`, because newer versions of SDL ask
    /// for it first.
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
