#pragma once

#include "engine/actors/SoundChannels.h"

#include <vector>

namespace ambrel {

/// Plays sounds for commands that contain a file name instead of an actor. The sounds end with the
/// presentation.
class NamedSounds {
public:
    /// Starts a sound, even if the same file is already playing. Returns false if the file cannot be played.
    bool Play(const WString& fileName, bool loop, double volume);
    // The following functions affect the last sound that was started with this file name. They do nothing if
    // the sound has ended. They return false if no sound with this name was ever played.

    bool Stop(const WString& fileName);
    bool SetVolume(const WString& fileName, double volume);
    void SetPaused(bool paused);
    /// Stops looping sounds. All other sounds play to their end. Called at the end of a scene.
    void EndScene();

private:
    struct Sound {
        WString name;
        /// The loaded sound. It stays in memory after its end, because it may be played again.
        std::shared_ptr<Sample> sample;
        bool loops;
        SoundChannel channel;
    };

    Sound* Find(const WString& fileName);

    /// All sounds, in the order in which they were started.
    std::vector<Sound> sounds_;
};

} // namespace ambrel
