#pragma once

namespace ambrel {

/// What the full player remembers of how the user likes to play.
struct PlayOptions {
    bool repeat = false;
    bool random = false;
    bool recurseFolders = false;
    /// The control bar has all its controls.
    bool detailed = true;

    void Read();
    void Write() const;
};

/// Remembers the window's place, unless it hangs off the desktop or is too small to be found again.
void SaveWindowPlace();

} // namespace ambrel
