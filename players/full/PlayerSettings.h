#pragma once

namespace ambrel {

/// Settings of AmbrelPlayer that are saved for the next start.
struct PlayOptions {
    bool repeat = false;
    bool random = false;
    bool recurseFolders = false;
    /// True if the control bar shows all controls.
    bool detailed = true;
    double volume = 1; ///< from 0 to 1

    void Read();
    /// Saves only values that differ from `before`, because another running player may have saved the others.
    void Write(const PlayOptions& before) const;
};

} // namespace ambrel
