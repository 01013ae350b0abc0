#include "platform/Machine.h"

#include <fstream>
#include <sys/utsname.h>

namespace ambrel::platform {

namespace {

// The text behind the key in the first line that begins with it.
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

int64_t Kilobytes(const std::string& text) {
    return text.empty() ? 0 : std::strtoll(text.c_str(), nullptr, 10) * 1024;
}

} // namespace

std::string ProcessorName() {
    const std::string name = ValueOf("/proc/cpuinfo", "model name");
    utsname system;
    return !name.empty() || uname(&system) != 0 ? name : system.machine;
}

std::string SystemName() {
    const std::string name = ValueOf("/etc/os-release", "PRETTY_NAME");
    return name.empty() ? "Linux" : name;
}

Memory PhysicalMemory() {
    return {Kilobytes(ValueOf("/proc/meminfo", "MemTotal")),
            Kilobytes(ValueOf("/proc/meminfo", "MemAvailable"))};
}

} // namespace ambrel::platform
