#pragma once

namespace ambrel {

/// Commands of the player. The user chooses them with the control bar, the menu or keys.
enum class PlayCommand {
    /// Asks the user for a file, and loads it instead of the present one. The command Play starts it.
    OpenFile = 1,
    OpenFolder,
    Play,
    Stop,
    PlayOrStop,
    Pause,
    NextTrack,
    PreviousTrack,
    /// Plays the next scene of a presentation, or the next file of a playlist.
    Next,
    Previous,
    /// Skips one per cent of the film or music.
    Forward,
    Back,
    ToggleFullScreen,
    ToggleDetailed,
    ToggleRepeat,
    ToggleRandom,
    ToggleBar,
    PlaylistEditor,
    Options,
    ShowMenu,
    Quit,
};

/// Values that the user sets with the sliders of the control bar. Position is the position in the film in per
/// cent.
enum class PlayLevel { Position, Volume, Balance, Rate };

class PlayCommands {
public:
    virtual ~PlayCommands() = default;
    virtual void Do(PlayCommand command) = 0;
    virtual void Set(PlayLevel level, double value) = 0;
    virtual double Get(PlayLevel level) const = 0;
};

} // namespace ambrel
