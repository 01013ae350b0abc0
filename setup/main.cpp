// setupfinish adds the suite to the desktop's menu and writes its location to the user's settings file. It
// must be run again if the suite is moved.

#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"
#include "engine/host/settings/HostProfile.h"
#include "engine/host/settings/Registry.h"
#include "platform/files/Paths.h"
#include "setup/DesktopFiles.h"

#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <stdexcept>
#include <string_view>
#include <sys/stat.h>
#include <unistd.h>

void AddProgramResources();

namespace ambrel {
namespace {

constexpr char Usage[] = "setupfinish [--user] [--remove] [FOLDER]";

struct Choices {
    bool remove = false;
    bool forAll = geteuid() == 0;
    std::string folder = NativePath(platform::ProgramFolder());
};

/// True if the program runs as root, but with the home directory of another user (sudo). That user could not
/// change files created there.
bool IsHomeOfOther() {
    const char* home = std::getenv("HOME");
    struct stat status;
    return geteuid() == 0 && home && stat(home, &status) == 0 && status.st_uid != 0;
}

/// Writes the location of the suite to the settings. If the suite is set up for the first time, writes the
/// other default settings, too.
void WriteValues(const WString& suite) {
    bool written = MakeRegistryRoot(MakerKey);
    const auto write = [&written](const char* name, const WString& value) {
        written = written && SetRegistryValue(name, value);
    };
    write("PluginPath", suite + "Plugins");
    write("Search Path", suite);
    write("Data", suite);
    WString version;
    if (!GetRegistryValue("Version", version)) {
        write("3dPlugins", suite + "Plugins\\Ambrel3d");
        write("Effects", suite + "Plugins\\Effects");
        write("gfxLoaders", suite + "Plugins\\Filters");
        write("HideWindowFrame", "false");
        write("DefaultPlayWindowed", "false");
        write("DefaultPlayFullScreen", "false");
        write("Version", "2.01.0005"); // written last: if it is missing, all settings are written again
    }
    if (!written)
        throw std::runtime_error(NativePath(platform::ConfigFolder()) + "settings cannot be written");
}

Choices ReadCommandLine(int count, char** arguments) {
    Choices choices;
    for (int i = 1; i < count; ++i) {
        const std::string_view word = arguments[i];
        if (word == "--remove") {
            choices.remove = true;
        } else if (word == "--user") {
            choices.forAll = false;
        } else if (word.starts_with("--")) {
            throw std::runtime_error(std::string("usage: ") + Usage);
        } else {
            choices.folder = word;
        }
    }
    return choices;
}

/// Returns the absolute path of the suite's folder, ending in a slash. Throws std::runtime_error if `folder`
/// does not contain the suite.
std::string SuiteFolder(const std::string& folder) {
    std::error_code error;
    const std::filesystem::path suite = std::filesystem::canonical(folder, error);
    if (error || !std::filesystem::exists(suite / "AmbrelPlayer", error))
        throw std::runtime_error(folder + " does not contain the suite");
    return suite.string() + '/';
}

void Finish(const Choices& choices) {
    if (!choices.forAll && IsHomeOfOther())
        throw std::runtime_error(std::string(std::getenv("HOME")) + " belongs to another user");
    const DesktopFolders folders =
        choices.forAll ? DesktopFolders::FoldersOfAllUsers() : DesktopFolders::FoldersOfUser();
    if (choices.remove) return RemoveFromDesktop(folders);
    const std::string suite = SuiteFolder(choices.folder);
    if (!IsHomeOfOther()) WriteValues(StoredPath(suite));
    if (choices.forAll) umask(022); // make the new files readable for all users
    AddToDesktop(folders, suite);
}

} // namespace
} // namespace ambrel

int main(int count, char** arguments) {
    const std::string_view question = count > 1 ? arguments[1] : "";
    if (question == "--help" || question == "--version") {
        std::cout << (question == "--help" ? ambrel::Usage : ambrel::EditorProfile.versionText) << std::endl;
        return 0;
    }
    AddProgramResources();
    ambrel::LoggingEnabled = false;
    try {
        ambrel::Finish(ambrel::ReadCommandLine(count, arguments));
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "setupfinish: " << error.what() << std::endl;
        return 1;
    }
}
