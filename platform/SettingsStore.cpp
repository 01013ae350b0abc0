#include "platform/SettingsStore.h"

#include "platform/Processes.h"
#include "platform/Unicode.h"
#include "platform/files/NewFile.h"
#include "platform/files/ReadFile.h"

#include <algorithm>
#include <cstdio>
#include <fcntl.h>
#include <sstream>
#include <sys/file.h>
#include <unistd.h>
#include <utility>

namespace ambrel::platform {

namespace {

/// Encodes line breaks and the characters that separate names and values.
std::string Encoded(std::string_view text) {
    std::string line;
    for (const char c : text) {
        if (static_cast<unsigned char>(c) >= 0x20 && c != '%' && c != '=' && c != '[' && c != ']') {
            line += c;
            continue;
        }
        char code[4];
        std::snprintf(code, sizeof(code), "%%%02X", static_cast<unsigned char>(c));
        line += code;
    }
    return line;
}

std::string Decoded(std::string_view line) {
    std::string text;
    for (size_t i = 0; i < line.size(); ++i) {
        unsigned code = 0;
        if (line[i] == '%' && std::sscanf(std::string(line.substr(i + 1, 2)).c_str(), "%2x", &code) == 1) {
            text += static_cast<char>(code);
            i += 2;
        } else {
            text += line[i];
        }
    }
    return text;
}

} // namespace

bool SettingsStore::Less::operator()(std::string_view a, std::string_view b) const {
    const std::u16string left = ToUtf16(a), right = ToUtf16(b);
    return std::ranges::lexicographical_compare(left, right, {}, FoldCase, FoldCase);
}

std::optional<SettingsStore::Sections> SettingsStore::Read() const {
    int error = 0;
    std::istringstream lines(ReadFile(path_, [&error](int reason) { error = reason; }).value_or(""));
    if (error != 0) {
        static bool isTold = false; // settings are read often, so report the error only once
        if (!std::exchange(isTold, true)) ReportProblem(path_ + " cannot be read: " + ErrorText(error));
        return std::nullopt;
    }
    Sections sections;
    Section* section = nullptr;
    for (std::string line; std::getline(lines, line);) {
        const size_t equals = line.find('=');
        if (line.starts_with('['))
            section = &sections[Decoded(line.substr(1, line.find(']') - 1))];
        else if (section && equals != line.npos)
            (*section)[Decoded(line.substr(0, equals))] = Decoded(line.substr(equals + 1));
    }
    return sections;
}

bool SettingsStore::Write(const Sections& sections) const {
    std::string text;
    for (const auto& [name, section] : sections) {
        text += '[' + Encoded(name) + "]\n";
        for (const auto& [key, value] : section) text += Encoded(key) + '=' + Encoded(value) + '\n';
    }
    NewFile file(path_);
    return file.FileDescriptor() >= 0 && file.Write(text.data(), text.size()) && file.Commit();
}

template <typename Change>
bool SettingsStore::Update(Change change) {
    // Lock a separate file, not the settings file itself. Each write replaces the settings file by a new
    // file, which would not be locked.
    const int lock = open((path_ + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (lock < 0) return false;
    flock(lock, LOCK_EX);
    const std::optional<Sections> present = Read();
    Sections sections = present.value_or(Sections());
    const bool done = present && change(sections) && (sections == present || Write(sections));
    close(lock);
    return done;
}

std::optional<std::string> SettingsStore::Get(std::string_view section, std::string_view name) const {
    const Section values = GetSection(section);
    const auto value = values.find(name);
    return value == values.end() ? std::nullopt : std::optional(value->second);
}

SettingsStore::Section SettingsStore::GetSection(std::string_view section) const {
    const Sections sections = Read().value_or(Sections());
    const auto found = sections.find(section);
    return found == sections.end() ? Section() : found->second;
}

bool SettingsStore::Set(std::string_view section, std::string_view name, std::string_view value) {
    // Do not write a value that has not changed. Reading is fast, but a safe write waits for the disk.
    if (Get(section, name) == value) return true;
    return Update([&](Sections& sections) {
        sections[std::string(section)][std::string(name)] = value;
        return true;
    });
}

bool SettingsStore::ChangeSection(std::string_view section,
                                  const std::function<void(Section& values)>& change) {
    return Update([&](Sections& sections) {
        change(sections[std::string(section)]);
        return true;
    });
}

bool SettingsStore::MayContain(std::string_view section, std::string_view name) const {
    const std::optional<Sections> sections = Read();
    if (!sections) return true;
    const auto found = sections->find(section);
    return found != sections->end() && (name.empty() || found->second.contains(name));
}

bool SettingsStore::AddSection(std::string_view section) {
    return Update([&](Sections& sections) {
        sections[std::string(section)];
        return true;
    });
}

bool SettingsStore::DeleteSection(std::string_view section) {
    return Update([&](Sections& sections) { return sections.erase(std::string(section)) > 0; });
}

} // namespace ambrel::platform
