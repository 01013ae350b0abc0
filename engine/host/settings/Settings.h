#pragma once

#include "engine/host/WString.h"

#include <vector>

namespace ambrel {

/// A settings file with sections in brackets, keys with quoted values, and comments after "//". Upper and
/// lower case are equal, except in names of sections when a value is read.
///
/// Write() only changes the lines whose values the program has changed, and removes empty lines. Several
/// programs can use the same file, because changes by other programs are kept.
class Settings {
public:
    /// Returns the value of this key, or null if the key does not exist.
    const WString* FindItem(const WString& section, const WString& key) const;
    // GetItemBool, GetItemInt and GetItemString return false and leave `out` unchanged if the key does not
    // exist.
    bool GetItemBool(const WString& section, const WString& key, bool& out) const;
    bool GetItemInt(const WString& section, const WString& key, int& out) const;
    bool GetItemString(const WString& section, const WString& key, WString& out) const;

    /// Changes a value. An empty `comment` leaves the existing comment unchanged. If `create` is false, a
    /// missing section is not added, and neither is a missing key in the last section. The function then
    /// returns false.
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
        lines_.push_back(ParseSettingsLine(line));
    }
    /// True if a value was changed since the file was last read or written.
    bool IsChanged() const { return changed_; }

    /// Reads a settings file and appends its lines. If the name is relative, the file is searched in the
    /// user's data folder first, then in the program folder.
    bool ReadSettings(const WString& fileName);
    /// Writes the settings file and keeps a copy of the old one as "*.bak". If the name is relative, the file
    /// is written to the user's data folder.
    bool WriteSettings(const WString& fileName);
    /// Writes the settings file. Throws veltroFileException if the file cannot be written.
    void Write(const WString& fileName);
    void RemoveSettings();

private:
    struct Line {
        WString text;
        WString section;
        WString key;
        WString value;
        WString comment;
        /// True for the lines below the header of a section. False for the header itself, and for lines
        /// before the first section.
        bool inSection = false;
        bool hasKey = false;
        bool changed = false;

        bool IsInSection(const WString& name) const;
        void Format();
    };

    Line ParseSettingsLine(const WString& text);
    void ParseKeyAndValue(Line& line, std::u16string_view text);
    void WriteLines(const WString& path);

    struct Change {
        WString section, key, value, comment;
        bool create;
    };

    std::vector<Line> lines_;
    WString currentSection_;
    bool inSection_ = false;
    bool changed_ = false;
    /// The settings file from which the lines were read.
    WString file_;
    /// Changes since the file was read.
    std::vector<Change> changes_;
};

} // namespace ambrel
