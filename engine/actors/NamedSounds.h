#pragma once

#include "engine/actors/SoundChannels.h"
#include "platform/Clock.h"

#include <vector>

namespace ambrel {

/// Plays sounds for commands that name a sound file, not an actor. EndScene() stops most of them.
class NamedSounds {
public:
    /// Starts a sound, even if the same file is already playing. If too many sounds are playing, the new one
    /// is left out. Returns false if the file cannot be played, or if sound is turned off.
    bool Play(const WString& fileName, bool loop, double volume);
    // The next two functions change the sound that was last started with this file name and still plays, if
    // there is one.

    void Stop(const WString& fileName);
    void SetVolume(const WString& fileName, double volume);
    /// Pauses or continues all sounds.
    void SetPaused(bool paused);
    /// Must be called when the viewer presses a mouse button or key, before any action reacts to it.
    void OnPress();
    /// Stops all sounds except those that started less than a second ago and do not loop. They belong to the
    /// next scene, e.g. the click of a button that leads there. But if the viewer has pressed a mouse button
    /// or key since a sound began, it only continues if it is shorter than a second. Called at the end of a
    /// scene.
    void EndScene();

private:
    struct Sound {
        WString name;
        /// The sound data. They stay in memory after the sound has ended, because it may be played again.
        std::shared_ptr<Sample> sample;
        bool loops;
        platform::Clock::Duration started;
        SoundChannel channel;
        bool isOlderThanPress = false; ///< true if the viewer has pressed a button or key since the start
    };

    /// Returns the sound that was last started with this file name and still plays, or null.
    Sound* Find(const WString& fileName);

    /// All sounds, in the order in which they were started.
    std::vector<Sound> sounds_;
};

} // namespace ambrel
