#pragma once

#include "platform/media/SoundMixer.h"

#include <memory>

namespace ambrel::platform {

/// Plays the sound of a mixer on the default sound device. If no device can be opened, tries again every few
/// seconds. Calls to the sound service may block for a long time, so a separate thread makes them.
class SoundDevice {
public:
    explicit SoundDevice(std::shared_ptr<SoundMixer> mixer);
    /// Closes the sound device. Leaves it open if closing takes too long.
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    /// True if a sound device is open. Waits for the first attempt, but not longer than three seconds.
    bool IsOpen() const;

private:
    struct Attendance;
    const std::shared_ptr<Attendance> attendance_;
};

} // namespace ambrel::platform
