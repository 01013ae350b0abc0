#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// A settings file: sections in brackets, keys with quoted values, comments behind "//". Lines that the
/// program did not change are written back as they were read.
///
/// Letter case does not matter for keys; a section's must match.
class Settings {
public:
    /// Null when there is no such key.
    const WString* FindItem(const WString& section, const WString& key) const;
    // These answer whether the key exists, and leave `out` alone when it does not.
    bool GetItemBool(const WString& section, const WString& key, bool& out) const;
    bool GetItemInt(const WString& section, const WString& key, int& out) const;
    bool GetItemString(const WString& section, const WString& key, WString& out) const;

    /// An empty comment keeps the one that is there. Without `create`, no section is added; false then.
    bool SetItem(const WString& section, const WString& key, const WString& value,
                 const WString& comment = {}, bool create = true);
    bool SetItemString(const WString& section, const WString& key, const WString& value,
                       const WString& comment = {}, bool create = true);
    bool SetItemInt(const WString& section, const WString& key, int value, const WString& comment = {},
                    bool create = true);
    bool SetItemBool(const WString& section, const WString& key, bool value, const WString& comment = {},
                     bool create = true);
    /// Parses a line and appends it.
    void AddItem(const WString& line);

    /// Appends the lines of a file. A relative name is a file that comes with the program.
    bool ReadSettings(const WString& fileName);
    /// Replaces the file, and keeps the old one under the extension "bak".
    bool WriteSettings(const WString& fileName);
    void RemoveSettings();

private:
    struct Line {
        WString text;
        WString section;
        WString key;
        WString value;
        WString comment;
        bool hasKey = false;
        bool changed = false;
    };

    Line Parse(const WString& text);
    void InsertItem(const WString& text, size_t after);

    std::vector<Line> lines_;
    WString currentSection_;
};

} // namespace ambrel
