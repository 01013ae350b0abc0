#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace ambrel::platform {

/// Small named texts that all programs of the suite share, in sections, kept in one text file of the user.
/// Names of sections and values ignore letter case. Each read sees what other programs wrote meanwhile, and
/// a write changes nothing but its own values.
class SettingsStore {
public:
    explicit SettingsStore(std::string nativePath) : path_(std::move(nativePath)) {}

    std::optional<std::string> Get(std::string_view section, std::string_view name) const;
    /// Makes the section when it is missing.
    bool Set(std::string_view section, std::string_view name, std::string_view value);
    /// All of a section at once: each write waits for the disk.
    bool SetSection(std::string_view section, const std::map<std::string, std::string>& values);
    bool HasSection(std::string_view section) const;
    bool AddSection(std::string_view section);
    /// False when there was none.
    bool DeleteSection(std::string_view section);

private:
    struct Less {
        using is_transparent = void;
        bool operator()(std::string_view a, std::string_view b) const;
    };
    using Section = std::map<std::string, std::string, Less>;
    using Sections = std::map<std::string, Section, Less>;

    Sections Read() const;
    bool Write(const Sections& sections) const;
    /// Calls `change` with the present contents and writes them back when it answers true, while no other
    /// program can write.
    template <typename Change>
    bool Update(Change change);

    std::string path_;
};

} // namespace ambrel::platform
