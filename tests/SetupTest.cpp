// Runs `setupfinish` for a user whose home directory is empty.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::Not;

class SetupTest : public testing::Test {
protected:
    SetupTest() : home_(fs::temp_directory_path() / ("ambrel-setup-" + std::to_string(getpid()))) {
        fs::create_directories(home_ / ".config");
    }
    ~SetupTest() override { fs::remove_all(home_); }

    int Run(const std::string& arguments, const std::string& suite = AMBREL_SUITE) const {
        return std::system((as_ + "env -i PATH=\"$PATH\" HOME='" + home_.string() + "' '" + suite +
                            "/setupfinish' --user " + arguments)
                               .c_str());
    }
    std::string Read(const std::string& name) const {
        std::ifstream in(home_ / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(in), {}};
    }
    std::map<std::string, std::string> Files() const {
        std::map<std::string, std::string> files;
        for (const auto& entry : fs::recursive_directory_iterator(home_))
            if (entry.is_regular_file()) files[entry.path()] = Read(fs::relative(entry.path(), home_));
        return files;
    }

    const fs::path home_;
    std::string as_; ///< command that runs the program without root's right to read all files
    const std::string defaults_ = ".config/mimeapps.list";
};

TEST_F(SetupTest, PutsTheSuiteIntoTheMenuAndTakesItOut) {
    const std::string others = "[Default Applications]\ntext/plain=editor.desktop\n"
                               "application/x-ambrel-package=AmbrelMedia.desktop\n\n[Added Associations]\n"
                               "video/mp4=AmbrelPlayer.desktop;films.desktop;\na/b=c";
    std::ofstream(home_ / defaults_) << others;
    ASSERT_EQ(Run(""), 0);
    EXPECT_THAT(Read(".config/ambrel/settings"), HasSubstr("2.01.0005"));
    EXPECT_THAT(Read(defaults_), HasSubstr("x-ambrel-presentation=AmbrelPlayer.desktop;\n"));
    EXPECT_THAT(Read(defaults_), HasSubstr("x-ambrel-package=AmbrelMedia.desktop\n")) << "the user's choice";
    EXPECT_THAT(Read(defaults_), HasSubstr("x-ambrel-playlist=AmbrelPlayer.desktop;\n"));
    const std::string entry = ".local/share/applications/AmbrelPlayer.desktop";
    EXPECT_THAT(Read(entry), Not(testing::ContainsRegex("(audio|image|video)/")))
        << "the player would become the default program for films on some desktops";
    const auto before = Files();
    ASSERT_EQ(Run(""), 0);
    EXPECT_EQ(Files(), before);

    const fs::path odd = home_ / "50 % \"of\" $HOME";
    fs::create_directories(odd);
    EXPECT_NE(Run("'" + odd.string() + "' 2>/dev/null"), 0) << "the folder does not contain the suite";
    fs::copy(AMBREL_SUITE "/setupfinish", odd);
    EXPECT_NE(Run("2>/dev/null", odd.string()), 0) << "neither does the folder of a program copied alone";
    std::ofstream(odd / "AmbrelPlayer") << "program";
    ASSERT_EQ(Run("'" + odd.string() + "'"), 0);
    EXPECT_THAT(Read(entry), HasSubstr(R"(/50 %% \\"of\\" \\$HOME/AmbrelPlayer" %F)"));
    EXPECT_THAT(Read(entry), HasSubstr("\nExec=env \"")) << "else the desktop looks for \"50 %%\"";
    EXPECT_THAT(Read(entry), Not(HasSubstr("TryExec"))) << "XFCE would hide the entry";

    ASSERT_EQ(Run("--remove"), 0);
    EXPECT_FALSE(fs::exists(home_ / entry));
    EXPECT_THAT(Read(defaults_), HasSubstr("text/plain=editor.desktop\n"));
    EXPECT_THAT(Read(defaults_), HasSubstr("[Added Associations]\nvideo/mp4=films.desktop;\na/b=c"));
    EXPECT_THAT(Read(defaults_), Not(HasSubstr("Ambrel"))) << "also what the user chose";
}

TEST_F(SetupTest, OnlyReplacesTheFoldersIfTheSuiteWasMoved) {
    ASSERT_EQ(Run(""), 0);
    const std::string file = ".config/ambrel/settings", before = "HideWindowFrame=false";
    std::string settings = Read(file);
    settings.replace(settings.find(before), before.size(), "HideWindowFrame=true");
    std::ofstream(home_ / file) << settings;
    fs::create_directories(home_ / "moved");
    std::ofstream(home_ / "moved/AmbrelPlayer") << "program";
    ASSERT_EQ(Run("'" + (home_ / "moved").string() + "'"), 0);
    for (const std::string name : {"Data", "PluginPath", "Search Path"})
        EXPECT_THAT(Read(file), testing::ContainsRegex(name + "=[^\n]*moved"));
    EXPECT_THAT(Read(file), HasSubstr("HideWindowFrame=true"));
}

TEST_F(SetupTest, LeavesWhatItCannotRead) {
    std::ofstream(home_ / defaults_) << "[Default Applications]\ntext/html=browser.desktop\n";
    ASSERT_EQ(Run(""), 0);
    if (getuid() == 0)
        as_ = "setpriv --bounding-set=-dac_override,-dac_read_search "; // root can read all files
    for (const std::string& file : {defaults_, std::string(".config/ambrel/settings")}) {
        const std::string before = Read(file);
        const std::string told = (home_ / "told").string();
        fs::permissions(home_ / file, fs::perms::owner_write);
        EXPECT_EQ(WEXITSTATUS(Run("2>'" + told + "'")), 1) << file;
        EXPECT_THAT(Read("told"), HasSubstr((home_ / file).string() + " cannot be read"));
        fs::permissions(home_ / file, fs::perms::owner_write | fs::perms::owner_read);
        EXPECT_EQ(Read(file), before);
        EXPECT_EQ(Run(""), 0) << "and again";
    }
}

} // namespace
