#include "platform/media/MidiMusic.h"

#include "platform/media/SoundLimiter.h"

#include <dlfcn.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <fstream>
#include <iterator>
#include <type_traits>
#include <utility>

namespace ambrel::platform {

namespace {

/// Pointers to the functions of the FluidSynth library. Objects of the library are passed as `void*`.
struct Synthesiser {
    void* (*newSettings)() = nullptr;
    void (*deleteSettings)(void* settings) = nullptr;
    int (*setNumber)(void* settings, const char* name, double value) = nullptr;
    int (*setInteger)(void* settings, const char* name, int value) = nullptr;
    int (*copyText)(void* settings, const char* name, char* text, int size) = nullptr;
    void* (*newSynth)(void* settings) = nullptr;
    void (*deleteSynth)(void* synth) = nullptr;
    int (*loadFont)(void* synth, const char* file, int resetPresets) = nullptr;
    int (*write)(void* synth, int count, void* left, int leftStart, int leftStep, void* right, int rightStart,
                 int rightStep) = nullptr;
    int (*setPolyphony)(void* synth, int voices) = nullptr;
    int (*releaseNotes)(void* synth, int channel) = nullptr;
    int (*silence)(void* synth, int channel) = nullptr;
    void* (*newPlayer)(void* synth) = nullptr;
    void (*deletePlayer)(void* player) = nullptr;
    int (*addSong)(void* player, const void* song, size_t size) = nullptr;
    int (*play)(void* player) = nullptr;
    int (*getTick)(void* player) = nullptr;
    int (*seek)(void* player, int tick) = nullptr;
    int (*getTickCount)(void* player) = nullptr;
    void* (*setLog)(int level, void* function, void* data) = nullptr;
    bool complete = false;

    Synthesiser() {
        void* library = dlopen("libfluidsynth.so.3", RTLD_NOW | RTLD_LOCAL);
        if (!library) library = dlopen("libfluidsynth.so.2", RTLD_NOW | RTLD_LOCAL);
        if (!library) return;
        complete = true;
        const auto find = [&](auto& function, const char* name) {
            function = reinterpret_cast<std::remove_reference_t<decltype(function)>>(dlsym(library, name));
            complete = complete && function;
        };
        find(newSettings, "new_fluid_settings");
        find(deleteSettings, "delete_fluid_settings");
        find(setNumber, "fluid_settings_setnum");
        find(setInteger, "fluid_settings_setint");
        find(copyText, "fluid_settings_copystr");
        find(newSynth, "new_fluid_synth");
        find(deleteSynth, "delete_fluid_synth");
        find(loadFont, "fluid_synth_sfload");
        find(write, "fluid_synth_write_float");
        find(setPolyphony, "fluid_synth_set_polyphony");
        find(releaseNotes, "fluid_synth_all_notes_off");
        find(silence, "fluid_synth_all_sounds_off");
        find(newPlayer, "new_fluid_player");
        find(deletePlayer, "delete_fluid_player");
        find(addSong, "fluid_player_add_mem");
        find(play, "fluid_player_play");
        find(getTick, "fluid_player_get_current_tick");
        find(seek, "fluid_player_seek");
        find(getTickCount, "fluid_player_get_total_ticks");
        find(setLog, "fluid_set_log_function");
        constexpr int levels = 5;
        for (int level = 0; complete && level < levels; ++level) setLog(level, nullptr, nullptr);
        // Create a synthesizer that exists until the program ends. Otherwise, the library would initialise
        // itself again for each song, and leak memory each time.
        if (complete) kept = newSynth(newSettings());
    }
    void* kept = nullptr;
};

const Synthesiser& Synth() {
    static const Synthesiser synth;
    return synth;
}

/// Returns the position of the song in the file, which may be inside a RIFF chunk.
size_t SongStart(const char* file, size_t size) {
    constexpr size_t wrapping = 20;
    const bool wrapped =
        size >= wrapping + 4 && !std::memcmp(file, "RIFF", 4) && !std::memcmp(file + 8, "RMID", 4);
    const size_t start = wrapped ? wrapping : 0;
    return size >= start + 4 && !std::memcmp(file + start, "MThd", 4) ? start : std::string::npos;
}

} // namespace

struct MidiMusic::Player {
    void* settings = Synth().newSettings();
    void* synth = nullptr;
    void* player = nullptr;
    SoundLimiter limiter;

    Player(int sampleRate, bool effects) {
        Synth().setNumber(settings, "synth.sample-rate", sampleRate);
        Synth().setInteger(settings, "synth.lock-memory", 0);
        // Volume of the instruments. With less, a single piano would be too quiet compared with recordings.
        // If many instruments play together, the limiter reduces their volume.
        constexpr double gain = 0.6;
        Synth().setNumber(settings, "synth.gain", gain);
        Synth().setInteger(settings, "synth.reverb.active", effects);
        Synth().setInteger(settings, "synth.chorus.active", effects);
        synth = Synth().newSynth(settings);
    }
    ~Player() {
        if (player) Synth().deletePlayer(player);
        if (synth) Synth().deleteSynth(synth);
        Synth().deleteSettings(settings);
    }

    bool LoadSoundFont() const {
        std::array<char, 1024> preferred{};
        Synth().copyText(settings, "synth.default-soundfont", preferred.data(), preferred.size());
        const char* const fonts[] = {preferred.data(), "/usr/share/sounds/sf2/default-GM.sf2",
                                     "/usr/share/soundfonts/default.sf2"};
        for (const char* font : fonts) {
            if (std::ifstream(font) && Synth().loadFont(synth, font, 1) >= 0) return true;
        }
        return false;
    }

    /// Starts the song from the beginning. With `afterEnd`, the last notes of the previous round continue to
    /// fade out, so that a repeated song has no gap.
    bool Start(const std::vector<char>& song, bool afterEnd = false) {
        if (player) Synth().deletePlayer(player);
        constexpr int allChannels = -1;
        (afterEnd ? Synth().releaseNotes : Synth().silence)(synth, allChannels);
        if (!afterEnd) limiter = {};
        player = Synth().newPlayer(synth);
        return player && Synth().addSong(player, song.data(), song.size()) == 0 && Synth().play(player) == 0;
    }

    /// Renders `frames` samples. If `out` is null, the samples are discarded.
    void Render(SoundSample* out, int frames) {
        constexpr int most = 1024;
        constexpr float full = 32768;
        std::array<Loudness, most> part;
        while (frames > 0) {
            const int count = std::min(frames, most);
            Synth().write(synth, count, part.data(), 0, 2, part.data(), 1, 2);
            for (int i = 0; out && i < count; ++i)
                *out++ = limiter.LimitLoudness({part[i][0] * full, part[i][1] * full});
            frames -= count;
        }
    }
};

MidiMusic::~MidiMusic() = default;

bool MidiMusic::IsMidi(const std::string& file) {
    std::array<char, 24> head{};
    std::ifstream(file, std::ios::binary).read(head.data(), head.size());
    return SongStart(head.data(), head.size()) != std::string::npos;
}

std::string MidiMusic::Missing() {
    constexpr int anyRate = 44100;
    if (!Synth().complete) return "the FluidSynth library";
    const Player player(anyRate, false);
    return player.synth && player.LoadSoundFont() ? "" : "a sound font";
}

std::unique_ptr<MidiMusic> MidiMusic::Open(const std::string& file, int sampleRate, std::string& error) {
    if (!Synth().complete) {
        error = "MIDI music needs " + Missing() + ".";
        return nullptr;
    }
    std::ifstream stream(file, std::ios::binary);
    std::unique_ptr<MidiMusic> music(new MidiMusic);
    std::vector<char>& song = music->song_;
    song.assign(std::istreambuf_iterator<char>(stream), {});
    song.erase(song.begin(), song.begin() + static_cast<std::ptrdiff_t>(SongStart(song.data(), song.size())));

    // Play the song once without instruments to find out its length. This takes only milliseconds. It is
    // played in blocks of 64 samples and for at most an hour (3600 seconds).
    constexpr int block = 64;
    constexpr int64_t longest = 3600;
    Player silent(sampleRate, false);
    if (silent.synth && silent.Start(song)) {
        // `ticks` is the length of the song. It is only known after the first block, because the library
        // reads the song when the first samples are requested. Do not wait until the library stops, because
        // it continues after the last tick until all notes have faded.
        int ticks = 0, tick = 0;
        do {
            silent.Render(nullptr, block);
            music->length_ += block;
            if (ticks == 0) ticks = Synth().getTickCount(silent.player);
            // Store a position only when a new tick (the time unit of the song) begins, because the position
            // is exact only then.
            const bool begins = std::exchange(tick, Synth().getTick(silent.player)) != tick;
            if (begins && music->length_ > static_cast<int64_t>(music->marks_.size()) * sampleRate)
                music->marks_.push_back({music->length_, tick});
        } while (tick < ticks && music->length_ < longest * sampleRate);
    }
    music->player_ = std::make_unique<Player>(sampleRate, true);
    if (!music->player_->synth || !music->player_->LoadSoundFont()) {
        error = "MIDI music needs " + Missing() + ".";
        return nullptr;
    }
    if (music->length_ <= block || !music->player_->Start(song)) {
        error = "The MIDI file is damaged.";
        return nullptr;
    }
    return music;
}

/// Jumps to the last stored position before the wanted position. Works only after the first samples were
/// rendered, because the library reads the song only then.
void MidiMusic::SeekToStoredPosition() {
    const auto next = std::ranges::upper_bound(marks_, wanted_, {}, &Mark::frame);
    if (next == marks_.begin() || std::prev(next)->frame <= played_) return;
    const Mark& mark = *std::prev(next);
    if (Synth().seek(player_->player, mark.tick) == 0) played_ = mark.frame;
}

bool MidiMusic::MoveToWantedPosition() {
    if (wanted_ < played_) {
        if (!player_->Start(song_, played_ == length_)) return false;
        played_ = 0;
    }
    if (played_ == wanted_) return true;
    // Play the song up to the wanted position and discard the sound. To make this fast, let only one note
    // sound at a time instead of up to 256.
    constexpr int voices = 256;
    Synth().setPolyphony(player_->synth, 1);
    constexpr int block = 1024;
    const auto isInterrupted = [this] { return interrupted_ && *interrupted_; };
    while (played_ < wanted_ && !isInterrupted()) {
        const auto count = static_cast<int>(std::min<int64_t>(wanted_ - played_, block));
        player_->Render(nullptr, count);
        played_ += count;
        SeekToStoredPosition();
    }
    Synth().setPolyphony(player_->synth, voices);
    return played_ == wanted_;
}

int MidiMusic::Read(uint8_t* out, int wanted) {
    const auto frames = static_cast<int>(std::min<int64_t>(wanted / frameSize, length_ - wanted_));
    if (frames <= 0 || !MoveToWantedPosition()) return 0;
    player_->Render(reinterpret_cast<SoundSample*>(out), frames);
    played_ += frames;
    wanted_ = played_;
    return frames * frameSize;
}

} // namespace ambrel::platform
