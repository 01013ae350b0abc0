#pragma once

#include "engine/gui/base/looks/FX.h"
#include "engine/host/settings/Settings.h"

#include <vector>

namespace ambrel {

/// The program's settings file, and the default looks (colours, font and frame) of all kinds of objects.
class Preference : public Settings {
public:
    static constexpr int StyleCount = 118;

    void SetDefaults();
    /// Returns the default look with this number (0 to 117). Returns null for other numbers and before
    /// SetDefaults() was called.
    FX* GetStyle(int number);

    /// Saves the settings. Does nothing if no setting has changed.
    bool WriteSettings(const WString& file);

private:
    std::vector<FX> looks_;
};

Preference& Preferences();
FX* GetDefaultStyle(int number);

} // namespace ambrel
