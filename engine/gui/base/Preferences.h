#pragma once

#include "engine/gui/base/FX.h"
#include "engine/host/Settings.h"

#include <vector>

namespace ambrel {

/// The program's settings file, and the default look of every kind of object.
class Preference : public Settings {
public:
    static constexpr int StyleCount = 118;

    void SetDefaults();
    void RemoveDefaults() { looks_.clear(); }
    /// Null outside 0 to 117, and before SetDefaults.
    FX* GetStyle(int number);

    bool SetItem(const WString& section, const WString& key, const WString& value,
                 const WString& comment = {}, bool create = true);
    bool SetItemString(const WString& section, const WString& key, const WString& value,
                       const WString& comment = {}, bool create = true);
    bool SetItemInt(const WString& section, const WString& key, int value, const WString& comment = {},
                    bool create = true);
    bool SetItemBool(const WString& section, const WString& key, bool value, const WString& comment = {},
                     bool create = true);
    void AddItem(const WString& line);
    bool ReadSettings(const WString& file);
    /// Writes only when something was changed since the last reading or writing.
    bool WriteSettings(const WString& file);

private:
    std::vector<FX> looks_;
    bool changed_ = false;
};

Preference& Preferences();
FX* GetDefaultStyle(int number);

/// The fonts of windows, tool bars and texts.
extern const WString DefaultFontName;

} // namespace ambrel
