#pragma once

namespace ambrel {

/// Settings of AmbrelPlayer. They are saved for the next start.
struct PlayOptions {
    bool repeat = false;
    bool random = false;
    bool recurseFolders = false;
    /// True for the large control bar with all controls, false for the small one.
    bool detailed = true;
    double volume = 1; ///< from 0 to 1

    void Read();
    /// Saves all values that differ from `before`. The others are not written, because another running player
    /// may have changed them.
    void Write(const PlayOptions& before) const;
};

} // namespace ambrel
