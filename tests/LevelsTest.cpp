#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>

namespace {

namespace fs = std::filesystem;

constexpr int plugInLevel = 2; // plug-ins may only include engine/host and lower levels, except in tests

std::map<std::string, int> ReadLevels() {
    std::map<std::string, int> levels{{"plugins", plugInLevel}};
    std::ifstream in(AMBREL_SOURCE "/cmake/levels.txt");
    for (std::string line; std::getline(in, line);)
        if (!line.empty() && line[0] != '#') levels[line.substr(line.find(' ') + 1)] = std::stoi(line);
    return levels;
}

/// Returns the folder in `levels` that contains the file. If there are several, returns the innermost one.
std::string FolderOf(const std::string& file, const std::map<std::string, int>& levels) {
    std::string best;
    for (const auto& [folder, level] : levels)
        if (file.starts_with(folder + "/") && folder.size() > best.size()) best = folder;
    return best;
}

TEST(Levels, IncludesPointDownwards) {
    const std::map<std::string, int> levels = ReadLevels();
    const std::regex include("^\\s*#include \"([^\"]+)\"");
    int files = 0;
    for (const char* top : {"platform", "engine", "players", "plugins", "editor"}) {
        if (!fs::exists(fs::path(AMBREL_SOURCE) / top)) continue;
        for (const auto& entry : fs::recursive_directory_iterator(fs::path(AMBREL_SOURCE) / top)) {
            const std::string extension = entry.path().extension();
            if (extension != ".h" && extension != ".cpp") continue;
            const std::string name = fs::relative(entry.path(), AMBREL_SOURCE);
            if (name.starts_with("plugins/") && name.find("/tests/") != std::string::npos) continue;
            ++files;
            const std::string own = FolderOf(name, levels);
            EXPECT_FALSE(own.empty()) << name << " lies in no folder of cmake/levels.txt";
            std::ifstream in(entry.path());
            std::smatch found;
            for (std::string line; std::getline(in, line);) {
                if (!std::regex_search(line, found, include)) continue;
                const std::string other = FolderOf(found[1], levels);
                if (other.empty() || other == own) continue;
                EXPECT_LT(levels.at(other), levels.at(own)) << name << " includes " << found[1];
            }
        }
    }
    EXPECT_GT(files, 0);
}

} // namespace
