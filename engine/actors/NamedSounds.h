#pragma once

#include "engine/actors/SoundChannels.h"

#include <vector>

namespace ambrel {

/// The sounds that the commands of a play start by file name, without an actor. They end with the play.
class NamedSounds {
public:
    /// Beside those that play under the same name already. False when the file cannot be played.
    bool Play(const WString& fileName, bool loop, double volume);
    // Both work on the sound started last under the name that still plays, and are false when nothing was
    // played. One that has ended stays as it is.

    bool Stop(const WString& fileName);
    bool SetVolume(const WString& fileName, double volume);
    void SetPaused(bool paused);
    /// What plays once may do so to its end; all others end.
    void EndScene();

private:
    struct Sound {
        WString name;
        std::shared_ptr<Sample> sample; ///< also after its end: it may be played again
        bool loops;
        SoundChannel channel;
    };

    Sound* Find(const WString& fileName);

    std::vector<Sound> sounds_; ///< in the order in which they began
};

} // namespace ambrel
