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

    /// Writes only what has changed.
    bool WriteSettings(const WString& file);

private:
    std::vector<FX> looks_;
};

Preference& Preferences();
FX* GetDefaultStyle(int number);

/// The fonts of windows, tool bars and texts.
extern const WString DefaultFontName;

} // namespace ambrel
