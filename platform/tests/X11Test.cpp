#include "platform/Processes.h"
#include "platform/desktop/SdlX11.h"

#include <gtest/gtest.h>

// Must be included after the other headers, because its macros would change names in them.
#include <X11/Xlib.h>
#include <dlfcn.h>

namespace ambrel::platform {

namespace {
std::string complaint;
}

/// A program that requests the copied text may close its window before it gets the answer. The X server then
/// reports an error.
TEST(X11, RefusedRequestsAreReported) {
    void* const xlib = dlopen("libX11.so.6", RTLD_NOW);
    if (!xlib) GTEST_SKIP() << "there is no X11";
    const auto exchange = reinterpret_cast<decltype(&XSetErrorHandler)>(dlsym(xlib, "XSetErrorHandler"));
    InstallX11Handlers(nullptr);
    const XErrorHandler handler = exchange(nullptr);
    SetProblemHandler([](const std::string& text) { complaint = text; });
    XErrorEvent error{};
    error.request_code = 18;
    error.error_code = 3;
    error.resourceid = 0x2a;
    handler(nullptr, &error);
    SetProblemHandler(nullptr);
    EXPECT_EQ(complaint, "X11 refuses request 18.0 for 0x2a with error 3");
}

TEST(X11, TheScalingIsFoundAmongTheSettingsOfTheDesktop) {
    using namespace std::string_literals;
    const std::string start = "\0\0\0\0\5\0\0\0\2\0\0\0"s;
    const std::string other = "\0\0\x1b\0Old/Gdk/WindowScalingFactor\0\4\0\0\0\3\0\0\0"s;
    const std::string scaling = "\0\0\x17\0Gdk/WindowScalingFactor\0\4\0\0\0\2\0\0\0"s;
    EXPECT_EQ(ScalingInSettings(start + other + scaling), 2);
    EXPECT_EQ(ScalingInSettings(start + other), 0);
    EXPECT_EQ(ScalingInSettings((start + scaling).substr(0, start.size() + scaling.size() - 1)), 0);
    EXPECT_EQ(ScalingInSettings(""), 0);
}

TEST(X11, HalfAStepOfScalingIsRoundedUpIfTheMonitorsAreLargeEnough) {
    const Size fullHd{1920, 1080}, wide{2560, 1440}, fourK{3840, 2160};
    const struct {
        double chosen;
        std::vector<Size> monitors;
        int scaling;
    } cases[] = {
        {1.25, {fourK}, 1}, {1.5, {fourK}, 2}, {1.5, {fourK, fullHd}, 1}, {1.5, {wide}, 1},  {1.5, {}, 1},
        {1.75, {wide}, 2},  {2, {fullHd}, 2},  {2.5, {fourK}, 2},         {0.5, {fourK}, 1},
    };
    for (const auto& [chosen, monitors, scaling] : cases)
        EXPECT_EQ(WholeScaling(chosen, monitors), scaling) << chosen << " on " << monitors.size();
}

} // namespace ambrel::platform
