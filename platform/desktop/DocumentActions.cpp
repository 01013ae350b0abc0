#include "platform/desktop/DocumentActions.h"

#include "platform/Processes.h"
#include "platform/desktop/Printing.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <strings.h>
#include <unistd.h>

namespace ambrel::platform {

namespace fs = std::filesystem;

namespace {

bool IsProgram(const std::string& target) {
    std::error_code error;
    return fs::is_regular_file(target, error) && access(target.c_str(), X_OK) == 0;
}

/// True for a name without folder and scheme, e.g. "gimp". If there is no file of this name, it may be a
/// program in the search path.
bool IsBareName(const std::string& target) {
    return target.find('/') == std::string::npos && target.find(':') == std::string::npos;
}

/// True for files that desktops execute instead of showing them, e.g. scripts, packages and installers.
bool IsRunByDesktops(const std::string& file) {
    constexpr std::string_view Endings[] = {
        ".appimage", ".bash",       ".bat", ".bin",  ".cmd", ".com", ".csh",  ".deb", ".desktop", ".exe",
        ".fish",     ".flatpakref", ".jar", ".jnlp", ".lnk", ".lua", ".msi",  ".php", ".pl",      ".ps1",
        ".py",       ".pyw",        ".rb",  ".rpm",  ".run", ".sh",  ".snap", ".vbs", ".zsh"};
    std::string ending = fs::path(file).extension();
    std::ranges::transform(ending, ending.begin(), [](unsigned char c) { return std::tolower(c); });
    if (std::ranges::count(Endings, ending) > 0) return true;
    char start[2] = {};
    std::ifstream(file, std::ios::binary).read(start, sizeof(start));
    return start[0] == '#' && start[1] == '!';
}

/// Converts an address such as "file:///home/anna/a%20text.txt" into a path. Returns any other text
/// unchanged.
std::string FileOfAddress(const std::string& text) {
    constexpr std::string_view Scheme = "file:";
    if (strncasecmp(text.c_str(), Scheme.data(), Scheme.size()) != 0) return text;
    std::string_view rest = std::string_view(text).substr(Scheme.size());
    if (rest.starts_with("//")) rest.remove_prefix(std::min(rest.find('/', 2), rest.size()));
    std::string file;
    for (size_t i = 0; i < rest.size(); ++i) {
        const std::string digits(rest.substr(i + 1, 2));
        const bool isCode = rest[i] == '%' && digits.size() == 2 && std::isxdigit(uint8_t(digits[0])) &&
                            std::isxdigit(uint8_t(digits[1]));
        file += isCode ? static_cast<char>(std::stoi(digits, nullptr, 16)) : rest[i];
        if (isCode) i += 2;
    }
    return file;
}

bool StartWith(const std::string& program, const std::string& parameters) {
    std::vector<std::string> command = SplitParameters(parameters);
    command.insert(command.begin(), program);
    return StartProgram(command);
}

// Asks the file manager over the session bus (D-Bus) to show the properties of a file.
bool ShowProperties(const std::string& target) {
    std::string address = "file://";
    for (const char unit : target) {
        constexpr char Digits[] = "0123456789ABCDEF";
        if (std::isalnum(static_cast<unsigned char>(unit)) || unit == '/' || unit == '.' || unit == '-') {
            address += unit;
        } else {
            address += '%';
            address += Digits[static_cast<unsigned char>(unit) >> 4];
            address += Digits[unit & 15];
        }
    }
    return StartDesktopProgram({"dbus-send", "--session", "--type=method_call",
                                "--dest=org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
                                "org.freedesktop.FileManager1.ShowItemProperties", "array:string:" + address,
                                "string:"});
}

std::string WithoutBlanks(std::string_view address) {
    std::string whole;
    for (const char unit : address) {
        if (unit == ' ')
            whole += "%20";
        else
            whole += unit;
    }
    return whole;
}

/// True for ASCII letters and for every byte of a non-ASCII character in UTF-8.
bool IsLetter(unsigned char c) {
    return std::isalpha(c) || c >= 0x80;
}

bool IsSite(std::string_view text) {
    return std::ranges::all_of(
        text, [](unsigned char c) { return IsLetter(c) || std::isdigit(c) || c == '-' || c == '.'; });
}

/// True for a web address without scheme that contains a port number and a slash, as in
/// "localhost:8080/page".
bool HasPort(std::string_view text) {
    const size_t colon = text.find(':'), slash = text.find('/');
    if (colon == text.npos || slash == text.npos || slash < colon + 2) return false;
    const std::string_view site = text.substr(0, colon), port = text.substr(colon + 1, slash - colon - 1);
    return (site == "localhost" || site.find('.') != site.npos) && IsSite(site) &&
           std::ranges::all_of(port, [](unsigned char c) { return std::isdigit(c) != 0; });
}

/// True for a web address without scheme: "www.example.org" or "example.org/page". False for "example.org"
/// alone, because that might be a file name.
bool IsPage(std::string_view text) {
    if (text.size() > 4 && strncasecmp(text.data(), "www.", 4) == 0) return true;
    const std::string_view site = text.substr(0, text.find('/'));
    const size_t dot = site.rfind('.');
    if (site.size() == text.size() || dot == site.npos || dot == 0) return false;
    const std::string_view ending = site.substr(dot + 1);
    return ending.size() > 1 && std::ranges::all_of(ending, IsLetter) && IsSite(site);
}

} // namespace

std::string ToUrl(const std::string& text) {
    const std::string_view view = text;
    const auto isSchemeLetter = [](unsigned char c) {
        return std::isalnum(c) || c == '+' || c == '-' || c == '.';
    };
    if (HasPort(view)) return "http://" + WithoutBlanks(text);
    // Two letters or more before the colon are the scheme of an address. A single one is a drive, as in "c:".
    const size_t colon = view.find(':');
    if (colon != view.npos && colon > 1 && std::ranges::all_of(view.substr(0, colon), isSchemeLetter))
        return WithoutBlanks(text);
    if (view.find('\\') != view.npos) return {};
    if (IsPage(view)) return "https://" + WithoutBlanks(text);
    const size_t at = view.find('@');
    const bool isMail =
        at != view.npos && at > 0 && view.find('.', at) != view.npos && view.find_first_of("/ ") == view.npos;
    return isMail ? "mailto:" + text : "";
}

std::vector<std::string> SplitParameters(std::string_view text) {
    std::vector<std::string> parts;
    bool quoted = false, open = false;
    for (const char unit : text) {
        if (unit == '"') {
            quoted = !quoted;
            if (!open) parts.emplace_back();
            open = true;
        } else if (unit == ' ' && !quoted) {
            open = false;
        } else {
            if (!open) parts.emplace_back();
            open = true;
            parts.back() += unit;
        }
    }
    return parts;
}

bool RunDocumentAction(std::string_view action, const std::string& name, const std::string& parameters) {
    std::error_code error;
    const bool isThere = fs::exists(name, error);
    // Fail if the file does not exist, because the desktop would not report this error.
    if (!isThere && !IsBareName(name) && ToUrl(name).empty()) return false;
    // Use the absolute path, because a file name that begins with "-" would be taken for a command-line
    // option.
    const std::string target = isThere ? fs::absolute(name).string() : name;
    if (action == "print") {
        const std::vector<std::string> printers = Printers();
        return !printers.empty() && PrintFile(target, printers.front());
    }
    if (action == "properties") return ShowProperties(target);
    if (action == "explore" && fs::is_regular_file(target, error))
        return OpenWithDesktop(fs::path(target).parent_path().string());
    if (action != "explore" && IsProgram(target)) return StartWith(target, parameters);
    if (IsBareName(target)) return StartWith(target, parameters);
    return OpenWithDesktop(target);
}

bool WouldRunProgram(std::string_view action, const std::string& target) {
    if (action == "print" || action == "properties") return false;
    const std::string file = FileOfAddress(target);
    std::error_code error;
    if (!fs::exists(file, error)) return IsBareName(target);
    // With a path, "explore" only opens the folder that contains the file, so no code runs. With an address
    // (file://...), it opens the file itself.
    if (action == "explore" && file == target) return false;
    return fs::is_regular_file(file, error) && (IsProgram(file) || IsRunByDesktops(file));
}

} // namespace ambrel::platform
