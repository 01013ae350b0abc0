#include "engine/gui/base/looks/BitmapCache.h"

#include "engine/display/Bank.h"
#include "engine/display/Bitmap.h"
#include "engine/display/files/ColourProfile.h"
#include "engine/display/files/PngFile.h"
#include "engine/gui/base/GObject.h"
#include "engine/gui/base/MainLoop.h"
#include "engine/host/files/FileEdition.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/FileTypes.h"
#include "engine/host/files/Files.h"
#include "engine/host/log/Log.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace ambrel {

namespace {

using VeltroGUI::PictureStrip;

enum class Kind { Picture, AlphaMap, Strip };

struct CachedPicture {
    /// Name with which the picture was loaded. It may differ from the file name of `bitmap`, e.g. for an
    /// animation.
    WString name;
    std::shared_ptr<Bitmap> bitmap;
    Kind kind = Kind::Picture;
    /// True if the picture has the colours stored in its file, i.e. the colour profile was ignored.
    bool ownColours = false;
    /// Number of frames per second, only for animations.
    double rate = 0;
    FileEdition edition = ReadFileEdition(name);
};
std::vector<CachedPicture> cache;
MediaPictureOpener openMediaPicture = nullptr;
PicturesAhead ahead([](const WString& name) { return VeltroGUI::findLoadBitmap(name) != nullptr; });

const CachedPicture* Find(const WString& name, Kind kind, bool ownColours = false) {
    const auto found = std::ranges::find_if(cache, [&](const CachedPicture& entry) {
        return entry.name == name && entry.kind == kind &&
               (entry.ownColours == ownColours || !HasDifferentFileColours(name));
    });
    return found == cache.end() ? nullptr : &*found;
}

/// True for picture formats that the media library reads.
bool IsMediaPicture(const WString& name) {
    const FileKind* kind = FindFileKind(name);
    return kind && (kind->uses & fileuse::ThroughMedia);
}

/// Returns a copy of the picture without its last row and column. Existing presentations rely on this smaller
/// size for some picture formats, e.g. TIFF.
std::shared_ptr<Bitmap> LoadStill(const Bitmap* frame) {
    if (!frame || frame->GetWidth() < 2 || frame->GetHeight() < 2) return nullptr;
    const int width = frame->GetWidth() - 1, height = frame->GetHeight() - 1;
    auto bitmap = std::make_shared<Bitmap>();
    if (!bitmap->Create({.width = width, .height = height})) return nullptr;
    const Rect area(0, 0, width, height);
    bitmap->SetPixelOpacityEnabled(frame->HasPixelOpacity());
    bitmap->CopyConverted(*frame, area, area);
    return bitmap;
}

/// Copies all frames of an animation into one bitmap, from top to bottom. Adds the marker lines of a picture
/// bank, so that the frames can be found.
PictureStrip LoadStrip(MediaPicture& media) {
    std::vector<std::shared_ptr<Bitmap>> frames;
    double seconds = 0;
    // Largest number of pixels and rows that all frames of an animation can have together. Without these
    // limits, a small damaged file could use any amount of memory.
    constexpr int64_t MostPixels = 1 << 27, TallestStrip = 1 << 17;
    const auto fits = [&frames](const Bitmap& frame) {
        const int64_t rows = (static_cast<int64_t>(frames.size()) + 1) * (frame.GetHeight() + 2);
        return rows <= TallestStrip && rows * frame.GetWidth() <= MostPixels;
    };
    while (const Bitmap* frame = media.NextFrame()) {
        if (!fits(*frame)) {
            LogPrintfLn("There is no room for more than %d pictures of an animation.",
                        static_cast<int>(frames.size()));
            break;
        }
        auto copy = std::make_shared<Bitmap>();
        if (!copy->CloneFrom(*frame)) return {};
        frames.push_back(std::move(copy));
        seconds += media.Seconds();
    }
    if (frames.empty()) return {};

    const int width = frames.front()->GetWidth() + 2, height = frames.front()->GetHeight() + 2;
    const int count = static_cast<int>(frames.size());
    auto strip = std::make_shared<Bitmap>();
    if (!strip->Create({.width = width, .height = height * count})) return {};
    const Colour red(255, 0, 0), green(0, 255, 0);
    const auto fill = [&](int x, int y, int w, int h, const Colour& colour) {
        strip->FillRect(Rect(x, y, w, h), colour);
    };
    strip->SetPixelOpacityEnabled(
        std::ranges::any_of(frames, [](const auto& frame) { return frame->HasPixelOpacity(); }));
    for (int i = 0; i < count; ++i) {
        strip->CopyConverted(*frames[i], {}, Rect(1, 1 + i * height, width - 2, height - 2));
        frames[i].reset();
    }
    fill(0, 0, 1, height * count, red);
    for (int i = 0; i < count; ++i) {
        fill(0, i * height, width, 1, red);
        fill(0, (i + 1) * height - 1, width, 1, green);
    }
    fill(width - 1, 0, 1, height * count, green);
    const double rate = seconds > 0 ? count / seconds : 0;
    return {strip, rate < 1 ? rate : std::round(rate)};
}

std::unique_ptr<MediaPicture> OpenMedia(const WString& name) {
    return openMediaPicture ? openMediaPicture(name) : nullptr;
}

std::shared_ptr<Bitmap> LoadThroughMedia(const WString& name) {
    const std::unique_ptr<MediaPicture> media = OpenMedia(name);
    std::shared_ptr<Bitmap> bitmap = media ? LoadStill(media->NextFrame()) : nullptr;
    if (bitmap) bitmap->SetFileName(name);
    return bitmap;
}

PictureStrip LoadAnimation(const WString& name) {
    if (!name.HasExtension(u"gif") && !IsAnimatedPng(name)) return {};
    const std::unique_ptr<MediaPicture> media = OpenMedia(name);
    if (!media || !media->IsAnimation()) return {};
    const PictureStrip strip = LoadStrip(*media);
    if (!strip.bitmap) {
        LogPrintfLn("failed to load anim media file to convert to image anim");
        return {};
    }
    // The extension ".bnk" marks the bitmap as a picture bank, i.e. a picture that contains several small
    // ones.
    WString fileName = name, extension;
    name.GetExtension(extension);
    fileName.RemoveExtension();
    strip.bitmap->SetFileName(fileName + u".bnk." + extension);
    return strip;
}

/// If the file is a picture bank, returns only its first item. Used for objects that do not play the items as
/// an animation.
std::shared_ptr<Bitmap> FirstItem(std::shared_ptr<Bitmap> picture, const WString& name) {
    if (!picture || !IsPictureBankFileName(name)) return picture;
    Bank bank;
    bank.SetBitmap(picture);
    int width, height;
    if (!bank.GetDimensions(0, 0, width, height) || width < 1 || height < 1) return picture;
    auto item = std::make_shared<Bitmap>();
    if (!item->Create({.width = width, .height = height})) return nullptr;
    item->SetPixelOpacityEnabled(picture->HasPixelOpacity());
    bank.CopyItem(*item, 0, 0);
    item->SetFileName(name);
    return item;
}

std::shared_ptr<Bitmap> LoadFresh(const WString& name, bool ownColours, platform::Size largest = {}) {
    // When a presentation is published, pictures may be converted to another format. Scripts still use the
    // old file name, so search for the converted file.
    if (WString found = name; IsMediaPicture(name) && SearchForFile(found, false) && found != name)
        return LoadFresh(found, ownColours, largest);
    const UseFileColours keep(ownColours);
    if ((name.HasExtension(u"tif") || name.HasExtension(u"tiff")) && FileExists(name)) {
        // Load TIFF files with the picture plug-in, because it supports more variants of this format than the
        // media library, e.g. those of scanners.
        Bitmap whole;
        std::shared_ptr<Bitmap> still = whole.Create({.fileName = name}) ? LoadStill(&whole) : nullptr;
        if (still) {
            still->SetFileName(name);
            return still;
        }
    }
    if (IsMediaPicture(name)) return LoadThroughMedia(name);
    if (std::shared_ptr<Bitmap> ready = ahead.Take(name, largest.width, largest.height, ownColours))
        return FirstItem(ready, name);
    auto bitmap = std::make_shared<Bitmap>();
    const bool isLoaded =
        bitmap->Create({.fileName = name, .largestWidth = largest.width, .largestHeight = largest.height});
    return isLoaded ? FirstItem(bitmap, name) : nullptr;
}

std::shared_ptr<Bitmap> LoadMap(const WString& name) {
    auto map = std::make_shared<Bitmap>();
    if (!IsPictureBankFileName(name)) return map->Create({.depth = 8, .fileName = name}) ? map : nullptr;
    // Load the picture bank in colour, because its marker lines cannot be recognised in grey.
    const std::shared_ptr<Bitmap> item = LoadFresh(name, true);
    if (!item || !map->Create({.width = item->GetWidth(), .height = item->GetHeight(), .depth = 8}))
        return nullptr;
    item->SetPixelOpacityEnabled(false);
    map->CopyConverted(*item);
    map->SetFileName(name);
    return map;
}

void Reload(const std::vector<CachedPicture>& pictures) {
    for (const CachedPicture& entry : pictures) {
        const WString& name = entry.name;
        const std::shared_ptr<Bitmap>& bitmap = entry.bitmap;
        const UseFileColours keep(entry.ownColours);
        if (bitmap->HasLostPixels()) bitmap->RestoreSurfaces();
        if (!IsPictureBankFileName(name) &&
            (entry.kind == Kind::AlphaMap || (entry.kind == Kind::Picture && !IsMediaPicture(name)))) {
            bitmap->Load(name, true);
            continue;
        }
        const std::shared_ptr<Bitmap> fresh = entry.kind == Kind::Strip ? LoadAnimation(name).bitmap
                                              : entry.kind == Kind::AlphaMap
                                                  ? LoadMap(name)
                                                  : LoadFresh(name, entry.ownColours);
        const bool isAsLarge =
            fresh && fresh->GetWidth() == bitmap->GetWidth() && fresh->GetHeight() == bitmap->GetHeight();
        if (entry.kind == Kind::Strip && !isAsLarge && FileExists(name)) {
            // Objects that already play this animation keep the old frames, because they have stored the
            // positions of the frames in the bitmap. Objects created later get the new frames.
            std::erase_if(cache, [&](const CachedPicture& other) { return other.bitmap == bitmap; });
            continue;
        }
        if (!fresh || !bitmap->SetSize(fresh->GetWidth(), fresh->GetHeight())) continue;
        bitmap->SetPixelOpacityEnabled(fresh->HasPixelOpacity());
        bitmap->CopyConverted(*fresh);
    }
    const std::vector<GObject*> objects = GObject::All();
    for (GObject* object : objects) object->ImagesReloaded();
}

} // namespace

void SetMediaPictureOpener(MediaPictureOpener opener) {
    openMediaPicture = opener;
}

namespace VeltroGUI {

std::shared_ptr<Bitmap> loadBitmap(const WString& name, bool share, platform::Size largest, bool ownColours) {
    if (name.StartsWith(u"::RESOURCE:") || name.StartsWith(u"::MEMORY:")) share = false;
    if (share)
        if (const CachedPicture* known = Find(name, Kind::Picture, ownColours)) {
            const std::shared_ptr<Bitmap> bitmap = known->bitmap;
            if (!bitmap->IsLargeEnoughFor(largest.width, largest.height)) reloadLarger(*bitmap, largest);
            return bitmap;
        }
    SetLowMemoryHandler([] {
        dropUnusedBitmaps();
        ahead.SetPicturesToPreload({});
    });
    std::shared_ptr<Bitmap> bitmap = LoadFresh(name, ownColours, largest);
    if (bitmap && share) cache.push_back({name, bitmap, Kind::Picture, ownColours});
    return bitmap;
}

PictureStrip loadAnimation(const WString& name, bool share) {
    if (const CachedPicture* known = share ? Find(name, Kind::Strip) : nullptr)
        return {known->bitmap, known->rate};
    const PictureStrip strip = LoadAnimation(name);
    if (strip.bitmap && share) cache.push_back({name, strip.bitmap, Kind::Strip, false, strip.rate});
    return strip;
}

bool reloadLarger(Bitmap& bitmap, platform::Size largest) {
    const auto known =
        std::ranges::find(cache, &bitmap, [](const auto& entry) { return entry.bitmap.get(); });
    const UseFileColours keep(known != cache.end() && known->ownColours);
    const int reduction = bitmap.GetReductionFactor();
    bitmap.SetLargestDisplaySize(largest.width, largest.height);
    WString file = bitmap.GetFileName();
    // If the file cannot be found, do not ask the user for it, because this function may be called while
    // drawing.
    if (SearchForFile(file, false) && bitmap.Load(file, true)) return true;
    bitmap.SetReductionFactor(reduction);
    LogPrintfLn("The picture %s stays smaller than in its file.", PathOrNameForDisplay(file));
    return false;
}

platform::Size pictureSizeInFile(const Bitmap& bitmap) {
    const int reduction = bitmap.GetReductionFactor();
    const platform::Size about{bitmap.GetWidth() * reduction, bitmap.GetHeight() * reduction};
    WString file = bitmap.GetFileName();
    platform::Size size;
    const bool isKnown =
        reduction > 1 && SearchForFile(file, false) && Bitmap::GetBitmapSize(file, size.width, size.height);
    return isKnown ? size : about;
}

std::shared_ptr<Bitmap> findLoadBitmap(const WString& name) {
    const CachedPicture* known = Find(name, Kind::Picture);
    return known ? known->bitmap : nullptr;
}

void preloadBitmaps(const std::vector<PicturesAhead::Expected>& pictures) {
    ahead.SetPicturesToPreload(pictures);
}

bool continuePreloading() {
    return ahead.LoadNextPicture();
}

std::shared_ptr<Bitmap> takePreloadedBitmap(const WString& name) {
    return ahead.Take(name);
}

std::unique_ptr<Bitmap> takePreloadedReducedCopy(const Bitmap& picture, int width, int height,
                                                 const PixelFilter& filter) {
    return ahead.TakeReducedCopy(picture, width, height, filter);
}

std::shared_ptr<Bitmap> loadAlphaMap(const WString& name) {
    if (const CachedPicture* known = Find(name, Kind::AlphaMap)) return known->bitmap;
    const std::shared_ptr<Bitmap> map = LoadMap(name);
    if (map) cache.push_back({name, map, Kind::AlphaMap});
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
    // Use a copy of the list, because loading may remove pictures from the cache if there is not enough
    // memory.
    Reload(std::vector<CachedPicture>(cache));
}

void reloadChangedImages() {
    std::vector<CachedPicture> changed;
    for (CachedPicture& entry : cache) {
        const FileEdition now = ReadFileEdition(entry.name);
        if (now == FileEdition() || std::exchange(entry.edition, now) == now) continue;
        changed.push_back(entry);
    }
    if (!changed.empty()) Reload(changed);
}

} // namespace VeltroGUI

} // namespace ambrel
