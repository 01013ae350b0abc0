#pragma once

#include "platform/SoundMixer.h"

#include <memory>

namespace ambrel::platform {

/// Plays a mixer on the machine's default sound device, and looks for one as long as there is none. Any call
/// to a device may take as long as the desktop's sound service stands still, so a thread makes them all.
class SoundDevice {
public:
    explicit SoundDevice(std::shared_ptr<SoundMixer> mixer);
    /// Leaves a device behind that can't be closed in time.
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    /// Whether one is there, after a moment of waiting for it.
    bool IsOpen() const;

private:
    struct Attendance;
    const std::shared_ptr<Attendance> attendance_;
};

} // namespace ambrel::platform
