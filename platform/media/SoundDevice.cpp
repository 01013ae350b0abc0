#include "platform/media/SoundDevice.h"

#include <SDL.h>

#include <atomic>
#include <dlfcn.h>
#include <thread>
#include <utility>

namespace ambrel::platform {

namespace {

/// Longest times to wait until the sound device is open or closed. Opening may take more than a second, e.g.
/// if the speakers must wake up. If the program continued earlier, the first words would not be heard.
constexpr std::chrono::milliseconds LongestOpening(3000), LongestClosing(500);

/// Locked by the thread that uses SDL's audio functions, because they share one global state. If a device
/// cannot be closed, its thread never releases this lock.
std::mutex library;

/// Samples per buffer. With half the size, busy machines produce gaps several times a minute.
constexpr Uint16 PieceSize = 2048;

void Ignore(const char*, int, const char*, int, const char*, ...) {}

/// Prevents the ALSA library from writing many lines to standard error at each attempt to open a device.
/// Called after the first failed attempt.
void SilenceComplaints() {
    // Never close this library, otherwise the new error handler would be lost.
    static void* const alsa = dlopen("libasound.so.2", RTLD_NOW);
    void* const setHandler = alsa ? dlsym(alsa, "snd_lib_error_set_handler") : nullptr;
    if (setHandler) reinterpret_cast<int (*)(decltype(&Ignore))>(setHandler)(Ignore);
}

} // namespace

struct SoundDevice::Attendance {
    explicit Attendance(std::shared_ptr<SoundMixer> itsMixer) : mixer(std::move(itsMixer)) {}

    void Run() {
        constexpr std::chrono::seconds Patience(3);
        const std::lock_guard alone(library);
        std::unique_lock lock(mutex);
        while (isWanted) {
            lock.unlock();
            // Open the device if there is none or if it has stopped. A device that does not respond for a
            // while stays open, because it continues by itself.
            if (SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED) Open();
            if (device == 0) SilenceComplaints();
            lock.lock();
            isTried = true;
            changed.notify_all();
            changed.wait_for(lock, Patience, [this] { return !isWanted; });
        }
        lock.unlock();
        mixer->WaitForLimiter();
        SDL_AudioQuit();
        // Free SDL's data of this thread. SDL itself does this only for threads that it has started.
        SDL_TLSCleanup();
        lock.lock();
        hasEnded = true;
        changed.notify_all();
    }

    const std::shared_ptr<SoundMixer> mixer;
    std::mutex mutex;
    std::condition_variable changed;
    std::atomic<SDL_AudioDeviceID> device = 0;
    bool isTried = false;
    bool isWanted = true;
    bool hasEnded = false;

private:
    void Open() {
        // Initialise SDL's audio functions again. Otherwise, SDL would not find a sound service that was
        // started meanwhile.
        device = 0;
        SDL_AudioQuit();
        if (SDL_AudioInit(nullptr) != 0) return;
        const SDL_AudioSpec wanted{.freq = SoundLimiter::SampleRate,
                                   .format = AUDIO_S16SYS,
                                   .channels = 2,
                                   .silence = 0,
                                   .samples = PieceSize,
                                   .padding = 0,
                                   .size = 0,
                                   .callback =
                                       [](void* mixer, Uint8* out, int size) {
                                           static_cast<SoundMixer*>(mixer)->Mix(
                                               reinterpret_cast<SoundSample*>(out),
                                               size / sizeof(SoundSample));
                                       },
                                   .userdata = mixer.get()};
        device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        SDL_PauseAudioDevice(device, 0);
    }
};

SoundDevice::SoundDevice(std::shared_ptr<SoundMixer> mixer)
    : attendance_(std::make_shared<Attendance>(std::move(mixer))) {
    try {
        std::thread([attendance = attendance_] { attendance->Run(); }).detach();
    } catch (const std::system_error&) {
        // If no thread can be started, there is no sound.
        attendance_->isTried = attendance_->hasEnded = true;
    }
}

SoundDevice::~SoundDevice() {
    std::unique_lock lock(attendance_->mutex);
    attendance_->isWanted = false;
    attendance_->changed.notify_all();
    attendance_->changed.wait_for(lock, LongestClosing, [this] { return attendance_->hasEnded; });
}

bool SoundDevice::IsOpen() const {
    std::unique_lock lock(attendance_->mutex);
    attendance_->changed.wait_for(lock, LongestOpening, [this] { return attendance_->isTried; });
    return attendance_->device != 0;
}

} // namespace ambrel::platform
