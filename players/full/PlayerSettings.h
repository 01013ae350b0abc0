#pragma once

namespace ambrel {

/// What the full player remembers of how the user likes to play.
struct PlayOptions {
    bool repeat = false;
    bool random = false;
    bool recurseFolders = false;
    /// The control bar has all its controls.
    bool detailed = true;
    double volume = 1; ///< from 0.0 to 1.0

    void Read();
    /// Only what has changed: another player may have written the others since.
    void Write(const PlayOptions& before) const;
};

} // namespace ambrel
