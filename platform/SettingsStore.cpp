#include "platform/SettingsStore.h"

#include "platform/NewFile.h"
#include "platform/Unicode.h"

#include <algorithm>
#include <cstdio>
#include <fcntl.h>
#include <fstream>
#include <sys/file.h>
#include <unistd.h>

namespace ambrel::platform {

namespace {

/// Keeps a text on its line, and apart from what the line says besides it.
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

SettingsStore::Sections SettingsStore::Read() const {
    Sections sections;
    Section* section = nullptr;
    std::ifstream file(path_);
    for (std::string line; std::getline(file, line);) {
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
    return file.Descriptor() >= 0 && file.Write(text.data(), text.size()) && file.Commit();
}

template <typename Change>
bool SettingsStore::Update(Change change) {
    // The file itself is replaced by each write, so the lock needs one that stays.
    const int lock = open((path_ + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (lock < 0) return false;
    flock(lock, LOCK_EX);
    Sections sections = Read();
    const bool done = change(sections) && Write(sections);
    close(lock);
    return done;
}

std::optional<std::string> SettingsStore::Get(std::string_view section, std::string_view name) const {
    const Sections sections = Read();
    const auto found = sections.find(section);
    if (found == sections.end()) return std::nullopt;
    const auto value = found->second.find(name);
    return value == found->second.end() ? std::nullopt : std::optional(value->second);
}

bool SettingsStore::Set(std::string_view section, std::string_view name, std::string_view value) {
    // Programs say much again that stands there. Reading costs little, a safe write waits for the disk.
    if (Get(section, name) == value) return true;
    return Update([&](Sections& sections) {
        sections[std::string(section)][std::string(name)] = value;
        return true;
    });
}

bool SettingsStore::SetSection(std::string_view section, const std::map<std::string, std::string>& values) {
    const Section all(values.begin(), values.end());
    if (const Sections present = Read(); present.contains(section) && present.find(section)->second == all)
        return true;
    return Update([&](Sections& sections) {
        sections[std::string(section)] = all;
        return true;
    });
}

bool SettingsStore::HasSection(std::string_view section) const {
    return Read().contains(section);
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
