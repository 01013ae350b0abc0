#pragma once

#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"

#include "platform/files/Paths.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

namespace ambrel {

/// Gives each test its own temporary folder, which also contains the simulated drive "c:\".
class TempFolder : public testing::Test {
protected:
    TempFolder() {
        char name[] = "/tmp/hostXXXXXX";
        native = mkdtemp(name);
        folder = WString(platform::StoredPath(native)) + "\\";
        setenv("XDG_DATA_HOME", (native + "/data").c_str(), 1);
        setenv("XDG_CONFIG_HOME", (native + "/config").c_str(), 1);
    }
    ~TempFolder() override {
        std::filesystem::current_path("/");
        std::filesystem::remove_all(native);
    }

    void Write(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories(std::filesystem::path(native + '/' + name).parent_path());
        std::ofstream(native + '/' + name, std::ios::binary) << text;
    }
    std::string Read(const std::string& name) const {
        std::stringstream text;
        text << std::ifstream(native + '/' + name, std::ios::binary).rdbuf();
        return text.str();
    }

    std::string native;
    /// Path of the temporary folder, with a backslash at its end.
    WString folder;
};

} // namespace ambrel
