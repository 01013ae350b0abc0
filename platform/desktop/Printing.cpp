#include "platform/desktop/Printing.h"

#include "platform/Processes.h"
#include "platform/desktop/Desktop.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <sstream>

namespace ambrel::platform {

namespace {

using namespace std::chrono_literals;

/// Runs commands of the printing system, which may wait for a missing server. Meanwhile, windows are redrawn.
/// When `patience` has passed, the running command is stopped.
class PrintingSystem {
public:
    explicit PrintingSystem(std::chrono::seconds patience)
        : deadline_(std::chrono::steady_clock::now() + patience) {}

    ProgramResult Run(const std::vector<std::string>& command) const {
        if (!MayStartDesktopProgram(command)) return {};
        const auto goOn = [this] {
            Desktop::Current().RedrawWindows();
            return std::chrono::steady_clock::now() < deadline_;
        };
        return RunProgram(command, goOn).value_or(ProgramResult{});
    }

private:
    const std::chrono::steady_clock::time_point deadline_;
};

/// Returns the name of a paper size with the proportions of `page`. Its longer side is that of A4 paper.
std::string PaperFor(Size page) {
    constexpr double LongerSide = 842; // in points
    const double scale = LongerSide / std::max(page.width, page.height);
    return "Custom." + std::to_string(std::lround(page.width * scale)) + "x" +
           std::to_string(std::lround(page.height * scale));
}

} // namespace

std::vector<std::string> Printers() {
    const PrintingSystem system(5s);
    std::vector<std::string> printers;
    std::istringstream names(system.Run({"lpstat", "-e"}).output);
    for (std::string name; std::getline(names, name);)
        if (!name.empty()) printers.push_back(name);
    if (printers.size() < 2) return printers;
    // Find the default printer. The output has the form "system default destination: name".
    const std::string standard = system.Run({"env", "LC_ALL=C", "lpstat", "-d"}).output;
    const size_t colon = standard.find(": ");
    if (colon != std::string::npos) {
        const std::string name = standard.substr(colon + 2, standard.find('\n') - colon - 2);
        std::stable_partition(printers.begin(), printers.end(),
                              [&](const std::string& printer) { return printer == name; });
    }
    return printers;
}

bool PrintFile(const std::string& file, const std::string& printer, const std::string& title, Size page) {
    const PrintingSystem system(30s);
    const auto savesPdfFiles = [&] {
        const std::string device = system.Run({"env", "LC_ALL=C", "lpstat", "-v", printer}).output;
        return device.find(": cups-pdf:") != std::string::npos;
    };
    std::vector<std::string> command{"lp", "-d", printer, "-o", "fit-to-page"};
    if (page.width > 0 && savesPdfFiles()) command.insert(command.end(), {"-o", "media=" + PaperFor(page)});
    if (!title.empty()) command.insert(command.end(), {"-t", title});
    command.insert(command.end(), {"--", file});
    return system.Run(command).succeeded;
}

} // namespace ambrel::platform
