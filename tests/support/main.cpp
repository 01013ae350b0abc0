#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>

/// Every test program has a home of its own. What the person who runs it has set, or another test program has left,
/// changes nothing that it sees, and it leaves nothing behind.
int main(int count, char** arguments) {
    testing::InitGoogleMock(&count, arguments);
    std::string home = std::filesystem::temp_directory_path() / "ambrel-test-XXXXXX";
    if (!mkdtemp(home.data())) {
        perror(home.c_str());
        return 1;
    }
    setenv("HOME", home.c_str(), 1);
    for (const char* variable : {"XDG_DATA_HOME", "XDG_CONFIG_HOME"}) unsetenv(variable);
    setenv("AMBREL_UNATTENDED", "1", 1);
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(home);
    return result;
}
