#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace ambrel::platform {

/// Small named texts that all programs of the suite share, in sections, kept in one text file of the user.
/// Names of sections and values ignore letter case. Each read sees what other programs wrote meanwhile, and
/// a write changes nothing but its own values. While the file is there but cannot be read, no value is found
/// and none is written.
class SettingsStore {
    struct Less {
        using is_transparent = void;
        bool operator()(std::string_view a, std::string_view b) const;
    };

public:
    using Section = std::map<std::string, std::string, Less>;

    explicit SettingsStore(std::string nativePath) : path_(std::move(nativePath)) {}

    std::optional<std::string> Get(std::string_view section, std::string_view name) const;
    /// Makes the section when it is missing.
    bool Set(std::string_view section, std::string_view name, std::string_view value);
    /// Empty when there is none.
    Section GetSection(std::string_view section) const;
    /// For what belongs together: `change` gets the section as it stands, while no other program can write.
    bool ChangeSection(std::string_view section, const std::function<void(Section& values)>& change);
    /// Whether there is such a section, and in it such a value. True also while nobody can know: who takes
    /// them for missing would make them anew.
    bool MayHave(std::string_view section, std::string_view name = {}) const;
    bool AddSection(std::string_view section);
    /// False when there was none.
    bool DeleteSection(std::string_view section);

private:
    using Sections = std::map<std::string, Section, Less>;

    /// Nothing for a file that cannot be read; without a file, there are no sections.
    std::optional<Sections> Read() const;
    bool Write(const Sections& sections) const;
    /// Calls `change` with the present contents and writes back what it made of them when it answers true,
    /// while no other program can write.
    template <typename Change>
    bool Update(Change change);

    std::string path_;
};

} // namespace ambrel::platform
