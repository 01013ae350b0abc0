#include "engine/gui/base/ScreenEffects.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/gui/base/VirtualScreen.h"
#include "engine/host/HostProfile.h"

#include <array>
#include <cmath>
#include <memory>
#include <random>
#include <utility>

namespace ambrel {

GuiRef<> PresentationView;

namespace {

constexpr int SnapshotWidth = 400, SnapshotHeight = 300;

/// What the effects paint on: the editor's view has a surface of its own, players draw on the screen.
Bitmap* Canvas() {
    if (!PresentationView) return nullptr;
    return Host().IsEditor() ? PresentationView->GetTarget() : vscreen.GetScreenBitmap();
}

/// The last frame of the canvas in a fixed small size; scaling softens it.
class Snapshot {
public:
    void Take() {
        const Bitmap* screen = vscreen.GetScreenBitmap();
        if (!screen) return;
        if (!bitmap_) {
            auto bitmap = std::make_unique<Bitmap>();
            if (!bitmap->Create({.width = SnapshotWidth, .height = SnapshotHeight})) return;
            bitmap_ = std::move(bitmap);
        }
        Rect area, cut;
        vscreen.GetVisibleArea(area, cut);
        Rect target(0, 0, SnapshotWidth, SnapshotHeight);
        target += cut;
        if (target.width > 0 && target.height > 0) bitmap_->Blit(*screen, area, target);
    }
    Bitmap* Get() const { return bitmap_.get(); }

private:
    std::unique_ptr<Bitmap> bitmap_;
};

/// Each frame begins with a paler copy of the one before, so that everything that moves leaves a trail.
class FadeEffect : public ScreenEffect {
public:
    void Capture() override { snapshot_.Take(); }
    void Apply() override {
        Bitmap* target = Canvas();
        if (!target || !snapshot_.Get()) return;
        Rect area, cut;
        vscreen.GetVisibleArea(area, cut);
        BlitParams look;
        look.alpha = 230;
        target->Blit(*snapshot_.Get(), {}, area, BLIT_ALPHA, look);
    }

private:
    Snapshot snapshot_;
};

/// Warps the frame before through a map whose first two channels say how far each pixel has moved.
class DisplaceEffect : public ScreenEffect {
public:
    void SetSpec(const WString& spec) override {
        const WString name = GetEffectParameter(spec, 0);
        if (name != mapName_) map_.reset();
        mapName_ = name;
    }
    void Capture() override {
        if (!map_ && !mapName_.IsEmpty()) {
            map_ = std::make_unique<Bitmap>();
            map_->Create({.width = SnapshotWidth, .height = SnapshotHeight, .fileName = mapName_});
        }
        if (map_) snapshot_.Take();
    }
    void Apply() override {
        Bitmap* target = Canvas();
        Bitmap* source = snapshot_.Get();
        if (!target || !source || !map_ || target->GetBytesPerPixel() < 3) return;
        const BitmapLock locks[] = {BitmapLock(*target), BitmapLock(*source, true), BitmapLock(*map_, true)};
        if (!locks[0] || !locks[1] || !locks[2] || source->GetBytesPerPixel() != target->GetBytesPerPixel() ||
            map_->GetBytesPerPixel() != target->GetBytesPerPixel())
            return;
        Rect area, cut;
        vscreen.GetVisibleArea(area, cut);
        Rect size(0, 0, SnapshotWidth, SnapshotHeight);
        size += cut;
        Paint(*target, *source, static_cast<int>(area.x), static_cast<int>(area.y),
              static_cast<int>(size.width), static_cast<int>(size.height));
    }

private:
    static int Wrap(int value, int size) {
        value %= size;
        return value < 0 ? value + size : value;
    }

    /// The pixel of the frame before that belongs at a point of the working area.
    const uint8_t* Displaced(const Bitmap& source, int x, int y, int width, int height) const {
        const uint8_t* shift = map_->GetPixelAddress(x, y);
        // 24-bit screens have always taken the two channels the other way round.
        const bool swapped = source.GetBytesPerPixel() == 3;
        return source.GetPixelAddress(Wrap(x - (shift[swapped] - 128), width),
                                      Wrap(y - (shift[!swapped] - 128), height));
    }

    /// Twice the size: the pixels between are the average of their neighbours.
    void Paint(Bitmap& target, const Bitmap& source, int left, int top, int width, int height) const {
        const int bytes = target.GetBytesPerPixel();
        const int wide = std::min(2 * width, target.GetWidth() - left);
        const int high = std::min(2 * height, target.GetHeight() - top);
        if (width <= 0 || height <= 0 || wide <= 0 || high <= 0) return;
        const auto mix = [](uint8_t* out, const uint8_t* first, const uint8_t* second) {
            for (int channel = 0; channel < 3; ++channel)
                out[channel] = static_cast<uint8_t>(first[channel] + (second[channel] - first[channel]) / 2);
        };
        for (int y = 0; y < high; y += 2) {
            uint8_t* row = target.GetPixelAddress(left, top + y);
            const uint8_t* next = Displaced(source, width - 1, y / 2, width, height);
            for (int x = (wide - 1) / 2; x >= 0; --x) {
                const uint8_t* pixel = Displaced(source, x, y / 2, width, height);
                std::copy_n(pixel, 3, row + 2 * x * bytes);
                if (2 * x + 1 < wide) mix(row + (2 * x + 1) * bytes, pixel, next);
                next = pixel;
            }
        }
        for (int y = 1; y < high; y += 2) {
            uint8_t* row = target.GetPixelAddress(left, top + y);
            const uint8_t* above = row - target.GetPitch();
            const uint8_t* below = y + 1 < high ? row + target.GetPitch() : above;
            for (int x = 0; x < wide; ++x) mix(row + x * bytes, above + x * bytes, below + x * bytes);
        }
    }

    Snapshot snapshot_;
    std::unique_ptr<Bitmap> map_;
    WString mapName_;
};

/// Stars that fly out of the middle.
class StarFieldEffect : public ScreenEffect {
public:
    void Apply() override {
        Bitmap* target = Canvas();
        if (!target) return;
        const int width = vscreen.GetScreenWidth() - 1, height = vscreen.GetScreenHeight() - 1;
        if (width < 2 || height < 2) return;
        if (!std::exchange(started_, true)) Start(width, height);

        const Vector3 offset = PresentationView->GetOffset();
        const int left = static_cast<int>(-offset.x), top = static_cast<int>(-offset.y);
        target->FillRect(Rect(left, top, width, height), Colour());
        const BitmapLock lock(*target);
        if (!lock) return;
        const double centreX = width / 2 + left, centreY = height / 2 + top;
        const int right = std::min(vscreen.GetScreenWidth(), target->GetWidth()) - 1;
        const int bottom = std::min(vscreen.GetScreenHeight(), target->GetHeight()) - 1;
        for (Star& star : stars_) {
            if (star.z > 0.02f) {
                const int x = static_cast<int>(star.x * star.z + centreX);
                const int y = static_cast<int>(star.y * star.z + centreY);
                const int grey = std::min(255, static_cast<int>((star.z * 205 + 50) * star.brightness));
                if (x > 0 && y > 0 && x < right && y < bottom) {
                    target->SetPixelColour(x, y, Colour(grey, grey, grey));
                    // The nearer a star, the more often it is two pixels wide.
                    if (star.z > Random(600) * 0.001 + 0.3)
                        target->SetPixelColour(x + 1, y, Colour(grey, grey, grey));
                }
            }
            if (!playback.paused) star.z *= star.speed + Speed;
            if (star.z > 1) star.z = Random(1000) * 0.0001f;
        }
    }

private:
    struct Star {
        double x, y; ///< from the middle
        double z;    ///< 0 far away, 1 at the edge
        double brightness, speed;
    };
    static constexpr double Speed = 1.02f;

    int Random(int limit) { return static_cast<int>(random_() % static_cast<unsigned>(limit)); }

    /// A quarter of the stars begins on each edge.
    void Start(int width, int height) {
        const int halfWidth = width / 2, halfHeight = height / 2;
        for (size_t i = 0; i < stars_.size(); ++i) {
            Star& star = stars_[i];
            switch (i * 4 / stars_.size()) {
            case 0: star.x = -halfWidth, star.y = Random(height) - halfHeight; break;
            case 1: star.x = halfWidth - 1, star.y = Random(height) - halfHeight; break;
            case 2: star.x = Random(width) - halfWidth, star.y = -halfHeight; break;
            default: star.x = Random(width) - halfWidth, star.y = halfHeight - 1;
            }
            star.z = Random(10000) * 0.0001;
            star.speed = Random(100) * 0.0001;
            star.brightness = star.speed * 50 + 0.5;
        }
    }

    std::array<Star, 400> stars_;
    std::minstd_rand random_;
    bool started_ = false;
};

} // namespace

ScreenEffect* FindScreenEffect(const WString& spec) {
    static FadeEffect fade;
    static DisplaceEffect displace;
    static StarFieldEffect starField;
    const std::pair<const char16_t*, ScreenEffect*> effects[] = {
        {u"Fade", &fade}, {u"Displace", &displace}, {u"StarField", &starField}};
    const WString name = GetEffectName(spec);
    for (const auto& [known, effect] : effects) {
        if (name != known) continue;
        effect->SetSpec(spec);
        return effect;
    }
    return nullptr;
}

WString GetEffectName(const WString& spec) {
    return spec.Substring(0, spec.Find(u'('));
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
