// What is published starts where nothing was installed for it.

#include <gmock/gmock.h>

#include <cstdio>
#include <filesystem>
#include <regex>
#include <string>
#include <vector>

namespace {

std::string Output(const std::string& command) {
    std::string text;
    FILE* pipe = popen(command.c_str(), "r");
    for (int c; (c = std::fgetc(pipe)) != EOF;) text += static_cast<char>(c);
    pclose(pipe);
    return text;
}

TEST(CarriedLibraries, PlayersAndPlugInsNeedOnlyAnOlderCLibrary) {
    if (!std::filesystem::exists(AMBREL_SUITE "/../archives/version")) GTEST_SKIP() << "none were built";
    std::vector<std::string> files = {AMBREL_SUITE "/AmbrelPlay", AMBREL_SUITE "/AmbrelPlayer",
                                      AMBREL_SUITE "/data/SoloRunner"};
    for (const auto& entry : std::filesystem::recursive_directory_iterator(AMBREL_SUITE "/PlugIns"))
        if (entry.path().extension() == ".so") files.push_back(entry.path());
    for (const std::string& file : files) {
        const std::string text = Output("readelf -dV '" + file + "'");
        const auto each = [&](const char* pattern, auto check) {
            const std::regex expression(pattern);
            for (std::sregex_iterator i(text.begin(), text.end(), expression), end; i != end; ++i)
                check((*i)[1].str());
        };
        int libraries = 0;
        each(R"(\(NEEDED\).*\[(.*)\])", [&](const std::string& library) {
            ++libraries;
            EXPECT_THAT(library, testing::MatchesRegex("(libc|libm|ld-linux-x86-64)\\.so.*")) << file;
        });
        EXPECT_GT(libraries, 0) << file;
        each(R"(GLIBC_2\.(\d+))",
             [&](const std::string& version) { EXPECT_LE(std::stoi(version), 35) << file; });
    }
}

} // namespace
