#include "engine/gui/base/screen/ScreenEffects.h"

#include "engine/display/Bitmap.h"
#include "engine/display/PixelRows.h"
#include "engine/gui/base/MainLoop.h"

#include <array>
#include <cmath>
#include <random>
#include <utility>

namespace ambrel {

namespace {

/// Returns the area of the bitmap that shows the visible part of the canvas, in whole pixels.
PixelRect Seen(const Bitmap& bitmap, const Rect& canvas) {
    return PixelRect{RoundCoordinate(canvas.x), RoundCoordinate(canvas.y),
                     RoundCoordinate(canvas.x + canvas.width), RoundCoordinate(canvas.y + canvas.height)}
        .Intersected({0, 0, bitmap.GetWidth(), bitmap.GetHeight()});
}

/// Mixes two colours. `part` is the weight of b, from 0 to 256. Calculates two colour channels at a time.
uint32_t MixTwoPixels(uint32_t a, uint32_t b, uint32_t part) {
    constexpr uint32_t RedBlue = 0xFF00FF, Green = 0x00FF00;
    const uint32_t rest = 256 - part;
    return (((a & RedBlue) * rest + (b & RedBlue) * part) >> 8 & RedBlue) |
           (((a & Green) * rest + (b & Green) * part) >> 8 & Green);
}

/// The last frame of the canvas, reduced to a fixed size. Pixels have the form 0x00RRGGBB.
///
/// Some effects copy the canvas into this picture and draw it again, in each frame. Each pixel must be drawn
/// exactly at the position from which it was copied. Otherwise, the picture would move a little with each
/// frame.
class Snapshot {
public:
    static constexpr int Width = 400, Height = 300;

    bool IsEmpty() const { return pixels_.empty(); }
    void Forget() { pixels_.clear(); }
    uint32_t* Row(int y) { return &pixels_[size_t(y) * Width]; }
    const uint32_t* Row(int y) const { return &pixels_[size_t(y) * Width]; }

    void Take(const Bitmap& frame, const Rect& canvas) {
        const PixelRect area = Seen(frame, canvas);
        if (area.IsEmpty()) return;
        pixels_.resize(Width * Height);
        std::vector<uint32_t> row(frame.GetWidth());
        for (int y = 0; y < Height; ++y) {
            frame.ReadRow(area.top + y * area.Height() / Height, row.data());
            for (int x = 0; x < Width; ++x) Row(y)[x] = row[area.left + x * area.Width() / Width];
        }
    }

    void Show(Bitmap& target, const Rect& canvas) const {
        const PixelRect area = Seen(target, canvas);
        const BitmapLock lock(target);
        if (!lock || area.IsEmpty()) return;
        const std::vector<Place> columns = Places(Width, area.Width()), rows = Places(Height, area.Height());
        std::vector<uint32_t> above, below, row(columns.size());
        int stretched = -1;
        for (int y = 0; y < area.Height(); ++y) {
            const Place& place = rows[y];
            if (place.first != stretched) {
                above = place.first == stretched + 1 && stretched >= 0 ? std::move(below)
                                                                       : Stretched(place.first, columns);
                below = Stretched(std::min(place.first + 1, Height - 1), columns);
                stretched = place.first;
            }
            for (size_t x = 0; x < row.size(); ++x) row[x] = MixTwoPixels(above[x], below[x], place.next);
            WriteRow(target.GetPixelFormat(), target.GetPixelAddress(area.left, area.top + y), row.data(),
                     area.Width());
        }
    }

private:
    /// Tells how to calculate a pixel of the canvas from two adjacent pixels of the reduced picture. `first`
    /// is the index of the first one, `next` is the weight of the second one, from 0 to 256.
    struct Place {
        int first;
        uint32_t next;
    };
    static std::vector<Place> Places(int count, int length) {
        std::vector<Place> places(length);
        for (int i = 0; i < count; ++i) {
            const int from = i * length / count, to = (i + 1) * length / count;
            for (int at = from; at < to; ++at)
                places[at] = {i, i + 1 < count ? uint32_t((at - from) * 256 / (to - from)) : 0};
        }
        return places;
    }
    std::vector<uint32_t> Stretched(int y, const std::vector<Place>& columns) const {
        std::vector<uint32_t> row(columns.size());
        const uint32_t* pixels = Row(y);
        for (size_t x = 0; x < row.size(); ++x) {
            const auto [first, next] = columns[x];
            row[x] = next ? MixTwoPixels(pixels[first], pixels[first + 1], next) : pixels[first];
        }
        return row;
    }

    std::vector<uint32_t> pixels_;
};

/// Makes effects advance 60 times per second, even if the frame rate is different. So the trails of moving
/// objects have the same length in a recorded movie and in the player.
class Beat {
public:
    void Start() { *this = {}; }
    /// Returns by how many steps the effect advances in this frame. While the presentation is paused, returns
    /// the same number as before the pause.
    int Steps() {
        const double passed = static_cast<double>(FrameStartTime - last_) * StepsPerSecond / 1000;
        last_ = FrameStartTime;
        if (playback.paused) return steps_;
        due_ = std::clamp(due_ + passed, 0.0, StepsPerSecond);
        steps_ = std::max(1, static_cast<int>(std::lround(due_)));
        due_ -= steps_;
        return steps_;
    }

private:
    static constexpr double StepsPerSecond = 60;

    int64_t last_ = FrameStartTime;
    double due_ = 0;
    int steps_ = 1;
};

/// Mixes a pixel with the background colour. `kept` is the weight of the pixel, from 0 to 255. The result is
/// rounded towards the background colour, so that the pixel reaches this colour after some frames.
uint32_t Paler(uint32_t pixel, const Colour& ground, int kept) {
    if (pixel == (ground.argb & 0xFFFFFF)) return pixel;
    uint32_t result = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int from = pixel >> shift & 0xFF, to = ground.argb >> shift & 0xFF;
        result |= static_cast<uint32_t>(to + (from - to) * kept / 255) << shift;
    }
    return result;
}

/// Draws a faded copy of the previous frame, so that moving objects leave trails.
class FadeEffect : public ScreenEffect {
public:
    void SetSpec(const WString&) override {
        last_.Forget();
        beat_.Start();
    }
    void Capture(const Bitmap& frame, const Rect& canvas) override { last_.Take(frame, canvas); }
    void Apply(Bitmap& target, const Rect& canvas, const Colour& ground) override {
        const int steps = beat_.Steps();
        if (last_.IsEmpty()) return;
        Snapshot paler = last_;
        for (int y = 0; y < Snapshot::Height; ++y) {
            uint32_t* row = paler.Row(y);
            for (int x = 0; x < Snapshot::Width; ++x)
                for (int step = 0; step < steps; ++step) row[x] = Paler(row[x], ground, 230);
        }
        paler.Show(target, canvas);
    }

private:
    Snapshot last_;
    Beat beat_;
};

/// Draws the previous frame again, but distorted. The blue and green values of another picture tell how far
/// each pixel moves. Where this picture is transparent, the background slowly reappears.
class DisplaceEffect : public ScreenEffect {
public:
    void SetSpec(const WString& spec) override {
        last_.Forget();
        beat_.Start();
        const WString name = GetEffectPictureFile(spec);
        hasMap_ = !name.IsEmpty() &&
                  map_.Create({.width = Snapshot::Width, .height = Snapshot::Height, .fileName = name});
    }
    void Capture(const Bitmap& frame, const Rect& canvas) override {
        if (hasMap_) last_.Take(frame, canvas);
    }
    void Apply(Bitmap& target, const Rect& canvas, const Colour& ground) override {
        const int steps = beat_.Steps();
        if (last_.IsEmpty()) return;
        Snapshot moved = last_;
        for (int step = 0; step < steps; ++step) moved = Moved(moved, ground);
        moved.Show(target, canvas);
    }

private:
    Snapshot Moved(const Snapshot& from, const Colour& ground) {
        Snapshot moved = from;
        std::vector<uint32_t> shifts(Snapshot::Width);
        for (int y = 0; y < Snapshot::Height; ++y) {
            map_.ReadRow(y, shifts.data());
            const uint8_t* kept = map_.GetPixelOpacityRow(y);
            uint32_t* row = moved.Row(y);
            for (int x = 0; x < Snapshot::Width; ++x) {
                // The lowest byte (blue) tells how far the pixel moves to the right, and the next one (green)
                // how far it moves down. 128 means no movement.
                const int across = static_cast<int>(shifts[x] & 0xFF) - 128;
                const int down = static_cast<int>(shifts[x] >> 8 & 0xFF) - 128;
                const uint32_t pixel =
                    from.Row(Wrap(y - down, Snapshot::Height))[Wrap(x - across, Snapshot::Width)];
                row[x] = kept ? Paler(pixel, ground, kept[x]) : pixel;
            }
        }
        return moved;
    }

    static int Wrap(int value, int size) {
        return value < 0 ? value + size : value >= size ? value - size : value;
    }

    Beat beat_;
    Snapshot last_;
    Bitmap map_;
    bool hasMap_ = false;
};

/// Stars flying away from the centre.
class StarFieldEffect : public ScreenEffect {
public:
    StarFieldEffect() {
        // Divide the directions of the stars equally between the four edges of the canvas.
        for (size_t i = 0; i < stars_.size(); ++i) {
            Star& star = stars_[i];
            const double along = Random(10000) * 0.0001 - 0.5;
            const double edge = i % 2 ? 0.5 : -0.5;
            i % 4 < 2 ? (star.x = edge, star.y = along) : (star.x = along, star.y = edge);
            star.z = Random(10000) * 0.0001;
            star.speed = Random(100) * 0.0001;
            star.brightness = star.speed * 50 + 0.5;
        }
    }

    void SetSpec(const WString&) override { beat_.Start(); }
    void Apply(Bitmap& target, const Rect& canvas, const Colour&) override {
        target.FillRect(canvas, Colour());
        const PixelRect area = Seen(target, canvas);
        const int steps = beat_.Steps();
        const BitmapLock lock(target);
        if (!lock) return;
        for (Star& star : stars_) {
            if (star.z > 0.02f) {
                const int x = static_cast<int>(canvas.x + canvas.width * (0.5 + star.x * star.z));
                const int y = static_cast<int>(canvas.y + canvas.height * (0.5 + star.y * star.z));
                const int grey = std::min(255, static_cast<int>((star.z * 205 + 50) * star.brightness));
                if (x >= area.left && x + 1 < area.right && y >= area.top && y < area.bottom) {
                    target.SetPixelColour(x, y, Colour(grey, grey, grey));
                    // The nearer a star is, the more often it is two pixels wide.
                    if (star.z > Random(600) * 0.001 + 0.3)
                        target.SetPixelColour(x + 1, y, Colour(grey, grey, grey));
                }
            }
            if (!playback.paused) star.z *= std::pow(star.speed + Speed, steps);
            if (star.z > 1) star.z = Random(1000) * 0.0001f;
        }
    }

private:
    struct Star {
        /// Direction of the star from the centre, as a fraction of the canvas.
        double x, y;
        /// Distance of the star from the centre: 0 is in the centre and far away, 1 is at the edge.
        double z;
        double brightness, speed;
    };
    static constexpr double Speed = 1.02f;

    int Random(int limit) { return static_cast<int>(random_() % static_cast<unsigned>(limit)); }

    std::minstd_rand random_;
    std::array<Star, 400> stars_;
    Beat beat_;
};

template <class Effect>
ScreenEffect& The() {
    static Effect effect;
    return effect;
}
struct EffectRow {
    const char* name;
    ScreenEffect& (*effect)();
};
constexpr EffectRow Effects[] = {
    {"Fade", The<FadeEffect>}, {"Displace", The<DisplaceEffect>}, {"StarField", The<StarFieldEffect>}};

} // namespace

std::vector<WString> ScreenEffectNames() {
    std::vector<WString> names;
    for (const EffectRow& row : Effects) names.push_back(row.name);
    return names;
}

ScreenEffect* FindScreenEffect(const WString& spec) {
    const WString name = GetEffectName(spec);
    for (const EffectRow& row : Effects) {
        if (name != WString(row.name)) continue;
        ScreenEffect& effect = row.effect();
        effect.SetSpec(spec);
        return &effect;
    }
    return nullptr;
}

WString GetEffectName(const WString& spec) {
    return spec.Substring(0, spec.Find(u'('));
}

WString GetEffectPictureFile(const WString& spec) {
    if (!spec.StartsWith(u"Displace(")) return {};
    // Folder names may contain parentheses and commas, too. So search for the last parenthesis, and for the
    // comma behind the folders.
    const size_t start = spec.Find(u'(') + 1;
    const size_t name = std::max(start, spec.View().find_last_of(u"/\\") + 1);
    const size_t end = std::min(spec.View().find_last_of(u')'), spec.Find(u',', name));
    return spec.Substring(start, end == WString::npos ? end : end - start);
}

WString ReplaceEffectPictureFile(const WString& spec, const WString& fileName) {
    const size_t start = spec.Find(u'(') + 1;
    return spec.Substring(0, start) + fileName + spec.Substring(start + GetEffectPictureFile(spec).Length());
}

WString GetEffectParameter(const WString& spec, int index) {
    size_t start = spec.Find(u'(');
    for (int i = 0; start != WString::npos && i < index; ++i) start = spec.Find(u',', start + 1);
    if (start == WString::npos) return {};
    ++start;
    const size_t end = std::min(spec.Find(u',', start), spec.Find(u')', start));
    return spec.Substring(start, end == WString::npos ? end : end - start);
}

} // namespace ambrel
