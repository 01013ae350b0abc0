// Measures the time from the start of a program to its first picture, compared with a minimal SDL2 program.
// Players may take 1.5 times as long. No other window may be at the centre of the screen, because the picture
// is expected there.

#include "bench/Compare.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <chrono>
#include <csignal>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace ambrel {

namespace {

/// True if the centre of the screen has more than one colour.
bool HasPicture(Display* display) {
    constexpr int Width = 100;
    const int screen = DefaultScreen(display);
    XImage* image =
        XGetImage(display, DefaultRootWindow(display), (DisplayWidth(display, screen) - Width) / 2,
                  DisplayHeight(display, screen) / 2, Width, 1, AllPlanes, ZPixmap);
    bool found = false;
    for (int x = 1; image && x < Width; ++x)
        found = found || XGetPixel(image, x, 0) != XGetPixel(image, 0, 0);
    if (image) XDestroyImage(image);
    return found;
}

void Player(benchmark::State& state, const std::string& program) {
    Display* display = XOpenDisplay(nullptr);
    if (!display) return state.SkipWithError("there is no display");
    const auto run = [&](const char* file, const char* argument) {
        const pid_t process = fork();
        if (process == 0) {
            execl(file, file, argument, nullptr);
            _exit(1);
        }
        constexpr int Patience = 5000;
        int waited = 0;
        while (!HasPicture(display) && ++waited < Patience)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (waited == Patience) state.SkipWithError("no picture was shown");
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
        while (HasPicture(display) && ++waited < Patience)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    CompareSpeed(
        state, [&] { run((AMBREL_SUITE "/" + program).c_str(), AMBREL_SUITE "/samples/lake.vzn"); },
        [&] { run(BARE_WINDOW, nullptr); });
    XCloseDisplay(display);
}

BENCHMARK_CAPTURE(Player, AmbrelPlay, "AmbrelPlay")->Iterations(10);
BENCHMARK_CAPTURE(Player, AmbrelPlayer, "AmbrelPlayer")->Iterations(10);

} // namespace

} // namespace ambrel
