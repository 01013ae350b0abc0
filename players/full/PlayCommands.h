#pragma once

namespace ambrel {

/// What the control bar, the menu and the keys ask of the full player. The order is free.
enum class PlayCommand {
    OpenFile = 1, ///< after stopping
    OpenFolder,
    Play,
    Stop,
    PlayOrStop,
    Pause,
    NextTrack,
    PreviousTrack,
    Next, ///< scene of a presentation, or track
    Previous,
    Forward, ///< a little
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

/// What the sliders of the control bar set. Position counts in percent, the others as MediaPlayer takes them.
enum class PlayLevel { Position, Volume, Balance, Rate };

class PlayCommands {
public:
    virtual ~PlayCommands() = default;
    virtual void Do(PlayCommand command) = 0;
    virtual void Set(PlayLevel level, double value) = 0;
    virtual double Get(PlayLevel level) const = 0;
};

} // namespace ambrel
