#include "platform/Machine.h"

#include <array>
#include <fstream>
#include <malloc.h>
#include <sys/utsname.h>
#include <unistd.h>

namespace ambrel::platform {

namespace {

// Returns the value in the first line that begins with `key`.
std::string ValueOf(const char* fileName, const std::string& key) {
    std::ifstream file(fileName);
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(key)) continue;
        const size_t from = line.find_first_not_of(" \t:=\"", key.size());
        const size_t to = line.find_last_not_of(" \t\"");
        return from == std::string::npos || to < from ? "" : line.substr(from, to - from + 1);
    }
    return {};
}

/// Returns the name of a graphics card, looked up by its numbers in the system's list of PCI devices. In this
/// list, each maker is followed by its models, which are indented by a tab.
std::string CardNamed(const std::string& maker, const std::string& model) {
    for (const char* list : {"/usr/share/misc/pci.ids", "/usr/share/hwdata/pci.ids"}) {
        std::ifstream file(list);
        std::string makerName;
        for (std::string line; std::getline(file, line);) {
            if (line.starts_with(maker + "  "))
                makerName = line.substr(6);
            else if (!makerName.empty() && line.starts_with('\t' + model + "  "))
                return makerName + ' ' + line.substr(7);
            else if (!makerName.empty() && !line.starts_with('\t'))
                break;
        }
    }
    return "PCI " + maker + ':' + model;
}

int64_t Kilobytes(const std::string& text) {
    return text.empty() ? 0 : std::strtoll(text.c_str(), nullptr, 10) * 1024;
}

} // namespace

std::string ComputerName() {
    std::array<char, 256> name{};
    gethostname(name.data(), name.size() - 1);
    return name.data();
}

std::string ProcessorName() {
    const std::string name = ValueOf("/proc/cpuinfo", "model name");
    utsname system;
    return !name.empty() || uname(&system) != 0 ? name : system.machine;
}

std::string SystemName() {
    const std::string name = ValueOf("/etc/os-release", "PRETTY_NAME");
    utsname system;
    return (name.empty() ? "Linux" : name) +
           (uname(&system) == 0 ? std::string(", kernel ") + system.release : "");
}

std::string GraphicsCardName() {
    for (int i = 0; i < 16; ++i) {
        const std::string card = "/sys/class/drm/card" + std::to_string(i) + "/device/";
        std::string maker, model;
        if (!std::getline(std::ifstream(card + "vendor"), maker) ||
            !std::getline(std::ifstream(card + "device"), model))
            continue;
        return CardNamed(maker.substr(2), model.substr(2));
    }
    return {};
}

Memory PhysicalMemory() {
    return {Kilobytes(ValueOf("/proc/meminfo", "MemTotal")),
            Kilobytes(ValueOf("/proc/meminfo", "MemAvailable"))};
}

Memory SwapMemory() {
    return {Kilobytes(ValueOf("/proc/meminfo", "SwapTotal")),
            Kilobytes(ValueOf("/proc/meminfo", "SwapFree"))};
}

void ReturnFreedBlocks() {
    mallopt(M_MMAP_THRESHOLD, 512 << 10);
}

} // namespace ambrel::platform
