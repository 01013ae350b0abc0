/*
 * Adds up sources into the pieces that a sound device asks for, and moves them on by the clock
 * while none asks. Lock decides which of the two applies, and has the sources skip what they
 * missed before anybody looks at them. MixInto walks through a source in steps of its own samples
 * and At interpolates between them; the sum passes through the limiter on its way out.
 */
#include "platform/SoundMixer.h"

#include <algorithm>
#include <cmath>

namespace ambrel::platform {

namespace {

// A full change of gain takes 256 / 44100 seconds, about 6 milliseconds.
constexpr int FadingSamples = 256;

} // namespace

void SoundSource::Start() {
    playing = true;
    // Takes the wanted gain at once, so that the beginning is not faded in.
    heardGain = WantedGain();
}

void SoundSource::MixInto(std::vector<Loudness>& mixture) {
    // Where this piece begins, from which Skip counts the time that has passed since.
    lastPosition = position;
    const Loudness wanted = WantedGain();
    const double step = Step();
    constexpr float Steepest = 1.0f / FadingSamples;
    for (Loudness& out : mixture) {
        // Keeps the fraction: 1000.5 in a loop of 1000 samples becomes 0.5. An empty sound is left
        // out, as fmod by 0 gives no number.
        if (loop && Left() <= 0 && !samples->empty()) position = std::fmod(position, samples->size());
        // A source that no longer plays is still mixed until its gain has arrived at the wanted
        // one, which lets it fade.
        if (Left() <= 0 || step <= 0 || (!playing && heardGain == wanted)) return;
        Loudness sample = At(position);
        // Both sides get the same sound first, so that only the gains tell where it is.
        if (gain.isPlaced) sample[0] = sample[1] = (sample[0] + sample[1]) / 2;
        for (const int side : {0, 1}) {
            // At most 1/256 for each sample: from 0.5 to 0.25 takes 64 samples.
            heardGain[side] += std::clamp(wanted[side] - heardGain[side], -Steepest, Steepest);
            out[side] += sample[side] * heardGain[side];
        }
        position = loop ? position + step : std::min(position + step, static_cast<double>(samples->size()));
    }
}

void SoundSource::Skip(int64_t count) {
    heardGain = WantedGain();
    if (playing) {
        const auto size = static_cast<double>(samples->size());
        const double next = lastPosition + static_cast<double>(count) * Step();
        // Counts from the start of the newest piece, but never goes back behind what has been
        // mixed already.
        position = loop && size > 0 ? std::fmod(next, size) : std::clamp(next, position, size);
    }
    lastPosition = position;
}

SoundSource SoundSource::Tail() const {
    std::vector<SoundSample> rest;
    const auto first = static_cast<ptrdiff_t>(position);
    // Enough for one fade: from position 100.25 with a step of 1, up to 257 samples from number
    // 100 on are copied, and the copy starts at 0.25.
    const auto last = first + static_cast<ptrdiff_t>(std::min(Left(), FadingSamples * Step() + 1));
    for (ptrdiff_t index = first; index < last; ++index) rest.push_back(Near(index));
    return {.samples = std::make_shared<std::vector<SoundSample>>(std::move(rest)),
            .sampleRate = sampleRate,
            .position = position - static_cast<double>(first),
            .rate = rate,
            .gain = gain,
            .heardGain = heardGain};
}

/// Between two samples, on a smooth curve through their neighbours.
Loudness SoundSource::At(double place) const {
    const auto index = static_cast<ptrdiff_t>(place);
    const auto t = static_cast<float>(place - static_cast<double>(index));
    const SoundSample &from = (*samples)[index], &before = Near(index - 1), &to = Near(index + 1),
                      &after = Near(index + 2);
    Loudness result;
    for (const int side : {0, 1}) {
        const float a = before[side], b = from[side], c = to[side], d = after[side];
        // A Catmull-Rom curve, which passes through the samples themselves. It may go beyond them:
        // halfway between the middle two of 0, 100, 100, 0 it gives 112.5.
        result[side] = b + t / 2 * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
    }
    return result;
}

const SoundSample& SoundSource::Near(ptrdiff_t index) const {
    const auto count = static_cast<ptrdiff_t>(samples->size());
    // In a loop of 1000 samples, -1 is number 999; otherwise the first or last sample is repeated.
    // Needs at least one sample.
    return (*samples)[loop ? (index + count) % count : std::clamp<ptrdiff_t>(index, 0, count - 1)];
}

std::unique_lock<std::mutex> SoundMixer::Lock() {
    // Longer than any device takes for the pieces that it fetches at a time, and little more than what
    // streams have in reserve.
    constexpr std::chrono::milliseconds Patience(300);
    std::unique_lock lock(mutex_);
    const Clock::time_point now = Now();
    mixed_ = std::min(mixed_, now); // another clock may be in use by now
    if (isAsked_ && now - mixed_ < Patience) return lock;
    isAsked_ = false;
    using Samples = std::chrono::duration<int64_t, std::ratio<1, SoundLimiter::SampleRate>>;
    const auto passed = std::chrono::duration_cast<Samples>(now - mixed_);
    for (const std::shared_ptr<SoundSource>& source : sources_) source->Skip(passed.count());
    // Only whole samples are counted as passed, and the remaining time is left for the next call;
    // otherwise frequent calls would slow the sources down.
    mixed_ += std::chrono::duration_cast<Clock::duration>(passed);
    return lock;
}

std::shared_ptr<SoundSource> SoundMixer::Add(SoundSource source) {
    const auto lock = Lock();
    // Put takes no lock, because FadeOut calls it with the lock held, and this mutex can't be
    // locked twice by one thread.
    return Put(std::move(source));
}

void SoundMixer::FadeOut(const SoundSource& source) {
    if (source.heardGain != Loudness{} && source.Left() > 0) Put(source.Tail());
}

/// Also forgets those that have ended, which is too slow for the device's own thread.
std::shared_ptr<SoundSource> SoundMixer::Put(SoundSource source) {
    std::erase_if(sources_, [](const std::shared_ptr<SoundSource>& old) {
        // A use count of 1 means that only the mixer still holds it.
        return old.use_count() == 1 && (old->heardGain == Loudness{} || old->Left() <= 0 || old->rate <= 0);
    });
    return sources_.emplace_back(std::make_shared<SoundSource>(std::move(source)));
}

void SoundMixer::Mix(SoundSample* out, size_t count) {
    const auto lock = Lock();
    mixture_.assign(count, {});
    for (const std::shared_ptr<SoundSource>& source : sources_) source->MixInto(mixture_);
    // Silence has to pass through as well, since the limiter still holds the last 220 samples.
    std::ranges::transform(mixture_, out, [this](const Loudness& sample) { return limiter_.Limit(sample); });
    mixed_ = Now();
    isAsked_ = true;
    pieceMixed_.notify_all();
}

void SoundMixer::AwaitNextPiece() {
    auto lock = Lock();
    // Waits once, so it may also return without a new piece.
    if (isAsked_) pieceMixed_.wait_for(lock, std::chrono::milliseconds(100));
}

} // namespace ambrel::platform
