#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <sstream>

namespace {

namespace fs = std::filesystem;

/// Names of creation options by their numbers.
using Options = std::map<int, std::string>;

struct Kind {
    std::string base; ///< base class; empty for the options that all objects have
    Options options;
};

std::map<std::string, Kind> ReadKinds() {
    std::map<std::string, Kind> kinds;
    const std::regex found("\\nclass (\\w+) : public (\\w+)|constexpr TagKey<[^;]*;|\\nnamespace tag ");
    const std::regex option("(\\w+)\\{(\\w+)\\}");
    for (const auto& entry : fs::recursive_directory_iterator(AMBREL_SOURCE "/engine/gui")) {
        if (entry.path().extension() != ".h") continue;
        std::stringstream text;
        text << std::ifstream(entry.path()).rdbuf();
        const std::string header = text.str();
        Kind* kind = &kinds[""];
        for (std::sregex_iterator part(header.begin(), header.end(), found), end; part != end; ++part) {
            const std::string words = part->str();
            if ((*part)[1].matched) {
                kind = &kinds[(*part)[1]];
                kind->base = (*part)[2];
            }
            for (std::sregex_iterator key(words.begin(), words.end(), option); key != end; ++key) {
                const bool isNew = kind->options.emplace(std::stoi((*key)[2], nullptr, 0), (*key)[1]).second;
                EXPECT_TRUE(isNew) << entry.path() << " has the number of " << (*key)[1] << " twice";
            }
        }
    }
    return kinds;
}

TEST(OptionNumbers, AreUniqueInAClassAndItsBases) {
    const std::map<std::string, Kind> kinds = ReadKinds();
    ASSERT_GT(kinds.at("").options.size(), 50u);
    ASSERT_GT(kinds.at("WindowObject").options.size(), 2u);
    for (const auto& [name, kind] : kinds) {
        for (std::string above = name; !above.empty();) {
            above = kinds.at(above).base;
            if (!kinds.contains(above)) above.clear();
            for (const auto& [number, option] : kinds.at(above).options)
                EXPECT_FALSE(kind.options.contains(number))
                    << name << " has the number of " << above << "::" << option;
        }
    }
}

} // namespace
