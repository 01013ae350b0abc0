// Measures the CPU time of a player that shows a scene on a display without graphics card, as a share of one
// core. It should be at most 0.05 for the sample "lake", 0.08 for a scene with many moving pictures, and a
// fifth of the time that Chromium needs for a similar web page. While AmbrelPlayer shows a still page, it
// should be at most 0.02.

#include "bench/LivelyScene.h"

#include <chrono>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace ambrel {

namespace {

constexpr int Width = 1280, Height = 720;

/// A running program with its child processes.
class Running {
public:
    explicit Running(const std::string& command) : process_(fork()) {
        if (process_ != 0) return;
        setsid();
        execl("/bin/sh", "sh", "-c", ("exec " + command + " >/dev/null 2>&1").c_str(), nullptr);
        _exit(1);
    }
    ~Running() {
        kill(-process_, SIGKILL);
        waitpid(process_, nullptr, 0);
    }
    Running(const Running&) = delete;
    Running& operator=(const Running&) = delete;

    /// Returns the CPU time of the program and its child processes. 0 if the program has ended.
    double ProcessorSeconds() const {
        double ticks = 0;
        for (const auto& entry : std::filesystem::directory_iterator("/proc")) {
            std::ifstream file(entry.path() / "stat");
            std::string text;
            std::getline(file, text);
            std::istringstream fields(text.substr(std::min(text.rfind(')') + 1, text.size())));
            std::string skipped;
            int session = 0;
            fields >> skipped >> skipped >> skipped >> session;
            for (int i = 0; i < 7; ++i) fields >> skipped;
            double user = 0, system = 0;
            if (fields >> user >> system && session == process_) ticks += user + system;
        }
        return ticks / static_cast<double>(sysconf(_SC_CLK_TCK));
    }

private:
    const pid_t process_;
};

double ShareOfACore(const std::string& command) {
    using namespace std::chrono_literals;
    const Running program(command);
    std::this_thread::sleep_for(2s);
    const double start = program.ProcessorSeconds();
    std::this_thread::sleep_for(5s);
    return (program.ProcessorSeconds() - start) / 5;
}

void Lake(benchmark::State& state) {
    for (auto _ : state)
        state.counters["core"] =
            ShareOfACore("'" AMBREL_SUITE "/AmbrelPlay' '" AMBREL_SUITE "/samples/lake.vzn'");
}
BENCHMARK(Lake)->Iterations(1);

std::string SavePage() {
    const std::string page = Home::Folder() + "/page.html";
    std::ofstream(page)
        << R"(<body style="margin:0;overflow:hidden;background:url(ground.png) 0/100% 100%"><script>
const moving = [];
for (let i = 0; i < 45; ++i) {
    const item = document.createElement(i < 40 ? 'img' : 'div');
    if (i < 40) item.src = 'picture.png'; else item.textContent = 'Words that wander over the scene';
    item.style = 'position:absolute;left:0;top:0;font:40px Arial;opacity:' + (i < 40 && i % 4 == 0 ? 0.5 : 1);
    document.body.append(item);
    moving.push(item);
}
requestAnimationFrame(function show(time) {
    moving.forEach((item, i) => item.style.transform = `translate(${(i * 259 + time / 30) % innerWidth}px,` +
        `${(i * 185 + time / 50) % innerHeight}px)`);
    requestAnimationFrame(show);
});
</script>)";
    return page;
}

void LivelyScene(benchmark::State& state) {
    SaveLivelyScene(Width, Height);
    const std::string folder = Home::Folder();
    const bool hasChromium = std::system("command -v chromium >/dev/null") == 0;
    for (auto _ : state) {
        const double ours = ShareOfACore("'" AMBREL_SUITE "/AmbrelPlay' '" + folder + "/show.vzn'");
        state.counters["core"] = ours;
        if (!hasChromium) continue;
        const double theirs = ShareOfACore("chromium --no-sandbox --no-first-run --window-size=1280,720 "
                                           "--user-data-dir='" +
                                           folder + "/browser' --app='file://" + SavePage() + "'");
        state.counters["core_chromium"] = theirs;
        state.counters["of_chromium"] = ours / theirs;
    }
}
BENCHMARK(LivelyScene)->Iterations(1);

/// Nothing changes except for the time in the control bar.
void StillPage(benchmark::State& state) {
    SaveLivelyScene(Width, Height, true);
    for (auto _ : state)
        state.counters["core"] =
            ShareOfACore("'" AMBREL_SUITE "/AmbrelPlayer' '" + Home::Folder() + "/show.vzn'");
}
BENCHMARK(StillPage)->Iterations(1);

} // namespace

} // namespace ambrel
