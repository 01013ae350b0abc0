#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace ambrel::platform {

/// Settings shared by all programs of the suite: named texts in sections, stored in one file for each user.
/// Names ignore letter case. Changes by other programs are visible at once, and writing a value does not undo
/// them. If the file exists but cannot be read, there are no values, and nothing is written.
class SettingsStore {
    struct Less {
        using is_transparent = void;
        bool operator()(std::string_view a, std::string_view b) const;
    };

public:
    using Section = std::map<std::string, std::string, Less>;

    explicit SettingsStore(std::string nativePath) : path_(std::move(nativePath)) {}

    std::optional<std::string> Get(std::string_view section, std::string_view name) const;
    /// Changes a value. Creates the section if necessary.
    bool Set(std::string_view section, std::string_view name, std::string_view value);
    /// Returns all values of a section. If the section does not exist, the result is empty.
    Section GetSection(std::string_view section) const;
    /// Updates a section atomically. `change` gets the current values, including those other programs have
    /// just written.
    bool ChangeSection(std::string_view section, const std::function<void(Section& values)>& change);
    /// True if the section exists and, if `name` is given, contains that value. Also true if the file cannot
    /// be read, so that callers do not replace existing values by defaults.
    bool MayContain(std::string_view section, std::string_view name = {}) const;
    bool AddSection(std::string_view section);
    /// Returns false if there was no such section.
    bool DeleteSection(std::string_view section);

private:
    using Sections = std::map<std::string, Section, Less>;

    /// Returns nothing if the file cannot be read. If the file does not exist, returns an empty list of
    /// sections.
    std::optional<Sections> Read() const;
    bool Write(const Sections& sections) const;
    /// Locks the file, calls `change` with its contents, and writes them back if it returns true.
    template <typename Change>
    bool Update(Change change);

    std::string path_;
};

} // namespace ambrel::platform
