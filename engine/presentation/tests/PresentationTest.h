#pragma once

#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/tests/GuiTest.h"
#include "engine/host/files/Files.h"
#include "engine/host/files/VeltroFile.h"
#include "engine/path/VisionStep.h"
#include "engine/presentation/playing/PlaySession.h"
#include "platform/files/Paths.h"
#include "tests/support/PresentationWriter.h"

#include <filesystem>
#include <fstream>

namespace ambrel {

using Bytes = std::vector<uint8_t>;

/// Creates a temporary folder for each test.
class PresentationTest : public GuiTest {
protected:
    PresentationTest() { std::filesystem::create_directories(native); }
    ~PresentationTest() override {
        std::filesystem::current_path("/");
        std::filesystem::remove_all(native);
    }

    /// Returns the stored name of a file in the folder.
    WString Name(const std::string& file) const { return WString(platform::StoredPath(native + "/" + file)); }

    WString Write(const std::string& file, const Bytes& bytes) const {
        std::ofstream(native + "/" + file, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        return Name(file);
    }
    WString Write(const std::string& file, const fixture::Presentation& presentation) const {
        return Write(file, presentation.Write());
    }
    Bytes Read(const std::string& file) const {
        std::ifstream in(native + "/" + file, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }

    const std::string native = std::filesystem::temp_directory_path() /
                               ("ambrel_" + std::to_string(getpid()) + "_" +
                                testing::UnitTest::GetInstance()->current_test_info()->name());
};

} // namespace ambrel
