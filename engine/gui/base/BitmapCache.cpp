#include "engine/gui/base/BitmapCache.h"

#include "engine/display/Bitmap.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/host/FileEdition.h"
#include "engine/host/FileSearch.h"
#include "engine/host/FileTypes.h"
#include "engine/host/Files.h"
#include "engine/host/Log.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

struct CachedPicture {
    WString name; ///< that was asked for; a GIF animation gets another one
    std::shared_ptr<Bitmap> bitmap;
    FileEdition edition = EditionOf(name);

    bool IsAlphaMap() const { return bitmap->GetBytesPerPixel() == 1; }
};
std::vector<CachedPicture> cache;
MediaPictureOpener openMediaPicture = nullptr;
PicturesAhead ahead([](const WString& name) { return VeltroGUI::findLoadBitmap(name) != nullptr; });

std::shared_ptr<Bitmap> Find(const WString& name, bool isAlphaMap) {
    const auto found = std::ranges::find_if(cache, [&](const CachedPicture& entry) {
        return entry.name == name && entry.IsAlphaMap() == isAlphaMap;
    });
    return found == cache.end() ? nullptr : found->bitmap;
}

/// Pictures that only the media layer can read.
bool IsMediaPicture(const WString& name) {
    const FileKind* kind = FindFileKind(name);
    return kind && (kind->uses & fileuse::ThroughMedia);
}

/// Without its last row and column, as presentations have always shown such pictures.
std::shared_ptr<Bitmap> LoadStill(const Bitmap* frame) {
    if (!frame || frame->GetWidth() < 2 || frame->GetHeight() < 2) return nullptr;
    const int width = frame->GetWidth() - 1, height = frame->GetHeight() - 1;
    auto bitmap = std::make_shared<Bitmap>();
    if (!bitmap->Create({.width = width, .height = height})) return nullptr;
    const Rect area(0, 0, width, height);
    bitmap->SetCoverage(frame->HasCoverage());
    bitmap->CopyConverted(*frame, area, area);
    return bitmap;
}

/// All frames one under the other, each in a cell with the marker lines of a picture bank.
std::shared_ptr<Bitmap> LoadStrip(MediaPicture& media) {
    std::vector<std::shared_ptr<Bitmap>> frames;
    int64_t bytes = 0;
    constexpr int64_t MostBytes = int64_t{1} << 30;
    constexpr int TallestStrip = 32767;
    while (const Bitmap* frame = media.NextFrame()) {
        auto copy = std::make_shared<Bitmap>();
        if (!copy->CloneFrom(*frame)) return nullptr;
        bytes += int64_t{copy->GetPitch()} * copy->GetHeight();
        if (bytes > MostBytes ||
            (static_cast<int>(frames.size()) + 1) * (copy->GetHeight() + 2) > TallestStrip)
            break;
        frames.push_back(std::move(copy));
    }
    if (frames.empty()) return nullptr;

    const int width = frames.front()->GetWidth() + 2, height = frames.front()->GetHeight() + 2;
    const int count = static_cast<int>(frames.size());
    auto strip = std::make_shared<Bitmap>();
    if (!strip->Create({.width = width, .height = height * count})) return nullptr;
    const Colour red(255, 0, 0), green(0, 255, 0);
    const auto fill = [&](int x, int y, int w, int h, const Colour& colour) {
        strip->FillRect(Rect(x, y, w, h), colour);
    };
    fill(0, 0, width, height * count, Colour());
    strip->SetCoverage(std::ranges::any_of(frames, [](const auto& frame) { return frame->HasCoverage(); }));
    for (int i = 0; i < count; ++i)
        strip->CopyConverted(*frames[i], {}, Rect(1, 1 + i * height, width - 2, height - 2));
    fill(0, 0, 1, height * count, red);
    for (int i = 0; i < count; ++i) {
        fill(0, i * height, width, 1, red);
        fill(0, (i + 1) * height - 1, width, 1, green);
    }
    fill(width - 1, 0, 1, height * count, green);
    return strip;
}

std::shared_ptr<Bitmap> LoadThroughMedia(const WString& name) {
    const std::unique_ptr<MediaPicture> media = openMediaPicture ? openMediaPicture(name) : nullptr;
    if (!media) return nullptr;
    const bool animated = media->IsAnimation() && name.HasExtension(u"gif");
    std::shared_ptr<Bitmap> bitmap = animated ? LoadStrip(*media) : LoadStill(media->NextFrame());
    if (!bitmap) {
        if (animated) LogPrintfLn("failed to load anim media file to convert to image anim");
        return nullptr;
    }
    WString fileName = name;
    if (animated) {
        // The name marks it as a bank.
        fileName.RemoveExtension();
        fileName += u".bnk.gif";
    }
    bitmap->SetFileName(fileName);
    return bitmap;
}

std::shared_ptr<Bitmap> LoadFresh(const WString& name, platform::Size largest = {}) {
    if ((name.HasExtension(u"tif") || name.HasExtension(u"tiff")) && FileExists(name)) {
        // The picture filters know the kinds of scanners and print shops, too.
        Bitmap whole;
        std::shared_ptr<Bitmap> still = whole.Create({.fileName = name}) ? LoadStill(&whole) : nullptr;
        if (still) {
            still->SetFileName(name);
            return still;
        }
    }
    if (IsMediaPicture(name)) return LoadThroughMedia(name);
    if (std::shared_ptr<Bitmap> ready = ahead.Take(name, largest.width, largest.height)) return ready;
    auto bitmap = std::make_shared<Bitmap>();
    const bool isLoaded =
        bitmap->Create({.fileName = name, .largestWidth = largest.width, .largestHeight = largest.height});
    return isLoaded ? bitmap : nullptr;
}

void Reload(const std::vector<CachedPicture>& pictures) {
    for (const CachedPicture& entry : pictures) {
        const WString& name = entry.name;
        const std::shared_ptr<Bitmap>& bitmap = entry.bitmap;
        if (bitmap->IsLost()) bitmap->RestoreSurfaces();
        if (entry.IsAlphaMap() || !IsMediaPicture(name)) {
            bitmap->Load(name, true);
        } else if (const std::shared_ptr<Bitmap> fresh = LoadFresh(name)) {
            bitmap->SetCoverage(fresh->HasCoverage());
            bitmap->CopyConverted(*fresh);
        }
    }
    const std::vector<GObject*> objects = GObject::All();
    for (GObject* object : objects) object->ImagesReloaded();
}

} // namespace

void SetMediaPictureOpener(MediaPictureOpener opener) {
    openMediaPicture = opener;
}

namespace VeltroGUI {

std::shared_ptr<Bitmap> loadBitmap(const WString& name, bool share, platform::Size largest) {
    if (playback.playing == 0) largest = {}; // an author may want more of it at any moment
    if (name.StartsWith(u"::RESOURCE:") || name.StartsWith(u"::MEMORY:")) share = false;
    if (share)
        if (std::shared_ptr<Bitmap> known = findLoadBitmap(name)) {
            if (!known->IsEnoughFor(largest.width, largest.height)) readWhole(*known);
            return known;
        }
    SetMemoryRescue([] {
        dropUnusedBitmaps();
        ahead.Expect({});
    });
    std::shared_ptr<Bitmap> bitmap = LoadFresh(name, largest);
    if (bitmap && share) cache.push_back({name, bitmap});
    return bitmap;
}

void readWhole(Bitmap& bitmap) {
    bitmap.SetLargestShown(0, 0);
    WString file = bitmap.GetFileName();
    // This may happen while a frame is drawn, which is no time for questions.
    if (SearchForFile(file, false) && bitmap.Load(file, true)) return;
    bitmap.SetReduction(1); // it is all there is
    LogPrintfLn("The picture %s stays smaller than in its file.", ShownFileName(file));
}

std::shared_ptr<Bitmap> findLoadBitmap(const WString& name) {
    return Find(name, false);
}

void expectBitmaps(const std::vector<PicturesAhead::Expected>& pictures) {
    ahead.Expect(pictures);
}

void readExpectedBitmaps() {
    ahead.GoOn();
}

std::shared_ptr<Bitmap> takeExpectedBitmap(const WString& name) {
    return ahead.Take(name);
}

std::shared_ptr<Bitmap> loadAlphaMap(const WString& name) {
    if (std::shared_ptr<Bitmap> known = Find(name, true)) return known;
    auto map = std::make_shared<Bitmap>();
    if (!map->Create({.depth = 8, .fileName = name})) return nullptr;
    cache.push_back({name, map});
    return map;
}

bool freeBitmap(std::shared_ptr<Bitmap>& bitmap) {
    const auto found = std::ranges::find(cache, bitmap, &CachedPicture::bitmap);
    if (!bitmap || found == cache.end() || bitmap.use_count() > 2) return false;
    cache.erase(found);
    bitmap.reset();
    return true;
}

void dropUnusedBitmaps() {
    std::erase_if(cache, [](const CachedPicture& entry) { return entry.bitmap.use_count() == 1; });
}

void remAllLoadBitmaps() {
    if (playback.playing == 0) cache.clear();
}

void reloadImages() {
    dropUnusedBitmaps();
    // Loading may find the memory full, and then takes pictures out of the cache.
    Reload(std::vector<CachedPicture>(cache));
}

void reloadChangedImages() {
    std::vector<CachedPicture> changed;
    for (CachedPicture& entry : cache) {
        const FileEdition now = EditionOf(entry.name);
        if (now == FileEdition() || std::exchange(entry.edition, now) == now) continue;
        changed.push_back(entry);
    }
    if (!changed.empty()) Reload(changed);
}

} // namespace VeltroGUI

} // namespace ambrel
