#include "engine/display/PicturesAhead.h"

#include "engine/display/ScaledPicture.h"
#include "engine/display/files/ColourProfile.h"
#include "engine/host/files/FileEdition.h"
#include "engine/host/files/FileSearch.h"
#include "engine/host/files/Files.h"
#include "platform/files/Paths.h"

#include <algorithm>
#include <future>
#include <new>
#include <system_error>
#include <unordered_map>
#include <utility>

namespace ambrel {

namespace {

bool IsReducedTo(int width, int height, const Bitmap& picture) {
    return width > 0 && height > 0 && (width < picture.GetWidth() || height < picture.GetHeight());
}

/// Loads a picture on the background thread. Returns false if this fails, e.g. because memory is low. The
/// main thread then loads the picture again, because only that thread can free memory.
bool Read(const std::shared_ptr<Bitmap>& bitmap, std::unique_ptr<Bitmap>* reduced, const WString& file,
          int64_t room, const std::stop_token& stop, const PicturesAhead::Expected& wanted) {
    const bool isKeyed = wanted.filter.keyReach > 0;
    const UseFileColours ownColours(isKeyed);
    try {
        if (!bitmap->LoadInBackground(file, room, stop)) return false;
        if (!isKeyed) {
            bitmap->PrepareReducedCopy(wanted.width, wanted.height);
        } else if (IsReducedTo(wanted.width, wanted.height, *bitmap)) {
            const Rect whole(0, 0, bitmap->GetWidth(), bitmap->GetHeight());
            *reduced = ReducePicture(*bitmap, {whole, whole, wanted.width, wanted.height, wanted.filter});
        }
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

} // namespace

struct PicturesAhead::Picture : Expected {
    explicit Picture(const Expected& expected) : Expected(expected), file(name) {}
    ~Picture() { stop.request_stop(); }

    bool IsEnough() const { return bitmap->IsLargeEnoughFor(largestWidth, largestHeight); }
    /// Called if several objects show the same picture. Makes sure that the picture is loaded in a resolution
    /// that is high enough for all of them.
    void ShareWith(const Expected& other) {
        const bool isAnySize = largestWidth == 0 || other.largestWidth == 0;
        largestWidth = isAnySize ? 0 : std::max(largestWidth, other.largestWidth);
        largestHeight = isAnySize ? 0 : std::max(largestHeight, other.largestHeight);
    }

    /// Waits until loading is finished.
    void Finish() {
        isReadable = reading.get();
        if (!isReadable || !IsEnough()) return bitmap.reset();
        size = int64_t{bitmap->GetPitch()} * bitmap->GetHeight();
    }

    WString file; ///< path of the picture file
    bool isReadable = true;
    int64_t size = 0; ///< size of the picture in memory in bytes; 0 until it is loaded
    FileEdition edition;
    std::shared_ptr<Bitmap> bitmap;
    /// Size and filter for which the picture was loaded. They may differ from the current ones, because the
    /// list of pictures can change meanwhile.
    Expected readFor;
    std::unique_ptr<Bitmap> reduced;
    std::weak_ptr<Bitmap> taken;
    std::stop_source stop;
    std::future<bool> reading; ///< result of the background thread; its destructor waits for the thread
};

PicturesAhead::PicturesAhead(bool (*isLoaded)(const WString& name), int64_t room)
    : isLoaded_(isLoaded), room_(room) {}
PicturesAhead::~PicturesAhead() = default;

void PicturesAhead::SetPicturesToPreload(const std::vector<Expected>& pictures) {
    std::list<Picture> begun;
    begun.swap(pictures_);
    std::erase_if(begun, [](const Picture& picture) { return !picture.bitmap; });
    std::unordered_map<WString, Picture*> seen;
    for (const Expected& expected : pictures) {
        Picture*& picture = seen[expected.name];
        if (picture) {
            picture->ShareWith(expected);
            continue;
        }
        const auto known = std::ranges::find(begun, expected.name, &Picture::name);
        if (known == begun.end())
            pictures_.emplace_back(expected);
        else
            pictures_.splice(pictures_.end(), begun, known);
        picture = &pictures_.back();
        static_cast<Expected&>(*picture) = expected;
    }
    for (Picture& picture : pictures_)
        if (picture.bitmap && !picture.reading.valid() && !picture.IsEnough()) picture.bitmap.reset();
    isIdle_ = false;
}

bool PicturesAhead::LoadNextPicture() {
    if (isIdle_) return false;
    const auto current = std::ranges::find_if(pictures_, [](const Picture& p) { return p.reading.valid(); });
    if (current != pictures_.end()) {
        if (current->reading.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return true;
        current->Finish();
        FreeExcessPictures();
    }
    isIdle_ = true;
    int64_t used = 0;
    for (Picture& picture : pictures_) {
        if (picture.bitmap) {
            used += picture.size;
            continue;
        }
        if (!picture.isReadable || isLoaded_(picture.file)) continue;
        if (used + picture.size > room_) return false;
        picture.isReadable = SearchForFile(picture.file, false);
        if (!picture.isReadable || isLoaded_(picture.file)) continue;
        picture.edition = ReadFileEdition(picture.file);
        picture.bitmap = std::make_shared<Bitmap>();
        picture.bitmap->SetFileName(picture.file);
        picture.bitmap->SetLargestDisplaySize(picture.largestWidth, picture.largestHeight);
        // Use an absolute path, because the current folder may change while the picture is loaded.
        const WString file = platform::JoinPath(CurrentFolder().View(), picture.file.View());
        try {
            picture.readFor = picture;
            picture.reading = std::async(std::launch::async, Read, picture.bitmap, &picture.reduced, file,
                                         room_, picture.stop.get_token(), picture.readFor);
        } catch (const std::system_error&) {
            // No thread could be started. The main thread will load the picture when it is needed.
            picture.bitmap.reset();
            return false;
        }
        isIdle_ = false;
        return true;
    }
    return false;
}

void PicturesAhead::FreeExcessPictures() {
    int64_t used = 0;
    for (Picture& picture : pictures_) {
        if (picture.bitmap) used += picture.size;
        if (used > room_)
            // The loaded pictures exceed the memory limit. Free this one. It is loaded again when other
            // loaded pictures have been used.
            picture.bitmap.reset();
    }
}

std::shared_ptr<Bitmap> PicturesAhead::Take(const WString& name, int width, int height, bool ownColours) {
    isIdle_ = pictures_.empty();
    const auto picture = std::ranges::find(pictures_, name, &Picture::file);
    if (picture == pictures_.end()) return nullptr;
    if (picture->reading.valid()) picture->Finish();
    const std::shared_ptr<Bitmap> bitmap = std::exchange(picture->bitmap, nullptr);
    pictures_.splice(pictures_.end(), pictures_, picture);
    const bool isGood =
        bitmap && !bitmap->HasLostPixels() && bitmap->IsLargeEnoughFor(width, height) &&
        picture->edition == ReadFileEdition(name) &&
        (ownColours == (picture->readFor.filter.keyReach > 0) || !HasDifferentFileColours(name));
    if (!isGood) return nullptr;
    picture->taken = bitmap;
    return bitmap;
}

std::unique_ptr<Bitmap> PicturesAhead::TakeReducedCopy(const Bitmap& picture, int width, int height,
                                                       const PixelFilter& filter) {
    for (Picture& known : pictures_) {
        if (known.taken.lock().get() != &picture || known.reading.valid()) continue;
        const Expected& made = known.readFor;
        std::unique_ptr<Bitmap> reduced = std::move(known.reduced);
        const bool isWanted = made.width == width && made.height == height && made.filter == filter;
        return isWanted ? std::move(reduced) : nullptr;
    }
    return nullptr;
}

} // namespace ambrel
