#include "setup/MimeDefaults.h"

#include <algorithm>
#include <sstream>
#include <string_view>

namespace ambrel {

namespace {

constexpr std::string_view Header = "[Default Applications]";

std::string LineOf(const MimeDefault& one) {
    return one.type + '=' + one.entry + ';';
}

/// Splits a text into lines, including their line breaks.
std::vector<std::string> Lines(const std::string& text) {
    std::vector<std::string> lines;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size() - 1) + 1;
        lines.push_back(text.substr(start, end - start));
        start = end;
    }
    return lines;
}

std::string_view Trimmed(std::string_view line) {
    constexpr std::string_view Blanks = " \t\r\n";
    const size_t first = line.find_first_not_of(Blanks);
    return first == line.npos ? std::string_view()
                              : line.substr(first, line.find_last_not_of(Blanks) - first + 1);
}

bool IsDefaultOf(std::string_view line, const std::string& type) {
    const size_t equals = line.find('=');
    return equals != line.npos && Trimmed(line.substr(0, equals)) == type;
}

/// Returns a line of a "mimeapps.list" without the desktop entries in `entries`. The result is empty if the
/// line contains no other entries.
std::string WithoutEntries(const std::string& line, const std::vector<std::string>& entries) {
    const size_t equals = line.find('=');
    if (equals == line.npos) return line;
    std::istringstream names{line.substr(equals + 1)};
    std::string left;
    bool isChanged = false;
    for (std::string name; std::getline(names, name, ';');) {
        const std::string entry(Trimmed(name));
        if (std::ranges::find(entries, entry) != entries.end())
            isChanged = true;
        else if (!entry.empty())
            left += entry + ';';
    }
    if (!isChanged) return line;
    return left.empty() ? left : line.substr(0, equals + 1) + left + '\n';
}

std::string Joined(const std::vector<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines) text += line;
    return text;
}

} // namespace

std::string AddMimeDefaults(std::string list, const std::vector<MimeDefault>& defaults) {
    std::vector<std::string> lines = Lines(list);
    const auto isHeader = [](const std::string& line) { return Trimmed(line) == Header; };
    auto group = std::ranges::find_if(lines, isHeader);
    std::string added;
    for (const MimeDefault& one : defaults) {
        const auto end =
            group == lines.end() ? group : std::find_if(group + 1, lines.end(), [](const auto& line) {
                return Trimmed(line).starts_with('[');
            });
        const bool isThere =
            std::any_of(group, end, [&](const auto& line) { return IsDefaultOf(line, one.type); });
        if (!isThere) added += LineOf(one) + '\n';
    }
    if (added.empty()) return list;
    std::string* before = group != lines.end() ? &*group : lines.empty() ? nullptr : &lines.back();
    if (before && !before->ends_with('\n')) *before += '\n';
    if (group == lines.end())
        lines.push_back((lines.empty() ? "" : "\n") + std::string(Header) + '\n' + added);
    else
        *group += added;
    return Joined(lines);
}

std::string RemoveEntries(const std::string& list, const std::vector<std::string>& entries) {
    std::vector<std::string> lines = Lines(list);
    for (std::string& line : lines) line = WithoutEntries(line, entries);
    const size_t removed = std::erase(lines, "");
    // If this is the last section and it is empty now, remove its header, too.
    if (removed > 0 && !lines.empty() && Trimmed(lines.back()) == Header) {
        lines.pop_back();
        if (!lines.empty() && Trimmed(lines.back()).empty()) lines.pop_back();
    }
    return Joined(lines);
}

} // namespace ambrel
