// From the start of a program to its first picture, against a bare program with SDL2. The players may take
// half as long again. Needs a display.

#include "bench/Compare.h"

#include <cstdlib>
#include <string>

namespace ambrel {

namespace {

void Player(benchmark::State& state, const std::string& program) {
    const auto run = [&state](const std::string& command) {
        const std::string whole = "LD_PRELOAD='" FIRST_PICTURE "' timeout 5 " + command + " >/dev/null 2>&1";
        if (std::system(whole.c_str()) != 0) state.SkipWithError("no picture was shown");
    };
    Compare(
        state, [&] { run("'" AMBREL_SUITE "/" + program + "' '" AMBREL_SUITE "/samples/lake.vzn'"); },
        [&] { run("'" BARE_WINDOW "'"); });
}

BENCHMARK_CAPTURE(Player, AmbrelPlay, "AmbrelPlay")->Iterations(10);
BENCHMARK_CAPTURE(Player, AmbrelPlayer, "AmbrelPlayer")->Iterations(10);

} // namespace

} // namespace ambrel
