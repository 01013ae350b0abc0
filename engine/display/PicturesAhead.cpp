#include "engine/display/PicturesAhead.h"

#include "engine/host/FileSearch.h"
#include "engine/host/Files.h"
#include "platform/Paths.h"

#include <algorithm>
#include <future>
#include <sys/stat.h>
#include <tuple>
#include <unordered_set>
#include <utility>

namespace ambrel {

namespace {

/// Another one once somebody has written to the file, or put one in its place.
using Edition = std::tuple<dev_t, ino_t, off_t, time_t, long>;

Edition EditionOf(const WString& name) {
    struct stat status;
    if (stat(NativePath(name).c_str(), &status) != 0) return {};
    return {status.st_dev, status.st_ino, status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

} // namespace

struct PicturesAhead::Picture : Expected {
    explicit Picture(const Expected& expected) : Expected(expected), file(name) {}
    ~Picture() { stop.request_stop(); }

    /// Waits, if need be.
    void Finish() {
        isReadable = reading.get();
        if (!isReadable) return bitmap.reset();
        size = int64_t{bitmap->GetPitch()} * bitmap->GetHeight();
    }

    WString file; ///< where it was found
    bool isReadable = true;
    int64_t size = 0; ///< in memory, once it is known
    Edition edition;
    std::shared_ptr<Bitmap> bitmap;
    std::stop_source stop;
    std::future<bool> reading; ///< its end waits for the thread
};

PicturesAhead::PicturesAhead(bool (*isLoaded)(const WString& name), int64_t room)
    : isLoaded_(isLoaded), room_(room) {}
PicturesAhead::~PicturesAhead() = default;

void PicturesAhead::Expect(const std::vector<Expected>& pictures) {
    std::list<Picture> begun;
    begun.swap(pictures_);
    std::erase_if(begun, [](const Picture& picture) { return !picture.bitmap; });
    std::unordered_set<WString> seen;
    for (const Expected& picture : pictures) {
        if (!seen.insert(picture.name).second) continue;
        const auto known = std::ranges::find(begun, picture.name, &Picture::name);
        if (known == begun.end())
            pictures_.emplace_back(picture);
        else
            pictures_.splice(pictures_.end(), begun, known);
    }
    isIdle_ = false;
}

bool PicturesAhead::GoOn() {
    if (isIdle_) return false;
    const auto current = std::ranges::find_if(pictures_, [](const Picture& p) { return p.reading.valid(); });
    if (current != pictures_.end()) {
        if (current->reading.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return true;
        current->Finish();
        MakeRoom();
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
        picture.edition = EditionOf(picture.file);
        picture.bitmap = std::make_shared<Bitmap>();
        picture.bitmap->SetFileName(picture.file);
        // The current folder may change meanwhile.
        const WString file = platform::JoinPath(CurrentFolder().View(), picture.file.View());
        picture.reading = std::async(std::launch::async, [this, &picture, file] {
            if (!picture.bitmap->LoadAside(file, room_, picture.stop.get_token())) return false;
            picture.bitmap->PrepareReduced(picture.width, picture.height);
            return true;
        });
        isIdle_ = false;
        return true;
    }
    return false;
}

void PicturesAhead::MakeRoom() {
    int64_t used = 0;
    for (Picture& picture : pictures_) {
        if (picture.bitmap) used += picture.size;
        if (used > room_) picture.bitmap.reset(); // its turn comes once those before it are taken
    }
}

std::shared_ptr<Bitmap> PicturesAhead::Take(const WString& name) {
    isIdle_ = pictures_.empty();
    const auto picture = std::ranges::find(pictures_, name, &Picture::file);
    if (picture == pictures_.end()) return nullptr;
    if (picture->reading.valid()) picture->Finish();
    const std::shared_ptr<Bitmap> bitmap = std::exchange(picture->bitmap, nullptr);
    pictures_.splice(pictures_.end(), pictures_, picture);
    return bitmap && !bitmap->IsLost() && picture->edition == EditionOf(name) ? bitmap : nullptr;
}

} // namespace ambrel
