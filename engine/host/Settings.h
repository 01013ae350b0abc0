#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// A settings file: sections in brackets, keys with quoted values, comments behind "//". Lines that the
/// program did not change are written back as they were read; only empty ones are dropped.
///
/// Letter case does not matter for keys; a section's must match.
///
/// Several programs may have read the same file. Each writes only what was set in it, into the file as it
/// stands.
class Settings {
public:
    /// Null when there is no such key.
    const WString* FindItem(const WString& section, const WString& key) const;
    // These answer whether the key exists, and leave `out` alone when it does not.
    bool GetItemBool(const WString& section, const WString& key, bool& out) const;
    bool GetItemInt(const WString& section, const WString& key, int& out) const;
    bool GetItemString(const WString& section, const WString& key, WString& out) const;

    /// An empty comment keeps the one that is there. Without `create`, neither a section nor a key at the
    /// end of the file is added; false then.
    bool SetItem(const WString& section, const WString& key, const WString& value,
                 const WString& comment = {}, bool create = true);
    bool SetItemString(const WString& section, const WString& key, const WString& value,
                       const WString& comment = {}, bool create = true) {
        return SetItem(section, key, value, comment, create);
    }
    bool SetItemInt(const WString& section, const WString& key, int value, const WString& comment = {},
                    bool create = true) {
        return SetItem(section, key, WString(value), comment, create);
    }
    bool SetItemBool(const WString& section, const WString& key, bool value, const WString& comment = {},
                     bool create = true) {
        return SetItem(section, key, value ? "On" : "Off", comment, create);
    }
    /// Parses a line and appends it.
    void AddItem(const WString& line) {
        changed_ = true;
        lines_.push_back(Parse(line));
    }
    /// Something was set since the last reading or writing.
    bool IsChanged() const { return changed_; }

    /// Appends the lines of a file. For a relative name, the user's own copy of a file that comes with the
    /// program is taken before the program's.
    bool ReadSettings(const WString& fileName);
    /// Replaces the file and keeps the old one under the extension "bak". A relative name is the user's copy.
    bool WriteSettings(const WString& fileName);
    /// The same. Throws veltroFileException, which says why.
    void Write(const WString& fileName);
    void RemoveSettings();

private:
    struct Line {
        WString text;
        WString section;
        WString key;
        WString value;
        WString comment;
        bool inSection = false; ///< not so for headers and for what stands before the first
        bool hasKey = false;
        bool changed = false;

        bool IsIn(const WString& name) const;
        void Format();
    };

    Line Parse(const WString& text);
    void ParseKey(Line& line, std::u16string_view text);
    void WriteLines(const WString& path);

    struct Change {
        WString section, key, value, comment;
        bool create;
    };

    std::vector<Line> lines_;
    WString currentSection_;
    bool inSection_ = false;
    bool changed_ = false;
    WString file_;                ///< whose lines these are
    std::vector<Change> changes_; ///< since then
};

} // namespace ambrel
