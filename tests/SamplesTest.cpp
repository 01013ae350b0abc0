#include "engine/host/files/Files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

namespace ambrel {
namespace {

/// Checks that the samples contain no absolute paths of the machine on which they were made. Presentations
/// store paths as UTF-16.
TEST(Samples, ContainNoAbsolutePaths) {
    const WString source = StoredPath(AMBREL_SOURCE);
    const std::string absolute(reinterpret_cast<const char*>(source.Text()), source.Length() * 2);
    int presentations = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(AMBREL_SUITE)) {
        if (!entry.is_regular_file()) continue;
        std::ifstream in(entry.path(), std::ios::binary);
        const std::string bytes(std::istreambuf_iterator<char>(in), {});
        EXPECT_EQ(bytes.find(absolute), std::string::npos) << entry.path();
        presentations += entry.path().extension() == ".vzn";
    }
    EXPECT_GT(presentations, 3);
}

} // namespace
} // namespace ambrel
