#pragma once

namespace ambrel {

/// Commands that the user chooses with the control bar, the menu or the keys.
enum class PlayCommand {
    /// Opens another file. The current file is stopped first.
    OpenFile = 1,
    OpenFolder,
    Play,
    Stop,
    PlayOrStop,
    Pause,
    NextTrack,
    PreviousTrack,
    /// Plays the next scene of a presentation, or the next track of a playlist.
    Next,
    Previous,
    /// Skips a few seconds of the film or music.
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

/// Values that the user sets with the sliders of the control bar. Position is in per cent. For the units of
/// the other values, see MediaPlayer.
enum class PlayLevel { Position, Volume, Balance, Rate };

class PlayCommands {
public:
    virtual ~PlayCommands() = default;
    virtual void Do(PlayCommand command) = 0;
    virtual void Set(PlayLevel level, double value) = 0;
    virtual double Get(PlayLevel level) const = 0;
};

} // namespace ambrel
