// Tests that published programs start on machines where no additional libraries are installed.

#include "engine/host/files/FileTypes.h"
#include "engine/presentation/publishing/PublishedProgram.h"
#include "platform/files/Paths.h"
#include "tests/support/TestFilm.h"

#include <gmock/gmock.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <future>
#include <map>
#include <regex>
#include <set>
#include <string>
#include <unistd.h>
#include <vector>

namespace {

std::string Output(const std::string& command) {
    std::string text;
    FILE* pipe = popen(command.c_str(), "r");
    for (int c; (c = std::fgetc(pipe)) != EOF;) text += static_cast<char>(c);
    pclose(pipe);
    return text;
}

/// Returns false if the libraries that players contain were not built, because their sources were not
/// available. The file is empty then.
bool AreBuilt() {
    return std::ifstream(AMBREL_SUITE "/../archives/players.link").peek() != EOF;
}

TEST(CarriedLibraries, PlayersAndPlugInsNeedOnlyAnOlderCLibrary) {
    if (!AreBuilt()) GTEST_SKIP() << "the players' own libraries were not built";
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
            EXPECT_THAT(library, testing::MatchesRegex("(libc|libm|ld-linux-.*)\\.so.*")) << file;
        });
        EXPECT_GT(libraries, 0) << file;
        each(R"(GLIBC_2\.(\d+))",
             [&](const std::string& version) { EXPECT_LE(std::stoi(version), 34) << file; });
        // Programs export a single function, through which plug-ins find the media libraries inside the
        // program. The system's own libraries must not find any of their functions.
        if (!file.ends_with(".so")) {
            EXPECT_THAT(Output("nm -D --defined-only '" + file + "' | grep ' [TW] '"),
                        testing::MatchesRegex("[0-9a-f]+ T AmbrelCarriedLibav\n"))
                << file;
        }
    }
}

TEST(CarriedLibraries, PublishingKnowsWhetherPlayersHaveThem) {
    EXPECT_EQ(ambrel::ContainsLibraries(ambrel::platform::StoredPath(AMBREL_SUITE "/data/SoloRunner")),
              AreBuilt());
}

namespace fs = std::filesystem;

/// Creates a media file in the format of its extension. It lasts a tenth of a second.
void WriteMedia(const fs::path& file) {
    using std::string;
    const string extension = file.extension().string().substr(1);
    const string song("MThd\0\0\0\6\0\0\0\1\0\x60MTrk\0\0\0\x0c\0\x90\x40\x40\x10\x80\x40\0\0\xff\x2f\0", 34);
    const auto write = [&](const string& bytes) { std::ofstream(file, std::ios::binary) << bytes; };
    if (extension == "mid" || extension == "midi") return write(song);
    if (extension == "rmi") return write(string("RIFF\x2e\0\0\0RMIDdata\x22\0\0\0", 20) + song);
    if (extension == "fli") {
        // Header of a film with 320 x 200 pixels, and a black picture.
        const string head("\x96\0\0\0\x11\xaf\1\0\x40\1\xc8\0\x08\0\0\0\5\0", 18);
        const string picture("\x16\0\0\0\xfa\xf1\1\0\0\0\0\0\0\0\0\0\6\0\0\0\x0d\0", 22);
        return write(head + string(128 - head.size(), '\0') + picture);
    }
    if (extension == "tif" || extension == "tiff") {
        // Creates a picture with a single white pixel. Its header contains eight properties of 16 bits.
        string picture("II*\0\x08\0\0\0\x08\0", 10);
        const std::pair<int, char> properties[] = {{0x00, 1}, {0x01, 1},   {0x02, 8}, {0x03, 1},
                                                   {0x06, 1}, {0x11, 110}, {0x16, 1}, {0x17, 1}};
        for (const auto& [name, value] : properties)
            picture += {static_cast<char>(name), 1, 3, 0, 1, 0, 0, 0, value, 0, 0, 0};
        return write(picture + string(4, '\0') + '\xff');
    }
    // The media library cannot write these extensions or would use another format, so use a similar extension
    // first.
    const std::map<string, string> writers = {{"sfk", "mpg"},  {"mpe", "mpg"},   {"m2p", "mpg"},
                                              {"qt", "mov"},   {"m4v", "mp4"},   {"asf", "wmv"},
                                              {"aif", "aiff"}, {"aifc", "aiff"}, {"3gp", "mp4"}};
    const auto writer = writers.find(extension);
    const fs::path written = file.string() + "." + (writer == writers.end() ? extension : writer->second);
    const bool isSilent = std::set<string>{"gif", "swf", "ivf", "m1v"}.contains(extension);
    using namespace ambrel::filegroup;
    const bool isFilm = extension != "mp2" && ambrel::IsInFileGroup(ambrel::WString::FromUtf8(file.string()),
                                                                    Movie | Dvd | PlayedPicture);
    fixture::TestFilm::Write(written, {.pictures = isFilm ? 3 : 0,
                                       .width = 64,
                                       .height = 48,
                                       .soundRate = isSilent ? 0 : 48000,
                                       .soundSeconds = 0.1,
                                       .usual = true});
    fs::rename(written, file);
}

TEST(CarriedLibraries, PlayEveryKindOfFileThatIsOffered) {
    if (!AreBuilt()) GTEST_SKIP() << "the players' own libraries were not built";
    ASSERT_TRUE(ambrel::platform::HasLibav());
    av_log_set_level(AV_LOG_QUIET);
    const fs::path folder = fs::temp_directory_path() / ("ambrel-kinds-" + std::to_string(getpid()));
    fs::create_directories(folder);
    std::vector<std::future<std::string>> players;
    for (const ambrel::FileKind& kind : ambrel::FileKinds()) {
        if (!(kind.groups & ambrel::filegroup::Media) || kind.groups & ambrel::filegroup::CdTrack) continue;
        const fs::path file = folder / (std::string("a.") + kind.extension);
        WriteMedia(file);
        players.push_back(std::async(std::launch::async, [=] {
            return Output("env -i HOME='" + (folder / kind.extension).string() +
                          "' AMBREL_UNATTENDED=1 SDL_VIDEODRIVER=dummy SDL_AUDIODRIVER=dummy timeout 60 '" +
                          AMBREL_SUITE "/AmbrelPlayer' '" + file.string() + "' 2>&1 || echo it failed");
        }));
    }
    for (auto& player : players) EXPECT_EQ(player.get(), "");
    fs::remove_all(folder);
}

} // namespace
